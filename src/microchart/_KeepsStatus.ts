/** People find the chart as they left it, when it is rendered anew or by another widget. */

import { type Class, defineMixin, type Mixed } from "../core/classes";
import { all } from "../core/registry";
import type { ColumnInfo } from "./model/columns";
import { ANY } from "./model/titles";
import type { ExpandedEntry, TreeNode } from "./model/tree";
import type { MicroChartStatus } from "./status";
import type { _SelectsElements } from "./touch/_SelectsElements";

/** The ids of the selected elements by title. */
type SelectedIds = Record<string, Record<string, true>>;

export const _KeepsStatus = defineMixin(
  "zorvquib._KeepsStatus",
  <S extends Class<Mixed<typeof _SelectsElements>>>(Super: S) =>
    class extends Super {
      /** The column that carries the arrow. */
      sortedColumn?: ColumnInfo;

      /** Unit key → what the last rendering of the unit has left. */
      private get kept(): Record<string, MicroChartStatus> | undefined {
        const model = this.controller?.view?.model;
        if (model) model.mcStatus ??= {};
        return model?.mcStatus;
      }

      findMCStatus(): void {
        const key = this.getModelK();
        const kept = this.kept;
        if (this.mcStatus || !kept || !Object.hasOwn(kept, key)) return;
        this.mcStatus = kept[key];
        console.log(`found stored mcStatus with key:${key}`);
      }

      removeMCStatus(): void {
        this.mcStatus = undefined;
        const kept = this.kept;
        if (kept) delete kept[this.getModelK()];
      }

      /** `isPartial` leaves out the place in the list, for new data or another order. */
      storeMCStatus(isPartial = false): void {
        if (this.startCnt < 0) return;
        const status: MicroChartStatus = {};
        if (this.isTreeMode) {
          const { expandToLevel } = this;
          status.expandToLevel = expandToLevel;
          if (expandToLevel < 0) status.expandedEntryArray = this.listExpanded(this.tree.childrenTreeNodeList);
          status.currSelectedObj = Array.from(this.currSelectedObj, (node) => node?.id ?? null);
        }
        this.keepSelection();
        if (!isPartial) {
          const { y } = this.lastScrollPosition;
          status.firstRowIdxOnScrn = this.rowAt(y);
          status.offset = y % this.rowOffsetHeight;
        }
        if (this.enableSmoothScroll) status.hScrollPos = this.getScrollPos().x / this.rightWidth;
        if (this.sortedColumn) {
          const { order, type, sortOrder } = this.sortedColumn;
          status.sortedColumn = { order, type, sortOrder };
        }
        this.mcStatus = status;
        const kept = this.kept;
        if (kept) kept[this.getModelK()] = status;
      }

      private listExpanded(nodes: readonly TreeNode[], path: ExpandedEntry = []): ExpandedEntry[] {
        return nodes.flatMap(({ needExpand, id, childrenTreeNodeList }) => {
          if (!needExpand) return [];
          const own = [...path, { element: id }];
          return [own, ...this.listExpanded(childrenTreeNodeList, own)];
        });
      }

      /** What people have selected belongs to the data, which say it from then on. */
      private keepSelection(): void {
        const data = this.model!;
        if (!data.processed) return;
        const ctlMatrixs: SelectedIds = {};
        for (const { id, title, ctlMatrix } of this.rowTitles) {
          if (!ctlMatrix) continue;
          const ids = [...ctlMatrix.selectedIdx].map((at) => title.es?.[at]?.id ?? at);
          ctlMatrixs[id] = Object.fromEntries(ids.map((one) => [one, true]));
        }
        const { prevSelected, unselectedRemainCells } = this;
        Object.assign(data, { prevSelected, unselectedRemainCells, ctlMatrixs });
      }

      /** Before a tap changes what is selected. */
      rememberSelection(): void {
        const { id, model: data } = this;
        this.keepSelection();
        const { prevSelected, unselectedRemainCells, ctlMatrixs } = data!;
        const nodes = Array.from(this.lastSelectedObj, (node) => node?.id);
        this.takeBackChoice = () => {
          Object.assign(data!, { prevSelected, unselectedRemainCells, ctlMatrixs });
          // The layout may have been left and shown again.
          const chart: this | undefined = all[id];
          if (chart?.model !== data || !chart!.hasRendered) return;
          if (chart!.isTreeMode) chart!.currSelectedObj = chart!.findNodes(nodes);
          chart!.restoreSelection();
          chart!.markSelection();
        };
      }

      /** Brings a freshly built list to where the last one was. */
      restoreMCStatus(): void {
        const { mcStatus, rowOffsetHeight } = this;
        this.restoreSelection();
        this.firstRowIdxOnScrn = 0;
        const first = mcStatus?.firstRowIdxOnScrn ?? 0;
        const isThere = first < this.rows.length;
        if (isThere) this.firstRowIdxOnScrn = first;
        this.getCurrRenderRowCount();
        const offset = (isThere && mcStatus?.offset) || 0;
        this.lastScrollPosition = { x: 0, y: (this.firstRowIdxOnScrn - this.startCnt) * rowOffsetHeight + offset };
      }

      restoreSelection(): void {
        const { prevSelected, unselectedRemainCells } = this.model!;
        const ctlMatrixs: SelectedIds | undefined = this.model!.ctlMatrixs;
        if (prevSelected) this.prevSelected = prevSelected;
        if (unselectedRemainCells) this.unselectedRemainCells = unselectedRemainCells;
        if (!ctlMatrixs) return;
        for (const { id, title, ctlMatrix } of this.rowTitles) {
          if (!ctlMatrix) continue;
          const wanted = ctlMatrixs[id] ?? {};
          ctlMatrix.selectedIdx.clear();
          if (Object.hasOwn(wanted, ANY)) ctlMatrix.selectedIdx.add(ANY);
          title.es?.forEach((element, at) => {
            if (element.id && Object.hasOwn(wanted, element.id)) ctlMatrix.selectedIdx.add(at);
          });
        }
      }
    },
);
