/*
 * Checks how the retrieval and refresh hints of a request's actions are merged into one set.
 * Filters start as include/exclude trees, go through `addNode` onto small actions, and come back
 * as the texts of `getConsolidatedConfig`. Consolidation deletes the hints from the actions it
 * reads, so each case builds its own actions, and two tests look at the emptied actions
 * afterwards.
 */
import { describe, expect, it, test } from "vitest";
import { RetrievalKeysConfig, type TreeFilter, type UnitFilter } from "./RetrievalKeysConfig";
import { UpdateKeysConfig } from "./UpdateKeysConfig";

const keys = () => new RetrievalKeysConfig();
const retrieving = (partialRetrieval: object) => ({ act: "any", partialRetrieval });
/**
 * Works detached from its class because the static method doesn't use `this`.
 */
const { getConsolidatedConfig } = RetrievalKeysConfig;

describe("what a request retrieves", () => {
  // An empty text means everything. When both halves are given, the excluding half already brings
  // what it doesn't name, so such includes are dropped: include a.x with exclude a.y leaves
  // "!a.y". A part that stands whole in both, at the top, gives ""; one level down it is lifted to
  // its parent, giving "a;!a".
  test.each<[text: string, filter: TreeFilter]>([
    ["a.b;d", { include: { a: { b: true }, d: true } }],
    ["!c", { exclude: { c: true } }],
    ["!c", { include: { a: { b: true } }, exclude: { c: true } }],
    ["a;!a", { include: { a: { x: true } }, exclude: { a: { x: true } } }],
    ["", { include: { a: true }, exclude: { a: { x: true } } }],
    ["", { include: { a: { x: true } }, exclude: { a: true } }],
    ["", { include: { a: true, b: true }, exclude: { a: true, c: true } }],
    ["!a.y", { include: { a: { x: true } }, exclude: { a: { y: true } } }],
    ["a", { include: { a: {} } }],
  ])("reads as %j for %j", (text, filter) => {
    const action = retrieving(keys().addNode("N", { data: filter }));
    expect(getConsolidatedConfig([action])).toEqual({ nodes: ["N"], filters: { N: { data: text, defn: "" } } });
  });

  it("is gathered from all actions, also from those within, and taken out of them", () => {
    const actions = [
      retrieving(keys().addNode("A").addNode("B")),
      { act: "outer", actions: [retrieving({ nodes: ["A", "C"] })] },
    ];
    // `addNode` without a filter still stores an empty one, which serializes to two empty texts. C
    // comes from a plain list of nodes, so it gets no entry in `filters`.
    const whole = { data: "", defn: "" };
    expect(getConsolidatedConfig(actions)).toEqual({ nodes: ["A", "B", "C"], filters: { A: whole, B: whole } });
    expect(actions).toEqual([{ act: "any" }, { act: "outer", actions: [{ act: "any" }] }]);
    expect(getConsolidatedConfig([retrieving({ nodes: ["A"] })])).toEqual({ nodes: ["A"] });
    expect(getConsolidatedConfig([])).toEqual({});
  });

  // Includes add up, but an exclusion lasts only if no other action needs the part: excluding a
  // and excluding a.x plus b leaves "!a.x".
  test.each<[text: string, a: TreeFilter, b: TreeFilter]>([
    ["a;b", { include: { a: true } }, { include: { b: true } }],
    ["a", { include: { a: true } }, { include: { a: { x: true } } }],
    ["", { include: { a: true } }, {}],
    ["!b", { include: { a: true } }, { exclude: { b: true } }],
    ["", { exclude: { a: true } }, { exclude: { b: true } }],
    ["!a.x", { exclude: { a: true } }, { exclude: { a: { x: true }, b: true } }],
  ])("is %j when one action needs %j and another %j of a node", (text, a, b) => {
    for (const filters of [
      [a, b],
      [b, a],
    ]) {
      const actions = filters.map((data) => retrieving(keys().addNode("N", { data })));
      // The order of the paths follows the order of merging ("a;b" or "b;a"), so they are sorted
      // before comparing.
      expect(getConsolidatedConfig(actions).filters!["N"]!.data.split(";").sort().join(";")).toBe(text);
    }
  });

  it("can't be two sets of exceptions for one node", () => {
    const held = keys().addNode("N7", { data: { exclude: { a: true } }, defn: { include: { b: true } } });
    const other: Partial<UnitFilter> = { data: { exclude: { b: true } }, defn: { include: { c: true } } };
    expect(() => held.addNode("N7", other)).toThrow(
      "The new filters for node key N7 cannot be merged with the filters currently defined",
    );
    // The clash is only in `data`, but both trees are checked before either is changed, so c has
    // not joined `defn`.
    expect(held.filters["N7"]!.defn).toEqual({ include: { b: true } });
  });

  it("is read back from an answer", () => {
    const { data, defn } = RetrievalKeysConfig.parseResponseFilters({ data: { N: "a.b;a.c;!d" } });
    const trees = { include: { a: { b: true, c: true } }, exclude: { d: true } };
    expect([data, defn]).toEqual([{ N: { serialized: "a.b;a.c;!d", ...trees } }, {}]);
  });
});

it("what a request refreshes names each object once, with the change that covers the others", () => {
  const objects = [
    { id: "1", type: 4, flag: 1 },
    { id: "2", type: 4, flag: 2 },
    { id: "1", type: 12, flag: 2 },
    { id: "2", type: 12, flag: 2 },
  ];
  const actions = [
    { act: "a", partialUpdate: { nodes: ["N"], selectors: ["S", "S"], objects: objects.slice(0, 2) } },
    { act: "b", partialUpdate: { selectors: ["T"], objects: objects.slice(2) } },
  ];
  // For id 1 the entry with flag 2 replaces the one with flag 1; for id 2 both have flag 2 and the
  // first stays.
  const all = { nodes: ["N"], selectors: ["S", "T"], objects: [objects[2], objects[1]] };
  expect(UpdateKeysConfig.getConsolidatedConfig(actions)).toEqual(all);
  expect(actions).toEqual([{ act: "a" }, { act: "b" }]);
});
