/*
 * Runs the validating text boxes in a real browser, with real keys, clicks and focus moves. Each
 * test renders its widgets through one helper, acts on the input as a user would, then compares
 * the widget's value with what the page shows: the input's text, its error class, its title or a
 * tooltip. The trigger flags in the constraints decide which act starts a check. Delays are
 * shortened or waited out, so the order of typing, waiting and leaving the box matters.
 */
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { Obj } from "../../core/Obj";
import { wait } from "../../widgets/touch/fingers.fixture";
import { TextBox } from "../inputs/TextBox";
import { EditorTextBox } from "./EditorTextBox";
import { ValidationTextBox } from "./ValidationTextBox";
import { ValidationTextInput } from "./ValidationTextInput";
import { validation } from "./validation";

const { TRIGGER } = validation;
const ERROR = "zorvquib-TextBox-ErrValidation";

let elsewhere: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
});

function shown(Class: any, props: object): any {
  const box = new Class({ placeholder: document.body.appendChild(document.createElement("i")), ...props });
  box.render();
  return box;
}
/**
 * Gives the default error class and the title as a pair. Square brackets are stripped, so a
 * message compares equal with or without them.
 */
const isMarked = ({ inputNode }: any) => [inputNode.classList.contains(ERROR), inputNode.title.replace(/[[\]]/g, "")];
const INVALID = "This field contains invalid characters for an Integer value.";

test("a wrong text is marked at each key, on leaving the box or when it is set, and says why", async () => {
  const typed = shown(ValidationTextBox, { tooltip: "Pieces", constraints: { trigger: TRIGGER.ONKEYUP } });
  await userEvent.type(typed.inputNode, "5x");
  expect(isMarked(typed)).toEqual([true, INVALID]);
  // A change of the class goes through oncssClassChange, which has to put the error mark back
  // afterwards.
  typed.set("cssClass", "wide");
  expect(isMarked(typed)).toEqual([true, INVALID]);
  await userEvent.type(typed.inputNode, "{Backspace}");
  expect(isMarked(typed)).toEqual([false, "Pieces"]);

  const left = shown(ValidationTextBox, { constraints: { trigger: TRIGGER.ONBLUR, invalidCssClass: "bad" } });
  await userEvent.type(left.inputNode, "x");
  // Longer than the default delay of 500 ms, so a check wrongly started by the key would have left
  // a status by now.
  await wait(600);
  expect(left.validationStatus).toBeNull();
  await userEvent.click(elsewhere);
  // The constraint's own class takes the place of the default one, so the first is found and the
  // second is not, while the title is set either way.
  expect([left.inputNode.className.includes("bad"), ...isMarked(left)]).toEqual([true, false, INVALID]);
  left.clearValidation();
  expect([left.inputNode.className.includes("bad"), ...isMarked(left)]).toEqual([false, false, ""]);

  const set = shown(ValidationTextBox, { constraints: { trigger: TRIGGER.VALUESET } });
  set.set("value", "x");
  expect(isMarked(set)).toEqual([true, INVALID]);
});

// Each row holds a name, the typed text, the lower bound, the expected inputMode and the expected
// value. The row with a bound of 0 expects other keys than those without one.
test.for([
  ["the wide digits of Japanese keyboards", "１２", undefined, "numeric", "12"],
  ["Arabic digits", "١٬٢٣٤٬٥٦٧٫٥", undefined, "numeric", "1,234,567.5"],
  ["Persian digits", "۰۹", undefined, "numeric", "09"],
  ["the minus of Japanese keyboards", "ー１２", undefined, "numeric", "-12"],
  ["the minus of Swedish keyboards", "−12", undefined, "numeric", "-12"],
  ["blanks of a keyboard that suggests words", " 12 ", 0, "decimal", "12"],
] as const)("a number has the phone's keys for it, and may be typed with %s", async ([, text, min, keys, value]) => {
  const box = shown(ValidationTextBox, { dtp: 6, constraints: { trigger: TRIGGER.ONKEYUP, min } });
  await userEvent.type(box.inputNode, text);
  // The value is normalized while the input keeps the characters as they were typed.
  expect([box.value, box.isValid(), box.inputNode.value, box.inputNode.inputMode]).toEqual([value, true, text, keys]);
});

