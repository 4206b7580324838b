import { describe, expect, it } from "vitest";
import { seeded } from "../../src/core/random.fixture";
import { DataInterface } from "../../src/models/grid/DataInterface";
import type { GridData } from "../../src/models/gridData";
import { reports } from "../samples";
import { population } from "../samples/tables";
import { gridData } from "./gridData";
import { drill, METRICS, type Shape, slice } from "./pivot";
import { modelOf } from "./SampleReport";
import type { Attribute, Metric, Row, Table } from "./table";

const attribute = (id: string, forms = 1): Attribute => ({
  id,
  name: id.toUpperCase(),
  key: id,
  forms: Array.from({ length: forms }, (_, at) => ({
    id: `${id}${at}`,
    name: "",
    source: (row) => textOf(row, id, at),
  })),
});
const textOf = (row: Row, id: string, form: number) => `${id}${row[id]}.${form}`;

function randomTable(seed: number): Table {
  const below = seeded(seed);
  const sizes = { a: 1 + below(3), b: 1 + below(5), c: 1 + below(4), d: 1 + below(3) };
  return {
    rows: Array.from({ length: 1 + below(60) }, () => ({
      ...Object.fromEntries(Object.entries(sizes).map(([id, size]) => [id, below(size)])),
      x: below(9) ? below(1000) - 300 : null,
      y: below(100) / 4,
    })),
    attributes: [attribute("a"), attribute("b", 2), attribute("c"), attribute("d")],
    metrics: [
      { id: "x", name: "X", source: "x", format: "#,##0" },
      { id: "y", name: "Y", source: "y", total: "max", format: "0.00" },
    ],
  };
}

const total = (values: number[], metric: Metric) =>
  metric.total === "max" ? Math.max(...values) : values.reduce((sum, value) => sum + value, 0);

/** What the report must show, worked out the slow way: names of the row and of the column → value. */
function expected({ rows, attributes, metrics }: Table, shape: Shape): Map<string, string> {
  const axis = (ids: string[] = []) => ids.filter((id) => id !== METRICS);
  const names = (row: Row, ids: string[]) =>
    ids.flatMap((id) => attributes.find((one) => one.id === id)!.forms!.map((_, form) => textOf(row, id, form)));
  /** The lines of an axis that count a row: its own and the totals. */
  const lines = (row: Row, ids: string[]) => [
    names(row, ids),
    ...ids.flatMap((id, at) => (shape.totals?.includes(id) ? [[...names(row, ids.slice(0, at)), "Total"]] : [])),
  ];
  const found = new Map<string, string>();
  for (const metric of metrics) {
    const values = new Map<string, number[]>();
    for (const row of rows) {
      for (const left of lines(row, axis(shape.rows))) {
        for (const top of lines(row, axis(shape.columns))) {
          const key = [...left, "/", ...top, metric.name].join(" ");
          if (!values.has(key)) values.set(key, []);
          if (row[metric.id] != null) values.get(key)!.push(row[metric.id]);
        }
      }
    }
    for (const [key, list] of values) if (list.length) found.set(key, String(total(list, metric)));
  }
  return found;
}

/** The same, read from grid data through the accessors. */
function readBack(data: GridData): Map<string, string> {
  const reader = new DataInterface(data);
  const found = new Map<string, string>();
  for (let row = 0; row < reader.getTotalRows(); row++) {
    const headers = reader.getRowHeaders(row);
    const left = Array.from({ length: headers.size() }, (_, at) => headers.getHeader(at)!.getName());
    for (let column = 0; column < reader.getColumnHeaderCount(); column++) {
      const top = Array.from({ length: reader.getTotalColHeaderRows() }, (_, at) =>
        reader.getColHeaders(at).getHeader(column)!.getName(),
      );
      const value = reader.getMetricValue(row, column).getRawValue();
      if (value) found.set([...left, "/", ...top].filter((name) => name).join(" "), value);
    }
  }
  return found;
}

const sorted = (map: Map<string, string>) => [...map].sort(([a], [b]) => (a < b ? -1 : 1));

