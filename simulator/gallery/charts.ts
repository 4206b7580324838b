/** Canvas charts by themselves, as other widgets build on them. */
import { plainSize, type Section } from "./section";

const line = (n: number, values: (number | string)[]) => ({
  v: values.map(String),
  rv: values.map(String),
  hi: [n],
});

function chart(lines: (number | string)[][], more: object) {
  return {
    scriptClass: "zorvquib.VisChartLine",
    ...{ width: plainSize(300), height: plainSize(200), left: 0, top: 0, margin: { t: 10, r: 2, b: 30, l: 2 } },
    formatProp: { backgroundClr: [0, 0, 0], backgroundAlpha: 1, textClr: [255, 255, 255] },
    model: {
      categories: { items: lines[0]!.map((_, n) => `Q${(n % 4) + 1}`) },
      colHeaders: [{ items: [{ n: "North" }, { n: "South" }, { n: "East" }] }],
      series: lines.map((values, n) => line(n, values)),
    },
    ...more,
  };
}

const sales = [120, 180, 90, 240, 260, 210, 300, 340];

export const charts: Section[] = [
  {
    title: "Charts",
    width: 320,
    samples: {
      "A line that grows, with its area": chart([sales], { isFillLinesArea: true }),
      "Several lines; hold the mouse on them": chart(
        [sales, [80, 95, 130, 120, 150, 190, 170, 200], [40, 60, 30, "", 90, 80, 110, 95]],
        {},
      ),
      "A small one, as in a table": chart([sales], {
        node: { data: undefined },
        width: plainSize(120),
        height: plainSize(40),
        isDrawAxis: false,
        isDrawStartEndPoints: 3,
        margin: { t: 4, r: 6, b: 0, l: 6 },
      }),
    },
  },
];
