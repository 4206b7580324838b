/** Relationship sets: the elements of some attributes for which a condition holds. A metric condition may be one itself. */
import { ET } from "../../../core/locale/exprCodes";
import { hash } from "../../../core/util/hash";
import { type ExprNode, takeOver } from "../ExprNode";

/** What makes a set of a metric condition. */
const MEMBERS = ["applySubExpr", "dmy", "dmt", "relation", "useSchema"] as const;
/** The level of such a set: the elements that the metric is calculated for. */
export const SET_LEVEL = 4;

export interface SetRequest {
  /** The new set. */
  rq: ExprNode;
  /** What it is made of. */
  cq: ExprNode;
  /** `cq` is a condition on a metric, and becomes the set itself. */
  isMetric?: boolean;
}

const isMetricCondition = ({ et }: ExprNode): boolean => et === ET.MQ || et === ET.MC;
export const isMetricSet = (node: ExprNode): boolean => isMetricCondition(node) && node.dmt === SET_LEVEL;

export const toMetricSet = ({ rq, cq }: SetRequest): ExprNode => hash.copyProps(MEMBERS, rq, cq);

/** What is left of a set when it is no set any more. Its condition takes the negation along. */
export function nodesOfSet(set: ExprNode): ExprNode[] {
  if (set.nds?.length) {
    takeOver(set);
    return [...set.nds];
  }
  for (const member of MEMBERS) delete set[member];
  return isMetricCondition(set) ? [set] : [];
}

/**
 * What a metric condition keeps when it is edited, as long as it is still on a metric: how its level counts, and all that
 * makes a set of it. The attributes are missing in one that was something else in between.
 */
export const keptOnMetric = (was: ExprNode, content: ExprNode): ExprNode =>
  isMetricCondition(was) && isMetricCondition(content) ? hash.copyProps(isMetricSet(was) ? MEMBERS : ["dmt"], was) : {};
