/** Fingers and a mouse on the phone's web view, sent through the browser's own input, for end-to-end tests. */
import type { Locator } from "playwright-core";
import { type OpenPhone, PATIENCE } from "./browser";

/** Pixels of the web view. */
type Point = [x: number, y: number];

/** Milliseconds from one event of a gesture to the next, whatever time a busy machine takes for them. */
const FRAME = 16;
/** Milliseconds within which a second tap in the same place makes a double tap, and pixels around the first one. */
const DOUBLE_TIME = 550;
const DOUBLE_DISTANCE = 30;

export interface Fingers {
  /** Taps, never so soon after the last tap there that both would be a double tap: that takes two `times`. */
  tap(x: number, y: number, times?: number): Promise<void>;
  /** Taps an element in its middle, or at a share of its width, once it stands still and nothing covers it. */
  press(target: Locator, across?: number): Promise<void>;
  swipe(from: Point, to: Point, steps?: number): Promise<void>;
  /** Two fingers beside a point change their distance. */
  pinch(middle: Point, from: number, to: number, steps?: number): Promise<void>;
}

/** In the page: the place at a share of the element's width, or why it can't be touched there yet. */
async function findPlace(node: HTMLElement, across?: number): Promise<Point | string> {
  const page = window as unknown as { restsAt?: number };
  const wait = (ms: number) => void (page.restsAt = Math.max(page.restsAt ?? 0, performance.now() + ms));
  if (page.restsAt === undefined) {
    wait(300);
    document.addEventListener("scroll", () => wait(150), true);
    // Right after people have chosen something there, a finger taps nothing.
    const app = new MutationObserver(() => wait(300));
    for (const shown of parent.document.querySelectorAll("#bar, #layer")) app.observe(shown, { childList: true });
  }
  const { left, top, width, height } = node.getBoundingClientRect();
  // Soon after scrolling, a touch only stops it. A busy page finds out some frames later that it rests.
  const frames = performance.now() - page.restsAt! < 850 ? 12 : 3;
  for (let frame = 0; frame < frames || performance.now() < page.restsAt!; frame++) {
    await new Promise(requestAnimationFrame);
    const now = node.getBoundingClientRect();
    if (now.left !== left || now.top !== top || now.width !== width || now.height !== height) {
      wait(150);
      return "It moves.";
    }
  }
  if (across === undefined) return [left, top];
  if (!width || !height) return "It is not there.";
  const [x, y] = [left + width * across, top + height / 2];
  const found = document.elementFromPoint(x, y);
  if (!node.contains(found)) {
    (node as any).scrollIntoViewIfNeeded();
    return `It lies under ${found?.outerHTML.slice(0, 200)}`;
  }
  // What the phone app shows over the web view takes the touches.
  const frame = window.frameElement as HTMLElement;
  const box = frame.getBoundingClientRect();
  const scale = box.width / frame.offsetWidth;
  const over = parent.document.elementFromPoint(box.left + x * scale, box.top + y * scale);
  return over === frame ? [x, y] : `It lies under the phone app's ${over?.outerHTML.slice(0, 200)}`;
}

/** Where an element is, once it stands still; with a share of its width where to press it, once nothing covers it. */
export async function placeOf(target: Locator, across?: number): Promise<Point> {
  const end = Date.now() + PATIENCE;
  for (;;) {
    const place = await target.evaluate(findPlace, across);
    if (typeof place !== "string") return place;
    if (Date.now() > end) throw new Error(`${target} can't be pressed. ${place}`);
  }
}

/** Answers where a point of the web view lies in the simulator's page. */
async function findWebView({ page }: OpenPhone): Promise<(point: Point) => { x: number; y: number }> {
  const { left, top, scale } = await page.locator("#webView").evaluate((frame: HTMLElement) => {
    const { left, top, width } = frame.getBoundingClientRect();
    return { left, top, scale: width / frame.offsetWidth };
  });
  return ([x, y]) => ({ x: left + x * scale, y: top + y * scale });
}

/** A click as fast as people's: the button comes up while the page may still be busy. */
export async function click(phone: OpenPhone, target: Locator, across = 0.5): Promise<void> {
  const place = await placeOf(target, across);
  const { x, y } = (await findWebView(phone))(place);
  const { mouse } = phone.page;
  await mouse.move(x, y);
  await Promise.all([mouse.down(), mouse.up()]);
}

export async function useFingers(phone: OpenPhone): Promise<Fingers> {
  const devtools = await phone.page.context().newCDPSession(phone.page);
  let inPage = await findWebView(phone);
  let time = 0;
  let lastTap = { x: 0, y: 0, time: 0 };

  /** Before a gesture: its events must follow quickly. */
  async function prepare(): Promise<void> {
    inPage = await findWebView(phone);
    time = Math.max(time, Date.now());
  }

  async function send(type: "touchStart" | "touchMove" | "touchEnd", points: Point[]): Promise<void> {
    time += FRAME;
    const touchPoints = points.map((point, id) => ({ ...inPage(point), id }));
    await devtools.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: time / 1000 });
  }

  /** The fingers come down one after the other and leave together. `at` tells where they are at a share of the way. */
  async function move(at: (share: number) => Point[], steps: number): Promise<void> {
    await prepare();
    const starts = at(0);
    const touches = starts.map((_, last) => send("touchStart", starts.slice(0, last + 1)));
    // Sent together with the first move: a finger that waits for it would be a held one.
    await Promise.all([...touches, send("touchMove", at(1 / steps))]);
    for (let step = 2; step <= steps; step++) await send("touchMove", at(step / steps));
    await send("touchEnd", []);
  }

  async function tap(x: number, y: number, times = 1): Promise<void> {
    const isNear = Math.hypot(x - lastTap.x, y - lastTap.y) < DOUBLE_DISTANCE;
    if (isNear) await phone.page.waitForTimeout(Math.max(lastTap.time + DOUBLE_TIME - Date.now(), 0));
    await prepare();
    const events = Array.from({ length: times }, () => [send("touchStart", [[x, y]]), send("touchEnd", [])]);
    await Promise.all(events.flat());
    lastTap = { x, y, time: Date.now() };
  }

  return {
    tap,
    async press(target, across = 0.5) {
      await tap(...(await placeOf(target, across)));
    },
    swipe([x, y], to, steps = 8) {
      return move((share) => [[x + (to[0] - x) * share, y + (to[1] - y) * share]], steps);
    },
    pinch([x, y], from, to, steps = 8) {
      const half = (share: number) => (from + (to - from) * share) / 2;
      const beside = (distance: number): Point[] => [-distance, distance].map((away) => [x + away, y]);
      return move((share) => beside(half(share)), steps);
    },
  };
}
