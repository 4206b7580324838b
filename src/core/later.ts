/**
 * Deferred work of a registered object. The timer holds the object's id only: it finds the object again, does nothing
 * when it is gone, and ends with the object's rendering or its life.
 */
import { all } from "./registry";

export type Work = string | ((this: any) => void);

export interface LaterOptions {
  /** Milliseconds to wait, or "frame" for the next animation frame. */
  after?: number | "frame";
  /** Goes on every `after` milliseconds (or every frame) until it is stopped. */
  repeats?: boolean;
  /** Replaces the pending work of that name. */
  name?: string;
  /** Goes on although the object is unrendered meanwhile; it still ends with `destroy`. */
  survivesUnrender?: boolean;
}

interface Pending {
  name?: string;
  survivesUnrender?: boolean;
  stop(): void;
}

/** Object id → its pending work. */
const pendingOf = new Map<string, Set<Pending>>();

/** Runs a method (by name) or a callback on the object later. Answers an operation that stops it. */
export function later(object: { id: string }, work: Work, options: LaterOptions = {}): () => void {
  const { after = 0, repeats, name, survivesUnrender } = options;
  const id = object.id;
  if (name) stopLater(object, name);
  let handle = 0;
  const start = () => {
    handle = after === "frame" ? requestAnimationFrame(run) : (setTimeout(run, after) as unknown as number);
  };
  const pending: Pending = {
    name,
    survivesUnrender,
    stop() {
      if (after === "frame") cancelAnimationFrame(handle);
      else clearTimeout(handle);
      forget(id, pending);
    },
  };
  function run() {
    const found = all[id];
    if (!repeats || !found) forget(id, pending);
    if (!found) return;
    // Armed before the work runs, so that the work can stop it and a failure doesn't end it.
    if (repeats) start();
    if (typeof work === "string") found[work]?.();
    else work.call(found);
  }
  let mine = pendingOf.get(id);
  if (!mine) pendingOf.set(id, (mine = new Set()));
  mine.add(pending);
  start();
  return pending.stop;
}

function forget(id: string, pending: Pending): void {
  const mine = pendingOf.get(id);
  if (mine?.delete(pending) && !mine.size) pendingOf.delete(id);
}

/** Whether work of that name is pending. */
export function isLater(object: { id: string }, name: string): boolean {
  for (const pending of pendingOf.get(object.id) ?? []) if (pending.name === name) return true;
  return false;
}

/** Stops the pending work of that name. */
export function stopLater(object: { id: string }, name: string): void {
  for (const pending of [...(pendingOf.get(object.id) ?? [])]) if (pending.name === name) pending.stop();
}

/** Stops what must not outlive the object's rendering, or everything. */
export function stopAllLater(object: { id: string }, everything = false): void {
  for (const pending of [...(pendingOf.get(object.id) ?? [])]) {
    if (everything || !pending.survivesUnrender) pending.stop();
  }
}
