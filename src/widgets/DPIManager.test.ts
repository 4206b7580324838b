import { expect, test, vi } from "vitest";
import { scriptClass } from "../core/classes";
import { DPIManager } from "./DPIManager";
import { Overlay } from "./Overlay";

@scriptClass("test.Bar")
class Bar extends Overlay {}

const SIZES = { 160: 60, 240: 90, 320: 120 };

test.each([
  [240, "90px"],
  [300, "113px"],
  [440, "165px"],
  [120, "60px"],
])("at %i dots per inch the slot gets %s, once and in this class only", (dpi, size) => {
  vi.stubGlobal("zorvMobileApp", { getDeviceDPI: () => dpi });
  DPIManager.registerClass(Bar, "h", "titleNode", SIZES);
  DPIManager.setDPI();
  expect(new Bar().layoutConfig).toEqual({
    h: { containerNode: "100%", titleNode: size },
    w: { containerNode: "100%" },
  });
  expect(new Overlay().layoutConfig!.h).toEqual({ containerNode: "100%" });
  Bar.prototype.layoutConfig!.h!.titleNode = "1px";
  DPIManager.setDPI();
  expect(new Bar().layoutConfig!.h!.titleNode).toBe("1px");
});
