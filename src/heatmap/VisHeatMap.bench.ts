import { type HierarchyRectangularNode, hierarchy, treemap, treemapSquarify } from "d3-hierarchy";
import { bench, describe } from "vitest";
import type { GridData } from "../models/gridData";
import { intToHexColor } from "./colors/colors";
import { type ColorTheme, VisHeatMapColorTheme } from "./colors/VisHeatMapColorTheme";
import { applyColorRange } from "./data/aggregation";
import { gridOf, heatMapOf, randomRows } from "./data/data.fixture";
import { HeatMapEntity } from "./data/HeatMapEntity";
import { VisHeatMapCanvas } from "./drawing/VisHeatMapCanvas";
import { VisHeatMap } from "./VisHeatMap";

interface Node {
  name: string;
  row: number;
  size?: number;
  color?: number;
  children?: Node[];
}

/** The tree of the two levels with the first two metrics, as `d3-hierarchy` takes it. */
function readNodes({ gts, ghs, gvs }: GridData): Node {
  const [outer, inner] = gts!.row!.map(({ es }) => es!) as [any[], any[]];
  const groups = new Map<number, Node>();
  ghs!.rhs!.items!.forEach(({ items }, row) => {
    const [group, leaf] = items!.map(({ idx }) => idx) as [number, number];
    let node = groups.get(group);
    if (!node) groups.set(group, (node = { name: outer[group].n, row, children: [] }));
    const [size, color] = gvs!.items![row]!.items!.map(({ rv }) => Number.parseFloat(rv!));
    node.children!.push({ name: inner[leaf].n, row, size, color });
  });
  return { name: "", row: 0, children: [...groups.values()] };
}

const SIZE = { width: 790, height: 530 };

function draw(root: HeatMapEntity, colorTheme: ColorTheme): void {
  const placeholder = document.body.appendChild(document.createElement("div"));
  const canvas = new VisHeatMapCanvas({ root, colorTheme, attributes: [{}, {}], placeholder, ...SIZE });
  canvas.render();
  canvas.destroy();
}

function drawByHierarchy(data: GridData): void {
  const root = hierarchy(readNodes(data))
    .sum(({ size = 0 }) => size)
    .sort((a, b) => b.value! - a.value!);
  const laidOut = treemap<Node>()
    .tile(treemapSquarify)
    .size([SIZE.width, SIZE.height])
    .paddingInner(({ depth }) => (depth ? 1 : 3))
    .round(true)(root);
  const theme = VisHeatMapColorTheme.newInstance();
  theme.initialize();
  for (const { color } of laidOut.leaves().map((leaf) => leaf.data)) {
    if (!(color! >= theme.min)) theme.min = color!;
    if (!(color! <= theme.max)) theme.max = color!;
  }
  const convert = (node: HierarchyRectangularNode<Node>, parent: HeatMapEntity | undefined, position: number) => {
    const { x0, y0, x1, y1, children, data } = node;
    const entity = new HeatMapEntity(node.depth - 1, parent, position, data.row, data.name);
    entity.size = { x: x0, y: y0, w: x1 - x0, h: y1 - y0 };
    if (children) entity.entityChildren = children.map((child, at) => convert(child, entity, at));
    else entity.color = intToHexColor(theme.getColor(data.color!));
    return entity;
  };
  draw(convert(laidOut, undefined, 0), theme);
}

function drawEntities(data: GridData): void {
  const map = heatMapOf(data, {}, { heatMapSize: { x: 0, y: 0, w: SIZE.width, h: SIZE.height } });
  applyColorRange(map);
  map.layoutEntities();
  map.refreshColorInTree();
  draw(map.root!, map.colorTheme);
}

/** With the legend and all that can be touched. */
function drawWidget(data: GridData): void {
  const placeholder = document.body.appendChild(document.createElement("div"));
  const map = new VisHeatMap({ node: { data }, width: "800px", height: "600px", placeholder });
  map.update();
  map.render();
  map.destroy();
}

describe.each([1000, 10_000, 50_000])("from grid data to the drawn map: %i leaves", (leaves) => {
  const data = gridOf(2, randomRows(leaves, 2, 1));
  // Most of the time goes into the drawing, which is the same: small differences need many rounds.
  const options = { time: 3000 };
  bench("heat map", () => drawEntities(data), options);
  bench("d3-hierarchy and the same drawing", () => drawByHierarchy(data), options);
  bench("the whole widget", () => drawWidget(data), options);
});
