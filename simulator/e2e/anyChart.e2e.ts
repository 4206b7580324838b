/**
 * Charts of data that nobody has thought of: what a person reads of a rectangle, a row or a point is what the table says of it,
 * for all years and for the one that is chosen.
 */
import { expect, test } from "vitest";
import type { Choice } from "../reports/choices";
import { formatNumber } from "../reports/language";
import { type Axis, type Line, pivot, TOTAL } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import { formsOf, formText } from "../reports/table";
import { anyChart } from "../samples/anyChart";
import { openingOf } from "../samples/anyGrid";
import { simulator } from "./onePhone";

/** So many of them, from that number on; or else one of each kind, with totals and with headers that span several rows. */
const { CHARTS, FIRST = 1 } = process.env;
const SEEDS = CHARTS ? Array.from({ length: Number(CHARTS) }, (_, at) => Number(FIRST) + at) : [6, 25, 26];
const YEAR = "1980";

const sentence = (texts: readonly string[]): string => texts.join(" ").replace(/\s+/g, " ").trim();

/** All that there is to say of the report's data, in the order in which the charts say it. */
function sentencesOf(report: SampleReport, year?: string): Set<string> {
  const choice = { attribute: "year", include: true, elements: [`h${year};year`] };
  const choices: Record<string, Choice> = year ? { choice } : {};
  const { rows, columns, metrics, value } = pivot(report.table, { ...report.shape, choices });
  const isSeries = report.visName.startsWith("TimeSeries");
  const namesOf = ({ units }: Axis, { path }: Line) =>
    units.map(({ attribute, elements }, at) => {
      if (!attribute) return metrics[path[at]!]!.name;
      const total = path.indexOf(TOTAL);
      if (total >= 0 && total <= at) return total === at ? "Total" : "";
      // Lines and their points have one name each.
      const forms = formsOf(attribute).slice(0, isSeries ? 1 : undefined);
      return sentence(forms.map((form) => formText(form, elements[path[at]!]!.row).n));
    });
  const table = rows.lines.map((line) => ({
    names: namesOf(rows, line),
    group: line.path.slice(0, -1).join(),
    values: columns.lines.map((column) => {
      const found = value(line, column);
      const text = found === undefined ? "" : formatNumber(found, metrics[column.metric!]!.format);
      return { text, names: namesOf(columns, column) };
    }),
  }));
  const said = table.flatMap(({ names, values, group }) => {
    if (isSeries) return values.map((one) => [...one.names, ...names, one.text || "null"]);
    const texts = values.map(({ text }) => text);
    if (report.visName.startsWith("HeatMap")) return [[...names, ...texts]];
    // A key figure stands for a metric, another row for those that differ in its points.
    if (!group)
      return texts.flatMap((text, at) => [
        [metrics[at]!.name, names.at(-1)!, text],
        [metrics[at]!.name, text],
      ]);
    const last = table.findLast((one) => one.group === group)!.values.map(({ text }) => text);
    // The second metric is a line in the charts.
    return [
      [...names, texts[0]!],
      [...names.slice(0, -1), last[0]!, ...last.slice(2)],
    ];
  });
  return new Set(said.map(sentence));
}

/** Runs in the page: all that the chart says of its data. */
function readChart(): string[] {
  const { all } = (window as any).zorvquib;
  const chart: any = Object.values<any>(all).find(({ k, hasRendered }) => k?.startsWith("chart-") && hasRendered);
  const texts = (nodes: Iterable<Element>) => Array.from(nodes, (node) => node.textContent!);
  const said: string[][] = [];
  if (chart.root) {
    chart.dfs(chart.root, (entity: any) => {
      if (entity.entityChildren || !entity.size) return;
      chart.showInfoBox(entity);
      said.push(texts(chart.tooltipBox.querySelectorAll(".heatmap-inline > :last-child")));
      chart.hideInfoBox();
    });
  } else if (chart._leftChart) {
    for (const row of chart.rows) {
      const element: HTMLTableRowElement | undefined = row?.rowRef?.leftRow;
      if (!element) continue;
      said.push(texts(element.cells));
      const names = texts(element.cells).filter((_, at) => chart.colInfos[at].type < 2);
      for (const { colIdx, order } of chart.colInfos) {
        const cell = order === "LineChart" && chart._leftChart.getChart(colIdx, row);
        for (let x = 0; cell && x < cell.canvas.width; x++) {
          const [category, value] = cell.touch({ x, y: cell.canvas.height / 2 })?.items ?? [];
          if (value) said.push([...names, category.v, value.v]);
        }
      }
    }
  } else if (chart._legend) {
    chart.model.series.forEach(({ rv }: { rv: string[] }, line: number) => {
      rv.forEach((_, row) => {
        const [value, place] = chart.describePoint(row, line);
        said.push([value.n, place.v, value.v]);
      });
    });
  }
  return said.map((parts) => parts.join(" ").replace(/\s+/g, " ").trim());
}

/** Runs in the page: waits until nothing is on its way and the page stays as it is. */
async function rest(): Promise<void> {
  const { server } = (window.parent as any).phone;
  for (let calm = 0, before = ""; calm < 6; ) {
    await new Promise(requestAnimationFrame);
    const now = document.body.textContent;
    calm = now === before && !server.waiting.size ? calm + 1 : 0;
    before = now;
  }
}

test("a chart says of each element what the table says of it, whatever the shape of the data", async () => {
  const phone = await simulator.openPhone({ report: "app" }, { viewport: { width: 1000, height: 700 } });
  const { web } = phone;
  await web.waitForFunction("!!window.zorvApp?.rootController?.nextController");
  const faults: Record<string, string[]> = {};
  let count = 0;
  for (const report of SEEDS.map(anyChart)) {
    await web.evaluate(`zorvApp.rootController.jumpTo(${JSON.stringify(openingOf(report))})`);
    await web.waitForFunction(
      `Object.values(zorvquib.all).some(({ k, hasRendered }) => k === "${report.k}" && hasRendered)`,
    );
    const check = async (year?: string) => {
      const known = sentencesOf(report, year);
      await web.evaluate(rest);
      const said = await web.evaluate(readChart);
      count += said.length;
      const wrong = said.filter((one) => !known.has(one));
      // To be seen in the simulator at this address.
      if (wrong.length) faults[`?report=${report.k} ${year ?? ""}`] = wrong.slice(0, 3);
    };
    await check();
    const button = web.locator('[k="choice"]').getByText(YEAR, { exact: true });
    if (await button.count()) {
      const data = `Object.values(zorvquib.all).find(({ k, hasRendered }) => k === "${report.k}" && hasRendered)?.node.data`;
      await web.evaluate(`window.former = ${data}`);
      await button.click();
      await web.waitForFunction(`![window.former, undefined].includes(${data})`);
      await check(YEAR);
    }
    await web.evaluate("zorvApp.goBack()");
  }
  expect(faults).toEqual({});
  expect(count).toBeGreaterThan(10 * SEEDS.length);
  await phone.page.close();
});
