/**
 * Lays the rows of a crosstab out for a small screen, by the column groups of its properties: the columns of a group share
 * a place, or they stand below each other, which makes several rows of one. Grouped rows get a header above each group.
 */
import { scriptClass } from "../../core/classes";
import { PLAIN_DENSITY } from "../../core/density";
import { type ColumnGroup, groupsOf } from "../interactive/columns";
import { type SavedGrid, savedGrid } from "../interactive/properties";
import { addStyle, type Cell, CONTENT, PICTURE, styleOf, TOTAL_LABEL } from "./cell";
import { groupWidths, tableWidths } from "./columnWidths";
import { ROW, RowSizes, stackRows } from "./rowTypes";
import { SectionMap } from "./SectionMap";
import type { RowSet, XtabCP } from "./XtabCP";
import { XtabHACP } from "./XtabHACP";
import { XtabVACP } from "./XtabVACP";

/** The box that marks a row stands in a cell before the row's headers, which copies the first of them. */
const isMark = (cell?: Cell): boolean => cell?.mix === "x";
const isTotalLabel = (cell?: Cell): boolean => cell?.stt === TOTAL_LABEL && !isMark(cell);

const DEFAULT_WIDTH = 480;

/** The cells of one row of the grid, column by column, each column from the top of the stack. */
interface Stack {
  source: number;
  columns: (Cell | undefined)[][];
  /** Column → the group that it belongs to. */
  groups: number[];
}

/** What a position in the grid tells the header that stays in view. */
export type SectionInfo =
  | { isNextRowNewSection: true; rowStart: number; sectionName: string | undefined }
  | { isNextRowNewSection: false; sectionName: string | undefined };

const isMetricGroup = (group: ColumnGroup): boolean => group[`mix${group.cc}`] !== undefined;
const positionOf = (group: ColumnGroup, column: number): number =>
  isMetricGroup(group) ? group[`mix${column}`] : (group.attForms?.[column]?.idx ?? -1);

/** A column group, and where the cells of its columns stand in a row. */
interface Place {
  group: ColumnGroup;
  isMetric: boolean;
  positions: number[];
}

const placeOf = (group: ColumnGroup): Place => ({
  group,
  isMetric: isMetricGroup(group),
  positions: Array.from({ length: group.cl }, (_, column) => positionOf(group, column)),
});

const isHeadType = (type: number): boolean => (type & (CONTENT.titles | CONTENT.columnHeaders)) > 0;

@scriptClass("zorvquib.InteractiveGridHACP")
export class InteractiveGridHACP extends XtabHACP {
  gridVp?: SavedGrid;
  /** Dots per inch for which its rows are made: more than the phone has in a document that is enlarged. */
  dpi = PLAIN_DENSITY;
  /** Pixels that the columns share. */
  gridWidth = DEFAULT_WIDTH;
  /** Rows of the page to a row of the grid. */
  stackLevels = 1;
  groupEnabled = false;
  /** Pixels: a group header, and a whole stack with its last row as one of those between. */
  srh = 0;
  rh = 0;
  stackedRh = 0;
  /** The rows are fetched in blocks. */
  onDemandIF = false;
  sizes!: RowSizes;
  rowTypes: number[] = [];
  /** Only in the lower zone of a grouped grid. */
  map?: SectionMap;
  _stack?: Stack;
  places: Place[] = [];

  /** The lower zone has the row headers and values, the upper one the titles and column headers. */
  get isBody(): boolean {
    return this.cps[0]!.type !== CONTENT.titles;
  }

  private get blocks(): XtabCP[] {
    const [first] = this.cps;
    return first instanceof XtabVACP ? first.cps : [first!];
  }

