/** Keeps the sizes of a widget matrix, and of the headers and axes that share its rows or columns, and redraws them. */
import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { Axis } from "./Axis";
import type { ElementFilter, MatrixAPI, SizeKeeper, WidgetMatrixForAndroid } from "./WidgetMatrixForAndroid";

type Matrix = WidgetMatrixForAndroid & Record<string, any>;
type SizeHook = (row: any, column: any) => number;

/** The cached size of one place, or of all from the first up to the last. */
const sizeIn = (cache: readonly number[], at: number | [number, number]): number =>
  typeof at === "number" ? cache[at]! : cache.slice(...at).reduce((sum, size) => sum + size, 0);

@scriptClass("zorvquib.WidgetMatrixManagerForAndroid")
export class WidgetMatrixManagerForAndroid extends Obj implements SizeKeeper {
  widthScale = 1;
  heightScale = 1;
  /** Sizes before scaling. */
  declare widthCache: number[];
  declare heightCache: number[];
  nRows = 0;
  nCols = 0;
  chartW = 0;
  chartH = 0;
  master?: Matrix;
  /** Matrices above and below, which share the columns, and those beside, which share the rows. */
  declare hSlaves: Matrix[];
  declare vSlaves: Matrix[];
  xAxis?: Matrix;
  xAxis2?: Matrix;
  yAxis?: Matrix;
  yAxis2?: Matrix;
  declare API: { getChartWidth?: SizeHook; getChartHeight?: SizeHook };
  /** Knows which attributes run along which side. */
  GMController?: { checkAttributeIntersection(filter: ElementFilter, places: string[]): unknown[] | undefined };
  chartWidthScale?: number;
  chartHeightScale?: number;

  override init(props?: Props): void {
    this.widthCache = [];
    this.heightCache = [];
    this.hSlaves = [];
    this.vSlaves = [];
    this.API = {};
    super.init(props);
  }

  setDimensions(nRows: number, nCols: number, chartW: number, chartH: number): void {
    Object.assign(this, { nRows, nCols, chartW, chartH });
    this.heightCache = Array<number>(nRows).fill(chartH);
    this.widthCache = Array<number>(nCols).fill(chartW);
  }

  /** Lets all matrices measure by the cached sizes. */
  binding(): void {
    const { master, API } = this;
    if (!master) return;
    API.getChartWidth ??= (_row, column) => sizeIn(this.widthCache, column);
    API.getChartHeight ??= (row) => sizeIn(this.heightCache, row);
    for (const slave of this.hSlaves) slave.cols = master.cols;
    for (const slave of this.vSlaves) slave.rows = master.rows;
    for (const matrix of this.matrices()) Object.assign(matrix.API as MatrixAPI, API);
  }

  private matrices(): Matrix[] {
    return [...this.hSlaves, ...this.vSlaves, ...(this.master ? [this.master] : [])];
  }

  private isAxis(matrix: Matrix): boolean {
    return [this.xAxis, this.xAxis2, this.yAxis, this.yAxis2].includes(matrix);
  }

  // Drawing

  drawCharts(): void {
    this.master?.updateGrid();
    this.updateHSlaves();
    this.updateVSlaves();
    this.master?.updateCharts();
  }

  updateHSlaves(): void {
    for (const slave of this.hSlaves) this.updateSlave(slave, true, true);
  }

  updateVSlaves(): void {
    for (const slave of this.vSlaves) this.updateSlave(slave, false, true);
  }

  private updateSlave(slave: Matrix, isHorizontal: boolean, creates: boolean): void {
    const { master } = this;
    if (!master) return;
    if (isHorizontal) slave.updateHLayout(master.domCanvas.offsetWidth, master.origin.x);
    else slave.updateVLayout(master.domCanvas.offsetHeight, master.origin.y);
    slave.updateActiveCharts();
    if (creates) slave.updateCharts();
  }

  updateSubSetOfVSlaves(kind: string, flag?: boolean): void {
    for (const slave of this.vSlaves)
      if (this.isVSlaveNodeValid(slave, kind, flag)) this.updateSlave(slave, false, false);
  }

  updateSubSetOfHSlaves(kind: string, flag?: boolean): void {
    for (const slave of this.hSlaves)
      if (this.isHSlaveNodeValid(slave, kind, flag)) this.updateSlave(slave, true, false);
  }

  isVSlaveNodeValid(slave: Matrix, kind: string, flag?: boolean): boolean {
    const isAxis = slave === this.yAxis2 || (!flag && slave === this.yAxis);
    return kind === "row" ? !isAxis : isAxis;
  }

  isHSlaveNodeValid(slave: Matrix, kind: string, flag?: boolean): boolean {
    const isAxis = slave === this.xAxis || (!flag && slave === this.xAxis2);
    return kind === "column" ? !isAxis : isAxis;
  }

