import { expect, test } from "vitest";
import { mix, scriptClass } from "../core/classes";
import { Obj, type ObjEvent } from "../core/Obj";
import { _MonitorsAppState, _MonitorsLayoutMode } from "./monitors";
import { page } from "./page";

test("a widget hears of the application's states until it is destroyed", () => {
  const heard: string[] = [];
  @scriptClass("test.Tab")
  class Tab extends mix(Obj, _MonitorsLayoutMode, _MonitorsAppState) {
    override onLayoutModeChange({ value }: ObjEvent) {
      heard.push(`layout ${value}`);
    }
    override onAppStateChange({ value }: ObjEvent) {
      heard.push(`state ${value}`);
    }
  }
  page.zorvApp = {};
  new Tab();
  const app = (page.zorvApp = new Obj());
  const tab = new Tab();
  const tell = (value: number) => {
    for (const name of ["layoutModeChange", "appStateChange"]) app.raiseEvent({ name, value });
  };
  tell(1);
  tab.destroy();
  tell(2);
  expect(heard).toEqual(["layout 1", "state 1"]);
});
