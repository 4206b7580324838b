import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { zorvquib } from "../../core/root";
import { show } from "../../widgets/show.fixture";
import { SearchBox } from "./SearchBox";
import { SearchBox2 } from "./SearchBox2";

beforeEach(() => {
  document.body.innerHTML = "";
});

const NAMES = ["Sales (US)", "sales", "Salary", "Report"];
const items = (...names: string[]) => names.map((n) => ({ n }));

/** A box whose requests wait to be answered. */
function open(props: object = {}) {
  const requests: any[] = [];
  const shown: string[] = [];
  const list: any = {
    items: items(...NAMES),
    set(name: string, value: any) {
      if (name === "items") this.items = value;
      shown.push(name === "items" ? value.map(({ n }: any) => n).join() : `page ${value.cp} of ${value.np}`);
    },
  };
  const box = show(
    new SearchBox2({
      rootID: "root",
      contentWidget: list,
      serverRequest: (params: any, callbacks: any) => requests.push({ params, ...callbacks }),
      ...props,
    }),
  );
  /** As if it had been typed, with Enter. */
  const search = (text: string) => {
    box.inputNode.value = text;
    box.onkeyupDelayed(true);
  };
  return { box, requests, shown, search };
}

test("a search asks the server once, and finds again what it knows", () => {
  const { box, requests, shown, search } = open();
  search("s");
  expect([requests, shown]).toEqual([[], []]);
  search("sal");
  expect(requests[0].params).toMatchObject({
    taskId: "searchMetadata",
    rootFolderID: "root",
    searchPattern: "sal",
    nameWildcards: 1,
    blockBegin: 1,
    blockCount: 50,
  });
  requests[0].success({ items: items("Sales (US)", "sales", "Salary"), totalSize: 3 });
  expect(shown.splice(0)).toEqual(["Sales (US),sales,Salary", "page 1 of 1"]);
  search("sales (");
  search("SAL");
  expect([requests.length, shown.splice(0)]).toEqual([
    1,
    ["Sales (US)", "page 1 of 1", "Sales (US),sales,Salary", "page 1 of 1"],
  ]);
  // Too short: all that the folder holds.
  search("r");
  expect(shown.splice(0)[0]).toBe(NAMES.join());
  box.set("matchCase", true);
  search("sale");
  expect(requests).toHaveLength(2);
  box.searchNode.click();
  expect([box.inputNode.value, shown.at(-2)]).toEqual(["", NAMES.join()]);
});

test("an answer counts for what it was asked for", () => {
  const { box, requests, shown, search } = open();
  search("sal");
  search("rep");
  requests[1].success({ items: items("Report"), totalSize: 1 });
  requests[0].success({ items: items("sales"), totalSize: 1 });
  expect(shown.splice(0)).toEqual(["Report", "page 1 of 1"]);
  search("sal");
  expect([requests.length, shown.splice(0)[0]]).toEqual([2, "sales"]);
  search("west");
  box.set("rootID", "other");
  requests[2].success({ items: items("West") });
  expect([shown, box.inputNode.value]).toEqual([[], ""]);
  box.set("rootID", "root");
  expect(box.inputNode.value).toBe("west");
});

test("a result of several pages is not searched without the server, nor is what only the server understands", () => {
  const { box, requests, shown, search } = open({ taskId: "browseElements" });
  search("sal");
  requests[0].success({ es: items("sales"), sz: 120, bb: 1 });
  box.fetchPage(2);
  expect(requests[1].params).toMatchObject({ taskId: "browseElements", attributeID: "root", blockBegin: 101 });
  requests[1].success({ es: items("Salary"), sz: 120, bb: 101 });
  expect(shown).toEqual(["sales", "page 1 of 3", "Salary", "page 3 of 3"]);
  search("sale");
  requests[2].success({ es: items("sales"), sz: 1 });
  search("sales");
  expect(requests).toHaveLength(3);
  search("sale, x");
  expect(requests).toHaveLength(4);
  const alert = vi.spyOn(zorvquib as any, "alert").mockImplementation(() => {});
  requests[3].failure({ message: "No access" });
  box.showTaskError = true;
  requests[3].failure({ message: "No access" });
  expect(alert.mock.calls).toEqual([["[Data request failed:] \nNo access"]]);
  search("sale, x");
  expect(requests).toHaveLength(5);
  alert.mockRestore();
});

test("typing searches by itself where the application wants it, and an emptied field shows all", async () => {
  vi.stubGlobal("zorvApp", { searchAutoComplete: () => true, searchAutoCompleteDelay: () => 300 });
  const { box, requests, shown } = open({ quickSearch: true });
  await userEvent.type(box.inputNode, "sal");
  await vi.waitFor(() => expect(requests).toHaveLength(1));
  expect(requests[0].params.searchPattern).toBe("sal");
  await userEvent.clear(box.inputNode);
  await vi.waitFor(() => expect(shown[0]).toBe(NAMES.join()));
});

test("the field of mobile views searches with Enter and is emptied at its end", async () => {
  const [searchFunc, clearFunc] = [vi.fn(), vi.fn()];
  const box = show(new SearchBox({ searchFunc, clearFunc, cssText: "width:200px;padding-right:40px" }));
  await userEvent.type(box.inputNode, "west{Enter}");
  box.searchValue = "id";
  await userEvent.keyboard("{Enter}{Enter}");
  expect(searchFunc.mock.calls).toEqual([["west"], ["id"], ["west"]]);
  const { left, right } = box.inputNode.getBoundingClientRect();
  box.touchTap({ pageX: left + 20 });
  expect([box.value, box.inputNode.classList.contains("clear")]).toEqual(["west", true]);
  box.touchTap({ pageX: right - 20 });
  expect([box.value, clearFunc.mock.calls.length, box.inputNode.classList.contains("clear")]).toEqual(["", 1, false]);
});
