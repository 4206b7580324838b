/** Shows the picture of its value. A click goes on to the next one. */
import { scriptClass } from "../../core/classes";
import { findImage } from "../../models/service/_ImageHelper";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { FadeIn, FadeOut } from "../../widgets/fx";
import { Enum_Keys } from "../../widgets/keys";
import { Widget } from "../../widgets/Widget";

export interface ToggleImage {
  /** The picture's address. */
  n: string;
  v: any;
}

/** Milliseconds. */
const FADE = { duration: 300, interval: 30 };
/** The most pixels that a toggle takes before its pictures are there. */
const [LEAST, LINE] = [20, 30];
const NOT_FOUND = "../images/image_not_found.jpg";

const encodeAddress = (address: string): string => {
  try {
    return decodeURI(address) === address ? encodeURI(address) : address;
  } catch {
    // A percent sign of its own.
    return encodeURI(address);
  }
};

@scriptClass("zorvquib.ImageToggle")
export class ImageToggle extends Widget {
  imageList: ToggleImage[] | null = null;
  value: any = null;
  /** The picture that shows; -1 when none of the list does. */
  selectedIndex = -1;
  /** Text for a value that has no picture. */
  unset: string | null = null;
  useAnimation = true;
  tabIndex = 0;
  /** The picture after those of the list, for a value that has none. */
  private unsetNode?: HTMLElement;
  private fades: (FadeIn | FadeOut)[] = [];
  override markupString =
    `<div id="{@id}" class="zorvquib-ImageToggle {@cssClass}" style="{@cssText}" tabindex="{@tabIndex}" zorvAttach:click,blur,keydown></div>`;
  override markupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onimageListChange(this: ImageToggle) {
      this.buildImages();
    },
    onvalueChange(this: ImageToggle, isFirstPaint?: boolean) {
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

  override unrender(keepDom?: boolean): void {
    this.endFades();
    super.unrender(keepDom);
  }

  private buildImages(): void {
    const root = this.domNode!;
    const { unset } = this;
    const [height, width] = [Number(this.height) || LINE, Number(this.width) || LINE];
    this.endFades();
    root.replaceChildren();
    root.style.minHeight = `${Math.min(LEAST, height)}px`;
    root.style.minWidth = `${Math.min(LEAST, width)}px`;
    for (const image of this.imageList ?? []) root.append(this.newHolder(image, height, width));
    this.unsetNode = unset ? this.newHolder({ n: unset, v: unset }, height, width) : undefined;
    if (this.unsetNode) root.append(this.unsetNode);
    this.selectedIndex = -1;
    this.showValue();
  }

  private newHolder({ n, v }: ToggleImage, height: number, width: number): HTMLElement {
    const holder = document.createElement("div");
    holder.style.cssText = `display:none;line-height:${Math.min(LINE, height)}px;font-size:0`;
    const image = new Image();
    image.alt = image.title = `${v}`;
    image.style.cssText = `vertical-align:middle;max-height:${height}px;max-width:${width - 1}px`;
    image.onerror = () => {
      image.onerror = null;
      image.src = NOT_FOUND;
    };
    image.src = n ? findImage(encodeAddress(n)) : NOT_FOUND;
    holder.append(image);
    return holder;
  }

  private holderAt(index: number): HTMLElement | undefined {
    return index < 0 ? this.unsetNode : (this.domNode!.children[index] as HTMLElement | undefined);
  }

  private showValue(): void {
    const { imageList, value, unsetNode } = this;
    this.endFades();
    if (this.selectedIndex >= 0) show(this.holderAt(this.selectedIndex), false);
    const index = (imageList ?? []).findLastIndex(({ v }) => `${v}` === `${value}`);
    if (index >= 0) this.selectedIndex = index;
    show(unsetNode, index < 0 && this.selectedIndex < 0);
    if (index >= 0) show(this.holderAt(index), true);
    else if (unsetNode && this.selectedIndex < 0) {
      const image = unsetNode.firstElementChild as HTMLImageElement;
      image.alt = image.title = `${value ?? ""}`;
    }
    css.toggleClass(this.domNode, "unselected", this.selectedIndex < 0 && !unsetNode);
  }

  showNext(): void {
    const { imageList, selectedIndex, unsetNode } = this;
    if (!imageList?.length) return;
    this.endFades();
    const shown = this.holderAt(selectedIndex);
    const index = (selectedIndex + 1) % imageList.length;
    const next = this.holderAt(index)!;
    css.removeClass(this.domNode, "unselected");
    this.selectedIndex = index;
    this.unsetNode = undefined;
    const finish = () => {
      show(shown, false);
      unsetNode?.remove();
      show(next, true);
    };
    if (this.useAnimation && shown !== next) this.fade(shown, next, finish);
    else finish();
    // Without an event: the click has shown the value already.
    this.value = imageList[index]!.v;
  }

  private fade(shown: HTMLElement | undefined, next: HTMLElement, finish: () => void): void {
    const comeIn = () => {
      finish();
      this.fades.push(new FadeIn({ ...FADE, target: next, cssDisplay: "inline-block" }));
      this.fades.at(-1)!.play();
    };
    if (!shown) {
      comeIn();
      return;
    }
    this.fades.push(new FadeOut({ ...FADE, target: shown, onEnd: comeIn }));
    this.fades.at(-1)!.play();
  }

  /** Another picture may be due before the last one has come. */
  private endFades(): void {
    for (const fade of this.fades) fade.pause();
    this.fades = [];
    for (const [index, holder] of [...(this.domNode?.children ?? [])].entries()) {
      (holder as HTMLElement).style.opacity = "";
      if (this.hasRendered)
        show(
          holder as HTMLElement,
          index === this.selectedIndex || (this.selectedIndex < 0 && holder === this.unsetNode),
        );
    }
  }
}

function show(holder: HTMLElement | undefined, isShown: boolean): void {
  if (holder) holder.style.display = isShown ? "inline-block" : "none";
}
