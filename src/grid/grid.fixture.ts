/** Test support: a small table of cities as grids of every kind. */
import { vi } from "vitest";
import { gridData } from "../../simulator/reports/gridData";
import { METRICS, type Shape } from "../../simulator/reports/pivot";
import type { Table } from "../../simulator/reports/table";
import type { Class, Props } from "../core/classes";
import { Obj } from "../core/Obj";
import type { GridData } from "../models/gridData";
import { DocXtabModel } from "../models/xtab/DocXtabModel";

const REGIONS = ["North", "South", "West"];

/** Twelve cities, four in each region. */
export const cities: Table = {
  rows: Array.from({ length: 12 }, (_, at) => ({
    region: REGIONS[Math.floor(at / 4)],
    city: at,
    sales: at,
    cost: -at,
  })),
  attributes: [
    { id: "R", name: "Region", key: "region" },
    { id: "C", name: "City", key: "city", forms: [{ id: "C1", name: "", source: ({ city }) => `City ${city}` }] },
  ],
  metrics: [
    { id: "S", name: "Sales", source: "sales", format: "0" },
    { id: "K", name: "Cost", source: "cost", format: "0" },
  ],
};

export const plain: Shape = { rows: ["R", "C"], metrics: ["S", "K"] };
export const crossed: Shape = { rows: ["R"], columns: ["C", METRICS], metrics: ["S"], merged: true };

export const dataOf = (shape: Shape = plain, more: Partial<GridData> = {}): GridData => ({
  ...gridData(cities, shape),
  visName: "InteractiveGridAjaxVisualizationStyle",
  k: "G1",
  sid: 7,
  ...more,
});

/** Shows the grid as the loader page does, with a model of its own and a controller that only listens. */
export function showGrid<T extends Class<any>>(Grid: T, data: GridData, props: Props = {}): InstanceType<T> {
  const controller = { onDownloadGridData: vi.fn(), viewTap: vi.fn(), getLinkRequest: vi.fn() };
  const placeholder = document.body.appendChild(document.createElement("div"));
  const widget = new Grid({
    width: "400px",
    height: "300px",
    k: "G1",
    defn: { t: 115 },
    placeholder,
    controller,
    ...props,
  });
  const service = { checkCachedLinkTargets: vi.fn() };
  const docModel = new Obj({ mid: "M1", getDataService: () => service, getCGBMap: () => undefined } as Props);
  widget.addDisposable(docModel);
  widget.model = new DocXtabModel({ docModel, xtab: widget } as Props);
  widget.set("gridData", { data });
  widget.update(widget.gridData);
  widget.render();
  return widget;
}
