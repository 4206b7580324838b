/** Shows a picture. */

import { scriptClass } from "../core/classes";
import type { MarkupMethods } from "./_HasMarkup";
import { slot } from "./slot";
import { Widget } from "./Widget";

/** One transparent pixel, relative to the loader page. */
export const BLANK = "../js/quib/css/images/1ptrans.gif";

@scriptClass("zorvquib.Image")
export class Image extends Widget {
  static baseCssClass = "zorvquib-Image";
  src = "";
  /** Style class of the image element. */
  imgCssClass?: string;
  imgNode?: HTMLImageElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-Image {@cssClass}" style="{@cssText}" zorvAttach:click><img class="{@imgCssClass}" alt="" zorvAttach:load></div>`;
  override markupSlots = {
    imgNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onsrcChange(this: Image) {
      this.imgNode!.src = this.src || BLANK;
    },
    /** An image with style classes of its own has none of the base class's looks. */
    oncssClassChange(this: Image) {
      this.domNode!.className = this.cssClass || Image.baseCssClass;
    },
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  getImageSize(): { w: number; h: number } {
    return { w: this.imgNode!.clientWidth, h: this.imgNode!.clientHeight };
  }
}
