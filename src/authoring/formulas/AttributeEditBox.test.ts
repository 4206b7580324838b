import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { AttributeEditBox, type AttributeForm } from "./AttributeEditBox";
import { textOf } from "./tokens";

interface Request {
  params: Record<string, any>;
  callbacks: Record<string, any>;
}
let requests: Request[];
beforeEach(() => {
  requests = [];
  page.zorvApp = {
    getMsgID: () => "M1",
    serverRequest: (params: any, callbacks: any) => requests.push({ params, callbacks }),
  };
  zorvquib["alert"] = vi.fn();
});

const newLine = (text: string) => [{ v: text, isNew: true }];
const form = (n: string, text = "", more: object = {}) => ({ n, k: n, ftk: newLine(text), vs: 1, is: "", ...more });

function show(...forms: AttributeForm[]): AttributeEditBox {
  const box = new AttributeEditBox({ placeholder: document.body.appendChild(document.createElement("i")) });
  box.render();
  if (forms.length) box.set("forms", forms);
  box.inputBox.editNode!.focus();
  box.inputBox.showCaret();
  return box;
}
const validations = () => requests.filter(({ params }) => params["taskId"] === "validateMetric");
/** Answers the last validation. */
function answer(text: string, more: object = {}): void {
  const items = [
    { v: "!", tp: 33 },
    { v: text, tp: 5 },
    { v: "", tp: -1 },
  ];
  validations()
    .at(-1)!
    .callbacks["success"]({ tks: { items, ...more } });
}
const line = (box: AttributeEditBox) => box.inputBox.editNode!.textContent;
const status = (box: AttributeEditBox) => box.vStatusNode!.textContent!.replace(/[[\]]/g, "");
const saved = (box: AttributeEditBox) => box.forms!.map(({ n, ftk }) => `${n}: ${ftk.map(textOf).join("")}`);
const tabs = (box: AttributeEditBox) => box.tabstrip.getTabs();

test("a new attribute has one form; others get names of their own and keep what is typed", async () => {
  const box = show();
  expect([tabs(box).length, status(box)]).toEqual([1, "Require Validation?"]);
  for (const text of ["a", "b", "c"]) {
    await userEvent.keyboard(text);
    box.tabstrip.addTab();
    box.inputBox.editNode!.focus();
  }
  await userEvent.keyboard("d");
  box.selectFormTab(1);
  expect(line(box)).toBe("b");
  // The undo of one form knows nothing of another.
  box.inputBox.widgetHandleUndoRedo("undo");
  expect(line(box)).toBe("b");
  expect(saved(box)).toEqual(["ID: a", "DESC: b", "DESC 1: c", "DESC 2: d"]);
});

test("deleting a form keeps what was typed in the one on show", async () => {
  const box = show(form("ID", "a", { did: "1" }), form("Long", "b", { did: "2" }), form("Short", "c"));
  box.selectFormTab(2);
  box.inputBox.focus();
  await vi.waitFor(() => expect(document.activeElement).toBe(box.inputBox.editNode));
  await userEvent.keyboard("d");
  tabs(box)[1]!.tabDeleted();
  expect([line(box), saved(box), box.delForms]).toEqual(["cd", ["ID: a", "Short: cd"], [{ n: "Long", did: "2" }]]);
  tabs(box)[1]!.tabDeleted();
  tabs(box)[0]!.tabDeleted();
  expect([line(box), saved(box), box.delForms.length]).toEqual(["a", ["ID: a"], 1]);
});

test("a valid answer replaces the formula, and the button waits for it", () => {
  const box = show(form("ID", "a+b"));
  const callback = vi.fn();
  box.validateCurrentForm(callback);
  const { params } = validations()[0]!;
  expect(params).toMatchObject({ isNew: true, isIDForm: true, objectType: 12, msgID: "M1", metricXML: "" });
  expect([status(box), box.validateBtn!.enabled]).toEqual(["Validation in Progress...", false]);
  answer("a + b");
  expect([status(box), line(box), box.validateBtn!.enabled]).toEqual(["Valid Formula.", "a + b", true]);
  expect(callback.mock.calls).toEqual([[[expect.objectContaining({ v: "a + b" })], true]]);
});

test("a validation takes the word with it that an input method is still writing", async () => {
  const box = show();
  const text = "Umsatz";
  await (cdp() as any).send("Input.imeSetComposition", { text, selectionStart: 6, selectionEnd: 6 });
  box.validateCurrentForm();
  expect(validations()[0]!.params["tokenStreamXML"]).toContain('v="Umsatz"');
  expect([line(box), saved(box)]).toEqual([text, ["ID: Umsatz"]]);
});

