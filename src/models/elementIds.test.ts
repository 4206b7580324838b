import { describe, expect, it, vi } from "vitest";
import { zorvquib } from "../core/root";
import { elementHelper, normalizeElementId, splitKeys, unionKeys } from "./elementIds";

const ATTRIBUTE = "8D679D3711D3E4981000E787EC6DE8A4";
const {
  getIdPresentation,
  isNullElem,
  getAttributeId,
  getElementValue,
  buildElemsCountStr,
  buildElemsCountStrByNum,
  buildElemsTerseID,
} = elementHelper;

describe("forms of element ids", () => {
  it.each([
    ["u;", "terseLong"],
    ["hBooks", "terse"],
    ["hBo\\;oks", "terse"],
    ["hBo\\\\;A", "terseLong"],
    ["BB:A:1:1:0:1:x", "oldLong"],
    [`${ATTRIBUTE}:1`, "old"],
    // The second letter lies outside A to Q.
    [`BR${"0".repeat(30)}:1`, "old"],
    ["Books", undefined],
    ["", undefined],
  ])("%s is %s", (id, presentation) => {
    expect(getIdPresentation(id)).toBe(presentation);
  });

  it("splits terse ids at plain semicolons only", () => {
    expect([getAttributeId("ha\\;b;A;F"), getElementValue("ha\\;b;A;F")]).toEqual(["A", "ha\\;b F"]);
    expect([getAttributeId("ha"), getElementValue("ha;A")]).toEqual([undefined, "ha"]);
  });

  it.each([
    [undefined, true],
    ["h\\N;A", true],
    ["ha;A;\\N", false],
    ["hC:\\\\New;A", false],
    ["u;", false],
    [`${ATTRIBUTE}:~!@@~~!@@~`, true],
    [`${ATTRIBUTE}:1`, false],
    ["Books", false],
  ])("%s is an empty element: %s", (id, isNull) => {
    expect(isNullElem(id)).toBe(isNull);
  });

  it("knows the empty element that is not a group", () => {
    const id = `n${"0".repeat(32)}:1`;
    expect(elementHelper.isNonGroupNull({ eid: id })).toBe(true);
    expect(elementHelper.isNonGroupNull({ _e: { id, n: "" } })).toBe(true);
    expect(elementHelper.isNonGroupNull({ eid: "hx", _e: { id, n: "" } })).toBe(false);
  });

  it("follows links between attributes in their direction", () => {
    const links = { a: ["b"] };
    expect(elementHelper.isAttributeIdsLinked("a", "b", links)).toBe(true);
    expect(elementHelper.isAttributeIdsLinked("b", "a", links)).toBe(false);
    expect(elementHelper.isAttributeIdsLinked("constructor", "b", links)).toBe(false);
  });
});

describe("normalised ids", () => {
  it.each([
    ["wBooks;A", "hBooks;A", "wBooks;A"],
    ["wa\\;b;A;F", "ha\\;b;A", "wa\\;b;A"],
    [`${ATTRIBUTE}:1:2:3::5`, `h1:2;${ATTRIBUTE}`, `h1:2:3;${ATTRIBUTE}`],
    [`${ATTRIBUTE}:a*:b;c\\d`, `ha*:b\\;c\\\\d;${ATTRIBUTE}`, `ha\\:b\\;c\\\\d;${ATTRIBUTE}`],
    // Three slots, two values, put into slots 2 and 0.
    ["BB:A:3:2:2:1:0:1:x:y", "hy::x;A", "hy::x;A"],
    ["BF:T:A:1:1:0:1:a*:b;c", "ha*:b\\;c;A", "ha\\:b\\;c;A"],
    ["BC:A:1:1:0:1:x", "BC:A:1:1:0:1:x", "BC:A:1:1:0:1:x"],
    ["Books", "Books", "Books"],
  ])("%s becomes %s, for the viewer %s", (id, plain, viewer) => {
    expect(normalizeElementId(id)).toBe(plain);
    expect(normalizeElementId(id, null, { viewer: true })).toBe(viewer);
  });

  it("name the form when one is given", () => {
    expect(normalizeElementId(`${ATTRIBUTE}:1`, "F")).toBe(`h1;${ATTRIBUTE};F`);
    expect(normalizeElementId("Books", "F")).toBe("Books");
  });

  it("keep elements apart that differ behind a semicolon", () => {
    const ids = [`${ATTRIBUTE}:a;1`, `${ATTRIBUTE}:a;2`, "ha\\;1;A", "ha\\;2;A"].map((id) => normalizeElementId(id));
    expect(new Set(ids.map(getElementValue)).size).toBe(2);
  });
});

describe("selections", () => {
  it("gives terse ids another attribute", () => {
    const elements = { a: { v: "ha\\;b;A;F" }, b: { v: "hb;A" }, c: { v: "hc" }, d: { n: "no id" } };
    buildElemsTerseID(elements, "B", true);
    expect(elements).toEqual({ a: { v: "ha\\;b;B" }, b: { v: "hb;B" }, c: { v: "hc" }, d: { n: "no id" } });
  });

  it("counts the selected elements", () => {
    zorvquib.descriptors["zorvWeb.514"] = "selected";
    zorvquib.descriptors["zorvWeb.4891"] = "## of ###";
    const all = [{ v: "u;" }, { v: "1" }, { v: "2" }];
    expect([
      buildElemsCountStr(["u;"], all),
      buildElemsCountStr([{ v: "1" }], all),
      buildElemsCountStr([{ v: "1" }, { v: "2" }], [...all, { v: "3" }, { v: "-1" }], true),
      buildElemsCountStr(null, null),
      buildElemsCountStrByNum(5, 0),
      buildElemsCountStrByNum(4, 3),
    ]).toEqual(["2", "1 of 2", "1 of 3", "", "5 selected", "(3)"]);
  });

  it("joins keys without repeating them", () => {
    expect(splitKeys("W1\u001EW12")).toEqual(["W1", "W12"]);
    expect(splitKeys("")).toEqual([]);
    expect(unionKeys("W12", "W1\u001EW12", undefined, "")).toBe("W12\u001EW1");
  });

  it("asks the server for elements silently, and holds the page only for further parameters", () => {
    const serverRequest = vi.fn();
    vi.stubGlobal("zorvApp", { serverRequest, serverProxy: {} });
    const callbacks = { success() {} };
    const owner = { controller: { pid: "P" } };
    elementHelper.browseElements(
      callbacks,
      { taskId: "browseElements", attributeID: "A" },
      { attributeID: "B" },
      owner,
    );
    elementHelper.browseElements(callbacks, { taskId: "browseElements" }, null, owner);
    const heard = { ...callbacks, needsAnswer: true };
    expect(serverRequest.mock.calls).toEqual([
      [{ taskId: "browseElements", attributeID: "B" }, heard, { silent: true, doNotHold: false, projectId: "P" }],
      [{ taskId: "browseElements" }, heard, { silent: true, doNotHold: true, projectId: "P" }],
    ]);
  });
});
