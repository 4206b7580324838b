import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import { beforeEach, expect, test, vi } from "vitest";
import type { Class } from "../../core/classes";
import { finger } from "../../widgets/touch/fingers.fixture";
import type { Widget } from "../../widgets/Widget";
import { CheckBox } from "../inputs/CheckBox";
import { ImageCheckBox } from "../inputs/ImageCheckBox";
import { RadioButton } from "../inputs/RadioButton";
import { ButtonListHoriz } from "./ButtonList";
import { CheckList, CheckListHoriz, RadioList } from "./InputLists";
import { ListBox } from "./ListBox";
import { SimpleList } from "./SimpleList";
import { TableLayoutList } from "./TableLayoutList";
import { WebList } from "./WebList";

beforeEach(() => void vi.stubGlobal("zorvApp", { isTouchApp: () => true }));

let shown: Widget;

/** The last element that the selector finds. */
const placeOf = (selector: string) => middleOf([...shown.domNode!.querySelectorAll(selector)].at(-1)!);

const isChecked = (box: CheckBox) => box.checked;
const isSelected = (list: ListBox) => !!list.selectedIndices[1];

test("two fingers on a list for fingers choose nothing", async () => {
  const select = vi.spyOn(SimpleList.prototype, "selectTarget");
  const list = new SimpleList({ items: [{ n: "One" }, { n: "Two" }] });
  list.placeholder = document.body.appendChild(document.createElement("i"));
  list.render();
  const [first, second] = [...list.domNode!.querySelectorAll(".item")].map(middleOf);
  await finger.press(...first!);
  await finger.press(...second!, 1);
  await finger.lift(1);
  await finger.lift();
  await finger.tap(...first!);
  await expect.poll(() => select.mock.calls.length).toBe(1);
});

test.each<[Made: Class<any>, isOn: (widget: any) => boolean, selectors: string[]]>([
  [CheckBox, isChecked, ["input", "label"]],
  [ImageCheckBox, isChecked, ["input", "label"]],
  [RadioButton, isChecked, ["label"]],
  [CheckList, isSelected, ["input", "label"]],
  [CheckListHoriz, isSelected, ["input", "label"]],
  [RadioList, isSelected, ["label"]],
  [ButtonListHoriz, isSelected, ["input"]],
  [ListBox, isSelected, ["[zorvidx]"]],
  [WebList, isSelected, [".item"]],
  [TableLayoutList, isSelected, [".item"]],
])("a tap on %o does what a click does", async (Made, isOn, selectors) => {
  const onclick = vi.fn();
  const items = [
    { n: "One", v: 1 },
    { n: "Two", v: 2 },
  ];
  shown = new Made({ items, label: "Two", onclick });
  shown.placeholder = document.body.appendChild(document.createElement("i"));
  shown.render();
  const [x, y] = placeOf(selectors[0]!);
  await finger.press(x, y);
  await finger.move(x + 40, y);
  await finger.lift();
  expect([isOn(shown), onclick.mock.calls.length]).toEqual([false, 0]);
  for (const [n, selector] of selectors.entries()) {
    await finger.tap(...placeOf(selector));
    await expect.poll(() => onclick.mock.calls.length).toBe(n + 1);
    expect(isOn(shown)).toBe(n === 0);
  }
});
