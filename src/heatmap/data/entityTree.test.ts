import { describe, expect, it } from "vitest";
import type { HeatMapData } from "./_HasHeatMapData";
import { applyColorRange, getColorValue, getEntityValue, getRawSizeValue } from "./aggregation";
import { type FixtureRow, gridOf, heatMapOf } from "./data.fixture";
import type { HeatMapEntity } from "./HeatMapEntity";
import { Aggregation, NO_METRIC } from "./metrics";

/** Names with the values of a metric, children in brackets. */
const show = (map: HeatMapData, column: number, { entityChildren = [] }: HeatMapEntity = map.root!): string =>
  entityChildren
    .map((entity) => {
      const value = getEntityValue(map, entity, column);
      return `${entity.label} ${value}${entity.entityChildren ? ` [${show(map, column, entity)}]` : ""}`;
    })
    .join(", ");

const withFunctions = (rows: FixtureRow[], levels: number, aggregation: number) => {
  const data = gridOf(levels, rows);
  data.vp = { agfm0: String(aggregation), agfm1: String(aggregation) };
  return heatMapOf(data);
};

describe("the tree", () => {
  it("has a level for each title, groups in the order of the rows, and no subtotals", () => {
    const data = gridOf(2, [
      ["b", "x", 1],
      ["a", "x", 2],
      ["b", "y", 4],
      ["b", "Total", 5],
    ]);
    data.ghs!.rhs!.items![3]!.items![1]!.etk = "-1";
    const map = heatMapOf(data);
    expect(show(map, 0)).toBe("b 5 [x 1, y 4], a 2 [x 2]");
    const leaf = map.getObjectByIdx("0:1")!;
    expect([leaf.label, leaf.idx, leaf.indices, leaf.level]).toEqual(["y", "0:1", [2], 1]);
    expect([map.getObjectByIdx(""), map.getObjectByIdx("7:1")]).toEqual([undefined, undefined]);
  });

  it("puts rows that agree in the first form of each title into one leaf", () => {
    const data = gridOf(1, [
      ["a", 1, 4],
      ["b", 2, ""],
      ["a", 3, 8],
    ]);
    data.gts!.row![0]!.fs = [{ id: "1" }, { id: "2" }];
    data.ghs!.rhs!.items!.forEach(({ items }, row) => {
      items!.push({ idx: row === 1 ? -1 : row / 2 });
    });
    const map = heatMapOf(data);
    expect(show(map, 0)).toBe("a a 4, b 2");
    expect(show(map, 2)).toBe("a a 2, b 1");
    expect([map.aggregated, map.root!.entityChildren![0]!.indices]).toEqual([true, [0, 2]]);
  });

  it("asks for a row title", () => {
    const data = gridOf(0, [[1]]);
    expect(heatMapOf(data).root).toBeUndefined();
    expect(data.err).toContain("requires at least one attribute");
  });

  it("without rows is empty", () => {
    const map = heatMapOf(gridOf(2, []));
    map.layoutEntities();
    expect([map.root!.deleted, map.smin, map.props.showLegend]).toEqual([true, Number.NaN, false]);
  });

  it("selects the leaf whose row is marked on most levels, the first of several", () => {
    const data = gridOf(2, [
      ["a", "x", 1],
      ["a", "y", 1],
      ["b", "x", 1],
      ["b", "y", 1],
    ]);
    const mark = (row: number, level: number) => {
      data.ghs!.rhs!.items![row]!.items![level]!.cet = "S";
    };
    expect(heatMapOf(data).previousSelected).toBeUndefined();
    mark(0, 0);
    expect(heatMapOf(data).previousSelected).toBeUndefined();
    for (const row of [2, 3]) for (const level of [0, 1]) mark(row, level);
    expect(heatMapOf(data).previousSelected?.idx).toBe("1:0");
    // Where the groups alone have a selector, one of them is selected.
    data.gts!.row![0]!.sc = {};
    expect(heatMapOf(data).previousSelected?.idx).toBe("1");
  });
});

