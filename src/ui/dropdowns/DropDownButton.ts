/** A button that opens the popup of its owner, below or above itself. */
import { mix, scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { dom } from "../../widgets/dom";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { Widget } from "../../widgets/Widget";

@scriptClass("zorvquib.DropDownButton")
export class DropDownButton extends mix(Container, _HasPopup, _TapsClick) {
  text: string | null | undefined = "";
  title = "";
  /** Where the popup opens: "down" or "up". */
  direction = "down";
  /** The popup, or its configuration until it opens first. */
  popupRef: any = null;
  /** Handed to the popup at each opening. */
  popupOpenConfig: AnyMap | null = null;
  boxNode!: HTMLElement;
  popupNode!: HTMLElement;
  iconNode!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-DropDownButton {@cssClass} {@direction}" style="{@cssText}">` +
    `<div class="zorvquib-DropDownButton-boxNode {@cssClass}-boxNode" zorvAttach:mousedown,click>` +
    `<div class="zorvquib-DropDownButton-iconNode {@cssClass}-iconNode"></div></div>` +
    `<div class="zorvquib-DropDownButton-popupNode {@cssClass}-popupNode"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    boxNode(this: DropDownButton) {
      return this.domNode!.firstChild;
    },
    iconNode(this: DropDownButton) {
      return this.domNode!.firstChild!.lastChild;
    },
    popupNode(this: DropDownButton) {
      return this.domNode!.lastChild;
    },
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onheightChange(this: DropDownButton) {
      if (this.height) this.boxNode.style.height = this.height;
    },
    ontextChange(this: DropDownButton) {
      this.iconNode.innerHTML = string.toMarkup(this.text);
    },
    ontitleChange(this: DropDownButton) {
      this.boxNode.title = this.title ?? "";
    },
  };

  override preBuildRendering(): boolean | void {
    if (this.popupRef && this.direction.toLowerCase() === "up") this.openAbove();
    return super.preBuildRendering();
  }

  _onmousedown(event: DomEvent): boolean | void {
    if (dom.isPrimaryMouseBtn(event.e, event.hWin)) this.togglePopup();
  }

  /** A mouse has been heard already; a tap of a touch app arrives here alone. */
  _onclick(event: DomEvent): boolean | void {
    if (event.name === "touchend") this.togglePopup();
  }

  togglePopup(): void {
    if (this._lastOpened?.visible) this.closePopup();
    else this.openPopup("popupRef", this.popupOpenConfig);
  }

  /** The press on the button closes the popup itself. */
  onPopupAutoClosed(event: Event, hWin: Window = window): boolean {
    return !dom.contains(this.boxNode, dom.eventTarget(hWin, event), true);
  }

  /** The popup finds its own place first. */
  private openAbove(): void {
    const button = this;
    const { nudge } = this.popupRef;
    if (nudge?.isAbove) return;
    const place = function (this: any) {
      nudge?.call(this);
      this.domNode.style.top = `${-this.domNode.offsetHeight - button.boxNode.offsetHeight}px`;
    };
    const above = Object.assign(place, { isAbove: true });
    // Others may have the same configuration.
    if (this.popupRef.open) this.popupRef.nudge = above;
    else this.popupRef = { ...this.popupRef, nudge: above };
  }
}
