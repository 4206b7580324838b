import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { wait } from "../../widgets/touch/fingers.fixture";
import { EditableLabel } from "./EditableLabel";

let elsewhere: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
});

function shown(props: object): any {
  const label = new EditableLabel({
    placeholder: document.body.appendChild(document.createElement("i")),
    onTextEditComplete: vi.fn(),
    ...props,
  });
  label.render();
  return label;
}

test.each<[how: string, props: object, keys: string, text: string, isChanged: boolean]>([
  ["Enter", {}, "new{Enter}", "new", true],
  ["a click elsewhere", {}, "new", "new", true],
  ["Esc", {}, "new{Escape}", "a  b", false],
  ["Enter in an emptied label", {}, "{Delete}{Enter}", "a  b", false],
  ["Enter in a label that may be empty", { allowEmptyText: true }, "{Delete}{Enter}", "", true],
  ["a click elsewhere after a new line", { allowNewLine: true }, "1{Enter}2", "1\n2", true],
])("%s ends an edit", async (_how, props, keys, text, isChanged) => {
  const label = shown({ text: "a  b", ...props });
  expect(label.domNode.textContent).toBe("a\u00A0 b");
  await userEvent.click(label.domNode);
  expect([label.isEditing, getSelection()?.toString()]).toEqual([true, "a\u00A0 b"]);
  await userEvent.keyboard(keys);
  if (!keys.endsWith("}")) await userEvent.click(elsewhere);
  expect([label.text, label.isEditing, label.domNode.isContentEditable]).toEqual([text, false, false]);
  expect(label.domNode.textContent.replaceAll("\u00A0", " ")).toBe(text.replace("\n", ""));
  expect(label.onTextEditComplete.mock.calls).toEqual([[isChanged, "a  b"]]);
});

test("an edit that rests is taken by itself", async () => {
  vi.useFakeTimers();
  const label = shown({ text: "old", autoApplyDelay: 100 });
  await userEvent.click(label.domNode);
  await userEvent.keyboard("new");
  expect(label.isEditing).toBe(true);
  await wait(150);
  expect([label.text, label.onTextEditComplete.mock.calls]).toEqual(["new", [[true, "old"]]]);
});

test("a label may ask for a double click or two slow ones", async () => {
  vi.useFakeTimers();
  const twice = shown({ text: "a", editOnClick: false, editOnDoubleClick: true });
  await userEvent.click(twice.domNode);
  expect(twice.isEditing).toBe(false);
  await userEvent.dblClick(twice.domNode);
  expect(twice.isEditing).toBe(true);
  const slow = shown({ text: "b", editOnClick: false, editOnTwoClicks: true });
  await userEvent.click(slow.domNode);
  await wait(450);
  expect(slow.isEditing).toBe(false);
  await userEvent.click(slow.domNode);
  expect(slow.isEditing).toBe(true);
});

test("markup in a text is text", () => {
  const label = shown({ text: "<b>5</b>" });
  expect(label.domNode.textContent).toBe("<b>5</b>");
  label.set("text", "<i> & </i>");
  expect(label.domNode.textContent).toBe("<i> & </i>");
});