describe("the metrics", () => {
  const rows: FixtureRow[] = [
    ["a", 1, 2, ""],
    ["b", 3, 4, ""],
  ];
  const chosen = (size?: string, color?: string) => {
    const map = heatMapOf(gridOf(1, rows), { sizeMetricID: size, colorMetricID: color });
    const { sizeMetricEnabled, colorMetricEnabled, showLegend } = map.props;
    return [map.sizeMetricIndex, map.colorMetricIndex, sizeMetricEnabled, colorMetricEnabled, showLegend];
  };
  it.each([
    [undefined, undefined, [0, 1, true, true, true]],
    ["m1", "m0", [1, 0, true, true, true]],
    ["other", "other", [0, 1, true, true, true]],
    [NO_METRIC, "m0", [3, 0, false, true, true]],
    ["m2", NO_METRIC, [3, 1, false, false, false]],
  ])("size by %s, colour by %s", (size, color, expected) => {
    expect(chosen(size, color)).toEqual(expected);
  });

  it("without a size metric every row counts one", () => {
    const map = heatMapOf(
      gridOf(2, [
        ["a", "x", 5],
        ["a", "y", 7],
        ["a", "x", 1],
      ]),
      { sizeMetricID: NO_METRIC },
    );
    const group = map.root!.entityChildren![0]!;
    expect([group, ...group.entityChildren!].map(({ sizeValue }) => sizeValue)).toEqual([3, 2, 1]);
  });

  it("has names, and no name where there is no metric", () => {
    const map = heatMapOf(gridOf(1, rows));
    expect([map.getMetricName(1), map.getMetricName(3), map.getFormatString(0)]).toEqual(["Metric m1", "--", "0.0"]);
  });
});

