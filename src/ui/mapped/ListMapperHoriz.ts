/** Places the items of a mapped list side by side, in the cells of a table with one row. */
import { publish } from "../../core/root";
import { ListMapper } from "./ListMapper";
import type { Mapper } from "./Mapper";
import { offsetsIn, probeRange } from "./ranges";
import { Wrappers } from "./Wrappers";

const rowOf = (container: HTMLElement) => (container.firstElementChild as HTMLTableElement | null)?.rows?.[0] ?? null;

export const ListMapperHoriz = publish("zorvquib.ListMapperHoriz", {
  ...ListMapper,
  axis: { start: "offsetLeft", size: "offsetWidth", style: "minWidth" },
  markupPrefix: `<table class="zorvquib-itemwrap-table" cellspacing="0" cellpadding="0"><tbody><tr>`,
  markupSuffix: "</tr></tbody></table>",
  itemWrapperSuffix: "</td>",
  itemWrapperPrefill: "&nbsp;".repeat(7),

  itemWrapperPrefix(list) {
    return `<td class="${this.getWrapperCss(list)}">`;
  },
  getWrapperCss: () => "zorvquib-itemwrap-td",
  wrapperNodes: (container) => (rowOf(container)?.cells ?? []) as unknown as HTMLCollectionOf<HTMLElement>,
  wrapperParentNode: rowOf,
  createWrapperNode: (container) => container.ownerDocument.createElement("td"),

  findScrollRange(container, count, _y, _height, x, width, left) {
    return probeRange(count, x, width, offsetsIn(this, container, left), true);
  },
  findInView(container, _count, _y, _height, x, width, left) {
    return Wrappers.of(this, container).inView(x, width, left);
  },
} satisfies Mapper as Mapper);
