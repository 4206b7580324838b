/** Areas and bubbles over pictures and maps. */
import incomes from "../../node_modules/vega-datasets/data/income.json";
import { reportsOf } from "../reports/SampleReport";
import type { Attribute, Table } from "../reports/table";

/**
 * The id and the column differ: filters and selections use the id, as in `hHawaii;state`, with the
 * value of the column `name` before it.
 */
const state: Attribute = { id: "state", name: "State", key: "name" };

/** American households by income, in every state. */
const households: Table = {
  rows: incomes.map((row) => ({
    ...row,
    income: row.group.replace(/\d+/g, (amount) => `$${Number(amount).toLocaleString("en-US")}`),
    file: row.group === "200000+" ? "maps/missing" : "maps/states",
  })),
  attributes: [
    {
      id: "group",
      name: "Income",
      // In the order of the incomes, not of their texts.
      key: ({ group }) => Number.parseInt(group, 10) || 0,
      forms: [
        { id: "group-name", name: "Name", source: "income" },
        { id: "group-file", name: "ShapeFile", source: "file" },
      ],
    },
    state,
  ],
  metrics: [
    { id: "total", name: "Households", source: "total", total: "max", format: "#,##0" },
    {
      id: "share",
      name: "Share",
      source: "pct",
      total: "max",
      format: "0.0%",
      thresholds: [
        { below: 0.06, color: "#d7e6f3" },
        { from: 0.16, color: "#173f66" },
        { from: 0.12, color: "#2768a2" },
        { from: 0.08, color: "#5f97c6" },
        { from: 0.06, color: "#a3c5e1" },
      ],
    },
  ],
};

/**
 * `wealth` calls this while the module loads, so `location` must exist by then. `up` gives
 * `/pictures/up.svg` on the page's own host.
 */
const picture = (name: string) => `${location.origin}/pictures/${name}.svg`;
/**
 * Keeps the rows and attributes of `households` but only its second metric, the share, so the
 * order of the metrics there matters. The last threshold has no bound and takes whatever the first
 * leaves: 0.17 is above a sixth and gets `up`, 0.16 gets `down`. It has to stay last.
 */
const wealth: Table = {
  ...households,
  metrics: [
    {
      ...households.metrics[1]!,
      thresholds: [{ from: 1 / 6, image: picture("up") }, { image: picture("down") }],
    },
  ],
};

/**
 * `tks` names the widget that the selection acts on. Both samples pass their own name, so each is
 * its own target, and renaming an entry means changing this argument too.
 */
const selectorOf = (tks: string) => ({ ck: "L1\u001Emap\u001EC1", ckey: "C1", tks, all: true });

/**
 * The incomes in `only` are the numeric keys, not the names: a group such as "<10000" doesn't
 * start with a digit, so it gets the key 0 and is found by `h0;group`. `imageMatrix` sets no `mf`,
 * because its rows include the group, whose form `ShapeFile` brings a map for each income. For
 * "200000+" that is `maps/missing`, which shows how a map that can't be found is handled.
 */
export const imageLayouts = reportsOf("AndroidImageMapStyle", {
  imagelayout: {
    title: "Areas: households with little income",
    table: households,
    shape: {
      rows: ["state"],
      metrics: ["total", "share"],
      formCells: true,
      only: ["h0;group"],
      actions: { state: { selector: selectorOf("imagelayout") } },
    },
    vp: { mf: "maps/states", mt: "1", bc: "ffffff" },
  },
  imageBubbles: {
    title: "Bubbles: households by state",
    table: households,
    shape: {
      rows: ["state"],
      metrics: ["total", "share"],
      formCells: true,
      only: ["h0;group"],
      actions: { share: { links: { links: [{ n: "Search", url: "https://example.com/?q=&CurrentElement" }] } } },
    },
    vp: { mf: "maps/states", bc: "20262c" },
  },
  imageMarkers: {
    title: "Pictures on a picture: where more than a sixth earns much",
    table: wealth,
    shape: {
      rows: ["state"],
      metrics: ["share"],
      formCells: true,
      only: ["h100000;group"],
      actions: { state: { selector: selectorOf("imageMarkers"), selected: ["hHawaii;state"] } },
    },
    vp: { mf: "maps/points", bc: "20262c" },
  },
  imageMatrix: {
    title: "A map for each income; the last one is missing on purpose",
    table: households,
    shape: { rows: ["group", "state"], metrics: ["share"], formCells: true },
    vp: { mt: "1", bc: "ffffff" },
  },
});
