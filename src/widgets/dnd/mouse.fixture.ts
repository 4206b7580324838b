/** Test support: the mouse on the page. */
import { inWindow, sendInput } from "../touch/input.fixture";

const BUTTONS = { none: 0, left: 1, right: 2 };
type Button = keyof typeof BUTTONS;
let held: Button = "none";

const send = (type: string, x: number, y: number, more: object): Promise<void> =>
  sendInput("Mouse", { type, ...inWindow(x, y), ...more });

/** A place within the element. */
function placeOn(node: Element, x = 5, y = 5): [number, number] {
  const { left, top } = node.getBoundingClientRect();
  return [left + x, top + y];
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
  /** Moves the pointer onto the element at once. */
  async hover(node: Element, x?: number, y?: number): Promise<void> {
    const place = placeOn(node, x, y);
    await mouse.move(place, place);
  },
  async clickOn(node: Element, x?: number, y?: number): Promise<void> {
    await mouse.hover(node, x, y);
    await mouse.click(...placeOn(node, x, y));
  },
  async wheel(x: number, y: number, deltaY: number, deltaX = 0): Promise<void> {
    await send("mouseWheel", x, y, { deltaX, deltaY });
  },
};
