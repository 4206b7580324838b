import "../../widgets/touch/touchScreen.fixture";
import "../../../css/mapped.css";
import { expect, test } from "vitest";
import { finger, wait } from "../../widgets/touch/fingers.fixture";
import { List } from "./List";

const rows = (count: number, from = 0) =>
  Array.from({ length: count }, (_, n) => ({ tzlid: from + n, n: `Row ${from + n}` }));
let list: List;
function show(props: object, Class = List): List {
  const placeholder = document.body.appendChild(document.createElement("div"));
  list = new Class({ cssText: "height:300px;width:300px;font:16px/24px sans-serif", ...props, placeholder });
  list.render();
  return list;
}

const itemMarkupFunction = ({ n, tzlid }: any) => `<p style="margin:0;height:${tzlid < 50 ? 30 : 50}px">${n}</p>`;

test.each([true, false])(
  "items that get their height above the view don't move it; by finger: %s",
  async (usesTouches) => {
    show({ items: rows(20_000), itemMarkupFunction, usesTouches });
    const box = list.domNode!;
    const { top } = box.getBoundingClientRect();
    const rowAt = (y: number) => document.elementFromPoint(10, top + y)!;
    for (const share of [0.5, 0.2, 0.7]) {
      box.scrollTop = box.scrollHeight * share;
      await expect.poll(() => rowAt(2).textContent).toMatch(/Row/);
      // Above are items without content yet, or none at all.
      box.scrollTop -= 100;
      const row = rowAt(150);
      const before = row.getBoundingClientRect().top;
      await wait(400);
      expect([row.textContent, row.getBoundingClientRect().top]).toEqual([expect.stringMatching(/Row/), before]);
      expect(rowAt(2).textContent).toMatch(/Row/);
    }
    if (!usesTouches) return;
    // The finger takes the list from where it is, also while items above the view are rendered.
    await finger.press(100, top + 50);
    await finger.move(100, top + 60);
    const row = rowAt(150);
    const before = row.getBoundingClientRect().top;
    await finger.move(100, top + 110);
    await wait(300);
    await finger.move(100, top + 111);
    expect(row.getBoundingClientRect().top).toBe(before + 51);
    await finger.lift();
  },
);