  scrollTo(x: number, y: number): void {
    if (!this.master) return;
    this.master.scrollTo(x, y);
    for (const slave of this.hSlaves) slave.scrollTo(x);
    for (const slave of this.vSlaves) slave.scrollTo(undefined, y);
  }

  resize(dw = 0, dh = 0): void {
    if (dw) for (const slave of this.hSlaves) slave.resize(dw, 0);
    if (dh) for (const slave of this.vSlaves) slave.resize(0, dh);
    if (dw || dh) this.master?.resize(dw, dh);
  }

  // Sizes

  feedChartWidthInfo(widths: readonly (number | undefined)[]): void {
    const { master, chartW } = this;
    if (!master) return;
    master.resetHGrid();
    this.widthCache = Array.from({ length: this.nCols }, (_, at) => widths[at] || chartW);
    master.cols.setSizes(new Map(this.widthCache.map((width, at) => [at, width])));
    master.updateCanvas();
  }

  feedChartHeightInfo(heights: readonly (number | undefined)[]): void {
    const { master, chartH } = this;
    if (!master) return;
    master.resetVGrid();
    this.heightCache = Array.from({ length: this.nRows }, (_, at) => heights[at] || chartH);
    master.rows.setSizes(new Map(this.heightCache.map((height, at) => [at, height])));
    master.updateCanvas();
  }

  /** Gives the measured rows and columns, or all of them, their sizes at the present scale. */
  private rescale(matrix: Matrix, which: "rows" | "cols", onlyMeasured: boolean): void {
    const axis: Axis = matrix[which];
    const sizeAt = (at: number) =>
      which === "rows" ? matrix.getMiniChartHeight(at, 0) : matrix.getMiniChartWidth(0, at);
    const sizes = new Map<number, number>();
    for (let at = 0; at < axis.count; at++)
      if (!onlyMeasured || axis.sizes[at] !== undefined) sizes.set(at, sizeAt(at));
    axis.setSizes(sizes);
    this.master!.updateCanvas();
  }

  private finishResizing(...scales: object[]): void {
    const { master } = this;
    master!.adjustOriginIfNeeded();
    for (const scale of scales) this.raiseEvent({ name: "MiniChartResized", ...scale });
    master!.doUpdateChartsGlobally();
    this.raiseEvent({ name: "UpdateSelections" });
  }

  /** A row was dragged to another height: all rows grow alike. */
  resizeRow(matrix: Matrix, row: number, change: number): void {
    if (!this.master) return;
    this.heightScale *= 1 + change / matrix.rows.sizeOf(...matrix.API.getRowSpan(row, matrix.depth));
    this.rescale(matrix, "rows", false);
    this.finishResizing({ chartHeightScale: this.heightScale });
  }

  resizeCol(matrix: Matrix, column: number, change: number): void {
    if (!this.master) return;
    this.widthScale *= 1 + change / matrix.cols.sizeOf(...matrix.API.getColSpan(column, matrix.depth));
    this.rescale(matrix, "cols", false);
    this.finishResizing({ chartWidthScale: this.widthScale });
  }

  resizeBorder(matrix: Matrix, dw: number, dh: number): void {
    if (!this.master) return;
    const scales: object[] = [];
    if (dh) {
      this.heightScale *= 1 + dh / matrix.rows.total;
      this.rescale(matrix, "rows", false);
      scales.push({ chartHeightScale: this.heightScale });
    }
    if (dw) {
      this.widthScale *= 1 + dw / matrix.cols.total;
      this.rescale(matrix, "cols", false);
      scales.push({ chartWidthScale: this.widthScale });
    }
    this.finishResizing(...scales);
  }

  /** Shows everything at that scale. What was never in view is measured when it comes. */
  resizeRowCol(matrix: Matrix, _index: number, scale: number): void {
    if (!this.master) return;
    this.widthScale = this.heightScale = scale;
    this.rescale(matrix, "cols", true);
    this.rescale(matrix, "rows", true);
    this.finishResizing({ chartWidthScale: scale, chartHeightScale: scale });
  }

  resizeMiniCharts(scale: number): void {
    this.chartWidthScale = this.chartHeightScale = scale;
    this.master?.resizeMiniCharts?.(scale);
  }

  // Places

  intersectCheck4Row(y: number): { start: number; end: number } | undefined {
    return this.master?.doRowIntersectionCheck(0, y, true);
  }

  intersectCheck4Col(x: number): { start: number; end: number } | undefined {
    return this.master?.doColIntersectionCheck(0, x, true);
  }

  getRowStartDepth(row: number): number {
    return this.startDepth(this.vSlaves, row, "getRowSpan");
  }

  getColStartDepth(column: number): number {
    return this.startDepth(this.hSlaves, column, "getColSpan");
  }

