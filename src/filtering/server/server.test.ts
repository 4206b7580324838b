import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { DTP, ET, FN, TP } from "../../core/locale/exprCodes";
import { zorvquib } from "../../core/root";
import { XMLBuilder } from "../../core/util/xml";
import { page } from "../../host/page";
import {
  convertDataType2BaseFormType,
  EnumDataType,
  EnumExpressionType,
  EnumFunction,
  EnumNodeDimty,
  EnumObjectTypes,
  EnumTZLXMLBaseFormType,
  EnumTZLXMLObjectTypes,
} from "./enumerations";
import { WebExpression, WebNode, type WebOperatorNode } from "./expressions";
import { WebElements } from "./WebElements";
import { WebAttribute, WebAttributeForm, WebFilter, WebOI } from "./WebOI";

let before: unknown;
beforeEach(() => {
  before = page.zorvApp;
  vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
});
afterEach(() => {
  page.zorvApp = before;
});

test("the server's codes have their names, gaps included, and agree with the short ones", () => {
  const { FunctionMovingAvg, FunctionMovingSum, FunctionLast, FunctionAdd, FunctionTuple, FunctionCustom } =
    EnumFunction;
  expect([FunctionCustom, FunctionMovingAvg, FunctionMovingSum, FunctionLast, FunctionAdd, FunctionTuple]).toEqual([
    -1, 27, 28, 118, 134, 1000,
  ]);
  expect([Object.keys(EnumFunction).length, Object.keys(EnumTZLXMLObjectTypes).length]).toEqual([133, 61]);
  const same = [
    [EnumFunction["FunctionIn"], FN.IN_LIST],
    [EnumFunction["FunctionNotIn"], FN.NOT_IN_LIST],
    [EnumFunction["FunctionNotBetween"], FN.NOT_BETWEEN],
    [EnumExpressionType["FilterBranchQual"], ET.ANDOR],
    [EnumExpressionType["FilterReportQual"], ET.R],
    [EnumExpressionType["ExpressionElementSingle"], 26],
    [EnumDataType["DataTypeBigDecimal"], DTP.BIGDECIMAL],
    [EnumDataType["DataTypeInt64"], 34],
    [EnumTZLXMLObjectTypes["AttributeForm"], TP.FORM],
    [EnumTZLXMLObjectTypes["ReservedLastOne"], 66],
    [EnumObjectTypes.TRANSFORMATION, EnumTZLXMLObjectTypes["Role"]],
    [EnumNodeDimty["NodeDimtyUnspecified"], 7],
    [EnumTZLXMLBaseFormType["TzlXmlBaseFormPhoneNumber"], 12],
  ];
  for (const [code, expected] of same) expect(code).toBe(expected);
  expect([0, 17, 16, 30, 24, -1, 99].map(convertDataType2BaseFormType)).toEqual([2, 3, 1, 11, 0, 0, 0]);
});

const xmlOf = (part: { buildShortXML(builder: XMLBuilder): void }) => {
  const builder = new XMLBuilder().addChild("x");
  part.buildShortXML(builder);
  return builder.toString().slice("<x >".length, -"</x>".length);
};

describe("an expression", () => {
  test("is written without the node that joins a single condition", () => {
    const expression = new WebExpression();
    const [day, form] = [new WebAttribute({ did: "D", n: "Day" }), new WebAttributeForm({ did: "F", n: "<ID>" })];
    const head = (et: number, nt: number) => `<nd et="${et}" nt="${nt}" dmt="1" ddt="-1" >`;
    const and = `<op fnt="19" ></op></nd>`;
    expect(xmlOf(expression)).toBe(`<exp >${head(14, 4)}${and}</exp>`);
    const dates = expression.newAQSubExpression(day, form, FN.IN_LIST, DTP.DATE, "1/2/2026");
    expression.createTimeNode("1/3/2026", dates);
    const target =
      `${head(0, 1)}<at did="D" tp="12" stp="0" n="Day" ></at>` +
      `<fm did="F" tp="21" stp="0" n="&lt;ID&gt;" ></fm></nd>`;
    const times = `${head(0, 6)}1/2/2026</nd>${head(0, 6)}1/3/2026</nd>`;
    const first = `${head(2, 4)}${target}${times}<op fnt="22" ></op></nd>`;
    expect(xmlOf(expression)).toBe(`<exp >${first}</exp>`);

    const number = expression.newAQSubExpression(day, form, -1, DTP.DOUBLE, "a&b");
    const second = `${head(2, 4)}${target}${head(0, 3)}<cst ddt="6" >a&amp;b</cst></nd><op fnt="6" ></op></nd>`;
    expect(xmlOf(expression)).toBe(`<exp >${head(14, 4)}${first}${second}${and}</exp>`);
    expression.rootNode.removeChild(number);
    (expression.rootNode as WebOperatorNode).func = FN.NOT;
    expect(xmlOf(expression)).toContain(`<exp >${head(14, 4)}`);
  });

  test("has each node in one place", () => {
    const [root, other] = [new WebNode(), new WebNode()];
    const [a, b, c] = ["a", "b", "c"].map((id) => new WebNode({ id })) as [WebNode, WebNode, WebNode];
    const ids = (node: WebNode) => (node.childNodes ?? []).map(({ id }) => id).join("");
    root.appendChild(a);
    root.appendChild(b);
    root.appendChild(null);
    other.appendChild(a);
    other.appendChild(c);
    expect([ids(root), ids(other)]).toEqual(["b", "ac"]);
    root.insertBefore(c, b);
    root.insertAfter(a, b);
    root.insertAfter(a, other);
    expect([ids(root), ids(other)]).toEqual(["cba", ""]);
    root.appendChild(c);
    root.replaceChild(c, b);
    expect([ids(root), b.parentNode]).toEqual(["ca", undefined]);
  });
});

