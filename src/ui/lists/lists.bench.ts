import "../../../css/lists.css";
import { bench, describe } from "vitest";
import { ListBox } from "./ListBox";
import { ScrollableList } from "./ScrollableList";

const host = document.body.appendChild(document.createElement("div"));
const rows = (count: number) => Array.from({ length: count }, (_, v) => ({ v, n: `Row ${v}` }));

function box(items: object[]): ListBox {
  const list = new ListBox({ items, height: "400px", placeholder: host.appendChild(document.createElement("i")) });
  list.render();
  return list;
}

function scrollable(items: object[]): ScrollableList {
  const placeholder = host.appendChild(document.createElement("i"));
  const list = new ScrollableList({ items, renderOnScroll: true, height: "400px", placeholder });
  list.render();
  return list;
}

/** The rows that are missing at a scroll position, at once. */
function scrollBox(list: ListBox, y: number): void {
  list.scrollTo({ x: 0, y }, true);
  list.renderPages(list.getPagesToRender());
  list.stopLater("renderPages");
  list.domNode!.getBoundingClientRect();
}

for (const [name, items] of [
  ["1,000", rows(1000)],
  ["100,000", rows(100_000)],
] as const) {
  describe(`a list box of ${name} rows`, () => {
    bench("opens", () => {
      const list = box(items);
      list.domNode!.getBoundingClientRect();
      list.destroy();
    });
    bench("opens, and jumps to its end", () => {
      const list = box(items);
      scrollBox(list, 1e9);
      list.destroy();
    });
    bench("opens, and scrolls by 900 rows", () => {
      const list = box(items);
      for (let y = 0; y < 900 * 21; y += 2000) scrollBox(list, y);
      list.destroy();
    });
  });
  describe(`a scrollable list of ${name} items`, () => {
    bench("opens", () => {
      const list = scrollable(items);
      list.domNode!.getBoundingClientRect();
      list.destroy();
    });
    bench("opens, and scrolls by 900 items", () => {
      const list = scrollable(items);
      for (let n = 0; n < 6; n++) {
        list.scrollNode!.scrollTop = 1e9;
        list._onScrollEnd();
      }
      list.destroy();
    });
  });
}
