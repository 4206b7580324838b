/** Shows markup that an author has put into a document, runs its scripts, and lets a finger scroll it. */

import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { slot } from "../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { Widget } from "../../widgets/Widget";
import { frameOf, scrollOverflow } from "../scrollRanges";
import { _FollowsData } from "./_FollowsData";
import { decodeMarkup, LEAD, runScripts } from "./serverMarkup";

@scriptClass("zorvquib.android.HTMLContainer")
export class MobileHTMLContainer extends mix(Widget, _Formattable, _FollowsData, _TouchGestures, _HasTouchScroller) {
  /** The markup to show. */
  v = "";
  valueNode?: HTMLElement;
  domNodeCssText?: string;
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["RW", "B", "F", "P", "background-color", "fx", "text-align", "white-space"],
  };
  override markupString =
    `<div id="{@id}" class="zorvquib-HTMLContainer {@cssClass}" title="{@tooltip}" style="{@domNodeCssText}">` +
    `<div>{@v}</div></div>`;
  override markupSlots = {
    valueNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override update(node?: any): boolean {
    this.v = `${LEAD}${decodeMarkup(node?.data?.v)}&nbsp;`;
    return super.update(node);
  }

  override postBuildRendering(): boolean | void {
    runScripts(this.domNode!);
    // A picture has its size when it is there. The event doesn't bubble.
    this.domNode!.addEventListener("load", () => this.updateScroller(true), true);
    return super.postBuildRendering();
  }

  override updateScrollerConfig(): ScrollerConfig {
    const { domNode: node, valueNode: value, scrollerConfig: config } = this;
    return node && value ? scrollOverflow(config, value, frameOf(node, this.getFormats())) : config;
  }
}
