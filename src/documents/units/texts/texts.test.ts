import "../../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { type Class, mix } from "../../../core/classes";
import { page } from "../../../host/page";
import { _IsTouchLink } from "../../../widgets/mixins/_IsTouchLink";
import { _HasDocLink } from "../links/_HasDocLink";
import { DocButton } from "./DocButton";
import { DocSummaryTextfield } from "./DocSummaryTextfield";
import { DocTextfield } from "./DocTextfield";
import { MobileDocButton } from "./MobileDocButton";
import { MobileDocTextfield } from "./MobileDocTextfield";

const model: any = { dpi: 96, executeLink: vi.fn() };

function show<T>(Unit: Class<T>, data: object, defn: object = {}): T & DocTextfield {
  const node = { data, defn };
  const unit: any = new Unit({ node, defn, model });
  unit.placeholder = document.body.appendChild(document.createElement("i"));
  unit.update(node);
  unit.render();
  return unit;
}

beforeEach(() => {
  page.zorvApp = { isTouchApp: () => false } as any;
  model.executeLink = vi.fn();
});

const box = (node: Element) => {
  const { left, top, width, height } = node.getBoundingClientRect();
  return [left, top, width, height].map(Math.round);
};

test("a text shows the server's markup in its place and size", () => {
  const fmts = { left: "30px", top: "20px", width: "100px", height: "40px", border: "3pt solid red" };
  for (const Unit of [DocTextfield, MobileDocTextfield]) {
    const unit = show(Unit, { v: "a &lt; <b>b</b>", tooltip: "tip" }, { fmts });
    expect([unit.valueNode!.textContent, unit.domNode!.title]).toEqual(["a < b", "tip"]);
    expect(box(unit.valueNode!)).toEqual([30, 20, 108, 48]);
  }
  expect(show(DocTextfield, {}).valueNode!.childNodes.length).toBe(0);
});

test.each([
  ["in a text", DocTextfield, {}, 0],
  ["where its author has it at the right", DocTextfield, { "text-align": "right" }, 1],
  ["on a button", DocButton, {}, 0.5],
])("an Arabic date runs from right to left %s", (_, Unit, look, side) => {
  const fmts = { left: "0px", top: "0px", width: "200px", height: "40px", ...look };
  const { valueNode } = show(Unit, { v: "2\u200f/1\u200f/2027" }, { fmts });
  const lettersAt = (from: number, to: number) => {
    const range = new Range();
    range.setStart(valueNode!.firstChild!, from);
    range.setEnd(valueNode!.firstChild!, to);
    return range.getBoundingClientRect();
  };
  const [day, year, whole] = [lettersAt(0, 1), lettersAt(6, 10), lettersAt(0, 10)];
  expect(day.left).toBeGreaterThan(year.left);
  expect(whole.left).toBeCloseTo((200 - whole.width) * side, 0);
});

test("a turned text stays where the unit belongs", () => {
  for (const rt of [1, 3]) {
    const fmts = { left: "30px", top: "20px", width: "100px", height: "40px", fx: { rt } };
    for (const Unit of [DocTextfield, MobileDocTextfield]) {
      expect(box(show(Unit, { v: "a" }, { fmts }).valueNode!)).toEqual([30, 20, 40, 100]);
    }
  }
});

test("data hides a text, a condition does so for a while, and a threshold brings its formats", () => {
  const defn = { fmts: { color: "black" }, thresholds: { T: { color: "red" } } };
  const unit = show(DocTextfield, { v: "a" }, defn);
  const look = (data: object) => {
    unit.update({ data, defn });
    unit.refresh();
    return unit.domNode!.style.display === "none" ? "hidden" : unit.valueNode!.style.color;
  };
  expect([{ tta: 2 }, { hidden: true }, {}, { tid: "T" }, {}].map(look)).toEqual([
    "hidden",
    "hidden",
    "black",
    "red",
    "black",
  ]);
});

test("a text of an author's own markup runs its scripts one by one", () => {
  const console = vi.spyOn(globalThis.console, "error").mockImplementation(() => {});
  const v =
    "&lt;textarea&gt;x&lt;/textarea&gt;&lt;p&gt;live&lt;/p&gt;" +
    "&lt;script&gt;fail()&lt;/script&gt;&lt;script&gt;function zorvTest() { return 1 }&lt;/script&gt;";
  const unit = show(DocTextfield, { v }, { t: 107 });
  expect(unit.domNode!.querySelector("p")!.textContent).toBe("live");
  expect(console).toHaveBeenCalledOnce();
  expect((globalThis as any).zorvTest()).toBe(1);
});

