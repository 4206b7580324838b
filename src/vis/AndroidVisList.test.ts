import { expect, test } from "vitest";
import { defineMixin } from "../core/classes";
import { Obj } from "../core/Obj";
import { page } from "../host/page";
import { AndroidVisList } from "./AndroidVisList";

test("styles of plug-ins join the ones that the app knows", () => {
  const { getVis } = AndroidVisList;
  expect(getVis("AndroidMapStyle")).toMatchObject({ m: "maps.AndroidMapModel", dc: "maps.AndroidDocMap" });
  const own = getVis("HeatMapVisualizationStyle");
  const plugin = { s: "Data", c: "plugins.Bubbles" };
  page.zorvConfig = { pluginsVisList: { Bubbles: plugin, HeatMapVisualizationStyle: plugin } };
  expect(["Bubbles", "HeatMapVisualizationStyle", "constructor"].map(getVis)).toEqual([plugin, own, null]);
  page.zorvConfig = {};
  expect(getVis("Bubbles")).toBe(null);
});

test("an editable grid gets a class that writes changes back, the same one each time", () => {
  for (const name of ["_CanSupportTransaction", "_IsEditableXtab"]) {
    defineMixin(`zorvquib.${name}`, (Super: any) => class extends Super {});
  }
  const classFor = (defn: object) => AndroidVisList.getVisClass(Obj, defn);
  const Editable = classFor({ txi: {}, t: 115 });
  expect(Editable.prototype).toBeInstanceOf(Obj);
  expect(classFor({ txi: {}, t: 115 })).toBe(Editable);
  for (const defn of [{ t: 115 }, { txi: {}, t: "115" }]) expect(classFor(defn)).toBe(Obj);
});
