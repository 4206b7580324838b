/** A grid or a visualization in a filter panel: what is selected in it filters others. Here it shows what that is. */
import { type Class, scriptClass } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { string } from "../core/util/string";
import { EnumRWUnitType, type SelectionEvent } from "../models/document";
import { readFilter, type Selection, SelectionType, selectionCache, typeOfFilter } from "../vis/selections";
import { Label } from "../widgets/Label";
import type { Widget } from "../widgets/Widget";
import { DocSelector } from "./DocSelector";
import { sendInclude } from "./sendInclude";

/** The names of all selected elements. */
@scriptClass("zorvquib.VisSelectorSummary")
export class VisSelectorSummary extends Label {
  updateSummaryText(selections: readonly Selection[]): void {
    const elements = selections.flatMap((selection) => Object.values(selection).flat());
    const names = new Set(elements.map(({ id, n }) => string.decodeHtmlString(n) || id));
    this.set("text", [...names].join(", ") || desc(2058, "All"));
  }
}

@scriptClass("zorvquib.VisDocSelector")
export class VisDocSelector extends DocSelector {
  allselected?: boolean;
  ct?: number | string;

  override getWidgetClass(): Class<Widget> | undefined {
    return VisSelectorSummary;
  }

  /** The unit's data has the selector's own settings. */
  override initControlInfo(): void {
    super.initControlInfo();
    const { sc } = this.node.data;
    if (!sc) return;
    const { allselected, ckey, ck, tks, style, showall, ct } = sc;
    Object.assign(this, { allselected, ckey, ck, tks, style, showall, ct });
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.model?.attachEventListener?.("clearSelector", this.id, "takeOverClear");
    return result;
  }

  takeOverClear({ k }: { k?: string }): void {
    if (k === this.k) this.content?.updateSummaryText?.([]);
  }

  override updateWidget(selector: DocSelector): any {
    const control = super.updateWidget(selector);
    control.updateSummaryText?.(this.getSelectionInfo());
    return control;
  }

  /** What is selected: by the filter that the server holds, else as the page remembers it. */
  getSelectionInfo(): Selection[] {
    const filter = this.node.data.sc?.exp;
    if (filter?.nds?.length) return readFilter([filter], typeOfFilter(filter) === SelectionType.ATTS);
    return Object.values(selectionCache.get(this)?._qxSelections ?? {});
  }

  /** For the visualization: its selections go out under the selector's sign. */
  applySelections(event: SelectionEvent): void {
    this.slice({ ...event, include: this.include });
  }

  override clearSelector(apply?: boolean): void {
    const { data } = this.node;
    const { sc } = data;
    if (!sc || !this.getSelectionInfo().length) return;
    const { ck, ct, ckey: ctlKey, tks } = sc;
    delete sc.exp;
    selectionCache.set(this);
    this.slice({
      ...{ ck, ct, ctlKey, tks, selections: [], sid: data.sid ?? 1 },
      ...{ type: EnumRWUnitType.GRID, isNavigation: false, ignoreTargetData: true },
      [apply ? "forceApply" : "forceBuffer"]: true,
    });
    this.content?.updateSummaryText?.([]);
  }

  override supportsInclude(): boolean {
    return false;
  }

  override tellInclude(): void {
    sendInclude(this, this.deferredEvt);
  }
}
