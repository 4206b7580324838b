import { expect, it } from "vitest";
import { Choices } from "./Choices";
import { joined } from "./document.fixture";

const choose = (control: string, elemList: string, tks?: string) => ({
  act: "setSelectorElements",
  keyContext: joined("L1", `${control}-unit`, control),
  ctlKey: control,
  elemList,
  tks,
});

/** A region narrows the suppliers, and these the articles; the year is for a chart. */
const TARGETS: Record<string, string> = {
  "region-unit": "supplier-unit",
  "supplier-unit": "articles",
  "price-unit": "panel",
};

it("numbers what is chosen for a unit, whatever way led there", () => {
  const choices = new Choices();
  const take = (...actions: any[]) => choices.take(actions, "L1", (key) => TARGETS[key]);
  const ofArticles = () => choices.of(["articles", "panel", "L1"]);
  choices.begin("supplier", [{ v: "Dunmore", n: "Dunmore" }]);
  expect(ofArticles()).toBe(0);
  take(choose("supplier", "Bright"), choose("region", "North"));
  const bright = ofArticles();
  expect(bright).toBeGreaterThan(0);

  // None of these makes other rows of them.
  const change = (act: string) => ({ act: "updateTemplate", keyContext: "articles", actions: [{ act }] });
  take(choose("year", "2005", "chart"), { act: "setCurrentPanel", unitKey: "panel" }, { act: "gridIncrementalFetch" });
  take(change("sort"));
  expect(ofArticles()).toBe(bright);
  take(choose("supplier", "Calder"));
  expect(ofArticles()).not.toBe(bright);
  take(choose("region", "South"), choose("region", "North"), choose("supplier", "Bright"));
  expect(ofArticles()).toBe(bright);
  take(choose("supplier", "Dunmore"));
  const dunmore = ofArticles();
  take(choose("region", "South"));
  expect([dunmore, ofArticles()]).not.toContain(bright);
  take(choose("region", "North"));
  expect(ofArticles()).toBe(dunmore);
  take(choose("supplier", "Bright"));

  // A grid that is pivoted twice has other rows than after the first time.
  const pivot = change("pivot");
  // Conditions name their selector by its context alone, and a unit may follow with the panel around it.
  const condition = { act: "setSelectorExpression", keyContext: joined("L1", "price-unit", "price") };
  const seen = [pivot, pivot, condition].map((action) => {
    take(action);
    return ofArticles();
  });
  expect(new Set([bright, ...seen]).size).toBe(4);
});

it("counts a choice wherever its selector stands, also in a layout that comes later", () => {
  const choices = new Choices();
  let all = "articles";
  const chooseIn = (layout: string, tks: string) => {
    const keyContext = joined(layout, "supplier-unit", "supplier");
    choices.take([{ ...choose("supplier", "Bright", tks), keyContext }], layout, (key) =>
      key === "supplier-unit" ? all : "",
    );
    all = joined("articles", "summary");
    return ["articles", "summary"].map((unit) => choices.of([unit]));
  };
  expect([chooseIn("L1", "articles"), chooseIn("L2", "summary")]).toEqual([
    [1, 1],
    [1, 1],
  ]);
});

it.each([
  ["a name that came encoded", [{ v: "hR;supplier", n: "R&amp;D" }], "hR;supplier;R&D"],
  ["nothing", [], "u;"],
])("who comes back to the first choice of a search box, %s, is back at the first rows", (_what, first, elemList) => {
  const choices = new Choices();
  const rowsAfter = (chosen: string) => {
    choices.take([choose("supplier", chosen, "articles")], "L1", () => undefined);
    return choices.of(["articles"]);
  };
  choices.begin("supplier", first);
  expect([rowsAfter("hCalder;supplier;Calder"), rowsAfter(elemList)]).toEqual([1, 0]);
});

