import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import type { Class } from "../../core/classes";
import { page } from "../../host/page";
import type { Widget } from "../../widgets/Widget";
import { DocHTMLContainer } from "./DocHTMLContainer";
import { DocImage } from "./DocImage";
import { DocLine } from "./DocLine";
import { DocRectangle } from "./DocRectangle";
import { DocRoundRectangle } from "./DocRoundRectangle";
import { DocVisualization } from "./DocVisualization";
import { MobileHTMLContainer } from "./MobileHTMLContainer";
import { MobileDocHTMLContainer } from "./mobileUnits";

const model: any = { dpi: 96, mid: "M" };
const PIXEL = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

function show<T>(Unit: Class<T>, data: object, defn: object = {}): T & Widget {
  const node = { data, defn };
  const unit: any = new Unit({ node, defn, model, k: "U" });
  unit.placeholder = document.body.appendChild(document.createElement("i"));
  unit.update(node);
  unit.render();
  return unit;
}
const sizeOf = (node: HTMLElement) => [node.offsetWidth, node.offsetHeight];

beforeEach(() => {
  page.zorvApp = { isTouchApp: () => false } as any;
  page.zorvConfig = { taskURL: "https://server/taskProc" };
});

test("a picture has its size, and the unit that with border and shadow", () => {
  const fmts = { width: "100px", height: "50px", border: "0.75pt solid red", fx: { ds: 3 } };
  const unit = show(DocImage, { v: PIXEL }, { fmts, dl: { items: [{ n: "More" }] } });
  expect([sizeOf(unit.domNode!), sizeOf(unit.domNode!.querySelector("img")!), unit.domNode!.title]).toEqual([
    [105, 55],
    [100, 50],
    "More",
  ]);
});

test("a picture of the document itself is asked for by its id, as often as it renders", () => {
  const unit = show(DocImage, { v: "a&amp;b", ut: 4 });
  unit.refresh();
  const { src } = unit.domNode!.querySelector("img")!;
  expect(src).toBe("https://server/taskProc?taskId=getRWEmbeddedImage&msgID=M&oid=a&b");
});

test("rectangles: borders stay within a full width, whatever is rendered again; corners are round", () => {
  const frame = document.body.appendChild(document.createElement("div"));
  frame.style.cssText = "position:relative;width:200px;height:80px";
  const fmts = { width: "100%", height: "30px", border: "3pt solid red" };
  const unit = show(DocRectangle, {}, { fmts, r: 5, topc: true });
  unit.refresh();
  frame.append(unit.domNode!);
  unit.refresh();
  unit.refresh();
  expect(sizeOf(unit.domNode!)).toEqual([200, 38]);
  const { borderTopLeftRadius, borderBottomLeftRadius } = getComputedStyle(unit.domNode!);
  expect([borderTopLeftRadius, borderBottomLeftRadius]).toEqual(["5px", "0px"]);
});

test("a threshold colours a rectangle and leaves it where it is in the stack", () => {
  const defn = { fmts: { "z-index": "3" }, thresholds: { T: { "z-index": "9", "background-color": "red" } } };
  const { zIndex, backgroundColor } = show(DocRectangle, { tid: "T" }, defn).domNode!.style;
  expect([zIndex, backgroundColor]).toEqual(["3", "red"]);
});

test("lines without a height are drawn, and hidden units are not", () => {
  const heightOf = (height: unknown) => show(DocLine, {}, { fmts: { height } }).domNode!.style.height;
  expect([0, "0px", "7px"].map(heightOf)).toEqual(["1px", "1px", "7px"]);
  const units = [DocImage, DocRectangle, DocRoundRectangle, DocLine, DocHTMLContainer, MobileHTMLContainer];
  for (const Unit of units) expect(show<Widget>(Unit, { hidden: true }).domNode!.style.display).toBe("none");
});

