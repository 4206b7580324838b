import "../../css/android/all.css";
import "tabulator-tables/dist/css/tabulator.min.css";
import { TabulatorFull } from "tabulator-tables";
import { bench, describe } from "vitest";
import { contextOf, sizeCanvas } from "../charts/canvas";
import { microData } from "./gridData.fixture";
import { VisMicroChart } from "./VisMicroChart";

const POINTS = 12;
const ROW = 36;
const SIZE = { width: 400, height: 600 };
const CHART = { width: 100, height: ROW - 2 };

interface Row {
  id: number;
  name: string;
  values: number[];
  last: string;
}

const valueAt = (row: number, point: number) => (row * 7 + point * 13) % 50;

/** A line with a dot at each end, as the micro chart has them. */
function drawLine(cell: { getValue(): number[] }): HTMLElement {
  const canvas = document.createElement("canvas");
  sizeCanvas(canvas, CHART.width, CHART.height);
  const context = contextOf(canvas);
  const values = cell.getValue();
  const [min, max] = [Math.min(...values), Math.max(...values)];
  const place = (n: number) =>
    [2 + (n * (CHART.width - 4)) / (values.length - 1), 30 - ((values[n]! - min) / (max - min || 1)) * 25] as const;
  context.strokeStyle = context.fillStyle = "#50B5D8";
  context.beginPath();
  for (let n = 0; n < values.length; n++) context.lineTo(...place(n));
  context.stroke();
  for (const n of [0, values.length - 1]) {
    context.beginPath();
    context.arc(...place(n), 2, 0, 2 * Math.PI);
    context.fill();
  }
  return canvas;
}

function newPlace(): HTMLElement {
  const place = document.body.appendChild(document.createElement("div"));
  Object.assign(place.style, { width: `${SIZE.width}px`, height: `${SIZE.height}px` });
  return place;
}

function newTabulator(data: Row[]): Promise<TabulatorFull> {
  const table = new TabulatorFull(newPlace(), {
    ...{ data, height: SIZE.height, rowHeight: ROW, layout: "fitColumns" },
    columns: [
      { title: "Name", field: "name" },
      { title: "Line", field: "values", formatter: drawLine, headerSort: false },
      { title: "Last", field: "last", hozAlign: "right" },
    ],
  });
  return new Promise((resolve) => table.on("tableBuilt", () => resolve(table)));
}

function newMicroChart(data: ReturnType<typeof microData>): VisMicroChart {
  const chart = new VisMicroChart({ node: { data }, placeholder: newPlace(), ...SIZE, left: 0, top: 0 });
  chart.render();
  return chart;
}

/** What has changed is laid out, as it is before the page shows it. */
const layOut = () => document.body.offsetHeight;

describe.each([2000, 20_000])("%i rows", (count) => {
  const data = microData({ counts: [count, POINTS], metrics: 1, valueAt: ([row, point]) => valueAt(row!, point!) });
  const rows = Array.from({ length: count }, (_, id): Row => {
    const values = Array.from({ length: POINTS }, (_, point) => valueAt(id, point));
    return { id, name: `Row ${id}`, values, last: `${values.at(-1)} u` };
  });
  const options = { time: 1500 };

  describe("first frame", () => {
    bench(
      "micro chart",
      () => {
        const chart = newMicroChart(data);
        layOut();
        chart.destroy();
      },
      options,
    );
    bench(
      "tabulator-tables",
      async () => {
        const table = await newTabulator(rows);
        layOut();
        table.destroy();
      },
      options,
    );
  });

  describe("scroll step of 300 pixels", () => {
    let chart: VisMicroChart;
    let table: TabulatorFull;
    let y = 0;
    const next = (end: number) => {
      y = y + 300 > end ? 0 : y + 300;
      return y;
    };
    bench(
      "micro chart",
      () => {
        // The list goes on where the rendered rows end.
        chart.scrollRowsTo(chart.lastScrollPosition.y + 300);
        chart.onScrollDone(chart.lastScrollPosition);
        if (chart.endCnt === chart.rows.length) chart.moveWindow(0, 0, false);
        layOut();
      },
      {
        ...options,
        setup: () => {
          chart = newMicroChart(data);
        },
        teardown: () => chart.destroy(),
      },
    );
    bench(
      "tabulator-tables",
      () => {
        const holder = table.element.querySelector(".tabulator-tableholder")!;
        holder.scrollTop = next(count * ROW - SIZE.height);
        holder.dispatchEvent(new Event("scroll"));
        layOut();
      },
      {
        ...options,
        setup: async () => {
          table = await newTabulator(rows);
        },
        teardown: () => table.destroy(),
      },
    );
  });
});
