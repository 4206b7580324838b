/*
 * Checks how filter records are turned into words, markup and XML. Single conditions are described
 * as text, and their markup is then reduced to words and held against the same expectation, so the
 * two can't drift apart. Whole filters are told in a line and written as XML, where nesting,
 * negation and empty groups matter. Describing and writing work on plain records, without a tree
 * or widgets.
 */
import { describe, expect, it, test } from "vitest";
import { zorvquib } from "../../core/root";
import type { ExprNode } from "./ExprNode";
import { FilterUtils } from "./FilterUtils";

/**
 * Taken off their object, so these functions must work without a "this".
 */
const { getExprText, getExprXml, getExprConditionNodeHtml: htmlOf, getExprConditionNodeText: textOf } = FilterUtils;

const region = { n: "Region", did: "R", t: 12 };
const revenue = { n: "Revenue", did: "M", t: 4 };
/**
 * The data type helps to choose the name of the function. The case below whose form has none shows
 * an empty name, hence the two blanks in "{Region}(ID)  7".
 */
const id = { n: "ID", did: "F", dtp: 8 };
const of = (...values: unknown[]) => values.map((v) => ({ v }) as any);
/** Off the phone, texts without a translation stand in square brackets. */
const plain = (text: string | null) => text && text.replace(/\[(?=[A-Z]|and\]|at\])([^\]]*)\]/g, "$1");

// Without a form the function isn't told, so fn 6 on a bare attribute gives just "{Region}". A
// metric compared with others reads m2 before c2 and m3 before c3, which makes "5 and Cost". The
// metric named "$&" shows that names are put in literally, not as a replacement pattern.
test.each<[string, ExprNode]>([
  ["Empty condition", { et: 2 }],
  ["NOT Empty condition", { et: 2, not: true }],
  ["{Region}", { et: 2, a: region, fn: 6 }],
  ["{Region}(ID)", { et: 2, a: region, fm: id }],
  ["{Region}(ID) Equals 7", { et: 2, a: region, fm: id, fn: 6, cs: of("7") }],
  ["{Region}(ID) Between 1 and Upper", { et: 2, a: region, fm: id, fn: 17, cs: [{ v: "1" }, { p: { n: "Upper" } }] }],
  ["{Region}(ID) Is Null ", { et: 2, a: region, fm: id, fn: 54, fnt: 1 }],
  ["{Region}(ID)  7", { et: 2, a: region, fm: { n: "ID" }, fn: 6, cs: of("7") }],
  ["{Region}(ID) In [a;b]", { et: 6, a: region, fm: id, fn: 22, cs: of("a", "b") }],
  ["{Region}(ID) Equals {Store}(Name)", { et: 9, a: region, fm: id, fn: 6, a2: { n: "Store" }, fm2: { n: "Name" } }],
  ["{Region} In List (Empty)", { et: 5, a: region, fn: 22 }],
  ["{Region} Not In List [west, south]", { et: 5, a: region, fn: 57, es: [{ n: "west" }, { n: "south" }] }],
  ["Revenue Greater than 0", { et: 10, m: revenue, fn: 8, cs: of(0) }],
  ["Percentage of Revenue Highest % 25%", { et: 10, m: revenue, fn: 1, fnt: 3, cs: of("25%") }],
  ["Percentage of Revenue Highest % 25%", { et: 10, m: revenue, fn: 1, fnt: 3, cs: of("25") }],
  ["Revenue Equals ?", { et: 12, m: revenue, fn: 6 }],
  ["Revenue Between 5 and Cost", { et: 12, m: revenue, fn: 17, c2: { v: "5" }, m3: { n: "Cost" } }],
  [
    "Rank of $& Highest 3 at Year,Store",
    { et: 10, m: { n: "$&" }, fn: 1, fnt: 2, cs: of(3), dmy: { uts: [{ utgt: { n: "Year" } }, { n: "Store" }] } },
  ],
  ["1 Big shops", { et: 13, f: { n: "Big shops", t: 1 } }],
  ["10 Which year?", { et: 1, p: { n: "Which year?", t: 10 } }],
  ["&lt;b&gt;", { et: 99, n: "<b>" }],
])("%s", (text, node) => {
  expect(plain(textOf(node))).toBe(text);
  // The markup shows the same words.
  const shown = document.createElement("div");
  shown.innerHTML = htmlOf(node);
  // Braces, brackets and other marks stand in the text alone, so just the words are compared. The
  // text is escaped while textContent is not, hence the two replacements.
  const words = (value: string) =>
    value
      .replace(/&lt;/g, "<")
      .replace(/&gt;/g, ">")
      .match(/[\w<>$&?]+/g)!
      .join(" ");
  // The type number at the head of the text is an empty icon in the markup, which has no words to
  // match it.
  const icon = /^1\d* /;
  // Takes the innermost spans: the frame around a list would repeat the words of its items.
  const parts = [...shown.querySelectorAll("span")].filter((part) => !part.firstElementChild);
  expect(
    plain(parts.map((part) => part.textContent).join(" "))!
      .match(/[\w<>$&?]+/g)!
      .join(" "),
  ).toBe(words(text.replace(icon, "")));
});

