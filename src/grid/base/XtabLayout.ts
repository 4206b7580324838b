import { findAncestor, mix, type Props } from "../../core/classes";
import { walk } from "../../core/root";
import type { GridData } from "../../models/gridData";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { _ShowsStatus } from "../../widgets/mixins/_ShowsStatus";
import { slot } from "../../widgets/slot";
import { _HasScrollbox } from "../../widgets/touch/_HasScrollbox";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { levelPages, levelZones } from "./sharedSizes";

/** Bits of the lock-headers case: the row headers, the column headers stay in place while the values scroll. */
export const LOCKED = { rows: 1, columns: 2 } as const;

/** Corners of the layout table, each the slot of the zone of that name: top or bottom, left or right. */
export type ZoneName = "_BR" | "_BL" | "_TR" | "_TL";

const MARKUP = `
<div id="{@id}" k="{@k}" class="zorvquib-Xtab {@cssClass}" title="{@tooltip}" style="{@domNodeCssText}">
  <div style="display:none;{@msgNodeCssText}"><div>&nbsp;</div></div>
  <div class="zorvquib-Xtab-overlay"></div>
  <div class="zorvquib-Xtab-content {@cssDefault}" title="{@tooltip}" style="{@viewportCssText}"
    zorvAttach:click,selectstart>
    <table cellspacing="0" cellpadding="0"><tbody>
      <tr trType="title"><td></td><td class="xtab-tr"></td></tr>
      <tr trType="content"><td class="xtab-bl"></td><td class="xtab-br">
        <div class="zorvquib-progress"><div class="zorvquib-progress-barbg"><div
          class="zorvquib-progress-bar"></div></div><div class="zorvquib-progress-text"></div></div>
        <div id="{@id}_scrollbox"
          style="position:relative;{@scrollboxNodeCssText}{@scrollboxNodeOverflow}"></div></td></tr>
    </tbody></table>
  </div>
</div>`
  .trim()
  .replace(/>\s+</g, "><");

/** The same as whole pixels; 0 for none. */
export const toPixels = (size?: string | number): number => Number.parseInt(String(size), 10) || 0;

const paddingAndBorder = (node: Element): number => {
  const style = css.getComputedStyle(node);
  const widths = [style.paddingLeft, style.paddingRight, style.borderLeftWidth, style.borderRightWidth];
  return widths.reduce((sum, width) => sum + toPixels(width), 0);
};

/** Documents let their sections grow and shrink around their units. */
function resizingAncestor(widget: object, operation: string): any {
  return findAncestor(widget, operation, undefined, walk("zorvquib.DocSection"));
}

/** The elements of a crosstab and their sizes: four corners around a box in which the values scroll. */
export abstract class XtabLayout extends mix(Container, _HasScrollbox, _ShowsStatus) {
  /** Key of the grid's unit. */
  k?: string;
  gridData?: GridData;
  /** Bits of `LOCKED`. */
  lockHeadersCase = 3;
  zones?: Partial<Record<ZoneName, AndroidXtabZone>>;
  /** The size as CSS text. What is measured or read from formats is written without `set`, and ends with a rendering. */
  override width?: string = "";
  override height?: string = "";
  /** The size that the widget was made with or has been `set` to since. */
  declare _givenSize: { width?: string; height?: string };
  /** The same in whole pixels; 0 for none. */
  widthLimit = 0;
  heightLimit = 0;
  /** The grid has no height, and the server has sent fewer rows than there are: it is as high as these. */
  numRowFixed = false;
  /** Fingers move the zones, so the scroll box stands still. */
  useTouchScrolling = false;
  override scrollInterval = 0;
  scrollboxHeightFixed?: boolean;
  /** Style class of the viewport. */
  cssDefault = "";
  /** Pages with pictures that have come since they were measured. */
  _pagesWithPictures?: Set<number>;

  domNodeCssText?: string;
  msgNodeCssText?: string;
  viewportCssText?: string;
  scrollboxNodeCssText?: string;
  scrollboxNodeOverflow?: string;

  overlayNode?: HTMLElement;
  msgNode?: HTMLElement;
  maskNode?: HTMLElement;
  viewport?: HTMLElement;
  contentNode?: HTMLElement;
  _T_ROW?: HTMLElement;
  _B_ROW?: HTMLElement;
  _TL?: HTMLElement;
  _TR?: HTMLElement;
  _BL?: HTMLElement;
  _BR?: HTMLElement;
  _BR_CELL?: HTMLElement;

