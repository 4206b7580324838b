import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { Box } from "../../widgets/boxes";
import { wait } from "../../widgets/touch/fingers.fixture";
import { TextArea } from "./TextArea";
import { isKeyboardOpen, TextBox } from "./TextBox";
import { TextBoxWithLabel } from "./TextBoxWithLabel";
import type { TextInput } from "./TextInput";
import "./TextInput";

let elsewhere: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
});

/** A box on the page, and the values that it told of; those that were not typed stand in brackets. */
function shown(props: object, Class: any = TextBox) {
  const heard: string[] = [];
  const box: any = new Class({
    placeholder: document.body.appendChild(document.createElement("i")),
    onvalueChange: ({ value, src }: any) => heard.push(src.readingDom ? value : `[${value}]`),
    ...props,
  });
  box.render();
  return { box, heard, input: box.inputNode as HTMLInputElement };
}

test("typing sets the value at once, or when it rests; keys with a name find it up to date", async () => {
  vi.useFakeTimers();
  const { box, heard, input } = shown({});
  await userEvent.type(input, "ab");
  box.set("value", "x");
  expect(heard).toEqual(["a", "ab", "[x]"]);
  expect(input.value).toBe("x");

  const onEnter = vi.fn(function (this: any) {
    return this.value;
  });
  const slow = shown({ valueChangeDelay: 150, onEnter });
  await userEvent.type(slow.input, "abc");
  expect(slow.heard).toEqual([]);
  await wait(200);
  expect(slow.heard).toEqual(["abc"]);
  await userEvent.type(slow.input, "d{Enter}");
  expect(onEnter).toHaveReturnedWith("abcd");
  // What a keyboard suggests arrives without keys.
  slow.input.value = "suggested";
  slow.input.dispatchEvent(new Event("input", { bubbles: true }));
  await userEvent.click(elsewhere);
  expect(slow.heard).toEqual(["abc", "abcd", "suggested"]);
});

test("Enter ends a word of an input method before it ends the entry", () => {
  const onEnter = vi.fn();
  const { heard, input } = shown({ onEnter });
  const press = (pressed: number, released: number) => {
    const [down, up] = [pressed, released].map((keyCode) => ({ keyCode, bubbles: true }) as KeyboardEventInit);
    input.dispatchEvent(new KeyboardEvent("keydown", down));
    input.value = "売上";
    input.dispatchEvent(new KeyboardEvent("keyup", up));
  };
  press(229, 13);
  expect([heard, onEnter.mock.calls.length]).toEqual([["売上"], 0]);
  press(13, 13);
  expect(onEnter).toHaveBeenCalledTimes(1);
});

test("the empty text stands in for a value, and never becomes one", async () => {
  vi.useFakeTimers();
  const { box, heard, input } = shown({ emptyText: "Search", valueChangeDelay: 50 });
  const state = () => [input.value, input.classList.contains("zorvquib-empty")];
  expect(state()).toEqual(["Search", true]);
  await userEvent.click(input);
  expect(state()).toEqual(["", false]);
  await userEvent.type(input, "a{Backspace}");
  await userEvent.click(elsewhere);
  await wait(100);
  expect([...state(), heard.filter((value) => value.length > 1)]).toEqual(["Search", true, []]);
  await userEvent.click(input);
  box.set("value", "");
  expect(state()).toEqual(["", false]);
  box.set("value", "Tea");
  await userEvent.click(elsewhere);
  expect(state()).toEqual(["Tea", false]);

  const kept = shown({ emptyText: "Name", keepEmpty: true });
  await userEvent.click(kept.input);
  expect([kept.input.value, kept.input.className.includes("empty")]).toEqual(["Name", false]);
  await userEvent.click(elsewhere);
  expect([kept.input.value, kept.input.className.includes("empty")]).toEqual(["Name", true]);
});

test.each([
  ["led to", (box: TextBox) => box.focus()],
  ["taps", (box: TextBox) => userEvent.click(box.inputNode!)],
])("who %s a number replaces it, and mends a digit once there; a text goes on", async (_, come) => {
  const number = shown({ value: "12", isNumeric: true });
  await come(number.box);
  await userEvent.keyboard("15");
  await userEvent.click(number.input);
  await userEvent.keyboard("{End}0");
  expect(number.input.value).toBe("150");
  const text = shown({ value: "12" });
  (document.activeElement as HTMLElement).blur();
  await come(text.box);
  await userEvent.keyboard("{End}15");
  expect(text.input.value).toBe("1215");
});