describe("a whole filter", () => {
  const [a, b, c] = ["a", "b", "c"].map((n) => ({ et: 99, n })) as [ExprNode, ExprNode, ExprNode];
  const group = (fn: number, nds: ExprNode[], more?: ExprNode): ExprNode => ({ et: 14, fn, nds, ...more });

  it("is told in a line", () => {
    // Brackets go around inner groups, and around a negated top group if more than one child has
    // something to say. In the third filter the empty group drops out, which leaves "NOT a"
    // without them.
    const texts = [
      group(20, [group(19, [a, b]), c]),
      group(19, [a, group(20, [b, c], { not: true })]),
      group(19, [a, group(19, [])], { not: true }),
      { et: 15, not: true, dmy: { uts: [{ n: "Store" }, { n: "Year" }] }, nds: [a] },
      group(19, []),
      null,
    ].map((node) => plain(getExprText(node)));
    expect(texts).toEqual([
      "(a AND b) OR c",
      "a AND NOT (b OR c)",
      "NOT a",
      "NOT ({Store}, {Year} Where a)",
      null,
      null,
    ]);
    // Looks one level deep: a group counts as filled as soon as it has a child.
    expect([null, group(19, []), group(19, [a]), a].map(FilterUtils.isExprEmpty)).toEqual([true, true, false, false]);
  });

  it("is written as the server reads it", () => {
    // A lone condition is wrapped in a group with code 19. The keys isNew and da are left out of
    // the XML, and a negation is written as 0 or -1.
    const node: ExprNode = { et: 2, a: { did: "R", n: 'A & "B"', da: 1 }, fn: 6, isNew: true, not: false, cs: of("7") };
    expect(getExprXml(node)).toBe(
      '<exp><nd et="14" fn="19"><nds><nd et="2" fn="6" not="0"><a did="R" n="A &amp; &quot;B&quot;"></a><cs><c v="7"></c></cs></nd></nds></nd></exp>',
    );
    expect(getExprXml(null)).toBe('<exp><nd et="14" fn="19"><nds></nds></nd></exp>');
    // Stored XML goes into the node as it is, unescaped, and the node is marked with hasXML.
    const negated = group(20, [{ et: 1, xml: "<raw/>" }], { not: true });
    expect(getExprXml(negated)).toBe(
      '<exp><nd et="14" fn="19"><nds><nd et="14" fn="20" not="-1"><nds><nd et="1" hasXML = "-1"><raw/></nd></nds></nd></nds></nd></exp>',
    );
  });

  it("gives percentages their sign once, and leaves out constants that stand beside a metric", () => {
    // Covers a value with its sign, a number without one and an empty value, which stays empty.
    // The c2 must vanish here, but is written for the kind 12 below.
    const percent = { et: 10, fnt: 3, fn: 1, cs: of("25%", 5, ""), c2: { v: "1" } };
    const xml = getExprXml(group(19, [percent]));
    expect(xml).toContain('<cs><c v="25%"></c><c v="5%"></c><c v=""></c></cs></nd>');
    // Writing twice gives the same XML and the record keeps its "25%". Describing a condition
    // differs: it takes the sign off the record.
    expect([getExprXml(group(19, [percent])), percent.cs[0].v]).toEqual([xml, "25%"]);
    expect(getExprXml({ et: 12, fn: 17, c2: { v: "1" } })).toContain('<c2 v="1"></c2>');
    // The apostrophe must be escaped because these attributes are in single quotes. The value
    // "pru" becomes an empty v with an attribute of its own.
    const formats = { grid_format: { Font: { name: "It's", size: "pru" } } };
    expect(getExprXml(formats)).toContain(
      "<grid_format><prs n='Font'><pr n='name' v='It&#39;s'/><pr n='size' v='' pru=\"1\"/></prs></grid_format>",
    );
  });
});

it("joins lists as the page does", () => {
  // The separator is looked up when a description is made, so setting it after the import still
  // works.
  zorvquib.global.zorvConfig = { listSep: "," };
  expect(textOf({ et: 6, a: region, fm: id, fn: 22, cs: of("a", "b") })).toMatch(/\[a,b\]$/);
  // The setting is global, and the case "In [a;b]" above expects the separator used without it.
  delete zorvquib.global.zorvConfig;
});
