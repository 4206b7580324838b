/** The menus of datasets' objects. Below each stands what its callback got last. */
import { cube } from "../tasks/datasets";
import { type Sample, type Section, zorvquib } from "./section";

type Tell = (...answer: unknown[]) => void;

const { MenuConfig, _HasMenuPopup } = zorvquib.ui.menus;
const Host = zorvquib.DynamicClassFactory.newComponent(zorvquib.Button, [_HasMenuPopup]);
const [city, , , ordered] = cube.att;
const [revenue, cost] = cube.mx;
/** The server lets "Area" be linked. */
const area = { did: "area", n: "Area", t: 12, fs: [{ fid: "id", fnm: "ID", bftp: 3, obf: true, idf: true }] };
const datasets = { [cube.did]: cube, STOCK: { did: "STOCK", name: "Stock", att: [area] } };
const dollars = { nct: 1, nfs: '"$"#,##0.00;("$"#,##0.00)', ncs: "$", ncp: 0, ndp: 2, nnn: 3 };
const years = [
  { did: "YEAR", t: 12, dmy: 0, n: "Year" },
  { did: "REGION", t: 12, dmy: 0, n: "Region" },
];
const newDocument = (tell: Tell) => ({
  datasets,
  controller: { cmdMgr: { execute: (command: any) => command.execute.call({ submit: tell }) } },
  getDataService: () => ({ submitUpdates: (_actions: unknown, { success }: any) => success() }),
});
/** An attribute with so many forms that they scroll. */
const store = {
  did: "STORE",
  n: "Store",
  t: 12,
  fs: ["ID", "Name", "Street", "Telephone number of the manager", "Opened", "Size", "Latitude"].map((fnm) => ({
    fid: fnm,
    fnm,
    bftp: 3,
    obf: true,
  })),
};
const grid = { k: "GRID", model: { data: { gts: { row: [{ id: "CITY", fs: [{ id: "CITY_ID" }] }] }, lnm: 4 } } };

/** Formulas by the texts of their tokens. */
const readable = (_name: string, value: unknown) => {
  if (typeof value !== "string" || !value.startsWith("<tknstrm")) return value;
  const tokens = new DOMParser().parseFromString(value, "text/xml").querySelectorAll("tkn");
  return Array.from(tokens, (token) => token.getAttribute("v"))
    .slice(1)
    .join("");
};

/** A button with a menu. Entries with a description open it beside themselves. */
const menuOf = (
  text: string,
  fill: (menu: any, tell: Tell, open: (text: string, describe: () => object | null) => void) => void,
): Sample => ({
  scriptClass: "zorvquib.Box",
  children: [
    new Host({
      text,
      cssClass: "zorvquib-WebButton",
      onclick(this: any) {
        const menu = new MenuConfig({ hostId: this.id, hostElement: this.domNode, isHostedWithin: false });
        const tell: Tell = (...answer) => {
          this.parent.answer.domNode.textContent = JSON.stringify(answer, readable, 1);
        };
        fill(menu, tell, (entry, describe) => menu.addEditorMenuItem(entry, this.id, describe));
        this.openPopup(menu.newInstance());
      },
    }),
    {
      scriptClass: "zorvquib.Label",
      alias: "answer",
      cssText: "max-height:12rem;margin-top:0.5rem;overflow:auto;font:0.75rem monospace;white-space:pre-wrap",
    },
  ],
});

const utils = zorvquib.qx.ui.DatasetUnitMenuUtils;

export const datasetMenus: Section[] = [
  {
    title: "Menus of datasets",
    width: 260,
    samples: {
      "A metric": menuOf("Revenue", (_menu, tell, open) => {
        open("Aggregate", () => utils.getAggregateByMenu(revenue, tell));
        open("Calculate", () => utils.getCalculationMetricEditor(cube.mx, revenue, tell));
        open("Compare", () => utils.getRelativeReferenceMenu(revenue, "Value of the row:", years, tell));
        open("Moving total", () => utils.getMovingTotalMenu(revenue, years, tell));
        open("Running total", () => utils.getRunningTotalMenu(revenue, years, tell));
        open("Rank", () => utils.getRankMetricEditor(revenue, years, tell));
        open("Number format", () => utils.getNumberFormatEditor(revenue, dollars, tell));
      }),
      "Two metrics": menuOf("Revenue and Cost", (menu, tell) => {
        menu.absorbMenuItems(utils.getMultipleMetricsCalculationMenus([revenue, cost], cube.did, tell));
      }),
      "An attribute": menuOf("City", (menu, tell, open) => {
        utils.getAttributeLinkMenu(menu, city, cube.did, newDocument(tell), tell);
        open("Geographic role", () => utils.getMarkGeoRoleEditorCfg({}, city, cube.did, false, cube.tables, tell));
        open("Forms on show", () => utils.getDisplayFormsMenu(city, grid, datasets, tell));
        open("Data type", () => utils.getConfDataTypeMenuCfg({}, city, null, tell));
      }),
      "An attribute with many forms": menuOf("Store", (_menu, tell, open) => {
        open("Data type", () => utils.getConfDataTypeMenuCfg({}, store, null, tell));
      }),
      "An attribute with dates": menuOf("Order Date", (_menu, tell, open) => {
        open("Times", () => utils.getCreateTimeDAEditorCfg(ordered, tell));
        open("Data type", () => utils.getConfDataTypeMenuCfg({}, ordered, null, tell));
      }),
      "A dataset": menuOf("Stores", (menu, tell) => {
        menu.addMenuItem("Filter", "", () =>
          utils.getFilterEditor({ ...cube, datasetName: cube.name, fnOk: ({ expr }: any) => tell(expr) }),
        );
        menu.addMenuItem("Add objects", "", () =>
          tell(utils.getCfgForAddUnitFromAllObject([revenue, { did: "TAX", t: 4 }], datasets)),
        );
      }),
    },
  },
];
