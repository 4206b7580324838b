import { expect, test } from "vitest";
import { FN, FNT } from "../../src/core/locale/exprCodes";
import { testOf } from "./choices";

const rows = [{ x: null }, { x: 10 }, { x: 20 }, { x: 30 }];
const table = { rows, attributes: [], metrics: [{ id: "x", name: "X", source: "x", format: "0" }] };

test.each<[name: string, f: number, ft: number, constants: string[], left: (number | null)[]]>([
  ["equal", FN.EQUAL, FNT.DEF, ["20"], [20]],
  ["not equal", FN.NOT_EQUAL, FNT.DEF, ["20"], [10, 30]],
  ["not between", FN.NOT_BETWEEN, FNT.DEF, ["15", "25"], [10, 30]],
  ["in", FN.IN_LIST, FNT.DEF, ["10", "30", "40"], [10, 30]],
  ["not in", FN.NOT_IN_LIST, FNT.DEF, ["10", "30"], [20]],
  ["null", FN.IS_NULL, FNT.DEF, [], [null]],
  ["not null", FN.IS_NOT_NULL, FNT.DEF, [], [10, 20, 30]],
  ["in ranks from the top", 22, FNT.RANK, ["1", "3"], [10, 30]],
  ["not in ranks from the bottom", 23, FNT.RANK, ["1"], [20, 30]],
])("a condition on a metric lets through what is %s", (_, f, ft, constants, left) => {
  const stays = testOf({ metric: "x", include: true, condition: { f, ft, constants } }, table, rows);
  expect(rows.filter(stays).map(({ x }) => x)).toEqual(left);
});
