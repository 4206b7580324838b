/*
 * Replaces the page of one phone with a long list, flings it with a finger and reads from the page
 * how far it went and whether it still moves. The phone is opened once, and a fling leaves the
 * list where it stopped, so the tests share one scroll position and the first one counts on
 * starting at the top.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { type Fingers, useFingers } from "./fingers";
import { measureFrames } from "./frames";

let simulator: Simulator;
let phone: OpenPhone;
let fingers: Fingers;

beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "heatmap" }, { hasTouch: true });
  fingers = await useFingers(phone);
  // The function is sent to the page as source text, so it can use nothing from this module, only
  // what the page has.
  await phone.web.evaluate(showList);
});
afterAll(() => simulator.close());

/** A list of 10,000 rows that fills the page, as the lists of the widgets are built. */
function showList(): void {
  const { zorvquib } = window as any;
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
      // The farthest way down is the height of the content less the height in view. It is measured
      // from the nodes, so they must be laid out by then.
      scrollerConfig.offset = { y: { start: 0, end: domNode.scrollHeight - domNode.clientHeight } };
      return scrollerConfig;
    },
  });
  const list = ((window as any).list = new List());
  document.body.replaceChildren();
  list.placeholder = document.body.appendChild(document.createElement("div"));
  list.render();
}

/**
 * Scrolling down moves the content up, so the vertical part of its transform is negative: a shift
 * of -370 pixels reads as 370.
 */
const top = () => phone.web.evaluate("-new DOMMatrix(list._scroller.scrollEl.style.transform).m42") as Promise<number>;
const isMoving = () => phone.web.evaluate("list._scroller.decelerating") as Promise<boolean>;

/** Pixels that the finger goes up the page before it leaves. */
const WAY = 320;

/**
 * The finger goes from 468 up to 148, evenly around 308.
 */
const fling = () => fingers.swipe([180, 308 + WAY / 2], [180, 308 - WAY / 2]);

test("a list that is flung goes on and comes to rest on a pixel", async () => {
  await fling();
  await expect.poll(isMoving).toBe(false);
  const rest = await top();
  // The finger alone accounts for 320 pixels, so more than 370 shows that the list went on after
  // it had left.
  expect(rest).toBeGreaterThan(WAY + 50);
  // What is drawn must agree with the position that the scroller keeps, and must still be the same
  // 100 milliseconds later.
  expect(rest).toBe(await phone.web.evaluate("list._scroller.origin.y"));
  await phone.page.waitForTimeout(100);
  expect(await top()).toBe(rest);
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env.SPEED)("a phone six times slower scrolls 10,000 rows smoothly", async () => {
  const { count, smooth } = await measureFrames(phone.page, async () => {
    for (let n = 0; n < 4; n++) {
      await fling();
      await phone.page.waitForTimeout(500);
    }
  });
  expect(count).toBeGreaterThan(60);
  expect(smooth).toBeGreaterThanOrEqual(0.95);
});
