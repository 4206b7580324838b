import "../../../css/mapped.css";
import "../../../css/dials.css";
import { expect, test } from "vitest";
import { List } from "../mapped/List";
import { FishEyeContainer } from "./FishEyeContainer";

const items = (count: number) => Array.from({ length: count }, (_, did) => ({ did, n: `Page "${did}"` }));

function show(): FishEyeContainer {
  const container = new FishEyeContainer({ placeholder: document.body.appendChild(document.createElement("div")) });
  container.render();
  return container;
}

/** The dots that can be seen from the left to the right end, and which buttons are enabled. */
function state({ fishEyeList: list, children }: FishEyeContainer) {
  const { left, right, top } = list.domNode!.getBoundingClientRect();
  const dotAt = (x: number) => {
    const dot = document.elementFromPoint(x, top + 8)?.closest("[idx]");
    return dot ? Number(dot.getAttribute("idx")) : undefined;
  };
  const ends = [dotAt(left + 1), dotAt(right - 1)];
  return [...ends, children![0].enabled, children![2].enabled];
}
const settled = (container: FishEyeContainer, ...expected: unknown[]) =>
  expect.poll(() => state(container)).toEqual(expected);

test("new items show the last dots, and a selected one comes into view", async () => {
  const container = show();
  container.setItems(items(15));
  await settled(container, 5, 14, false, true);
  expect(container.fishEyeList.domNode!.querySelector<HTMLElement>("[idx='3']")!.title).toBe('Page "3"');
  for (const [index, first] of [
    [5, 4],
    [0, 0],
    [9, 1],
    [12, 3],
    [7, 3],
    [14, 5],
  ] as const) {
    container.setSelectedIndex(index);
    await settled(container, first, first + 9, first < 5, first > 0);
    expect(container.selectedIndex).toBe(index);
  }
  // In the same moment, and again after a new rendering.
  container.setItems(items(15));
  container.setSelectedIndex(0);
  await settled(container, 0, 9, true, false);
  container.refresh();
  await settled(container, 0, 9, true, false);
});

test("the dots that are left stay in view", async () => {
  const container = show();
  const last = Array.from({ length: 12 }, (_, n) => n + 3);
  for (const leave of [() => container.setItems(items(3)), () => container.fishEyeList.remove(last)]) {
    container.setItems(items(15));
    container.setSelectedIndex(14);
    await settled(container, 5, 14, false, true);
    leave();
    container.setSelectedIndex(2);
    await settled(container, 0, undefined, false, false);
  }
});

test("the buttons scroll by a dot, up to the ends", async () => {
  const container = show();
  container.setItems(items(12));
  const [left, , right] = container.children!;
  await settled(container, 2, 11, false, true);
  right.onclick();
  right.onclick();
  await settled(container, 0, 9, true, false);
  left.onclick();
  await settled(container, 1, 10, true, true);
});

test("dots far from the ends of a long strip are there when they come into view", async () => {
  const container = show();
  container.setItems(items(1000));
  await settled(container, 990, 999, false, true);
  await expect.poll(() => container.fishEyeList.isLater("fill")).toBe(false);
  container.setSelectedIndex(500);
  await settled(container, 500, 509, true, true);
});

test("each item that is selected in the source list gets a dot", async () => {
  const source = new List({ id: "obList", items: items(20) });
  const container = show();
  for (let index = 0; index < 12; index++) source.singleSelect(index);
  source.clearSelect();
  await settled(container, 2, 11, false, true);
  expect([container.selectedIndex, source.items!.length]).toEqual([11, 20]);
  expect(container.fishEyeList.items!.map(({ did }) => did)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]);
});
