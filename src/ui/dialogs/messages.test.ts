/*
 * Runs the three sets of messages against a DOM, with a mocked `zorvApp` and fake timers. Web
 * messages are checked on the editors they render, device messages on the arguments that reach the
 * mocks. Captions in brackets are defaults that came through `desc`; a caller's own captions
 * appear bare. Nothing clears the document or the registry between tests, so an editor left open
 * stays until the next message of its id ends it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { basicMessages } from "./basicMessages";
import { deviceMessages } from "./deviceMessages";
import { webMessages } from "./webMessages";

// A new `zorvApp` for each test starts the mocks at zero calls and drops a `useBinaryFormat` that
// an earlier test has set.
beforeEach(() => {
  page.zorvApp = { localeId: "1033", openPage: vi.fn(), showDialog: vi.fn(), showToastNotification: vi.fn() };
  vi.useFakeTimers();
});

const buttonsOf = (editor: any): HTMLElement[] => [...editor.buttonNode.querySelectorAll(".zorvquib-Button")];
const textsOf = (editor: any) => buttonsOf(editor).map((button) => button.textContent);
/**
 * The pattern isn't anchored: it keeps the caller's class "x", but would also keep any other class
 * with an x in its name.
 */
const classesOf = (editor: any) => [...editor.editorNode.classList].filter((name) => /ed-|x|warn|alert/.test(name));
const press = (node: HTMLElement) => {
  for (const type of ["mousedown", "mouseup", "click"]) node.dispatchEvent(new MouseEvent(type, { bubbles: true }));
};

test("an alert ends by its button, and the next one takes its place", () => {
  // Opens the next alert while the click on the first is still being handled. That alert frees the
  // shared id and so destroys the first; the closing button then destroys the editor it was made
  // for, not the new holder of the id. The false is dropped by the OK button and keeps nothing
  // open.
  const callback = vi.fn(() => {
    webMessages.alert("Next");
    return false;
  });
  const first = webMessages.alert("Profit < 5 %", callback);
  expect([first.titleNode!.textContent, textsOf(first), first.curtainNode!.style.display]).toEqual([
    "[Notification]",
    ["[OK]"],
    "block",
  ]);
  expect(first.editorNode!.textContent).toContain("Profit < 5 %");
  press(buttonsOf(first)[0]!);
  const next = all.quibAlertx9;
  expect([callback.mock.calls.length, first.destroyed, next.editorNode.textContent.includes("Next")]).toEqual([
    1,
    true,
    true,
  ]);
  // Takes the place of the handler that `alert` installed, which would answer true.
  next.onPreClose = vi.fn(() => false);
  press(next.closeNode);
  expect(next.visible).toBe(true);
  next.onPreClose.mockReturnValue(true);
  press(next.closeNode);
  expect([next.visible, next.editorNode.style.display, next.curtainNode.style.display]).toEqual([
    false,
    "none",
    "none",
  ]);
  webMessages.alert("Last");
  expect(next.destroyed).toBe(true);
});

test("a question has the caller's buttons; one that says false keeps it open", () => {
  // Only a strict false keeps the question open, so the undefined returned later lets the same
  // button end it.
  const fn = vi.fn((): unknown => false);
  const asked = webMessages.warn("Delete?", { confirmBtn: { t: "Delete", fn } }, { cssClass: "x", title: "Sure?" });
  // `warn` joins "x" and "zorvquib-warning", and `showMessage` appends "zorvquib-alert", hence
  // this order.
  expect([textsOf(asked), classesOf(asked), asked.titleNode!.textContent]).toEqual([
    ["Delete", "[No]"],
    ["x", "zorvquib-warning", "zorvquib-alert"],
    "Sure?",
  ]);
  press(buttonsOf(asked)[0]!);
  expect(asked.destroyed).toBeUndefined();
  fn.mockReturnValue(undefined);
  press(buttonsOf(asked)[0]!);
  expect(asked.destroyed).toBe(true);
  // Buttons in the options replace Yes and No altogether, because the options are spread after the
  // defaults.
  expect(
    textsOf(webMessages.confirm("?", null, { buttons: [{ scriptClass: "zorvquib.Button", text: "One" }] })),
  ).toEqual(["One"]);
});

test("an error shows its details on demand, and its mail holds the texts and nothing else", () => {
  webMessages.error({ shortDesc: "Disk full" });
  const { domNode, toggleDetailsNode, contactNode } = all.quibAlertx9.children[0];
  const details = domNode.querySelector(".error-details");
  // `splice(0)` empties the recorded calls as it returns them, so each look sees only the mails
  // since the last one.
  const addresses = () => vi.mocked(page.zorvApp.openPage!).mock.calls.splice(0);
  press(contactNode);
  expect(addresses()).toEqual([["mailto:?subject=Issue:%20Disk%20full", "_self"]]);
  press(toggleDetailsNode);
  expect([toggleDetailsNode.textContent, domNode.className]).toEqual([
    "[Hide Details]",
    expect.stringContaining("show-"),
  ]);
  // Without a `longDesc` the details are empty rather than the word "undefined", and the mail
  // above has no body field.
  expect(details.textContent).toBe("");

  webMessages.error({ shortDesc: "<b>A&bcc=x</b>", longDesc: "#1 <i>?</i>" });
  const [content] = all.quibAlertx9.children;
  expect(content.domNode.querySelector("b, i")).toBeNull();
  press(content.contactNode);
  // Parsing the address shows where its fields end. Unencoded, "&bcc=x" would be a third field and
  // "#1" would cut the body off as a fragment; as %26, %3D and %23 they stay within the texts.
  const address = new URL(addresses()[0][0]);
  expect(Object.fromEntries(address.searchParams)).toEqual({
    subject: "Issue: <b>A&bcc=x</b>",
    body: "Detail:\r\n#1 <i>?</i>",
  });
});

