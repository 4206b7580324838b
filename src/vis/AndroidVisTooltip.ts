import { type Props, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { string } from "../core/util/string";
import { Box } from "../widgets/boxes";
import { css } from "../widgets/css";
import { dom, type Point } from "../widgets/dom";
import { getComputedFontStyle, measureSuperTextWidth, measureTextWidthWithCanvas } from "./util/textSize";
import {
  type TextToken,
  truncateTextToLineWithWordWrap,
  truncateTextToLineWithWordWrapForTokens,
} from "./util/truncation";

export interface TooltipItem {
  n: string;
  /** The pieces of a formula with `isTrendLineFuncToken`. */
  v: string | TextToken[];
  isTrendLineFuncToken?: boolean;
  /** Name and value are markup. */
  skipEncode?: boolean;
  /** The value takes as many lines as it needs. */
  noTruncate?: boolean;
}

const PREFIX = "vis-tooltip";
const PIXEL = plainPixel();
/** Pixels from the touched point to the tooltip's corner. */
const DISTANCE = 20 * PIXEL;
/** Pixels of the widest name or value, and of the height at which no more rows are added. */
const WIDEST = 165 * PIXEL;
const HIGHEST = 350 * PIXEL;
/** Pixels between names and values, and those kept free beside the values. */
const MIDDLE = 8 * PIXEL;
const FREE = 10 * PIXEL;
const LINES = 2;
const MANY_LINES = 100;

/** A short list of names and values next to a touched point. */
@scriptClass("zorvquib.AndroidVisTooltip")
export class AndroidVisTooltip extends Box {
  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, PREFIX);
  }

  toggle(isShown: boolean): void {
    if (this.domNode) this.domNode.style.display = isShown ? "block" : "none";
  }

  /** An empty item separates the rows around it. Without `noColon` a colon stands between name and value. */
  displayInfo(items: readonly (TooltipItem | null | undefined)[], position?: Point, noColon?: boolean): void {
    const table = this.newTable();
    this.whileShown((node) => {
      for (let column = 0; column < 3; column++) table.append(document.createElement("col"));
      const body = table.createTBody();
      let [nameWidth, valueWidth] = [0, 0];
      let isBelowSeparator = false;
      for (const item of items) {
        const row = body.insertRow();
        row.className = `${PREFIX}-tr`;
        const [name, middle, value] = ["name", "space", "value"].map((part) => addCell(row, part));
        if (item) {
          if (isBelowSeparator) row.classList.add("below-separator");
          if (!noColon) middle!.textContent = ":";
          nameWidth = Math.min(WIDEST, Math.max(nameWidth, showText(name!, item.n, LINES, item.skipEncode).width));
          valueWidth = Math.min(WIDEST, Math.max(valueWidth, showValue(value!, item)));
          setColumns(table, nameWidth, valueWidth);
        } else row.classList.add("separator");
        isBelowSeparator = !item;
        if (node.offsetHeight >= HIGHEST) {
          row.remove();
          break;
        }
      }
      if (position) this.moveTo(position.x, position.y);
    });
  }

  renderErrMsg(message: string): void {
    this.newTable().insertRow().insertCell().textContent = message;
  }

  /** Near the point of the page, but inside the page. */
  moveTo(x: number, y: number): void {
    this.whileShown(({ offsetWidth, offsetHeight }) => {
      const page = dom.position(document.body, true);
      const right = page.x + page.w - offsetWidth;
      const bottom = page.y + page.h - offsetHeight;
      const at = { x: x + DISTANCE, y: y + DISTANCE };
      const fitsRight = at.x <= right;
      const fitsBottom = at.y <= bottom;
      if (!fitsRight) at.x = right;
      // In the corner the tooltip would lie under the finger.
      if (!fitsBottom) at.y = fitsRight ? bottom : y - DISTANCE - offsetHeight;
      this.posTo(at);
    });
  }

  posTo({ x, y }: Point): void {
    Object.assign(this.domNode!.style, { left: `${x}px`, top: `${y}px` });
  }

  /** Fits the tooltip into a width in pixels, at the cost of the values. */
  doLayout(width: number): void {
    const node = this.domNode!;
    const table = node.querySelector("table");
    const name = table?.rows[0]?.cells[0];
    if (!name) return;
    const { paddingLeft, paddingRight } = css.getComputedStyle(node);
    const paddings = Number.parseInt(paddingLeft, 10) + Number.parseInt(paddingRight, 10);
    const left = width - paddings - name.offsetWidth - FREE;
    const values = node.querySelectorAll<HTMLElement>(`.${PREFIX}-value`);
    if (values[0] && values[0].offsetWidth > left) setColumns(table, name.offsetWidth, left);
    for (const value of values) value.style.maxWidth = `${left}px`;
  }

  /** Takes the place of what the tooltip showed. */
  newTable(): HTMLTableElement {
    const container = document.createElement("div");
    container.className = `${PREFIX}-container`;
    const table = container.appendChild(document.createElement("table"));
    table.className = `${PREFIX}-table`;
    this.domNode!.replaceChildren(container);
    return table;
  }

  /** A hidden tooltip has no size: the work finds it on the page, and nobody sees it before the work is done. */
  whileShown(work: (node: HTMLElement) => void): void {
    const node = this.domNode!;
    const { display } = node.style;
    if (display === "none") node.style.display = "block";
    work(node);
    node.style.display = display;
  }
}