  /** The first level of headers in which a span ends at the place. */
  private startDepth(slaves: readonly Matrix[], at: number, span: "getRowSpan" | "getColSpan"): number {
    const found = slaves.findIndex((slave, depth) => this.isAxis(slave) || slave.API[span](at, depth)[1] === at);
    return found < 0 ? slaves.length : found;
  }

  getRowOffset(row: number): number {
    return this.master!.rows.positionOf(row) - this.master!.origin.y;
  }

  getColOffset(column: number): number {
    return this.master!.cols.positionOf(column) - this.master!.origin.x;
  }

  getRowHeight(row: number): number {
    return this.master!.rows.sizeOf(row);
  }

  getColWidth(column: number): number {
    return this.master!.cols.sizeOf(column);
  }

  // Looks and filters

  toggleClsByRows(first: number, last: number, from: number, isOn = true, name = ""): void {
    for (const matrix of [...this.vSlaves.slice(from), this.master]) matrix?.toggleClsByRows(first, last, isOn, name);
  }

  toggleClsByCols(first: number, last: number, from: number, isOn = true, name = ""): void {
    for (const matrix of [...this.hSlaves.slice(from), this.master]) matrix?.toggleClsByCols(first, last, isOn, name);
  }

  /** The runs of rows and columns that the filters name, found among the headers. */
  filterCharts(filters: ElementFilter[] | Record<string, ElementFilter>): object[] {
    return this.listOf(filters).flatMap((filter) => {
      for (const [slaves, find] of [
        [this.vSlaves, "filterChartsByRow"],
        [this.hSlaves, "filterChartsByCol"],
      ] as const) {
        for (const [depth, slave] of slaves.entries()) {
          const runs = this.isAxis(slave) ? undefined : slave[find](filter, depth);
          if (runs) return runs;
        }
      }
      return [];
    });
  }

  filterShapes(filters: ElementFilter[] | Record<string, ElementFilter>): unknown[] {
    const { master } = this;
    const found: unknown[] = [];
    const places = ["Rows", "Columns", "XAxis", "YAxis"];
    for (const filter of this.listOf(filters)) {
      if (!master || !this.GMController?.checkAttributeIntersection(filter, places)?.length) continue;
      const headers = (slaves: Matrix[]) => slaves.filter((slave) => !this.isAxis(slave));
      const all = (count: number) => Array.from({ length: count }, (_, at) => at);
      const rows = headers(this.vSlaves).reduce(
        (left, slave) => slave.filterRelevantRows(left, filter),
        all(this.nRows),
      );
      const cols = headers(this.hSlaves).reduce(
        (left, slave) => slave.filterRelevantCols(left, filter),
        all(this.nCols),
      );
      for (const row of rows) for (const column of cols) master.filterShapes?.(found, row, column, filter);
    }
    return found;
  }

  private listOf(filters: ElementFilter[] | Record<string, ElementFilter>): ElementFilter[] {
    if (!Array.isArray(filters)) return Object.values(filters);
    for (const filter of filters) delete filter.hashKey;
    return filters;
  }

  // Splitters and axes, where the matrices have them

  private forward(matrices: readonly (Matrix | undefined)[], method: string, ...args: unknown[]): void {
    for (const matrix of matrices) matrix?.[method]?.(...args);
  }

  enableXSplitter(isOn: boolean): void {
    this.forward([this.xAxis, this.xAxis2], "enableSplitter", isOn);
  }

  enableYSplitter(isOn: boolean): void {
    this.forward([this.yAxis, this.yAxis2], "enableSplitter", isOn);
  }

  enableRowHeaderSplitter(isOn: boolean): void {
    this.forward(
      this.vSlaves.filter((slave) => !this.isAxis(slave)),
      "enableSplitter",
      isOn,
    );
  }

  enableColHeaderSplitter(isOn: boolean): void {
    this.forward(
      this.hSlaves.filter((slave) => !this.isAxis(slave)),
      "enableSplitter",
      isOn,
    );
  }

  enableInChartRowSplitter(isOn: boolean): void {
    this.forward([...this.vSlaves, this.master], "enableRowSplitter", isOn);
  }

  enableInChartColSplitter(isOn: boolean): void {
    this.forward([...this.hSlaves, this.master], "enableColSplitter", isOn);
  }

  doUpdateInChartSplitters(a: boolean, b: boolean): void {
    this.forward([this.master], "doUpdateInChartSplitters", true, true);
    this.forward([...this.vSlaves, ...this.hSlaves], "doUpdateInChartSplitters", a, b);
  }

  dismissLassoSelector(): void {
    this.forward(this.matrices(), "dismissLassoSelector");
  }

  updateXYAxis(): void {
    for (const axis of [this.xAxis, this.xAxis2, this.yAxis, this.yAxis2]) {
      axis?.clearCharts();
      axis?.updateCharts();
    }
  }
}
