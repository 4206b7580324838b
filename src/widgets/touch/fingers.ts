/**
 * Test support: fingers on the page, sent through the browser's own input. They have a clock of their own, so that no tap
 * gets long on a busy machine. A test that counts on timers too takes fake ones: these go with the clock.
 */
import { vi } from "vitest";
import { cdp } from "vitest/browser";

/** Finger → where it is. */
const down = new Map<number, { x: number; y: number }>();

/** Milliseconds from one event to the next. */
const FRAME = 16;
/** The fingers' clock, in milliseconds since the epoch. */
let time = Date.now();

function pass(ms: number): void {
  time += ms;
  if (vi.isFakeTimers()) vi.advanceTimersByTime(ms);
}

type Kind = "touchStart" | "touchMove" | "touchEnd" | "touchCancel";

async function send(type: Kind, fingers = [...down.keys()]): Promise<void> {
  pass(FRAME);
  // The browser counts from its window, the tests run in a frame.
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / window.innerWidth : 1;
  const touchPoints = fingers.map((id) => ({
    id,
    x: (frame?.left ?? 0) + down.get(id)!.x * scale,
    y: (frame?.top ?? 0) + down.get(id)!.y * scale,
  }));
  await (cdp() as any).send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: time / 1000 });
}

export const finger = {
  async press(x: number, y: number, id = 0): Promise<void> {
    down.set(id, { x, y });
    await send("touchStart");
  },
  async move(x: number, y: number, id = 0): Promise<void> {
    down.set(id, { x, y });
    await send("touchMove");
  },
  async lift(id = 0): Promise<void> {
    // The list names who leaves; an empty one is everybody.
    await send("touchEnd", down.size > 1 ? [id] : []);
    down.delete(id);
  },
  /** The platform takes all touches away. */
  async cancel(): Promise<void> {
    down.clear();
    await send("touchCancel");
  },
  async tap(x: number, y: number): Promise<void> {
    await finger.press(x, y);
    await finger.lift();
  },
};

/** Lets time pass, for the fingers and for the page. */
export async function wait(ms: number): Promise<void> {
  pass(ms);
  if (!vi.isFakeTimers()) await new Promise((resolve) => setTimeout(resolve, ms));
}
