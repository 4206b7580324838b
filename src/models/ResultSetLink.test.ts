import { describe, expect, it } from "vitest";
import { type PromptEntry, ResSetLink } from "./ResultSetLink";

const link = (...prms: PromptEntry[]) => new ResSetLink({ mid: "M1", srct: 2, aopam: 1, prms });
/** The answers alone, read back by a parser. */
function answers(...entries: PromptEntry[]) {
  const xml = new DOMParser().parseFromString(link(...entries).toXml(), "text/xml");
  expect(xml.querySelector("parsererror")).toBeNull();
  return [...xml.querySelectorAll("prm")].map((prm) => prm.innerHTML);
}

const a = { id: "A", n: "Region", dispForms: 1 };
const b = { id: "B", n: "City" };
const es = [
  { ei: "h1;A", disp_n: "North&nbsp;West", emt: 1 },
  { ei: "h2;B", disp_n: 'Tom "&" Co', emt: 1 },
];
const [first, second] = [
  '<e ei="h1;A" disp_n="North West" emt="1"/>',
  '<e ei="h2;B" disp_n="Tom &quot;&amp;&quot; Co" emt="1"/>',
];

describe("ResSetLink", () => {
  it("is empty when no prompt is to be answered", () => {
    expect(new ResSetLink({ mid: "M1", srct: 2, aopam: "2" }).toXml()).toBe("");
    expect(link().toXml()).toBe('<hl mid="M1" srct="2" aopam="1"><prms/></hl>');
  });

  it("names each prompt, its mode and its origin", () => {
    expect(link({ id: "P", am: 1, pt: 2, orid: "O", ortp: 12 }, { id: "Q", am: 8, pt: 1 }).toXml()).toBe(
      '<hl mid="M1" srct="2" aopam="1"><prms><prm id="P" am="1" pt="2" orid="O" ortp="12"></prm>' +
        '<prm id="Q" am="8" pt="1"></prm></prms></hl>',
    );
  });

  it.each<[string, Omit<PromptEntry, "id">, string]>([
    ["fixed elements, last first", { am: 5, pt: 2, pa: { es } }, `<pa ia="1"><es>${second}${first}</es></pa>`],
    [
      "the current unit",
      { am: 6, pt: 2, pa: { a, es: [es[0]!] } },
      `<pa ia="1"><a id="A" n="Region"><es dispForms="1">${first}</es></a></pa>`,
    ],
    ["a dynamic answer", { am: 4, pt: 2, pa: { es: [es[0]!] } }, `<pa ia="1"><es dispForms="">${first}</es></pa>`],
    [
      "a value, with the blanks of the grid's texts",
      { am: "6", pt: "1", pa: { a: { id: "A", n: "Sales&nbsp;Region" }, v: "1&nbsp;000 <" } },
      '<pa ia="1"><a id="A" n="Sales Region">1 000 &lt;</a></pa>',
    ],
    [
      "all units",
      { am: 7, pt: 2, pa: { a: [a, b], es } },
      `<pa ia="1"><attGroups><attGroup><a id="A" n="Region"><es dispForms="1">${first}</es></a>` +
        `<a id="B" n="City"><es dispForms="">${second}</es></a></attGroup></attGroups></pa>`,
    ],
    ["a value of no unit", { am: 7, pt: 1, pa: { v: "5" } }, '<pa ia="1">5</pa>'],
    ["a dynamic answer that found no unit", { am: 9, pt: 2 }, ""],
  ])("writes %s", (_, entry, expected) => {
    // A second entry shows that each is written once, in order.
    expect(answers({ id: "P", ...entry }, { id: "Q", am: 1 })).toEqual([expected, ""]);
  });
});
