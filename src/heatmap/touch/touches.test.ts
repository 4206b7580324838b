import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import "../../../css/android/all.css";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { GridData } from "../../models/gridData";
import { finger, wait } from "../../widgets/touch/fingers.fixture";
import { touchManager } from "../../widgets/touch/touchManager";
import { type Action, type Gesture, SWIPE } from "../../widgets/touch/touchRecord";
import { gridOf } from "../data/data.fixture";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { VisHeatMap } from "../VisHeatMap";

const TAP = 300;
const ROWS = [
  ["Fruit", "Apple", 60, 1],
  ["Fruit", "Pear", 30, 5],
  ["Nuts", "Almond", 20, 9],
  ["Nuts", "Hazel", 15, 2],
];

let map: VisHeatMap;

function show(change?: (data: GridData) => void, more?: object): void {
  const data = { ...gridOf(2, ROWS), k: "W1" };
  change?.(data);
  const placeholder = document.body.appendChild(document.createElement("div"));
  map = new VisHeatMap({ node: { data }, placeholder, width: "800px", height: "600px", left: "0", top: "0", ...more });
  map.update();
  map.render();
}

beforeEach(() => {
  document.body.style.cssText = "margin:0;height:600px";
});

const entity = (name: string): HeatMapEntity => {
  const groups = map.root!.entityChildren!;
  return [...groups, ...groups.flatMap(({ entityChildren }) => entityChildren!)].find(({ label }) => label === name)!;
};

/** A point of an entity that no label covers. */
function cornerOf(name: string): [x: number, y: number] {
  const { left, top } = map.canvas.getBoundingClientRect();
  const { x, y } = entity(name).size!;
  return [left + x + 8, top + y + 8];
}
const labelOf = (name: string) =>
  [...map.canvas.querySelectorAll("[idx]")].find(({ textContent }) => textContent === name)!;

async function tap(x: number, y: number, times = 1): Promise<void> {
  for (let n = 0; n < times; n++) await finger.tap(x, y);
  await wait(TAP);
}
const tapTile = (name: string) => tap(...cornerOf(name));
const info = () => (map.infoBox!.style.opacity === "1" ? map.tooltipBox.textContent : "");
const frame = () => map.selectionHighlightBox.style.display;

describe("a map without selectors and links", () => {
  test("tells about what is tapped: a rectangle, or the group that a label names", async () => {
    show();
    await tapTile("Apple");
    expect(info()).toContain("Apple");
    const { left, top } = map.highlightBox.getBoundingClientRect();
    expect([left, top]).toEqual([5, 5]);
    await tap(...middleOf(labelOf("Nuts")));
    expect(info()).toContain("Sum of Metric m0:\u00A035.0");
    // Frame and text are no part of the map.
    await tap(...middleOf(map.shelter));
    expect(info()).toBe("");
    await tapTile("Pear");
    expect(info()).toContain("Pear");
    await tapTile("Pear");
    expect(info()).toBe("");
  });

  test("takes a held finger along, and hides the box when the page is touched elsewhere", async () => {
    show();
    await finger.press(...cornerOf("Apple"));
    await expect.poll(info).toContain("Apple");
    await finger.move(...cornerOf("Almond"));
    expect(info()).toContain("Almond");
    await finger.lift();
    expect(info()).toContain("Almond");
    await finger.tap(790, 590);
    expect(info()).toBe("");
  });

  test("tells which values have the colour under the finger, until something else is touched", async () => {
    show();
    const [x, y] = middleOf(map.colorLegendBand);
    const told = () => (map.legendTooltip.offsetLeft < 0 ? "" : map.legendTooltip.textContent);
    await tap(x, y);
    const middle = told();
    expect(middle).toContain("Metric m1");
    await finger.press(x, y);
    await wait(500);
    await finger.move(x + 100, y);
    await finger.lift();
    expect([told() === middle, told()]).toEqual([false, expect.stringContaining("Metric m1")]);
    await tapTile("Apple");
    expect([told(), info()]).toEqual(["", expect.stringContaining("Apple")]);
  });

  test("deletes what the box tells about, up to the last rectangle", async () => {
    show((data) => Object.assign(data, { vp: { ed: "true" } }));
    const deleted = async (point: [number, number]) => {
      await tap(...point);
      await tap(...middleOf(map.deleteButton));
      await expect.poll(() => map.waitIcon.style.left).toBe("-100000px");
      return JSON.parse(JSON.stringify(map.props.deletedList));
    };
    expect(await deleted(cornerOf("Apple"))).toEqual({ Fruit: { Apple: 2 } });
    expect(entity("Pear").size!.h).toBe(530);
    expect(info()).toBe("");
    expect(await deleted(middleOf(labelOf("Nuts")))).toEqual({ Fruit: { Apple: 2 }, Nuts: { Almond: 2, Hazel: 2 } });
    expect(await deleted(cornerOf("Pear"))).toMatchObject({ Fruit: { Apple: 2, Pear: 2 } });
    expect(map.canvas.querySelectorAll("[idx]").length).toBe(0);
    await tap(100, 100);
    expect(info()).toBe("");
  });

  test("does nothing for a tap that arrives after its end", async () => {
    show();
    await finger.tap(...cornerOf("Apple"));
    map.unrender();
    await wait(TAP);
    expect(map.previousTooltip).toBeUndefined();
  });
});