  override initContent(start?: number): void {
    const [first] = this.cps as (XtabCP & { cps?: XtabCP[] })[];
    const isBody = this.isBody;
    this.gridData = first!.gridData ?? first!.cps![0]!.gridData;
    const { gts, ghs } = this.gridData;
    const vp = (this.gridVp ??= savedGrid(this.gridData)!);
    this.gridData.vp = vp;
    const layout = vp.cols;
    const groups = groupsOf(layout);
    this.sizes = new RowSizes(this.dpi);
    this._stack = this.map = undefined;
    if (isBody && vp.daf) vp.dafIdx ??= defaultForm(gts?.row, vp.daf);
    const headers = isBody ? ghs?.chs : this.cps[1]!.base;
    if (!groups.some(({ tg }) => tg)) for (const block of [gts, headers]) if (block) block.show = false;

    super.initContent(start);
    this.places = groupsOf(layout).map(placeOf);
    this.tdWidths = groupWidths(layout, this.gridWidth, Number.parseInt(vp.ar!, 10) === 1);
    this.colWidths = tableWidths(layout, this.tdWidths);
    this.rh = this.stackedRh = this.sizes.height(ROW.single);
    this.srh = this.sizes.height(ROW.group);
    if (!isBody) return;

    this.stackLevels = Math.max(1, ...groups.filter(({ tg }) => !tg).map(({ cl }) => cl));
    this.rowTypes = stackRows(this.stackLevels);
    this.groupEnabled = vp.gr === "1" && (gts?.cws?.length ?? 0) > 1;
    const drawn = this.rowTypes.reduce((sum, type) => sum + this.sizes.height(type), 0);
    if (this.stackLevels > 1) {
      this.stackedRh = drawn - this.sizes.height(ROW.stackBottomLast) + this.sizes.height(ROW.stackBottom);
    }
    if (this.groupEnabled) this.map = new SectionMap(this.stackLevels, this.srh);
    this.adjustCPMaps();
    for (const block of this.blocks) block.addCPListener(this);
  }

  /** Takes over the rows that have come. */
  adjustCPMaps(): void {
    this._stack = undefined;
    this.map?.extend(this.blocks);
    const rows = Math.max(...this.cps.slice(0, 2).map(({ rc }) => rc));
    this.rc = rows * this.stackLevels + (this.map?.count ?? 0);
    this.stack?.countRows();
  }

  onDemandDataReady(_provider: XtabCP): void {
    this.adjustCPMaps();
  }

  override invalid(): void {
    this._stack = undefined;
    super.invalid();
  }

  override getRowHeight(rowType?: number): number {
    return this.sizes.height(rowType);
  }

  override getRowsHeight(first: number, last: number): number {
    return this.heightAbove(last + 1) - this.heightAbove(first);
  }

  /** Pixels from the top to a row. */
  private heightAbove(output: number): number {
    if (!this.isBody) return output * this.sizes.height(ROW.title);
    const headers = this.map ? (this.map.headers[output - 1] ?? (output ? this.map.count : 0)) : 0;
    const rows = output - headers;
    const inStack = this.rowTypes.slice(0, rows % this.stackLevels);
    const heightOf = (types: number[]) => types.reduce((sum, type) => sum + this.sizes.height(type), 0);
    return headers * this.srh + Math.floor(rows / this.stackLevels) * heightOf(this.rowTypes) + heightOf(inStack);
  }

  override getPadding(kind: number): number {
    return this.sizes.padding(kind);
  }

  /** Every page begins with cells of its own. */
  override getUnmergedCells(): Cell[] {
    return [];
  }

  /** The row of the grid that a row of the page shows. */
  sourceOf(output: number): number {
    return this.map ? this.map.sourceOf(output) : Math.floor(output / this.stackLevels);
  }

  // Fetching

  /** The rows of the page that lie in a range of the zone, where titles may come before them. */
  private ownRows(first: number, last: number): [first: number, last: number] {
    const start = this.startIndexInContainer;
    return [Math.max(first - start, 0), Math.min(last - start, this.rc - 1)];
  }

  override isDataAvailable(from = this.startIndexInContainer, to = from): boolean {
    const { longest, startIndexInContainer: start } = this;
    if (!this.onDemandIF || !(longest instanceof XtabVACP)) return true;
    const [first, last] = this.ownRows(from, to);
    // What lies beyond the mapped rows can't be written: nobody knows how many headers come before it.
    if (this.map && this.map.headers[last] === undefined) return false;
    return longest.isDataAvailable(start + this.sourceOf(first), start + this.sourceOf(last));
  }

