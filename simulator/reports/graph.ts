/** Draws a report's first metric as bars, as the server draws graphs: as a picture, and as a list of instructions. */
import type { DisplayList, Instruction } from "../../src/documents/graphs/display/displayList";
import { formatNumber } from "./language";
import { pivot, type Shape } from "./pivot";
import { formsOf, formText, type Table } from "./table";

/** The server writes the numbers of documents' graphs as texts. */
export const withTexts = <T>(graph: T): T =>
  JSON.parse(JSON.stringify(graph, (_, value) => (typeof value === "number" ? String(value) : value)));

/** Plain pixels that a bar needs for its name. */
const LEAST_HEIGHT = 16;
const FONT = { Size: 11, Name: "sans-serif" };
const COLOR = "9cc3e4";
const BAR_COLOR = { R: 0x9c, G: 0xc3, B: 0xe4 };
const TEXT_COLOR = { R: 0x25, G: 0x30, B: 0x3b };
const RECTANGLE = 7;
/** The kind of an area that can be chosen. */
const BAR = 286;
const LINEAR = 14;

interface Bar {
  name: string;
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Where the bar's name begins, on its base line. */
const placeOfName = ({ left, top, height }: Bar, scale: number) => ({
  X: left + 6 * scale,
  Y: Math.round(top + height / 2 + FONT.Size * scale * 0.36),
});

/** Bars that get lighter to the right, their names over them, and a line to stand on. */
function listInstructions(bars: Bar[], width: number, height: number, scale: number): DisplayList {
  const gradient = {
    GradientType: LINEAR,
    style: 1,
    Angle: 0,
    StartGraphColor: BAR_COLOR,
    EndGraphColor: { R: 0xc4, G: 0xdc, B: 0xf0 },
    EndAlpha: 255,
    IntermediateColors: [],
  };
  const drawBar = (bar: Bar): Instruction[] => {
    const { name, left: X, top: Y, width: Width, height: Height } = bar;
    return [
      { Ins: 101 },
      { Ins: 121, X, Y, W: Width, H: Height },
      { Ins: 503, Format: 0, DarkerFactor: 1, BoundingRect: { X, Y, Width, Height } },
      { Ins: 701, Format: 1, Text: name, StartPoint: placeOfName(bar, scale) },
    ];
  };
  const ground = [
    { Ins: 101 },
    { Ins: 111, X: 0.5, Y: 0 },
    { Ins: 112, X: 0.5, Y: height },
    { Ins: 302, LineWidth: scale },
    { Ins: 601, Format: 2 },
  ];
  return {
    GH: height,
    GW: width,
    UnitList: [{ IsAnimated: 0, InstructionList: [...bars.flatMap(drawBar), ...ground] }],
    FormatList: [
      { Alpha: 255, Gradient: gradient },
      { Alpha: 255, Color: TEXT_COLOR, ...FONT, Size: FONT.Size * scale },
      { Alpha: 255, Color: { R: 90, G: 90, B: 90 } },
    ],
  };
}

/**
 * The picture as PNG in Base64 or the drawing instructions, and for each bar the area that hears taps. The largest values
 * come first; those without room for their names are left out. `scale` tells how many of the pixels lie in a plain one.
 */
export function drawBars(table: Table, shape: Shape, width: number, height: number, scale = 1) {
  const { rows, columns, metrics, value } = pivot(table, { ...shape, totals: [] });
  const [column] = columns.lines;
  const { attribute, elements } = rows.units.at(-1)!;
  const values = rows.lines
    .map((line) => {
      const { id, row } = elements[line.path.at(-1)!]!;
      return { id, name: formText(formsOf(attribute!)[0]!, row).n, value: (column && value(line, column)) ?? 0 };
    })
    .sort((one, other) => other.value - one.value)
    .slice(0, Math.max(Math.floor(height / (LEAST_HEIGHT * scale)), 1));
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  context.font = `${FONT.Size * scale}px ${FONT.Name}`;
  const highest = Math.max(...values.map((bar) => bar.value), 1);
  const step = height / Math.max(values.length, 1);
  const bars = values.map((bar, at): Bar => {
    const top = Math.round(at * step) + 1;
    const bottom = Math.round((at + 1) * step) - 1;
    return {
      name: bar.name,
      left: 0,
      top,
      width: Math.max(Math.round((width * bar.value) / highest), 1),
      height: bottom - top,
    };
  });
  const areas = bars.map((bar, at) => {
    const { name, left, top } = bar;
    const { X, Y } = placeOfName(bar, scale);
    context.fillStyle = `#${COLOR}`;
    context.fillRect(left, top, bar.width, bar.height);
    context.fillStyle = "#25303b";
    context.fillText(name, X, Y);
    return {
      Shape: RECTANGLE,
      Coords: [left, top, left + bar.width, top + bar.height],
      Point: { X: left + bar.width / 2, Y: top },
      Text: `${name}: ${formatNumber(values[at]!.value, metrics[0]!.format)}`,
      SC: COLOR,
      SID: 0,
      GID: at,
      OID: BAR,
      /** The element that the bar stands for. */
      id: values[at]!.id,
    };
  });
  const { selected = [] } = shape.actions?.[attribute!.id] ?? {};
  const Selected = areas.flatMap(({ SID, GID, id }) => (selected.includes(id) ? [SID, GID] : []));
  const picture = canvas.toDataURL("image/png").split(",")[1]!;
  const instructions = { ...listInstructions(bars, width, height, scale), Areas: areas, Selected };
  return { picture, areas, instructions };
}

export type Area = ReturnType<typeof drawBars>["areas"][number];
/** Message id and node key → the areas of the graph's last picture. A report has no key. */
const drawnAreas = new Map<string, Area[]>();
export const keepAreas = (message: string, key: string, areas: Area[]): void =>
  void drawnAreas.set(`${message} ${key}`, areas);

/** What is at that point of the graph's last picture. */
export const areasAt = (message: string, key: string, x: number, y: number): Area[] =>
  (drawnAreas.get(`${message} ${key}`) ?? []).filter(({ Coords: [left, top, right, bottom] }) => {
    return left! <= x && x <= right! && top! <= y && y <= bottom!;
  });
