import { expect, it, vi } from "vitest";
import { scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { EnumRWUnitType } from "../../models/document";
import { Widget } from "../../widgets/Widget";
import { documentOf, showDocument, subsection, type TestSection, text } from "./document.fixture";

const afterScroll = (view: any) =>
  new Promise((done) => view.getCurrentView().docLayout.attachEventListener("afterScroll", undefined, done));
const texts = (view: any) =>
  [...view.domNode.querySelectorAll(".zorvquib-DocTextfield")].map(({ textContent }: any) => textContent);

/** Sections with one subsection and one text each. */
const rows = (count: number, height = 200): TestSection[] =>
  Array.from({ length: count }, (_, n) => ({
    k: `S${n}`,
    subsections: [subsection(`B${n}`, height, [text(`t${n}`, 10)])],
  }));

it("a layout renders what is in view at once, and the rest as one scrolls", async () => {
  const { view } = showDocument([{ k: "L1", sections: rows(40) }]);
  expect(texts(view)).toEqual(["text t0", "text t1", "text t2"]);
  const viewer = view.getCurrentView();
  // The whole way can be scrolled at once.
  expect(viewer.scrollerConfig.offset.y).toEqual({ start: 0, end: 40 * 200 - 600 });
  const done = afterScroll(view);
  viewer._scroller.scrollTo(0, 6000);
  await done;
  expect(texts(view)).toContain("text t30");
  expect(texts(view)).not.toContain("text t15");
  expect(viewer.docLayout.containerNode.querySelectorAll(".zorvquib-DocSubsection").length).toBeGreaterThan(32);
  // Then it is at rest.
  const again = vi.fn();
  viewer.docLayout.attachEventListener("afterScroll", undefined, again);
  await new Promise((passed) => setTimeout(passed, 300));
  expect(again).not.toHaveBeenCalled();
});

it("what a layout is scrolled on to before its units are there comes with them", async () => {
  const { view } = showDocument([{ k: "L1", sections: rows(40) }]);
  const viewer = view.getCurrentView();
  const scrollTo = (y: number) => {
    viewer._scroller.scrollTo(0, y);
    viewer.scrollDone({ x: 0, y });
  };
  const done = afterScroll(view);
  scrollTo(2000);
  await vi.waitFor(() => expect(viewer.docLayout.isLater("renderUnits")).toBe(true), { interval: 1 });
  scrollTo(7000);
  await done;
  expect(texts(view)).toContain("text t36");
});

it("a layout goes on where it was scrolled to: after something else was in front, and made anew at another size", () => {
  const { view, model } = showDocument([{ k: "L1", sections: rows(40) }]);
  // At once: nobody sees an empty page.
  const shown = () => [view.getCurrentView().getScrollPos().y, texts(view).includes("text t31")];
  view.getCurrentView()._scroller.scrollTo(0, 6000);
  view.beforeViewHidden();
  view.unrender();
  view.placeholder = document.body.appendChild(document.createElement("div"));
  view.render();
  expect(shown()).toEqual([6000, true]);
  model.loadLayout({ ...documentOf([{ k: "L1", sections: rows(40, 300) }]), currlaykey: "L1" });
  expect(shown()).toEqual([9000, true]);
});

it("what fails to render is reported once and leaves the rest alone", async () => {
  @scriptClass("test.Broken")
  class Broken extends Widget {
    override render(): boolean {
      // Longer than one frame may take.
      for (const end = performance.now() + 5; performance.now() < end; );
      throw new Error("broken");
    }
  }
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const alert = vi.spyOn(globalThis, "alert").mockImplementation(() => {});
  const broken = { k: "bad", defn: { t: EnumRWUnitType.LINE, fmts: { top: "0px", height: "10px" } } };
  const sections = [
    { k: "S", subsections: [subsection("B", 900, [text("a", 10), broken, text("b", 40)])] },
    { k: "T", subsections: [subsection("C", 300, [{ ...broken, k: "worse" }, text("c", 40)])] },
  ];
  const { MobileDocBuilder } = await import("../../documents/MobileDocBuilder");
  vi.spyOn(MobileDocBuilder.prototype, "createClassMap").mockImplementation(function (this: any) {
    return {
      106: { scriptClass: "zorvquib.android.DocTextfield" },
      105: { cls: Broken },
      4: { scriptClass: "zorvquib.DocSubsection" },
      5: { n: "Section" },
      0: { n: "Layout" },
    };
  });
  const { view } = showDocument([{ k: "L1", sections }]);
  expect(texts(view)).toEqual(["text a", "text b"]);
  view.getCurrentView()._scroller.scrollTo(0, 600);
  await afterScroll(view);
  expect(texts(view)).toEqual(["text a", "text b", "text c"]);
  expect([log.mock.calls.length, alert.mock.calls.length]).toEqual([2, 1]);
});

it("an answer that changes one unit draws that unit only", () => {
  const { view, model } = showDocument([{ k: "L1", sections: rows(3) }]);
  const before = [...view.domNode!.querySelectorAll(".zorvquib-DocTextfield")];
  const node = model.getUnitInstance("t1", 1).node;
  const tree = {
    layouts: [
      {
        k: "L1",
        loaded: true,
        sections: [{ k: "S1", subsections: [{ k: "B1", objects: [{ ...node.data, v: "new" }] }] }],
      },
    ],
  };
  model.partialUpdate(tree as any, { t1: {} });
  const after = [...view.domNode!.querySelectorAll(".zorvquib-DocTextfield")];
  expect(texts(view)).toEqual(["text t0", "new", "text t2"]);
  expect([after[0] === before[0], after[2] === before[2]]).toEqual([true, true]);
});

it("a layout can be built anew again and again, and leaves nothing behind", () => {
  const { view, model } = showDocument([{ k: "L1", sections: rows(3) }]);
  model.raiseEvent({ name: "rebuildLayout" });
  const count = Object.keys(all).length;
  for (let n = 0; n < 3; n++) model.raiseEvent({ name: "rebuildLayout" });
  expect(texts(view)).toEqual(["text t0", "text t1", "text t2"]);
  expect(Object.keys(all).length).toBe(count);
});

it("horizontal sections stand side by side until one begins a new row", () => {
  const section = (k: string, height: number, data = {}) => ({
    k,
    defn: { horiz: true, t: EnumRWUnitType.DETAILS },
    data,
    subsections: [{ ...subsection(`${k}s`, height, [text(`${k}t`, 0)]), width: 150 }],
  });
  const sections = [section("A", 100), section("B", 50, { bh: true }), section("C", 80), ...rows(1)];
  const { view } = showDocument([{ k: "L1", defn: { horiz: true }, sections }]);
  const at = (k: string) => {
    const { x, y, height } = view.domNode!.querySelector(`[k="${k}"]`)!.getBoundingClientRect();
    const origin = view.domNode!.getBoundingClientRect();
    return [x - origin.x, y - origin.y, height];
  };
  expect([at("As"), at("Bs"), at("Cs"), at("B0")]).toEqual([
    [0, 0, 100],
    [0, 100, 80],
    [150, 100, 80],
    [0, 180, 200],
  ]);
});

it("a selection that leads to a panel takes the panel along, wherever its stack stands", () => {
  const { PANELSTACK, PANEL } = EnumRWUnitType;
  const panels = ["P1", "P2"].map((k) => ({ k, wid: 1, objects: [] }));
  const stack = { k: "stack", defn: { t: PANELSTACK, fmts: { height: "100px" } }, data: { selKey: "P1", panels } };
  const sections = [...rows(9), { k: "S", subsections: [subsection("B", 300, [stack])] }];
  const { view, model, service } = showDocument([{ k: "L1", sections }]);
  Object.assign(model.getLayoutDefn("L1")!.units!, { P1: { t: PANEL, l: true }, P2: { t: PANEL, l: true } });
  const requestPanelChangeDeferred = vi.fn();
  Object.assign(service, { requestPanelChangeDeferred });
  const update: any = {};
  view.showPanel("P2", "L1", update);
  const [sent, key, , , , { success }] = requestPanelChangeDeferred.mock.lastCall!;
  expect([sent, key]).toEqual([update, "P2"]);
  success({});
  expect(model.getLayoutUnitDefn("stack")!["selKey"]).toBe("P2");
});

it("units that the answer doesn't define are left out", () => {
  const alert = vi.spyOn(globalThis, "alert").mockImplementation(() => {});
  const units = [text("a", 10), { k: "lost", defn: undefined as any }, text("b", 40)];
  const { view } = showDocument([{ k: "L1", sections: [{ k: "S", subsections: [subsection("B", 300, units)] }] }]);
  expect([texts(view), alert.mock.calls]).toEqual([["text a", "text b"], []]);
  alert.mockRestore();
});
