/** Test support: the mouse on the page, sent through the browser's own input. */
import { cdp } from "vitest/browser";

const BUTTONS = { none: 0, left: 1, right: 2 };
type Button = keyof typeof BUTTONS;
let held: Button = "none";

async function send(type: string, x: number, y: number, more: object): Promise<void> {
  // The browser counts from its window, the tests run in a frame.
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / window.innerWidth : 1;
  const place = { x: (frame?.left ?? 0) + x * scale, y: (frame?.top ?? 0) + y * scale };
  await (cdp() as any).send("Input.dispatchMouseEvent", { type, ...place, ...more });
}

export const mouse = {
  async press(x: number, y: number, button: Button = "left"): Promise<void> {
    held = button;
    await send("mousePressed", x, y, { button, buttons: BUTTONS[button], clickCount: 1 });
  },
  /** Moves by way of the points in between, as many as `steps` says. */
  async move(from: [number, number], to: [number, number], steps = 1): Promise<void> {
    for (let n = 1; n <= steps; n++) {
      const [x, y] = [0, 1].map((axis) => from[axis]! + ((to[axis]! - from[axis]!) * n) / steps) as [number, number];
      await send("mouseMoved", x, y, { button: held, buttons: BUTTONS[held] });
    }
  },
  async release(x: number, y: number): Promise<void> {
    const button = held;
    held = "none";
    await send("mouseReleased", x, y, { button, buttons: 0, clickCount: 1 });
  },
  /** The button goes up outside the page, which hears nothing of it. */
  loseRelease(): void {
    held = "none";
  },
  async drag(from: [number, number], to: [number, number], steps = 5): Promise<void> {
    await mouse.press(...from);
    await mouse.move(from, to, steps);
    await mouse.release(...to);
  },
  async click(x: number, y: number): Promise<void> {
    await mouse.press(x, y);
    await mouse.release(x, y);
  },
  async wheel(x: number, y: number, deltaY: number, deltaX = 0): Promise<void> {
    await send("mouseWheel", x, y, { deltaX, deltaY });
  },
};
