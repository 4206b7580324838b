/** Turning the pages of a document, and the device. */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { publisher } from "../../core/publisher";
import { page } from "../../host/page";
import { documentOf, showDocument, subsection, type TestLayout, text } from "./document.fixture";

let orientation = 1;
let isOnline = true;
beforeEach(() => {
  vi.useFakeTimers();
  orientation = 1;
  isOnline = true;
  (page as any).zorvMobileApp = {
    getOrientation: () => orientation,
    getLockedOrientation: () => 0,
    isOnline: () => isOnline,
  };
});
afterEach(() => {
  delete (page as any).zorvMobileApp;
});

const layout = (k: string, defn = {}): TestLayout => ({
  k,
  defn,
  sections: [{ k: `${k}S`, subsections: [subsection(`${k}B`, 100, [text(`${k}t`, 0)])] }],
});
const touch = (x: number): any => ({ delta: { x, y: 0 }, velocity: { x: 0 } });
const shown = (view: any) => view.getCurrentView().domNode.textContent.trim();

function setOnline(online: boolean) {
  isOnline = online;
  publisher.publish(publisher.NO_SRC, publisher.CONNECTIVITY_CHANGED_EVENT, online);
}

function swipe(view: any, x: number) {
  view.beginScroll(touch(x / 10));
  vi.advanceTimersByTime(10);
  view.scroll(touch(x));
  view.endScroll(touch(x));
  vi.advanceTimersByTime(2000);
}

it("a swipe turns to the next layout that fits the device, and stops at the ends", () => {
  const layouts = [layout("A"), layout("wide", { or: 2 }), layout("window", { iw: true }), layout("B")];
  const { view, service } = showDocument(layouts);
  expect([view.canScroll(touch(10)), view.canScroll(touch(-10))]).toEqual([false, true]);
  expect(view.canScroll({ ...touch(-10), isVertical: true })).toBe(false);
  // Two fingers turn no page, also when the second one comes later.
  const isPaired = { ...touch(-300), gesture: { isPaired: true } };
  expect(view.canScroll(isPaired)).toBe(false);
  view.beginScroll(touch(-10));
  view.scroll(isPaired);
  vi.advanceTimersByTime(2000);
  expect([shown(view), view.isAnimating()]).toEqual(["text At", false]);
  swipe(view, -300);
  expect([shown(view), view.model.currlaykey]).toEqual(["text Bt", "B"]);
  expect(service.setCurrentDocLayout.mock.lastCall![0]).toBe("B");
  expect([view.canScroll(touch(10)), view.canScroll(touch(-10))]).toEqual([true, false]);
  // Too short.
  swipe(view, 50);
  expect([shown(view), view.model.currlaykey]).toEqual(["text Bt", "B"]);
});

it("a layout that is not here yet is fetched while its name shows", () => {
  const layouts = [layout("A"), layout("B", { loaded: false })];
  const { view, model, service } = showDocument(layouts);
  const answer = () => {
    const { defn, data } = documentOf([layout("A"), layout("B")]);
    service.loadDocLayout.mock.lastCall![1].success({ defn, data, currlaykey: "B" });
  };
  swipe(view, -300);
  expect([shown(view), service.loadDocLayout.mock.lastCall![0]]).toEqual([
    "Layout B",
    { layoutKey: "B", executionOrientation: 1 },
  ]);
  answer();
  expect([shown(view), model.currlaykey]).toEqual(["text Bt", "B"]);

  // Swiped back before the answer: the page stays, and selections go on looking for their targets in it.
  view.unloadLayouts();
  swipe(view, 50);
  expect(shown(view)).toBe("text Bt");
  const { defn, data } = documentOf([layout("A"), layout("B")]);
  service.loadDocLayout.mock.lastCall![1].success({ defn, data, currlaykey: "A" });
  expect([shown(view), model.currlaykey]).toEqual(["text Bt", "B"]);
});

it("offline, the links of a layout that a swipe brings are masked where their targets are not here", () => {
  const link = (k: string, defn: object) => ({ ...text(k, 0), defn: { ...text(k, 0).defn, ...defn } });
  const withLinks = (k: string): TestLayout => ({
    k,
    sections: [
      { k: `${k}S`, subsections: [subsection(`${k}B`, 100, [link(`${k}t`, { url: k }), link(`${k}w`, { ifw: "W" })])] },
    ],
  });
  const { view, controller, service } = showDocument([withLinks("A"), withLinks("B")]);
  Object.assign(controller, { getLinkRequest: ({ url }: any) => ({ url }) });
  const masked = () =>
    [...view.domNode!.querySelectorAll(".zorvquib-DocLinkMask")].map((mask) => mask.parentElement!.getAttribute("k"));
  isOnline = false;
  swipe(view, -300);
  const [requests, { success }] = service.checkCachedLinkTargets.mock.lastCall!;
  // An information window is here in any case.
  expect(requests).toEqual([{ url: "B" }]);
  success([false]);
  expect(masked()).toEqual(["Bt"]);
  // The connection comes back while another layout is on the screen.
  swipe(view, 300);
  isOnline = true;
  swipe(view, -300);
  expect(masked()).toEqual([]);
});

it("turning the device swaps layouts that are for one orientation alone, and back", () => {
  const layouts = [layout("P1", { or: 1 }), layout("P2", { or: 1 }), layout("L1", { or: 2 }), layout("both")];
  const { view } = showDocument(layouts);
  const turn = () => {
    orientation = 3 - orientation;
    view.rootOrientationChange();
    vi.advanceTimersByTime(2000);
    return shown(view);
  };
  expect([turn(), turn()]).toEqual(["text L1t", "text P1t"]);
  view.showLayout(view.getLayout("P2"));
  expect([turn(), turn()]).toEqual(["text L1t", "text P1t"]);
  view.showLayout(view.getLayout("both"));
  expect(turn()).toBe("text botht");
});

