import { expect, it } from "vitest";
import { mix, scriptClass } from "../core/classes";
import { EnumRWUnitType as T, type UnitNode } from "../models/document";
import { Container } from "../widgets/Container";
import { _Formattable, type Formats } from "../widgets/mixins/_Formattable";
import { slot } from "../widgets/slot";
import { _ContainsDocObjects } from "./_ContainsDocObjects";
import { cardsFirst } from "./cards";
import { DocRectangle } from "./units/DocRectangle";

@scriptClass("test.Panel")
class Panel extends mix(Container, _Formattable, _ContainsDocObjects) {
  override markupString = `<div id="{@id}"></div>`;
  override markupSlots = { containerNode: slot() };
}

const at = (left: number, top: number, width: number, height: number, more: Formats = {}): UnitNode["defn"] => ({
  t: T.RECTANGLE,
  fmts: { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px`, ...more },
});
const [dark, light] = [{ "background-color": "#202830" }, { "background-color": "#ffffff" }];
const unit = at(10, 10, 100, 100, { "z-index": 2 });

it.each([
  ["on a dark card", [at(0, 0, 120, 120, dark), unit], "quib-theme-dark"],
  ["as large as its container", [at(0, 0, 0, 0, { ...dark, width: "100%", height: "100%" }), unit], "quib-theme-dark"],
  ["on the upper of two", [at(0, 0, 120, 120, light), at(0, 0, 120, 70, dark), unit], "quib-theme-dark"],
  ["on one that was sent below it", [unit, at(0, 0, 120, 120, { ...dark, "z-index": 1 })], "quib-theme-dark"],
  ["below one", [unit, at(0, 0, 120, 120, { ...dark, "z-index": 2 })], ""],
  ["beside one, and over a strip", [at(100, 0, 90, 120, dark), at(0, 0, 120, 30, dark), unit], ""],
  ["on one that is hardly seen", [at(0, 0, 120, 120, { "background-color": "rgba(0,0,0,0.2)" }), unit], ""],
])("a unit without a colour: %s", (_, defns, theme) => {
  const nodes = cardsFirst(defns.map((defn) => ({ defn }) as UnitNode));
  const panel = new Panel({ children: nodes.map(({ defn }) => new DocRectangle({ defn })) });
  panel.render();
  expect(panel.children!.find(({ defn }) => defn === unit).domNode.className).toBe(
    `zorvquib-DocRectangle ${theme}`.trim(),
  );
});
