import { show } from "../../widgets/show.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../widgets/Tooltip";
import { BareCheckBox } from "../inputs/BareCheckBox";
import { TristateCheckBox } from "../inputs/TristateCheckBox";
import { MenuConfig } from "../menus/MenuConfig";
import { ComboBox } from "./ComboBox";
import { ImageToggle } from "./ImageToggle";
import { ListPreviewButton } from "./ListPreviewButton";
import { PreviewButton } from "./PreviewButton";
import { StatusButton } from "./StatusButton";

beforeEach(() => {
  document.body.innerHTML = "";
  vi.stubGlobal("zorvApp", { getConfiguration: () => undefined });
});

const items = (...names: string[]) => names.map((n) => ({ n }));
const pick = (selector: string, name: string) =>
  userEvent.click([...document.querySelectorAll(selector)].find(({ textContent }) => textContent === name)!);

test("a preview is the work of each kind of button", () => {
  expect(() => new PreviewButton().updatePreview()).toThrow(/PreviewButton must implement updatePreview\.$/);
  const updatePreview = vi.fn();
  const button = show(new ListPreviewButton({ items: items("A", "B"), selectedValue: "B", updatePreview }));
  button.set("selectedValue", "C");
  expect([button.list.selectedIndex, updatePreview.mock.calls.length]).toEqual([1, 2]);
});

test("a combo box takes what is typed and what is picked", async () => {
  const heard: string[] = [];
  const box = show(
    new ComboBox({
      items: items("$", "EUR", "GBP"),
      selectedValue: "EUR",
      validateTextInput: (text: string) => text !== "no",
      postselectedValueChange: ({ value }: any) => heard.push(value),
    }),
  );
  const state = () => [box.txtLabel.inputNode.value, box.selectedValue, box.list.selectedIndex];
  expect(state()).toEqual(["EUR", "EUR", 1]);
  await userEvent.fill(box.txtLabel.inputNode, "GBP");
  await userEvent.keyboard("{Enter}");
  expect(state()).toEqual(["GBP", "GBP", 2]);
  await userEvent.fill(box.txtLabel.inputNode, "CHF");
  await userEvent.keyboard("{Enter}");
  expect(state()).toEqual(["CHF", "CHF", 2]);
  await userEvent.fill(box.txtLabel.inputNode, "no");
  await userEvent.keyboard("{Enter}");
  expect(state()).toEqual(["CHF", "CHF", 2]);
  await userEvent.click(box.btnNode);
  await pick(".zorvquib-PopupList .item", "$");
  expect([...state(), heard]).toEqual(["$", "$", 0, ["GBP", "CHF", "$"]]);
  box.set("enabled", false);
  expect(box.txtLabel.inputNode.disabled).toBe(true);
});

test("a status button tells of its presses and takes another status from its menu", async () => {
  const [onButtonClick, onStatusClick] = [vi.fn(), vi.fn()];
  const statusList = items("On <1>", "Off");
  const button = show(new StatusButton({ statusList, status: statusList[0], onButtonClick, onStatusClick }));
  expect(button.textNode.textContent).toBe("On <1>");
  await userEvent.click(button.textNode);
  expect(onButtonClick.mock.calls[0]![0]).toBe(statusList[0]);
  const isOpen = () => !!document.querySelector(".zorvquib-ui-Menu-item");
  for (const expected of [true, false, true]) {
    await userEvent.click(button.menuButtonNode);
    expect(isOpen()).toBe(expected);
  }
  await pick(".zorvquib-ui-Menu-item", "Off");
  expect([button.textNode.textContent, onStatusClick.mock.calls, isOpen()]).toEqual(["Off", [[statusList[1]]], false]);
  button.set("statusList", statusList.slice(1));
  expect(button.menuButtonNode.offsetWidth).toBe(0);

  // The description of a menu serves every opening.
  const chosen = vi.fn();
  const statusConfig = new MenuConfig();
  statusConfig.addMenuItem("Reset", "", chosen);
  button.set("statusConfig", statusConfig);
  for (let n = 0; n < 2; n++) {
    await userEvent.click(button.menuButtonNode);
    await pick(".zorvquib-ui-Menu-item", "Reset");
  }
  expect(chosen).toHaveBeenCalledTimes(2);
});

test("boxes to tick", async () => {
  const changes: boolean[] = [];
  const box = show(new BareCheckBox({ oncheckedChange: ({ value }: any) => changes.push(value) }));
  await userEvent.click(box.domNode);
  await userEvent.click(box.domNode);
  box.set("enabled", false);
  box.domNode.click();
  expect([changes, box.domNode.classList.contains("checked")]).toEqual([[true, false], false]);

  const label = show(new TristateCheckBox({ text: "R&D" }));
  const states = [0, 1, 2, 3].map((count) => {
    if (count) label.domNode.click();
    return ["grayed", "checked"].filter((name) => label.domNode.classList.contains(name)).join();
  });
  expect([states, label.domNode.textContent]).toEqual([["grayed,checked", "checked", "", "checked"], "R&D"]);
});

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";

test("pictures take turns", async () => {
  const changed = vi.fn();
  const imageList = [1, 2].map((v) => ({ n: PIXEL, v }));
  const props = { imageList, height: "30", width: "30", onvalueChange: changed };
  const toggle = show(new ImageToggle({ ...props, value: 3, unset: "?", useAnimation: false }));
  const shown = () =>
    [...toggle.domNode.querySelectorAll("img")].filter((image) => image.offsetParent).map(({ title }) => title);
  expect(shown()).toEqual(["3"]);
  toggle.domNode.focus();
  await userEvent.keyboard(" ");
  expect([shown(), toggle.value, toggle.domNode.children.length, changed.mock.calls.length]).toEqual([["1"], 1, 2, 0]);
  toggle.domNode.click();
  toggle.domNode.click();
  expect(shown()).toEqual(["1"]);
  toggle.set("value", "2");
  expect(shown()).toEqual(["2"]);

  const fading = show(new ImageToggle({ ...props, value: 3 }));
  expect(fading.domNode.classList.contains("unselected")).toBe(true);
  for (let n = 0; n < 4; n++) fading.domNode.click();
  const visible = () => [...fading.domNode.children].map((holder: any) => holder.style.display);
  await expect.poll(visible).toEqual(["none", "inline-block"]);
  expect(fading.value).toBe(2);
});

test("a picture that can't be had is replaced once, and any address is read", async () => {
  const toggle = show(new ImageToggle({ imageList: [{ n: "http://localhost:1/100%.png", v: 1 }], value: 1 }));
  const image = toggle.domNode.querySelector("img");
  expect(image.src).toContain("100%25.png");
  await expect.poll(() => image.getAttribute("src")).toBe("../images/image_not_found.jpg");
  expect(image.onerror).toBeNull();
});