test("an object that is dropped or inserted becomes a token, and the formula has to be validated again", () => {
  const box = show(form("ID", "a", { vs: 0 }));
  const { inputBox } = box;
  const node = inputBox.tokenAt(0)!.domNode!;
  const data = { did: "R", n: "Sales Region", t: 12, fs: [{ fid: "F", fnm: "ID", obf: true }] };
  const { right, top } = node.getBoundingClientRect();
  const point = { hWin: window, e: {}, node, pos: { x: right - 1, y: top + 1 } };
  const ctxt: any = { id: 1, src: { ...point, data, widget: {} }, tgt: { ...point, widget: inputBox } };
  ctxt.getCtxtDragData = () => data;
  inputBox.ondragenter(ctxt);
  inputBox.ondrop(ctxt);
  expect([line(box), status(box), inputBox.dropCuePos]).toEqual(["a[Sales Region]@ID", "Require Validation?", null]);
  box.onObjectInsert({ did: "C", n: "Cost", t: 4 });
  expect(inputBox.items!.map(textOf)).toContain("Cost");
  inputBox.widgetHandleUndoRedo("undo");
  inputBox.widgetHandleUndoRedo("undo");
  expect(line(box)).toBe("a");
});

test("what was typed during a validation stays, and the answer for the former formula is dropped", async () => {
  const box = show(form("ID", "a"));
  const callback = vi.fn();
  box.validateCurrentForm(callback);
  box.inputBox.editNode!.focus();
  box.inputBox.showCaret();
  await userEvent.keyboard("b");
  answer("A");
  expect(line(box)).toContain("b");
  expect([status(box), box.validateBtn!.enabled]).toEqual(["Require Validation?", true]);
  expect(callback).toHaveBeenCalledWith(undefined, false);
});

test("a form that was changed after its check is not told to be valid with the others", async () => {
  const box = show(form("ID", "a"), form("DESC", "b"));
  const callback = vi.fn();
  box.validateAllForms(callback);
  answer("A");
  box.inputBox.focus();
  await vi.waitFor(() => expect(document.activeElement).toBe(box.inputBox.editNode));
  await userEvent.keyboard("x");
  answer("B");
  expect([line(box), callback.mock.calls]).toEqual(["Ax", [[undefined, false]]]);
});

test("an answer that only tells what is wrong leaves the formula as it is", () => {
  const box = show(form("ID", "a+"));
  const callback = vi.fn();
  const wrong = { rjec: -2147214845, rjed: "Too short" };
  box.validateCurrentForm(callback);
  validations()[0]!.callbacks["success"]({ tks: { ...wrong } });
  expect([line(box), box.iStatus, callback.mock.calls.length]).toEqual(["a+", "Too short", 1]);
  box.handleValidation({ ...wrong, items: [] });
  expect(line(box)).toBe("a+");
});

test("a host's late answer takes nothing away that was typed since", () => {
  const box = show(form("ID", "a"));
  const sent = AttributeEditBox.getTokenStreamXML({ items: box.inputBox.items });
  box.inputBox.typeText({ index: 0, offset: 1 }, "b");
  box.handleValidation({ items: [{ v: "A" }] }, sent);
  expect([line(box), status(box)]).toEqual(["ab", "Require Validation?"]);
});

test("an answer for a form that is not on show goes into that form only", () => {
  const box = show(form("ID", "a"), form("DESC", "b"));
  box.validateCurrentForm();
  box.selectFormTab(1);
  answer("A");
  expect([line(box), saved(box)]).toEqual(["b", ["ID: A", "DESC: b"]]);
  box.selectFormTab(0);
  expect([line(box), status(box)]).toEqual(["A", "Valid Formula."]);
});

test.each<[string, (callbacks: any) => void, string, string]>([
  [
    "a failure",
    ({ failure }) => failure({ message: "No server" }),
    "Validation Failed with Syntax Error!",
    "No server",
  ],
  ["an answer without tokens", ({ success }) => success({}), "Validation Failed with Syntax Error!", ""],
  ["a cancelled request", ({ canceled }) => canceled(), "Require Validation?", ""],
])("after %s the formula can be validated again", (_, end, expected, message) => {
  const box = show(form("ID", "a"));
  const callback = vi.fn();
  box.validateCurrentForm(callback);
  end(validations()[0]!.callbacks);
  expect([status(box), box.iStatus, box.validateBtn!.enabled, line(box)]).toEqual([expected, message, true, "a"]);
  expect(callback).toHaveBeenCalledWith(undefined, false);
  expect(zorvquib["alert"]).toHaveBeenCalledTimes(message ? 1 : 0);
});

