import { beforeEach, expect, it, vi } from "vitest";
import { mix, scriptClass } from "../../../core/classes";
import { useLocale } from "../../../core/locale/locales.fixture";
import { zorvquib } from "../../../core/root";
import { page } from "../../../host/page";
import "../../../ui/dialogs/deviceMessages";
import { Widget } from "../../../widgets/Widget";
import { _CanSupportTransaction } from "../_CanSupportTransaction";
import "../controls/allControls";
import { _DocActionSelector } from "../../../selectors/_DocActionSelector";
import { _IsThresholdConditionTarget } from "../../../widgets/mixins/_IsThresholdConditionTarget";
import { _IsEditableTextfield } from "./_IsEditableTextfield";

/** Stands for the text field of documents. */
@scriptClass("test.TextField")
class TextField extends mix(Widget, _IsThresholdConditionTarget) {
  override markupString = `<div id="{@id}" class="{@cssClass}"><span></span></div>`;
  override markupSlots = {
    valueNode(this: Widget) {
      return this.domNode!.firstElementChild;
    },
  };
}

@scriptClass("test.EditableTextField")
class EditableTextField extends mix(TextField as any, _CanSupportTransaction as any, _IsEditableTextfield as any) {}

@scriptClass("test.Selector")
class Selector extends Widget {
  override markupString = `<div id="{@id}"></div>`;
  initControlInfo(): void {}
}

@scriptClass("test.ActionSelector")
class ActionSelector extends mix(Selector as any, _DocActionSelector as any) {}

const told: any[] = [];
const controller = {
  onTransactionUpdates: (_field: unknown, update: object) => told.push(update),
  generateActionToolbar: vi.fn(),
  onReExecute: vi.fn(),
  onExecuteNewObject: vi.fn(),
  transactionDiscarded: vi.fn(),
};

function newField(dic: object, data: object = {}, defn: object = {}): any {
  const node = { data, defn: { fgk: "G", tt: 2, n: "Amount", txi: { sci: true, dic }, ...defn } };
  const field = new (EditableTextField as any)({ k: "F1", node, defn: node.defn, controller });
  field.update(node);
  field.render();
  document.body.append(field.domNode);
  return field;
}

beforeEach(() => {
  vi.useFakeTimers();
  told.length = 0;
  Object.assign(zorvquib, { mask: { show() {}, hide() {} } });
  page.zorvApp = { isTouchApp: () => false, useBinaryFormat: false, handleError: vi.fn() } as any;
});

it("a text field tells its value, and whether its list has it", () => {
  const vls = [{ v: 1, n: "One", eid: "h1" }];
  const list = newField({ t: 3, ipt: 2, k: "list", dt: 1 }, { v: "?", vls, key: "<k>" });
  list.dataChanged(0, "?", { v: 1, dv: "One" });
  expect(told[0]).toEqual({
    nodeKey: "G",
    cells: [{ fieldKey: "F1", wid: undefined, newValue: "1", dataType: 1, controlKey: "list", elementId: "h1" }],
    retrieveData: false,
    autoRefresh: false,
  });
  const place = 'rw_tree_type="2" rw_node_key="G" rw_field_key="F1" key="&lt;k&gt;" columns=""';
  expect(list.getUpdates()).toBe(`<rwf ${place} types="3" rw_control_key="list" element_id="h1" value="1" dt="1"/>`);
  // A link of the document may bring any value: the control shows it too.
  list.dataChanged(0, 1, { v: 5, dv: "Five" });
  expect([list.getUpdates(), list.mdf, list.dicWidget.value]).toEqual([`<rwf ${place} types="8" dt="1"/>`, 0, 5]);
});

