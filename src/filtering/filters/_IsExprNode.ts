/**
 * What all nodes in the tree of a filter share: the line that joins a node to the one before it, with links that group the
 * two, and the clicks on a node's parts.
 */
import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { expr } from "../../core/locale/expr";
import { FN } from "../../core/locale/exprCodes";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";
import type { Widget } from "../../widgets/Widget";
import { type ExprNode, isGroup } from "./ExprNode";

/** A click on a node. `part` says on what: the joining word ("andor"), the text ("condition"), or a link of an editor. */
export interface NodeClick extends DomEvent {
  part?: string;
  /** The editor to open for the node, when it isn't that of the node's tree. */
  editor?: any;
}

interface Around {
  premousedown?(event: DomEvent): boolean | void;
}

const CONNECTOR = "zorvquib-connector";

/** The joining line, for the template of a node. The tools come from `getPrefixAndOrToolsMarkup`. */
export const connectorMarkup = (kind: string): string =>
  `<div data-slot="connectorNode" class="${CONNECTOR} zorvquib-${kind}-prefix" zorvAttach:click,keydown,mouseover,mouseout>` +
  `<span class="zorvquib-connector-word"></span><span class="zorvquib-connector-tools">{@toolsMarkup}</span></div>`;

/** A link, or with a title an icon. It takes the focus, so that keys reach it. */
export const linkMarkup = (cssClass: string, text: string, title = ""): string =>
  `<span class="zorvquib-node-link ${cssClass}" role="button" tabindex="0" title="${string.escape4HTMLText(title)}">${string.toMarkup(text)}</span>`;

export const deleteMarkup = (): string => linkMarkup("zorvquib-del", "", desc(7931, "Delete condition"));

/** Whether a press is on something in the joining line of a node, which selects and drags nothing. */
export function isOnConnector(event: DomEvent): boolean {
  const target: Element = event.getTarget();
  const line = target.closest(`.${CONNECTOR}`);
  return !!line && line !== target;
}

/** Tells the nodes of a list which of them is the first one: nothing joins it. */
export function placeNodes(list: { ctxtBuilder?: { itemWidgets?: any[] } }): void {
  list.ctxtBuilder?.itemWidgets?.forEach((node, index) => {
    if (node && node.isFirst !== !index) node.set("isFirst", !index);
  });
}

/** A child that a deletion or a drag has left in first place is no longer negated: its "and not" has gone. */
export function settleFirst(list: { items?: any[] | null; ctxtBuilder?: any }, firstWas?: ExprNode): void {
  const first: ExprNode | undefined = list.items?.[0];
  if (!first?.not || first === firstWas) return;
  delete first.not;
  list.ctxtBuilder?.itemWidgets?.[0]?.repaint();
}

/** A text that opens an editor: it can be pressed by key too. */
export function makeLink(node: HTMLElement, isOn: boolean): void {
  css.toggleClass(node, "editable", isOn);
  for (const [name, value] of [
    ["role", "button"],
    ["tabindex", "0"],
  ] as const) {
    if (isOn) node.setAttribute(name, value);
    else node.removeAttribute(name);
  }
}

/** For the markup methods of the nodes. */
export const nodeMarkupMethods: MarkupMethods = {
  ondataChange(this: any) {
    this.paintConnector();
  },
  onisFirstChange(this: any, isFirstPaint) {
    css.toggleClass(this.domNode, "first", this.isFirst);
    if (!isFirstPaint) this.paintConnector();
  },
  onprefixedAndOrEditableChange(this: any) {
    makeLink(this.connectorNode.firstElementChild, this.prefixedAndOrEditable);
  },
  onselectedChange(this: any) {
    css.toggleClass(this.domNode, "chosen", this.selected);
    css.toggleClass(this.contentsNode, "selected", this.selected);
  },
};