test("the keyboard's way from a field to the next number leaves nothing of that number", async () => {
  const [name, count] = [shown(TextBox, { value: "Nails" }), shown(ValidationTextBox, { value: "13" })];
  name.inputNode.focus();
  count.inputNode.focus();
  await userEvent.keyboard("4");
  // Typing into the old text would have given 134 or 413; a plain 4 shows that the 13 was
  // replaced.
  expect(count.value).toBe("4");
});

test("a date is written anew only when it is whole", async () => {
  const entered: string[] = [];
  const box = shown(ValidationTextBox, {
    dtp: 14,
    autoFormat: true,
    validationDelay: 20,
    constraints: { trigger: TRIGGER.ALL },
    onEnter() {
      entered.push(box.value);
    },
  });
  await userEvent.type(box.inputNode, "3/7/20");
  // Outlasts the delay of 20 ms, so the check has run. Because isTyping is still set, it must not
  // format: a year written out here would have the 26 typed next added behind it.
  await wait(60);
  expect(box.inputNode.value).toBe("3/7/20");
  await userEvent.keyboard("26");
  expect(box.inputNode.value).toBe("3/7/2026");
  await userEvent.fill(box.inputNode, "3/8/26");
  await userEvent.keyboard("{Enter}");
  // The handler already sees the long year, because prekeyup ends the typing and formats before it
  // passes the key on.
  expect([entered, box.inputNode.value]).toEqual([["3/8/2026"], "3/8/2026"]);
  await userEvent.fill(box.inputNode, "3/9/26");
  await userEvent.click(elsewhere);
  expect([box.value, box.inputNode.value]).toEqual(["3/9/2026", "3/9/2026"]);
  // What can't be read is never thrown away.
  await userEvent.fill(box.inputNode, "soon");
  // Leaving the box formats only a value that passes the check. Formatting drops dates it can't
  // read, so without that condition "soon" would become an empty text.
  await userEvent.click(elsewhere);
  expect(box.value).toBe("soon");
});

test("the box of editors goes back to its last good text", async () => {
  const heard: string[] = [];
  const onvalueChange = ({ value }: any) => void heard.push(value);
  const box = shown(EditorTextBox, { dtp: 1, value: "12", validationDelay: 50, onvalueChange });
  await userEvent.type(box.inputNode, "x");
  // Both changes are heard: the delayed check first reads 12x into the value, finds it wrong, then
  // sets back the 12 remembered at focus.
  await expect.poll(() => heard).toEqual(["12x", "12"]);
  expect([box.inputNode.value, isMarked(box)[0]]).toEqual(["12", false]);
  // Enter leaves the box, and that checks at once: 123 is valid and becomes the new text to go
  // back to, as the next entry shows.
  await userEvent.type(box.inputNode, "3{Enter}");
  expect([box.value, box.orignText, document.activeElement === box.inputNode]).toEqual(["123", "123", false]);
  await userEvent.type(box.inputNode, "y{Enter}");
  expect(box.value).toBe("123");

  const kept = shown(EditorTextBox, { dtp: 1, errRevert: false, validationDelay: 50 });
  await userEvent.type(kept.inputNode, "x");
  await expect.poll(() => document.querySelector(".qx-calculation-warning")?.textContent).toBe("[Invalid input]");
  expect([kept.value, isMarked(kept)[0]]).toEqual(["x", true]);
  await userEvent.type(kept.inputNode, "{Backspace}5");
  // No wait is needed here, since postinput clears the mark as soon as the text is right, ahead of
  // the delayed check.
  expect(isMarked(kept)[0]).toBe(false);
  // A tooltip that is hidden and one that is gone both count as height 0.
  await expect.poll(() => document.querySelector<HTMLElement>(".qx-calculation-warning")?.offsetHeight ?? 0).toBe(0);
});

