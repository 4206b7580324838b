import "../../widgets/touch/touchScreen.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { mix, type Props } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { all } from "../../core/registry";
import { _ShowsDialogs } from "../../host/_ShowsDialogs";
import { page } from "../../host/page";
import { wait } from "../../widgets/touch/fingers.fixture";
import { gridOf } from "../data/data.fixture";
import { VisHeatMap } from "../VisHeatMap";
import { VisHeatMapPopup } from "./VisHeatMapPopup";

const ROWS = [
  ["Fruit", "Apple", 60, 1],
  ["Fruit", "Pear", 30, 5],
  ["Nuts", "Almond", 20, 9],
];
const controller: Props = { view: { model: {} } };
let map: VisHeatMap;
let app: InstanceType<ReturnType<typeof makeApp>>;
const makeApp = () => mix(Obj, _ShowsDialogs);

function show(): void {
  const placeholder = document.body.appendChild(document.createElement("div"));
  const data = { ...gridOf(2, ROWS), k: "W1" };
  map = new VisHeatMap({
    node: { data },
    placeholder,
    controller,
    width: "800px",
    height: "600px",
    left: "0",
    top: "0",
  });
  map.update();
  map.render();
}
beforeEach(() => {
  document.body.style.cssText = "margin:0;height:600px";
  app = new (makeApp())({
    viewFactory: { newView: (name: string, config: Props) => name === "HeatMapEditor" && new VisHeatMapPopup(config) },
  });
  page.zorvApp = app;
  show();
});

const shownPopups = () => document.querySelectorAll(".heatmap-popup").length;

test("the editor is one of the application's dialogs until it closes, or the map goes", () => {
  const before = Object.keys(all).length;
  for (const close of [() => app.closeDialog(), () => map.editorDialog!.goBack()]) {
    map.popupEditor(map.editorButton);
    map.popupEditor(map.editorButton);
    expect([shownPopups(), app.openDialogs]).toEqual([1, [map.editorDialog]]);
    close();
    expect([shownPopups(), app.openDialogs, map.editorDialog]).toEqual([0, [], undefined]);
  }
  map.popupEditor(map.editorButton);
  map.reRender();
  expect([shownPopups(), app.openDialogs]).toEqual([1, [map.editorDialog]]);
  map.destroy();
  expect([shownPopups(), app.openDialogs]).toEqual([0, []]);
  expect(Object.keys(all).length).toBeLessThan(before);
});

test("it stays in the middle of a page that is turned", () => {
  map.popupEditor(map.editorButton);
  const margin = () => map.editorDialog!.contentNode.style.marginTop;
  const { offsetHeight } = map.editorDialog!.titleNode;
  expect(margin()).toBe(`${Math.trunc((600 - 500 - offsetHeight) / 2)}px`);
  document.body.style.height = "900px";
  controller.onorientationChange();
  expect(margin()).toBe(`${Math.trunc((900 - 500 - offsetHeight) / 2)}px`);
});

test("a configuration shows the whole map again, and runs its callback in any case", async () => {
  const callback = vi.fn();
  map.scaleFactor = 3;
  map.useDefaultColorTheme(callback);
  expect([map.scaleFactor, map.isLater("finishRefresh"), callback.mock.calls.length]).toEqual([1, true, 1]);
  await wait(50);
  map.useDefaultColorTheme(callback);
  expect([map.isLater("finishRefresh"), callback.mock.calls.length]).toEqual([false, 2]);
});
