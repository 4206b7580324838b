import { show } from "../../widgets/show.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../../widgets/Tooltip";
import { MobileDropDownList } from "./MobileDropDownList";
import { MultiSelectPulldown } from "./MultiSelectPulldown";
import { Pulldown } from "./Pulldown";
import { SearchablePulldown } from "./SearchablePulldown";

let elsewhere: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  document.body.style.height = "600px";
  elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
});

const items = (...names: string[]) => names.map((n) => ({ n }));
const textOf = ({ selectedNode }: any) => selectedNode.textContent;
/** The names on show in the open list. */
const listed = () =>
  [...document.querySelectorAll<HTMLElement>(".zorvquib-PopupList .item, .zorvquib-ui-CheckList .item")]
    .filter((item) => item.offsetHeight)
    .map((item) => item.textContent);
const pick = (name: string) => {
  const found = [...document.querySelectorAll<HTMLElement>(".item")].filter((item) => item.textContent === name);
  return userEvent.click(found.find((item) => item.offsetHeight)!);
};

test.each([true, false])("a pulldown shows the choice and tells of it; hosted within: %s", async (isHostedWithin) => {
  const [onChange, onitemSelected] = [vi.fn(), vi.fn()];
  const regions = items("West", "South", "East");
  const pulldown = show(Pulldown.newPulldown(regions, onChange, 2, { onitemSelected, isHostedWithin }));
  expect([textOf(pulldown), listed()]).toEqual(["East", []]);
  expect(onitemSelected.mock.calls).toEqual([[regions[2], 2]]);
  const click = () => userEvent.click(pulldown.selectedNode);
  await click();
  expect(listed()).toEqual(["West", "South", "East"]);
  await pick("West");
  expect([textOf(pulldown), listed(), pulldown.getSelectedItem()]).toEqual(["West", [], regions[0]]);
  await click();
  await pick("West");
  expect(onChange.mock.calls).toEqual([[regions[0], regions[2]]]);
  expect(onitemSelected.mock.calls.slice(1)).toEqual([
    [regions[0], 0],
    [regions[0], 0],
  ]);

  // The next press on it closes it, as does one elsewhere and a wheel that would move the page.
  for (const close of [
    click,
    () => userEvent.click(elsewhere),
    () => elsewhere.dispatchEvent(new WheelEvent("wheel", { bubbles: true })),
  ]) {
    await click();
    expect(listed()).toHaveLength(3);
    await close();
    expect(listed()).toEqual([]);
  }
  pulldown.refresh();
  for (const index of [-1, null, Number.NaN]) pulldown.set("selectedIndex", index);
  expect([textOf(pulldown), onitemSelected.mock.calls.length]).toEqual(["West", 3]);
  pulldown.selectItemByField("n", "South");
  expect(textOf(pulldown)).toBe("South");
  // A choice that its owner has taken back.
  pulldown.selectedIndex = -1;
  pulldown.refresh();
  expect([textOf(pulldown), pulldown.list.selectedIndex]).toEqual(["", -1]);
  pulldown.set("items", []);
  await click();
  expect([pulldown.isPopupOpen(), pulldown.getSelectedItem()]).toEqual([false, undefined]);
});

test("a pulldown may be the configuration of a child, and its names may be text", () => {
  const config = Pulldown.newPulldown(items("R&D <2026>"), null, null, { allowHTML: false }, true);
  expect([config.scriptClass, config.selectedIndex, config instanceof Pulldown]).toEqual([
    "zorvquib.ui.Pulldown",
    0,
    false,
  ]);
  expect(textOf(show(new Pulldown(config)))).toBe("R&D <2026>");
});

const FRUIT = ["Apple", "Banana", "Grape", "Grape", "R&D <b>"];
test.each<[keys: string, found: string[], end: string, text: string, index: number, props?: object]>([
  ["AP", ["Apple", "Grape", "Grape"], "{Enter}", "Apple", 0],
  ["r&d", ["R&D <b>"], "elsewhere", "R&D <b>", 4],
  ["Grape", ["Grape", "Grape"], "{Enter}", "Grape", 2],
  ["kiwi", [], "{Enter}", "Apple", 0],
  ["kiwi", [], "{Escape}", "Banana", 1],
  ["Apple", ["Apple"], "{Tab}", "Apple", 0, { allowCustomText: true }],
  ["kiwi", [], "elsewhere", "kiwi", -1, { allowCustomText: true }],
  ["{Backspace}", FRUIT, "{Enter}", "", -1, { allowCustomText: true, allowEmptyText: true }],
])("typing %s finds %j; %s leaves %s", async (keys, found, end, text, index, props) => {
  const onitemSelected = vi.fn();
  const pulldown: any = show(
    new SearchablePulldown({
      items: items(...FRUIT),
      selectedIndex: 1,
      isHostedWithin: false,
      onitemSelected,
      ...props,
    }),
  );
  await userEvent.click(pulldown.selectedNode);
  expect(listed()).toEqual(FRUIT);
  await userEvent.keyboard(keys);
  expect(listed()).toEqual(found);
  if (end === "elsewhere") await userEvent.click(elsewhere);
  else await userEvent.keyboard(end);
  expect([textOf(pulldown), pulldown.text, pulldown.selectedIndex, listed()]).toEqual([text, text, index, []]);
  expect(onitemSelected.mock.lastCall).toEqual([pulldown.items[index] ?? null, index]);
  await userEvent.click(pulldown.selectedNode);
  expect(listed()).toEqual(FRUIT);
});