test("the mobile input says below the box what is wrong, and hands over valid texts only", async () => {
  const onEnter = vi.fn();
  const input = shown(ValidationTextInput, { labelTxt: "Pieces", valProps: { constraints: { max: 5 } }, onEnter });
  const message = () => input.lblErr.visible && input.lblErr.domNode.textContent;
  // The box's onEnter checks afresh before it asks isValid, which would otherwise answer from a
  // stored status. 7 exceeds 5, so nothing is handed over.
  await userEvent.type(input.txt.inputNode, "7{Enter}");
  expect([onEnter.mock.calls, message()]).toEqual([[], "[This field should be less than or equal to 5.]"]);
  await userEvent.type(input.txt.inputNode, "{Backspace}4{Enter}");
  expect([onEnter.mock.calls, message()]).toEqual([[["4"]], false]);
});

test("a warning points at its element until it is over", async () => {
  // Leaves 200 pixels above the box but just 100 to its left, too few for the longer text below.
  const box = shown(ValidationTextBox, { cssText: "position:absolute;top:200px;left:100px" });
  const tip = () => [...document.querySelectorAll<HTMLElement>(".qx-warning")].find((node) => node.offsetHeight);
  // Needs a real gap to name a side; "right" is what remains, so an overlap would be reported as
  // "right" too.
  const sideOf = () => {
    const [a, b] = [tip()!.getBoundingClientRect(), box.domNode.getBoundingClientRect()];
    return a.bottom < b.top ? "above" : a.top > b.bottom ? "below" : a.right < b.left ? "left" : "right";
  };
  const show = (config: object) => {
    box.showWarning({ invalid: true, ...config });
    return tip()?.textContent;
  };
  expect(show({ errorCode: "outOfRangeQXWarning", args: [1, 10] })).toBe("[Please enter value between 1 and 10.]");
  expect([sideOf(), box.domNode.classList.contains("zorvquib-Warning")]).toEqual(["above", true]);
  expect([show({ errorCode: null, errorMsg: "5 < 6 & a longer text" }), sideOf()]).toEqual([
    "5 < 6 & a longer text",
    "above",
  ]);
  expect([show({ errorCode: "unknown", position: 2 }), sideOf()]).toEqual(["[Invalid]", "below"]);
  expect([show({ position: 4, errorMsg: "A" }), sideOf()]).toEqual(["A", "right"]);
  // There is no room.
  expect([show({ position: 3, errorMsg: "A text that is longer than that" }), sideOf()]).toEqual([
    "A text that is longer than that",
    "right",
  ]);
  await userEvent.click(elsewhere);
  expect([tip(), box.domNode.classList.contains("zorvquib-Warning")]).toEqual([undefined, false]);
  show({ errorMsg: "A", closeOnClick: false });
  await userEvent.click(elsewhere);
  expect(tip()).toBeDefined();
  show({ errorMsg: "A", closeOnClick: false, lasting: 100 });
  await expect.poll(tip).toBeUndefined();

  const source = new Obj();
  box.bindWarningHandler(source, null);
  box.bindWarningHandler(source);
  // The event's value has the same form as the settings given to showWarning; one with invalid
  // false closes the warning.
  source.raiseEvent({ name: "validationChange", value: { invalid: true, errorMsg: "Too large" } });
  expect(tip()?.textContent).toBe("Too large");
  source.raiseEvent({ name: "validationChange", value: { invalid: false } });
  expect(tip()).toBeUndefined();
  show({ errorMsg: "A" });
  box.destroy();
  // Looks for the element itself, not for a visible one: destroying the box must remove the
  // warning, not just hide it.
  expect(document.querySelector(".qx-warning")).toBeNull();
});
