/*
 * Flings a long list in the simulated phone and checks where it comes to rest and how much work
 * its frames take. The page is opened once and its content replaced by a list of 10,000 rows,
 * which both tests share, so the second goes on from where the first has left it. Touches go
 * through a session of the browser's developer protocol, which also slows the processor and
 * records the trace. The trace is then summed up frame by frame and measured against a limit.
 */
import type { CDPSession } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
let phone: OpenPhone;
let devtools: CDPSession;
/** The middle of the list, in the simulator's window. */
let middle: { x: number; y: number };

beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "heatmap" }, { hasTouch: true });
  devtools = await phone.page.context().newCDPSession(phone.page);
  const box = (await phone.page.locator("#webView").boundingBox())!;
  middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  // The function is sent to the page as source and runs there, so `showList` can use nothing from
  // this module, just what it declares itself and what the page has.
  await phone.web.evaluate(showList);
});
afterAll(() => simulator.close());

/** A list of 10,000 rows that fills the page, as the lists of the widgets are built. */
function showList(): void {
  const { zorvquib } = window as any;
  // The multiplier and the prime 10007 share no factor, so the numbers jump about and none comes
  // twice in 10,000 rows: row 1 has 7919, row 2 has 15838 - 10007 = 5831.
  const cells = (n: number) => `<b>Product ${n}</b> <span>Warehouse ${n % 17}</span> <i>${(n * 7919) % 10007}</i>`;
  const rows = Array.from(
    { length: 10_000 },
    (_, n) => `<div style="height:48px;border-bottom:1px solid">${cells(n)}</div>`,
  );
  const List = zorvquib.declare(zorvquib.Widget, [zorvquib._TouchGestures, zorvquib._HasTouchScroller], {
    markupString: `<div style="position:absolute;inset:0;overflow:hidden"><div>${rows.join("")}</div></div>`,
    scrollerConfig: { vScroll: true, showScrollbars: true, origin: { x: 0, y: 0 } },
    updateScrollerConfig() {
      const { domNode, scrollerConfig } = this as any;
      scrollerConfig.scrollEl = domNode.firstElementChild;
      // The way to scroll is what the content is higher than the frame. At the end, the last row
      // stands at the lower edge.
      scrollerConfig.offset = { y: { start: 0, end: domNode.scrollHeight - domNode.clientHeight } };
      return scrollerConfig;
    },
  });
  // Kept on the window because `top` and `isMoving` ask for it by name from outside the page.
  const list = ((window as any).list = new List());
  document.body.replaceChildren();
  list.placeholder = document.body.appendChild(document.createElement("div"));
  list.render();
}

/**
 * Scrolling down moves the content up, so the sign is turned: a vertical shift of -370 pixels is
 * read as 370.
 */
const top = () => phone.web.evaluate("-new DOMMatrix(list._scroller.scrollEl.style.transform).m42") as Promise<number>;
const isMoving = () => phone.web.evaluate("list._scroller.decelerating") as Promise<boolean>;

/** Pixels that the finger goes up the page before it leaves. */
const WAY = 320;

/**
 * The finger starts 160 pixels below the middle and makes eight moves of 40 up to 160 above it.
 * Waiting for each event keeps them in order. The last has no points, as the finger has left.
 */
async function fling(): Promise<void> {
  const send = (type: string, y?: number) =>
    devtools.send("Input.dispatchTouchEvent" as any, {
      type,
      touchPoints: y === undefined ? [] : [{ x: middle.x, y }],
    });
  const start = middle.y + WAY / 2;
  await send("touchStart", start);
  for (let n = 1; n <= 8; n++) await send("touchMove", start - (WAY / 8) * n);
  await send("touchEnd");
}

test("a list that is flung goes on and comes to rest on a pixel", async () => {
  await fling();
  expect(await isMoving()).toBe(true);
  await expect.poll(isMoving, { timeout: 5000 }).toBe(false);
  const rest = await top();
  // The finger itself accounts for 320 pixels. At least 50 more must come from the list going on
  // alone.
  expect(rest).toBeGreaterThan(WAY + 50);
  expect(rest).toBe(await phone.web.evaluate("list._scroller.origin.y"));
  // A moment later the list must still be there, so nothing moves it after it has reported its
  // rest.
  await phone.page.waitForTimeout(100);
  expect(await top()).toBe(rest);
});

/** What the page does for a frame in scripts, styles and layout. */
const WORK = new Set(["EventDispatch", "TimerFire", "FireAnimationFrame", "UpdateLayoutTree", "Layout", "PrePaint"]);

interface TraceEvent {
  name: string;
  tid: number;
  /** Microseconds. */
  ts: number;
  dur?: number;
}

/** Milliseconds of work of each frame in which the page's scripts ran. */
function workOfFrames(trace: TraceEvent[]): number[] {
  // A trace holds several threads. The one that runs animation frames is the page's; without any
  // such frame this fails.
  const { tid } = trace.find(({ name }) => name === "FireAnimationFrame")!;
  // The sum below goes forward in time and needs the events in the order of their start.
  const events = trace.filter((event) => event.tid === tid && WORK.has(event.name)).sort((a, b) => a.ts - b.ts);
  const frames: number[] = [];
  // The end of the time already counted, in microseconds. After an event from 0 to 10,000, one
  // inside it from 4,000 to 6,000 adds nothing, and one from 8,000 to 14,000 adds 4 ms.
  let counted = 0;
  for (const { name, ts, dur = 0 } of events) {
    // Work belongs to the frame that began last. What comes before the first frame is left out.
    if (name === "FireAnimationFrame") frames.push(0);
    // A layout that a script forces is part of the script's time.
    if (frames.length) frames[frames.length - 1]! += Math.max(ts + dur - Math.max(ts, counted), 0) / 1000;
    counted = Math.max(counted, ts + dur);
  }
  return frames;
}

test("a phone six times slower scrolls 10,000 rows with less than 16 ms of work in 95 of 100 frames", async () => {
  const trace: TraceEvent[] = [];
  devtools.on("Tracing.dataCollected", ({ value }) => trace.push(...(value as any[])));
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 6 });
  await devtools.send("Tracing.start", { traceConfig: { includedCategories: ["devtools.timeline"] } });
  for (let n = 0; n < 4; n++) {
    await fling();
    await phone.page.waitForTimeout(500);
  }
  // The wait is set up before the trace is ended, or the event could pass unheard. All data has
  // arrived once it fires.
  const complete = new Promise((resolve) => devtools.once("Tracing.tracingComplete", resolve));
  await devtools.send("Tracing.end");
  await complete;
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  // Sorted as numbers, since the default order is that of text. Of 200 frames, at(0.95) is then
  // the one at index 190.
  const frames = workOfFrames(trace).sort((a, b) => a - b);
  const at = (share: number) => frames[Math.floor(frames.length * share)]!.toFixed(1);
  console.log(`${frames.length} frames; half take up to ${at(0.5)} ms, 95 of 100 up to ${at(0.95)} ms`);
  // A share of very few frames would say little, and without any it would be no number at all.
  expect(frames.length).toBeGreaterThan(60);
  expect(frames.filter((work) => work < 16).length / frames.length).toBeGreaterThanOrEqual(0.95);
});
