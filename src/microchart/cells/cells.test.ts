import { beforeEach, describe, expect, test } from "vitest";
import { contextOf, sizeCanvas } from "../../charts/canvas";
import type { RowModel } from "../model/rowModels";
import { readProperties, type SavedMicroChart } from "../properties";
import { findFault, formatMinimum, layOutBullet } from "./bulletLayout";
import { scaleBars, VisMicroChartBar } from "./VisMicroChartBar";
import type { VisMicroChartCell } from "./VisMicroChartCell";
import { VisMicroChartLine } from "./VisMicroChartLine";

const SIZE = { width: 100, height: 34 };
let canvas: HTMLCanvasElement;
beforeEach(() => {
  canvas = document.createElement("canvas");
  sizeCanvas(canvas, SIZE.width, SIZE.height, 1);
});

function rowOf(values: (number | string)[], reference?: string): RowModel {
  const texts = values.map(String);
  return {
    ...{ isTotal: false, elms: {} },
    refv: [{ v: "", rv: texts.at(-1) }, ...(reference === undefined ? [] : [{ v: "ref", rv: reference }])],
    model: {
      categories: { items: texts.map((_, n) => `Day ${n}`), tn: "Day" },
      mtrcs: { items: ["Sales", "Goal"] },
      series: [{ v: texts.map((text) => `${text} u`), rv: texts, hi: [0] }],
      mvalues: [],
    },
  };
}

function draw<T extends VisMicroChartCell>(Drawn: new (props: any) => T, row: RowModel, vp: SavedMicroChart = {}): T {
  const props = readProperties(vp);
  const widget = { ...props, deviceDPI: 160, kpiSize: 0 };
  const config = Drawn === (VisMicroChartLine as any) ? props.sparklineProps : props.barProps;
  const chart = new Drawn({ widget, config, canvas: SIZE, theme: 3, textColor: "#000000", context: contextOf(canvas) });
  chart.setRow(row, 0, false);
  chart.drawChart();
  return chart;
}

/** The colour at a point, "" where nothing is drawn. */
function colorAt(x: number, y: number): string {
  const [r, g, b, alpha] = contextOf(canvas).getImageData(x, y, 1, 1).data;
  return alpha! < 100 ? "" : `#${[r, g, b].map((part) => part!.toString(16).padStart(2, "0")).join("")}`;
}

describe("a line", () => {
  test("has a band for its values and a line for the reference", () => {
    draw(VisMicroChartLine, rowOf([10, 20, 15], "30"));
    // The band keeps to the scale of the line; the reference lies above it.
    expect([colorAt(50, 5), colorAt(25, 28)]).toEqual(["#0066ff", "#dedede"]);
    expect(colorAt(50, 8)).toBe("");
  });

  test("tells what is touched, but not where a value is missing", () => {
    const line = draw(VisMicroChartLine, rowOf(["1,5", "", "4,5"], "2,5"));
    expect(line.touch({ x: 97, y: 15 })).toMatchObject({
      index: 2,
      items: [
        { n: "Day", v: "Day 2" },
        { n: "Sales", v: "4,5 u" },
        { n: "Goal", v: "ref" },
      ],
    });
    // A comma is read as the decimal separator, also that of the reference.
    expect([line.band, line.findReference(line.config)]).toEqual([[1.2, 4.8], 2.5]);
    expect([line.touch({ x: 50, y: 15 }), line.touch({ x: 50, y: 2 })]).toEqual([undefined, undefined]);
    expect(draw(VisMicroChartLine, rowOf([5])).touch({ x: 50, y: 15 })).toBeUndefined();
  });
});

