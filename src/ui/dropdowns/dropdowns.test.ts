import { show } from "../../widgets/show.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import "../../widgets/Tooltip";
import { Popup } from "../../widgets/popup/Popup";
import { DropDownButton } from "./DropDownButton";
import { DropDownList } from "./DropDownList";
import { WebPulldown } from "./WebPulldown";
import { WebSearchablePulldown } from "./WebSearchablePulldown";

let elsewhere: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
});

const items = ["Apple", "Pear", "Plum (US)"].map((n, index) => ({ n, tzlid: `f${index}` }));
const listed = () =>
  [...document.querySelectorAll<HTMLElement>(".zorvquib-Pulldown-listItem")]
    .filter((item) => item.offsetHeight)
    .map((item) => item.textContent);

test.each(["down", "up"])("a button opens its popup %s, and its next press closes it", async (direction) => {
  const popupRef = { scriptClass: "zorvquib.Popup", slot: "popupNode", locksHover: true, title: "Sort" };
  const button = show(new DropDownButton({ text: "R&D", direction, popupRef, cssText: "margin:200px" }));
  expect(button.boxNode.textContent).toBe("R&D");
  for (let n = 0; n < 2; n++) {
    await userEvent.click(button.boxNode);
    expect(button.popupRef).toBeInstanceOf(Popup);
    const [popup, box] = [button.popupRef.domNode, button.boxNode].map((node) => node.getBoundingClientRect());
    expect(direction === "up" ? popup.bottom <= box.top : popup.top >= box.bottom).toBe(true);
    await userEvent.click(button.boxNode);
    expect(button.popupRef.visible).toBe(false);
  }
});

test.each([
  ["down", "bottom", false],
  ["down", "bottom", true],
  ["up", "top", false],
])("a list that opens %s finds room at the page's %s; on its body: %s", async (direction, edge, popupToBody) => {
  const cssText = `position:fixed;left:9px;${edge}:4px`;
  const pulldown = show(new WebSearchablePulldown({ items, searchEnabled: true, direction, popupToBody, cssText }));
  const place = () => {
    const [popup, box] = [pulldown.popupRef.domNode, pulldown.boxNode].map((node) => node.getBoundingClientRect());
    return edge === "bottom" ? box.top - popup.bottom : popup.top - box.bottom;
  };
  await userEvent.click(pulldown.iconNode);
  expect(listed()).toHaveLength(3);
  expect(Math.abs(place())).toBeLessThan(2);
  pulldown.inputNode.select();
  await userEvent.keyboard("p{Backspace}Pe");
  expect(listed()).toEqual(["Pear"]);
  expect(Math.abs(place())).toBeLessThan(2);
});

test.each([false, true])("a pulldown shows the item of its value; on the page's body: %s", async (popupToBody) => {
  const heard: any[] = [];
  const pulldown = show(
    new WebPulldown({
      items,
      value: "f9",
      popupToBody,
      fixWidth: true,
      onvalueChange: ({ value }: any) => heard.push(value),
    }),
  );
  expect([pulldown.text, pulldown.selectedIndex]).toEqual(["Apple", 0]);
  pulldown.set("value", "f1");
  expect(pulldown.boxNode.textContent).toBe("Pear");
  await userEvent.click(pulldown.boxNode);
  expect(listed()).toEqual(items.map(({ n }) => n));
  expect(pulldown.popupRef.domNode.offsetWidth).toBe(pulldown.domNode.offsetWidth - 2);
  await userEvent.click(document.querySelectorAll(".zorvquib-Pulldown-listItem")[2]!);
  expect([pulldown.text, heard, listed()]).toEqual(["Plum (US)", ["f1", "f2"], []]);
  pulldown.set("items", []);
  expect([pulldown.text, pulldown.selectedItem]).toEqual(["", null]);
  pulldown.destroy();
  expect(document.querySelector(".zorvquib-Pulldown-Popup")).toBeNull();
});

test.each<[keys: string, found: string[], value: string, text: string, props?: object]>([
  ["P", ["Apple", "Pear", "Plum (US)"], "f0", "Apple"],
  ["plum (", ["Plum (US)"], "f0", "Apple"],
  ["Pear", ["Pear"], "f1", "Pear"],
  ["{ArrowDown}{ArrowDown}", ["Apple", "Pear", "Plum (US)"], "f2", "Plum (US)"],
  ["{ArrowDown}{ArrowUp}{ArrowUp}", ["Apple", "Pear", "Plum (US)"], "f2", "Plum (US)"],
  ["pl{ArrowDown}{Enter}", [], "f0", "Apple"],
  ["pear{Escape}", [], "f0", "Apple"],
  ["North ", [], "North", "North", { allowCustomInput: true }],
])("typing %s offers %j and gives %s", async (keys, found, value, text, props) => {
  const pulldown = show(new WebSearchablePulldown({ items, value: "f0", searchEnabled: true, ...props }));
  pulldown.inputNode.select();
  await userEvent.keyboard(keys);
  expect(listed()).toEqual(found);
  await userEvent.click(elsewhere);
  expect([pulldown.value, pulldown.text, listed()]).toEqual([value, text, []]);
});

test("a pasted text becomes the value", async () => {
  const pulldown = show(new WebSearchablePulldown({ items, value: "f0", allowCustomInput: true }));
  pulldown.inputNode.select();
  document.execCommand("insertText", false, "North");
  await userEvent.click(elsewhere);
  expect([pulldown.value, pulldown.text]).toEqual(["North", "North"]);
});

test("the first option of a list goes when it stands for no choice", async () => {
  const options = [{ n: "Choose", v: "-1" }, ...items.map(({ n, tzlid }) => ({ n, v: tzlid }))];
  const list = show(new DropDownList({ options, unset: true, width: "90px" }));
  expect([list.value, list.selectNode.value, list.selectNode.offsetWidth]).toEqual(["-1", "-1", 90]);
  await userEvent.selectOptions(list.selectNode, "f1");
  expect([list.value, list.selected, list.idx, list.selectNode.options.length]).toEqual(["f1", "f1", 1, 3]);
  list.set("value", "f0");
  expect([list.idx, list.selectNode.value]).toEqual([0, "f0"]);
});
