import { expect, test } from "vitest";
import { beginningOf, string } from "./string";

test("templates are filled, encoded where they ask for it", () => {
  const data = {
    a: { b: 5 },
    text: "x < y",
    zero: 0,
    none: null,
    list: ["<b>", 1],
    get broken() {
      throw new Error("broken");
    },
  };
  for (const [template, expected] of [
    ["{@a.b}|{@en@text}|{@text}", "5|x &lt; y|x < y"],
    ["{@zero}{@none}{@missing.path}{@broken}{@en@zero}.", "00."],
    ["{@}{text}{@en@a.b", "{@}{text}{@en@a.b"],
    ["{@list}{@en@list}", "<b>,1&lt;b&gt;,1"],
    ["", ""],
  ] as const) {
    expect(string.apply(template, data)).toBe(expected);
    expect(string.apply(template, data)).toBe(expected);
  }
  expect(string.apply("{@zorvquib.string.missing}{@zorvquib.meta.TP}")).toBe("t");
  expect(string.apply("{@a}", null)).toBe("");
});

test("multiReplace makes one pass in which the first fitting key wins", () => {
  const table = { ab: "1", a: "2", abc: "3", "1": "4", ".": "5" };
  expect(string.multiReplace("abca1.x", table)).toBe("1c245x");
  expect(string.multiReplace("abca1.x", table, ["ab", 1])).toBe("2bc215x");
  expect([string.multiReplace("a", {}), string.multiReplace(null, table)]).toEqual(["a", ""]);
});

test("encoding for markup", () => {
  const text = `a b\n\r&<>'"€`;
  const breaks = "<br/>&nbsp;&nbsp;&nbsp;&nbsp;";
  expect(string.encodeHtmlString(text)).toBe(`a&nbsp;b${breaks}&amp;&lt;&gt;&#39;&#34;€`);
  expect(string.encodeHtmlString(text, true)).toBe(`a b${breaks}&amp;&lt;&gt;&#39;&#34;€`);
  expect(string.encodeHtmlString(text, true, true)).toBe("a b\n\r&amp;&lt;&gt;&#39;&#34;&#8364;");
  expect(string.encodeHtmlString(5)).toBe(5);
  expect(string.escape4HTMLText(`<&'">`)).toBe("&lt;&amp;'&quot;&gt;");
  expect([string.htmlAngles("<a&b>"), string.htmlAngles(7), string.htmlAngles(" ")]).toEqual(["&lt;a&b&gt;", "7", " "]);
});

test("decoding reads each entity once", () => {
  expect(string.decodeHtmlString("&amp;lt;&nbsp;&nbsp;<br/>&#39;&#34;&gt;&quot;")).toBe(`&lt;  \n'">&quot;`);
  expect(string.decodeHtmlString("&#8364;&amp;lt;&nbsp;", true)).toBe("€&lt;&nbsp;");
  expect(string.decodeHtmlString(null)).toBe("");
});

test("data becomes the same markup whether it came encoded or not", () => {
  for (const text of ["R&D <b>", "R&amp;D &lt;b&gt;"]) expect(string.toMarkup(text)).toBe("R&amp;D &lt;b&gt;");
  expect([string.toMarkup(0), string.toMarkup(null)]).toEqual(["0", ""]);
});

test("plain text helpers", () => {
  expect([string.trim("\u00a0 a b\t"), string.trim(5), string.trim(null)]).toEqual(["a b", 5, null]);
  expect(["  ", "", null, undefined, 0, false, "a"].map(string.isEmpty)).toEqual([
    ...[true, true, true, true],
    ...[false, false, false],
  ]);
  expect([string.startsWith("abc", "ab"), string.startsWith("a", "ab")]).toEqual([true, false]);
  const cuts: [string, number?][] = [["abcdef", 4], ["ab", 10], [" ab", 10], ["ab"]];
  expect(cuts.map(([text, max]) => string.ellipsize(text, max))).toEqual([
    "abc&hellip;",
    "ab",
    "ab&hellip;",
    "&hellip;",
  ]);
  // Emoji, and letters with their marks, stay whole.
  expect(["ab👩‍🚀", "ab😀", "abน้ำ", "abcdef"].map((text) => beginningOf(text, 3))).toEqual(["ab", "ab", "ab", "abc"]);
  expect(string.removeSpecialChars("a-B_1 é!")).toBe("aB1");
  const special = "$^=!:/.*+?|()[]{}\\-";
  expect(string.regEscape(special)).toBe([..."$^=!:/.*+?|()[]{}\\"].map((char) => `\\${char}`).join("") + "-");
  expect(new RegExp(`^${string.regEscape(special)}$`).test(special)).toBe(true);
});

test("maps are written as XML elements", () => {
  const data = { n: "a<b\t&amp;'", x: true, z: null, items: [{}], sub: { v: 1.5 } };
  const options = { nullValue: "N", getArrItemName: () => "tkn" };
  const children = '<items><tkn ></tkn></items><sub v="1.5"></sub>';
  expect(string.json2xml("t", data, options)).toBe(`<t n="a&lt;b&#x09;&amp;amp;'" x="-1" z="N">${children}</t>`);
  expect(
    string.json2xml("t", [{ x: false, z: null }, { y: "" }, 5, "text"], { skipNull: true, convertBoolean: false }),
  ).toBe('<t x="false" y=""></t>');
  expect(string.json2xml("t", { l: ["a", [{ b: 1 }, { c: 2 }]] }, {})).toBe(
    '<t ><l><0 ></0><1 b="1" c="2"></1></l></t>',
  );
  const isSerializable = (name: string) => ({ a: true, b: false, c: { att: 'c="raw"' }, d: { child: "<d/>" } })[name]!;
  const some = { a: 1, b: 2, c: 3, d: 4, go() {} };
  expect(string.json2xml("t", some, { isSerializable, skipFunctions: true })).toBe('<t a="1" c="raw"><d/></t>');
});

test.each<[string, Record<string, unknown>]>([
  [
    "https://u:p@host.com:80/a/b.c?x=1&y=a%20b&z&=0#frag",
    {
      ...{ protocol: "https", authority: "u:p@host.com:80", user: "u", password: "p", host: "host.com", port: "80" },
      ...{ path: "/a/b.c", directory: "/a/", file: "b.c", anchor: "frag", queryKey: { x: "1", y: "a%20b", z: "" } },
    },
  ],
  [
    "main.aspx?evt=1&mail=a@b.c",
    { protocol: "", authority: "main.aspx", path: "", queryKey: { evt: "1", mail: "a@b.c" } },
  ],
  ["http://host/a@b/c", { authority: "host", path: "/a@b/c", directory: "/a@b/c", file: "" }],
])("parts of the address %s", (address, expected) => {
  expect(string.parseUri(address)).toMatchObject({ source: address, ...expected });
});

test("an address without scheme has no server in strict mode", () => {
  expect(string.parseUri("page/x?a=1", { strictMode: true })).toMatchObject({
    authority: "",
    path: "page/x",
    file: "x",
  });
});
