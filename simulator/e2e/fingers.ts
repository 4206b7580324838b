/** Fingers on the phone's web view, sent through the browser's own input, for end-to-end tests. */
import type { OpenPhone } from "./browser";

/** Pixels of the web view. */
type Point = [x: number, y: number];

/** Milliseconds from one event of a gesture to the next, whatever time a busy machine takes for them. */
const FRAME = 16;

export interface Fingers {
  tap(x: number, y: number, times?: number): Promise<void>;
  swipe(from: Point, to: Point, steps?: number): Promise<void>;
  /** Two fingers beside a point change their distance. */
  pinch(middle: Point, from: number, to: number, steps?: number): Promise<void>;
}

export async function useFingers({ page }: OpenPhone): Promise<Fingers> {
  const devtools = await page.context().newCDPSession(page);
  let corner = { x: 0, y: 0 };
  let time = 0;

  /** Before a gesture: its events must follow quickly. */
  async function findCorner(): Promise<void> {
    corner = (await page.locator("#webView").boundingBox())!;
    time = Math.max(time, Date.now());
  }

  async function send(type: "touchStart" | "touchMove" | "touchEnd", points: Point[]): Promise<void> {
    time += FRAME;
    const touchPoints = points.map(([x, y], id) => ({ x: corner.x + x, y: corner.y + y, id }));
    await devtools.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: time / 1000 });
  }

  /** The fingers come down one after the other and leave together. `at` tells where they are at a share of the way. */
  async function move(at: (share: number) => Point[], steps: number): Promise<void> {
    await findCorner();
    const starts = at(0);
    const touches = starts.map((_, last) => send("touchStart", starts.slice(0, last + 1)));
    // Sent together with the first move: a finger that waits for it would be a held one.
    await Promise.all([...touches, send("touchMove", at(1 / steps))]);
    for (let step = 2; step <= steps; step++) await send("touchMove", at(step / steps));
    await send("touchEnd", []);
  }

  return {
    async tap(x, y, times = 1) {
      await findCorner();
      const events = Array.from({ length: times }, () => [send("touchStart", [[x, y]]), send("touchEnd", [])]);
      await Promise.all(events.flat());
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
