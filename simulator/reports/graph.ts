/** Draws a report's first metric as bars, as the server draws graphs. */
import { pivot, type Shape } from "./pivot";
import { formatNumber, formsOf, formText, type Table } from "./table";

const MOST_BARS = 30;
const COLOR = "4e79a7";
const RECTANGLE = 7;

/** The picture as PNG in Base64, and for each bar the area that hears taps. */
export function drawBars(table: Table, shape: Shape, width: number, height: number) {
  const { rows, columns, metrics, value } = pivot(table, { ...shape, totals: [] });
  const [column] = columns.lines;
  const { attribute, elements } = rows.units.at(-1)!;
  const bars = rows.lines.slice(0, MOST_BARS).map((line) => ({
    name: formText(formsOf(attribute!)[0]!, elements[line.path.at(-1)!]!.row).n,
    value: (column && value(line, column)) ?? 0,
  }));
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  context.fillStyle = `#${COLOR}`;
  const highest = Math.max(...bars.map((bar) => bar.value), 1);
  const step = width / Math.max(bars.length, 1);
  const areas = bars.map((bar, at) => {
    const top = Math.round(height * (1 - bar.value / highest));
    const left = Math.round(at * step) + 1;
    const right = Math.round((at + 1) * step) - 1;
    context.fillRect(left, top, right - left, height - top);
    return {
      Shape: RECTANGLE,
      Coords: [left, top, right, height],
      Point: { X: (left + right) / 2, Y: top },
      Text: `${bar.name}: ${formatNumber(bar.value, metrics[0]!.format)}`,
      SC: COLOR,
      SID: 0,
      GID: at,
    };
  });
  return { picture: canvas.toDataURL("image/png").split(",")[1]!, areas };
}