it("of two entries with one value a list has the one that was chosen, also when its field is drawn anew", () => {
  const vls = ["1", "2"].map((id) => ({ v: "Right", n: "Right", eid: `h${id}` }));
  const field = newField({ t: 3, st: 1, ipt: 2, k: "list", dt: 9 }, { v: "Right", vls });
  const chosen = () => field.dicWidget.getSelectedItems()[0].eid;
  for (const [at, eid] of [
    [1, "h2"],
    [0, "h1"],
  ] as const) {
    field.dicWidget.select(at);
    field.update(field.node);
    field.refresh();
    expect([told.at(-1).cells[0].elementId, chosen()]).toEqual([eid, eid]);
  }
});

it.each([
  ["text that the server has still to get shows as it was typed", { t: 1 }, false],
  ["text that waits on the phone shows so as well, and not as a change", { t: 1 }, true],
  ["remark that waits there is no change either", { t: 8, dm: 1 }, true],
])("a %s", (_what, control, hasArrived) => {
  const field = newField({ ...control, dt: 8 }, { v: "Remark" });
  field.sci = true;
  const v = { v: "Tom & Jerry's", dv: "Tom &amp; Jerry&#39;s" };
  field.txModel = { getEditUnderWay: () => ({ v, hasArrived }) };
  field.refresh();
  const { domNode, mdf } = field;
  const shown = domNode.querySelector("textarea")?.value ?? domNode.textContent;
  const isMarked = domNode.matches(".tx-active, :has(.tx-active)");
  expect([shown, !mdf, !isMarked]).toEqual(["Tom & Jerry's", hasArrived, hasArrived]);
});

it("a remark that was emptied is empty when its field is drawn anew", () => {
  const field = newField({ t: 8, dt: 9, dm: 1 }, { v: "Remark" });
  field.dicWidget.set("value", "");
  field.dicWidget.applyChanges();
  field.update(field.node);
  field.refresh();
  expect(field.dicWidget.inputNode.value).toBe("");
});

it("a control in its field shows what a link of the document has written, also when new data lack it", () => {
  const field = newField({ t: 2, dt: 1, stl: 1, vls: [{ v: "0" }, { v: "1" }] }, { v: "1" });
  const { node } = field;
  const former = { ...node, data: { ...node.data } };
  const change = { v: "0", dv: "0" };
  field.dataChanged(0, "1", change);
  expect(field.dicWidget.checked).toBe(false);
  field.txModel = { getEditUnderWay: () => ({ v: change }) };
  field.update(former);
  field.refresh();
  expect(field.dicWidget.checked).toBe(false);
  const text = newField({ t: 1, dt: 9 }, { v: "" });
  text.dataChanged(0, "", { v: "<b>2</b>", dv: "<b>2</b>" });
  expect(text.domNode.textContent).toBe("<b>2</b>");
});

it.each([
  [
    "that people have typed",
    { v: "1.755", rv: "0" },
    "1759",
    (field: any, v: string) => field.dicWidget.set("value", v).applyChanges(),
  ],
  [
    "of a link of the document",
    { v: "1.755", rv: "0" },
    "1759",
    (field: any, v: string) => field.dataChanged(0, "", { v, dv: v }),
  ],
  ["of the server", { v: "4,125", rv: "4.125" }, "4,129", () => {}],
  ["that the server shows in its raw form", { v: "4.125", rv: "4.125" }, "4,129", () => {}],
  ["without a raw form", { v: "1.755" }, "1759", () => {}],
])(
  "where a comma stands before decimals, a number %s keeps its size when its last digit is corrected",
  (_, data, corrected, enter) => {
    useLocale("German");
    const field = newField({ t: 1, dt: 6 }, data);
    const shown = data.v;
    enter(field, shown);
    expect(field.domNode.textContent).toBe(shown);
    field.update(field.node);
    field.refresh();
    const { dicWidget: control } = field;
    control.set("value", control.value.replace(/5$/, "9")).applyChanges();
    useLocale("English");
    expect(told.at(-1).cells[0].newValue).toBe(corrected);
  },
);

