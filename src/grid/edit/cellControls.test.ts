import { beforeEach, expect, it, vi } from "vitest";
import "../../../css/android/all.css";
import { layout } from "../../../simulator/samples/grids";
import { DynamicClassFactory } from "../../core/classes";
import { page } from "../../host/page";
import { middleOf } from "../../widgets/show.fixture";
import { dataOf, plain, showGrid } from "../grid.fixture";
import { valueHeaders } from "../interactive/columns";
import { NativeAndroidInteractiveGridXtab } from "../NativeAndroidInteractiveGridXtab";
import { NativeAndroidXtab } from "../NativeAndroidXtab";
import { _CanSupportTransaction } from "./_CanSupportTransaction";
import { _IsAndroidEditableXtab } from "./_IsAndroidEditableXtab";
import "./controls/allControls";

const [EditableGrid, EditablePlainGrid] = [NativeAndroidInteractiveGridXtab, NativeAndroidXtab].map((Grid) =>
  DynamicClassFactory.newComponent(Grid, [_CanSupportTransaction, _IsAndroidEditableXtab]),
);
const vls = [0, 1, 2, 3].map((v) => ({ v }));
const controls = {
  counter: { t: 12 },
  switch: { t: 2, stl: 0, vls },
  slider: { t: 4, dm: 1, ipt: 0, min: 0, max: 9, itv: 1 },
  rating: { t: 10, ipt: 1, stl: 0, vls },
  scale: { t: 14, ipt: 1, vls },
  text: { t: 8, dm: 1, dt: 9 },
};

beforeEach(() => {
  document.body.innerHTML = "";
  page.zorvApp = { isTouchApp: () => true, isMobile: true, useBinaryFormat: true } as any;
});

it.for(
  Object.entries(controls).flatMap(([name, control]) =>
    [false, true].map((isStacked) => ({ name, control, isStacked })),
  ),
)("a $name keeps to its cell, and shows when its column does; beside two lines: $isStacked", async (kind) => {
  const shape = { ...plain, actions: { S: { bits: 32 }, K: { bits: 32 } } };
  const vp = layout([
    { w: 80, forms: [0, 1], toggles: !kind.isStacked },
    { w: 20, metrics: [0, 1], toggles: true },
  ]);
  const txi = { dic: { mtx: { S: controls.counter, K: kind.control } } };
  const grid = showGrid(EditableGrid, dataOf(shape, { lhv: 2, vp }), { defn: { txi } });
  /** The controls of the first row that a finger finds. */
  const findShown = () =>
    Object.values<any>(grid.dicGroupMap).flatMap(({ gk, widgetsMap }) => {
      const { domNode, openerNode } = Object.values<any>(widgetsMap)[0];
      if (!domNode.contains(document.elementFromPoint(...middleOf(domNode)))) return [];
      const [own, cell] = [domNode, openerNode].map((node) => node.getBoundingClientRect());
      return own.left > cell.left - 1 && own.right < cell.right + 1 ? gk : `${gk} sticks out`;
    });
  await expect.poll(findShown).toEqual(["m_0"]);
  grid.igToggle(valueHeaders(grid.gridData)[0]);
  expect(findShown()).toEqual(["m_1"]);
});

it("the text that people are in is the browser's for a held finger, and can be marked; any other cell tells what it holds", () => {
  const txi = { dic: { mtx: { S: controls.text } } };
  const displayMagnifier = vi.fn();
  const data = dataOf({ ...plain, actions: { S: { bits: 32 } } });
  const grid = showGrid(EditablePlainGrid, data, { defn: { txi }, displayMagnifier });
  const [text, other] = grid.domNode.querySelectorAll("textarea");
  text.focus();
  document.execCommand("selectAll");
  expect([text.selectionStart, text.selectionEnd]).toEqual([0, text.value.length]);
  // The browser also gets what the finger does then.
  expect(grid.touchSelectBegin({ target: text })).toBe(false);
  expect(displayMagnifier).not.toHaveBeenCalled();
  grid.touchSelectBegin({ target: other });
  expect(displayMagnifier).toHaveBeenCalledOnce();
});