function setColumns(table: HTMLTableElement, nameWidth: number, valueWidth: number): void {
  const [name, , value] = table.querySelectorAll("col");
  name!.style.width = `${nameWidth}px`;
  value!.style.width = `${valueWidth}px`;
  table.style.width = `${nameWidth + valueWidth + MIDDLE}px`;
}

function addCell(row: HTMLTableRowElement, part: string): HTMLElement {
  const cell = row.insertCell();
  cell.className = `${PREFIX}-${part}`;
  return cell;
}

/** Shows the text in as many lines as it may have. Answers its width, and that of its longest line. */
function showText(cell: HTMLElement, given: string, lines: number, isMarkup?: boolean) {
  // Data may come encoded: what is measured and cut is what people see.
  let text = isMarkup ? given : string.decodeHtmlString(String(given ?? ""));
  const font = getComputedFontStyle(cell);
  const width = Math.ceil(measureTextWidthWithCanvas(text, font, font.bonus));
  let longest = width;
  if (width > WIDEST) {
    const cut = (count: number) => truncateTextToLineWithWordWrap(text, font, WIDEST, count, true);
    let fitted = cut(lines);
    // A word that is cut reads better on a line of its own.
    if (!fitted.canWordWrap) fitted = cut(1);
    text = fitted.text;
    longest = fitted.maxLineLen;
  }
  cell.innerHTML = isMarkup ? text : string.encodeHtmlString(text, true);
  return { width, longest };
}

function showValue(cell: HTMLElement, { v, isTrendLineFuncToken, skipEncode, noTruncate }: TooltipItem): number {
  const lines = noTruncate ? MANY_LINES : LINES;
  if (!isTrendLineFuncToken || typeof v === "string") return showText(cell, v as string, lines, skipEncode).longest;
  if (v.some(({ isSuper }) => isSuper)) return showTokens(cell, v, lines);
  return showText(cell, v.map((token) => token.v).join(""), lines, skipEncode).longest;
}

/** Shows a formula with its powers. */
function showTokens(cell: HTMLElement, tokens: TextToken[], lines: number): number {
  const font = getComputedFontStyle(cell);
  for (const token of tokens) token.textWidth = measureSuperTextWidth(!!token.isSuper, token.v, font);
  let width = Math.ceil(tokens.reduce((sum, { textWidth }) => sum + textWidth!, 0));
  if (width > WIDEST) {
    const cut = truncateTextToLineWithWordWrapForTokens;
    let fitted = cut(tokens, font, WIDEST, lines, true, true);
    if (!fitted.canWordWrap) fitted = cut(tokens, font, WIDEST, 1, true);
    tokens = fitted.text;
    width = fitted.maxLineLen;
  }
  cell.replaceChildren(
    ...tokens.map(({ v, isSuper }) => {
      if (!isSuper) return document.createTextNode(v);
      const power = document.createElement("sup");
      power.textContent = v;
      return power;
    }),
  );
  return width;
}
