/** Measures how much a page does in each frame, for end-to-end tests. */
import type { Page } from "playwright-core";

/** What the page's own thread does for a frame. */
const WORK = new Set([
  ...["EventDispatch", "TimerFire", "FireAnimationFrame"],
  ...["UpdateLayoutTree", "Layout", "PrePaint", "Paint", "Layerize"],
]);
/** How many times slower a phone is. */
const SLOWNESS = 6;

interface TraceEvent {
  name: string;
  tid: number;
  /** Microseconds on the thread's own clock, which stands still while other programs have the processor. */
  tts: number;
  tdur?: number;
}

/** Milliseconds of work of each frame in which the page's scripts ran. */
function workOfFrames(trace: TraceEvent[]): number[] {
  const { tid } = trace.find(({ name }) => name === "FireAnimationFrame")!;
  const events = trace.filter((event) => event.tid === tid && WORK.has(event.name)).sort((a, b) => a.tts - b.tts);
  const frames: number[] = [];
  let counted = 0;
  for (const { name, tts, tdur = 0 } of events) {
    if (name === "FireAnimationFrame") frames.push(0);
    // A layout that a script forces is part of the script's time.
    if (frames.length) frames[frames.length - 1]! += Math.max(tts + tdur - Math.max(tts, counted), 0) / 1000;
    counted = Math.max(counted, tts + tdur);
  }
  return frames;
}

/** The share of frames with less than 16 ms of work while something is done on a phone. Answers how many there were too. */
export async function measureFrames(page: Page, act: () => Promise<void>): Promise<{ count: number; smooth: number }> {
  const devtools = await page.context().newCDPSession(page);
  const trace: TraceEvent[] = [];
  devtools.on("Tracing.dataCollected", ({ value }) => trace.push(...(value as any[])));
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: SLOWNESS });
  await devtools.send("Tracing.start", { traceConfig: { includedCategories: ["devtools.timeline"] } });
  await act();
  const complete = new Promise((resolve) => devtools.once("Tracing.tracingComplete", resolve));
  await devtools.send("Tracing.end");
  await complete;
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  const frames = workOfFrames(trace).sort((a, b) => a - b);
  const at = (share: number) => frames[Math.floor(frames.length * share)]!.toFixed(1);
  console.log(`${frames.length} frames; half take up to ${at(0.5)} ms, 95 of 100 up to ${at(0.95)} ms`);
  return { count: frames.length, smooth: frames.filter((work) => work < 16).length / frames.length };
}
