import { publish } from "../../core/root";
import type { GridData, HeaderCell, Paddings, UnitInfo } from "../gridData";
import { type ColumnDescriptor, columnDescriptors, type ResizableColumn, resizableColumns } from "./columns";
import type { Datasets } from "./datasets";
import { GridReader, Header, Headers, MetricValue, Title, Titles } from "./GridReader";
import { RAW_DATA_FORMAT, type RawDataOptions, rawData } from "./rawData";

const titleOf = (cell: HeaderCell): number | undefined => (typeof cell.tui === "number" ? cell.tui : cell.ui);

/** Headers that know spans: a row is completed with the cells that reach into it, and every cell finds its own title. */
export class SpannedHeaders extends Headers {
  /** Cells that the row itself holds beyond one for each title; below 0 when cells are left out. */
  readonly missingTitles: number;

  constructor(data: GridData, i: number, isRow: boolean) {
    super(data, i, isRow);
    this.missingTitles = this.headers && this.titles ? this.headers.length - this.titles.length : 0;
    if (isRow && this.missingTitles < 0) this.headers = this.complete(this.headers!);
  }

  protected override titleIndex(cell: HeaderCell, position: number): number {
    return this.missingTitles ? (titleOf(cell) ?? position) : position;
  }

  /** Puts the cells that span down from the rows above in front. */
  private complete(own: HeaderCell[]): HeaderCell[] {
    let row = own;
    let from = this.i;
    while (row.length < this.titles!.length) {
      const first = row[0] && titleOf(row[0]);
      // A cell of the first title begins the row: it spans to the right (a total's label), and nothing reaches in.
      if (first === 0) break;
      // The parent's row is the next one that adds a cell; without a parent's position every row has to be looked at.
      const parent = row[0]?.pi?.ri ?? -1;
      from = parent >= 0 && parent < from ? parent : from - 1;
      if (from < 0) break;
      const above = this.hs!.items![from]?.items ?? [];
      const reaching = above.slice(0, Math.max(0, above.length - row.length));
      row = [...reaching.filter((cell) => first == null || (titleOf(cell) ?? 0) < first), ...row];
    }
    return row;
  }
}

const average = (paddings: Paddings | undefined, a: keyof Paddings, b: keyof Paddings): number | undefined =>
  paddings?.[a] == null && paddings?.[b] == null ? undefined : ((paddings[a] ?? 0) + (paddings[b] ?? 0)) / 2;

/** Answers the questions of visualizations and of the document model about one grid data object. */
export class DataInterface extends GridReader {
  static readonly ENUM_GRID_RESIZE = { FIT_TO_WINDOW: 1, FIT_TO_CONTENTS: 2, FIXED: 3 } as const;
  static readonly ENUM_RAW_DATA_FORMAT = RAW_DATA_FORMAT;

  /**
   * Gives a grid without metrics blank values, a cell for each column in each row, so that readers of values find rows.
   * Grids with an empty-grid text stay as they are.
   */
  static inflateGridData(data: GridData): void {
    const { egt, eg, gvs, ghs } = data;
    if (egt != null || eg != null || !gvs || Object.values(gvs).some((member) => member != null)) return;
    // A list without column headers needs no room for its blank cells.
    const cws = ghs?.chs?.cws ?? [{ w: "0px" }];
    gvs.items = (ghs?.rhs?.items ?? []).map(() => ({ items: cws.map(() => ({ v: "", rv: "" })) }));
    gvs.cws = cws;
    gvs.show = true;
  }

  override getRowHeaders(row: number): SpannedHeaders {
    return new SpannedHeaders(this.data, row, true);
  }
  override getColHeaders(row: number): SpannedHeaders {
    return new SpannedHeaders(this.data, row, false);
  }

  isEmpty(): boolean {
    const { rows, cols, mx } = this.data.gsi ?? {};
    return !rows?.length && !cols?.length && !mx?.length;
  }

  /** The average padding of a header or value cell, above and below (`v`), left and right (`h`). */
  getAggregatePadding(): { v: number; h: number } | undefined {
    const formats = this.data.gsi?.fmts;
    if (!formats) return undefined;
    const overall = (a: keyof Paddings, b: keyof Paddings) => {
      const sections = [formats.ch, formats.rh, formats.va]
        .map((one) => average(one, a, b))
        .filter((one) => one != null);
      return sections.reduce((sum, one) => sum + one, 0) / (sections.length || 1);
    };
    return { v: overall("tp", "bp"), h: overall("rp", "lp") };
  }

  getColResizeScenario(): number {
    const { afw, afc } = this.data;
    if (afw === true) return DataInterface.ENUM_GRID_RESIZE.FIT_TO_WINDOW;
    return afc === false ? DataInterface.ENUM_GRID_RESIZE.FIXED : DataInterface.ENUM_GRID_RESIZE.FIT_TO_CONTENTS;
  }
  getColResizeInfo(datasets?: Datasets): { v: number; widths: ResizableColumn[] } {
    return { v: this.getColResizeScenario(), widths: resizableColumns(this.data, datasets) };
  }
  getRowResizeScenario(): number {
    const { FIXED, FIT_TO_CONTENTS } = DataInterface.ENUM_GRID_RESIZE;
    return this.fixedRowHeight() == null ? FIT_TO_CONTENTS : FIXED;
  }
  getRowResizeInfo() {
    return { v: this.getRowResizeScenario(), height: this.fixedRowHeight() ?? this.data.xrh };
  }

  /** What the grid's columns show, in order: row titles first, then metrics. */
  getColumnHeaderData(): ColumnDescriptor[] {
    return columnDescriptors(this.data);
  }

  /** The unit with that object id: its axis (1 rows, 2 columns, -1 the metrics) and its place there, counted from 1. */
  getUnitById(id: string): { axis: number; depth: number; unit: UnitInfo } | undefined {
    const { rows, cols, mx } = this.data.gsi ?? {};
    for (const [axis, units] of [[1, rows] as const, [2, cols] as const, [-1, mx] as const]) {
      const at = units?.findIndex(({ did }) => did === id) ?? -1;
      if (at >= 0) return { axis, depth: at + 1, unit: units![at]! };
    }
    return undefined;
  }

  /** The whole table as rows or as a tree. Throws the text "Error" when it has too few rows or metrics for the caller. */
  getRawData(format?: number, options?: RawDataOptions): any {
    return rawData(this, format, options);
  }

  private fixedRowHeight() {
    const { rh } = this.data;
    return rh === "" || rh == null ? undefined : rh;
  }
}

publish("zorvquib.models.template.DataInterface", DataInterface);
publish("zorvquib.models.template.Titles", Titles);
publish("zorvquib.models.template.Title", Title);
publish("zorvquib.models.template.Headers", SpannedHeaders);
publish("zorvquib.models.template.Header", Header);
publish("zorvquib.models.template.MetricValue", MetricValue);
