import { scriptClass } from "../../core/classes";
import { expr } from "../../core/locale/expr";
import { DTP, DTP2FN_DTP, ET2TP, METRIC_DTP, TP } from "../../core/locale/exprCodes";
import { ConditionList } from "./ConditionList";
import { fnItem } from "./FormList";
import type { Row } from "./placeholders";
import { updateList, walkOf } from "./walkLists";

/** Class of data type → functions, with "*" for any. */
export type Functions = Readonly<Record<number | "*", readonly Row[] | undefined>>;

/** The functions for the condition's form or metric. */
@scriptClass("zorvquib.rw.FunctionList")
export class FunctionList extends ConditionList {
  override allowUnlistedValues = false;
  /** The functions on show. */
  shown?: readonly Row[];

  update(): void {
    const { model, metricFns, formFns } = walkOf(this);
    const isMetric = ET2TP[model.et!] === TP.METRIC;
    if (isMetric ? !model.m : !model.fm?.did) return;
    const functions = (isMetric ? (metricFns ?? expr.METRIC_FNS) : (formFns ?? expr.FORM_FNS)) as Functions;
    const type = DTP2FN_DTP[isMetric ? METRIC_DTP : (model.fm!.dtp ?? DTP.CHAR)];
    const offered = functions[type!] ?? functions["*"] ?? [];
    updateList(this, offered === this.shown ? undefined : offered, fnItem(model.fn, model.fnt));
    this.shown = offered;
  }
}
