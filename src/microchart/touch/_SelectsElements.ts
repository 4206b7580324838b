/** Taps select elements in the units that the attributes' selectors target, and what is selected is marked. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { splitKeys } from "../../models/elementIds";
import { ACTION } from "../../models/gridData";
import { ALL_ELEMENTS, allowsAll, loadedUnits } from "../../models/targets";
import type { SelectedElement, TappedCell } from "../../models/xtab/cell";
import type { _DocksHeaders } from "../_DocksHeaders";
import type { SelectedNodes } from "../_HasMicroRows";
import type { MicroRow } from "../model/rows";
import type { RowTitle } from "../model/titles";
import { findMarked, type TreeNode } from "../model/tree";
import {
  type CellPlace,
  elementIdIn,
  entriesOfRow,
  findSelectedRow,
  firstOfGroup,
  isMarked,
  mark,
  NOTHING,
  selectingColumns,
  tappedElement,
} from "./rowSelection";
import { clearNodes, markNodes, selectNode } from "./treeSelection";

/** What a tap has hit. */
export interface Tapped extends CellPlace {
  node: HTMLElement;
  treeNode?: TreeNode;
}

/** Backgrounds of selected cells by the level of their row. */
const SELECTED = ["#015DE6", "rgba(1,93,230,0.7)", "rgba(1,93,230,0.5)"];
/** Milliseconds after an information window has closed. */
const AFTER_WINDOW = 10;

