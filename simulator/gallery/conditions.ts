/** The editors of filters, over the attributes and metrics of the sample tables. */
import { ET, FN, TP } from "../../src/core/locale/exprCodes";
import { type Section, zorvquib } from "./section";

const attribute = (did: string, n: string) => ({ did, n, t: TP.ATTR, st: 3072 });
const metric = (did: string, n: string) => ({ did, n, t: TP.METRIC, st: 1024 });
const targets = () => [
  attribute("region", "Region"),
  attribute("country", "Country"),
  attribute("year", "Year"),
  attribute("month", "Month"),
  attribute("industry", "Industry"),
  attribute("state", "State"),
  attribute("city", "Capital"),
  metric("population", "Population"),
  metric("life", "Life expectancy"),
  metric("fertility", "Children per woman"),
  metric("people", "Unemployed, thousands"),
];

/** A walk, and below it the record that it hands over. */
const walk = (condition: object, scriptClass = "zorvquib.rw.ConditionWalk") => ({
  scriptClass: "zorvquib.Box",
  children: [
    {
      scriptClass,
      alias: "walk",
      cssText: "border:0.0625rem solid var(--line);border-radius:0.25rem",
      targets: targets(),
      targetsLastMod: 1,
      dimtyTypes: { 1: true, 7: true },
      model: condition,
      onOK(this: any) {
        this.parent.told.set("text", JSON.stringify(this.model.get()));
      },
      close(this: any) {
        this.parent.told.set("text", "Given up");
      },
    },
    { scriptClass: "zorvquib.Label", alias: "told", cssText: "padding:0.5rem 1rem" },
  ],
});

/** A button that opens the editor of a filter, and below it the filter that was saved. */
const editor = (scriptClass: string, expr: object, more: object = {}) => ({
  scriptClass: "zorvquib.Box",
  children: [
    {
      ...zorvquib.Button.newWebButton("Edit the filter", function (this: any) {
        const { told } = this.parent;
        this.editor ??= new (zorvquib.walk(scriptClass))({
          objectBrowsingEnabled: true,
          // Above the tooltips that the page shows for good.
          zIndex: 10_020,
          onSave({ expr, limitExpr }: any) {
            this.saved = { expr, limitExpr };
            const { getExprText } = zorvquib.fe.FilterUtils;
            told.set("text", [expr, limitExpr].map(getExprText).filter(Boolean).join("\n"));
          },
        });
        // It changes what it gets, also when nothing is saved.
        const filter = zorvquib.hash.clone({ expr, ...more, ...this.editor.saved });
        this.editor.set("model", { ...filter, targets: targets() });
        this.editor.open(this);
      }),
    },
    { scriptClass: "zorvquib.Label", alias: "told", cssText: "padding:0.5rem 0" },
  ],
});
const over = (did: string, n: string, v: string) => ({
  et: ET.MQ,
  m: metric(did, n),
  fn: FN.GREATER,
  fnt: 1,
  cs: [{ v, dtp: 3 }],
  dmt: 7,
});
const inAmerica = {
  et: ET.AE,
  a: attribute("region", "Region"),
  fn: FN.IN_LIST,
  es: [{ v: "hAmerica:region", n: "America" }],
};
export const filter = () => ({
  et: ET.ANDOR,
  fn: FN.AND,
  nds: [
    inAmerica,
    {
      et: ET.ANDOR,
      fn: FN.OR,
      nds: [over("life", "Life expectancy", "70"), over("fertility", "Children per woman", "3")],
    },
  ],
});

export const conditions: Section[] = [
  {
    title: "Conditions of a filter",
    width: 320,
    samples: {
      "A new one": walk({ et: ET.AQ }),
      "A metric between two values": walk(
        {
          et: ET.MQ,
          m: metric("life", "Life expectancy"),
          fn: FN.BETWEEN,
          fnt: 1,
          cs: [
            { v: "60", dtp: 3 },
            { v: "70", dtp: 3 },
          ],
        },
        "zorvquib.fe.ConditionWalk",
      ),
      "Elements in a list": walk({
        et: ET.AE,
        a: attribute("region", "Region"),
        fn: FN.IN_LIST,
        es: [{ v: "hAmerica:region", n: "America" }],
      }),
      "Names in a list": walk({
        et: ET.AL,
        a: attribute("city", "City"),
        fm: { did: "name", n: "Name", t: TP.FORM, dtp: 8 },
        fn: FN.IN_LIST,
        fnt: 1,
      }),
      "Decimals in a list": walk({
        et: ET.AL,
        a: attribute("year", "Year"),
        fm: { did: "growth", n: "Growth", t: TP.FORM, dtp: 6 },
        fn: FN.IN_LIST,
        fnt: 1,
      }),
    },
  },
  {
    title: "Filters",
    width: 200,
    samples: {
      "Of a dataset": editor("zorvquib.fe.ReportFilterEditor", filter()),
      "Of a grid": editor("zorvquib.fe.FilterEditor", filter(), {
        limitExpr: over("population", "Population", "1000000"),
      }),
    },
  },
];
