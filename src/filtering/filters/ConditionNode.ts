/** A condition in the tree of a filter: a row with its text. */
import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { namedSlots } from "../../widgets/namedSlots";
import { Widget } from "../../widgets/Widget";
import { _IsExprNode, connectorMarkup, deleteMarkup, makeLink, nodeMarkupMethods } from "./_IsExprNode";
import { type ExprNode, targetOf } from "./ExprNode";
import { FilterUtils } from "./FilterUtils";

const MARKUP =
  `<div id="{@id}" class="zorvquib-cond zorvquib-ConditionNode {@cssClass}" style="{@cssText}" zorvAttach:mousedown>` +
  `${connectorMarkup("cond")}<div data-slot="contentsNode" class="zorvquib-cond-contents" zorvAttach:click,keydown>` +
  `<span data-slot="textNode" class="zorvquib-cond-text"></span>` +
  `<span data-slot="postfixNode" class="zorvquib-cond-postfix"></span>` +
  `<span data-slot="popupNode" class="zorvquib-cond-popup"></span>{@endMarkup}</div></div>`;

@scriptClass("zorvquib.ConditionNode")
export class ConditionNode extends mix(Widget, _TapsClick, _IsExprNode, _HasPopup) {
  static getFunctionNode = (node: ConditionNode): string => FilterUtils.getExprConditionNodeHtml(node.data!);

  declare data?: ExprNode;
  override _negatesInLine = false;
  /** In place of "Empty condition". */
  emptyText?: string;
  textNode?: HTMLElement;
  /** What editors put behind the text. */
  postfixNode?: HTMLElement;
  popupNode?: HTMLElement;

  override markupString = MARKUP;
  override markupSlots = namedSlots(MARKUP);
  override markupMethods: MarkupMethods = {
    ...nodeMarkupMethods,
    ondataChange(this: ConditionNode) {
      this.paintConnector();
      const { data, emptyText } = this;
      const { html, text } = FilterUtils.getExprNodeHtmlAndText(data ?? {}, emptyText ? { emptyText } : {});
      this.textNode!.innerHTML = html;
      this.textNode!.title = text.replaceAll("&lt;", "<").replaceAll("&gt;", ">");
      this.postfixNode!.innerHTML = this.getConditionTextPostfix();
    },
    oneditableChange(this: ConditionNode) {
      makeLink(this.textNode!, this.editable);
    },
  };

  /** Markup behind the text: the links of the row. */
  get endMarkup(): string {
    return deleteMarkup();
  }

  /** Markup of icons. A click on them is theirs. */
  getConditionTextPostfix(): string {
    return "";
  }

  override partAt(target: Element): string | undefined {
    return this.textNode!.contains(target) ? "condition" : super.partAt(target);
  }

  isEmpty(): boolean {
    return !this.data || !targetOf(this.data);
  }

  override isSelectableArea(target: Element): boolean {
    return !!this.contentsNode?.contains(target);
  }
}
