import { expect, test } from "vitest";
import {
  applyStyle2Legend,
  applyStyles2DomNode,
  parseCSSColor,
  positionDomNode,
  type StyleRecord,
  translateLineStyle,
} from "./styles";

const styled = (styles: StyleRecord, before = "") => {
  const node = document.createElement("div");
  node.style.cssText = before;
  applyStyles2DomNode(node, styles);
  return node.style;
};

test("colours become numbers, with red or blue first", () => {
  expect(parseCSSColor("#1a2b3c")).toBe(0x1a2b3c);
  expect(parseCSSColor("#1a2b3c", true)).toBe(0x3c2b1a);
  expect([parseCSSColor("#abc"), parseCSSColor("#abc", true)]).toEqual([0xaabbcc, 0xccbbaa]);
});

test.each<[StyleRecord, string]>([
  [{ backgroundColor: "#f00", opacity: 0.5 }, "rgba(255, 0, 0, 0.5)"],
  [{ backgroundColor: "#f00", opacity: "" }, "rgb(255, 0, 0)"],
  [{ backgroundColor: "#f00", opacity: "0" }, "rgba(255, 0, 0, 0)"],
  [{ backgroundColor: "teal" }, "rgb(0, 0, 0)"],
  [{ backgroundColor: "transparent", opacity: 1 }, "transparent"],
  [{ backgroundColor: "" }, "transparent"],
  [{}, "transparent"],
])("background of %o", (styles, shown) => {
  expect(styled(styles, "background:green").backgroundColor).toBe(shown);
});

test("gradients, and the other styles as far as they say something", () => {
  const gradient = { c1: "#f00", c2: "transparent", or: 0 };
  const styles = { backgroundColor: gradient, opacity: 0.5, color: "red", fontSize: "", marginTop: 0 };
  const style = styled(styles, "margin-top:3px;font-size:9px");
  expect(style.backgroundImage).toContain("rgba(255, 0, 0, 0.5)");
  expect(style.backgroundImage).toContain("0% 0%, 0% 100%");
  expect(styled({ backgroundColor: { ...gradient, or: "1" } }).backgroundImage).toContain("0% 0%, 100% 0%");
  expect([style.color, style.fontSize, style.marginTop, style.opacity]).toEqual(["red", "9px", "3px", ""]);
});

test("a legend's letters are styled apart from its box", () => {
  const [box, text] = [document.createElement("div"), document.createElement("div")];
  box.style.background = "url(old.png)";
  text.style.backgroundColor = "red";
  applyStyle2Legend({ backgroundColor: "#00f", color: "white", fontSize: "9px", borderWidth: "2px" }, box, text);
  expect(box.style.cssText).toBe("background: rgb(0, 0, 255); border-width: 2px;");
  expect([text.style.color, text.style.fontSize, text.style.backgroundColor]).toEqual(["white", "9px", "transparent"]);
});

test("places and lines", () => {
  const node = document.createElement("div");
  positionDomNode(node, { width: 10, height: "50%", left: 0 });
  expect(node.style.cssText).toBe("width: 10px; height: 50%; left: 0px;");
  expect(translateLineStyle(2)).toEqual({ width: "2px", style: "solid" });
  expect([translateLineStyle("0"), translateLineStyle(5)].map(({ width }) => width)).toEqual(["1px", "0px"]);
});
