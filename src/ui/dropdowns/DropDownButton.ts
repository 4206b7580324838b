/** A button that opens the popup of its owner, below or above itself. */

import { mix, scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { dom } from "../../widgets/dom";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";

/** The part of the page's height in which the element's content can be seen. */
function visibleRows(element: Element | null): { first: number; last: number } {
  let [first, last] = [0, window.innerHeight];
  for (let at = element; at && at !== document.body; at = at.parentElement) {
    if (getComputedStyle(at).overflowY === "visible") continue;
    const { top, bottom } = at.getBoundingClientRect();
    first = Math.max(first, top);
    last = Math.min(last, bottom);
  }
  return { first, last };
}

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
    boxNode: slot(0),
    iconNode: slot(0, -1),
    popupNode: slot(-1),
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

  _onmousedown(event: DomEvent): boolean | void {
    if (dom.isPrimaryMouseBtn(event.e, event.hWin)) this.togglePopup();
  }

  /** A mouse has been heard already; a tap of a touch app arrives here alone. */
  _onclick(event: DomEvent): boolean | void {
    if (event.name === "touchend") this.togglePopup();
  }

  togglePopup(): void {
    if (this._lastOpened?.visible) this.closePopup();
    else {
      this.placePopup();
      this.openPopup("popupRef", this.popupOpenConfig);
    }
  }

  /** The press on the button closes the popup itself. */
  onPopupAutoClosed(event: Event, hWin: Window = window): boolean {
    return !dom.contains(this.boxNode, dom.eventTarget(hWin, event), true);
  }

  /** A popup that finds its place by itself does so first, and keeps it unless it is to stand above. */
  private placePopup(): void {
    const popup = this.popupRef;
    const { nudge } = popup ?? {};
    if (typeof popup !== "object" || !popup || nudge?.isAtButton || (nudge && !this.opensUp())) return;
    const place = function (this: any) {
      nudge?.call(this);
      this.opener?.placeAtButton?.(this);
    };
    const atButton = Object.assign(place, { isAtButton: true });
    // Others may have the same configuration.
    if (popup.open) popup.nudge = atButton;
    else this.popupRef = { ...popup, nudge: atButton };
  }

  private opensUp(): boolean {
    return this.direction.toLowerCase() === "up";
  }

  /** On the other side when the page ends too soon and has more room there. */
  placeAtButton({ domNode, top }: Widget): void {
    const { style } = domNode!;
    // The last opening may have left a lower edge, which would stretch the popup.
    Object.assign(style, { top: top ?? "", bottom: "" });
    const box = this.boxNode.getBoundingClientRect();
    const { first, last } = visibleRows(domNode!.parentElement);
    const above = box.top - first;
    const below = last - box.bottom;
    const height = domNode!.offsetHeight;
    const isUp = this.opensUp() ? height <= above || above > below : height > below && above > below;
    if (!isUp) return;
    // By its lower edge, since its list may get shorter while someone types.
    Object.assign(style, { top: "auto", bottom: "0" });
    style.bottom = `${domNode!.getBoundingClientRect().bottom - box.top}px`;
  }
}
