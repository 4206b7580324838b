import { seeded } from "../core/random.fixture";
import "../../css/android/all.css";
import uPlot from "uplot";
import { bench, describe } from "vitest";
import { VisTimeSeries } from "./VisTimeSeries";
import type { TimeSeriesModel } from "./VisTimeSeriesBase";

const COLORS = ["#16b0ff", "#ff3729", "#04ba22", "#ff960e", "#ae79de"];
const SIZE = { width: 400, height: 600 };
/** Milliseconds: the first rounds of each length are slower than the others. */
const options = { time: 2000, warmupTime: 500 };

/** Five lines that wander, as the server sends them. */
function rowsOf(points: number): TimeSeriesModel {
  const random = seeded(1);
  const days = Array.from({ length: points }, (_, n) => String(n + 1));
  const series = COLORS.map((_, line) => {
    let value = 100 * line;
    const rv = days.map(() => (value += random() - 0.5).toFixed(2));
    return { rv, v: rv, hi: [line, 0] };
  });
  return {
    ...{ mvalues: [], series, categories: { items: days, tp: "8" } },
    colHeaders: [{ es: COLORS }, { items: [{ n: "Price", cs: 1, ds: "." }] }],
    rowHeaders: [{ id: "day", n: "Day", l: 1, es: days }],
    ri: [],
  };
}

/** What a canvas was told to draw is only painted when someone looks at it. */
const paint = (canvas: HTMLCanvasElement) => canvas.getContext("2d")!.getImageData(0, 0, 1, 1);

function drawWidget(rows: TimeSeriesModel): VisTimeSeries {
  // Each widget gets new rows, as from the server: nothing is known of them.
  const data = { ...rows, series: rows.series.map((line) => ({ ...line, rv: line.rv.slice() })) };
  const placeholder = document.body.appendChild(document.createElement("div"));
  const chart = new VisTimeSeries({ node: { data }, placeholder, width: "400px", height: "600px", left: 0, top: 0 });
  chart.render();
  for (const canvas of chart.domNode!.querySelectorAll("canvas")) paint(canvas);
  return chart;
}

async function drawPeer({ categories, series }: TimeSeriesModel): Promise<uPlot> {
  const lines = series.map(({ rv }) => rv.slice().map(Number));
  const holder = document.body.appendChild(document.createElement("div"));
  const chart = new uPlot(
    {
      ...SIZE,
      scales: { x: { time: false } },
      series: [{}, ...COLORS.map((stroke) => ({ stroke, width: 1, points: { show: false } }))],
    },
    [categories.items.map(Number), ...lines],
    holder,
  );
  await Promise.resolve();
  paint(chart.ctx.canvas);
  return chart;
}

describe.each([1000, 10_000, 100_000])("5 lines of %i points", (points) => {
  const rows = rowsOf(points);

  describe("from the rows to the first picture", () => {
    bench("time series", () => drawWidget(rows).destroy(), options);
    bench(
      "uplot",
      async () => {
        const chart = await drawPeer(rows);
        chart.root.parentElement!.remove();
        chart.destroy();
      },
      options,
    );
  });

  describe("another part of the data", () => {
    const windows = [0.2, 0.3].map(
      (start) => [Math.round(start * points), Math.round((start + 0.5) * points)] as const,
    );
    let round = 0;
    let widget: VisTimeSeries;
    let peer: uPlot;
    bench(
      "time series",
      () => {
        widget.updateRnsRne(...windows[round++ % 2]!);
        widget.reDrawSlaveChartImpl();
        for (const canvas of widget.domNode!.querySelectorAll("canvas")) paint(canvas);
      },
      { ...options, setup: () => void (widget = drawWidget(rows)), teardown: () => widget.destroy() },
    );
    bench(
      "uplot",
      async () => {
        const [min, max] = windows[round++ % 2]!;
        peer.setScale("x", { min, max });
        await Promise.resolve();
        paint(peer.ctx.canvas);
      },
      {
        ...options,
        async setup() {
          peer = await drawPeer(rows);
        },
        teardown: () => peer.destroy(),
      },
    );
  });
});