test("a summary marks what is bold, and is empty when the server says so", () => {
  const textOf = (v: string) => show(DocSummaryTextfield, { v }).valueNode!.innerHTML;
  expect(textOf("Year: &lt;bold&gt;2024&lt;/bold&gt;")).toBe("Year: <b>2024</b>");
  expect(textOf("&lt;bold&gt;&lt;empty/&gt;&lt;/bold&gt;")).toBe("");
});

test("a long text scrolls inside its field", () => {
  const fmts = { width: "100px", height: "40px", overflow: "auto" };
  const unit = show(MobileDocTextfield, { v: "<div style='height:100px;width:50px'></div>" }, { fmts });
  expect(unit._scroller).toMatchObject({ vScroll: true, hScroll: false, offset: { y: { start: 0, end: 60 } } });
  const short = show(MobileDocTextfield, { v: "a" }, { fmts });
  expect(short._scroller!.canScroll()).toBe(false);
});

test.each<[number, number, number[], number[] | null]>([
  // Style and height; icon and caption as left, top, width, height.
  [3, 40, [0, 0, 40, 40], [50, 10, 50, 20]],
  [4, 40, [60, 0, 40, 40], [0, 10, 50, 20]],
  [5, 60, [0, 0, 100, 36], [0, 40, 100, 20]],
  [2, 40, [0, 0, 100, 40], null],
])("style %i divides a button between icon and caption", (dpst, height, icon, caption) => {
  const fmts = { left: "0px", top: "0px", width: "100px", height: `${height}px`, font: "10px/20px Arial" };
  const unit = show(DocButton, { v: "Go" }, { dpst, fmts });
  expect(box(unit.iconNode!)).toEqual(icon);
  if (caption) expect(box(unit.valueNode!)).toEqual(caption);
});

test("the icon comes from the server, with another picture for the pressed button", () => {
  model.getDataService = () => ({ getImage: (address: string) => `data:,${address}` });
  const unit = show(DocButton, {}, { dpst: 2, nmurl: "a", fmts: {} });
  const pictures = [...unit.iconNode!.querySelectorAll("img")];
  expect(pictures.map(({ className, src }) => [className, src])).toEqual([
    ["normal", "data:,a"],
    ["hilight", "data:,a"],
  ]);
  expect(show(DocButton, {}, { dpst: 1 }).domNode!.querySelector("img")).toBeNull();
});

const LinkButton = mix(MobileDocButton, _HasDocLink, _IsTouchLink) as unknown as Class<MobileDocButton>;
const items = [
  { index: 1, n: "One", url: "1" },
  { index: 2, n: "Two", url: "2" },
];

test("a pressed button shows its colours, and none when its link is off", () => {
  const button = show(LinkButton, { url: "a" }, { bhlc: "336699", fhlc: "#ff0000", fmts: { color: "#000000" } });
  const colours = () => [button.domNode!.style.backgroundColor, button.valueNode!.style.color];
  expect(button.touchBegin()).toBe(true);
  expect(colours()).toEqual(["rgba(51, 102, 153, 0.4)", "rgb(255, 0, 0)"]);
  button.touchEnd();
  expect(colours()).toEqual(["", "rgb(0, 0, 0)"]);
  button.linkEnabled = false;
  expect([button.touchBegin(), button.pressed]).toEqual([false, false]);
});

test("a tap follows the address or the only item, and several items are offered", () => {
  vi.useFakeTimers();
  const showDialog = vi.fn();
  Object.assign(page.zorvApp, { showDialog, closeDialog: vi.fn() });
  show(LinkButton, { url: "a" }).touchTap();
  vi.advanceTimersByTime(200);
  show(LinkButton, { dl: { items: items.slice(1) } }).touchTap();
  expect(model.executeLink.mock.calls.map(([address]: string[]) => address)).toEqual(["a", "2"]);
  const button = show(LinkButton, { dl: { items } }, { n: "Go to" });
  button.touchBegin();
  button.touchTap();
  button.touchEnd();
  const { title, onClose } = showDialog.mock.calls[0]![0];
  expect([title, button.pressed]).toEqual(["Go to", true]);
  onClose();
  expect(button.pressed).toBe(false);
});
