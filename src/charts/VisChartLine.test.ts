/*
 * Draws real line charts into the page and checks them by their pixels, label texts and tooltip
 * boxes. Most checks start from a chart rendered by one helper out of short lists of numbers, then
 * move timers or call the touch handlers by hand. Positions are computed from the chart's own
 * scale and margins, because drawing replaces the left margin.
 */
import "../../css/android/all.css";
import { expect, test, vi } from "vitest";
import type { ChartModel } from "./chart";
import { VisChartLine } from "./VisChartLine";

/**
 * A value of "" gives an empty raw value, which the chart takes for a missing point.
 */
const line = (...values: (number | string)[]) => ({ v: values.map((v) => `$${v}`), rv: values.map(String), hi: [0] });

/**
 * The categories follow the first series: three values give Q0, Q1 and Q2. What `more` holds is
 * spread last, so it can replace even the model, also with undefined.
 */
function make(series: ReturnType<typeof line>[], more: object = {}): VisChartLine {
  const model: Partial<ChartModel> = {
    categories: { items: series[0]?.rv.map((_, n) => `Q${n}`) ?? [] },
    colHeaders: [{ items: [{ n: "Sales <net>" }] }],
    series,
  };
  const placeholder = document.body.appendChild(document.createElement("div"));
  const chart = new VisChartLine({ model, placeholder, width: "302px", height: "200px", left: 0, top: 0, ...more });
  chart.render();
  return chart;
}

const labels = ({ domNode }: VisChartLine) =>
  [...domNode!.querySelectorAll(".zorvquib-Chart-lbl")].map(({ textContent }) => textContent);
/** Whether anything was drawn around the point. */
const inkAt = (canvas: HTMLCanvasElement, x: number, y: number) =>
  canvas
    .getContext("2d")!
    .getImageData(x - 1, y - 1, 3, 3)
    .data.some((part, n) => n % 4 === 3 && part > 60);

test("a line alone grows out of the middle, and from then on out of the line before", () => {
  // Has to come before the chart is made, since rendering already starts the growth.
  vi.useFakeTimers();
  const chart = make([line(0, "", 100, 0)]);
  const xOf = (position: number) => Math.round(position * chart.RTX + chart.margin.l);
  const middle = chart.utils.getYValue(chart, 50);
  expect(inkAt(chart.animationCanvas, xOf(3) - 30, middle)).toBe(true);
  expect(labels(chart)).toEqual([]);
  vi.advanceTimersByTime(240);
  // The line runs on over the missing value.
  const [before, peak] = [chart.utils.getYValue(chart, 50), chart.utils.getYValue(chart, 100)];
  // Position 1 has no value, so the line goes straight from 0 at position 0 to 100 at position 2
  // and passes 50 there. The peak is probed 2 pixels lower, inside the bend.
  expect([inkAt(chart.animationCanvas, xOf(1), before), inkAt(chart.animationCanvas, xOf(2), peak + 2)]).toEqual([
    true,
    true,
  ]);
  expect(labels(chart)).toEqual(["0", "20", "40", "60", "80", "100", "Q1", "Q2"]);
  chart.refreshChart();
  vi.advanceTimersByTime(240);
  // Six values and two categories again: without the removal of the old labels there would be 16.
  expect(labels(chart).length).toBe(8);
});

test("a touch finds the position, and tells of all lines or of the nearest", () => {
  const chart = make([line(1, 5, 1), line(3, 3, "")], { margin: { t: 10, r: 2, b: 30, l: 2 } });
  const { margin, tooltip } = chart;
  const middle = (margin.l + 300) / 2;
  chart._onmousedown({ e: { pageX: middle + 10, pageY: 60 } } as any);
  expect([...tooltip.children].map(({ textContent }) => textContent)).toEqual([
    "Q1",
    "Sales <net>: $5",
    "Sales <net>: $3",
  ]);
  const box = tooltip.getBoundingClientRect();
  // The box is centred on the touch, 10 pixels right of the position, while the highlight stays on
  // the position itself.
  expect(Math.abs(box.left + box.width / 2 - middle - 10)).toBeLessThan(1);
  expect(inkAt(chart.highlightCanvas, Math.round(middle), 100)).toBe(true);
  chart.showHighlightLine = false;
  chart._onmousemove({ e: { pageX: 290, pageY: 160 } } as any);
  expect(tooltip.textContent).toBe("Q2Sales <net>: $1");
  expect(tooltip.getBoundingClientRect().right).toBeLessThanOrEqual(300);
  // Beyond the plot nothing changes.
  chart._onmousemove({ e: { pageX: 290, pageY: 190 } } as any);
  // The plot ends at 200 - 30 = 170, so a touch at 190 leaves the tooltip as it was.
  expect(tooltip.style.display).toBe("block");
  chart._onmouseup({} as any);
  expect([tooltip.style.display, inkAt(chart.highlightCanvas, Math.round(middle), 100)]).toEqual(["none", false]);
  // Eleven positions make ten steps over the 298 pixels between the margins, about 29.8 each: 152
  // is some five steps in. This overwrites the chart's margin and model, so it comes last.
  expect(
    [2, 152, 300, 316].map((x) =>
      Object.assign(chart, { margin: { l: 2, r: 2 }, windowSize: 11, model: {} }).getTouchValue(x),
    ),
  ).toEqual([0, 5, 10, undefined]);
});

test("a message takes the place of what can't be drawn", () => {
  expect(make([line(1, 2)], { model: undefined }).domNode!.textContent).toContain("No model provided");
  const chart = make([], { model: { err: "<b>No data</b>" } });
  expect(chart.domNode!.textContent).toBe("<b>No data</b>");
  chart._onmousedown({ e: { pageX: 50, pageY: 60 } } as any);
  chart._onmouseup({} as any);
  expect(labels(make([line(1)]))).toEqual([]);
});

test("charts keep to their own margins, and the properties make a small one", () => {
  const [wide, small] = [
    make([line(1e6, 2e6)]),
    make([line(0, 1)], {
      node: { data: { series: [line(0, 1)], colHeaders: [], vp: { mc: "1", thc: "ffffff" } } },
      width: "60px",
      height: "30px",
    }),
  ];
  expect(wide.margin.l).toBeGreaterThan(10);
  expect(small).toMatchObject({ margin: { t: 0, r: 5, b: 0, l: 5 }, themeColor: "#ffffff", isDrawAxis: false });
  // Drawing writes into `margin.l`, so a margin object shared through the prototype would carry
  // one chart's label width to the others.
  expect(VisChartLine.prototype.margin).toEqual({ t: 50, r: 2, b: 30, l: 2 });
});