  override markupString = MARKUP;
  override markupSlots = {
    overlayNode: slot(),
    msgNode: slot(":scope > div"),
    maskNode: slot(".zorvquib-Xtab-overlay"),
    viewport: slot(".zorvquib-Xtab-content"),
    contentNode: slot("table"),
    _T_ROW: slot("[trType=title]"),
    _B_ROW: slot("[trType=content]"),
    _TL: slot("[trType=title] > td"),
    _TR: slot(".xtab-tr"),
    _BL: slot(".xtab-bl"),
    _BR_CELL: slot(".xtab-br"),
    _BR: slot(".xtab-br > div:last-child"),
    scrollboxNode: slot(".xtab-br > div:last-child"),
    _STATUS: slot(".zorvquib-progress"),
    _STATUS_BAR: slot(".zorvquib-progress-bar"),
    _STATUS_TXT: slot(".zorvquib-progress-text"),
  };

  override init(props?: Props): void {
    super.init(props);
    const { width, height } = this;
    this._givenSize = { width, height };
  }

  /** In a grid that shows what it stands on, values slide under locked row headers: these have the colour seen there. */
  protected coverValues(seen?: string): void {
    if (!seen || !(this.lockHeadersCase & LOCKED.rows)) return;
    for (const corner of [this._TL, this._BL]) corner!.style.setProperty("--grid", seen);
  }

  override set(name: string, value?: any, ...more: any[]): this {
    if (name === "width" || name === "height") this._givenSize[name] = value;
    return super.set(name, value, ...more);
  }

  override unrender(keepDom?: boolean): void {
    Object.assign(this, this._givenSize);
    this.widthLimit = this.heightLimit = 0;
    super.unrender(keepDom);
  }

  hasRowsIn(name: ZoneName): boolean {
    return !!this.zones?.[name]?.cp?.rc;
  }

  override postBuildRendering(): boolean | void {
    const note = (event: Event) => this.notePicture(event.target as Element);
    // These events don't bubble.
    for (const name of ["load", "error"]) this.viewport!.addEventListener(name, note, true);
    return super.postBuildRendering();
  }

  /** A zone has written this page. */
  levelPage(page: number): void {
    const { _BL, _BR } = this.zones!;
    // Rows that are still to be written may turn out higher or lower: written on one side only, they would part names and values.
    if (_BL && _BR && [_BL, _BR].some((zone) => zone.writeBeside(page))) return;
    const hasGrown = levelZones(this.zones!, [page]);
    if (hasGrown && !this.hasOwnHeight()) this.later("growWithRows", { name: "growWithRows" });
  }

  /** A picture makes its row and its column larger, and comes when it likes. */
  private notePicture(picture: Element): void {
    this._pagesWithPictures ??= new Set();
    this._pagesWithPictures.add(Number(picture.closest("tbody")?.getAttribute("n")));
    this.later("makeRoomForPictures", { after: "frame", name: "makeRoomForPictures" });
  }

  makeRoomForPictures(): void {
    if (!this.isInSight) return;
    const pages = this._pagesWithPictures ?? [];
    this._pagesWithPictures = undefined;
    this.makeRoom(pages, levelZones);
  }

  /** What was entered on this page may need a higher row. Columns stay: nothing is to be drawn anew while people edit. */
  makeRoomForEdit(page: number): void {
    const work = () => this.isInSight && this.makeRoom([page], levelPages);
    this.later(work, { after: "frame" });
  }

  /** Elsewhere nothing has a size. The grid is resized when it comes back. */
  private get isInSight(): boolean {
    return !!this.viewport!.offsetWidth;
  }

  private makeRoom(pages: Iterable<number>, level: typeof levelZones): void {
    const { _BL, _BR } = this.zones!;
    const top = this._TR!.offsetHeight;
    level(this.zones!, pages);
    for (const zone of [_BL, _BR]) {
      for (const page of pages) zone?.cutPage(page);
      zone?.measureRows();
    }
    if (this._TR!.offsetHeight !== top) this.resizeScrollBox();
    if (this.hasOwnHeight()) this.fitScrolling();
    else this.growWithRows();
  }

  private hasOwnHeight(): boolean {
    return this.heightLimit > 0 && !this.numRowFixed;
  }

  /** A grid without a height of its own has more rows, or higher ones. What was measured of it holds no longer. */
  growWithRows(): void {
    this.height = "";
    if (this.numRowFixed) {
      this.fitFirstRows();
      this.resizeScrollBox();
    }
    this.findResizing("performCanGrowCanShrink")?.performCanGrowCanShrink([this], true);
    const frame = this.parent as any;
    if (frame?.fc) frame.updateContentHeight();
    // What scrolls the page around has to reach further.
    findAncestor(this, "updateScroller")?.updateScroller(true);
    this.fitScrolling();
  }

  /** The rows or their place have got another size. */
  fitScrolling(): void {}

