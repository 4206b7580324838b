/** Edits a value by going from one picture to the next. */

import { mix, type Props, scriptClass } from "../../../core/classes";
import { url } from "../../../core/util/url";
import { ImageToggle, type ToggleImage } from "../../../ui/buttons/ImageToggle";
import type { DomEvent } from "../../../widgets/_HasMarkup";
import { _TouchGestures, type Touch } from "../../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../../widgets/touch/mouseEvents";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsInputControl } from "./_IsInputControl";

@scriptClass("zorvquib.ToggleDIC")
export class ToggleDIC extends mix(ImageToggle, _IsInputControl) {
  override init(props?: Props): void {
    super.init(props);
    this.unset = this.dic.ust ?? null;
    this.imageList = this.images;
  }

  protected get images(): ToggleImage[] {
    return (this.dic.vls ?? []) as ToggleImage[];
  }

  override preBuildRendering(): boolean | void {
    const result = super.preBuildRendering();
    if (this.showByDefault && this.openerStyle) {
      this.width = `${this.openerStyle.iw}`;
      this.height = `${this.openerStyle.ih}`;
    }
    return result;
  }

  override focus(): void {
    this.domNode?.focus();
  }

  /** People go through the pictures first: the one they leave it at counts. */
  override _onvalueChange(): void {}

  _onblur({ e }: DomEvent): void {
    const { left, right, top, bottom } = this.domNode!.getBoundingClientRect();
    const { clientX: x, clientY: y } = e;
    if (x > left && x < right && y > top && y < bottom) this.focus();
    else this.applyChanges();
  }
}

@scriptClass("zorvquib.android.inputControls.ToggleDIC")
export class MobileToggleDIC extends mix(ToggleDIC, _TouchGestures, _HasPreviewButton) {
  override useAnimation = false;

  protected override get images(): ToggleImage[] {
    return super.images.map(({ n, v }) => ({ v, n: n && url.getAbsoluteURL(n, url.getWebServerUrl(true)) }));
  }

  override _onclick(event?: DomEvent): void {
    // Fingers come as taps.
    if (event && isForMouse(event)) this.touchTap();
  }

  override touchTap(_touch?: Touch): void {
    if (!this.enabled) return;
    this.showNext();
    this.applyChanges();
  }

  override _onblur(): void {}
}
