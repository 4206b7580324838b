/** Test support: fingers on the page. */
import { inWindow, pass, sendInput, wait } from "./input.fixture";

export { wait };

/** Milliseconds from one event to the next. */
const FRAME = 16;

/** Finger → where it is. */
const down = new Map<number, { x: number; y: number }>();

type Kind = "touchStart" | "touchMove" | "touchEnd" | "touchCancel";

/**
 * An earlier test file may have left its finger down, which would swallow the next press. A touch outside the window,
 * unheard by the page, ends with all others.
 */
async function liftAll(): Promise<void> {
  await sendInput("Touch", { type: "touchStart", touchPoints: [{ id: 0, x: -50, y: -50 }] });
  await sendInput("Touch", { type: "touchCancel", touchPoints: [] });
}
let isFree: Promise<void> | undefined;

async function send(type: Kind, fingers = [...down.keys()]): Promise<void> {
  await (isFree ??= liftAll());
  pass(FRAME);
  const touchPoints = fingers.map((id) => ({ id, ...inWindow(down.get(id)!.x, down.get(id)!.y) }));
  await sendInput("Touch", { type, touchPoints });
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