  /** The row headers ask; the values beside them come with the same answer. Blocks before the range are needed too. */
  override download(from = this.startIndexInContainer, to = from, callback?: () => void): void {
    const [headers, values] = this.cps;
    const [first, last] = this.ownRows(from, to).map((row) => this.sourceOf(row)) as [number, number];
    const unmapped = this.map ? this.map.sourceOf(this.map.headers.length) : first;
    const end = this.startIndexInContainer + Math.min(last, Math.max(headers!.rc, values!.rc) - 1);
    const begin = Math.min(this.startIndexInContainer + Math.min(first, unmapped), end);
    const asked = headers instanceof XtabVACP ? headers._getCPs(begin, end) : [headers!];
    for (const cp of asked) cp.download(begin, end, callback);
  }

  override getUpdatedRows(): RowSet {
    const updated = super.getUpdatedRows();
    const isSame = !this.isBody || (this.stackLevels === 1 && !this.map);
    if (isSame || !Object.keys(updated).length) return updated;
    const rows: RowSet = {};
    const start = this.startIndexInContainer;
    for (let output = 0; output < this.rc; output++) {
      if (updated[start + this.sourceOf(output)] && !this.map?.isHeader(output)) rows[start + output] = true;
    }
    return rows;
  }

  // Rows

  override getRowCells(output: number): (Cell | undefined)[] {
    const source = this.sourceOf(output);
    if (this.map?.isHeader(output)) return [this.groupHeader(source)];
    const level = this.map ? this.map.levelOf(output) : output % this.stackLevels;
    if (level === 0 || this._stack?.source !== source) this._stack = this.buildStack(source);
    return this.rowOf(this._stack, level);
  }

  private groupHeader(source: number): Cell {
    const first = this.cps[0]!.getRowCells(source)?.find((cell) => !isMark(cell));
    const cell: Cell = { ...first, cs: this.colWidths.length, rowType: ROW.group };
    // The row's own cell has the place in the page that this index stands for, and the control.
    delete cell._ei;
    addStyle(cell, "leftAlign");
    addStyle(cell, "iggroup");
    return cell;
  }

  private buildStack(source: number): Stack {
    const [first, second] = this.cps as [XtabCP, XtabCP];
    const attributes = first.getRowCells(source) ?? [];
    const metrics = second.getRowCells(source) ?? [];
    const isTotal = !!attributes[0]?.stt;
    const label = isTotal ? attributes.find(isTotalLabel) : undefined;
    const styles = this.stylesOf(source, isTotal);
    const defaultIndex = this.defaultIndex(attributes, metrics);
    const columns: Stack["columns"] = [];
    const groups: number[] = [];

    this.places.forEach(({ group, isMetric, positions }, index) => {
      const cells = isMetric ? metrics : attributes;
      const type = (isMetric ? second : first).type;
      const isHead = isHeadType(type);
      const newFiller = (): Cell => ({ n: "", stt: 1, css: "xtab-td" });
      const take = (column: number): Cell | undefined => {
        const found = cells[positions[column]!];
        let cell: Cell | undefined = found;
        if (isTotal && group.tg) {
          if (!found) cell = newFiller();
          else if (isTotalLabel(found)) cell = { ...newFiller(), ...label };
          else cell = { ...found };
        } else if (isTotal && !found && !isMetric) cell = newFiller();
        else if (group.tg && !found) cell = {};
        // The titles of stacked columns don't show; their records serve others too.
        if (cell && isHead && group.tg === false) cell = { ...cell, n: "", v: "" };
        if (cell) this.decorate(cell, type, group, styles, defaultIndex);
        return cell;
      };
      if (!group.tg) {
        columns.push(positions.map((_, column) => take(column)));
        groups.push(index);
        return;
      }
      for (let column = 0; column < positions.length; column++) {
        columns.push([take(column)]);
        groups.push(index);
      }
    });
    return { source, columns, groups };
  }

