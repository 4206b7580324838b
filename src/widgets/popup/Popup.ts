/** A popup with a title over its content. */

import { mix, scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import type { MarkupMethods } from "../_HasMarkup";
import { Container } from "../Container";
import { slot } from "../slot";
import { Widget } from "../Widget";
import { _CanAutoClose } from "./_CanAutoClose";
import { _IsPopup } from "./_IsPopup";

/** An empty value clears the style, except one that `cssText` has just set. */
const styleMethod = (name: "left" | "top" | "zIndex") =>
  function (this: Popup, isFirstPaint?: boolean) {
    const value = `${this[name] ?? ""}`;
    if (value || !isFirstPaint) this.domNode!.style[name] = value;
  };

@scriptClass("zorvquib.Popup")
export class Popup extends mix(Container, _IsPopup, _CanAutoClose) {
  shadowNodeCssClass = "zorvquib-popup-shadow";
  titleNodeCssClass = "zorvquib-popup-title";
  contentNodeCssClass = "zorvquib-popup-content";
  /** Shown as it is when the popup renders. */
  title = "";
  zIndex?: number | string;
  shadowNode?: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-Popup {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-Popup-shadow {@shadowNodeCssClass}"></div>` +
    `<div class="zorvquib-Popup-title {@titleNodeCssClass}">{@en@title}</div>` +
    `<div class="zorvquib-Popup-content {@contentNodeCssClass}"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    containerNode: slot(-1),
    shadowNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onleftChange: styleMethod("left"),
    ontopChange: styleMethod("top"),
    onzIndexChange: styleMethod("zIndex"),
  };

  override open(opener: any, settings?: AnyMap | null): void {
    super.open(opener, settings);
    if (this.domNode!.parentElement === document.body) this.standOver(opener?.domNode);
  }

  /** The dialog that the opener lies in would cover a popup on the page's body. */
  private standOver(node?: Element | null): void {
    const levelOf = (at: Element) => Number(getComputedStyle(at).zIndex) || 0;
    let level = levelOf(this.domNode!);
    for (let at = node; at && at !== document.body; at = at.parentElement) level = Math.max(level, levelOf(at) + 1);
    this.domNode!.style.zIndex = `${level}`;
  }
}
