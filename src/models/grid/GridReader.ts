/**
 * Read-only views over the grid data, so that a widget asks for titles, headers and values without knowing the members.
 * They copy nothing: a change of the grid data shows in views made before. What is missing reads as nothing.
 *
 * Here a header cell belongs to the title at its position; `DataInterface` adds the rule for spanned cells.
 */
import type { GridData, GridTitle, HeaderBlock, HeaderCell, TitleElement, ValueCell } from "../gridData";

/** The style class of a title or cell. */
const styleOf = (data: GridData, of?: { cni?: number }): string | undefined =>
  of?.cni == null ? undefined : data.css?.[of.cni]?.n;

export class Title {
  constructor(readonly title: GridTitle | undefined) {}

  getUnitId() {
    return this.title?.id;
  }
  getName() {
    return this.title?.n;
  }
  /** Object type of the unit. */
  getUnitTzlType() {
    return this.title?.otp;
  }
  getActionType() {
    return this.title?.at;
  }
  getForms() {
    return this.title?.fs;
  }
  getFormId() {
    return this.title?.fid;
  }
  getFormType() {
    return this.title?.ftp;
  }
  /** The unit's elements. */
  getHeaderValues() {
    return this.title?.es;
  }
  getHeaderName(i: number) {
    return this.title?.es?.[i]?.n;
  }
  getHeaderId(i: number) {
    return this.title?.es?.[i]?.id;
  }
  getDrillPath() {
    return this.title?.dp;
  }
  getLinkMap() {
    return this.title?.lm;
  }
  getSelectorControl() {
    return this.title?.sc;
  }
}

export class Titles {
  readonly titles: GridTitle[];

  constructor(
    readonly gridData: GridData,
    isRow: boolean,
  ) {
    this.titles = (isRow ? gridData.gts?.row : gridData.gts?.col) ?? [];
  }

  size(): number {
    return this.titles.length;
  }
  getTitle(i: number): Title {
    return new Title(this.titles[i]);
  }
  getCSS(i: number): string | undefined {
    return styleOf(this.gridData, this.titles[i]);
  }
}

/** A header cell together with its title. An empty cell has the empty text for names and ids. */
export class Header {
  constructor(
    public h: HeaderCell,
    public t: GridTitle | undefined,
  ) {}

  getName(): string {
    return this.element()?.n ?? "";
  }
  getElementId(): string {
    return this.element()?.id ?? "";
  }
  /** Object id of the metric, on the header of a metric. */
  getObjectId(): string {
    return this.element()?.oid ?? "";
  }
  getElementIndex(): number {
    return this.h.idx;
  }
  getActionType() {
    return this.h.at;
  }
  getFormIndex() {
    return this.h.fi;
  }
  isTotal(): boolean {
    return this.h.otr === 1;
  }

  private element(): TitleElement | undefined {
    return this.t?.es?.[this.h.idx];
  }
}

/** One row of row headers, or one row of column headers. */
export class Headers {
  readonly hs: HeaderBlock | undefined;
  readonly titles: GridTitle[] | undefined;
  headers: HeaderCell[] | undefined;

  constructor(
    readonly data: GridData,
    readonly i: number,
    readonly isRow: boolean,
  ) {
    this.titles = isRow ? data.gts?.row : data.gts?.col;
    this.hs = isRow ? data.ghs?.rhs : data.ghs?.chs;
    this.headers = this.hs?.items?.[i]?.items;
  }

  size(): number {
    return this.headers?.length ?? 0;
  }
  /** A loop over many cells hands its last view back in `reuse`, which then shows this cell. */
  getHeader(position: number, reuse?: Header): Header | undefined {
    const cell = this.headers?.[position];
    if (!cell) return undefined;
    const title = this.titles?.[this.isRow ? this.titleIndex(cell, position) : this.i];
    if (!reuse) return new Header(cell, title);
    reuse.h = cell;
    reuse.t = title;
    return reuse;
  }
  getHeaderCell(position: number): HeaderCell | undefined {
    return this.headers?.[position];
  }
  getCSS(position: number): string | undefined {
    return styleOf(this.data, this.headers?.[position]);
  }

  protected titleIndex(_cell: HeaderCell, position: number): number {
    return position;
  }
}

export class MetricValue {
  constructor(
    readonly data: GridData,
    public value: ValueCell | undefined,
    /** The cell's column, which tells its metric when the cell doesn't. */
    public column = 0,
  ) {}

  getValue() {
    return this.value?.v;
  }
  getRawValue() {
    return this.value?.rv;
  }
  getThresholdType() {
    return this.value?.ty;
  }
  getCSS(): string | undefined {
    return styleOf(this.data, this.value);
  }
  getThresholdValue<T>(otherwise?: T): string | T | undefined {
    const { mix = this.column, ti } = this.value ?? {};
    return (ti == null ? undefined : this.data.th?.[mix]?.[Number(ti)]?.n) ?? otherwise;
  }
  getFillColor<T>(otherwise?: T): string | T | undefined {
    const index = this.value?.ci;
    return (index == null ? undefined : this.data.fc?.[index]?.n) ?? otherwise;
  }
}

export class GridReader {
  constructor(readonly data: GridData) {}

  getRowTitles(): Titles {
    return new Titles(this.data, true);
  }
  getColTitles(): Titles {
    return new Titles(this.data, false);
  }
  getRowHeaders(row: number): Headers {
    return new Headers(this.data, row, true);
  }
  getColHeaders(row: number): Headers {
    return new Headers(this.data, row, false);
  }
  /** A loop over many cells hands its last view back in `reuse`, which then shows this cell. */
  getMetricValue(row: number, column: number, reuse?: MetricValue): MetricValue {
    const cell = this.data.gvs?.items?.[row]?.items?.[column];
    if (!reuse) return new MetricValue(this.data, cell, column);
    reuse.value = cell;
    reuse.column = column;
    return reuse;
  }
  /** The value in the first row whose header cells show these elements, given by index from the first title on. */
  findMetricValue(elements: (number | string)[], column: number): MetricValue | undefined {
    const rows = this.data.ghs?.rhs?.items ?? [];
    const found = rows.findIndex(({ items = [] }) =>
      elements.every((element, position) => items[position]?.idx === Number(element)),
    );
    return found < 0 ? undefined : this.getMetricValue(found, column);
  }
  getTotalRows(): number {
    return this.data.eg == null ? (this.data.ghs?.rhs?.items?.length ?? 0) : 0;
  }
  getTotalColHeaderRows(): number {
    return this.data.ghs?.chs?.items?.length ?? 0;
  }
  /** Cells in the first row of column headers. */
  getTotalCols(): number {
    return this.data.ghs?.chs?.items?.[0]?.items?.length ?? 0;
  }
  /** Value columns. */
  getColumnHeaderCount(): number {
    return this.data.gvs?.items?.[0]?.items?.length ?? 0;
  }
  getCSSString() {
    return this.data.cssString;
  }
}
