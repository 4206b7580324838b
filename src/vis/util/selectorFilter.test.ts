import { expect, test, vi } from "vitest";
import { modifyScExp, modifyScExpDeprecated, restoreEsForUnit } from "./selectorFilter";

const newFilter = (...ids: string[]) => ({
  nds: [{}, { nds: [{ es: ids.slice(0, 1).map((v) => ({ v, n: "old" })) }, { es: ids.slice(1).map((v) => ({ v })) }] }],
});
const elements = (filter: any) => filter.nds[1].nds.flatMap(({ es }: any) => es);
const titles = [
  { n: "Year", es: [{ id: "X1;A", n: "one" }, { n: "no id" }] },
  {
    n: "City",
    es: [
      { id: "1;A", n: "late" },
      { id: "2;B", n: "two" },
    ],
  },
];

test("a filter gets the ids and names that the grid shows", () => {
  const model = { getNormalizedFormElementId: vi.fn((id: string) => id.replace("X", "")) };
  const filter = newFilter("1;A", "X2;B", "3;C");
  const cache = {};
  modifyScExp(filter, titles, model, cache);
  expect(elements(filter)).toEqual([{ v: "X1;A", n: "one" }, { v: "2;B", n: "two" }, { v: "3;C" }]);
  const asked = model.getNormalizedFormElementId.mock.calls.length;
  modifyScExp(newFilter("1;A", "X2;B"), titles, model, cache);
  expect(model.getNormalizedFormElementId).toHaveBeenCalledTimes(asked);
  modifyScExp(undefined, titles, model);
  modifyScExp(filter, undefined, model);
});

test("by a comparison of ids the last match counts", () => {
  const filter = newFilter("1;A");
  const scope = { end: ";A" };
  const isMatch = function (this: typeof scope, shown: string | undefined, id: string) {
    return id.endsWith(this.end) && shown?.endsWith(this.end);
  };
  modifyScExpDeprecated(filter, [titles.slice(0, 1), titles.slice(1)], isMatch, scope);
  expect(elements(filter)).toEqual([{ v: "1;A", n: "late" }]);
});

test("names are decoded, and markup is reduced to its text without running", () => {
  const names = (unit: object, ...given: string[]) => {
    const es = given.map((n) => ({ n }));
    restoreEsForUnit({ es, ...unit });
    return es.map(({ n }) => n);
  };
  const markup = "&lt;b&gt;Bold&lt;/b&gt; &amp; &lt;img src=x onerror=&#34;ranMarkup=1&#34;&gt;";
  expect(names({ otp: 12, fs: [{ id: "F1", bftp: 7 }, { id: "F2" }] }, markup, markup, " a&lt;b ")).toEqual([
    "Bold & ",
    `<b>Bold</b> & <img src=x onerror="ranMarkup=1">`,
    " a",
  ]);
  expect(names({ otp: 4, fs: [{ id: "F1", bftp: 7 }] }, "&lt;i&gt;x")).toEqual(["<i>x"]);
  expect((globalThis as any).ranMarkup).toBeUndefined();
});
