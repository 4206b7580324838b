/** Opens and closes the nodes of a tree, one by one or all down to a level. */
import { type Class, defineMixin, type Mixed } from "../core/classes";
import type { _LaysOutRows } from "./_LaysOutRows";
import type { MicroRow } from "./model/rows";
import { type TreeNode, walkTree } from "./model/tree";

export const _ExpandsTree = defineMixin(
  "zorvquib._ExpandsTree",
  <S extends Class<Mixed<typeof _LaysOutRows>>>(Super: S) =>
    class extends Super {
      toggleTreeRow(row: MicroRow): void {
        const node = row.treeNode!;
        if (node.isLeaf) return;
        this.expandToLevel = -1;
        this.rowsNeedRebuild = true;
        node.needExpand = !node.needExpand;
        if (node.needExpand) this.showChildren(row);
        else this.showClosed(row);
        this.fitChartTableHeight();
      }

      /** Below the last row in sight nobody would see that there are children now. */
      private showChildren({ rowIdx }: MicroRow): void {
        const { lastScrollPosition: at, rowOffsetHeight: height } = this;
        const isLast = rowIdx >= this.rowAt(at.y + this.chartTableMaxHeight - height);
        this.reRenderChart(at);
        if (isLast) this.scrollRowsTo(this.lastScrollPosition.y + 2 * height);
      }

      /** A docked row lands where it was docked. */
      private showClosed(row: MicroRow): void {
        const { lastScrollPosition: at } = this;
        const docked = this.dockedHeaderRows.indexOf(row);
        const isReplaced = this.dockedHeaderReplaceRows.includes(row);
        if (docked < 0 && !isReplaced) {
          this.reRenderChart(at);
          return;
        }
        const place = isReplaced ? this.dockedHeaderRows.length : docked;
        this.moveWindow(row.rowIdx - place, isReplaced ? at.y % this.rowOffsetHeight : 0, false);
      }

      scrollRowsTo(y: number): void {
        for (const { _scroller } of this.tables) _scroller?.scrollTo(0, y);
      }

      /** Opens the tree down to a level. The anchor stays so many rows below the top. */
      applyExpandLevel(level: number, anchor: TreeNode, rowsAbove: number): void {
        let isChanged = false;
        walkTree(this.tree, (node) => {
          const isOpen = !node.isLeaf && node.level <= level;
          if (node.needExpand !== isOpen) isChanged = true;
          node.needExpand = isOpen;
        });
        this.expandToLevel = level;
        if (!isChanged) return;
        this.rowsNeedRebuild = true;
        this.reRenderChartWithAnchor(anchor, rowsAbove);
        this.fitChartTableHeight();
      }

      getDeepestVisibleLevel(): number {
        const { y } = this.lastScrollPosition;
        const seen = this.rows.slice(this.rowAt(y), this.rowAt(y + this.chartTableHeight) + 1);
        return Math.max(-1, ...seen.map(({ treeNode }) => treeNode?.level ?? -1));
      }
    },
);
