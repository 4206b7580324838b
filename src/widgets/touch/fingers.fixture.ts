/** Test support: fingers on the page. */
import { afterAll, beforeAll } from "vitest";
import { inWindow, pass, sendInput, wait } from "./input.fixture";

export { wait };

/** Milliseconds from one event to the next. */
const FRAME = 16;

/** Finger → where it is. */
const down = new Map<number, { x: number; y: number }>();

type Kind = "touchStart" | "touchMove" | "touchEnd" | "touchCancel";

/**
 * A finger that is still down, or was taken away, would swallow the next press and keep the browser from ever being idle,
 * in later test files too. A touch outside the window, unheard by the page, ends with all others.
 */
async function liftAll(): Promise<void> {
  await sendInput("Touch", { type: "touchStart", touchPoints: [{ id: 0, x: -50, y: -50 }] });
  await sendInput("Touch", { type: "touchEnd", touchPoints: [] });
}
// The first input opens the way for all: from then on, what is sent together keeps its order.
beforeAll(liftAll);
afterAll(liftAll);

async function send(type: Kind, fingers = [...down.keys()], after = FRAME): Promise<void> {
  pass(after);
  const touchPoints = fingers.map((id) => ({ id, ...inWindow(down.get(id)!.x, down.get(id)!.y) }));
  await sendInput("Touch", { type, touchPoints });
}

export const finger = {
  async press(x: number, y: number, id = 0): Promise<void> {
    down.set(id, { x, y });
    await send("touchStart");
  },
  /** `after`: milliseconds since the last event. */
  async move(x: number, y: number, id = 0, after = FRAME): Promise<void> {
    down.set(id, { x, y });
    await send("touchMove", undefined, after);
  },
  async lift(id = 0, after = FRAME): Promise<void> {
    // The list names who leaves; an empty one is everybody.
    await send("touchEnd", down.size > 1 ? [id] : [], after);
    down.delete(id);
  },
  /** The platform takes all touches away. */
  async cancel(): Promise<void> {
    down.clear();
    await send("touchCancel");
  },
  /** Sent together: the page's own clock must not make a hold of it. */
  async tap(x: number, y: number): Promise<void> {
    await Promise.all([finger.press(x, y), finger.lift()]);
  },
};
