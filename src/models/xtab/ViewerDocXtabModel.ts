import { mix, scriptClass } from "../../core/classes";
import { normalizeElementId, splitKeys } from "../elementIds";
import { _IsDocXtabModel } from "./_IsDocXtabModel";
import { ViewerXtabModel } from "./ViewerXtabModel";
import type { DownloadAction } from "./XtabModel";

/** The model of a grid in the document viewer. */
@scriptClass("zorvquib.DocXtabModel")
export class ViewerDocXtabModel extends mix(ViewerXtabModel, _IsDocXtabModel) {
  override sort(action: Record<string, any>, callbacks?: object): unknown {
    const keys = this.data?.ctlTPKeys;
    if (keys) action.selectors = splitKeys(keys);
    return super.sort(action, callbacks);
  }

  removeUnit(...args: unknown[]): unknown {
    return this.getDataService().removeUnit(...args);
  }

  override getNormalizedFormElementId(id: string, formId?: string): string {
    return normalizeElementId(id, formId, { viewer: true });
  }

  override getRemoveTemplateUnitAction(unit: { did?: string; id?: string; t?: number }): Record<string, any> {
    return { ...super.getRemoveTemplateUnitAction(unit), is_disableonly: 1 };
  }

  override getPivotUnitAction(
    axis: number,
    position: number,
    unitId?: unknown,
    unitType?: number,
    fromAxis?: unknown,
    fromPosition?: unknown,
  ): Record<string, any> {
    const action = super.getPivotUnitAction(axis, position, unitId, unitType);
    const [originAxis, origin] = [fromAxis, fromPosition].map((value) => Number.parseInt(String(value), 10));
    if (Number.isNaN(originAxis! + origin!)) return action;
    return { ...action, originAxis, originUnitPos: origin! + 1 };
  }

  /** `rowMode` may be left out: grids that are shown both here and on their own give the memo in its place. */
  override getDownloadAction(
    rowPosition: number,
    maxRows: number,
    colPosition: number | undefined,
    maxColumns: number | undefined,
    xtabId: string,
    rowMode?: any,
    memo?: any,
    transaction?: any,
  ): DownloadAction {
    const place = [rowPosition, maxRows, colPosition, maxColumns, xtabId] as const;
    if (typeof rowMode === "object" && rowMode) return super.getDownloadAction(...place, rowMode, memo);
    return { ...super.getDownloadAction(...place, memo, transaction), ...(rowMode !== undefined && { rowMode }) };
  }
}