test("taps set the caret in a number although its keys are lower than those of the text before, until the keyboard is closed", async () => {
  const resize = (height: number) => {
    vi.stubGlobal("innerHeight", height);
    window.dispatchEvent(new Event("resize"));
  };
  const { input } = shown({ value: "1234", isNumeric: true });
  const isSelected = async () => {
    // A tap on what is selected would take that back.
    input.setSelectionRange(4, 4);
    await userEvent.click(input);
    return input.selectionEnd! > input.selectionStart!;
  };
  // The phone's own bars come and go.
  for (const height of [740, 700]) {
    resize(height);
    await userEvent.click(shown({ value: "Bolts" }).input);
  }
  resize(300);
  const found = [await isSelected()];
  for (const height of [340, 700]) {
    resize(height);
    found.push(await isSelected());
  }
  expect(found).toEqual([true, false, true]);
});

test("an open keyboard is known as open after a turn, too, and when people go on before it has closed", async () => {
  const isOpen = (width: number, height: number) => {
    vi.stubGlobal("innerWidth", width);
    vi.stubGlobal("innerHeight", height);
    return isKeyboardOpen();
  };
  isOpen(360, 616);
  await userEvent.click(elsewhere);
  const { input } = shown({});
  await userEvent.click(input);
  expect([isOpen(360, 357), isOpen(616, 162), isOpen(616, 340), isOpen(200, 616)]).toEqual([true, true, false, false]);
  input.blur();
  isOpen(360, 357);
  await userEvent.click(input);
  expect(isKeyboardOpen()).toBe(true);
});

test("who undoes once too often changes nothing in the field that they have left", async () => {
  const [left, entered] = [shown({}).input, shown({ value: "Ada" }).input];
  await userEvent.type(left, "20");
  await userEvent.type(entered, "x");
  await userEvent.keyboard("{Control>}zzz{/Control}7");
  expect([left.value, entered.value]).toEqual(["20", "Ada7"]);
});

test("a half-typed number stays in the input", async () => {
  const { input, heard } = shown({ type: "number" });
  await userEvent.type(input, "-5");
  expect([input.value, heard.at(-1)]).toEqual(["-5", "-5"]);
});

test("a field tells that it is wrong, disabled or read only, whatever its style class", () => {
  const { box, input } = shown({ tooltip: "Any <name>", hint: `5 "kg"`, autoCorrect: false });
  expect([input.title, input.placeholder, input.getAttribute("autocorrect")]).toEqual(["Any <name>", `5 "kg"`, "off"]);
  box.setInvalidState("Too long");
  box.set("enabled", false);
  box.set("cssClass", "wide");
  expect([input.title, input.disabled, ...input.classList].join(" ")).toMatch(/^Too long true .*wide.* err disabled$/);
  box.set("enabled", true);
  box.cleanUp();
  expect([input.title, input.disabled, input.className]).toEqual([
    "Any <name>",
    false,
    expect.not.stringMatching(/err|disabled/),
  ]);
});

test("a labelled box shows its texts as they are", async () => {
  const { box, input, heard } = shown({ label: "<b>Name</b>", rightLabel: "&", value: `"x"` }, TextBoxWithLabel);
  expect([box.domNode.textContent, input.value]).toEqual(["<b>Name</b>&", `"x"`]);
  box.set("label", "<i>");
  expect(box.domNode.textContent).toBe("<i>&");
  await userEvent.fill(input, "pasted");
  expect(heard).toEqual(["pasted"]);
});

test("a full area takes no more text, but every other key", () => {
  const { input } = shown({ value: "x".repeat(256) }, TextArea);
  const isTaken = (keyCode: number, more?: object) =>
    input.dispatchEvent(new KeyboardEvent("keydown", { keyCode, bubbles: true, cancelable: true, ...more } as any));
  expect([65, 13, 8, 46, 37, 9].map((key) => isTaken(key))).toEqual([false, false, true, true, true, true]);
  expect(isTaken(67, { ctrlKey: true })).toBe(true);
  input.setSelectionRange(0, 1);
  expect(isTaken(65)).toBe(true);
});

test("the input of a mobile view takes the focus and fills the view's width", async () => {
  const onEnter = vi.fn();
  const view: any = new Box({
    placeholder: document.body.appendChild(document.createElement("i")),
    children: [{ scriptClass: "zorvquib.android.ui.TextInput", onEnter, textValue: "5", textType: "tel" }],
  });
  view.render();
  const input: TextInput = view.children[0];
  const node = input.txt.inputNode as HTMLInputElement;
  expect([document.activeElement === node, node.type, input.lbl.domNode!.style.display]).toEqual([true, "tel", "none"]);
  input.set("labelTxt", "Amount");
  expect([input.lbl.domNode!.textContent, input.lbl.domNode!.style.display]).toEqual(["Amount", "block"]);
  node.style.cssText = "padding:0 10px;margin:0 5px";
  view.set("width", "300.5px");
  expect(node.style.width).toBe("270px");
  await userEvent.type(node, "0{Enter}");
  expect([onEnter.mock.calls, input.getValue()]).toEqual([[["50"]], "50"]);
});