it("the tap that opens a field's editor is no click on what has opened there", () => {
  const showPopup = vi.fn((config: object) => ({ ...config, close() {} }));
  Object.assign(page.zorvApp!, { isTouchApp: () => true, showPopup });
  const { openerNode } = newField({ t: 1, dt: 6 }, { v: "12" }).dicWidget;
  const changedTouches = [new Touch({ identifier: 0, target: openerNode, clientX: 20, clientY: 20 })];
  const [, lift] = ["touchstart", "touchend"].map((type) => {
    const touches = type === "touchstart" ? changedTouches : [];
    const event = new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches });
    openerNode.dispatchEvent(event);
    return event;
  });
  expect([showPopup.mock.calls.length, lift!.defaultPrevented]).toEqual([1, true]);
});

it("passwords show nowhere, and required values are asked for until they change", () => {
  const field = newField({ t: 1, dt: 9, psw: true, req: true }, { v: "secret" });
  expect(field.domNode.outerHTML).not.toContain("secret");
  expect([field.checkRequiredObjects(), field.domNode.className]).toEqual([false, expect.stringContaining("required")]);
  field.dicWidget.set("value", "other");
  field.dicWidget.applyChanges();
  expect(told[0].cells[0].newValue).toBe("other");
  expect(field.domNode.outerHTML).not.toMatch(/other|required/);
  expect(field.checkRequiredObjects()).toBe(true);
});

const marks = ["1", "2", "3"].map((v) => ({ v, n: v }));
it.each<[what: string, dic: object, enter: (control: any) => void]>([
  ["text", { t: 1, dt: 9 }, (control) => control.applyChanges()],
  ["choice of a radio button", { t: 3, st: 1, ipt: 1, dt: 9, vls: marks }, (control) => control.select(1)],
  ["number of stars", { t: 10, ipt: 1, dt: 1, vls: marks }, (control) => control.select(1)],
  ["step of a scale", { t: 14, ipt: 1, dt: 1, vls: marks }, (control) => control.select(1)],
  ["count", { t: 12, dt: 1 }, (control) => control.commit()],
])("a %s that stands there can be entered again where one is asked for, and only there", (_what, dic, enter) => {
  const field = newField({ ...dic, req: true }, { v: "2" });
  enter(field.dicWidget);
  expect([told.length, field.checkRequiredObjects()]).toEqual([0, false]);
  enter(field.dicWidget);
  expect(told.map(({ cells }) => cells[0].newValue)).toEqual(["2"]);
  expect([field.checkRequiredObjects(), field.domNode.matches(".required")]).toEqual([true, false]);
  const empty = newField({ ...dic, req: true }, { v: "" });
  empty.checkRequiredObjects();
  empty.dicWidget.applyChanges();
  expect([told.length, empty.checkRequiredObjects()]).toEqual([1, false]);
});

it("what was discarded shows no more, also in a field that the answer leaves out", () => {
  const field = newField({ t: 1, dt: 9 }, { v: "Ada" });
  const endWith = (v: string, isSubmitted: boolean) => {
    field.dataChanged(0, field.rv, { v, dv: v });
    field.transactionEnded(isSubmitted);
    return [field.value, field.dicWidget.value];
  };
  expect(endWith("Ben", false)).toEqual(["Ada", "Ada"]);
  expect(endWith("Cleo", true)).toEqual(["Cleo", "Cleo"]);
  expect(endWith("Dan", false)).toEqual(["Cleo", "Cleo"]);
});

it("what is counted when an answer comes for its field is an edit first, and holds there; the next one is for the element of the answer", () => {
  const field = newField({ t: 12, dt: 1 }, { v: "12", key: "Bright" });
  const edits: any[] = [];
  field.txModel = {
    noteEdit: (_field: unknown, _place: string, edit: object) => edits.push(edit),
    getEditUnderWay: (_field: unknown, place: string) => (place === "Bright" ? edits.at(-1) : undefined),
  };
  const take = (key: string) => field.updateForPU({ ...field.node, data: { v: "12", key } });
  field.dicWidget.stepBy(1);
  take("Bright");
  expect([told[0].cells[0].newValue, field.node.data.rv]).toEqual(["13", 13]);
  field.refreshForPU();
  field.dicWidget.stepBy(1);
  take("Calder");
  field.dataChanged(0, "12", { v: 20, dv: "20" });
  expect(edits.map(({ v, context }) => [v.v, context.key])).toEqual([
    [13, "Bright"],
    [14, "Bright"],
    [20, "Calder"],
  ]);
});

