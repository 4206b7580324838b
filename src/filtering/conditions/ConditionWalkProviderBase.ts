import { scriptClass } from "../../core/classes";
import { STP, TP } from "../../core/locale/exprCodes";
import { Obj } from "../../core/Obj";
import { clone } from "../../core/util/clone";
import type { Point } from "../../widgets/dom";
import type { ConditionWalk } from "./ConditionWalk";
import { isOnMetric, promptTypeFor } from "./constants";
import { allowedTargetTypes } from "./TargetList";
import type { WalkList } from "./walkLists";

/** What a condition can be based on when no types are given, in the order in which the server is asked for them. */
const TARGETS: readonly number[] = [
  TP.ATTR,
  TP.METRIC,
  STP.REPORT_GRID,
  STP.REPORT_GRAPH,
  STP.REPORT_ENGINE,
  STP.REPORT_TEXT,
  STP.REPORT_DATAMART,
  STP.REPORT_BASE,
  STP.REPORT_GRIDGRAPH,
  STP.REPORT_NONINTERACTIVE,
  STP.FILTER,
  STP.PROMPT,
  STP.PROMPT_OBJECTS,
  STP.PROMPT_ELEMENTS,
  STP.PROMPT_EXPRESSION,
  STP.PROMPT_EXPRESSION_DRAFT,
];
/** What a condition on a metric can be calculated for. */
const LEVELS: readonly number[] = [TP.ATTR, TP.DIM];
/** Types of the folders where browsing begins, and the context of their links. */
const ROOT = { metrics: 5, attributes: 26 } as const;
const CONTEXT = 33;

/** Opens the browsers of objects and elements over the walk. */
@scriptClass("zorvquib.rw.ConditionWalkProviderBase")
export class ConditionWalkProviderBase extends Obj {
  /** Lets the user choose an object into the list. */
  browseObjs(walk: ConditionWalk, list: WalkList, position: Point): void {
    const { ets, model } = walk;
    const isConstant = list.alias === "c0" || list.alias === "c1";
    const isMetric = isOnMetric(model!);
    const allowed = allowedTargetTypes(ets);
    const types = isConstant
      ? [isMetric ? TP.METRIC : TP.ATTR, promptTypeFor(model!)]
      : list.alias === "dmy"
        ? LEVELS
        : allowed
          ? [...allowed].sort((a, b) => a - b)
          : TARGETS;
    const { browser } = walk.openBrowser("ob", position);
    if (!browser) return;
    browser.target = list;
    browser.browse({
      rootFolderType: isConstant && isMetric ? ROOT.metrics : ROOT.attributes,
      folderLinksContextId: CONTEXT,
      onSelectCB: [walk, "onOBSelect"],
      browsableTypes: [...types, TP.FOLDER].filter(Boolean).join(),
    });
  }

  /** Lets the user choose among all elements of the condition's attribute. */
  browseEs(walk: ConditionWalk, _list: WalkList, position: Point): void {
    const { a: attribute, es } = walk.model!;
    if (!attribute) return;
    const { browser } = walk.openBrowser("eb", position);
    browser.attributeID = attribute.did;
    browser.selectedItems = clone(es) ?? [];
    browser.initBrowser();
  }
}
