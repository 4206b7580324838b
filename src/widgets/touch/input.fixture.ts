/**
 * Test support: what tests send through the browser's own input. It has a clock of its own, so that no tap gets long on a
 * busy machine. A test that counts on timers too takes fake ones: these go with the clock, and so do the page's
 * transitions.
 */
import { vi } from "vitest";
import { cdp } from "vitest/browser";

/** Milliseconds since the epoch. */
let time = Date.now();

export function pass(ms: number): void {
  time += ms;
  if (!vi.isFakeTimers()) return;
  for (const animation of document.getAnimations()) {
    const at = animation.playState === "paused" ? Number(animation.currentTime) : 0;
    animation.pause();
    animation.currentTime = at + ms;
  }
  vi.advanceTimersByTime(ms);
}

/** Lets time pass, for the input and for the page. */
export async function wait(ms: number): Promise<void> {
  pass(ms);
  if (!vi.isFakeTimers()) await new Promise((resolve) => setTimeout(resolve, ms));
}

/** A place of the test's page in the browser's window. */
export function inWindow(x: number, y: number): { x: number; y: number } {
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / window.innerWidth : 1;
  return { x: (frame?.left ?? 0) + x * scale, y: (frame?.top ?? 0) + y * scale };
}

export async function sendInput(kind: "Touch" | "Mouse", event: object): Promise<void> {
  await (cdp() as any).send(`Input.dispatch${kind}Event`, { ...event, timestamp: time / 1000 });
}
