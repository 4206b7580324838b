/** A small document for tests: two layouts, the first with a grid, a grid-graph, panels and an information window. */
import { registry } from "../../core/registry";
import { type DataNode, type DocumentAnswer, type DocumentDefinition, EnumRWUnitType } from "../document";

const { SUBSECTION, DETAILS, PANELSTACK, PANEL, TEXTFIELD, SELECTOR, GRID, GRIDGRAPH } = EnumRWUnitType;

export const joined = (...keys: string[]) => keys.join("\u001E");

export const sampleDefinition = (): DocumentDefinition => ({
  layouts: [
    {
      k: "L1",
      loaded: true,
      cgbMap: { G: "grid" },
      units: {
        rows: { t: DETAILS },
        row: { t: SUBSECTION, ck: { grid: 1 } },
        grid: { t: GRID, n: "Sales" },
        both: { t: String(GRIDGRAPH), fmts: { gd: { width: "1px" }, gp: { width: "2px" } }, txi: { a: 1 } },
        stack: { t: PANELSTACK, od: true },
        p1: { t: PANEL, l: true },
        p2: { t: PANEL },
        inner: { t: GRID },
        text: { t: TEXTFIELD },
        selector: { t: SELECTOR },
        window: { t: PANELSTACK, ifw: true, n: "Details" },
      },
    },
    { k: "L2", units: { other: { t: GRID } } },
  ],
});

/** The tree under the first layout; `value` is what its grids show. */
export const sampleLayout = (value = "old"): DataNode => ({
  k: "L1",
  loaded: true,
  sections: [
    {
      k: "rows",
      subsections: [
        {
          k: "row",
          wid: 1,
          objects: [
            { k: "grid", wid: 1, value },
            { k: "both", wid: 1, children: [{ k: "" }, { k: "" }] },
            {
              k: "stack",
              wid: 1,
              selKey: "p1",
              panels: [{ k: "p1", wid: 1, objects: [{ k: "inner", wid: 1, value }] }],
            },
            { k: "window", wid: 1, panels: [] },
            { k: "text" },
            { k: "selector", wid: 1, elms: [{ v: "a" }, { v: "b" }], ces: [] },
          ],
        },
      ],
    },
  ],
});

export const sampleAnswer = (value: string): DocumentAnswer => ({
  currlaykey: "L1",
  bs: `state ${value}`,
  data: { layouts: [sampleLayout(value), { k: "L2" }], elems: value },
});

/** Stands for the widget that shows a unit. */
export function showWidget<W extends object>(id: string, members: W): W & { id: string } {
  const widget = { id, ...members };
  registry.add(widget);
  return widget;
}
