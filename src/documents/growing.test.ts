import "../../css/units.css";
import { expect, it } from "vitest";
import { mix, scriptClass } from "../core/classes";
import { Box } from "../widgets/boxes";
import { _Formattable, type Formats } from "../widgets/mixins/_Formattable";
import { _CanGrowOrShrink } from "./_CanGrowOrShrink";
import { _ContainsDocObjects } from "./_ContainsDocObjects";

@scriptClass("test.Growing")
class Growing extends mix(Box, _Formattable, _ContainsDocObjects, _CanGrowOrShrink) {}

/** A unit that reaches from `top` down to `top` + `height`, in a box of 100 by 200 pixels. */
function show(fmts: Formats, defn: object = {}, unit: Partial<CSSStyleDeclaration> = {}, effects = {}) {
  const box = new Growing({ defn: { fmts: { height: "100px", width: "200px", ...fmts }, ck: { a: 3 }, ...defn } });
  box.render();
  document.body.append(box.domNode!);
  Object.assign(box.domNode!.style, { position: "relative", height: "100px", width: "200px" });
  const node = document.createElement("div");
  Object.assign(node.style, { position: "absolute", left: "0px", top: "0px", ...unit });
  box.domNode!.append(node);
  return { box, node, child: { k: "a", domNode: node, getFormats: () => ({ fx: effects }) } };
}

it.each<[string, Formats, object, Partial<CSSStyleDeclaration>, object, number[]]>([
  ["grows to its units", {}, { vc: true, hc: true }, { top: "30px", height: "150px", width: "300px" }, {}, [180, 300]],
  ["up to a limit", { "max-height": "150px" }, { vc: true }, { height: "180px", width: "300px" }, {}, [150, 200]],
  ["no unit, no change", {}, { vc: true, ck: {} }, { height: "180px" }, {}, [100, 200]],
  ["shadows count", {}, { vc: true }, { height: "180px" }, { ds: 3 }, [183, 200]],
  [
    "turned texts reach as far as they are long",
    {},
    { vc: true },
    { height: "20px", width: "170px" },
    { rt: 1 },
    [170, 200],
  ],
])("a box of units: %s", (_, fmts, defn, unit, effects, expected) => {
  const { box, child } = show(fmts, defn, unit, effects);
  box.performCanGrowCanShrink([child]);
  const { offsetHeight, offsetWidth } = box.domNode!;
  expect([offsetHeight, offsetWidth]).toEqual(expected);
  expect([box.getHeight(), box.getWidth()]).toEqual(expected);
});

it("a box that has grown shrinks to its own size, unless it may only grow", () => {
  const { box, node, child } = show({}, { vc: true }, { height: "150px" });
  box.performCanGrowCanShrink([child]);
  node.style.height = "80px";
  box.performCanGrowCanShrink([child], true);
  expect(box.getHeight()).toBe(150);
  box.performCanGrowCanShrink([child]);
  expect(box.getHeight()).toBe(100);
  box.fixedSizeCanGrowShrink(child, "130px");
  expect(box.getHeight()).toBe(130);
});

it("a unit in a frame needs the room of the frame, whoever tells of it", () => {
  const { box, node, child } = show({}, { vc: true }, { top: "10px" });
  node.innerHTML = `<div style="height: 28px"></div><div style="height: 150px"></div>`;
  const unit = { k: "a", domNode: node.lastElementChild, parent: child };
  Object.assign(child, { content: unit });
  box.performCanGrowCanShrink([unit], true);
  expect(box.getHeight()).toBe(188);
  box.fixedSizeCanGrowShrink(unit, "200px");
  expect(box.getHeight()).toBe(238);
});

it("a box grows to all of a grid whose frame would end with it", () => {
  const { box, node, child } = show({}, { hc: true }, { left: "10px" });
  node.innerHTML = `<div class="zorvquib-portlet-slot-content"><div class="zorvquib-DocXtab"><p style="width: 400px"></p></div></div>`;
  Object.assign(child, { content: {}, contentNode: node.firstElementChild });
  expect(node.offsetWidth).toBe(190);
  box.performCanGrowCanShrink([child]);
  expect([box.getWidth(), node.offsetWidth]).toEqual([410, 400]);
});

it("a box is as high as its formats say, or as it stands in the page", () => {
  const { box } = show({ height: "50%" });
  expect(box.getHeight()).toBe(100);
  expect(new Growing({ defn: { fmts: { height: "120px" } } }).getHeight()).toBe(0);
});
