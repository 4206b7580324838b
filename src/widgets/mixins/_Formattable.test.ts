import { describe, expect, test } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Widget } from "../Widget";
import { _Formattable } from "./_Formattable";

@scriptClass("test.Unit")
class Unit extends mix(Widget, _Formattable) {
  override markupString = `<div id="{@id}" style="{@domNodeCssText}"></div>`;
  override formatHandlers: any = { domNode: ["T", "z-index"] };
  domNodeCssText?: string;
}

const textOf = (formats: object, props: object, more?: object) =>
  new Unit({ formatHandlers: { domNode: props }, ...more }).buildCSSFormatString("domNode", formats);

test("formats become style text, groups spelt out, and the property named first holds", () => {
  const place = { top: "10px", left: "20px", "z-index": "3", color: "red" };
  expect(textOf(place, ["T", "z-index"])).toBe("z-index:3;left:20px;top:10px;");
  expect(textOf({ border: "0", "border-width": "" }, ["B"])).toBe("border-width:;border:0;");
  expect(textOf(place, ["P"])).toBe(";");
  expect(textOf(place, ["P"], { invisible: true })).toBe("visibility:hidden;");
  const bar = { src: "ttl", props: ["color"] };
  expect([textOf({ ttl: { color: "blue" } }, bar), textOf(place, bar)]).toEqual(["color:blue;", undefined]);
});

test("effects: gradient, turned text and a shadow that keeps its direction", () => {
  const turned = "-webkit-transform-origin:top left;-webkit-transform:rotate";
  const cases = new Map<object, string>([
    [{ ds: 2 }, "-webkit-box-shadow:2px 2px 3px 0px #888;"],
    [{ rt: "1", ds: 3 }, `${turned}(90deg);-webkit-box-shadow:3px -3px 3px 0px #888;`],
    [{ rt: 3, ds: 3 }, `${turned}(-90deg);-webkit-box-shadow:-3px 3px 3px 0px #888;`],
    [{ rt: 2, ds: 0 }, ";"],
  ]);
  for (const [fx, text] of cases) expect(textOf({ fx }, ["BG"])).toBe(text);
  const unit = new Unit();
  unit.formatHandlers = { domNode: ["BG"] };
  unit.render();
  unit.applyCSSFormatToNode("domNode", {
    fx: { gd: { t: 0, sc: "#ff0000", ec: "#0000ff" } },
    "background-color": "red",
  });
  expect(unit.domNode!.style.backgroundImage).toContain("gradient");
  expect(unit.domNode!.style.backgroundColor).toBe("red");
});

describe("a unit's formats", () => {
  const defn = () => ({
    fmts: { top: "1px", left: "2px" },
    thresholds: { T1: { left: "9px", fx: { ds: 2 } } } as Record<string, object>,
  });

  test("are those of its threshold laid over its own", () => {
    const own = defn();
    const formats = (thresholdId?: string) => new Unit({ defn: own, thresholdId }).getFormats();
    expect(formats("T1")).toEqual({ top: "1px", left: "9px !important", fx: { ds: 2 } });
    for (const id of [undefined, "T2", "constructor"]) expect(formats(id)).toBe(own.fmts);
  });

  test("are turned into text once for all widgets of the unit", () => {
    const own = defn();
    const render = (more?: object) => {
      const unit = new Unit({ defn: own, ...more });
      unit.update({ data: more });
      unit.render();
      return unit.domNode!.style;
    };
    expect(render({ invisible: true }).visibility).toBe("hidden");
    expect(render().visibility).toBe("");
    own.fmts.top = "5px";
    expect(render().top).toBe("1px");
    expect(render({ thresholdId: "T1" }).top).toBe("5px");
    new Unit({ defn: own }).clearCache();
    expect(render().top).toBe("5px");
  });

  test("tell the widths of its border", () => {
    const widths = (fmts: object, model: object) => _Formattable.getBorderWidths(new Unit({ fmts, model }));
    const even = { t: 1, r: 1, b: 1, l: 1, h: 2, w: 2 };
    expect(widths({ border: "0.75pt solid #000000" }, { docModel: { dpi: 96 } })).toEqual(even);
    expect(widths({ border: "1px solid #000000" }, { dpi: 120 })).toEqual(even);
    expect(widths({ "border-width": "1pt 2pt" }, { dpi: 72 })).toEqual({ t: 1, r: 2, b: 1, l: 2, h: 2, w: 4 });
  });
});