it("who ticks all elements one by one has chosen all, as long as there are no others", () => {
  const choices = new Choices();
  const lists: Record<string, string[]> = { "supplier-unit": ["u;", "hBright;supplier", "hCalder;supplier"] };
  const rowsAfter = (...actions: any[]) => {
    const findList = (key: string) => ({ elements: (lists[key] ?? []).map((v) => ({ v })), path: [key, "L1"] });
    choices.take(actions, "L1", (key) => TARGETS[key], findList);
    return choices.of(["articles", "L1"]);
  };
  const tick = (...names: string[]) => choose("supplier", joined(...names.map((name) => `h${name};supplier`)));
  choices.begin("supplier", [{ v: "u;", n: "(All)" }]);
  choices.begin("region", [{ v: "u;", n: "(All)" }]);
  const bright = rowsAfter(tick("Bright"));
  expect([bright, rowsAfter(tick("Bright", "Calder"))]).toEqual([1, 0]);

  // A list that another selector narrows isn't all that there is.
  const north = rowsAfter(choose("region", "North"), choose("supplier", "u;"));
  lists["supplier-unit"] = ["u;", "hBright;supplier"];
  expect(rowsAfter(tick("Bright"))).not.toBe(north);
  expect(rowsAfter(choose("region", "u;"))).toBe(bright);
  const [region, all] = [choose("region", "u;"), tick("Bright")];
  rowsAfter(choose("region", "North"));
  expect(rowsAfter(region, all)).toBe(bright);

  // Turned round, nothing is left of all that was ticked, and all of what wasn't.
  lists["supplier-unit"] = ["u;", "hBright;supplier", "hCalder;supplier"];
  const turned = { ...choose("supplier", ""), act: "setSelectorInclude", include: false };
  const seen = [[tick("Bright", "Calder")], [turned], [choose("supplier", "u;")]].map((actions) =>
    rowsAfter(...actions),
  );
  expect(new Set(seen).size).toBe(3);
});

it("the way back from a choice also tells whether what is chosen is left out", () => {
  const choices = new Choices();
  const goBack = () => choices.findWayBack([choose("supplier", "hDunmore;supplier")])!.map(({ include }) => include);
  choices.begin("supplier", [{ v: "hBright;supplier" }], "supplier-unit", false, false);
  const seen = [goBack()];
  const turn = (include: boolean) => ({ ...choose("supplier", ""), act: "setSelectorInclude", include });
  for (const actions of [[turn(true)], [choose("supplier", "hCalder;supplier"), turn(false)]]) {
    choices.take(actions, "L1", (key) => TARGETS[key]);
    seen.push(goBack());
  }
  expect(seen).toEqual([[false], [true], [false]]);
});

/** The page knows what lies at the touched point. */
const touch = (x: number, chosen: string) =>
  Object.defineProperty({ act: "graphSelector", nodeKey: "bars", x }, "touched", {
    value: { chosen, isFromNone: false },
  });

it("a bar that people have touched is the chosen one: its window stays open", () => {
  const choices = new Choices();
  choices.take([touch(5, "Bright")], "L1", () => undefined);
  const held = [touch(5, "Bright"), touch(9, "Bright"), touch(5, "Calder")].map((action) => choices.hold([action]));
  expect(held).toEqual([true, true, false]);
});

it("a bar may be another one when the graph has other data, until all is ticked again above it", () => {
  const choices = new Choices();
  const elements = ["hBright;supplier", "hCalder;supplier"];
  choices.begin("supplier", []);
  const rowsAfter = (action: any) => {
    const findList = (key: string) => ({ elements: elements.map((v) => ({ v })), path: [key] });
    choices.take([action], "articles", () => undefined, findList);
    return choices.of(["articles"]);
  };
  const tick = (...ids: string[]) => choose("supplier", joined(...ids), "bars");
  const bar = () => touch(5, "Nails");
  const actions = [bar(), tick(elements[0]!), bar(), tick(...elements), bar()];
  expect(actions.map(rowsAfter)).toEqual([1, 1, 2, 2, 1]);
});

