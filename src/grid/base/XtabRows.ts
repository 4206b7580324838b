import type { Mixed, Props } from "../../core/classes";
import { localeText } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import type { ServerError } from "../../host/request";
import type { GridData, GridTitle, HeaderBlock, ValueBlock } from "../../models/gridData";
import type { _IsDocXtabModel } from "../../models/xtab/_IsDocXtabModel";
import { COLUMNS, ROWS } from "../../models/xtab/cell";
import type { XtabModel } from "../../models/xtab/XtabModel";
import type { Point } from "../../widgets/dom";
import { CONTENT, emptyRow } from "../rows/cell";
import { XtabCP } from "../rows/XtabCP";
import { XtabHACP } from "../rows/XtabHACP";
import { XtabOnDemandCP } from "../rows/XtabOnDemandCP";
import { XtabTitlesCP } from "../rows/XtabTitlesCP";
import { XtabVACP } from "../rows/XtabVACP";
import { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { LOCKED, XtabLayout, type ZoneName } from "./XtabLayout";

/** The zones, each with the locked headers that it needs and its place in front of the others. */
const ZONES: readonly [name: ZoneName, locked: number, zIndex: number][] = [
  ["_BR", 0, 1],
  ["_BL", LOCKED.rows, 3],
  ["_TR", LOCKED.columns, 3],
  ["_TL", LOCKED.rows | LOCKED.columns, 4],
];

/** The model of a report's grid has no document. */
export type GridModel = XtabModel & Partial<Omit<Mixed<typeof _IsDocXtabModel>, keyof XtabModel>>;

/** Comes back with the rows that were asked for. */
export interface BlockMemo {
  blockNum?: number;
  [member: string]: any;
}

const retrievingText = () => localeText("RETRIEVING_DATA", 8301, "Retrieving Data ...");

/** Puts the grid data into the zones, and fetches the blocks of rows that the data lacks when a zone comes to them. */
export abstract class XtabRows extends XtabLayout {
  /** How the lower zones are written; "vscroll" writes pages of rows as they come into view. */
  dataRenderMode = "vscroll";
  /** Fetches further rows at all. */
  onDemandIF = true;
  rw?: GridData["rw"];
  /** Every cell that a provider has handed out. Its element in the page has the index in the attribute "ei". */
  interactiveCellsArray?: any[];
  /** Block number → the grid data that its cells came with. */
  dataBlocks?: (GridData | undefined)[];
  declare model: GridModel;
  controller?: any;

  titlesCP?: XtabCP;
  chsCP?: XtabCP;
  rhsCP?: XtabCP;
  valuesCP?: XtabCP;
  /** Block number → provider. */
  rhsCPList?: XtabCP[];
  valuesCPList?: XtabCP[];
  _onDemandCP?: { rhs: XtabOnDemandCP[]; vls: XtabOnDemandCP[] };

  /** Adds styles that came with rows. A document has the sheets of its layouts. */
  updateXtabStyles?(rules?: string): void;

  numRowsToDownload = 0;
  numRowsDownloaded = 0;

  // Zones and their providers

  protected createZone(settings: Props = {}): AndroidXtabZone {
    return new AndroidXtabZone(settings);
  }

  /** Zones live as long as their corner is needed. */
  _setupZones(): void {
    const before = this.zones ?? {};
    const { gridData, lockHeadersCase, dataRenderMode, k } = this;
    this.zones = {};
    for (const [slot, locked, zIndex] of ZONES) {
      if ((lockHeadersCase & locked) !== locked) {
        if (before[slot]) this.removeAndDestroyChild(before[slot]);
        continue;
      }
      const renderMode = slot.startsWith("_B") ? dataRenderMode : undefined;
      const zone = before[slot] ?? this.createZone({ renderMode, cssText: `z-index:${zIndex};`, slot });
      zone.rh = gridData!.rh;
      this.zones[slot] = zone;
    }
    const { _BR, _BL } = this.zones;
    _BR!.autoFitWindow = !lockHeadersCase && !!gridData!.afw;
    _BR!.tableCssClass = lockHeadersCase ? undefined : k ? `r-cssDefault_${k}` : "r-cssDefault";
    // Headers are merged only in the columns of the titles.
    (_BL ?? _BR)!.numColumnCanMerge = (gridData!.gts?.cws?.length ?? 0) - 1;
  }

  _setupCPs(gridData: GridData): void {
    const titles = (this.titlesCP = this.getTitleCP(gridData));
    const columns = (this.chsCP = this.getColumnHeadersCP(gridData));
    const rows = (this.rhsCP = this.getRowHeadersCP(gridData));
    const values = (this.valuesCP = this.getValuesCP(gridData));
    titles.forceAutoRowHeight = columns.forceAutoRowHeight = !!gridData.rh;
    const beside = (...cps: XtabCP[]) => Object.assign(this.getHACP(), { cps });
    const below = (...cps: XtabCP[]) => new XtabVACP({ cps });
    const { _BR, _BL, _TR, _TL } = this.zones!;
    switch (this.lockHeadersCase) {
      case LOCKED.rows:
        _BL!.cp = below(titles, rows);
        _BR!.cp = below(columns, values);
        break;
      case LOCKED.columns:
        _TR!.cp = beside(titles, columns);
        _BR!.cp = beside(rows, values);
        break;
      case LOCKED.rows | LOCKED.columns:
        _TL!.cp = titles;
        _TR!.cp = columns;
        _BL!.cp = rows;
        _BR!.cp = values;
        break;
      default:
        _BR!.cp = below(beside(titles, columns), beside(rows, values));
    }
  }

  /** Puts providers side by side. */
  getHACP(): XtabHACP {
    return new XtabHACP();
  }

  /** Makes a provider, or gives an existing one other data. */
  initCP<P extends XtabCP = XtabCP>(
    gridData: GridData,
    cells: any[],
    type: number,
    base?: HeaderBlock | ValueBlock,
    lookupBase?: GridTitle[],
    axis?: number,
    provider?: P,
  ): P {
    const settings = {
      gridData,
      type,
      interactiveCellsArray: cells,
      ...(base && { base }),
      ...(lookupBase && { lookupBase }),
      ...(axis && { axis }),
    };
    if (provider) return Object.assign(provider, settings);
    return (type === CONTENT.titles ? new XtabTitlesCP(settings) : new XtabCP(settings)) as P;
  }

  getTitleCP(gridData: GridData): XtabCP {
    return this.initCP(gridData, this.interactiveCellsArray!, CONTENT.titles);
  }

  getColumnHeadersCP(data: GridData, provider?: XtabCP): XtabCP {
    const base = emptyHeaders(data) ?? data.ghs?.chs;
    const titles = data.gts?.col;
    return this.initCP(data, this.interactiveCellsArray!, CONTENT.columnHeaders, base, titles, COLUMNS, provider);
  }

  getRowHeadersCP(gridData: GridData): XtabCP {
    const first = this.initRowHeaders(gridData);
    return stack((this.rhsCPList = [first, ...this.getOnDemandCPs(gridData).rhs]));
  }

  getValuesCP(gridData: GridData): XtabCP {
    const first = this.initValues(gridData);
    return stack((this.valuesCPList = [first, ...this.getOnDemandCPs(gridData).vls]));
  }

  initRowHeaders(data: GridData, provider?: XtabCP): XtabCP {
    const { ghs, gts } = data;
    return this.initCP(data, this.interactiveCellsArray!, CONTENT.rowHeaders, ghs?.rhs, gts?.row, ROWS, provider);
  }

  initValues(data: GridData, provider?: XtabCP): XtabCP {
    // Only the column headers on the page are ever written, and so know their elements: rows that come later take these.
    const written = this.chsCP?.gridData?.ghs?.chs;
    if (data.ghs && written) data.ghs.chs = written;
    return this.initCP(data, this.interactiveCellsArray!, CONTENT.values, data.gvs, undefined, undefined, provider);
  }

  /** Providers of the blocks that are still to be fetched, made once for a rendering. */
  private getOnDemandCPs({ rw, ghs, gvs }: GridData): NonNullable<XtabRows["_onDemandCP"]> {
    if (this._onDemandCP) return this._onDemandCP;
    const made: NonNullable<XtabRows["_onDemandCP"]> = { rhs: [], vls: [] };
    const { bc = 0, tc = 0 } = rw?.row ?? {};
    if (this.onDemandIF && bc > 0) {
      for (let blockNum = 1, rest = tc - bc; rest > 0; blockNum++, rest -= bc) {
        const rows = Math.min(rest, bc);
        const rowsOf = (block?: HeaderBlock | ValueBlock) => (block?.show && block.items?.length ? rows : 0);
        const headers = this.createOnDemandCP(blockNum, rowsOf(ghs?.rhs), CONTENT.rowHeaders);
        // A list without metrics has names alone.
        const values = this.createOnDemandCP(blockNum, rowsOf(gvs), CONTENT.values);
        made.rhs.push(headers);
        made.vls.push(values);
        // An earlier rendering has fetched them.
        const known = this.dataBlocks?.[blockNum];
        if (!known) continue;
        this.initRowHeaders(known, headers);
        this.initValues(known, values);
        this.updateXtabStyles?.(known.cssString);
      }
    }
    return (this._onDemandCP = made);
  }

  createOnDemandCP(blockNum: number, rc: number, _type: number): XtabOnDemandCP {
    return new XtabOnDemandCP({ dataSource: this, blockNum, rc });
  }

  // Blocks of rows

  /** A provider needs its rows. The one beside it gets them too and must not ask again. */
  download(blockNum: number): void {
    for (const provider of this.providersOf(blockNum)) provider.isDownloading = true;
    const { row, col } = this.rw ?? {};
    if (!row?.bc) return;
    const first = blockNum * row.bc + 1;
    const action = this.model.getDownloadAction(first, row.bc, col?.bb, col?.bc, this.id, this.newMemo(blockNum));
    this.controller.onDownloadGridData(this, action);
  }

  /** Whether rows of another block are on their way. */
  protected awaitsBlock(but?: number): boolean {
    return !!this.valuesCPList?.some(({ isDownloading }, at) => isDownloading && at !== but);
  }

  /** Rows that didn't come are asked for again when people scroll. */
  override notifyScrollListeners(position?: Point): void {
    if (!this.awaitsBlock()) this.freeZones();
    super.notifyScrollListeners(position);
  }

  protected newMemo(blockNum: number): BlockMemo {
    return { blockNum };
  }

  /** Takes the rows of a block, which come as grid data of their own. */
  dataDownloaded({ data }: { data: GridData }, { blockNum = 0 }: BlockMemo): void {
    data._bidx = blockNum;
    (this.dataBlocks ??= [])[blockNum] = data;
    const [headers, values] = this.providersOf(blockNum);
    if (!headers || !values) return;
    this.initRowHeaders(data, headers).initContent();
    this.initValues(data, values).initContent();
    this.numRowsDownloaded += headers.rc;
    this.updateStatus(retrievingText(), this.downloadedShare());
    this.zones?._BL?.dataDownloaded();
    this.zones?._BR?.dataDownloaded();
  }

  /** The rows didn't come. The next scroll that ends there asks for them again. */
  dataDownloadErr(failure?: ServerError | null, { blockNum = 0 }: BlockMemo = {}): void {
    for (const provider of this.providersOf(blockNum)) provider.isDownloading = false;
    this.freeZones();
    for (const zone of [this.zones?._BL, this.zones?._BR]) zone?.leaveMovedRows();
    this.maskNode?.classList.remove("wait");
    if (failure?.message && !failure.noErrorMessage && this.lacksRowsInView()) zorvquib.toast?.(failure.message);
  }

  /** A grid that gets as high as its rows asks for all of them, also for those far below. */
  private lacksRowsInView(): boolean {
    // People may have left the layout.
    return [...(this.domNode?.querySelectorAll(".xtab-to-come") ?? [])].some((cell) => {
      const { top, bottom } = cell.getBoundingClientRect();
      return top < innerHeight && bottom > 0;
    });
  }

  /** The zones may ask for rows again, or only when people scroll. */
  protected freeZones(isFree = true): void {
    for (const { pages } of Object.values(this.zones ?? {})) if (pages) pages.isDownloading = !isFree;
  }

  /** A zone has begun to fetch so many rows. */
  showDownloadStatus(rows?: number): void {
    if (!rows) return;
    if (this.showingStatus) this.numRowsToDownload += rows;
    else {
      this.numRowsToDownload = rows;
      this.numRowsDownloaded = 0;
    }
    this.showStatus(true, retrievingText(), this.downloadedShare());
  }

  closeDownloadStatus(): void {
    this.numRowsToDownload = 0;
    this.showStatus(false);
  }

  /** The zones have written the rows in view. */
  gridPagesRendered(): void {}

  /** Calls the function with each zone. */
  delegateGridAction(act: (zone: AndroidXtabZone) => void, _name?: string): void {
    for (const zone of Object.values(this.zones ?? {})) act(zone);
  }

  protected providersOf(blockNum: number): XtabCP[] {
    return [this.rhsCPList?.[blockNum], this.valuesCPList?.[blockNum]].filter((provider) => !!provider);
  }

  private downloadedShare(): number {
    return (this.numRowsDownloaded * 100) / this.numRowsToDownload;
  }
}

/**
 * Rows without texts for columns whose headers are hidden, or that have none since all metrics are on the rows: the titles
 * stand above the values all the same.
 */
function emptyHeaders(gridData: GridData): HeaderBlock | undefined {
  const { gts, ghs, gvs } = gridData;
  const [values] = (gvs?.show && gvs.items) || [];
  if (!gts?.show || !values || (ghs?.chs?.show && ghs.chs.items?.length)) return undefined;
  const titles = new XtabTitlesCP({ gridData });
  titles.initContent();
  const look = gts.row?.at(-1) ?? gts.col?.at(-1);
  const items = Array.from({ length: titles.rc }, () => emptyRow(values.items!.length, look));
  return { show: true, items, cws: gvs!.cws };
}

/** One block is its own provider. */
const stack = (cps: XtabCP[]): XtabCP => (cps.length > 1 ? new XtabVACP({ cps }) : cps[0]!);
