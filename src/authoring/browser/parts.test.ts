/*
 * Runs the pager bar, the list rows and the details loader in a real browser and compares what
 * they show or request with fixed values. The pager tests go through `show`, which renders a bar
 * into the page and hands back the `onfetch` mock, so a test can look at both the DOM and the
 * calls. The row and loader tests build their objects directly and need no bar.
 */
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { IncFetch } from "./IncFetch";
import { OBList } from "./OBList";
import { ObjectBrowserDataProvider } from "./ObjectBrowserDataProvider";

/**
 * Texts with placeholders: in `v` the `##` becomes the first page and `###` the last, so 12 pages
 * give "should be between 1 and 12.", without the lone `#`.
 */
const ds = {
  f: "First",
  p: "",
  n: "",
  l: "Last",
  pgs: "## of ### pages",
  gt: "",
  v: "should be # between ## and ###.",
};
let bar: IncFetch;
// `bar` keeps its value between tests, so `destroy` also runs again on the last bar after the
// tests that render none.
afterEach(() => bar?.destroy());
function show(cp: number, np: number) {
  const onfetch = vi.fn();
  bar = new IncFetch({ cp, np, ds, onfetch, placeholder: document.body.appendChild(document.createElement("div")) });
  bar.render();
  return onfetch;
}

// Each row holds the current page, the page count, the joined texts and the text of the button
// that is on. For 6 of 12 the texts are first 1, previous 5, the window 4 to 8, next 7 and last
// 12. The window has at most five pages and stops at either end, so 12 of 12 shows 8 to 12. Beyond
// five pages no plain button carries the current page.
test.each([
  [1, 1, "1 1 1 of 1 pages 1 1", "1"],
  [2, 3, "1 1 1 2 3 of 3 pages 3 3", "2"],
  [3, 5, "1 2 1 2 3 4 5 of 5 pages 4 5", "3"],
  [3, 6, "1 2 1 2 3 4 5 of 6 pages 4 6", ""],
  [6, 12, "1 5 4 5 6 7 8 of 12 pages 7 12", ""],
  [12, 12, "1 11 8 9 10 11 12 of 12 pages 12 12", ""],
])("page %i of %i", (cp, np, texts, plain) => {
  show(cp, np);
  const found = bar.children!.map(({ domNode }) => domNode.textContent.trim()).filter(Boolean);
  expect(found.join(" ")).toBe(texts);
  expect(bar.domNode!.querySelector(".zorvquib-Button.on")?.textContent ?? "").toBe(plain);
});

test("any page can be asked for by its number", async () => {
  const onfetch = show(6, 12);
  const button = bar.domNode!.querySelector(".zorvquib-DropDownButton-boxNode")!;
  await userEvent.click(button);
  const field = bar.domNode!.querySelector("input")!;
  await expect.poll(() => document.activeElement).toBe(field);
  // Below the range, above it and no number at all: each leaves the hint as the field's title and
  // fetches nothing.
  for (const wrong of ["0", "13", "x"]) {
    await userEvent.fill(field, wrong);
    await userEvent.keyboard("{Enter}");
    expect([field.title, onfetch.mock.calls.length]).toEqual(["should be between 1 and 12.", 0]);
  }
  // Leading digits are enough: "7b" asks for page 7, after which the field is hidden and emptied.
  await userEvent.fill(field, "7b");
  await userEvent.keyboard("{Enter}");
  expect([onfetch.mock.calls[0]![0].v, field.offsetParent, field.value]).toEqual([7, null, ""]);
  // Setting the page from outside must not fetch, so the count stays at the one call for page 7.
  bar.set("cp", "6");
  expect(onfetch).toHaveBeenCalledTimes(1);
});

test("an object's row tells its kind, and where it lies", () => {
  const list = new OBList({});
  const rowOf = (item: object) => {
    const row = document.createElement("div");
    row.innerHTML = list.itemMarkupFunction({ did: "1", n: `a "b" <i>c</i>`, ...item });
    const [icon, text] = row.firstElementChild!.children as unknown as [HTMLElement, HTMLElement];
    return [row.firstElementChild!.className, icon.className, text.title, text.textContent];
  };
  const anc = { items: [{ n: "A" }, { n: `"B"` }] };
  // The name holds quotes and tags, and has to come back as plain text rather than as markup.
  const name = `a "b" <i>c</i>`;
  expect(rowOf({ t: 3, st: 768, anc })).toEqual([
    "zorvquib-OBListItem t_3 st_768",
    "zorvquib-ListIcon t3 st768",
    `A > "B"`,
    name,
  ]);
  // One character over the limit of 128, so the title cuts it and adds dots. The next row's 128
  // characters stay whole.
  const desc = "x".repeat(129);
  expect(rowOf({ t: 4, st: 1024, dvm: 2048, desc })).toEqual([
    "zorvquib-OBListItem t_4 st_1024 vm_2048",
    "zorvquib-ListIcon t4 hvi",
    `\r\n\r\n${"x".repeat(128)}...`,
    name,
  ]);
  expect(rowOf({ t: 9, st: 14082, desc: desc.slice(1) })).toEqual([
    "zorvquib-OBListItem t_9 st_14082",
    "zorvquib-ListIcon t9 st14082",
    `\r\n\r\n${desc.slice(1)}`,
    name,
  ]);
});

test("details of objects are asked for in their order, and only when they are wanted", () => {
  const serverRequest = vi.fn();
  vi.stubGlobal("zorvApp", { serverRequest });
  const provider = new ObjectBrowserDataProvider({});
  const items = [
    { did: "b", n: "", t: 3 },
    { did: "a", n: "", t: 8 },
  ];
  const success = vi.fn();
  // Without the last argument the details aren't wanted, and with an empty list there are none to
  // get. Both report success at once, without a request.
  provider.loadObjects(items, { success });
  provider.loadObjects([], { success }, null, true);
  expect([success.mock.calls, serverRequest.mock.calls]).toEqual([[[undefined], [undefined]], []]);
  provider.loadObjects(items, { success }, null, true);
  expect(serverRequest.mock.calls[0]![0]).toMatchObject({ objectIDs: "b,a", objectTypes: "3,8" });
});
