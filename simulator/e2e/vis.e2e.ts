import { afterAll, beforeAll, expect, test } from "vitest";
import { modelOf } from "../reports/SampleReport";
import { heatMaps } from "../samples/heatMaps";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { click } from "./fingers";

let simulator: Simulator;
let phone: OpenPhone;
const selector = { ck: "L1\u001EW1\u001ES1", ckey: "S1", tks: "W7\u001EW8", ct: 1 };
const model: any = {
  ...modelOf(heatMaps.heatmap, { ...heatMaps.heatmap.shape, actions: { country: { selector, drillsTo: ["year"] } } }),
  visName: "BarListStyle",
  vp: { title: "Countries & people" },
};

beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ style: "InteractiveGridAjaxVisualizationStyle" });
  await phone.web.waitForFunction("window.loadModelAndRenderWidget");
  await phone.web.addScriptTag({ url: "/barList.js" });
});
afterAll(async () => {
  await simulator.close();
  expect(simulator.errors).toEqual([]);
});

const render = (more?: object) =>
  phone.evaluate(
    (phone, model) => {
      const defn = { t: 115, fmts: { height: "1px", width: "1px" } };
      const docDef = { layouts: [{ k: "L1", loaded: true, units: { W1: defn } }] };
      const getConfiguration = () => ({ model, defn, docDef, isReport: false, controller: { view: {} } });
      phone.report = { id: "bars", title: "", style: "", getConfiguration };
      phone.render();
    },
    { ...model, ...more },
  );
const size = () => phone.web.evaluate("[widget.getWidth() === innerWidth, widget.getHeight() === innerHeight]");

test("a visualization shows its grid data, selects and drills", async () => {
  await render();
  const bars = phone.web.locator("p[data-row]");
  expect(await bars.count()).toBe(model.gvs.items.length);
  expect(await phone.web.locator("h3").textContent()).toBe("Countries & people");
  expect(await size()).toEqual([true, true]);
  const [, country] = model.gts.row;
  const { idx } = model.ghs.rhs.items[2].items.at(-1);
  const third = country.es[idx];
  expect(await bars.nth(2).textContent()).toBe(third.n + model.gvs.items[2].items[0].v);

  await click(phone, bars.nth(2).locator("i"));
  await expect.poll(() => phone.web.locator(".selected").count()).toBe(1);
  expect(await phone.web.locator(".selected b").textContent()).toBe(third.n);
  const [selection] = await phone.calls("applyDocSelection");
  expect(selection!.slice(0, 5)).toEqual([selector.ck, selector.tks, "null", selector.ckey, third.id]);
  expect(JSON.parse(selection![5]!)).toMatchObject({ w: expect.any(Number) });

  await click(phone, bars.nth(2).locator("b"));
  await expect.poll(() => phone.calls("handleDrill")).toHaveLength(1);
  const [drill] = await phone.calls("handleDrill");
  expect([drill![1], drill![4], drill![5]]).toEqual(["year", "W1", String(idx)]);
  expect(drill![3]).toContain(third.id);
});

test("it fits the page when the phone is turned, and keeps the selection", async () => {
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  await expect.poll(size).toEqual([true, true]);
  expect(await phone.web.evaluate("innerWidth > innerHeight")).toBe(true);
  expect(await phone.web.locator(".selected").count()).toBe(1);
});

test("it shortens a title that is too long", async () => {
  await render({ vp: { title: "Countries & people ".repeat(20) } });
  expect(await phone.web.locator("h3").textContent()).toMatch(/^Countries & people .*\.{3}$/);
});

test("it shows why it is empty", async () => {
  await render({ eg: "<b>No data</b> for this report" });
  expect(await phone.web.locator(".zorvquib-message").textContent()).toBe("<b>No data</b> for this report");
});
