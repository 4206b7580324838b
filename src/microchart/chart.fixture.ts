/** Test support: a micro chart on the page. */

import type { GridData } from "../models/gridData";
import { middleOf } from "../widgets/show.fixture";
import { VisMicroChart } from "./VisMicroChart";

/** The chart that was shown last. */
export let chart: VisMicroChart;

export function show(data: GridData, more: Record<string, unknown> = {}, Shown = VisMicroChart): VisMicroChart {
  const placeholder = document.body.appendChild(document.createElement("div"));
  const size = { width: "400px", height: "500px", left: 0, top: 0 };
  chart = new Shown({ node: { data }, placeholder, controller: { view: { model: {} } }, ...size, ...more });
  chart.render();
  return chart;
}

export const textsOf = (selector: string): (string | null)[] =>
  [...chart.domNode!.querySelectorAll(selector)].map((node) => node.textContent);

const BODY = '[data-slot="chartTable"] tr';

/** The cells of the rendered rows, each row as a text. */
export const rowTexts = (): string[] =>
  [...chart.domNode!.querySelectorAll(BODY)].map((row) =>
    Array.from(row.children, (cell) => cell.textContent)
      .filter(Boolean)
      .join(" "),
  );
export const headers = (): (string | null)[] => textsOf(".microchart-header-div td");

/** The middle of a cell of the row, docked or not, whose text begins that way; `column` counts from 0. */
export function placeOf(name: string, column = 0): [x: number, y: number] {
  const find = (kind: string) => [...chart.domNode!.querySelectorAll(`tr[rowtype="${kind}"]`)];
  const rows = [...find("0"), ...find("1")];
  const row = rows.find((one) => one.textContent!.trim().startsWith(name));
  return middleOf(row!.children[column]!);
}
