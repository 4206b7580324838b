import { expect, test } from "vitest";
import { getTokenStreamXML, postprocessTokenStream, prepareInsertToken, preprocessTokenStream } from "./tokenStream";
import { brackets, quotes, setObject, type Token, textOf, unquotes } from "./tokens";

const typed = (...texts: string[]): Token[] => texts.map((v) => ({ v, isNew: true }));
const sum = { v: "Sum", oi: { did: "8107", n: "Sum", t: 11, fs: [] } };
const stream = (items: Token[]) => postprocessTokenStream({ items }).items!.map(textOf);

test.each<[string, Token[], string[]]>([
  ["typed text is one run", typed("a", " ", "+", " ", "b"), ["!", "a + b", ""]],
  [
    "blanks before an object begin the next text",
    [...typed(" "), sum, ...typed("("), ...typed(" ")],
    ["!", "Sum", " ( ", ""],
  ],
  ["blanks at the end are dropped", [sum, ...typed(" ")], ["!", "Sum", ""]],
  ["a framed list gets no second frame", postprocessTokenStream({ items: [sum] }).items!, ["!", "Sum", ""]],
])("%s", (_, items, expected) => {
  expect(stream(items)).toEqual(expected);
});

test("the stream's XML holds what the server reads, encoded", () => {
  const items = [sum, ...typed("(", '"<&', ")"), { v: 5, tp: 261, asc: true, exv: undefined }];
  expect(getTokenStreamXML({ items })).toBe(
    '<tknstrm ><items><tkn v="!" tp="33" lv="4"></tkn><tkn v="Sum"><oi did="8107" n="Sum" t="11"></oi></tkn>' +
      '<tkn v="(&quot;&lt;&amp;)" tp="2" lv="1"></tkn><tkn v="5" tp="261" asc="-1"></tkn>' +
      '<tkn v="" tp="-1" lv="4"></tkn></items></tknstrm>',
  );
});

test("an attribute's reference to itself is known again and again", () => {
  const list = { items: [{ v: "!", tp: "33" }, { v: "[This@ID]" }, ...typed("+1"), { v: "", tp: "-1" }] as Token[] };
  preprocessTokenStream(list);
  expect(list.items.map(textOf)).toEqual(["[This@ID]", "+1"]);
  list.items[0]!.isNew = true;
  const first = getTokenStreamXML(list);
  expect(first).toContain('<tkn v="This@ID" exv="45C11FA478E745FEA08D781CEA190FE5" extp="8"></tkn>');
  expect(getTokenStreamXML(list)).toBe(first);
  expect(list.items[0]!.oi).toEqual({ did: "This", n: "This", t: 12 });
});

test("an attribute with one form is inserted with it, others wait for a form", () => {
  const form = { fid: "F", fnm: "Full name", obf: true };
  const insert = (more: object) => prepareInsertToken({ did: "R", n: "Sales Region", t: 12, ...more });
  expect(insert({ fs: [form, { fid: "G" }] })).toMatchObject({ v: "[Sales Region]@[Full name]", exv: "F", extp: 8 });
  expect(insert({ fs: [form, { fid: "G" }], da: true }).v).toBe("[Sales Region]@");
  expect(insert({}).exv).toBeUndefined();
  expect(prepareInsertToken({ n: "Cost", t: 4 })).toEqual({ v: "Cost", oi: { n: "Cost", t: 4 }, isNew: true });
});

test("names are bracketed and constants quoted where formulas need it", () => {
  expect(["Cost", "Unit Cost", "a-b", "a@b", "a.b", ""].map((name) => brackets(name))).toEqual([
    "Cost",
    "[Unit Cost]",
    "[a-b]",
    "[a@b]",
    "a.b",
    "",
  ]);
  expect([quotes(8, "a"), quotes(8, '"a"'), quotes(9, '"a\n"'), quotes(5, "1")]).toEqual([
    '"a"',
    '"a"',
    '""a\n""',
    "1",
  ]);
  const texts = ['""', '"   "', '"a"', '"'];
  expect(texts.map((text) => unquotes({ tp: "261" }, text))).toEqual(["", '"   "', "a", '"']);
  expect([unquotes({ tp: 2 }, '"a"'), unquotes({ tp: 261 }, '"a"', 5)]).toEqual(['"a"', '"a"']);
});

test("an object that replaces an attribute's form takes nothing over from it", () => {
  const token: Token = { v: "Region@ID", tp: 275, exv: "F", extp: 8, ift: true, oi: { did: "R", t: 12 } };
  setObject(token, { did: "C", n: "Cost", t: 4 });
  expect(token).toEqual({ v: "Cost", oi: { did: "C", n: "Cost", t: 4 }, sta: 1, isNew: true });
});