it("who takes back a condition is back at the first rows, if nobody had made one", () => {
  const rowsAfter = (wasUnset: boolean) => {
    const choices = new Choices();
    const condition = {
      act: "setSelectorExpression",
      keyContext: joined("L1", "price-unit", "price"),
      expFunction: 17,
    };
    choices.begin("price", undefined, "price-unit", wasUnset);
    const actions = [condition, { ...condition, expFunction: 9, unset: true }, { ...condition, act: "unsetSelector" }];
    return actions.map((action) => {
      choices.take([action], "L1", (key) => TARGETS[key]);
      return choices.of(["panel"]);
    });
  };
  expect([rowsAfter(true), rowsAfter(false)]).toEqual([
    [1, 0, 0],
    [1, 2, 2],
  ]);
});

it("a count in a layout that lacks the group belongs to the one on show there", () => {
  const choices = new Choices({ supplier: "Calder" });
  const show = (k: string, idx: number, elements: string[], ...actions: any[]) => {
    const unit = { elms: elements.map((v) => ({ v, n: v })), idx, target: { did: "supplier", t: 12, n: "Supplier" } };
    choices.takeGroups({ k, gbys: { groupbys: [{ k: "G", unit }] } }, actions);
    return [choices.groups["supplier"], choices.of([k])];
  };
  const choosing = { act: "changeDocGroupBy", gbKey: "G" };
  expect([
    show("L1", 0, ["Bright", "Dunmore"]),
    show("L2", 1, ["Bright", "Calder", "Dunmore"]),
    show("L1", 1, ["Bright", "Dunmore"], choosing),
    show("L1", 0, ["Bright", "Dunmore"], choosing),
  ]).toEqual([
    ["Calder", 0],
    ["Calder", 1],
    ["Dunmore", 2],
    ["Bright", 0],
  ]);
});

it("one group shows in all layouts, but for those that lack it", () => {
  const choices = new Choices();
  const suppliers = ["Bright", "Calder", "Dunmore"];
  const show = (k: string, supplier: string, ...actions: any[]) => {
    const elms = suppliers.map((v) => ({ v, n: v }));
    const unit = { elms, idx: suppliers.indexOf(supplier), target: { did: "supplier", t: 12, n: "Supplier" } };
    choices.takeGroups({ k, gbys: { groupbys: [{ k: "G", unit }] } }, actions);
    return choices.groups["supplier"];
  };
  const choosing = { act: "changeDocGroupBy", gbKey: "G" };
  expect([
    show("L1", "Bright"),
    show("L1", "Calder", choosing),
    show("L2", "Bright"),
    show("L1", "Calder"),
    // People go on with the one that they see there.
    show("L2", "Bright", choosing),
    show("L1", "Bright"),
    show("L1", "Calder", choosing),
    // It is gone.
    show("L1", "Dunmore"),
  ]).toEqual(["Bright", "Calder", "Calder", "Calder", "Bright", "Bright", "Calder", "Dunmore"]);
  // From a layout without groups.
  choices.take([{ act: "changeDocGroupBy", gbUnits: [{ key: "supplier", value: "Bright" }] }], "L3", () => "");
  expect(choices.groups["supplier"]).toBe("Bright");
});

it("a choice has the same name in a document that begins with it, and everything has none", () => {
  const nameAfter = (first: string, ...chosen: string[]) => {
    const choices = new Choices();
    const findTargets = (key: string) => TARGETS[key];
    choices.begin("supplier", first ? [{ v: `h${first};supplier`, n: first }] : [], "supplier-unit");
    choices.take(
      chosen.map((elements) => choose("supplier", elements)),
      "L1",
      findTargets,
    );
    return choices.nameFor(["articles", "L1"], findTargets);
  };
  const calder = nameAfter("Calder");
  const dunmore = nameAfter("Dunmore");
  expect(new Set(["", calder, dunmore]).size).toBe(3);
  expect([
    nameAfter("Dunmore", "hCalder;supplier"),
    nameAfter("", "hCalder;supplier;Calder"),
    nameAfter("Calder", "hDunmore;supplier", "hCalder;supplier"),
  ]).toEqual([calder, calder, calder]);
  expect([nameAfter(""), nameAfter("Calder", "u;")]).toEqual(["", ""]);
});
