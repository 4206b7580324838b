/** Shows a text of a document: the server sends it formatted, as markup. */

import { mix, scriptClass } from "../../../core/classes";
import { typeOf } from "../../../models/doc/tree";
import { EnumRWUnitType } from "../../../models/document";
import type { MarkupMethods } from "../../../widgets/_HasMarkup";
import { Container } from "../../../widgets/Container";
import { dom } from "../../../widgets/dom";
import { _Formattable, type FormatHandler } from "../../../widgets/mixins/_Formattable";
import { _IsThresholdConditionTarget } from "../../../widgets/mixins/_IsThresholdConditionTarget";
import { slot } from "../../../widgets/slot";
import { Widget } from "../../../widgets/Widget";
import { pixelsOf } from "../../_ContainsDocObjects";
import { _FollowsData } from "../_FollowsData";
import { decodeMarkup, LEAD, runScripts } from "../serverMarkup";

const [CLOCKWISE, COUNTER_CLOCKWISE] = [1, 3];

@scriptClass("zorvquib.DocTextfield")
export class DocTextfield extends mix(Container, _Formattable, _IsThresholdConditionTarget, _FollowsData) {
  /** The markup to show. */
  v = "";
  valueNode?: HTMLElement;
  valueNodeCssText?: string;
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["T", "z-index"],
    valueNode: ["D", "B", "F", "P", "background-color", "fx", "text-align", "white-space", "overflow"],
  };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocTextfield {@cssClass}" title="{@tooltip}" style="{@domNodeCssText}">` +
    `<div class="zorvquib-DocTextfield-valueNode" style="{@valueNodeCssText}" zorvAttach:click>{@v}</div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    valueNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override update(node?: any): boolean {
    const { v, tooltip } = node?.data ?? {};
    this.v = v ?? "";
    if (this.isHtml(node)) this.v = LEAD + decodeMarkup(v);
    if (tooltip) this.tooltip = tooltip;
    // What the unit is without a condition is told anew each time.
    this.preservedVisible = undefined;
    return super.update(node);
  }

  override postBuildRendering(): boolean | void {
    this.handleRotatedText();
    if (this.isHtml(this)) runScripts(this.domNode!);
    return super.postBuildRendering();
  }

  /** Where information windows point to. */
  getAnchor(): HTMLElement | undefined {
    return this.valueNode;
  }

  isTextFieldRotated(): boolean {
    return !!this.getFormats()?.fx?.rt && dom.supports(dom.cssFeatures.TEXT_ROTATION);
  }

  /** A turned text lies beside its upper left corner: it moves back to where the unit belongs. */
  handleRotatedText(): void {
    if (!this.isTextFieldRotated()) return;
    const node = this.domNode!;
    const { fx, left, top, height, width } = this.getFormats()!;
    const turn = Number.parseInt(String(fx!.rt), 10);
    // An element that is still hidden can't be measured.
    if (turn === CLOCKWISE) {
      node.style.left = `${(pixelsOf(left) || 0) + (node.offsetHeight || pixelsOf(height) || 0)}px`;
    } else if (turn === COUNTER_CLOCKWISE) {
      node.style.top = `${(pixelsOf(top) || 0) + (node.offsetWidth || pixelsOf(width) || 0)}px`;
    }
  }

  private isHtml({ defn }: { defn?: any }): boolean {
    return typeOf(defn) === EnumRWUnitType.HTMLCONTAINER;
  }
}
