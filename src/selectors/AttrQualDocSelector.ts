/** The selector of a condition on a form of an attribute, of a range of dates mostly. */
import { writeDay } from "../charts/dates";
import { type Class, type Props, scriptClass } from "../core/classes";
import { BFTP, DTP, FN, FNT, TP } from "../core/locale/exprCodes";
import type { SelectionEvent } from "../models/document";
import { elementHelper } from "../models/elementIds";
import { datasetReader } from "../models/grid/datasets";
import type { DatasetForm } from "../models/gridData";
import { type DynamicConstant, writeDynamicConstant } from "../ui/calendar/dynamicDate";
import type { Widget } from "../widgets/Widget";
import { DocSelector } from "./DocSelector";
import { AttrQualInputBox } from "./inputs/AttrQualInputBox";

const DATA_TYPES: Record<number, number> = { [BFTP.DATE]: DTP.DATE, [BFTP.DATETIME]: DTP.TIMESTAMP };

/** The form on which conditions are made: one that is meant for them, else the ID form, else the first. */
const findForm = (forms: DatasetForm[] = []): DatasetForm | undefined =>
  forms.find(({ iidx }) => iidx) ?? forms.findLast(({ idf }) => idf) ?? forms[0];

@scriptClass("zorvquib.AttrQualDocSelector")
export class AttrQualDocSelector extends DocSelector {
  override getWidgetClass(): Class<Widget> | undefined {
    return AttrQualInputBox;
  }

  override getWidgetConfig(): Props {
    const { defn, data } = this.node;
    const { srcid = "", srct = "" } = defn!;
    const form = findForm(datasetReader.getUnitFromDataset(this.model?.datasets, srcid, TP.ATTR)?.fs);
    const dt = Number(data.dt ?? DATA_TYPES[form?.bftp ?? BFTP.TEXT] ?? DTP.CHAR);
    const byDefault = dt === DTP.CHAR ? FN.SEARCH : this.include ? FN.BETWEEN : FN.NOT_BETWEEN;
    return {
      srcid,
      srct,
      dt,
      fid: data.fid ?? form?.fid,
      f: Number(data.f ?? byDefault),
      ft: Number(data.ft ?? FNT.DEF),
      include: this.include,
      cs: data.cs ?? [],
      min: writeDay(data.min, dt),
      max: writeDay(data.max, dt),
      onchange: this.newChangeHandler(),
    };
  }

  override updateWidget(selector: DocSelector): any {
    const control = super.updateWidget(selector);
    const { cs, f, ft, fid, min, max } = this.node.data;
    control.update?.({ cs, f, ft, fid, min: writeDay(min, control.dt), max: writeDay(max, control.dt) });
    return control;
  }

  /** There are no elements to count. */
  override canApply(): boolean {
    return true;
  }

  /** A condition without constants is on no form. */
  override _buildEvent(event: SelectionEvent, control: AttrQualInputBox): void {
    const { f, ft, fid, srcid, srct, dt: dtp, cs, unset } = control;
    Object.assign(event, { ckey: this.ckey, f, ft, srcid, srct, dtp, unset });
    const texts = cs.map((one) => writeDynamicConstant(one) ?? one.v ?? "").filter(Boolean);
    if (texts.length) event.cs = texts.join(elementHelper.ELEM_SEPARATOR);
    if (texts.length && !unset) event.fid = fid;
    Object.assign(this.node.data, { cs, f, ft, fid });
    this._choice = { id: this.id, cs, f, ft, fid };
  }

  override followChoice(condition: any): void {
    if (condition && condition.id !== this.id) this.content?.update?.(condition);
  }

  override clearChoice(): Partial<SelectionEvent> {
    const none: DynamicConstant[] = [{ v: "" }, { v: "" }];
    this.node.defn!.set!("cek", { cs: none });
    return { unset: true };
  }

  override isSelectAll(): boolean {
    return this.content?.coversAll?.() ?? true;
  }

  /** The control sends the change itself. */
  override tellInclude(): void {
    this.content?.set("include", this.include);
  }
}
