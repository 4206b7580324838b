import { beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import { Obj } from "../../core/Obj";
import { Box } from "../boxes";
import { Label } from "../Label";
import { _CanHandleTwoClicks } from "./_CanHandleTwoClicks";
import { _CanMeasureChildren } from "./_CanMeasureChildren";
import { _CanTruncateInMid } from "./_CanTruncateInMid";
import { _FillsBrowser } from "./_FillsBrowser";
import { _HasUITheme } from "./_HasUITheme";
import { _HasWaitIcon } from "./_HasWaitIcon";
import { _ShowsStatus } from "./_ShowsStatus";

@scriptClass("test.Unit")
class Unit extends mix(Box, _HasWaitIcon, _HasUITheme, _CanMeasureChildren, _FillsBrowser) {}

@scriptClass("test.StatusBox")
class StatusBox extends mix(Box, _ShowsStatus) {
  override markupString = `<div id="{@id}"><div><div><i></i></div><b></b></div></div>`;
  override markupSlots: any = {
    _STATUS: (): any => undefined,
  };
  override postBuildDom() {
    const box = this.domNode!.firstChild as HTMLElement;
    box.style.display = "none";
    this.markupSlots = {
      _STATUS: () => box,
      _STATUS_BAR: () => box.firstChild!.firstChild,
      _STATUS_TXT: () => box.lastChild,
    };
  }
}

@scriptClass("test.TwoClicks")
class TwoClicks extends mix(Label, _CanHandleTwoClicks, _CanTruncateInMid) {}

const show = <T extends { render(): unknown }>(widget: T): T => {
  (widget as any).placeholder = document.body.appendChild(document.createElement("i"));
  widget.render();
  return widget;
};

beforeEach(() => {
  vi.useFakeTimers();
});
test("a veil shows while the server keeps the definition waiting for more than 1200 ms", () => {
  const defn = new Obj();
  const unit = show(new Unit({ defn }));
  const isShown = () => unit.waitIcon?.style.display === "block";
  const { WAITING, IDLE } = EnumReadystate;
  const seen = [WAITING, IDLE, WAITING, IDLE].map((state, index) => {
    defn.set("readyState", state);
    vi.advanceTimersByTime(index ? 1200 : 1199);
    return isShown();
  });
  expect(seen).toEqual([false, false, true, false]);

  defn.set("readyState", WAITING);
  unit.refresh();
  vi.advanceTimersByTime(2000);
  expect(unit.domNode!.childElementCount).toBe(0);
  defn.set("readyState", IDLE);
  defn.set("readyState", WAITING);
  expect(unit.domNode!.childElementCount).toBe(1);
  unit.destroy();
  defn.set("readyState", IDLE);
});

test("the root carries the class of the current theme only", () => {
  const { LIGHT_THEME, DARK_THEME } = _HasUITheme.EnumThemeNames;
  const unit = show(new Unit({ themeClassName: DARK_THEME }));
  const themes = () => [...unit.domNode!.classList].filter((name) => name.startsWith("quib-theme"));
  expect(themes()).toEqual([DARK_THEME]);
  unit.set("themeClassName", LIGHT_THEME);
  expect(themes()).toEqual([LIGHT_THEME]);
  unit.set("themeClassName", "");
  expect(themes()).toEqual([]);
});

test("the status box is placed once and follows the work while it is shown", () => {
  const widget = show(new StatusBox({ scrollboxHeight: 300 }));
  const look = () => {
    const { display, top } = widget._STATUS!.style;
    return [display, top, widget._STATUS_TXT!.textContent, widget._STATUS_BAR!.style.width];
  };
  widget.updateStatus("early", 10);
  expect(look()).toEqual(["none", "", "", ""]);
  widget.showStatus(true, "rows", 50);
  widget.scrollboxHeight = 40;
  widget.updateStatus("more rows", 70);
  expect(look()).toEqual(["block", "250px", "more rows", "70%"]);
  // The new elements show the state again at the next step of the work.
  widget.refresh();
  widget.updateStatus("all rows");
  expect(look()).toEqual(["block", "12px", "all rows", "0%"]);
  widget.showStatus(false);
  expect([widget._STATUS!.style.display, widget.showingStatus]).toEqual(["none", false]);
});

test("a container measures all of its children or one", () => {
  const children = [10, 20, 30].map((size) => new Label({ getHeight: () => size, getWidth: () => size * 2 }));
  const unit = new Unit({ children });
  expect(unit.getHeight()).toBe(0);
  show(unit);
  expect([unit.getHeight(), unit.getWidth(), unit.getWidth(1)]).toEqual([60, 120, 20]);
});

test("a second click counts from 400 to 1500 ms after the first", () => {
  const onTwoClicks = vi.fn();
  const label = show(new TwoClicks({ onTwoClicks, allowHTML: true, text: "<b>x</b><i>y</i>" }));
  const [first, second] = label.domNode!.children as unknown as HTMLElement[];
  for (const [passed, times] of [
    [0, 0],
    [399, 0],
    [451, 1],
    [500, 2],
    [600, 2],
  ] as const) {
    vi.advanceTimersByTime(passed);
    (times ? second : first)!.click();
    expect(onTwoClicks).toHaveBeenCalledTimes(times);
  }
  expect(onTwoClicks.mock.calls[1]![0]).toMatchObject({ firstTarget: first, secondTarget: second });
});

test("a text that is too long gives away its tail, a shorter one in little room", () => {
  const spans = [30, 100, 120, 400].map(
    (width) =>
      `<div class="mid-truncate" style="width:${width}px;overflow:hidden"><p style="width:300px">${"abcdefghij".repeat(3)}</p></div>`,
  );
  const label = show(new TwoClicks({ allowHTML: true, text: spans.join("") }));
  label.widgetResized();
  const tails = [...label.domNode!.children].map((child: any) => child.dataset.tail);
  expect(tails).toEqual(["", "ij", "efghij", ""]);
});

test("the tail begins behind a letter that is seen whole", () => {
  const cssText = "font:16px monospace;width:150px;overflow:hidden;white-space:nowrap";
  const label = show(new TwoClicks({ text: "Quarterly revenue by region 2019", cssClass: "mid-truncate", cssText }));
  label.widgetResized();
  const { dataset, style } = label.domNode!;
  const letter = document.createRange();
  letter.setStart(label.domNode!.firstChild!, 0);
  letter.setEnd(label.domNode!.firstChild!, 1);
  const head = Number.parseFloat(style.getPropertyValue("--head")) / letter.getBoundingClientRect().width;
  expect([dataset.tail, head > 4, Math.abs(head - Math.round(head)) < 0.01]).toEqual(["n 2019", true, true]);
});

test("a widget fills the window and follows it, except to next to nothing", () => {
  const unit = show(new Unit());
  const resize = (w: number, h: number) => unit.monitorWindow({ currentTarget: { innerWidth: w, innerHeight: h } });
  expect([unit.width, unit.height]).toEqual([`${innerWidth}px`, `${innerHeight}px`]);
  resize(300, 500);
  resize(700, 15);
  expect([unit.width, unit.domNode!.style.height]).toEqual(["300px", "500px"]);
  window.dispatchEvent(new Event("resize"));
  expect(unit.width).toBe(`${innerWidth}px`);
  const browserResized = vi.fn(() => true);
  Object.assign(unit, { browserResized });
  resize(300, 500);
  expect(browserResized).toHaveBeenCalledWith({ w: "300px", h: "500px" }, true);
  expect(unit.width).toBe(`${innerWidth}px`);
});
