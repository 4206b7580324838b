import { expect, it } from "vitest";
import { type Class, mix, scriptClass } from "../core/classes";
import { EnumRWUnitType as T, type UnitNode } from "../models/document";
import { Container } from "../widgets/Container";
import { findGround, seenBackground } from "../widgets/ground";
import { _Formattable, type Formats } from "../widgets/mixins/_Formattable";
import { slot } from "../widgets/slot";
import { _ContainsDocObjects } from "./_ContainsDocObjects";
import { cardsFirst } from "./cards";
import { _IsPanelStack } from "./panels/_IsPanelStack";
import { DocResizablePortlet } from "./panels/DocResizablePortlet";
import { DocImage } from "./units/DocImage";
import { DocRectangle } from "./units/DocRectangle";
import { DocTextfield } from "./units/texts/DocTextfield";

@scriptClass("test.Panel")
class Panel extends mix(Container, _Formattable, _ContainsDocObjects) {
  override markupString = `<div id="{@id}"></div>`;
  override markupSlots = { containerNode: slot() };
}

const THEME = /quib-theme-\w+/;
const themeOf = ({ domNode }: { domNode?: Element }) => THEME.exec(domNode!.className)?.[0];
const at = (left: number, top: number, width: number, height: number, more: Formats = {}): UnitNode["defn"] => ({
  t: T.RECTANGLE,
  fmts: { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px`, ...more },
});
const [dark, light] = [{ "background-color": "#202830" }, { "background-color": "#ffffff" }];
const unit = { ...at(10, 10, 100, 100, { "z-index": 2 }), t: T.TEXTFIELD };
const text = (look?: Formats) => ({ ...at(0, 0, 120, 120, look), t: T.TEXTFIELD });
const other = { ...at(200, 0, 9, 9), t: T.TEXTFIELD };

/** Its first panel has the formats of the stack, and the second one is dark. The panels come with the first rendering. */
@scriptClass("test.Stack")
class Stack extends mix(mix(Container, _Formattable), _IsPanelStack) {
  override markupString = `<div id="{@id}"></div>`;
  override markupSlots = { containerNode: slot() };
  override selectedKey = "first";
  override renderChildren(): void {
    const looks = { first: this.defn, second: { fmts: dark } };
    if (!this.children) this.addChildren(Object.entries(looks).map(([k, defn]) => new DocTextfield({ k, defn })));
    super.renderChildren();
  }
}

@scriptClass("test.Photo")
class Photo extends DocImage {
  override v = "data:,";
  override origV = "photo";
}

const CLASSES: Record<string, Class<any>> = {
  [T.RECTANGLE]: DocRectangle,
  [T.TEXTFIELD]: DocTextfield,
  [T.IMAGE]: Photo,
  [T.PANELSTACK]: Stack,
};

/** The text, and the panel around it. */
function show(defns: UnitNode["defn"][]): { panel: Panel; text: DocTextfield } {
  const nodes = cardsFirst(defns.map((defn) => ({ defn }) as UnitNode));
  const units = nodes.map(({ defn }) => {
    const made = new CLASSES[defn!.t!]!({ defn });
    return defn!["ttl"] ? new DocResizablePortlet({ defn, children: [made] }) : made;
  });
  const panel = new Panel({ children: units });
  panel.render();
  return { panel, text: units.find(({ defn }) => defn === unit) };
}

it.each([
  ["on a dark card", [at(0, 0, 120, 120, dark), unit], "quib-theme-dark"],
  ["as large as its container", [at(0, 0, 0, 0, { ...dark, width: "100%", height: "100%" }), unit], "quib-theme-dark"],
  ["on the upper of two", [at(0, 0, 120, 120, light), at(0, 0, 120, 70, dark), unit], "quib-theme-dark"],
  ["on one that was sent below it", [unit, at(0, 0, 120, 120, { ...dark, "z-index": 1 })], "quib-theme-dark"],
  ["on one that lies over others", [unit, other, at(0, 0, 120, 120, { ...dark, "z-index": 1 })], "quib-theme-dark"],
  ["below one", [unit, at(0, 0, 120, 120, { ...dark, "z-index": 2 })], undefined],
  ["beside one, and over a strip", [at(100, 0, 90, 120, dark), at(0, 0, 120, 30, dark), unit], undefined],
  ["on a light text, whatever is around them", [text(light), unit], "quib-theme-light"],
  ["on a light text on a card", [at(0, 0, 120, 120, dark), text(light), unit], "quib-theme-light"],
  ["on a text that has no colour either", [at(0, 0, 120, 120, dark), text(), unit], "quib-theme-dark"],
  [
    "on a light text that comes later",
    [at(0, 0, 120, 120, dark), unit, text({ ...light, "z-index": 1 })],
    "quib-theme-light",
  ],
  [
    "on a light panel on a card",
    [at(0, 0, 120, 120, dark), { ...at(0, 0, 120, 120, light), t: T.PANELSTACK }, unit],
    "quib-theme-light",
  ],
  [
    "on a light panel that comes later",
    [at(0, 0, 120, 120, dark), unit, { ...at(0, 0, 120, 120, { ...light, "z-index": 1 }), t: T.PANELSTACK }],
    "quib-theme-light",
  ],
  [
    "on a light text in a frame on a card",
    [at(0, 0, 120, 120, dark), { ...text(light)!, ttl: "In a frame" }, unit],
    "quib-theme-light",
  ],
  ["on a picture on a card", [at(0, 0, 120, 120, dark), { ...at(0, 0, 120, 120), t: T.IMAGE }, unit], undefined],
  ["on one that is hardly seen", [at(0, 0, 120, 120, { "background-color": "rgba(0,0,0,0.2)" }), unit], undefined],
])("a unit without a colour: %s", (_, defns, theme) => {
  expect(themeOf(show(defns).text)).toBe(theme);
});

it.each([T.RECTANGLE, T.TEXTFIELD])(
  "what lies on a unit follows when that gets another colour, goes or comes back",
  (t) => {
    const card = { ...at(0, 0, 120, 120, dark), t, thresholds: { good: light } };
    const { panel, text } = show([card, unit]);
    const themes = [{ tid: "good" }, {}, { hidden: true }, {}].map((data) => {
      panel.children![0].update({ data, defn: card });
      return themeOf(text);
    });
    expect(themes).toEqual(["quib-theme-light", "quib-theme-dark", undefined, "quib-theme-dark"]);
  },
);

it("through a picture that can't be loaded people see the card below", () => {
  const { panel, text } = show([at(0, 0, 120, 120, dark), { ...at(0, 0, 120, 120), t: T.IMAGE }, unit]);
  panel.domNode!.querySelector("img")!.dispatchEvent(new Event("error"));
  expect(themeOf(text)).toBe("quib-theme-dark");
});

it("what lies on panels follows when another one is selected", () => {
  const { panel, text } = show([{ ...at(0, 0, 120, 120, light), t: T.PANELSTACK }, unit]);
  const themes = ["second", "first"].map((key) => {
    panel.children![0].set("selectedKey", key);
    return themeOf(text);
  });
  expect(themes).toEqual(["quib-theme-dark", "quib-theme-light"]);
});

it("what is drawn on a light text sees its colour, not that of the card below", () => {
  const { text: drawn } = show([at(0, 0, 120, 120, dark), text(light), unit]);
  document.body.append(drawn.parent.domNode);
  expect(seenBackground(findGround(drawn.domNode))).toBe("rgb(255, 255, 255)");
});

it("a unit that fills its section looks as it does on its card", () => {
  const norms = { normLeft: "10px", normTop: "10px", normWidth: "100px", normHeight: "100px", normZIndex: 2 };
  const defn = { ...at(0, 0, 900, 900, { ...norms, "z-index": 3 }), ds: 2 };
  const panel = new Panel({
    placeholder: document.body.appendChild(document.createElement("i")),
    children: [
      new DocRectangle({ defn: at(0, 0, 120, 120, dark) }),
      new DocResizablePortlet({ defn, children: [new DocRectangle()] }),
    ],
  });
  panel.render();
  expect(panel.children!.map(themeOf)).toEqual(["quib-theme-dark", "quib-theme-dark"]);
  expect(getComputedStyle(panel.children![1].portletContainerNode).backgroundColor).toBe("rgb(32, 40, 48)");
});

it("through a frame without a colour people touch what lies on the card below", () => {
  const frame = at(10, 10, 100, 100, { border: "1px solid red" });
  const { panel } = show([at(0, 0, 120, 120, dark), frame]);
  expect(panel.children!.map(themeOf)).toEqual(["quib-theme-dark", undefined]);
});
