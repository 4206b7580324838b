import "./touchScreen.fixture";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mix, type Props, scriptClass } from "../../core/classes";
import { Widget } from "../Widget";
import { _HasTouchScroller } from "./_HasTouchScroller";
import { _TouchGestures } from "./_TouchGestures";
import { finger, wait } from "./fingers.fixture";
import { SmoothScroll, type Unit } from "./SmoothScroll";

const COUNT = 20;
const rows = Array.from({ length: COUNT }, (_, n) => `<p style="margin:0;height:50px"><b>${n}</b></p>`).join("");

@scriptClass("test.Column")
class Column extends mix(Widget, _TouchGestures, _HasTouchScroller, SmoothScroll) {
  override markupString =
    `<div style="position:absolute;left:0;top:0;width:200px;height:200px;overflow:hidden">` +
    `<div><header></header>${rows}<footer>end</footer></div></div>`;
  override markupSlots = {
    viewNode(this: Column) {
      return this.domNode!;
    },
  };
  override init(props?: Props) {
    super.init(props);
    this.scrollerConfig.origin = { x: 0, y: 0 };
  }
  override updateScrollerConfig() {
    const scrollEl = this.domNode!.firstElementChild as HTMLElement;
    if (!this.cachedUnits.length) this.cachedUnits = [...scrollEl.querySelectorAll("p")];
    const offset = { y: { start: 0, end: scrollEl.offsetHeight - 200 } };
    return Object.assign(this.scrollerConfig, { scrollEl, vScroll: true, offset });
  }
}

let column: Column;
function show(): Column {
  vi.spyOn(console, "log").mockReturnValue();
  column = new Column();
  document.body.append(document.createElement("i"));
  column.placeholder = document.body.lastElementChild as HTMLElement;
  column.render();
  return column;
}
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  column.destroy();
  // The scrollers share their frames: one that never came would stop those of the next test.
  vi.advanceTimersByTime(100);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** The first and the last unit in the page, and what the finger would find at the view's top and in its middle. */
const seen = () => {
  const inPage = column.cachedUnits.filter((unit) => unit.isConnected);
  const order = [...column._scroller!.scrollEl!.querySelectorAll("p")];
  expect(order).toEqual(inPage);
  const at = (y: number) => document.elementFromPoint(150, y)?.textContent;
  return [inPage[0]?.textContent, inPage.at(-1)?.textContent, at(1), at(100)];
};

test("only the units in view are in the page, and they stay where they belong", () => {
  const { cachedUnits: units, scrollerConfig } = show();
  expect(seen()).toEqual(["0", "4", "0", "2"]);
  const cases: [number, unknown[]][] = [
    [120, ["2", "6", "2", "4"]],
    [810, ["16", "19", "16", "18"]],
    [0, ["0", "4", "0", "2"]],
  ];
  for (const [y, expected] of cases) {
    column._scroller!.scrollTo(0, y);
    expect(seen()).toEqual(expected);
    column.updateScroller();
    expect(scrollerConfig.offset!.y!.end).toBe(
      COUNT * 50 + column.domNode!.querySelector("footer")!.offsetHeight - 200,
    );
  }
  column.viewCutY({ y: -80 });
  expect(seen().slice(0, 2)).toEqual(["0", "2"]);

  column.removeUnits(0, COUNT);
  expect(units.every((unit: Unit) => unit.outside)).toBe(true);
  column.appendUnits(-5, COUNT + 5);
  expect(seen()).toEqual(["0", "19", "0", "2"]);
  expect(column._scroller!.scrollEl!.lastElementChild!.tagName).toBe("FOOTER");
});

test("the units follow a finger", async () => {
  show();
  await finger.press(100, 190);
  await finger.move(100, 150);
  await finger.move(100, 70);
  vi.advanceTimersToNextFrame();
  expect(seen()).toEqual(["2", "6", "2", "4"]);
  await wait(150);
  await finger.lift();
});

test("the cache is filled with what shows at the units' places", () => {
  show();
  const { cachedUnits } = column;
  column.storeUnits();
  // The rest lies outside the page's window or under other elements.
  expect(column.cachedUnits).toEqual(cachedUnits.slice(0, column.cachedUnits.length));
  expect(column.cachedUnits.length).toBe(4);
  expect(column.getUnitFromPoint(5, 75)!.textContent).toBe("1");
  expect(column.getUnitFromPoint(5, 300)).toBe(undefined);
});
