/** A node that can become a relationship set: its links say so, on the joining line for the node and the one before it. */
import { type Class, defineMixin, type Mixed } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import type { MarkupMethods } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import type { Widget } from "../../../widgets/Widget";
import { type _IsExprNode, linkMarkup } from "../_IsExprNode";

type Node = Widget & Mixed<typeof _IsExprNode>;

/** For the markup methods of the nodes. */
export const relationMarkupMethods: MarkupMethods = {
  onnoRelationOperatorChange(this: any) {
    css.toggleClass(this.connectorNode, "noRelation", this.noRelationOperator);
  },
  onnoRelationChange(this: any) {
    css.toggleClass(this.contentsNode, "noRelation", this.noRelation || this.noCreateSet);
  },
  onnoCreateSetChange(this: any) {
    css.toggleClass(this.contentsNode, "noRelation", this.noRelation || this.noCreateSet);
  },
};

export const _IsRelationTreeNode = defineMixin(
  "zorvquib.fe._IsRelationTreeNode",
  <S extends Class<Node>>(Super: S) =>
    class extends Super {
      /** No set can be made of the node and the one before it: there is one beside them. */
      noRelationOperator = false;
      /** The node lies in a set: nothing in there becomes another one. */
      noRelation = false;
      inRelation = false;
      /** The tree that holds the set around the node. */
      rootTree?: any;

      get createSetHtml(): string {
        return linkMarkup("zorvquib-textset zorvquib-create-set-text", desc(12034, "Create a Set"));
      }

      override getPrefixAndOrToolsMarkup(): string {
        return this.createSetHtml + super.getPrefixAndOrToolsMarkup();
      }

      override partAt(target: Element): string | undefined {
        const link = target.closest(".zorvquib-create-set-text");
        if (!link) return super.partAt(target);
        if (this.noRelation) return undefined;
        if (!this.connectorNode!.contains(link)) return "createSet";
        return this.noRelationOperator ? undefined : "createSetOpt";
      }

      /** Gives all nodes of the list the same flag: set as soon as one has it. */
      syncRootOperator(): void {
        const nodes: any[] = this.parent?.madeWidgets?.() ?? [];
        const isOff = nodes.some((node) => node.noRelationOperator === true);
        for (const node of nodes) node.set("noRelationOperator", isOff);
      }

      /** A set without a condition goes too. The condition of a metric set is the set itself. */
      override del(): void {
        const set = this.rootTree && this.tree.parent;
        if (!set?.isMetricSet) super.del();
        if (set && (set.isMetricSet || !set.data.nds.length)) set.del();
      }
    },
);