type MarkedElement = HTMLElement & { mark?: string };
export const _SelectsElements = defineMixin(
  "zorvquib._SelectsElements",
  <S extends Class<Mixed<typeof _DocksHeaders>>>(Super: S) =>
    class extends Super {
      isTablet = false;
      /** In lists: the selected row, or the cell that was selected last. */
      prevSelected: CellPlace = NOTHING;
      /** Cells of a row that is no longer selected, whose selectors can't be cleared. They stay marked. */
      unselectedRemainCells: CellPlace[] = [];
      /** Information window → whether a selection has opened it. */
      infoWindowsShown: Record<string, boolean> = {};
      /** The last action was for a unit that is always on show. */
      hasNonifwTarget = false;
      /** Trees: what nothing marks any more since its information window has closed. The selectors still hold it. */
      closedNodes: SelectedNodes = [];
      /** What was selected by the information window that has just closed: the tap that closed it does not select it. */
      closedIfwAttr?: string | number;
      /** The grid's class for selected cells, where the chart takes over its styles. */
      selectedClass = "";

      override initModel(): void {
        super.initModel();
        this.prevSelected = NOTHING;
        this.unselectedRemainCells = [];
        this.infoWindowsShown = {};
      }

      /** The last selection was refused: what was selected before it is selected again. */
      takeBackChoice?(): void;

      isAttrSelectable(level: number): boolean {
        return !!this.rowTitles[level]?.ctlMatrix;
      }

      // What a tap selects

      /** A selection or what takes one back. One without bits means that the selection has to stay. */
      getSelection(tapped: Tapped): TappedCell | undefined {
        if (this.isTreeMode) return this.getSelectionObjForTreeMode(tapped);
        return this.isAllAttrSelectable ? this.selectRow(tapped) : this.selectCell(tapped);
      }

      /** A tablet shows an information window beside the chart, and the tap that closes it reaches the chart. */
      private hasJustClosed(what: string | number | undefined): boolean {
        return this.isTablet && what !== undefined && this.closedIfwAttr === what;
      }

      private newSelection(scObjList: SelectedElement[], anchor: HTMLElement | null): TappedCell | undefined {
        return scObjList.length ? { at: ACTION.selector, k: this.getModelK(), scObjList, anchor } : undefined;
      }

      getSelectionObjForTreeMode({ treeNode, node }: Tapped): TappedCell | undefined {
        const { level, treePath } = treeNode!;
        if (this.hasJustClosed(treePath) || !this.isAttrSelectable(level)) return undefined;
        const { rowTitles: titles, currSelectedObj, lastSelectedObj } = this;
        const { sc } = titles[level]!.title;
        const isSelected =
          lastSelectedObj[level]?.treePath === treePath &&
          !this.opensWindowAgain({ scObjList: [{ sc: sc! }] }, allowsAll(sc));
        const selection = isSelected
          ? clearNodes(level, titles, currSelectedObj, lastSelectedObj)
          : selectNode(treeNode!, titles, lastSelectedObj, this.closedNodes);
        if (!selection) return { at: 0 };
        this.currSelectedObj = selection.nodes;
        titles.forEach(({ ctlMatrix }, at) => {
          const element = selection.nodes[at]?.attrElemIdx;
          if (ctlMatrix) ctlMatrix.selectedIdx = new Set(element === undefined ? [] : [element]);
        });
        const opensWindow = !isSelected && this.hasInfoWOnNode(titles[level]!);
        return this.newSelection(selection.entries, opensWindow ? node : null);
      }

      private selectRow({ mrow, mcol, node }: Tapped): TappedCell | undefined {
        const columns = this.colInfos;
        if (this.hasJustClosed(mrow)) return undefined;
        const column = columns[mcol];
        const isRemaining = this.unselectedRemainCells.some((cell) => cell.mcol === mcol);
        if (isRemaining && column && isMarked(columns, column, mrow)) return undefined;
        const selectors = selectingColumns(columns);
        const canClear = selectors.some(({ sc }) => String(sc!.all) === "true");
        const isSelected = mrow === this.prevSelected.mrow;
        if (isSelected && (canClear || selectors.every(({ rowH }) => this.areWindowsShown(rowH!)))) {
          return this.clearRow(mrow);
        }
        this.forgetRemaining();
        const selection = this.newSelection(entriesOfRow(columns, mrow), node);
        if (selection) this.prevSelected = { mrow, mcol: -1 };
        return selection;
      }

      private clearRow(mrow: number): TappedCell {
        const entries = entriesOfRow(this.colInfos, mrow, true);
        if (!entries.length) return { at: 0 };
        const staying = selectingColumns(this.colInfos).filter(({ sc }) => !allowsAll(sc));
        this.unselectedRemainCells = staying.map(({ colIdx }) => ({ mrow, mcol: colIdx }));
        this.markRemaining();
        this.prevSelected = NOTHING;
        return this.newSelection(entries, null)!;
      }

      private selectCell({ mrow, mcol, node }: Tapped): TappedCell | undefined {
        const columns = this.colInfos;
        const column = columns[mcol];
        const first = column && firstOfGroup(columns, column);
        if (!first?.sc) return undefined;
        const id = tappedElement(columns, column!, mrow);
        const { sc, rowH } = first;
        if (!id || this.hasJustClosed(elementIdIn(rowH!, mrow))) return undefined;
        const isSelected = isMarked(columns, column!, mrow) && (allowsAll(sc) || this.areWindowsShown(rowH!));
        if (isSelected && !allowsAll(sc)) return undefined;
        mark(columns, column!, isSelected ? undefined : mrow);
        this.prevSelected = isSelected ? NOTHING : { mrow, mcol };
        if (isSelected) return this.newSelection([{ sc, eid: ALL_ELEMENTS }], null);
        const around = entriesOfRow(columns, mrow).map(({ eid }) => eid);
        return this.newSelection([{ sc, eid: id, around }], node);
      }

      markRemaining(): void {
        for (const { mrow, mcol } of this.unselectedRemainCells) mark(this.colInfos, this.colInfos[mcol]!, mrow);
      }

      private forgetRemaining(): void {
        for (const { mcol } of this.unselectedRemainCells) mark(this.colInfos, this.colInfos[mcol]!);
        this.unselectedRemainCells = [];
      }

      // What arrives selected

      /** Marks what the selectors have selected when the data come. What only opens information windows is not marked. */
      getDefaultHighlightRow(): void {
        if (this.isTreeMode) {
          this.findSelectedNodes();
          return;
        }
        const titles = this.rowTitles.filter(({ ctlMatrix }) => ctlMatrix?.selectedIdx.size);
        const opensWindowsOnly = titles.every((title) => this.hasOnlyInfoWTarget(title));
        if (this.isAllAttrSelectable) {
          const mrow = opensWindowsOnly ? undefined : findSelectedRow(this.colInfos, this.rows.length);
          if (mrow !== undefined) this.prevSelected = { mrow, mcol: -1 };
        }
        if (this.isAllAttrSelectable || opensWindowsOnly)
          for (const title of titles) title.ctlMatrix!.selectedIdx.clear();
        this.markRemaining();
      }

      private findSelectedNodes(): void {
        if (!this.currSelectedObj.some((node) => node?.treePath)) {
          const titles = this.rowTitles;
          const found = findMarked(this.tree, (level) => {
            const matrix = titles[level]?.ctlMatrix;
            const last = matrix && Math.max(...matrix.selectedIdx);
            return matrix && (({ attrElemIdx }) => attrElemIdx === last);
          });
          const opensWindowsOnly = found.every((_, level) => this.hasOnlyInfoWTarget(titles[level]!));
          if (!opensWindowsOnly) this.currSelectedObj = Object.assign([...this.currSelectedObj], found);
          else if (found.length) this.closedNodes = found;
        }
        this.lastSelectedObj = [...this.currSelectedObj];
      }

      // Marks

      /** Takes the marks of the last selection from the tree, and gives those of this one. */
      updateSelectedStatus(): void {
        if (!this.isTreeMode) return;
        markNodes(this.tree, this.lastSelectedObj, false);
        markNodes(this.tree, this.currSelectedObj, true);
      }

      /** Answers whether that has changed the cell. */
      highlightCell(cell: MarkedElement, isOn: boolean, level = 0): boolean {
        const background = isOn ? SELECTED[Math.min(level, SELECTED.length - 1)]! : "";
        if ((cell.mark ?? "") === background) return false;
        cell.mark = background;
        cell.style.backgroundColor = background;
        cell.style.color = isOn ? "#FFFFFF" : "";
        if (this.selectedClass) cell.classList.toggle(this.selectedClass, isOn);
        return true;
      }

      /**
       * Marks what is selected of a rendered row, in the part of it that one of the tables shows. Answers whether that has
       * changed anything.
       */
      highlightRendered(row: MicroRow, element: HTMLTableRowElement): boolean {
        const { treeNode, rowIdx } = row;
        const { prevSelected } = this;
        const level = treeNode?.level ?? 0;
        const isWhole = treeNode ? treeNode.selected : prevSelected.mcol === -1 && prevSelected.mrow === rowIdx;
        const marked = treeNode || isWhole ? undefined : this.findMarkedColumns(rowIdx);
        let isChanged = false;
        for (const cell of element.children) {
          const column = marked?.size ? Number(cell.getAttribute("mcol")) : -1;
          if (this.highlightCell(cell as HTMLElement, isWhole || !!marked?.has(column), level)) isChanged = true;
        }
        if (treeNode) this.highlightTreeArrow(row, isWhole);
        return isChanged;
      }

      /** The columns in which the row shows selected elements, with those that belong to them. */
      private findMarkedColumns(rowIdx: number): Set<number> {
        const marked = new Set<number>();
        for (const column of this.colInfos) {
          if (!column.rowH?.ctlMatrix || !isMarked(this.colInfos, column, rowIdx)) continue;
          marked.add(column.colIdx);
          for (const other of column.associateAttr ?? []) marked.add(other);
        }
        return marked;
      }

      highlightTreeArrow(row: MicroRow, isOn: boolean): void {
        this._leftChart?.setTreeArrow(row, isOn ? "white" : undefined);
      }

      /** Shows what a tap has changed. */
      markSelection(): void {
        this.updateSelectedStatus();
        this.updateHighlightForCurrRenderRows();
        this.lastSelectedObj = [...this.currSelectedObj];
      }

      updateHighlightForCurrRenderRows(): void {
        const rendered = this.rows.slice(Math.max(this.startCnt, 0), Math.max(this.endCnt, 0));
        for (const row of [...rendered, ...this.dockedRows]) if (row) this.markRow(row);
      }

      markRow(row: MicroRow): void {
        for (const table of this.tables) table.markRow(row);
      }

      // Information windows

      /** Those of the units that lie in information windows. */
      findInfoWInTargets(keys: readonly string[]): string[] {
        const units = loadedUnits(this.xtabModel?.docModel?.defn);
        return keys.filter((key) => Object.hasOwn(units, key) && this.isChildOfIfw(units, units[key]));
      }

      hasInfoWOnNode({ title }: Pick<RowTitle, "title">): boolean {
        return this.findInfoWInTargets(splitKeys(title.sc?.tks)).length > 0;
      }

      hasOnlyInfoWTarget({ title }: Pick<RowTitle, "title">): boolean {
        const keys = splitKeys(title.sc?.tks);
        return this.findInfoWInTargets(keys).length === keys.length;
      }

      private areWindowsShown({ title }: Pick<RowTitle, "title">): boolean {
        return this.findInfoWInTargets(splitKeys(title.sc?.tks)).every((key) => this.infoWindowsShown[key]);
      }

      /** Also remembers which information windows the action opens. */
      override hasNoninfowindowTarget({ scObjList = [] }: TappedCell): boolean {
        let hasOther = false;
        for (const { sc } of scObjList) {
          const keys = splitKeys(sc.tks);
          const windows = this.findInfoWInTargets(keys);
          for (const key of windows) this.infoWindowsShown[key] = true;
          hasOther ||= keys.length > windows.length;
        }
        return hasOther;
      }

      closeInfoWindow({ psKey }: { psKey?: string }): void {
        if (!psKey) return;
        if (!this.hasNonifwTarget && this.infoWindowsShown[psKey]) {
          this.later("clearSelectionAfterInfoWindowClose", { after: AFTER_WINDOW });
        }
        this.infoWindowsShown[psKey] = false;
      }

      /** Nothing but the window showed the selection. */
      clearSelectionAfterInfoWindowClose(): void {
        const { colInfos, prevSelected } = this;
        if (this.isTreeMode) {
          const path = this.lastSelectedObj.at(-1)?.treePath;
          if (path === undefined) return;
          this.closedIfwAttr = path;
          this.closedNodes = this.lastSelectedObj;
          this.currSelectedObj = [];
          this.updateSelectedStatus();
          this.lastSelectedObj = [];
        } else if (this.isAllAttrSelectable) {
          this.closedIfwAttr = prevSelected.mrow;
          this.prevSelected = NOTHING;
          this.forgetRemaining();
        } else {
          const column = colInfos[prevSelected.mcol];
          const first = column && firstOfGroup(colInfos, column);
          const selected = first?.rowH?.ctlMatrix?.selectedIdx;
          if (!selected?.size) return;
          this.closedIfwAttr = first!.rowH!.title.es?.[Math.min(...selected)]?.id;
          mark(colInfos, column!);
        }
        this.updateHighlightForCurrRenderRows();
      }
    },
);
