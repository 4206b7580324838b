import "../../../css/android/all.css";
import { expect, test } from "vitest";
import { CheckBox } from "./CheckBox";
import { ImageCheckBox } from "./ImageCheckBox";
import { RadioButton } from "./RadioButton";

test.each([
  [CheckBox, [true, false]],
  [RadioButton, [true]],
  [ImageCheckBox, [true, false]],
] as const)("two clicks on %o", (Class, changes) => {
  const heard: boolean[] = [];
  const box: any = new Class({
    label: "<b>All</b>",
    placeholder: document.body.appendChild(document.createElement("i")),
    oncheckedChange: ({ value }: any) => heard.push(value),
  });
  box.render();
  expect(box.labelNode.textContent).toBe("<b>All</b>");
  box.labelNode.click();
  box.inputNode.click();
  expect(heard).toEqual(changes);
  const isOn = () => box.inputNode.checked || box.inputNode.classList.contains("checked");
  expect(isOn()).toBe(changes.at(-1));
  box.set("enabled", false);
  box.inputNode.click();
  expect([heard.length, box.domNode.classList.contains("disabled")]).toEqual([changes.length, true]);
  box.set("checked", !box.checked);
  expect(isOn()).toBe(!changes.at(-1));
});

test("of the choices with one name, only one says that it is chosen", () => {
  const [first, second] = [true, false].map((checked) => {
    const placeholder = document.body.appendChild(document.createElement("i"));
    const choice = new RadioButton({ name: "region", checked, placeholder });
    choice.render();
    return choice;
  }) as [RadioButton, RadioButton];
  const state = () => [first, second].map(({ checked, inputNode }) => [checked, inputNode!.checked]);
  second.inputNode!.click();
  expect(state()).toEqual([
    [false, false],
    [true, true],
  ]);
  first.set("checked", true);
  expect(state()).toEqual([
    [true, true],
    [false, false],
  ]);
});

test("a press on a label never reaches the box behind it", () => {
  const line = document.body.appendChild(document.createElement("div"));
  const boxes = ["West", "South"].map((label) => {
    const box = new CheckBox({ label, placeholder: line.appendChild(document.createElement("i")) });
    box.render();
    return box;
  });
  const { right, top, height } = boxes[0]!.labelNode!.getBoundingClientRect();
  expect(document.elementFromPoint(right - 3, top + height / 2)).toBe(boxes[0]!.labelNode);
});
