/** The editors of filters, over the attributes and metrics of the sample tables. */
import { ET, FN, TP } from "../../src/core/locale/exprCodes";
import type { Section } from "./section";

export const attribute = (did: string, n: string) => ({ did, n, t: TP.ATTR, st: 3072 });
export const metric = (did: string, n: string) => ({ did, n, t: TP.METRIC, st: 1024 });
export const targets = () => [
  attribute("region", "Region"),
  attribute("country", "Country"),
  attribute("year", "Year"),
  attribute("month", "Month"),
  metric("population", "Population"),
  metric("life", "Life expectancy"),
  metric("fertility", "Children per woman"),
];

/** A walk, and below it the record that it hands over. */
const walk = (condition: object, scriptClass = "zorvquib.rw.ConditionWalk") => ({
  scriptClass: "zorvquib.Box",
  children: [
    {
      scriptClass,
      alias: "walk",
      cssText: "border:1px solid var(--line);border-radius:0.25rem",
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
    },
  },
];