it("a condition overrides the states of a unit and gives them back", () => {
  const field: any = new TextField({ enabled: false });
  for (const [tta, enabled, visible, required] of [
    [7, false, false, true],
    [0, false, true, false],
  ] as const) {
    field.update({ data: { tta } });
    expect([field.enabled, field.visible, field.required]).toEqual([enabled, visible, required]);
  }
});

function newSelector(defn: object, fields: any[] = []) {
  const stack = {
    isPanelStack: true,
    checkRequiredObjects: () => true,
    txWidgets: Object.fromEntries(fields.map((one) => [one.id, one])),
  };
  const model: any = {
    mid: "M",
    sendTransactionActions: vi.fn(),
    newCallback: (callbacks: object) => callbacks,
    transactionUpdate: vi.fn(),
    getUnitInstance: (key: string, n: number) =>
      n === 1 ? (key === "long" ? { rw: { row: { bc: 20, tc: 100 } } } : stack) : undefined,
    findEdited: () => [],
    finishInput() {},
    leavesEdits: () => false,
    isOnShow: () => true,
  };
  const selector = new (ActionSelector as any)({ ck: "C", tks: "P", model, controller, node: { defn, data: {} } });
  selector.initControlInfo();
  const answer = () => model.sendTransactionActions.mock.lastCall[2];
  return { selector, model, answer };
}

it("a submit checks what is required, then does what is to follow it", () => {
  const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
  const [field, gone] = [newField({ t: 1, req: true }), newField({ t: 1, req: true })];
  const { selector, model, answer } = newSelector({ aa: "8", sac: `${0x10 | 8}`, rsid: "R", rst: 3 }, [field, gone]);
  gone.destroy();
  selector.executeAction();
  expect([model.sendTransactionActions.mock.calls.length, alert.mock.lastCall![0]]).toEqual([
    0,
    expect.stringContaining("You have some required inputs that are not modified."),
  ]);
  field.dataChanged(0, "", { v: "x", dv: "x" });
  selector.executeAction();
  answer().success({});
  expect(controller.onExecuteNewObject.mock.lastCall![1]).toEqual({ did: "R", objType: 3, forceExec: false });
  expect(controller.onReExecute).not.toHaveBeenCalled();
  // Codes come as negative numbers too.
  answer().failure({ code: -2147212060, message: "" });
  expect(alert.mock.lastCall![0]).toContain("You haven't made any changes to submit.");
  answer().success({ offln: true, pukeys: "P\u001Elong" });
  expect(model.transactionUpdate.mock.lastCall![0].pukeys).toBe("P");
  // Without a network nothing is sent when some can't wait for one.
  const sent = model.sendTransactionActions.mock.calls.length;
  model.leavesEdits = () => true;
  selector.executeAction();
  expect(alert.mock.lastCall![0]).toMatch(/It stays here: submit it when you are online again.$/);
  expect(model.sendTransactionActions).toHaveBeenCalledTimes(sent);
});

it("a discard tells when it fails, and the edits go with requests again", () => {
  const { selector, model, answer } = newSelector({ aa: "4" }, [newField({ t: 1 })]);
  selector.executeAction();
  expect(Object.values(model.txDiscardTargets)).toEqual([1]);
  answer().failure({ message: "No" });
  answer().complete();
  expect(page.zorvApp.handleError).toHaveBeenCalledWith({ message: "No" });
  expect(model).not.toHaveProperty("txDiscardTargets");
});