test("a pick from a search is the picked item, also when another one has its name", async () => {
  const pulldown: any = show(
    new SearchablePulldown({
      items: items(...FRUIT),
      allowCustomText: true,
      isHostedWithin: false,
      customizeSearchResult: (found: any[]) => found.push({ n: "Default" }),
    }),
  );
  await userEvent.click(pulldown.selectedNode);
  await userEvent.keyboard("ap");
  expect([...document.querySelectorAll(".sp-highlight")].map((node) => node.textContent)).toEqual(["Ap", "ap", "ap"]);
  await userEvent.click(document.querySelectorAll(".zorvquib-PopupList .item")[2]!);
  expect([pulldown.text, pulldown.selectedIndex]).toEqual(["Grape", 3]);
  await userEvent.click(pulldown.selectedNode);
  await userEvent.keyboard("x");
  await pick("Default");
  expect([pulldown.text, textOf(pulldown), pulldown.selectedIndex]).toEqual(["Default", "Default", -1]);
});

test("words that come without keys are searched for and chosen", async () => {
  const pulldown: any = show(
    new SearchablePulldown({ items: items(...FRUIT), selectedIndex: 1, isHostedWithin: false }),
  );
  await userEvent.click(pulldown.selectedNode);
  document.execCommand("insertText", false, "Apple");
  expect(listed()).toEqual(["Apple"]);
  await userEvent.click(elsewhere);
  expect([textOf(pulldown), pulldown.selectedIndex]).toEqual(["Apple", 0]);
});

test("items that come while a text is typed leave it alone, and the caret", async () => {
  const pulldown: any = show(
    new SearchablePulldown({ items: items(...FRUIT), selectedIndex: 1, isHostedWithin: false }),
  );
  await userEvent.click(pulldown.selectedNode);
  await userEvent.keyboard("ap{ArrowLeft}");
  pulldown.set("items", items("Grape", "Pear", "Apricot"));
  expect([textOf(pulldown), getSelection()!.focusOffset, listed()]).toEqual(["ap", 1, ["Grape", "Apricot"]]);
  await userEvent.keyboard("{Enter}");
  expect([textOf(pulldown), pulldown.selectedIndex, pulldown.selectedIndices]).toEqual(["Grape", 0, { 0: true }]);
});

test("several choices count when they are confirmed", async () => {
  const onchange = vi.fn();
  const pulldown: any = show(
    new MultiSelectPulldown({
      items: items("(All)", "R&D <2020>", "Sales"),
      allIdx: 0,
      selectedIndices: { 1: true },
      onchange,
    }),
  );
  const choose = async (...names: string[]) => {
    await userEvent.click(pulldown.selectedNode);
    for (const name of names) {
      if (name === "Ok" || name === "Cancel") {
        const buttons = [...document.querySelectorAll(".pw-content .zorvquib-Button")];
        await userEvent.click(buttons.find(({ textContent }) => textContent!.includes(name))!);
      } else await pick(name);
    }
    return [textOf(pulldown), Object.keys(pulldown.selectedIndices).join(), onchange.mock.calls.length];
  };
  expect(textOf(pulldown)).toBe("R&D <2020>");
  expect(await choose("Sales", "Ok")).toEqual(["R&D <2020>, Sales", "1,2", 1]);
  expect(await choose("Sales", "Cancel")).toEqual(["R&D <2020>, Sales", "1,2", 1]);
  expect(await choose("(All)", "Ok")).toEqual(["(All)", "0,1,2", 2]);
  expect(await choose("Sales", "Ok")).toEqual(["R&D <2020>", "1", 3]);
  expect(listed()).toEqual([]);
});

test("a touch list of options opens a dialog, and its first option goes when it stands for no choice", () => {
  const dialogs: any[] = [];
  const app = { showDialog: (config: any) => dialogs.push(config), closeDialog: vi.fn(), useBinaryFormat: false };
  vi.stubGlobal("zorvApp", app);
  const heard: any[] = [];
  const options = [
    { n: "Choose", v: "-1" },
    { n: "R&D", v: 1 },
    { n: "Sales", v: 2 },
  ];
  const list: any = show(
    new MobileDropDownList({ options, onidxChange: ({ value, valueWas }: any) => heard.push([value, valueWas]) }),
  );
  expect(list.domNode.textContent).toBe("Choose");
  list.touchTap();
  expect(list.domNode.classList.contains("down")).toBe(true);
  dialogs[0].children[0].postselectionChange({ added: [2] });
  dialogs[0].onClose();
  expect([list.domNode.textContent, list.value, list.idx, list.options.length, heard]).toEqual([
    "Sales",
    2,
    1,
    2,
    [[2, 0]],
  ]);
  app.useBinaryFormat = true;
  list.touchTap();
  const close = vi.fn();
  dialogs[1].onSelectionChange.call({ close }, 0);
  expect([dialogs[1].isNative, list.value, close.mock.calls.length]).toEqual([true, 1, 1]);
  // A map has none until its data come.
  expect((show(new MobileDropDownList()) as any).domNode.textContent).toBe("");
});
