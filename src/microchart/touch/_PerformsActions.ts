/** A tap on a cell selects or follows a link. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { ACTION } from "../../models/gridData";
import type { TappedCell } from "../../models/xtab/cell";
import type { _KeepsStatus } from "../_KeepsStatus";
import type { Tapped } from "./_SelectsElements";
import { findLink } from "./links";

/** Milliseconds that a phone gets to show the mark before an information window covers it. */
const BEFORE_WINDOW = 100;

export const _PerformsActions = defineMixin(
  "zorvquib._PerformsActions",
  <S extends Class<Mixed<typeof _KeepsStatus>>>(Super: S) =>
    class extends Super {
      /** The last link was that of the whole row. */
      highlightEntireRow = false;

      /**
       * What the tap means, if anything. To be asked once for each tap: it changes what is selected.
       */
      getActionObj(tapped: Tapped): TappedCell | undefined {
        this.rememberSelection();
        return this.getSelection(tapped) ?? this.getLink(tapped);
      }

      private getLink({ mrow, mcol }: Tapped): TappedCell | undefined {
        const { linkColumnCount, mainFormAttrColumnCount, isTreeMode: isTree, isKPI } = this;
        const source = { k: this.getModelK(), columns: this.colInfos, titles: this.rowTitles, isTree, isKPI };
        const counts = { linkColumnCount, mainFormAttrColumnCount };
        const link = findLink({ ...source, ...counts }, this.rows[mrow]!, this.colInfos[mcol]!);
        this.highlightEntireRow = !!link?.isOfRow;
        return link?.cell;
      }

      performActionAndDoHighlight(action: TappedCell, tapped: Tapped): void {
        this.hasNonifwTarget = this.hasNoninfowindowTarget(action);
        const bits = action.at ?? 0;
        if (bits & ACTION.selector) {
          this.markSelection();
          const waits = this.isAndroid && !this.isTablet && !this.hasNonifwTarget;
          if (waits) this.later(() => this.performAction([action]), { after: BEFORE_WINDOW, survivesUnrender: true });
          else this.performAction([action]);
        } else if (bits & ACTION.link) {
          this.highlightForLD(tapped, true);
          this.performAction([action]);
          this.highlightForLD(tapped, false);
        }
      }

      /** Marks the cell or the row of a link while it is followed. What is selected keeps its mark. */
      highlightForLD({ mrow, mcol, node }: Tapped, isOn: boolean): void {
        // A docked row stands in the list as well.
        const rows = [this.rows[mrow]!, ...this.dockedRows.filter(({ rowIdx }) => rowIdx === mrow)];
        if (!isOn) {
          for (const row of rows) this.markRow(row);
          return;
        }
        if (this.highlightEntireRow) {
          const elements = rows.flatMap(({ rowRef }) => [rowRef?.leftRow, rowRef?.rightRow]).filter((one) => !!one);
          for (const cell of elements.flatMap((element) => [...element.cells])) this.highlightCell(cell, true);
          return;
        }
        const column = this.colInfos[mcol]!;
        this.highlightCell(node, true);
        const cells = [...(node.parentElement?.children ?? [])] as HTMLElement[];
        for (const cell of cells) {
          if (column.associateAttr?.includes(Number(cell.getAttribute("mcol")))) this.highlightCell(cell, true);
        }
      }
    },
);
