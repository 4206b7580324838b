/** A text that says what a filter panel has chosen. It stands in a line with others. */
import { scriptClass } from "../../../core/classes";
import type { FormatHandler } from "../../../widgets/mixins/_Formattable";
import { DocTextfield } from "./DocTextfield";

/** Marks in the server's text, which arrives as markup. */
const EMPTY = "&lt;empty/&gt;";
const BOLD = /&lt;(\/?)bold&gt;/g;

@scriptClass("zorvquib.DocSummaryTextfield")
export class DocSummaryTextfield extends DocTextfield {
  override cssDisplay = "inline";
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["T", "z-index"],
    valueNode: ["D", "B", "F", "background-color", "fx", "text-align", "white-space", "overflow"],
  };
  override markupString =
    `<span id="{@id}" class="zorvquib-DocSumTextfield {@cssClass}" style="{@domNodeCssText}">` +
    `<span class="zorvquib-DocTextfield-valueNode" style="{@valueNodeCssText}" zorvAttach:click>{@v}</span></span>`;

  override update(node?: any): boolean {
    const result = super.update(node);
    this.v = this.v.includes(EMPTY) ? "" : this.v.replace(BOLD, "<$1b>");
    return result;
  }
}
