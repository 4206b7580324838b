/*
 * Scrolls a list of 20 rows in a box 100 pixels high and counts the requests it makes for more.
 * The data source is a mock that never answers by itself: a test calls the callbacks of the latest
 * request by hand, and so decides when it succeeds, fails or completes.
 */
import { expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { zorvquib } from "../../core/root";
import { _IsIncFetchList } from "./_IsIncFetchList";
import { List } from "./List";

@scriptClass("test.FetchingList")
class FetchingList extends mix(List, _IsIncFetchList) {
  override makeObservable = true;
  override onRender(): void {
    super.onRender();
    this.initScroll();
  }
}

const rows = (count: number) => Array.from({ length: count }, (_, n) => ({ n: `Row ${n}` }));
let list: FetchingList;

function show(total: number) {
  // `hasNext` reads the list when it is called, so its answer turns to false once `total` rows are
  // there.
  const source = { hasNext: () => list.items!.length < total, next: vi.fn() };
  const placeholder = document.body.appendChild(document.createElement("div"));
  const cssText = "height:100px;overflow:auto";
  list = new FetchingList({ items: rows(20), ifDataHelper: source, placeholder, cssText });
  list.render();
  const answer = () => source.next.mock.calls.at(-1)![0];
  const scroll = async (top: number) => {
    // Listening starts before the position changes. A position that stays the same fires no event
    // and this would wait forever, hence the trips to 0 between two scrolls to the end.
    const scrolled = new Promise((resolve) => list.domNode!.addEventListener("scroll", resolve, { once: true }));
    list.domNode!.scrollTop = top;
    await scrolled;
    return source.next.mock.calls.length;
  };
  return { scroll, answer };
}

test("the next items come when the list is at its end, one request at a time, until there are no more", async () => {
  const { scroll, answer } = show(60);
  expect(await scroll(50)).toBe(0);
  expect(await scroll(1e6)).toBe(1);
  await scroll(0);
  // The list reaches its end again while the first request is open, and the count stays at 1.
  expect([await scroll(1e6), list.isFetching]).toEqual([1, true]);
  answer().success({ items: rows(20) });
  answer().complete();
  expect([list.items!.length, list.isFetching]).toEqual([40, false]);
  expect(await scroll(1e6)).toBe(2);
  answer().success({ items: rows(20) });
  answer().complete();
  // With 60 of 60 rows there is nothing left to ask for, so the count stays at 2.
  expect([list.items!.length, list.supportsIncFetch, await scroll(1e6)]).toEqual([60, false, 2]);
});

test("a request that fails is the last one; an answer that comes too late is dropped", async () => {
  const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
  const { scroll, answer } = show(60);
  await scroll(1e6);
  answer().failure({ code: 5, message: "no folder" });
  answer().complete();
  expect(alert.mock.calls).toEqual([["Error in fetching next: no folder"]]);
  await scroll(0);
  expect([await scroll(1e6), list.isFetching]).toEqual([1, false]);
  // The first request's callbacks are still at hand; with the source gone, its late success must
  // leave the 20 rows as they are.
  list.ifDataHelper = null;
  answer().success({ items: rows(20) });
  expect(list.items!.length).toBe(20);
});
