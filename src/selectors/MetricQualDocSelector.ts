/** The selector of a condition on a metric, as operator and values or as a slider over the values. */
import { type Class, type Props, scriptClass } from "../core/classes";
import type { SelectionEvent } from "../models/document";
import { elementHelper } from "../models/elementIds";
import type { Widget } from "../widgets/Widget";
import { type ControlStep, DocSelector } from "./DocSelector";
import { MetricQualification } from "./metric/MetricQualification";
import { MetricSelectorUtility, OP } from "./metric/MetricSelectorUtility";
import { MetricSlider } from "./metric/MetricSlider";

@scriptClass("zorvquib.MetricQualDocSelector")
export class MetricQualDocSelector extends DocSelector {
  /** The condition's kind, and the metric's data type. */
  qua?: number;
  dt?: number;

  override getWidgetClass(): Class<Widget> | undefined {
    return MetricQualification;
  }

  override initControlInfo(): void {
    super.initControlInfo();
    const { qt, dt, f, ft } = this.node.data;
    Object.assign(this, { qua: qt, dt });
    const operator = MetricSelectorUtility.getOpIdxByfunc(f, ft);
    if (operator >= 0) this.set("include", MetricSelectorUtility.getIncludeByOp(operator));
  }

  override getWidgetConfig(...step: ControlStep): Props {
    const { width, font } = this.getFormats() ?? {};
    const { numFmts } = this.node.defn!;
    const { qua, dt } = this;
    return { ...super.getWidgetConfig(...step), width, cssText: font ? `font:${font}` : "", dt, qua, numFmts };
  }

  override updateWidget(selector: DocSelector): any {
    const control = super.updateWidget(selector);
    const { min: low, max: high, cnt, nov, cs, f, ft, qt: qua } = this.node.data;
    control.numFmts = this.node.defn!.numFmts;
    control.updateData?.({ low, high, cnt, nov }, { cs, f, ft, qua });
    return control;
  }

  override preBuildRendering(): boolean | void {
    if (this.content && this.fillsPanel()) {
      this.content.width = `${this.parent.parent.contentWidth}px`;
    }
    return super.preBuildRendering();
  }

  /** The controls check their values themselves. */
  override canApply(): boolean {
    return true;
  }

  override _buildEvent(event: SelectionEvent, control: any): void {
    const { id, ckey } = this;
    const { defn, data } = this.node;
    const { cs = [], opId, qua, unSet, onlyInclude, changeInclude, changeQual } = control;
    const include = control.include !== false;
    const { f, ft } = MetricSelectorUtility.getFuncInfo(opId, Number(qua));
    const { srcid, srct } = defn!;
    Object.assign(event, { ckey, srcid, srct, f, ft, qt: qua, include, unset: !!unSet, onlyInclude });
    event.cs = cs.map(({ v }: { v: string }) => v).join(elementHelper.ELEM_SEPARATOR);
    event.dtp ??= cs[0]?.dtp;
    if (changeInclude) Object.assign(event, { changeInclude: true, forceApply: true });
    if (changeQual) event.changeQual = true;
    Object.assign(control, { f, ft, changeInclude: false, changeQual: false });
    Object.assign(data, { cs, f, ft, qt: qua });
    defn!.include = include;
    this.qua = qua;
    this.set("include", include);
    this._choice = { id, f, ft, cs, qua, include };
  }

  override followChoice(condition: any): void {
    if (!condition || condition.id === this.id || !this.content) return;
    const { qua, include, cs, f, ft } = condition;
    this.qua = qua;
    if (include !== undefined) this.set("include", include);
    this.content.updateExpr?.({ cs, f, ft, qua });
  }

  override clearChoice(): Partial<SelectionEvent> {
    const { qua, include } = this;
    this.node.defn!.set!("cek", { cs: null, qua, include, f: null, ft: null });
    return { cs: "", unset: true };
  }

  override isSelectAll(): boolean {
    const { cs = [], opId } = this.content ?? {};
    return !cs.length && opId !== OP._IS_NULL && opId !== OP._IS_NOT_NULL;
  }
}

@scriptClass("zorvquib.MetricSliderDocSelector")
export class MetricSliderDocSelector extends MetricQualDocSelector {
  override extCls = "extSlider";

  override getWidgetClass(): Class<Widget> | undefined {
    return MetricSlider;
  }

  override isSelectAll(): boolean {
    return this.content?.unSet ?? true;
  }

  /** The slider sends the change itself. */
  override tellInclude(): void {
    this.content?.set("include", this.include);
  }
}