describe("grid data read back through the accessors is the table it came from", () => {
  const shapes: [string, Shape][] = [
    ["one attribute", { rows: ["a"], metrics: ["x"] }],
    ["several attributes, one with two forms", { rows: ["a", "b", "c"], metrics: ["x", "y"] }],
    ["all forms under one title", { rows: ["b", "a"], metrics: ["x", "y"], formCells: true }],
    ["merged headers", { rows: ["a", "b", "c"], metrics: ["x"], merged: true }],
    ["totals", { rows: ["a", "c", "d"], metrics: ["x", "y"], totals: ["a", "c"] }],
    ["totals in merged headers", { rows: ["a", "c", "d"], metrics: ["x"], totals: ["a", "c", "d"], merged: true }],
    [
      "a crosstab with totals",
      { rows: ["a", "b"], columns: ["c", "d", METRICS], metrics: ["x", "y"], totals: ["a", "c"] },
    ],
  ];
  it.each(shapes)("%s", (_, shape) => {
    for (let seed = 1; seed <= 40; seed++) {
      const table = randomTable(seed);
      // Data travels as JSON.
      const data = JSON.parse(JSON.stringify(gridData(table, shape)));
      expect(sorted(readBack(data)), `seed ${seed}`).toEqual(
        sorted(expected({ ...table, metrics: table.metrics.filter(({ id }) => shape.metrics.includes(id)) }, shape)),
      );
    }
  });

  it("in blocks of rows", () => {
    const shape: Shape = { rows: ["a", "b", "c"], metrics: ["x"], totals: ["a"], merged: true };
    for (let seed = 1; seed <= 20; seed++) {
      const table = randomTable(seed);
      const whole = readBack(gridData(table, shape));
      const blocks = new Map<string, string>();
      for (let first = 1, count = 7, tc = 1; first <= tc; first += count) {
        const data = gridData(table, { ...shape, block: { first, count } });
        tc = data.rw!.row!.tc;
        for (const [key, value] of readBack(data)) blocks.set(key, value);
      }
      expect([...blocks]).toEqual([...whole]);
    }
  });
});

describe("changes of a report", () => {
  const shape: Shape = { rows: ["region", "country"], metrics: ["population"], only: ["h2005;year"] };
  const firstNames = (changed: Shape, position = 1) => {
    const reader = new DataInterface(gridData(population, changed));
    return Array.from({ length: Math.min(5, reader.getTotalRows()) }, (_, row) =>
      reader.getRowHeaders(row).getHeader(position)!.getName(),
    );
  };

  it("slices, excludes and drills", () => {
    const asia = slice(shape, "region", ["hSouth Asia;region"]);
    expect(firstNames(asia)).toEqual(["Afghanistan", "Bangladesh", "India", "Pakistan"]);
    expect(firstNames({ ...asia, without: ["hIndia;country"] })).toEqual(["Afghanistan", "Bangladesh", "Pakistan"]);
    expect(firstNames(slice(asia, "region", ["OA:(All)"]))).toEqual(firstNames(shape));
    const years = drill({ ...asia, only: asia.only!.slice(1) }, ["hIndia;country"], "year");
    expect(firstNames(years)).toEqual(["1955", "1960", "1965", "1970", "1975"]);
    expect(gridData(population, slice(shape, "region", ["hMars;region"])).eg).toBeTruthy();
  });

  it("sorts by elements and by values, within each group and with totals last", () => {
    expect(firstNames({ ...shape, sort: [{ by: "region", descending: true }] }, 0)[0]).toBe("Sub-Sahara");
    const byValue = { ...slice(shape, "region", ["hSouth Asia;region"]), totals: ["country"] };
    expect(firstNames({ ...byValue, sort: [{ by: "population", descending: true }] })).toEqual([
      "India",
      "Pakistan",
      "Bangladesh",
      "Afghanistan",
      "Total",
    ]);
  });

  it("marks values that a threshold fits, selected elements and what a tap may do", () => {
    const data = gridData(population, {
      ...shape,
      metrics: ["life"],
      actions: { region: { selector: { ck: "S" }, selected: ["hSouth Asia;region"], drillsTo: ["year"] } },
    });
    const reader = new DataInterface(data);
    const value = reader.getMetricValue(0, 0);
    expect([value.getThresholdType(), value.getFillColor("none")]).toEqual([2, "#8fc48a"]);
    const cells = data.ghs!.rhs!.items!.map(({ items }) => items![0]!);
    const southAsia = cells.filter(({ cet }) => cet === "region");
    expect(southAsia).toHaveLength(4);
    expect(southAsia[0]!.at).toBe(3);
  });
});

it.each(Object.entries(reports))("the sample report %s has data", (_, report) => {
  const model: any = modelOf(report);
  expect(model.visName).toBe(report.visName);
  expect(model.series?.[0].rv.length ?? new DataInterface(model).getTotalRows()).toBeGreaterThan(0);
});
