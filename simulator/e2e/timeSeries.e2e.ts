/*
 * Drives the time series chart with fingers and compares what it shows with numbers read from the
 * widget in the page. Each test opens its own phone; gestures start from the measured middle of an
 * element, from the chart's own scale or from fixed points. The stretch in view is read as a first
 * and a last index, before and after a gesture. Whether a chart is laid out well is decided by one
 * script in the page, whose answer must equal a fixed object.
 */
import { expect, test } from "vitest";
import { timeSeries } from "../samples/timeSeries";
import { type Fingers, useFingers } from "./fingers";
import { measureFrames } from "./frames";
import { openPhone, phone, showReport } from "./onePhone";

let fingers: Fingers;

/**
 * Waits for the widget's first rendering, since the tests measure its elements right away.
 */
async function open(report: string, device: "phone" | "tablet" = "phone"): Promise<void> {
  await openPhone({ report, device }, { hasTouch: true });
  await phone.web.waitForFunction("window.widget?.hasRendered");
  fingers = await useFingers(phone);
}

/**
 * The text is put behind "widget." and run in the page, so it can name a member or a path of
 * members. The type is the caller's word and is not checked.
 */
const read = <T>(expression: string) => phone.web.evaluate(`widget.${expression}`) as Promise<T>;
const shown = () => phone.web.evaluate("[widget.chartStatus.rns, widget.chartStatus.rne]") as Promise<[number, number]>;

/** The middle of an element in the web view. */
const middleOf = (selector: string, n = 0) =>
  phone.web.evaluate(`(() => {
    const { left, top, width, height } = document.querySelectorAll(${JSON.stringify(selector)})[${n}].getBoundingClientRect();
    return [left + width / 2, top + height / 2];
  })()`) as Promise<[number, number]>;

/**
 * The position is measured inside the web view, so unlike a box from the outer page it needs no
 * correction. The number picks among the matches, from 0.
 */
async function tap(selector: string, n?: number): Promise<void> {
  await fingers.tap(...(await middleOf(selector, n)));
}

/** Whether the chart fills the page, and the labels that can be seen are whole and apart. */
const fit = `(() => {
  const boxes = (selector) => [...document.querySelectorAll(selector)].map((node) => node.getBoundingClientRect());
  const [holder] = boxes("[data-slot=xLabelsDivContainer]");
  const [legend] = boxes(".quib-legend-bar");
  const x = boxes("[data-slot=xLabelsDiv] > *").filter(({ left, right }) => right > holder.left && left < holder.right);
  const y = boxes(".zorvquib-chart-ylbl-div > *").reverse();
  const areApart = (list, start, end) => list.every((box, n) => !n || box[start] >= list[n - 1][end]);
  return {
    fills: widget.getWidth() === innerWidth && widget.getHeight() === innerHeight,
    xLabels: x.length > 1 && x.length < 12,
    areWhole: x.every(({ left, right }) => left >= 0 && right <= legend.left + 1),
    yLabels: y.length > 3 && y.every(({ left, top }) => left >= 0 && top >= 0),
    areApart: areApart(x, "left", "right") && areApart(y, "top", "bottom"),
  };
})()`;
/**
 * One entry for each condition, so that a failed comparison names the one that was broken.
 */
const FITS = { fills: true, xLabels: true, areWhole: true, yLabels: true, areApart: true };

test.each(["phone", "tablet"] as const)(
  "every sample fits a %s, upright and on its side, and leaves nothing behind",
  async (device) => {
    const alive = () => phone.web.evaluate("Object.keys(zorvquib.all).length") as Promise<number>;
    await open("timeseries", device);
    // Counted once the first chart stands. After all samples there may be no more than this, so
    // whatever a replaced chart left registered would show.
    const first = await alive();
    const rendered = ["beforeRenderStart", "onRenderComplete"];
    // Filtering keeps repeated calls, so this demands each of the two exactly once, and in this
    // order.
    expect((await phone.calls()).filter((name) => rendered.includes(name))).toEqual(rendered);
    for (const orientation of ["landscape", "portrait"] as const) {
      await phone.evaluate((phone, orientation) => phone.change({ orientation }), orientation);
      // Until the widget has taken the new width, the measurement would judge the old layout.
      await phone.web.waitForFunction("widget.getWidth() === innerWidth");
      expect(await phone.web.evaluate(fit), orientation).toEqual(FITS);
    }
    for (const id of Object.keys(timeSeries)) {
      await showReport(id);
      expect(await phone.web.evaluate(fit), id).toEqual(FITS);
    }
    expect(await alive()).toBeLessThanOrEqual(first);
  },
);

test("a fling goes on, and the slider with it; the window is kept for the next rendering", async () => {
  await open("timeseries");
  const [start] = await shown();
  const edge = await read<number>("SLXP");
  // The finger goes 120 pixels to the right, which brings earlier points into view.
  await fingers.swipe([100, 250], [220, 250]);
  // The stretch changes as long as the chart glides, so it is read only after that.
  await expect.poll(() => read("_scroller.decelerating")).toBe(false);
  const window = await shown();
  expect(window[0]).toBeLessThan(start - 5);
  // A fling moves both ends alike: the stretch remains 12 long.
  expect(window[1] - window[0]).toBe(12);
  expect(await read<number>("SLXP")).toBeLessThan(edge - 10);
  await phone.evaluate((phone) => phone.render());
  expect(await shown()).toEqual(window);
});

