/** Heat maps without a page, for tests and benchmarks. */

import type { Class } from "../../core/classes";
import { seeded } from "../../core/random.fixture";
import type { GridData, HeaderCell } from "../../models/gridData";
import { VisHeatMapColorTheme } from "../colors/VisHeatMapColorTheme";
import { _HasHeatMapData, type HeatMapData } from "./_HasHeatMapData";
import { buildEntityTree } from "./entityTree";
import { defaultProps, type HeatMapProps } from "./properties";

const HeatMapWithoutPage = _HasHeatMapData(class {} as Class) as Class<HeatMapData>;

/** A row: its elements from the outermost level, then its values. An empty text is an empty cell. */
export type FixtureRow = (string | number)[];

/** Grid data with a title for each level and the metrics "m0", "m1" and so on. */
export function gridOf(levels: number, rows: FixtureRow[]): GridData {
  const names = Array.from({ length: levels }, () => new Map<string, number>());
  const headers = rows.map((row) => ({
    items: names.map((known, level): HeaderCell => {
      const name = String(row[level]);
      if (!known.has(name)) known.set(name, known.size);
      return { idx: known.get(name)! };
    }),
  }));
  const metrics = Array.from({ length: (rows[0]?.length ?? levels) - levels }, (_, at) => `m${at}`);
  return {
    gts: {
      row: names.map((known, level) => ({
        n: `Level ${level}`,
        es: Array.from(known.keys(), (n) => ({ n, id: `h${n}` })),
      })),
      col: [{ n: "Metrics", es: metrics.map((id) => ({ oid: id, id, n: `Metric ${id}` })) }],
    },
    ghs: { rhs: { items: headers }, chs: { items: [{ items: metrics.map((_, idx) => ({ idx })) }] } },
    gvs: {
      items: rows.map((row) => ({
        items: row.slice(levels).map((value) => ({ rv: String(value), v: `<${value}>`, formatstring: "0.0" })),
      })),
    },
  };
}

/** A heat map of 600 × 400 pixels at 160 dots per inch, its tree built and aggregated. */
export function heatMapOf(model: GridData, props?: Partial<HeatMapProps>, more?: Partial<HeatMapData>): HeatMapData {
  const map = new HeatMapWithoutPage();
  const colorTheme = VisHeatMapColorTheme.newInstance();
  colorTheme.initialize();
  Object.assign(map, {
    model,
    colorTheme,
    props: { ...defaultProps(), ...props },
    heatMapSize: { x: 0, y: 0, w: 600, h: 400 },
    scaleFactor: 1,
    DPI: 160,
    legendTickCount: 5,
    ...more,
  });
  buildEntityTree(map);
  if (!model.err) map.calculateValuesInTree();
  return map;
}

/** Rows that each make a leaf, with two metrics; a group holds about as many leaves as there are groups. */
export function randomRows(leaves: number, levels: number, seed: number): FixtureRow[] {
  const random = seeded(seed);
  const width = leaves ** (1 / levels);
  return Array.from({ length: leaves }, (_, leaf) => [
    ...Array.from({ length: levels }, (_, level) => {
      return `${level}-${Math.floor(leaf / width ** (levels - 1 - level))}`;
    }),
    Math.round(random() ** 3 * 1e6) / 100 + 1,
    Math.round(random() * 1e4) / 100,
  ]);
}
