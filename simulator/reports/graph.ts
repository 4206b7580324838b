/** Draws a report's first metric as bars, as the server draws graphs: as a picture, and as a list of instructions. */
import type { DisplayList, Instruction } from "../../src/documents/graphs/display/displayList";
import { pivot, type Shape } from "./pivot";
import { formatNumber, formsOf, formText, type Table } from "./table";

const MOST_BARS = 30;
const COLOR = "4e79a7";
const BAR_COLOR = { R: 0x4e, G: 0x79, B: 0xa7 };
const RECTANGLE = 7;
const LINEAR = 14;

interface Bar {
  name: string;
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Bars that get lighter to the top, their names where they fit, and a line to stand on. */
function listInstructions(bars: Bar[], width: number, height: number): DisplayList {
  const gradient = {
    GradientType: LINEAR,
    style: 1,
    Angle: 90,
    StartGraphColor: { R: 0x7f, G: 0xa6, B: 0xd0 },
    EndGraphColor: BAR_COLOR,
    EndAlpha: 255,
    IntermediateColors: [],
  };
  const drawBar = ({ name, left: X, top: Y, width: Width, height: Height }: Bar): Instruction[] => [
    { Ins: 101 },
    { Ins: 121, X, Y, W: Width, H: Height },
    { Ins: 503, Format: 0, DarkerFactor: 1, BoundingRect: { X, Y, Width, Height } },
    ...(Width > 7 * name.length ? [{ Ins: 701, Format: 1, Text: name, StartPoint: { X: X + 4, Y: height - 6 } }] : []),
  ];
  const ground = [
    { Ins: 101 },
    { Ins: 111, X: 0, Y: height - 0.5 },
    { Ins: 112, X: width, Y: height - 0.5 },
    { Ins: 302, LineWidth: 1 },
    { Ins: 601, Format: 2 },
  ];
  return {
    GH: height,
    GW: width,
    UnitList: [{ IsAnimated: 0, InstructionList: [...bars.flatMap(drawBar), ...ground] }],
    FormatList: [
      { Alpha: 255, Gradient: gradient },
      { Alpha: 255, Color: { R: 255, G: 255, B: 255 }, Size: 11, Name: "sans-serif", Style: 1 },
      { Alpha: 255, Color: { R: 90, G: 90, B: 90 } },
    ],
  };
}

/** The picture as PNG in Base64 or the drawing instructions, and for each bar the area that hears taps. */
export function drawBars(table: Table, shape: Shape, width: number, height: number) {
  const { rows, columns, metrics, value } = pivot(table, { ...shape, totals: [] });
  const [column] = columns.lines;
  const { attribute, elements } = rows.units.at(-1)!;
  const values = rows.lines.slice(0, MOST_BARS).map((line) => ({
    name: formText(formsOf(attribute!)[0]!, elements[line.path.at(-1)!]!.row).n,
    value: (column && value(line, column)) ?? 0,
  }));
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  context.fillStyle = `#${COLOR}`;
  const highest = Math.max(...values.map((bar) => bar.value), 1);
  const step = width / Math.max(values.length, 1);
  const bars = values.map((bar, at): Bar => {
    const top = Math.round(height * (1 - bar.value / highest));
    const left = Math.round(at * step) + 1;
    const right = Math.round((at + 1) * step) - 1;
    return { name: bar.name, left, top, width: right - left, height: height - top };
  });
  const areas = bars.map(({ name, ...bar }, at) => {
    context.fillRect(bar.left, bar.top, bar.width, bar.height);
    return {
      Shape: RECTANGLE,
      Coords: [bar.left, bar.top, bar.left + bar.width, height],
      Point: { X: bar.left + bar.width / 2, Y: bar.top },
      Text: `${name}: ${formatNumber(values[at]!.value, metrics[0]!.format)}`,
      SC: COLOR,
      SID: 0,
      GID: at,
    };
  });
  const picture = canvas.toDataURL("image/png").split(",")[1]!;
  return { picture, areas, instructions: { ...listInstructions(bars, width, height), Areas: areas } };
}