  /** Without a height the grid shows the rows that came first. */
  protected fitFirstRows(): void {
    if (!this.height) {
      const { _BR, _BL } = this.zones!;
      // A list without metrics has its rows in the headers alone.
      const height = Math.max(_BR!.getPageHeight(0), _BL?.getPageHeight(0) ?? 0) + this._TR!.offsetHeight;
      this.heightLimit = height;
      this.height = `${height}px`;
    } else this.heightLimit = toPixels(this.height);
  }

  /** Gives the scroll box the room that the locked headers leave. */
  resizeScrollBox(repaint?: boolean): void {
    const { scrollboxNode: box, _B_ROW: row, _BR_CELL: cell, heightLimit, widthLimit } = this;
    if (!box || !row || !cell) return;
    levelZones(this.zones ?? {}, this._pagesWithPictures);
    if (!widthLimit) box.style.width = "auto";
    if (!heightLimit) {
      box.style.height = "auto";
      this.scrollboxHeightFixed = false;
    } else {
      const top = this.hasRowsIn("_TR") ? row.offsetTop : 0;
      const height = heightLimit - top;
      if (height > 0) {
        box.style.height = this.showsAllRowsInBox() ? "auto" : `${height}px`;
        this.scrollboxHeight = height;
        this.scrollboxHeightFixed = true;
        if (this.lockHeadersCase && this.numRowFixed) this.viewport!.style.height = `${height + top}px`;
      }
    }
    if (!this.useTouchScrolling) this.fitBoxWidth(box, cell, repaint);
    const { width, height } = box.style;
    if (width || height) this.findResizing("fixedSizeCanGrowShrink")?.fixedSizeCanGrowShrink(this, height, width);
  }

  /** Whether the box moves together with its rows, so that it must not cut them off. */
  protected showsAllRowsInBox(): boolean {
    return this.useTouchScrolling && !!(this.lockHeadersCase & LOCKED.rows);
  }

  private fitBoxWidth(box: HTMLElement, cell: HTMLElement, repaint?: boolean): void {
    const { widthLimit, lockHeadersCase, viewport } = this;
    const left = this.hasRowsIn("_BL") ? cell.offsetLeft : 0;
    const padding = lockHeadersCase ? paddingAndBorder(viewport!) : 0;
    if (lockHeadersCase && this.width) viewport!.style.width = `${toPixels(this.width) - padding}px`;
    const width = widthLimit ? widthLimit - left : cell.scrollWidth + box.offsetWidth - box.clientWidth;
    if (width > 0) box.style.width = `${width - padding}px`;
    this._alignHeaders(repaint);
  }

  /** Without locked headers the box is as wide as its table, up to the limit. */
  _resizeScrollBoxWidth(): void {
    const { scrollboxNode: box, _BR_CELL: cell, widthLimit } = this;
    const table = box?.firstElementChild?.firstElementChild as HTMLElement | undefined;
    if (this.useTouchScrolling || !box || !cell || !table) return;
    if (!widthLimit) box.style.width = "auto";
    const width = cell.scrollWidth + box.offsetWidth - box.clientWidth;
    const fits = !widthLimit || width < widthLimit;
    if (width > 0 && fits && table.offsetWidth >= box.clientWidth) box.style.width = `${width}px`;
  }

  /** The table has got another width; `isInitial` at the end of a rendering. */
  onGridWidthChanged(isInitial?: boolean): void {
    if (!this.lockHeadersCase && !isInitial) this._resizeScrollBoxWidth();
    if (this.widthLimit) {
      const ancestor = this.findResizing("fixedSizeCanGrowShrink");
      ancestor?.fixedSizeCanGrowShrink(this, undefined, this.widthLimit);
    } else {
      this.width = "";
      this.findResizing("performCanGrowCanShrink")?.performCanGrowCanShrink([this], true);
    }
  }

  /** The widget's height for 1, else its width, in pixels. What is not given is measured, and holds from then on. */
  getGridDimension(which?: number): number {
    const [name, limit] = which === 1 ? (["height", this.heightLimit] as const) : (["width", this.widthLimit] as const);
    if (limit) return limit;
    if (!toPixels(this[name])) {
      const size = this.viewport?.[which === 1 ? "clientHeight" : "clientWidth"];
      if (size) this[name] = `${size}px`;
    }
    return toPixels(this[name]);
  }

  /** Locked headers follow the values. */
  _alignHeaders(_repaint?: boolean): void {
    if (!this.lockHeadersCase || this.useTouchScrolling) return;
    const { _TR, _BL } = this.zones ?? {};
    if (this.hasRowsIn("_TR")) _TR!.domNode!.style.left = `${-(this.scrollboxLeft ?? 0)}px`;
    if (this.hasRowsIn("_BL")) _BL!.domNode!.style.top = `${-(this.scrollboxTop ?? 0)}px`;
  }

  private findResizing(operation: string): any {
    return resizingAncestor(this, operation);
  }
}
