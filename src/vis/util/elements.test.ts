import { expect, test } from "vitest";
import { captureEventOnce, drawDashLine, findElementsByAttribute, isHostedPopupNode } from "./elements";

type Line = [x1: number, y1: number, x2: number, y2: number, dash: number, gap: number];

/** The strokes of a dashed line, as texts. */
function draw(...line: Line): string {
  const steps: string[] = [];
  const note = (name: string) => (x: number, y: number) => void steps.push(`${name}${x},${y}`);
  const context = { beginPath() {}, stroke: () => steps.push("!"), moveTo: note("M"), lineTo: note("L") };
  drawDashLine(context as unknown as CanvasRenderingContext2D, ...line);
  return steps.join(" ");
}

test.each<[string, Line, string]>([
  ["horizontal", [0, 7, 10, 7, 3, 2], "M0,7 L3,7 M5,7 L8,7 M10,7 L10,7 !"],
  ["vertical", [7, 0, 7, 9, 3, 2], "M7,0 L7,3 M7,5 L7,8 !"],
  ["shorter than a dash", [0, 0, 2, 0, 3, 2], "M0,0 L2,0 !"],
  ["backwards", [9, 0, 0, 0, 3, 2], "M9,0 L0,0 !"],
  ["without dashes and gaps", [0, 0, 9, 0, 0, 0], "M0,0 L9,0 !"],
])("a dashed line: %s", (_name, line, drawn) => {
  expect(draw(...line)).toBe(drawn);
});

test("elements by attribute, outermost ones only", () => {
  const root = document.createElement("div");
  root.innerHTML = `<i k="1" id="a"><i k="1"></i></i><p><i k="2" id="b"></i></p><i id="c"></i><i k="3"></i>`;
  (root.querySelector("#c") as any).identity = { tlOpt: { k: 1 } };
  const ids = (...search: [values: unknown, ofIdentity?: boolean]) =>
    findElementsByAttribute(root, "k", ...search).map(({ id }) => id);
  expect([ids("1"), ids([1, 2]), ids(1, true)]).toEqual([["a"], ["a", "b"], ["c"]]);
});

test("a node in a popup that another one hosts", () => {
  const root = document.createElement("div");
  root.innerHTML = `<p cls="x zorvquib-popup-widget-hosted"><i cls="other"><b></b></i></p>`;
  const [popup, inner, node] = ["p", "i", "b"].map((name) => root.querySelector(name));
  expect(isHostedPopupNode(node!, "cls")).toBe(true);
  expect([isHostedPopupNode(popup!, "cls"), isHostedPopupNode(popup!, "cls", true)]).toEqual([false, true]);
  expect([isHostedPopupNode(node!, "cls", false, popup), isHostedPopupNode(inner!, "none")]).toEqual([false, false]);
});

test("a handler that hears one event", () => {
  const heard: unknown[] = [];
  const scope = { id: "owner" };
  const handler = function (this: typeof scope, event: any, extra: any) {
    heard.push([this.id, event.name, event.e.type, extra.more]);
  };
  captureEventOnce("click", handler, scope, document.body, { more: 1 });
  document.body.click();
  document.body.click();
  expect(heard).toEqual([["owner", "click", "click", 1]]);
});