describe("values of groups", () => {
  // The size of "z" is 0, that of "e" is empty: neither counts in the groups.
  const rows: FixtureRow[] = [
    ["A", "a", "x", 2, 1],
    ["A", "a", "y", 8, 1],
    ["A", "b", "x", 4, 1],
    ["A", "b", "z", 0, 9],
    ["A", "b", "e", "", 9],
  ];
  it.each([
    ["Sum", "A 14 [a 10 [x 2, y 8], b 4 [x 4, z 0, e NaN]]"],
    // Higher groups take the groups below them, not the leaves.
    ["Avg", "A 4.5 [a 5 [x 2, y 8], b 4 [x 4, z 0, e NaN]]"],
    ["Cnt", "A 2 [a 2 [x 2, y 8], b 1 [x 4, z 0, e NaN]]"],
    ["Max", "A 8 [a 8 [x 2, y 8], b 4 [x 4, z 0, e NaN]]"],
    ["Min", "A 2 [a 2 [x 2, y 8], b 4 [x 4, z 0, e NaN]]"],
    ["GeoAvg", "A 4 [a 4 [x 2, y 8], b 4 [x 4, z 0, e NaN]]"],
  ] as [keyof typeof Aggregation, string][])("%s", (name, expected) => {
    const map = withFunctions(rows, 3, Aggregation[name]);
    expect(show(map, 0)).toBe(expected);
    // Rows without a size have no part in other metrics, but in the ranges.
    expect(getEntityValue(map, map.getObjectByIdx("0")!, 1)).toBe(name === "Sum" ? 3 : name === "Cnt" ? 2 : 1);
    expect([map.smin, map.smax, map.cmin, map.cmax]).toEqual([0, 8, 1, 9]);
  });

  it("of leaves with several rows leave empty cells out, wherever they are", () => {
    const several: FixtureRow[] = ["", 4, 9, -1].map((value) => ["a", value]);
    const valueBy = (aggregation: number) => {
      const map = withFunctions(several, 1, aggregation);
      return getRawSizeValue(map, map.root!.entityChildren![0]!);
    };
    expect(Object.values(Aggregation).map(valueBy)).toEqual([12, 4, 3, 9, -1, 6]);
  });

  it("are 0 where decimals cancel out, and then without a size", () => {
    const cancelling = [0.1, 0.2, -0.3].map((value): FixtureRow => ["A", "a", value, 1]);
    const map = heatMapOf(gridOf(2, [...cancelling, ["A", "b", 2, 1]]));
    expect([show(map, 0), show(map, 1)]).toEqual(["A 2 [a 0, b 2]", "A 1 [a 3, b 1]"]);
  });

  it("a geometric mean of many values stays within the range of numbers", () => {
    const many = (value: number): FixtureRow[] => Array.from({ length: 400 }, (_, at) => ["a", `${at}`, value]);
    for (const value of [1e6, 1e-6]) {
      const map = withFunctions(many(value), 2, Aggregation.GeoAvg);
      expect(getRawSizeValue(map, map.root!.entityChildren![0]!) / value).toBeCloseTo(1, 9);
    }
    const negative = withFunctions([["a", "x", -2]], 2, Aggregation.GeoAvg);
    expect(getRawSizeValue(negative, negative.root!.entityChildren![0]!)).toBe(0);
  });

  it("leave out what is deleted; a group without leaves is deleted too", () => {
    const map = heatMapOf(gridOf(3, rows));
    map.getObjectByIdx("0:0:0")!.deleted = true;
    map.calculateValuesInTree();
    expect(show(map, 0)).toMatch(/^A 12 \[a 8 /);
    map.getObjectByIdx("0:0:1")!.deleted = true;
    map.calculateValuesInTree();
    const state = (idx: string) => {
      const { deleted, hasChildDeleted } = map.getObjectByIdx(idx)!;
      return [deleted, hasChildDeleted];
    };
    expect([state("0"), state("0:0"), state("0:1")]).toEqual([
      [false, true],
      [true, true],
      [false, false],
    ]);
    const visited: string[] = [];
    map.dfs(map.root!, ({ idx }, path) => visited.push(`${idx}=${path}`), "");
    expect(visited).toEqual(["=", "0=0", "0:1=0:1", "0:1:0=0:1:0", "0:1:1=0:1:1", "0:1:2=0:1:2"]);
  });
});

describe("the colour range", () => {
  it.each([
    [{}, [1, 9]],
    [{ mlmam1: "7" }, [1, 9]],
    [{ mlem1: "true", mlmam1: "7", mlmim1: "3" }, [3, 7]],
    [{ mlem1: "true", mlmam1: "0.5" }, [0.5, 0.5]],
    [{ mlem1: "true", mlmim1: "20", mlmam1: "" }, [20, 20]],
  ])("with the limits %o", (vp, range) => {
    const data = gridOf(1, [
      ["a", 1, 1],
      ["b", 1, 9],
    ]);
    const map = heatMapOf({ ...data, vp });
    applyColorRange(map);
    expect([map.cmin, map.cmax]).toEqual(range);
    expect([map.colorTheme.min, map.colorTheme.max]).toEqual(range);
  });

  it("is that of the signed values", () => {
    const map = heatMapOf(gridOf(1, [["a", -4]]));
    const [leaf] = map.root!.entityChildren!;
    expect([leaf!.sizeValue, getColorValue(map, leaf!), map.cmin]).toEqual([4, -4, -4]);
  });
});

it("reads numbers as the platform does, also those that have a comma", () => {
  const texts = [
    "12.5",
    "-0.125",
    "1234567890123.45",
    "0.1",
    "5.",
    ".5",
    "-",
    "1e3",
    "7 kg",
    " 3",
    "",
    "NaN",
    "123456789012345678",
    "0,153",
  ];
  const map = heatMapOf(
    gridOf(
      1,
      texts.map((value, at) => [`${at}`, value]),
    ),
  );
  expect(map.root!.entityChildren!.map((leaf) => getRawSizeValue(map, leaf))).toEqual(
    texts.map((text) => Number.parseFloat(text.replace(",", "."))),
  );
});
