/** The plain containers: a block, a table with one cell, a row of cells, and a table of cells. */

import { scriptClass } from "../core/classes";
import type { MarkupMethods } from "./_HasMarkup";
import { Container } from "./Container";
import { css } from "./css";
import { slot } from "./slot";
import { Widget } from "./Widget";

const tableMethods: MarkupMethods = {
  onvisibleChange(this: Container) {
    this.domNode!.style.display = this.visible ? css.DISPLAY_TABLE : "none";
  },
};

const attribute = (name: string, value?: string | number) => (value ? ` ${name}="${value}"` : "");
const cellMarkup = (cssClass?: string) => `<td${attribute("class", cssClass)}></td>`;

/** Appends cells up to the one at `index` and answers them all. */
function addCells(row: HTMLTableRowElement, index: number, cssClass: string): HTMLCollection {
  while (row.cells.length <= index) {
    const cell = row.insertCell();
    if (cssClass) cell.className = cssClass;
  }
  return row.cells;
}

@scriptClass("zorvquib.Box")
export class Box extends Container {
  override markupString = `<div id="{@id}" class="zorvquib-Box {@cssClass}" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
  };
}

/** Its children stack inside one cell. */
@scriptClass("zorvquib.VBox")
export class VBox extends Container {
  override markupString =
    `<table id="{@id}" class="zorvquib-VBox {@cssClass}" style="{@cssText}" cellspacing="0" cellpadding="0"><tbody><tr><td></td></tr></tbody></table>`;
  override markupSlots = {
    containerNode(this: VBox) {
      return (this.domNode as HTMLTableElement).rows[0]!.cells[0];
    },
  };
  override markupMethods = tableMethods;
}

/** One cell for each child. */
@scriptClass("zorvquib.HBox")
export class HBox extends Container {
  cellCssClass = "";
  cellSpacing = 0;
  cellPadding = 0;
  /** Markup before the row, such as column definitions. */
  colHTML = "";
  /** The cells' markup, made at each rendering. */
  tableHtml = "";
  override markupString =
    `<table id="{@id}" class="zorvquib-HBox {@cssClass}" style="{@cssText}" cellspacing="{@cellSpacing}" cellpadding="{@cellPadding}">{@colHTML}<tbody><tr>{@tableHtml}</tr></tbody></table>`;
  override markupSlots = {
    containerNode(this: HBox) {
      return (this.domNode as HTMLTableElement).rows[0];
    },
  };
  override markupMethods = tableMethods;

  override buildRendering(): boolean {
    const children = this.children ?? [];
    const cssClass = this.cellCssClass && `zorvquib-HBox-cell ${this.cellCssClass}`;
    this.tableHtml = cellMarkup(cssClass).repeat(children.length);
    children.forEach((child, index) => {
      child.slot = `slot${index}`;
    });
    const result = super.buildRendering();
    this.addSlots(cellSlots("slot", (this.containerNode as unknown as HTMLTableRowElement).cells));
    return result;
  }

  override addChildren(given: any, position?: number, silent?: boolean): any {
    const isPlace = position != null && position >= 0;
    const first = isPlace ? position : this.nextCell();
    const added = Array.isArray(given) ? given : given ? [given] : [];
    added.forEach((child, index) => {
      if (child) child.slot = `slot${first + index}`;
    });
    return super.addChildren(given, isPlace ? position : undefined, silent);
  }

  /** Behind the last cell in use: cells of removed children stay, so the number of children may be too small. */
  nextCell(): number {
    const used = (this.children ?? []).map((child) => Number(/^slot(\d+)$/.exec(child.slot)?.[1] ?? -1) + 1);
    return Math.max(used.length, ...used);
  }

  override childRenderCheck(child: any): boolean {
    return !!child && !child.hasRendered && (!!this.slotFor(child) || /^slot\d+$/.test(child.slot));
  }

  override _onchildRenderingChange(child: any): void {
    const index = /^slot(\d+)$/.exec(child.slot)?.[1];
    if (child.domNode && index && !this.slotFor(child)) {
      const row = this.containerNode as unknown as HTMLTableRowElement;
      this.addSlots(cellSlots("slot", addCells(row, Number(index), this.cellCssClass)));
    }
    super._onchildRenderingChange(child);
  }
}

function cellSlots(prefix: string, cells: ArrayLike<Element>): Record<string, Element> {
  return Object.fromEntries(Array.from(cells, (cell, index) => [prefix + index, cell]));
}

export interface TableCell {
  cssClass?: string;
  cssText?: string;
  rowSpan?: number;
  colSpan?: number;
}
export interface TableRow {
  cells: TableCell[];
  cssClass?: string;
  cssText?: string;
}

/** Cells addressed by row and column: the slot "0,1" is the second cell of the first row. */
@scriptClass("zorvquib.Table")
export class Table extends Container {
  /** For cells that name no style class of their own. */
  cellCssClass = "";
  /** The size of the plain grid that is built without a `layout`. */
  rows = -1;
  cols = -1;
  cellPadding = 0;
  cellSpacing = 0;
  layout?: TableRow[];
  /** The rows' markup, made at each rendering. */
  tableHtml = "";
  _trows = -1;
  override markupString =
    `<table id="{@id}" class="zorvquib-Table {@cssClass}" style="{@cssText}" cellspacing="{@cellSpacing}" cellpadding="{@cellPadding}">{@tableHtml}</table>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods = tableMethods;

  override preBuildRendering(): boolean | void {
    const { layout, rows, cols, cellCssClass } = this;
    if (layout) {
      this._trows = layout.length;
      this.tableHtml = layout.map((row) => this.rowMarkup(row)).join("");
    } else {
      this._trows = rows;
      const cells = cellMarkup(cellCssClass).repeat(Math.max(cols, 0));
      this.tableHtml = `<tr>${cells}</tr>`.repeat(Math.max(rows, 0));
    }
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const { rows } = this.domNode as HTMLTableElement;
    for (let row = 0; row < rows.length; row++) this.addRowSlots(row);
    return super.postBuildRendering();
  }

  override childRenderCheck(child: any): boolean {
    return !!child && !child.hasRendered && (!!this.slotFor(child) || /^\d+,\d+$/.test(child.slot));
  }

  override _onchildRenderingChange(child: any): void {
    const [, row, col] = /^(\d+),(\d+)$/.exec(child.slot) ?? [];
    if (child.domNode && row && !this.slotFor(child)) {
      const table = this.domNode as HTMLTableElement;
      while (table.rows.length <= Number(row)) {
        table.insertRow();
        this.addRowSlots(table.rows.length - 1);
      }
      addCells(table.rows[Number(row)]!, Number(col), this.cellCssClass);
      this.addRowSlots(Number(row));
    }
    super._onchildRenderingChange(child);
  }

  rowMarkup({ cells, cssClass, cssText }: TableRow): string {
    const markup = cells.map(
      (cell) =>
        `<td${attribute("class", cell.cssClass || this.cellCssClass)}${attribute("style", cell.cssText)}` +
        `${attribute("rowspan", cell.rowSpan)}${attribute("colspan", cell.colSpan)}></td>`,
    );
    return `<tr${attribute("class", cssClass)}${attribute("style", cssText)}>${markup.join("")}</tr>`;
  }

  addRowSlots(index: number): void {
    const row = (this.domNode as HTMLTableElement).rows[index]!;
    this.addSlots({ [`row-${index}`]: row, ...cellSlots(`${index},`, row.cells) });
  }
}