it.each([
  ["the last one comes first", ["C", "B"], 1],
  ["they come in turn", ["B", "C"], 0],
])("of two layouts people get the one that they have chosen last: %s", (_what, order, told) => {
  const { view, service } = showDocument([layout("A"), layout("B"), layout("C", { loaded: false })]);
  const tellLayout = vi.fn();
  Object.assign(service, { tellLayout });
  const asked = () => service.loadDocLayout.mock.calls.map(([{ layoutKey }]) => layoutKey).join();
  // A link leads to one of its panels.
  view.showLayout(view.getLayout("B"), undefined, undefined, "panel");
  view.showLayout(view.getLayout("C"));
  const requests = new Map(
    service.loadDocLayout.mock.calls.map(([{ layoutKey }, { success }]) => [layoutKey, success]),
  );
  for (const k of order) requests.get(k)({ ...documentOf([layout(k)]), currlaykey: k });
  expect([shown(view), tellLayout.mock.calls.length]).toEqual(["text Ct", told]);
  view.showLayout(view.getLayout("B"));
  expect(asked()).toBe("B,C,B");
});

it("a layout for the turned device that comes while people are at another page shows when they are back", () => {
  const { view, service } = showDocument([layout("A", { or: 1 }), layout("wide", { or: 2, loaded: false })]);
  orientation = 2;
  view.rootOrientationChange();
  view.unrender();
  const { defn, data } = documentOf([layout("A"), layout("wide")]);
  service.loadDocLayout.mock.lastCall![1].success({ defn, data, currlaykey: "wide" });
  view.placeholder = document.body.appendChild(document.createElement("div"));
  view.render();
  expect(shown(view)).toBe("text widet");
});

it("a layout that no longer fits is fetched as soon as there is a network, or when it is seen again", () => {
  const { view, model, service } = showDocument([layout("A")]);
  const asked = () =>
    service.loadDocLayout.mock.calls.splice(0).map(([{ executionOrientation }]) => executionOrientation);
  model.zt = 1;
  setOnline(false);
  orientation = 2;
  view.rootOrientationChange();
  asked();
  setOnline(true);
  expect(asked()).toEqual([2]);
  // Held as it was made for, it needs nothing.
  orientation = 1;
  view.rootOrientationChange();
  expect(asked()).toEqual([]);
  view.beforeViewHidden();
  orientation = 2;
  view.rootOrientationChange();
  expect(asked()).toEqual([]);
  view.unrender();
  view.placeholder = document.body.appendChild(document.createElement("div"));
  view.render();
  expect(asked()).toEqual([2]);
});

it.each<[what: string, requests: number[], begin: (view: any) => void]>([
  ["lacks their edits comes when they have left off", [0, 1], (view) => view.noteEdit(true)],
  ["doesn't fit the device comes at once", [1, 0], () => (orientation = 2)],
  ["is still empty comes at once", [1, 0], (view) => swipe(view, -300)],
])("when there is a network again while people tap, a page that %s", (_what, requests, begin) => {
  const { view, model, service } = showDocument([layout("A"), layout("B", { loaded: false })]);
  model.zt = 1;
  setOnline(false);
  begin(view);
  service.loadDocLayout.mockClear();
  document.body.dispatchEvent(new Event("pointerup"));
  setOnline(true);
  const before = service.loadDocLayout.mock.calls.length;
  vi.advanceTimersByTime(6000);
  expect([before, service.loadDocLayout.mock.calls.length - before]).toEqual(requests);
});

it("without a network, a layout that can't come anew shows that it lacks the edits", () => {
  const [edited, other] = [
    { ...layout("A"), n: "A" },
    { ...layout("B"), n: "B" },
  ];
  const { view } = showDocument([edited, other]);
  const marks = () => ["A", "B"].map((key) => !!view.getLayout(key).domNode?.classList.contains("outdated"));
  isOnline = false;
  view.showLayout(other);
  view.showLayout(edited);
  expect(marks()).toEqual([false, false]);
  view.noteEdit();
  view.showLayout(other);
  expect(marks()).toEqual([false, true]);
});

it("a layout for the other orientation waits until people have closed what they edit, and shows the edit", () => {
  let hasOpenDialog = true;
  const layouts = [layout("P", { or: 1 }), layout("L", { or: 2 })];
  const { view, service } = showDocument(layouts, { hasOpenDialog: () => hasOpenDialog });
  view.noteEdit();
  orientation = 2;
  view.rootOrientationChange();
  vi.advanceTimersByTime(60_000);
  expect(shown(view)).toBe("text Pt");
  expect(page.zorvApp.closeAllDialogs).not.toHaveBeenCalled();
  hasOpenDialog = false;
  vi.advanceTimersByTime(1000);
  expect(shown(view)).toBe("text Lt");
  expect(service.loadDocLayout.mock.lastCall![0]).toEqual({ layoutKey: "L", executionOrientation: 2, reload: true });
});

it("a layout that has to come anew does so when people are done, and after a failure at the next turn alone", () => {
  let hasOpenDialog = true;
  const { view, service } = showDocument([layout("A")], { hasOpenDialog: () => hasOpenDialog });
  const requests = () => service.loadDocLayout.mock.calls.length;
  view.reloadLayout();
  service.loadDocLayout.mock.lastCall![1].success({});
  hasOpenDialog = false;
  vi.advanceTimersByTime(1000);
  expect(requests()).toBe(2);
  service.loadDocLayout.mock.lastCall![1].failure?.({});
  vi.advanceTimersByTime(60_000);
  expect(requests()).toBe(2);
  view.rootOrientationChange();
  expect(requests()).toBe(3);
});