export const _IsExprNode = defineMixin(
  "zorvquib._IsExprNode",
  <S extends Class<Widget & Around>>(Super: S) =>
    class extends Super {
      /** The record that the node shows. */
      data?: any;
      tree?: any;
      isFirst = false;
      /** The joining word can be clicked. */
      prefixedAndOrEditable = false;
      editable = false;
      selected = false;
      /** The line says that a first node is negated; a row says so in its text. */
      _negatesInLine = true;
      toolsMarkup = "";
      connectorNode?: HTMLElement;
      /** What is marked when the node is selected, and dragged. */
      contentsNode?: HTMLElement;

      override preBuildRendering(): boolean | void {
        this.toolsMarkup = this.getPrefixAndOrToolsMarkup();
        return super.preBuildRendering();
      }

      repaint(): void {
        this.set("data", this.data);
      }

      /** Where the node stands in the group that holds it, or -1. */
      childIndex(): number {
        return this.parent?.data?.nds?.indexOf(this.data) ?? -1;
      }

      /** Makes a group of the node and the one before it. */
      ind(): void {
        const at = this.childIndex();
        if (at > 0) this.parent.indent?.([at, at - 1]);
      }

      /** Takes the two out of their group. */
      out(): void {
        const at = this.childIndex();
        if (at > 0) this.parent.outdent?.([at, at - 1]);
      }

      del(): void {
        if (this.data) this.parent?.remove?.(this.data);
      }

      /** Markup of the word that joins the node to the one before it. */
      andOrTxt(): string {
        const { isFirst, parent } = this;
        const isNegated = !!this.data?.not;
        const group: ExprNode | undefined = isGroup(parent?.data) ? parent.data : undefined;
        const joined = group ? `${group.fn}${isNegated ? `_${FN.NOT}` : ""}` : "";
        const key = isFirst ? (isNegated && this._negatesInLine ? FN.NOT : "") : joined;
        return `<span class="zorvquib-text zorvquib-andor">${string.toMarkup(expr.BRANCH_FNS[key] ?? "")}</span>`;
      }

      paintConnector(): void {
        const word = this.connectorNode!.firstElementChild as HTMLElement;
        word.innerHTML = this.andOrTxt();
        this.connectorNode!.hidden = this.isFirst && !word.textContent;
      }

      getPrefixAndOrToolsMarkup(): string {
        return (
          linkMarkup("zorvquib-indent", desc(5895, "Group conditions")) +
          linkMarkup("zorvquib-outdent", desc(5896, "Ungroup Conditions"))
        );
      }

      override premousedown(event: DomEvent): boolean | void {
        if (!isOnConnector(event)) return super.premousedown?.(event);
        event.cancel();
        return false;
      }

      /** Runs what the node does by itself, and names the part that was clicked for the others. */
      preclick(event: NodeClick): boolean | void {
        const target: Element = event.getTarget();
        if (target.closest(".zorvquib-indent")) this.ind();
        else if (target.closest(".zorvquib-outdent")) this.out();
        else if (target.closest(".zorvquib-del")) this.del();
        else {
          event.part = this.partAt(target);
          return undefined;
        }
        return false;
      }

      partAt(target: Element): string | undefined {
        return target.closest(".zorvquib-connector-word") ? "andor" : undefined;
      }

      /** Enter and the space bar press what has the focus. */
      _onkeydown(event: DomEvent): void {
        const { keyCode } = event.e;
        if (keyCode !== Enum_Keys.ENTER && keyCode !== Enum_Keys.SPACE) return;
        if (event.getTarget().getAttribute("role") !== "button") return;
        event.preventDefault();
        this.captureDomEvent("click", event.hWin, event.e);
      }

      _onmouseover(event: DomEvent): void {
        this.markGroup(event, true);
      }

      _onmouseout(event: DomEvent): void {
        this.markGroup(event, false);
      }

      /** Shows which two nodes a link would group. */
      toggleGroupBorder(isOn: boolean): void {
        const at = this.childIndex();
        if (at < 1) return;
        const before: Widget | undefined = this.parent.ctxtBuilder?.itemWidgets?.[at - 1];
        if (before?.domNode) css.toggleClass(before.domNode, "upgroup", isOn);
        css.toggleClass(this.domNode, "downgroup", isOn);
      }

      isSelectableArea(_target: Element): boolean {
        return true;
      }

      private markGroup(event: DomEvent, isOn: boolean): void {
        if (event.getTarget().closest(".zorvquib-indent, .zorvquib-outdent")) this.toggleGroupBorder(isOn);
      }
    },
);
