import { colorAround } from "../../charts/colors";
import { VisChartUtils } from "../../charts/VisChartUtils";
import { type Class, defineMixin } from "../../core/classes";
import { PLAIN_DENSITY } from "../../core/density";
import { ACTION, type GridData } from "../../models/gridData";
import type { SelectionInfo } from "../../models/xtab/_IsDocXtabModel";
import { ROWS, type TappedCell } from "../../models/xtab/cell";
import { css } from "../../widgets/css";
import { type SizesByDPI, sizeFor } from "../../widgets/DPIManager";
import { dom } from "../../widgets/dom";
import { lightness, seenBackground, setGround } from "../../widgets/ground";
import { StickySections } from "../../widgets/StickySections";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { type GridSession, headersOf } from "../base/session";
import { LOCKED, toPixels } from "../base/XtabLayout";
import type { NativeAndroidXtab } from "../NativeAndroidXtab";
import type { Cell } from "../rows/cell";
import { InteractiveGridHACP } from "../rows/InteractiveGridHACP";
import type { XtabCP } from "../rows/XtabCP";
import type { XtabHACP } from "../rows/XtabHACP";
import { safeMarkup } from "../zone/cellText";
import { zoomOf } from "../zoomOf";
import { type ColumnLayout, defaultProperties, findPositions, findToggled, groupsOf, valueHeaders } from "./columns";
import { type SavedGrid, savedGrid } from "./properties";
import { SELECTED, selectStack } from "./stack";

const THEMES = ["white", "black", "transparent", "gray"] as const;
const BLACK = 1;
const TRANSPARENT = 2;
const DEFAULT_SIZE = 480;

/** Height of the row above a group, by density. The header that stays in view is as high. */
const GROUP_HEIGHT: SizesByDPI = { 132: 22, 160: 27, 213: 35, 240: 40, 320: 53 };
/** More than the phone's in a document that is enlarged. */
const dpiOf = (grid: object): number => zoomOf(grid) * PLAIN_DENSITY;

/** What documents add. */
interface GridWidget extends NativeAndroidXtab {
  isDocXtab?: boolean;
  /** The grid is shown alone, whatever place it has in its document. */
  isFullScreenWidget?: boolean;
  getFormats?(): Record<string, any> | undefined;
}

/**
 * Lays the crosstab out for a small screen: groups of columns share a place or are stacked, rows stand in groups whose
 * header stays in view, and a tapped row is marked.
 */