  /** A tap on a cell that the grid data lacks acts on the row's default form. */
  private defaultIndex(attributes: (Cell | undefined)[], metrics: (Cell | undefined)[]): Cell["_ei"] {
    const hasIndex = (cell?: Cell) => cell?._ei !== undefined;
    if (!attributes.some(hasIndex) && !metrics.some(hasIndex)) return undefined;
    const { dafIdx } = this.gridVp!;
    return dafIdx! >= 0 ? attributes[dafIdx!]?._ei : "";
  }

  private stylesOf(source: number, isTotal: boolean): string[] {
    const styles: string[] = [];
    if (this.isBody && this.gridVp!.bn === "1" && source % 2) styles.push("igbanding");
    if (isTotal) styles.push("total");
    return styles;
  }

  private decorate(cell: Cell, type: number, group: ColumnGroup, styles: string[], defaultIndex: Cell["_ei"]): void {
    const isHead = isHeadType(type);
    if (isHead) {
      cell.rowType = ROW.title;
      cell.isToggle = group.tg && group.cl > 1;
    }
    addStyle(cell, type & (CONTENT.columnHeaders | CONTENT.values) ? "rtAlign" : "leftAlign");
    if (isHead) addStyle(cell, "ig-title");
    for (const style of styles) addStyle(cell, style);
    cell.cs = 1;
    if (cell._ei === undefined && defaultIndex !== undefined) cell._ei = defaultIndex;
  }

  private rowOf({ columns, groups }: Stack, level: number): (Cell | undefined)[] {
    const isStacked = this.stackLevels > 1;
    const rowType = this.isBody ? this.rowTypes[level]! : ROW.title;
    return columns.map((column, index) => {
      const isSingle = column.length === 1;
      const own = column[isSingle ? 0 : level];
      const source = own ?? column.at(-1);
      if (!source) return undefined;
      if (source.rowType !== ROW.title) source.rowType = rowType;
      if (isSingle) source.singleStack = isStacked;
      const isPicture = Number(source.ts) === PICTURE;
      // Most grids: the row shows the grid data's own cells.
      if (!isStacked || (own && !isSingle)) {
        if (isPicture) source.colIdx = groups[index];
        return source;
      }
      const cell = { ...source };
      if (isSingle && level === 0) {
        if (isPicture) cell.colIdx = groups[index];
      } else {
        cell.v = "";
        cell.n = "";
        delete cell.ts;
      }
      return cell;
    });
  }

  // The header that stays in view

  /** Which group a scroll position is in. `topOf` tells where rows stand that may be higher than the data say. */
  getRowCellInfo(position: number, topOf = (output: number) => this.heightAbove(output)): SectionInfo {
    const { map } = this;
    const rowStart = map?.find(position + this.srh, topOf);
    const at = map?.cursor ?? 0;
    if (rowStart === undefined) return { isNextRowNewSection: false, sectionName: map?.sections[at]?.sn };
    return { rowStart, isNextRowNewSection: true, sectionName: map!.sections[at - 1]?.sn };
  }

  getResolvedGroupHeader(row: number, position: number): Cell {
    const { ghs, gts } = this.gridData;
    const cell = ghs?.rhs?.items?.[row]?.items?.[position] as Cell | undefined;
    if (!cell) return { css: " iggroup", n: "" };
    if (cell.css === undefined) {
      cell.css = `${styleOf(this.gridData, cell)} iggroup`;
      cell.n = gts?.row?.[position]?.es?.[cell.idx!]?.n;
    }
    return cell;
  }
}

/** The title of the form that a tap on the row stands for. */
function defaultForm(titles: { id?: string; fid?: string }[] | undefined, given: string): number | undefined {
  const [id, fid] = given.split(":");
  const index = titles?.findIndex((title) => title.id === id && title.fid === fid) ?? -1;
  return index < 0 ? undefined : index;
}
