import { configure, type Props, scriptClass } from "../../core/classes";
import { FilterEditorBase } from "./FilterEditorBase";
import { ReportFilterExprTree } from "./ReportFilterExprTree";

/** Edits the filter of a dataset: plain conditions and groups. */
@scriptClass("zorvquib.fe.ReportFilterEditor")
export class ReportFilterEditor extends FilterEditorBase {
  override getExpressionContentsConfig(): Props[] {
    return [configure(ReportFilterExprTree, { alias: "re", editor: this, items: this.model.exprForest ?? [] })];
  }

  override showForests(): void {
    this.mainExpr.set("items", this.model.exprForest);
  }

  override clearSelect(): void {
    this.mainExpr.clearTreeSelect();
  }
}