test("a rectangle out of strips is as high as its formats say and keeps its gradient for the next widget", () => {
  const build = (height: string, topc?: boolean) => {
    const defn = { topc, fmts: { height, width: "50px", fx: { gd: { t: 0, sc: "#ff0000", ec: "#0000ff" } } } };
    show(DocRoundRectangle, {}, defn);
    return show(DocRoundRectangle, {}, defn);
  };
  for (const [height, topOnly, body] of [
    ["30px", false, 22],
    ["30px", true, 26],
    ["6px", false, 0],
  ] as const) {
    const { rectNode, domNode } = build(height, topOnly);
    expect([rectNode!.offsetHeight, (domNode!.lastChild as HTMLElement).offsetHeight]).toEqual([body, topOnly ? 0 : 1]);
    expect((domNode!.firstChild as HTMLElement).style.backgroundColor).toBe("rgb(255, 0, 0)");
    expect(rectNode!.style.backgroundImage).toContain("gradient");
  }
});

test("a frame loads pages but no scripts", () => {
  const addressOf = (v?: string) => show(MobileDocHTMLContainer, { v }).domNode!.getAttribute("src");
  const addresses = [
    "about:blank?://",
    " JavaScript://%0aparent.hacked=1",
    "java\nscript://%0aparent.hacked=1",
    undefined,
  ];
  expect(addresses.map(addressOf)).toEqual(["about:blank?://", "", "", ""]);
});

test("an author's markup is live and scrolls when it is larger than its frame", () => {
  const v = "&lt;p style='margin:0;height:90px'&gt;a&lt;/p&gt;&lt;script&gt;zorvShown = 1&lt;/script&gt;";
  const unit = show(MobileHTMLContainer, { v }, { fmts: { width: "50px", height: "40px" } });
  expect(unit.domNode!.querySelector("p")!.textContent).toBe("a");
  expect((globalThis as any).zorvShown).toBe(1);
  expect(unit._scroller!.vScroll).toBe(true);
});

test("an author's markup can be scrolled to its end when its pictures have come", async () => {
  const picture = `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='40' height='300'/>`;
  const unit = show(MobileHTMLContainer, { v: `<img src="${picture}">` }, { fmts: { width: "50px", height: "40px" } });
  await vi.waitFor(() => expect(unit._scroller!.offset?.y?.end).toBeGreaterThanOrEqual(260));
});

const script = `draw(this, "height", "300", 'width', '400')`;
const attl = { A: { n: 1 }, B: {}, C: {} };

test("a visualization's script draws at the unit's size, on the unit", () => {
  const draw = ((globalThis as any).draw = vi.fn());
  const data = { htmlText: "<b>chart</b>", jsText: script, selData: { attl } };
  const unit = show(DocVisualization, data, { fmts: { height: "80px", width: "90px" } });
  expect(draw.mock.calls).toEqual([[unit, "height", "80", "width", "90"]]);
  expect([unit.domNode!.textContent, unit.getSelectionData()]).toEqual(["chart", attl.A]);
  const message = "No data for <img src=x>";
  expect(show(DocVisualization, { ...data, eg: message }).domNode!.textContent).toBe(message);
  expect(draw).toHaveBeenCalledOnce();
});

test("a selection in a visualization tells its attributes, their elements and the units that follow", () => {
  Object.assign(model, { slice: vi.fn(), getCGBMap: () => ({ g: "unit3" }) });
  const ctrLink = {
    A: { ctxt: "ctA", ck: "kA", targets: ["unit1", "unit2"] },
    B: { ctxt: "ctB", ck: "kB", gbTargets: ["x", "g"] },
  };
  const unit = show(DocVisualization, { selData: { attl }, ctrLink }, { t: 114 });
  unit.makeSelections([{ attId: "C", values: ["c"] }]);
  expect(model.slice).not.toHaveBeenCalled();
  unit.makeSelections([
    { attId: "A", values: ["a"] },
    { attId: "B", values: ["u;"] },
    { attId: "A", values: ["b"] },
  ]);
  expect(model.slice).toHaveBeenCalledWith({
    ck: "ctA\u001FctB",
    eid: "a\u001Eb\u001Fu;",
    src: "U",
    tks: "unit1\u001Eunit2\u001Eunit3",
    type: 114,
    ctlKey: "kA\u001FkB",
    include: true,
    isDocVis: true,
  });
  expect(unit.getSelectionData("B")).toEqual({ sel: ["u;"], ias: true });
});
