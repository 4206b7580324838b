import "../../../css/android/all.css";
import { describe, expect, test } from "vitest";
import { applyColorRange } from "../data/aggregation";
import { type FixtureRow, gridOf, heatMapOf, randomRows } from "../data/data.fixture";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { intersect, isEmpty, type Rect } from "../layout/rectangles";
import { collectShapes, type Shapes } from "./leafShapes";
import { shapeAt } from "./shapes.fixture";
import { VisHeatMapCanvas } from "./VisHeatMapCanvas";

const canvases: VisHeatMapCanvas[] = [];

/** A canvas over a map of the rows; `more` are properties of the canvas. */
function draw(levels: number, rows: FixtureRow[], { scale = 1, ...more }: Partial<VisHeatMapCanvas> = {}) {
  const map = heatMapOf(gridOf(levels, rows), {}, { scaleFactor: scale });
  applyColorRange(map);
  map.layoutEntities();
  map.refreshColorInTree();
  const placeholder = document.body.appendChild(document.createElement("div"));
  const { root, colorTheme, levelAttributes: attributes, heatMapSize } = map;
  const size = { width: heatMapSize.w, height: heatMapSize.h };
  const canvas = new VisHeatMapCanvas({ root, colorTheme, attributes, scale, placeholder, ...size, ...more });
  canvas.render();
  canvases.push(canvas);
  return { canvas, map };
}

const pieces = ({ domNode }: VisHeatMapCanvas) => [...domNode!.querySelectorAll("svg")];
const labelsOf = ({ domNode }: VisHeatMapCanvas) => [...domNode!.querySelectorAll<HTMLElement>("[idx]")];
const boxOf = ({ style }: HTMLElement): Rect => ({
  x: Number.parseFloat(style.left),
  y: Number.parseFloat(style.top),
  w: Number.parseFloat(style.width),
  h: Number.parseFloat(style.height),
});
const leaves = (entity: HeatMapEntity): HeatMapEntity[] =>
  entity.entityChildren?.flatMap((child) => leaves(child)) ?? [entity];

describe("the pieces of the map", () => {
  test("cover the zoomed map", () => {
    const tiles = (scale: number) =>
      pieces(draw(1, [["a", 1, 1]], { scale }).canvas).map((piece) =>
        [piece.style.left, piece.style.top, ...["width", "height"].map((name) => piece.getAttribute(name)!)].map(
          Number.parseFloat,
        ),
      );
    expect(tiles(1)).toEqual([[0, 0, 600, 400]]);
    expect(tiles(2)).toEqual([[0, 0, 1200, 800]]);
    expect(tiles(2.5)).toEqual([
      [0, 0, 1200, 800],
      [1200, 0, 300, 800],
      [0, 800, 1200, 200],
      [1200, 800, 300, 200],
    ]);
    expect(draw(1, [["a", 1, 1]], { scale: 10 }).canvas.numImages).toBe(25);
  });

  test("take the leaves that lie a pixel behind the edge", () => {
    const size = { width: 600, height: 400 };
    const leaf = (x: number, y: number) => ({ size: { x, y, w: 5, h: 5 }, color: "#ff0000" });
    const root = { entityChildren: [leaf(1195, 800), leaf(1200, 795)] } as HeatMapEntity;
    const { canvas } = draw(1, [["a", 1, 1]], { ...size, scale: 2, root });
    expect(pieces(canvas).map(({ innerHTML }) => innerHTML.split("M").length - 1)).toEqual([2]);
  });

  test("show each leaf whole, in its colour, with the ground between them, also where two pieces meet", () => {
    const { canvas, map } = draw(2, randomRows(300, 2, 5), { scale: 3 });
    const colorAt = (x: number, y: number) => shapeAt(canvas, x + 0.5, y + 0.5)?.getAttribute("fill");
    for (const { size, color } of leaves(map.root!).filter((leaf) => !isEmpty(leaf.size))) {
      const { x, y, w, h } = size!;
      expect([colorAt(x, y), colorAt(x + w - 1, y + h - 1), colorAt(x + w, y)]).toEqual([color, color, undefined]);
    }
  });

  test("have gaps of one width on every screen", () => {
    const { map } = draw(1, [["a", 1, 1]]);
    const [leaf] = map.root!.entityChildren!;
    map.root!.entityChildren = Array.from({ length: 30 }, (_, at) =>
      Object.assign(Object.create(leaf!), { size: { x: at * 11, y: 0, w: 10, h: 1 } }),
    );
    const gapsAt = (ratio: number) => {
      const shapes: Shapes = new Map();
      collectShapes(map.root!, () => shapes, ratio);
      const rows = [...shapes.values()].join("").matchAll(/M([\d.]+) [\d.]+h([\d.]+)/g);
      const edges = Array.from(rows, ([, left, width]) => [
        Number(left) * ratio,
        (Number(left) + Number(width)) * ratio,
      ]);
      return [...new Set(edges.slice(1).map(([left], n) => Math.round((left! - edges[n]![1]!) * 10) / 10))];
    };
    expect([1, 1.33, 1.5, 2, 2.625, 3].map(gapsAt)).toEqual([[1], [1], [2], [2], [3], [3]]);
  });
});