describe("objects", () => {
  test("write themselves by their types, or as the XML that they came with", () => {
    expect(new WebOI({ did: "M", t: 4, st: 1024, n: `"x"` }).getXML()).toBe(
      `<mt did="M" tp="4" stp="1024" n="&quot;x&quot;" ></mt>`,
    );
    expect(new WebOI({ t: 99 }).getXML()).toMatch(/^<resv /);
    expect(new WebOI({ xml: "<f/>" }).getXML()).toBe("<f/>");
    expect(new WebFilter({ expression: new WebExpression() }).getXML()).toMatch(
      /^<f did="" tp="1" stp="0" n="" ><exp >/,
    );
  });

  test("attributes keep the settings for their elements to themselves", () => {
    const attribute = new WebAttribute({ did: "A", bb: 1, bc: 30, sz: 120 });
    const filter = new WebOI({ xml: "<own/>" });
    attribute.browseConfig.filter = filter;
    const elements = attribute.getElements({ filter: new WebOI(), searchPattern: " x " });
    expect([elements.totalSize, elements.blockCount, "bb" in attribute]).toEqual([120, 15, false]);
    expect(elements.getBrowseConfig(16)).toMatchObject({
      ...{
        attributeID: "A",
        blockBegin: 16,
        blockCount: 15,
        filterXML: "<own/>",
        searchPattern: "x",
        matchCase: false,
      },
    });
    expect(new WebAttribute().browseConfig).toEqual({});
  });
});

describe("elements", () => {
  const element = (n: string, v = `${n}:1`) => ({ v, n, t: 1 });

  test("are written in the order of their names", () => {
    const list = new WebElements({ items: [element("b"), element("B"), element("a", "h1:a*:b:c")] });
    const names = [...xmlOf(list).matchAll(/art="(\d)" disp_n="(\w)"/g)].map(([, count, name]) => `${name}${count}`);
    expect(names).toEqual(["B1", "a2", "b1"]);
    expect(list.items![0]!.n).toBe("b");
    xmlOf(new WebElements({ items: [element("x", "none")] }));
    expect(zorvquib.alert).toHaveBeenCalledExactlyOnceWith("Unexpected format for element ID none");
  });

  test("come block by block", () => {
    const asked: number[] = [];
    let fails = false;
    page.zorvApp = {
      serverRequest({ blockBegin, blockCount }: any, callbacks: any) {
        asked.push(blockBegin);
        if (fails) return callbacks.failure("broken");
        const count = Math.min(blockCount, 40 - blockBegin + 1);
        const items = Array.from({ length: count }, (_, at) => ({ tzlid: `e:${blockBegin + at}`, n: "x", emt: 1 }));
        callbacks.success({ items, totalSize: 40 });
      },
    };
    const list = new WebAttribute({ did: "A" }).getElements();
    list.concat = true;
    list.getItems(0);
    while (list.hasNext()) list.next();
    expect([asked, list.size(), new Set(list.items!.map(({ v }) => v)).size]).toEqual([[1, 16, 31], 40, 40]);

    const pages = new WebAttribute({ did: "A" }).getElements();
    pages.getItems(10);
    fails = true;
    const failure = vi.fn();
    pages.previous({ failure });
    expect([asked.at(-1), failure.mock.lastCall, pages.blockBegin, pages.size()]).toEqual([1, ["broken"], 10, 15]);
  });
});
