import "../../../css/mapped.css";
import { bench, describe } from "vitest";
import { List } from "./List";
import type { ListBase2 } from "./ListBase2";
import { ListHoriz } from "./ListHoriz";
import { WidgetList } from "./WidgetList";
import { WidgetTree } from "./WidgetTree";
import "../../widgets/Label";

const host = document.body.appendChild(document.createElement("div"));
const rows = (count: number) => Array.from({ length: count }, (_, v) => ({ tzlid: v, n: `Row ${v}` }));
const itemConfig = { scriptClass: "zorvquib.Label", text: "Row" };
const kinds = { List, ListHoriz, WidgetList, WidgetTree } as unknown as Record<
  string,
  new (
    props: object,
  ) => ListBase2
>;

/** Each step renders at once what the list renders block by block. */
function jump(list: ListBase2, share: number): void {
  const box = list.scrollboxNode!;
  box.scrollTo((box.scrollWidth - box.clientWidth) * share, (box.scrollHeight - box.clientHeight) * share);
  do list.fill();
  while (list.isLater("fill"));
}

for (const [name, Kind] of Object.entries(kinds)) {
  for (const [size, items] of [
    ["1,000", rows(1000)],
    ["100,000", rows(100_000)],
  ] as const) {
    describe(`${name} of ${size} items`, () => {
      const open = () => {
        const placeholder = host.appendChild(document.createElement("i"));
        const list = new Kind({ items, placeholder, itemConfig, cssText: "height:400px;width:400px" });
        list.render();
        list.domNode!.getBoundingClientRect();
        return list;
      };
      bench("opens", () => open().destroy());
      bench("opens, and jumps to ten places", () => {
        const list = open();
        for (let n = 1; n <= 10; n++) jump(list, n / 10);
        list.destroy();
      });
    });
  }
}