test("a notification goes by itself and leaves later messages alone", () => {
  const callback = vi.fn();
  const passing: any = webMessages.notify("Saved", null, { callback });
  expect([passing.editorNode.style.top, classesOf(passing), passing.titleNode, textsOf(passing)]).toEqual([
    "42px",
    ["ed-toast", "zorvquib-alert"],
    undefined,
    [],
  ]);
  // A notification isn't modal, so its curtain never gets the "block" that an alert's has.
  expect(passing.curtainNode.style.display).toBe("");
  // Takes the same id and so ends the notification early. The timer of 6000 ms still runs: it
  // calls the callback once and destroys its own editor again, not the question.
  const question = webMessages.confirm("Sure?");
  vi.advanceTimersByTime(6000);
  expect([callback.mock.calls.length, passing.destroyed, question.destroyed]).toEqual([1, true, undefined]);

  // With `forceClose` the duration of 2000 has no effect: the message fades at 6000 ms and stays
  // until dismissed.
  const staying: any = webMessages.notify("Offline", {}, { forceClose: true, duration: 2000 });
  vi.advanceTimersByTime(5999);
  expect([textsOf(staying), staying.editorNode.style.opacity]).toEqual([["[Dismiss]"], ""]);
  vi.advanceTimersByTime(1);
  expect(staying.editorNode.style.opacity).toBe("0.75");
});

test("a toast of the page stays for its time; one of the same id takes its place", () => {
  const [first, second] = [vi.fn(), vi.fn()];
  basicMessages.toast("One", 1000, first, { id: "x" });
  vi.advanceTimersByTime(500);
  // Replaces "One" at 500 ms, but the timer of "One" still fires at 1000 and calls its callback.
  // "Two" has the default 3000 ms and ends at 3500, which is 2999 + 1 after this call.
  basicMessages.toast("<b>Two</b>", undefined, second, { id: "x" });
  const toasts = () => [...document.querySelectorAll(".toastCss")].map(({ id, textContent }) => [id, textContent]);
  vi.advanceTimersByTime(2999);
  expect([toasts(), first.mock.calls.length]).toEqual([[["x-quibToast9", "<b>Two</b>"]], 1]);
  vi.advanceTimersByTime(1);
  expect([toasts(), second.mock.calls.length]).toEqual([[], 1]);
});

test("one call takes the mask away, however often it was shown", () => {
  const { mask } = basicMessages;
  const count = () => document.querySelectorAll(".fullscreen-mask").length;
  mask.show();
  mask.show();
  expect(count()).toBe(1);
  // The mask is a variable of the module, so a test that left it shown would turn the next `show`
  // into a no-op.
  mask.hide();
  mask.hide();
  expect(count()).toBe(0);
});

test("a device's alert is a dialog of the page or of the phone app", () => {
  const { showDialog } = page.zorvApp;
  const callback = vi.fn(() => false);
  // Two `<br />` and one newline make the three line breaks expected below. As they are also the
  // only child elements, the `<img>` must have stayed text.
  const text = `<img src=x> & "5 %"<br /><br />Next\nlast`;
  deviceMessages.alert(text, callback);
  const [shown] = vi.mocked(showDialog).mock.calls[0]!;
  expect(shown).toMatchObject({
    title: "Calvorn Mobile",
    buttons: [{ text: "[OK]" }],
    children: [{ isElastic: true }],
  });
  const probe = document.createElement("p");
  probe.innerHTML = shown.children[0].text;
  expect([probe.textContent, probe.querySelectorAll("br").length, probe.children.length]).toEqual([
    `<img src=x> & "5 %"Nextlast`,
    3,
    3,
  ]);
  // The callback's answer doesn't keep the alert open.
  expect([shown.buttons[0].onclick(), callback.mock.calls.length]).toEqual([undefined, 1]);

  // The second call gets the same text back untouched, its `<br />` included.
  page.zorvApp.useBinaryFormat = true;
  const buttons = [{ text: "No" }, { text: "Yes" }];
  deviceMessages.confirm(text, buttons, "Sure?");
  expect(vi.mocked(showDialog).mock.calls[1]![0]).toMatchObject({
    isNative: true,
    scriptClass: "zorvquib.android.nativedialog.AlertDialog",
    title: "Sure?",
    buttons,
    children: [{ text }],
  });
});

test("a device's toast is the phone app's; its callback waits for the end", () => {
  const callback = vi.fn();
  deviceMessages.toast("Saved", undefined, callback);
  expect(page.zorvApp.showToastNotification).toHaveBeenCalledWith("Saved", 3500);
  vi.advanceTimersByTime(3499);
  expect(callback).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(callback).toHaveBeenCalledOnce();
});