describe("bars", () => {
  test.each([
    [3, 5, { zero: 29, unit: 24 / 5 }],
    [-2, 5, { zero: (5 / 7) * 24 + 5, unit: 24 / 7 }],
    [-4, -2, { zero: 5, unit: 6 }],
    [0, 0, { zero: 17, unit: 0 }],
  ])("from %d to %d grow from their zero line", (least, greatest, scale) => {
    expect(scaleBars(least, greatest, 34)).toEqual(scale);
  });

  test("are drawn where the first value is missing too, with what is least and greatest", () => {
    const row = rowOf(["", "0,4", "-0,2"]);
    const bars = draw(VisMicroChartBar, row, { bl: "false" });
    expect([colorAt(16, 15), colorAt(50, 15), colorAt(84, 25)]).toEqual(["", "#66cc00", "#ff0000"]);
    expect(bars.touch({ x: 84, y: 25 })).toMatchObject({ index: 2, color: "#FF0000", items: [{}, { v: "-0,2 u" }] });
    // The legend shrinks until it leaves half of the cell. Where it couldn't be read then, its values are written short.
    const legendOf = (value: number, written = `${value} u`) => {
      const row = rowOf([value, 2]);
      row.model.series[0]!.v[0] = written;
      const { labelSize, labelLen, labels } = draw(VisMicroChartBar, row);
      return [labelSize, labelLen <= SIZE.width / 2, labels[1]];
    };
    expect([27, 1234567, 123456789012].map((value) => legendOf(value))).toEqual([
      [12, true, "Max:27u"],
      [7, true, "Max:1234567u"],
      [9, true, "Max:123Bu"],
    ]);
    // Written in thousands, as a time or as a share it would be another number.
    const texts = ["$123,456,789,012", "123,456,789,012,345", "123,456,789,012.1%", "123456789012:45:30"];
    expect(texts.map((text) => legendOf(123456789012, text)[2])).toEqual([
      "Max:$123B",
      ...texts.slice(1).map((text) => `Max:${text}`),
    ]);
    expect(draw(VisMicroChartBar, rowOf(["", "x"])).touch({ x: 50, y: 15 })).toBeUndefined();
    draw(VisMicroChartBar, rowOf(Array(200).fill(3)), { bl: "false" });
    expect(colorAt(50, 15)).not.toBe("");
  });
});

describe("a bullet", () => {
  const values = { value: 70, maximum: 100, low: 30, medium: 60, target: 80 };
  const layOut = (more: object, isInverted = false, keepsRoom = false) =>
    layOutBullet({ ...values, ...more }, SIZE, isInverted, keepsRoom);

  test("has its bar before the bands", () => {
    expect(layOut({})).toEqual({
      bar: { x: 0, width: 70 },
      medium: { x: 0, width: 60 },
      low: { x: 0, width: 30 },
      target: { x: 80, width: 2 },
      minimum: undefined,
      ...{ top: 5, height: 24 },
    });
    expect(layOut({}, true)).toMatchObject({ bar: { x: 30, width: 70 }, target: { x: 18, width: 2 } });
    expect(layOut({}, false, true)).toMatchObject({ top: 9.5, height: 15 });
    expect(layOut({ value: 0 })).toMatchObject({ height: 15, minimum: undefined });
  });

  test("reaches below its minimum, and towards a maximum below it", () => {
    expect(layOutBullet({ ...values, value: -20 }, { width: 120, height: 34 }, false, true)).toMatchObject({
      bar: { x: 0, width: 20 },
      minimum: { x: 20, width: 2 },
    });
    const below = layOut({ value: -30, maximum: -100, low: -20, medium: -60, target: -50 });
    expect(below).toMatchObject({ bar: { x: 70, width: 30 }, target: { x: 48 }, minimum: { x: 98, width: 2 } });
  });

  test.each([
    [{ low: Number.NaN }, "insufficient"],
    [{ value: 120 }, "outOfRange"],
    [{ maximum: 0 }, "outOfRange"],
    [{ target: Number.NaN }, undefined],
  ])("with %o is %s", (more, fault) => {
    expect(findFault({ ...values, ...more })).toBe(fault);
  });

  test("names its minimum", () => {
    expect([0, 1000, -123456, 1234.56].map(formatMinimum)).toEqual(["0", "$1,000", "$-123,456", "$1,234.56"]);
  });
});
