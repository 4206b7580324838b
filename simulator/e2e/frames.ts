/** Measures how much a page does in each frame, for end-to-end tests. */
import type { Page } from "playwright-core";
import type { OpenPhone } from "./browser";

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
  args: any;
}

/** What the browser notes while something is done, in the order of time, of the thread that draws the page. */
async function traceWhile(page: Page, act: () => Promise<void>): Promise<TraceEvent[]> {
  const devtools = await page.context().newCDPSession(page);
  const trace: TraceEvent[] = [];
  devtools.on("Tracing.dataCollected", ({ value }) => trace.push(...(value as any[])));
  await devtools.send("Tracing.start", { traceConfig: { includedCategories: ["devtools.timeline"] } });
  await act();
  const complete = new Promise((resolve) => devtools.once("Tracing.tracingComplete", resolve));
  await devtools.send("Tracing.end");
  await complete;
  const { tid } = trace.find(({ name }) => name === "FireAnimationFrame")!;
  return trace.filter((event) => event.tid === tid).sort((a, b) => a.tts - b.tts);
}

/** Milliseconds of work of each frame in which the page's scripts ran. */
function workOfFrames(trace: TraceEvent[]): number[] {
  const frames: number[] = [];
  let counted = 0;
  for (const { name, tts, tdur = 0 } of trace) {
    if (!WORK.has(name)) continue;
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
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: SLOWNESS });
  const trace = await traceWhile(page, act);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  const frames = workOfFrames(trace).sort((a, b) => a - b);
  const at = (share: number) => frames[Math.floor(frames.length * share)]!.toFixed(1);
  console.log(`${frames.length} frames; half take up to ${at(0.5)} ms, 95 of 100 up to ${at(0.95)} ms`);
  return { count: frames.length, smooth: frames.filter((work) => work < 16).length / frames.length };
}

const WRITTEN = "elements written: ";

/** In the page: notes in the browser's trace how many elements are written. */
function noteWriting(label: string): void {
  const count = (node: Node) => (node instanceof Element ? 1 + node.querySelectorAll("*").length : 0);
  new MutationObserver((changes) => {
    const written = changes.flatMap(({ addedNodes }) => Array.from(addedNodes, count));
    console.timeStamp(label + written.reduce((sum, one) => sum + one, 0));
  }).observe(document, { childList: true, subtree: true });
}

/**
 * The most elements that the browser styles anew in a frame, not counting those that the page has just written. It doesn't
 * depend on the machine: more than the few that move mean a style sheet's rule that makes every frame costly.
 */
export async function countRestyled({ page, web }: OpenPhone, act: () => Promise<void>): Promise<number> {
  await web.evaluate(`(${noteWriting})(${JSON.stringify(WRITTEN)})`);
  const devtools = await page.context().newCDPSession(page);
  const simulator = (await devtools.send("Page.getFrameTree")).frameTree.frame.id;
  let most = 0;
  let frame = { styled: 0, written: 0 };
  let before = frame;
  for (const { name, args } of await traceWhile(page, act)) {
    if (name === "TimeStamp") frame.written += Number(args.data.message.split(WRITTEN)[1] ?? 0);
    if (name === "UpdateLayoutTree" && args.beginData.frame !== simulator) frame.styled += args.elementCount;
    if (name !== "PrePaint") continue;
    // What is written may be fitted to its place in the next frame.
    most = Math.max(most, frame.styled - frame.written - before.written);
    before = frame;
    frame = { styled: 0, written: 0 };
  }
  return most;
}