test("the slider, the intervals and the legend change what is seen", async () => {
  await open("timeseries");
  const [left, y] = await middleOf("[clk=L]");
  const [right] = await middleOf("[clk=R]");
  // Gripped halfway between its two handles, the slider moves as a whole: the start changes and
  // the length stays 12.
  await fingers.swipe([(left + right) / 2, y], [(left + right) / 2 - 150, y]);
  const [start, end] = await shown();
  expect([start < 60, end - start]).toEqual([true, 12]);
  // The right handle was just taken 150 pixels to the left, so 148 lands on it, two pixels off its
  // middle. Dragging it back moves only the end, to 122, and the start stays.
  await fingers.swipe([right - 148, y], [right, y]);
  await expect.poll(shown).toEqual([start, 122]);
  await tap(".timeseries-intervals", 1);
  // The second interval keeps the end and sets the start 60 before it: 122 - 60 = 62.
  await expect.poll(shown).toEqual([62, 122]);
  const width = await read("chartWidth");
  await tap(".zorvquib-timeseries-legend-switcher");
  // The open legend takes its room from the chart.
  expect(await read("chartWidth")).toBeLessThan(width as number);
  await tap(".timeseries-legendAttr", 2);
  expect(await read("chartStatus.legendSelectedIndex")).toBe(2);
  // All of it is there again after the phone was turned.
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  await phone.web.waitForFunction("widget.getWidth() === innerWidth");
  expect(await shown()).toEqual([62, 122]);
  expect(await read("chartStatus")).toMatchObject({ isLegendBarOpen: true, legendSelectedIndex: 2 });
});

test("a tap selects a point in the document, and the next one takes the selection back", async () => {
  await open("stocks");
  // The point five steps from the left edge of the view, on the third line, as lines count from 0.
  // It is worked out from the widget's scale and margin because the test needs the exact place
  // again below.
  const point = (await phone.web.evaluate(
    "[5 * widget.RTX + widget.margin.l, widget.getSeriesY(2, widget.model.rns + 5)]",
  )) as [number, number];
  await fingers.tap(...point);
  // The first selection must have arrived before the second tap, so that each tap is seen to send
  // one.
  await expect.poll(async () => (await phone.calls("applyDocSelection")).length).toBe(1);
  await fingers.tap(...point);
  await expect.poll(async () => (await phone.calls("applyDocSelection")).length).toBe(2);
  const [first, second] = await phone.calls("applyDocSelection");
  // The first tap selects the company, and the second sends (All) in its place.
  expect([first![0], first![4], second![4]]).toEqual(["C1", "hGoogle;company", "OA:(All)"]);
  // The selection comes with a square of 18 pixels around the point: for a point at 100 it begins
  // at 91, and 91 + 9 is 100 again. Fractions are rounded away on both sides.
  const { x, y, w, h } = JSON.parse(first![5]!);
  expect([x + 9, y + 9, w, h].map(Math.round)).toEqual([...point, 18, 18].map(Math.round));
});

test("a message takes the chart's place until there are data again", async () => {
  await open("stocks");
  const message = phone.web.locator(".zorvquib-message:visible");
  // The first model brings its own message, whose tags must appear as plain characters. The second
  // has none, so the widget's own text is expected.
  for (const [model, text] of [
    [{ eg: "No <b>data</b> returned", colHeaders: [] }, "No <b>data</b> returned"],
    [{ colHeaders: [] }, "requires at least one attribute on the row axis"],
  ] as const) {
    await showReport("stocks", model);
    expect(await message.textContent()).toContain(text);
    // Real data follow each message, and the full check of the layout shows that the chart has its
    // place back.
    await showReport("stocks");
    expect(await phone.web.evaluate(fit)).toEqual(FITS);
  }
});

/** Five lines of 10,000 days. */
function showLongLines(): void {
  // Runs in the page, so it takes everything from the widget there. The headers are kept and only
  // the values and days are replaced.
  const { widget } = window as any;
  const days = Array.from({ length: 10_000 }, (_, n) => String(20_000 + n));
  const series = widget.model.series.map(({ hi }: any, line: number) => {
    // Lines lie 40 apart, each a wave of 30 up and down with a jitter of 0 to 12 that is the same
    // in each run. On the first line, day 0 gives 200 and day 1 about 200 + 0.6 + 2 = 202.6.
    const rv = days.map((_, n) => String(200 + 40 * line + 30 * Math.sin(n / 50 + line) + ((n * 7919) % 13)));
    return { hi, rv, v: rv };
  });
  const { colHeaders, rowHeaders } = widget.baseModel;
  widget.set("gridData", { colHeaders, rowHeaders, series, categories: { items: days, tp: "8" }, vp: {}, ri: [] });
  widget.refresh();
  // Begins well inside the 10,000 days, which leaves the slider room on both sides.
  widget.updateRnsRne(4000, 5000);
  widget.refreshChart(true);
}

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env.SPEED)("a phone six times slower follows the slider over 10,000 points", async () => {
  await open("stocks");
  await phone.web.evaluate(showLongLines);
  const [left, y] = await middleOf("[clk=L]");
  const x = left + 20;
  // Goes there and back by the same way, so the slider is followed in both directions.
  const { count, smooth } = await measureFrames(phone.page, async () => {
    await fingers.swipe([x, y], [x + 150, y], 150);
    await fingers.swipe([x + 150, y], [x, y], 150);
  });
  // A share of smooth frames says little if there were only a few, so a minimum is asked for
  // first.
  expect(count).toBeGreaterThan(60);
  expect(smooth).toBeGreaterThan(0.95);
});
