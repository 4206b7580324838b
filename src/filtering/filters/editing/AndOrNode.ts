/** A group in a tree with relationship sets. */
import { mix, scriptClass } from "../../../core/classes";
import { ET } from "../../../core/locale/exprCodes";
import { AndOrNode as PlainAndOrNode } from "../AndOrNode";
import { type ExprNode, isGroup } from "../ExprNode";
import { _IsRelationTreeNode, relationMarkupMethods } from "./_IsRelationTreeNode";
import { nodesOfSet, type SetRequest, toMetricSet } from "./sets";

/** Whether the group has a set in it, at any depth. A metric's doesn't count. */
const holdsSet = ({ nds }: ExprNode): boolean =>
  !!nds?.some((node) => node.et === ET.RLS || (isGroup(node) && holdsSet(node)));

@scriptClass("zorvquib.fe.AndOrNode")
export class AndOrNode extends mix(PlainAndOrNode, _IsRelationTreeNode) {
  override markupMethods = { ...PlainAndOrNode.prototype.markupMethods, ...relationMarkupMethods };

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.updateRelationOperator();
    return result;
  }

  override followItems(): void {
    super.followItems();
    this.updateRelationOperator();
  }

  /** Beside a set, nothing offers to become one. */
  updateRelationOperator(): void {
    const { data, parent } = this;
    const isOff = holdsSet(data);
    if (!parent?.updateRelationOperator) this.set("noRelationOperator", isOff);
    for (const node of this.madeWidgets()) {
      if (node.data?.et !== ET.RLS && node.noRelationOperator !== isOff) node.set("noRelationOperator", isOff);
    }
    if (parent?.hasRendered) parent.updateRelationOperator?.();
  }

  /** Puts the children at the indices into a set, which takes their place. */
  createSet(indices: readonly number[], request: SetRequest): void {
    const sorted = [...indices].sort((a, b) => a - b);
    const nds: ExprNode[] = sorted.map((index) => this.items![index]).filter(Boolean);
    const [first] = nds;
    if (!first) return;
    this.remove(sorted, true);
    if (request.isMetric) this.add([toMetricSet(request)], sorted[0]);
    else {
      const { rq } = request;
      const isGrouped = nds.length > 1;
      // The set is negated in place of what joined the first node to the one before.
      if (first.not && (isGrouped || isGroup(first))) {
        delete first.not;
        rq.not = true;
      }
      rq.nds = isGrouped ? [{ et: ET.ANDOR, fn: this.data.fn, nds }] : nds;
      this.add([rq], sorted[0]);
    }
    this.consolidate();
  }

  /** Puts the condition of a set in its place. */
  removeSet({ data }: { data: ExprNode }): void {
    const at = this.items!.indexOf(data);
    if (at < 0) return;
    this.remove(at, true);
    this.add(nodesOfSet(data), at);
    this.consolidate();
  }
}