describe("a map with selectors", () => {
  const OUTER = { ck: "C1", tks: "W2", all: true };
  const INNER = { ck: "C2", tks: "W3", all: "false" as const };
  const addSelectors = ({ gts }: GridData) => {
    gts!.row![0]!.sc = OUTER;
    gts!.row![1]!.sc = INNER;
  };
  /** The ids that were selected, and whether the selection told where it is. */
  const heard: [ids: string[], hasAnchor: boolean][] = [];
  const listen = () => {
    heard.length = 0;
    vi.spyOn(map, "performAction").mockImplementation(([{ at, k, scObjList, anchor }]) => {
      expect([at, k]).toEqual([2, "W1"]);
      return !!heard.push([scObjList.map(({ eid }: any) => eid), anchor === map.selectionHighlightBox]);
    });
  };

  test("selects the rectangle, under a label too, and takes the selection back", async () => {
    show(addSelectors);
    listen();
    await tapTile("Apple");
    expect([heard.pop(), frame()]).toEqual([[["hFruit", "hApple"], true], "block"]);
    await tapTile("Apple");
    expect([heard.pop(), frame()]).toEqual([[["OA:(All)", "hApple"], false], "none"]);
    await tapTile("Apple");
    expect([heard.pop(), frame()]).toEqual([[["hFruit", "hApple"], true], "block"]);
    await tap(...middleOf(labelOf("Nuts")));
    expect(heard.pop()![0]).toEqual(["hNuts", map.previousSelected!.label === "Almond" ? "hAlmond" : "hHazel"]);
    // Beside the map all are selected, but once
    await tap(20, 590);
    await tap(20, 590);
    expect(heard).toEqual([[["OA:(All)", expect.any(String)], false]]);
    expect(info()).toBe("");
  });

  test("selects the group where that alone has a selector, and takes it back wherever it is touched", async () => {
    show(({ gts }) => void (gts!.row![0]!.sc = OUTER));
    listen();
    await tapTile("Apple");
    expect([heard.pop(), map.previousSelected]).toEqual([[["hFruit"], true], entity("Fruit")]);
    await tapTile("Pear");
    expect([heard.pop(), frame()]).toEqual([[["OA:(All)"], false], "none"]);
    await tap(...middleOf(labelOf("Nuts")));
    await tap(20, 590);
    expect(heard.map(([ids]) => ids)).toEqual([["hNuts"], ["OA:(All)"]]);
  });

  test("frames what was selected before when the server refuses a selection, also in another widget", async () => {
    let data!: GridData;
    show((made) => {
      addSelectors(made);
      data = made;
    });
    listen();
    await tapTile("Apple");
    await tapTile("Pear");
    const { id, takeBackChoice } = map;
    map.destroy();
    show((made) => void Object.assign(made, data), { id });
    // The layout was shown again from the same data.
    map.update({ data });
    map.reRender();
    expect([map.previousSelected, frame()]).toEqual([entity("Pear"), "block"]);
    takeBackChoice!();
    expect([map.previousSelected, frame()]).toEqual([entity("Apple"), "block"]);
  });

  test("gives the selection back when the document around it is tapped, not when it is scrolled there", async () => {
    show(addSelectors);
    listen();
    await tapTile("Apple");
    const ground = document.body.appendChild(document.createElement("div"));
    ground.className = "zorvquib-DocSubsection";
    const inside = ground.appendChild(document.createElement("div"));
    const touch = (target: Element, action?: Action, end = "touchend") => {
      const gesture: Partial<Gesture> = {};
      touchManager.notify("", { target, gesture } as any);
      gesture.action = action;
      window.dispatchEvent(new Event(end));
      return heard.map(([ids]) => ids[0]);
    };
    touch(ground, undefined, "touchcancel");
    expect([touch(inside), touch(ground, SWIPE)]).toEqual([["hFruit"], ["hFruit"]]);
    touch(ground);
    expect(touch(ground)).toEqual(["hFruit", "OA:(All)"]);
    ground.remove();
  });

  test("keeps the selection where all can't be selected, and leaves totals out", async () => {
    const units = { W2: {}, W3: {} };
    const xtabModel = { docModel: { defn: { layouts: [{ loaded: true, units }] } } };
    show(
      (data) => {
        addSelectors(data);
        data.gts!.row![0]!.es![0]!.id = "DTotal";
      },
      { xtabModel },
    );
    listen();
    await tapTile("Apple");
    await tapTile("Apple");
    expect([heard, frame()]).toEqual([[[["hApple"], true]], "block"]);
    // A window opens again, but not for a tap beside the map.
    Object.assign(units.W3, { ifw: true });
    await tapTile("Apple");
    await tap(20, 590);
    expect(heard).toEqual(Array(2).fill([["hApple"], true]));
  });

  test("selects what a held finger passes while an information window shows it", async () => {
    show(addSelectors);
    listen();
    vi.spyOn(map, "isInfoWindowDisplayed").mockReturnValue(true);
    await finger.press(...cornerOf("Apple"));
    await expect.poll(() => heard.length).toBe(1);
    await finger.move(cornerOf("Apple")[0] + 2, cornerOf("Apple")[1]);
    await finger.move(...cornerOf("Almond"));
    await finger.lift();
    expect(heard.map(([ids]) => ids[1])).toEqual(["hApple", "hAlmond"]);
  });

  test("keeps its selection when it is drawn anew for another size, and not for other data", async () => {
    show(addSelectors);
    listen();
    await tapTile("Almond");
    map.setDimensions("400px", "500px");
    expect(map.previousSelected).toBe(entity("Almond"));
    expect([map.selectionHighlightBox.offsetLeft, frame()]).toEqual([
      Math.max(entity("Almond").size!.x - 3, 0),
      "block",
    ]);
    const data = gridOf(2, ROWS);
    map.update({ data });
    map.reRender();
    expect([map.previousSelected, frame()]).toEqual([undefined, "none"]);
  });
});

describe("a map with links", () => {
  const links = [{ n: "More" }];
  test.each([
    [
      "of a group",
      ({ gts }: GridData) => (gts!.row![0]!.lm = [{ links }]),
      { _e: { id: "hFruit" } },
      { _e: { id: "hNuts" } },
    ],
    ["of a leaf", ({ gts }: GridData) => (gts!.row![1]!.lm = [{ links }]), { _e: { id: "hApple" } }, undefined],
    ["of a metric", ({ gts }: GridData) => (gts!.col![0]!.lm = [{}, { links }]), { mix: 1 }, { mix: 1 }],
  ])("follows the link %s", async (_, change, ofApple, ofNuts) => {
    show((data) => void change(data));
    const perform = vi.spyOn(map, "performAction").mockReturnValue(true);
    await tapTile("Apple");
    expect(perform.mock.lastCall![0]).toMatchObject([{ at: 4, k: "W1", node: ofApple }]);
    expect([frame(), map.previousSelected]).toEqual(["block", undefined]);
    perform.mockClear();
    await tap(...middleOf(labelOf("Nuts")));
    if (ofNuts) expect(perform.mock.lastCall![0]).toMatchObject([{ node: ofNuts }]);
    else expect(perform).not.toHaveBeenCalled();
  });
});
