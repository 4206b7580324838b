/** Shows one picture of several, each for a value. A click or the space bar goes on to the next one. */

import { scriptClass } from "../../core/classes";
import { pictureLimit, plainPixel } from "../../core/density";
import { encodeAddress, findImage } from "../../models/service/_ImageHelper";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";
import { Widget } from "../../widgets/Widget";

export interface ToggleImage {
  /** Address and value. */
  n: string;
  v: any;
}

const NOT_FOUND = "../images/image_not_found.jpg";
const SHOWN = "inline-block";
/** Milliseconds in which a picture fades. */
const FADE = 300;
const LEAST_SIZE = 20 * plainPixel();
const LEAST_LINE = 30 * plainPixel();

@scriptClass("zorvquib.ImageToggle")
export class ImageToggle extends Widget {
  imageList: ToggleImage[] | null = null;
  value: any = null;
  /** The picture on show; -1 without one. */
  selectedIndex = -1;
  /** Shown for a value without a picture. */
  unset: string | null = null;
  useAnimation = true;
  tabIndex = 0;
  /** The holder of the text for a value without a picture, until the first click. */
  _unsetHolder?: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-ImageToggle {@cssClass}" style="{@cssText}" tabindex="{@tabIndex}"` +
    ` zorvAttach:click,blur,keydown></div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onimageListChange(this: ImageToggle) {
      this.build();
    },
    onvalueChange(this: ImageToggle, isFirstPaint) {
      if (!isFirstPaint) this.showValue();
    },
  };

  _onclick(_event?: unknown): void {
    this.showNext();
  }

  _onkeydown(event: DomEvent): void {
    if (event.e.keyCode !== Enum_Keys.SPACE) return;
    event.preventDefault();
    this.showNext();
  }

  showNext(): void {
    const { imageList, selectedIndex, _unsetHolder: unset } = this;
    if (!imageList?.length) return;
    const shown = this.holderAt(selectedIndex) ?? unset;
    // An earlier click may still be fading.
    this.showOnly(shown);
    this.selectedIndex = (selectedIndex + 1) % imageList.length;
    css.removeClass(this.domNode, "unselected");
    // Whoever hears of a change has made it.
    this.value = imageList[this.selectedIndex]!.v;
    this._unsetHolder = undefined;
    const next = this.holderAt(this.selectedIndex)!;
    const show = () => {
      // The widget may have gone while the picture faded.
      if (next.parentNode !== this.domNode) return;
      unset?.remove();
      this.showOnly(next);
      if (this.useAnimation) next.animate({ opacity: [0, 1] }, FADE);
    };
    if (this.useAnimation && shown && shown !== next) shown.animate({ opacity: [1, 0] }, FADE).onfinish = show;
    else show();
  }

  /** Shows the picture of the value, or that it has none. */
  showValue(): void {
    const { domNode, imageList, value, _unsetHolder: unset } = this;
    // biome-ignore lint/suspicious/noDoubleEquals: a number equals the text that spells it
    const index = imageList?.findLastIndex(({ v }) => v == value) ?? -1;
    if (index >= 0) this.selectedIndex = index;
    const isUnset = this.selectedIndex < 0;
    this.showOnly(isUnset ? unset : this.holderAt(index));
    css.toggleClass(domNode, "unselected", isUnset && !unset);
    const image = unset?.querySelector("img");
    if (image && isUnset) image.alt = image.title = `${value ?? ""}`;
  }

  private showOnly(shown?: HTMLElement): void {
    for (const holder of this.domNode!.children as HTMLCollectionOf<HTMLElement>) {
      for (const fade of holder.getAnimations()) fade.cancel();
      holder.style.display = holder === shown ? SHOWN : "none";
    }
  }

  private build(): void {
    const { imageList, unset } = this;
    const node = this.domNode!;
    const [width, height] = [this.width, this.height].map((size) => Number.parseInt(size ?? "", 10));
    const least = (size: number | undefined, most: number) => (size! > 0 ? `${Math.min(most, size!)}px` : "");
    node.textContent = "";
    node.style.minWidth = least(width, LEAST_SIZE);
    node.style.minHeight = least(height, LEAST_SIZE);
    const add = ({ n, v }: ToggleImage): HTMLElement => {
      const holder = document.createElement("div");
      holder.style.cssText = `display:none;font-size:0;line-height:${least(height, LEAST_LINE)}`;
      const image = holder.appendChild(document.createElement("img"));
      image.alt = image.title = `${v ?? ""}`;
      image.style.cssText = "vertical-align:middle";
      if (height! > 0) image.style.maxHeight = pictureLimit(height!);
      if (width! > 1) image.style.maxWidth = pictureLimit(width! - 1);
      image.onerror = () => {
        // First: the picture that stands in may fail as well.
        image.onerror = null;
        image.src = NOT_FOUND;
      };
      image.src = n ? findImage(encodeAddress(n)) : NOT_FOUND;
      return node.appendChild(holder);
    };
    this.selectedIndex = -1;
    imageList?.forEach(add);
    this._unsetHolder = unset ? add({ n: unset, v: unset }) : undefined;
    this.showValue();
  }

  private holderAt(index: number): HTMLElement | undefined {
    return index < 0 ? undefined : (this.domNode?.children[index] as HTMLElement | undefined);
  }
}
