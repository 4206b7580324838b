/**
 * Rows whose heights are known, under columns whose widths are known: they need no table layout, which takes the engine
 * several times as long. The elements are those of a table all the same.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { Cell } from "../rows/cell";
import { ROW } from "../rows/rowTypes";
import type { CellParts, GridTable } from "./GridTable";

/** What paddings and lines take of a row's height, in rem, as the style sheet has them. */
const BESIDE_TEXT: Record<number, number> = {
  [ROW.stackTop]: 0.375,
  [ROW.stackBottomLast]: 0.3125,
  [ROW.single]: 0.0625,
  [ROW.title]: 0.0625,
};

/** Cells get their widths by class: the engine works a style out once for all that are alike. */
let rules: HTMLStyleElement | undefined;
let ruled = 0;

function writeRules(columns: number): void {
  rules ??= document.head.appendChild(document.createElement("style"));
  for (; ruled < columns; ruled++) {
    rules.append(`.xtab-rigid > tbody > tr > .c${ruled}{flex:0 0 var(--w${ruled});display:var(--d${ruled})}`);
  }
}

const isHidden = (width?: string): boolean => !(Number.parseFloat(width ?? "") > 0);

export const _HasRigidRows = defineMixin(
  "zorvquib._HasRigidRows",
  <S extends Class<GridTable>>(Super: S) =>
    class extends Super {
      isRigid = false;

      override getTableStartMarkup(): string {
        const { cp, parent, cws } = this;
        const markup = super.getTableStartMarkup();
        // Controls make their cells higher.
        this.isRigid = this.isFixedLayout && !parent?.configureActions && cp.rc > 0 && cp.getRowsHeight(0, 0) > 0;
        if (!this.isRigid) return markup;
        writeRules(cws.length);
        const widths = cws.map(({ w }, column) => `--w${column}:${w};${isHidden(w) ? `--d${column}:none;` : ""}`);
        const open = markup.indexOf(' style="') + ' style="'.length;
        const styled = `${markup.slice(0, open)}${widths.join("")}${markup.slice(open)}`;
        return this.tableCssClass
          ? styled.replace(' class="', ' class="xtab-rigid ')
          : styled.replace("<table", '<table class="xtab-rigid"');
      }

      protected override styleOfRow(height: number, type = 0): string {
        if (!this.isRigid) return super.styleOfRow(height, type);
        return `min-height:${height}px;--line:calc(${height}px - ${BESIDE_TEXT[type] ?? 0}rem)`;
      }

      protected override ownClasses(cell: Cell, at: number): string {
        const classes = super.ownClasses(cell, at);
        return this.isRigid && (cell.cs ?? 1) === 1 ? `${classes} c${at}` : classes;
      }

      /** The picture hangs in the middle of its row. */
      protected override buildPicture(cell: Cell): CellParts {
        const parts = super.buildPicture(cell);
        if (!this.isRigid || !cell.rowType) return parts;
        return { ...parts, style: `padding-top:${this.cp.getRowHeight(cell.rowType) / 2}px;${parts.style}` };
      }

      override moveWidth(from: number, to: number): void {
        if (!this.isRigid) {
          super.moveWidth(from, to);
          return;
        }
        const { style } = this.tableNode!;
        style.setProperty(`--w${to}`, style.getPropertyValue(`--w${from}`));
        style.removeProperty(`--d${to}`);
        style.setProperty(`--d${from}`, "none");
      }
    },
);