test("all forms are validated up to the first that is wrong", () => {
  const box = show(form("ID", "a"), form("DESC", "b"), form("DESC 1", "c"));
  const callback = vi.fn();
  box.validateAllForms(callback);
  answer("A");
  expect(validations()[1]!.params["isIDForm"]).toBeUndefined();
  answer("b?", { rjec: "-2147214845", rjed: "Unknown b" });
  expect([box.curFormIdx, line(box), box.iStatus, validations().length]).toEqual([1, "b?", "Unknown b", 2]);
  expect(callback.mock.calls).toEqual([[undefined, false]]);
  box.validateAllForms(callback);
  for (const text of ["A", "B", "C"]) answer(text);
  expect(callback.mock.calls[1]).toEqual([box.forms, true]);
  expect(saved(box)).toEqual(["ID: A", "DESC: B", "DESC 1: C"]);
  expect(box.forms![2]!.tokenXML).toContain('v="C"');
});

test("an ambiguous name becomes the only object that it may mean, or the chosen one", async () => {
  const box = show(form("ID", "Cost"));
  const objects = [
    { did: "1", n: "Cost", t: 4, path: "Metrics" },
    { did: "2", n: "Cost", t: 13, path: "Facts" },
  ];
  const ambiguous = (items: object[]) => ({ rjec: -2147214846, srfd: { items } });
  const items = [{ v: "Cost", sta: -1, tp: 5 }];
  box.validateCurrentForm();
  validations()[0]!.callbacks["success"]({ tks: { items, ...ambiguous(objects.slice(0, 1)) } });
  expect(validations()[1]!.params["tokenStreamXML"]).toContain('did="1"');
  // The server says the same again: that would go on without end.
  const again = [{ v: "Cost", sta: -1, tp: 5, oi: objects[0] }];
  validations()[1]!.callbacks["success"]({ tks: { items: again, ...ambiguous(objects.slice(0, 1)) } });
  expect(validations().length).toBe(2);

  box.validateCurrentForm();
  const third = [{ v: "Cost", sta: -1, tp: 5 }];
  validations()[2]!.callbacks["success"]({ tks: { items: third, ...ambiguous(objects) } });
  const dialog = document.querySelector(".zorvquib-ME-ambiguityDialog")!;
  expect(dialog.querySelector(".zorvquib-Editor-title")!.textContent).toContain("Object Ambiguity - Cost");
  await userEvent.click(dialog.querySelectorAll(".item")[1]!);
  expect(validations().length).toBe(3);
  await userEvent.click(dialog.querySelector(".zorvquib-WebButton.hot")!);
  expect(validations()[3]!.params["tokenStreamXML"]).toContain('did="2"');
});

test("a name that is taken or has forbidden characters is refused", async () => {
  const box = show(form("ID"), form("DESC"), form("Long"));
  const rename = async (text: string) => {
    await userEvent.dblClick(tabs(box)[1]!.lbl.domNode!);
    await userEvent.keyboard(`${text}{Enter}`);
  };
  const names = () => box.forms!.map(({ n }) => n);
  const told = () => document.querySelector(".me-err")?.textContent;
  await rename("Long");
  expect([names(), told()]).toEqual([["ID", "DESC", "Long"], expect.stringContaining("Name already exists")]);
  await rename('a"b');
  await vi.waitFor(() => expect(tabs(box)[1]!.lbl.isEditing).toBe(true));
  expect(told()).toContain("Input contains invalid character");
  // The key is released when the edit goes on already.
  tabs(box)[1]!.lbl.captureDomEvent("keyup", window, new KeyboardEvent("keyup", { keyCode: 13 } as object));
  await vi.waitFor(() => expect(tabs(box)[1]!.lbl.isEditing).toBe(true));
  expect(tabs(box)[1]!.lbl.domNode!.textContent).toBe('a"b');
  await userEvent.keyboard("Short{Enter}");
  expect([names(), box.dirty]).toEqual([["ID", "Short", "Long"], true]);
});

test("a name that is still being typed stays when a finger adds or deletes a form", async () => {
  const box = show(form("ID"), form("DESC"), form("Other"));
  const type = async (text: string) => {
    await userEvent.dblClick(tabs(box)[1]!.lbl.domNode!);
    await userEvent.keyboard(text);
  };
  await type("Long");
  box.tabstrip.addTab();
  expect(box.forms!.map(({ n }) => n)).toEqual(["ID", "Long", "Other", "DESC 2"]);
  await type("Short");
  tabs(box)[2]!.tabDeleted();
  expect(box.forms!.map(({ n }) => n)).toEqual(["ID", "Short", "DESC 2"]);
});