describe("labels", () => {
  test("lie within their rectangles and don't cover each other's group", () => {
    const { canvas, map } = draw(2, randomRows(200, 2, 3));
    const labels = labelsOf(canvas);
    expect(labels.length).toBeGreaterThan(10);
    const boxes = new Map(labels.map((label) => [label.getAttribute("idx")!, boxOf(label)]));
    for (const [idx, box] of boxes) {
      const { size, parentEntity } = map.getObjectByIdx(idx)!;
      expect(intersect(size, box), idx).toEqual(box);
      const shared = intersect(boxes.get(parentEntity!.idx), box);
      if (shared) expect(Math.max(shared.w, shared.h)).toBeLessThanOrEqual(5);
    }
  });

  test("stand for three levels at a time, deeper ones with the zoom", () => {
    const rows = [["a", "b", "c", "d", "e", 1, 1]];
    const names = (scale: number) => labelsOf(draw(5, rows, { scale }).canvas).map(({ textContent }) => textContent);
    // The innermost of the three has the least right to the place in the middle.
    expect([1, 4, 8].map(names)).toEqual([
      ["b", "a"],
      ["d", "c"],
      ["d", "c"],
    ]);
  });

  test("can be read on their leaves; those of threshold styles and of coloured groups are white", () => {
    const { canvas, map } = draw(2, [["group", "leaf", 1, 1]], { labelSetting: 1 });
    const leaf = leaves(map.root!)[0]!;
    const colorOn = (color: string, entity = leaf) => {
      leaf.color = color;
      return canvas.getLabelColor({ x: 0, y: 0, w: 50, h: 20 }, entity);
    };
    expect(labelsOf(canvas)).toEqual([]);
    expect(["#AAAAAA", "#16B932", "rgb(255, 255, 255)"].map((color) => colorOn(color))).toEqual([
      "#000000",
      "#FFFFFF",
      "#FFFFFF",
    ]);
    expect(colorOn("#FFFFFF", leaf.parentEntity)).toBe("#FFFFFF");
    // Without a metric for their colour, leaves are nearly white, unless they have thresholds.
    map.colorTheme.hasNoColorMetric = true;
    const colors = [undefined, { 0: [], 1: [] }].map((th) => {
      Object.assign(map.model!, { th });
      map.colorTheme.useDefault = !th;
      map.refreshColorInTree();
      return [leaf.color, colorOn(leaf.color, leaf.parentEntity)];
    });
    expect(colors).toEqual([
      ["#F5F5F7", "#000000"],
      ["#AAAAAA", "#FFFFFF"],
    ]);
  });

  /** The label of a single leaf in a rectangle of that size. */
  function labelIn(w: number, h: number, name: string, more?: Partial<VisHeatMapCanvas>, values = "<br>1,000</b>") {
    const { canvas, map } = draw(1, [[name, 1, 1]], more);
    const [leaf] = leaves(map.root!);
    leaf!.size = { x: 0, y: 0, w, h };
    if (more?.showMetric) leaf!.text = `<b>${name}${values}`;
    canvas.draw();
    return labelsOf(canvas)[0];
  }

  test("wrap between words, and are left out where little of them would be seen", () => {
    const linesIn = (w: number, h: number, name = "North Atlantic") => {
      const label = labelIn(w, h, name);
      return label && Math.round(boxOf(label).h / Number.parseFloat(label.style.lineHeight));
    };
    expect(linesIn(200, 60)).toBe(1);
    expect(linesIn(80, 60)).toBe(2);
    expect(linesIn(80, 25)).toBe(1);
    expect(linesIn(36, 60)).toBeUndefined();
    expect(linesIn(38, 60, "La Paz")).toBe(2);
    expect(linesIn(200, 10)).toBeUndefined();
    expect(labelIn(200, 60, "a&lt;b <i>")!.textContent).toBe("a<b <i>");
  });

  test("wrap between the words of Thai, and go on in dots where the last lines have no room", () => {
    const name = "น้ำยาทำความสะอาดพื้นโรงงาน";
    // Little more than its longest word has: fonts differ, those without these letters most of all.
    const width = 1.3 * boxOf(labelIn(400, 200, "ทำความ")!).w;
    const whole = labelIn(width, 200, name)!;
    const lines = boxOf(whole).h / Number.parseFloat(whole.style.lineHeight);
    expect(lines).toBeGreaterThan(2);
    expect([whole.textContent, whole.scrollWidth]).toEqual([name, whole.clientWidth]);
    const cut = labelIn(width, boxOf(whole).h - 1, name)!.innerHTML;
    expect(cut.split("<br>")).toHaveLength(lines - 1);
    expect(cut).toMatch(/^น้ำ.*…$/);
  });

  test.each([
    [200, 80, "Name1,0002,0003,000"],
    [200, 50, "Name1,0002,000"],
    [200, 35, "Name1,000"],
    [200, 20, "Name"],
  ])("show values whole or not at all: %i × %i", (w, h, shown) => {
    const label = labelIn(w, h, "Name", { showMetric: true }, "<br>1,000<br>2,000</b><br><span>3,000</span>")!;
    expect(label.textContent).toBe(shown);
    // What follows in the page isn't bold.
    expect(label.innerHTML).toMatch(/^<b>[^/]*<\/b>(<br><span>3,000<\/span>)?$/);
    expect(label.scrollHeight).toBe(label.clientHeight);
  });

  test("with values fill their rectangles when they shall", () => {
    const more = { showMetric: true, labelSetting: 2 };
    for (const [w, h] of [
      [100, 40],
      [50, 300],
      [400, 200],
    ] as const) {
      const label = labelIn(w, h, "Name", more)!;
      const { w: width, h: height } = boxOf(label);
      expect(label.scrollWidth).toBe(label.clientWidth);
      expect(width <= w && height <= h && (width > 0.75 * w || height > 0.75 * h), `${w} × ${h}`).toBe(true);
    }
    // The page is not laid out: nothing has a size.
    expect(labelIn(36, 6, "Name", more)).toBeUndefined();
  });
});

test("the leaf at a point is the first that holds it, edges included", () => {
  const { canvas, map } = draw(1, [
    ["a", 1, 1],
    ["b", 1, 1],
  ]);
  const [a, b] = leaves(map.root!) as [HeatMapEntity, HeatMapEntity];
  a.size = { x: 0, y: 0, w: 50, h: 50 };
  b.size = { x: 50, y: 0, w: 50, h: 50 };
  const at = (x: number, y: number) => canvas.getEntity({ x, y });
  expect([at(50, 50), at(51, 0), at(101, 0)]).toEqual([a, b, undefined]);
  a.deleted = true;
  expect(at(50, 50)).toBe(b);
});
