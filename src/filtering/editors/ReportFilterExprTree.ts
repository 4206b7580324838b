import { type Props, scriptClass } from "../../core/classes";
import type { DragContext } from "../../widgets/dnd/dnd";
import { LEVEL } from "../conditions/ConditionWalkWithLevel";
import type { NodeClick } from "../filters/_IsExprNode";
import { FilterExprTree } from "../filters/editing/FilterExprTree";
import type { NewNode } from "../filters/FilterExpr";
import type { FilterEditorBase } from "./FilterEditorBase";

/** Runs on the node. In a set, the click names the editor. */
export function openEditor(this: any, event: NodeClick): void {
  const editor: FilterEditorBase = event.editor ?? this.tree.editor;
  editor.openWalk(this.data, this, event.part, event);
}

/** Goes on with the walk through a new condition. */
export function editNew(editor: FilterEditorBase, { widget, index, data }: NewNode): void {
  data!.isNew = true;
  editor.openWalk(data!, widget.ctxtBuilder.itemWidgets[index], "condition");
}

/** The filter of a dataset. */
@scriptClass("zorvquib.fe.ReportFilterExprTree")
export class ReportFilterExprTree extends FilterExprTree {
  override cssClass = "zorvquib-expr zorvquib-FE-datasetExpr";
  level: number = LEVEL.DATASET;
  editor!: FilterEditorBase;
  override onnodeclick = openEditor;

  override init(props?: Props): void {
    super.init(props);
    this.editor.mainExpr = this;
  }

  override onNew(added: NewNode): void {
    editNew(this.editor, added);
  }

  /** Into groups, but not to the top. */
  override allowDrop(ctxt: DragContext): boolean {
    return super.allowDrop(ctxt) && ctxt.tgt?.widget !== ctxt.src.widget?.tree;
  }
}
