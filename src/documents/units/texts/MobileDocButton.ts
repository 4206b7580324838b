/** A button of a document for a finger. With several links it asks which one to follow. */

import { configure, mix, scriptClass } from "../../../core/classes";
import { pageDPI } from "../../../core/density";
import { desc } from "../../../core/locale/descriptors";
import { color } from "../../../core/util/color";
import { page } from "../../../host/page";
import { MobileCheckList } from "../../../ui/lists/MobileCheckList";
import { _Formattable, type FormatHandler } from "../../../widgets/mixins/_Formattable";
import { Button } from "../../../widgets/touch/controls";
import type { Touch } from "../../../widgets/touch/touchRecord";
import { _HasDrillLinks, type LinkItem } from "../links/_HasDrillLinks";
import { colorOf, DocButton } from "./DocButton";

/** Opacity of the pressed colour around the button. */
const HALO = 0.4;

/** No colour for anything but six digits. */
function haloOf(text: unknown): string {
  const digits = /^#?([\da-f]{6})$/i.exec(String(text))?.[1];
  return digits ? `rgba(${color.hex2rgb(digits).join(",")},${HALO})` : "";
}

@scriptClass("zorvquib.android.ui.DocButton")
export class MobileDocButton extends mix(DocButton, _HasDrillLinks) {
  /** What `_HasDocLink` brings. */
  declare linkEnabled?: boolean;
  declare target?: string;
  declare ifw?: string;
  declare bubbleTouchEvent?: (touch: Touch) => any;
  /** The list of links is open. */
  _linksOpen = false;
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["T", "z-index", "D", "background-color"],
    // The border stands inside the button's size, around what is pressed.
    buttonContainerNode: ["B"],
    valueNode: ["font", "fx", "color", "white-space", "overflow"],
  };
  // Touches arrive through the gestures only.
  override markupString = DocButton.prototype.markupString.replace(/ zorvAttach:[\w,]+/, "");

  touchBegin(): boolean {
    if (!this.linkEnabled) return false;
    this.set("pressed", true);
    return true;
  }

  touchTap(touch?: Touch): void {
    const { ifw, drillLinkItems: items } = this;
    if (ifw) this.model.showInfoWin(ifw, this.getAnchor(), "v");
    else if (items?.length) this.followItems(items);
    else this.runHandlers("click", { e: touch?.evt });
  }

  touchSelectBegin(touch?: Touch): void {
    this.touchTap(touch);
  }

  touchEnd(): void {
    if (!this._linksOpen) this.set("pressed", false);
  }

  /** A press that has become a swipe is none any more, and its end is another widget's. */
  touchSwipeBegin(touch: Touch): any {
    this.touchEnd();
    return this.bubbleTouchEvent?.(touch);
  }

  override getDPI(): number {
    return pageDPI();
  }

  override getContainerBorder(): number {
    return _Formattable.getBorderWidths(this).h;
  }

  override setBackgroundColor(): void {
    const { pressed, defn, domNode, buttonContainerNode: container } = this;
    const around = pressed ? haloOf(defn?.bhlc) : "";
    Object.assign(domNode!.style, { backgroundColor: around, borderColor: around });
    container!.style.backgroundColor = this.getStateColor();
    if (pressed && defn?.bhlc) container!.style.borderColor = colorOf(defn.bhlc);
    else this.applyCSSFormatToNode("buttonContainerNode", this.getFormats());
  }

  private followItems(items: LinkItem[]): void {
    const follow = ({ url }: LinkItem) => {
      if (url) this.model.executeLink(url, this.target, this);
    };
    if (items.length === 1) {
      this.set("pressed", false);
      follow(items[0]!);
      return;
    }
    this._linksOpen = true;
    page.zorvApp.showDialog({
      title: this.defn?.n ?? "",
      children: [
        configure(
          MobileCheckList,
          {
            items: items.map(({ n, url }) => ({ n: n || url, url })),
            multiSelect: false,
            postselectionChange({ added }: any) {
              if (!added?.length) return;
              page.zorvApp.closeDialog();
              follow(items[this.selectedIndex as number]!);
            },
          },
          { isElastic: true },
        ),
      ],
      buttons: [configure(Button, { text: desc(221, "Cancel") })],
      onClose: () => {
        this._linksOpen = false;
        this.set("pressed", false);
      },
    });
  }
}