export const _IsInteractiveGrid = defineMixin(
  "zorvquib._IsInteractiveGrid",
  <S extends Class<GridWidget>>(Super: S) =>
    class extends Super {
      override cssClass = "zorvquib-InteractiveGrid";
      override enableMagnifier = false;
      utils = VisChartUtils;
      isTransparentTheme = false;
      /** The colour behind a transparent grid, as its document says. */
      ancesterBgColor?: string;
      /** The same as the page shows it. */
      shownBgColor?: string;
      /** The group header that stays in view. */
      override ss?: StickySections;
      /** The cell that holds it. */
      stickySections?: HTMLElement;
      /** The columns of the last rendering. Fresh data has its own. */
      private layoutOnShow?: ColumnLayout;

      private get saved(): SavedGrid | undefined {
        return savedGrid(this.gridData);
      }

      /** Whether the grid has a layout of columns. */
      isInteractiveGrid(): boolean {
        return !!this.saved?.cols;
      }

      /** Beside row headers that are to be locked every column has a place of its own. */
      private isCrosstab(): boolean {
        return !!(Number(this.gridData!.lhv) & LOCKED.rows);
      }

      getKey(): string | undefined {
        return this.gridData?.k;
      }

      private isPartOfDocument(): boolean {
        return !!this.isDocXtab && !this.isFullScreenWidget;
      }

      private isGrouped(): boolean {
        return this.isInteractiveGrid() && this.saved!.gr === "1" && (this.gridData!.gts?.cws?.length ?? 0) > 1;
      }

      // Rendering

      override preBuildRendering(): boolean | void {
        const { gridData } = this;
        if (!gridData || gridData.eg != null) {
          if (Number(this.saved?.ct) === TRANSPARENT) this.applyTheme();
          return super.preBuildRendering();
        }
        if (!this.isInteractiveGrid()) gridData.vp = defaultProperties(gridData);
        this.showRowsOf(gridData);
        findPositions(this.saved!.cols, valueHeaders(gridData));
        this.showColumnsOf(this.session, gridData);
        this.layoutOnShow = this.saved!.cols;
        this.height ||= this.parent?.height || `${DEFAULT_SIZE}px`;
        this.width ||= this.parent?.width || `${this.getRoom() || DEFAULT_SIZE}px`;
        this.applyTheme();
        this.scrollboxNodeOverflow = "overflow:hidden;";
        const result = super.preBuildRendering();
        this.cssDefault = this.cssDefault ? "" : "r-cssDefault";
        return result;
      }

      override getPlace(): GridSession {
        const { layoutOnShow: layout } = this;
        return { ...super.getPlace(), columns: layout && groupsOf(layout).map(({ cc }) => cc) };
      }

      /** Fresh data begins with the first column of each group; people had chosen others. */
      private showColumnsOf(session: GridSession | undefined, gridData: GridData): void {
        if (!session?.columns || session.headers !== headersOf(gridData)) return;
        const groups = groupsOf(this.saved!.cols);
        // The column of row marks may be missing so far.
        const shift = session.columns.length - groups.length;
        groups.forEach((group, at) => {
          const shown = session.columns![at + shift] ?? 0;
          if (group.tg && shown < group.cl) group.cc = shown;
        });
      }

      private applyTheme(): void {
        const given = Number.parseInt(this.saved!.ct!, 10);
        const theme = Number.isNaN(given) ? BLACK : given;
        const names = ["zorvquib-InteractiveGrid", THEMES[theme]];
        this.isTransparentTheme = theme === TRANSPARENT;
        if (this.isTransparentTheme) {
          const data: Parameters<typeof colorAround>[0] = this.gridData;
          this.ancesterBgColor = data?.parent && colorAround(data, this.model?.docModel?.defn?.layouts);
          this.shownBgColor = seenBackground(this.findPlace()) ?? this.ancesterBgColor ?? "#ffffff";
          names.push(lightness(this.shownBgColor) ? "light" : "dark");
        }
        this.cssClass = names.join(" ");
      }

      /** The element of the page that will hold the grid. */
      private findPlace(): Element {
        const { placeholder, parent } = this;
        const card = parent?.getCardBelow?.(this)?.getColoredNode();
        if (card) return card;
        const place = typeof placeholder === "string" ? document.getElementById(placeholder) : placeholder;
        return place?.parentElement ?? parent?.slotFor?.(this) ?? parent?.domNode ?? document.body;
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const { ss, shownBgColor, isTransparentTheme, saved, domNode } = this;
        if (saved) setGround(domNode, !/ (black|dark)$/.test(this.cssClass));
        if (isTransparentTheme) this.coverValues(shownBgColor);
        if (!ss?.domNode || !this.isGrouped()) return result;
        if (isTransparentTheme && shownBgColor) ss.domNode.style.backgroundColor = shownBgColor;
        if (saved!.gb) ss.titleNode.style.setProperty("background-color", `#${saved!.gb}`, "important");
        return result;
      }

      override renderChildren(): void {
        this.prepareCWSCalculation();
        super.renderChildren();
        this.createStickySections();
        this.showSelectedRow();
      }

      override unrender(keepDom?: boolean): void {
        // At the grid's own end its children have ended before.
        if (this.ss?.parent === this) this.removeAndDestroyChild(this.ss);
        this.ss = undefined;
        super.unrender(keepDom);
      }

      // Columns

      /** The layout of columns says what shows of a row, also of parts that a plain grid hides. */
      private showRowsOf({ ghs, gvs }: GridData): void {
        if (!this.isCrosstab()) for (const block of [ghs?.rhs, gvs]) if (block) block.show = true;
      }

      override initRowHeaders(data: GridData, provider?: XtabCP): XtabCP {
        this.showRowsOf(data);
        return super.initRowHeaders(data, provider);
      }

      override getHACP(): XtabHACP {
        if (!this.isInteractiveGrid() || this.isCrosstab()) return super.getHACP();
        return new InteractiveGridHACP({ onDemandIF: this.onDemandIF && !!this.gridData!.rw, dpi: dpiOf(this) });
      }

      /** Tells the providers how many pixels their columns share. */
      prepareCWSCalculation(): void {
        const formats = this.isPartOfDocument() ? this.getFormats?.() : undefined;
        const width = toPixels(formats?.width) || toPixels(this.width);
        const tell = (cp?: XtabCP & { cps?: XtabCP[] }) => {
          if (cp instanceof InteractiveGridHACP) cp.gridWidth = width;
          else for (const one of cp?.cps ?? []) tell(one);
        };
        for (const name of ["_BR", "_TR"] as const) tell(this.zones?.[name]?.cp);
      }

      // Groups

      createStickySections(): void {
        const { _TR, zones } = this;
        if (!_TR || !zones?._BR || !this.isGrouped()) return;
        this.addSlots({ stickySections: _TR });
        const provider = zones._BR.cp;
        if (this.ss || !(provider instanceof InteractiveGridHACP)) return;
        const { n, v } = provider.getResolvedGroupHeader(0, 0);
        const height = sizeFor(dpiOf(this), GROUP_HEIGHT);
        // A long name mustn't widen the table that lays out the zones.
        const width = this.isPartOfDocument() ? `${toPixels(this.getFormats?.()?.width)}px` : "0;min-width:100%";
        this.ss = this.addChildren(
          new StickySections({
            currentSectionTitle: safeMarkup(String(n ?? v ?? "")),
            cssClass: "iggroup xtab-td",
            slot: "stickySections",
            cssText: `width: ${width};height:${height}px;line-height:${height}px;z-index: 2; position: relative;margin-bottom:-${height}px;`,
          }),
        );
        this.renderInOrder([this.ss]);
      }

      // Taps

      override performActionForXtab(touch: Touch): boolean | void {
        const { target } = touch;
        const td: HTMLElement | undefined = dom.findAncestorByAttr(target, "ei", true, this.domNode)?.node;
        if (td?.className.includes("iggroup")) return;
        const cell = this.getCellForNode(td);
        if (!cell || this.igToggle(cell)) return;
        if (this.zones?._BR?.domNode?.contains(td!) && cell._e?.n) selectStack(this.domNode!, td!.closest("tr"));
        return super.performActionForXtab(touch);
      }

      /** Shows the next column of the groups that the title stands for. Answers whether there was one. */
      igToggle(cell: any): boolean {
        if (!this.isInteractiveGrid() || this.isCrosstab() || !cell) return false;
        const layout = this.saved!.cols;
        const toggled = findToggled(layout, valueHeaders(this.gridData!), cell);
        for (const { group, first } of toggled) {
          const before = first + group.cc;
          group.cc = (group.cc + 1) % group.cl;
          for (const name of ["_TR", "_BR"] as const) this.zones?.[name]?.moveWidth(before, first + group.cc);
        }
        // Names that wrap make rows higher than others do.
        if (toggled.length) this.fitScrolling();
        return toggled.length > 0;
      }

      isReselectedTD(cell: Cell): boolean {
        return !!cell.cet;
      }

      override hasSelectAll(cell: TappedCell): boolean {
        if (!((cell.at ?? 0) & ACTION.selector)) return false;
        const { model } = this;
        const { title } = model.getCellTitleInfo(cell);
        const control = model.scm?.[title?.id] ?? model.scm?.Metrics;
        if (!control) return false;
        return model.canTakeBack?.(control) ?? !!(model.xtab?.allowToggleSelections && control.all);
      }

      override defaultAction(td: HTMLElement, cell: Cell = this.getCellForNode(td)): boolean {
        const { model, IGCurrentSelectedCell: last } = this;
        const result = super.defaultAction(td, cell);
        if (result && model?.sti) this.noteChoice(model.sti, cell, last);
        if (model) model.sti = undefined;
        return result;
      }

      /** The data say what is chosen, whoever draws them next: in all cells of the element, as when they come. */
      private noteChoice({ titleId, deselectCurrent }: SelectionInfo, cell: Cell, last?: Cell): void {
        const cells = this.listRows(cell.axis).flatMap(({ items = [] }) => items.filter((one) => !!one));
        const isSame = ({ ui, o }: Cell) => o !== undefined && o === cell.o && ui === cell.ui;
        const before = cells.filter(({ cet }) => cet === titleId);
        const choose = (chosen: Cell[]) => {
          this.forgetChoice(titleId);
          for (const one of chosen) one.cet = titleId;
          if (this.hasRendered) this.showChoice();
        };
        choose(deselectCurrent ? [] : cells.filter((one) => one === cell || isSame(one)));
        this.takeBackChoice = () => {
          this.IGCurrentSelectedCell = last;
          choose(before);
        };
      }

      private showChoice(): void {
        const { _BR, ...others } = this.zones!;
        // Headers in a zone of their own are marked one by one.
        for (const { domNode } of Object.values(others)) {
          for (const td of domNode!.querySelectorAll<HTMLElement>("td[ei]")) {
            css.toggleClass(td, `sc_${this.k}`, !!this.getCellForNode(td)?.cet);
          }
        }
        selectStack(this.domNode!, this.findChosenRow());
      }

      /** The row that shows most of what is chosen: of several ones that of the last tap, else the first. */
      private findChosenRow(): HTMLTableRowElement | null | undefined {
        let [most, found] = [0, undefined as Cell | undefined];
        for (const { items = [] } of this.listRows(ROWS)) {
          const chosen = items.filter((cell) => cell?.cet);
          const count = chosen.length + (chosen.includes(this.IGCurrentSelectedCell) ? 0.5 : 0);
          if (count > most) [most, found] = [count, chosen[0]];
        }
        const td = this.zones!._BR!.domNode!.querySelector(`[ei="${found?._ei}"]`);
        // Until the row is written its cells have the numbers of the last rendering.
        return td && this.getCellForNode(td) === found ? td.closest("tr") : undefined;
      }

      override gridPagesRendered(): void {
        super.gridPagesRendered();
        this.showSelectedRow();
      }

      /** Rows have been written, with a mark on each chosen cell: here the row has one. */
      private showSelectedRow(): void {
        const zone = this.zones?._BR;
        const places = Object.values(zone?.hiliteCellsMap ?? {}).flatMap(({ pos }) => pos);
        if (!places.length) return;
        for (const td of zone!.getNodesByPositions(places)) css.removeClass(td, `sc_${this.k}`);
        zone!.hiliteCellsMap = {};
        if (!this.domNode!.querySelector(`.${SELECTED}`)) selectStack(this.domNode!, this.findChosenRow());
      }

      // Sizes

      override postheightChange(): void {
        super.postheightChange();
        if (this.hasRendered && !this.isPartOfDocument()) this.resizeScrollBox();
      }

      /** Another width means other columns. */
      override postwidthChange(): void {
        if (this.isPartOfDocument()) super.postwidthChange();
        else if (this.hasRendered) this.refresh();
      }
    },
);
