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
    rules.append(
      `.xtab-rigid > tbody > tr > .c${ruled}{flex:0 0 var(--w${ruled});display:var(--d${ruled})}` +
        `.hides${ruled} > tbody > tr > .c${ruled}{white-space:nowrap;line-height:0}` +
        `.hides${ruled} > tbody > tr > .c${ruled} > *{min-height:0;max-height:0;visibility:hidden}`,
    );
  }
}

const isHidden = (width?: string): boolean => !(Number.parseFloat(width ?? "") > 0);

export const _HasRigidRows = defineMixin(
  "zorvquib._HasRigidRows",
  <S extends Class<GridTable>>(Super: S) =>
    class extends Super {
      isRigid = false;
      /** Each cell is named after its column. */
      private namesColumns = false;

      override getTableStartMarkup(): string {
        const { cp, parent, cws } = this;
        const markup = super.getTableStartMarkup();
        this.namesColumns = this.isFixedLayout && cp.rc > 0 && cp.getRowsHeight(0, 0) > 0;
        // Controls make their cells higher.
        this.isRigid = this.namesColumns && !parent?.configureActions;
        if (!this.namesColumns) return markup;
        writeRules(cws.length);
        const addClasses = (to: string, names: string) =>
          this.tableCssClass
            ? to.replace(' class="', ` class="${names} `)
            : to.replace("<table", `<table class="${names}"`);
        if (!this.isRigid) {
          // In a table the cells of a column that isn't on show would make their rows higher.
          return addClasses(markup, cws.flatMap(({ w }, column) => (isHidden(w) ? `hides${column}` : [])).join(" "));
        }
        const widths = cws.map(({ w }, column) => `--w${column}:${w};${isHidden(w) ? `--d${column}:none;` : ""}`);
        const open = markup.indexOf(' style="') + ' style="'.length;
        return addClasses(`${markup.slice(0, open)}${widths.join("")}${markup.slice(open)}`, "xtab-rigid");
      }

      protected override styleOfRow(height: number, type = 0): string {
        if (!this.isRigid) return super.styleOfRow(height, type);
        return `min-height:${height}px;--line:calc(${height}px - ${BESIDE_TEXT[type] ?? 0}rem)`;
      }

      protected override ownClasses(cell: Cell, at: number): string {
        const classes = super.ownClasses(cell, at);
        return this.namesColumns && (cell.cs ?? 1) === 1 ? `${classes} c${at}` : classes;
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
          if (this.namesColumns) this.tableNode!.classList.replace(`hides${to}`, `hides${from}`);
          return;
        }
        const { style } = this.tableNode!;
        style.setProperty(`--w${to}`, style.getPropertyValue(`--w${from}`));
        style.removeProperty(`--d${to}`);
        style.setProperty(`--d${from}`, "none");
      }
    },
);
