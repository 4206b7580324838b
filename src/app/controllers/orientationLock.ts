/** Holds the screen the way that a document needs it, and gives it back afterwards. */
import { mobileApp } from "../../core/bridges";
import { isLater, later, stopLater } from "../../core/later";
import { page } from "../../host/page";
import type { LayoutDefinition } from "../../models/document";

const PORTRAIT = 1;
const LANDSCAPE = 2;
/** Nothing to give back. */
export const UNCHANGED = -1;
/** Name of the pending release. */
const RELEASE = "releaseOrientation";

function getLock(): number {
  return isLater(page.zorvApp, RELEASE) ? 0 : (mobileApp()?.getLockedOrientation() ?? 0);
}

function lock(orientation: number): void {
  stopLater(page.zorvApp, RELEASE);
  mobileApp()?.lockOrientation(orientation);
}

/** The application waits for it: the controller that gives the screen free may be gone by then. */
function release(): void {
  later(page.zorvApp, () => mobileApp()?.releaseOrientation(), { name: RELEASE });
}

/** Holds the screen as the layouts want it; answers the lock that was there before. */
export function lockFor(layouts: readonly LayoutDefinition[] = []): number {
  const wanted = new Set(layouts.filter(({ iw }) => !iw).map(({ or }) => Number(or)));
  if (!wanted.size) return UNCHANGED;
  const [only] = wanted;
  const isShared = wanted.size === 1 && (only === PORTRAIT || only === LANDSCAPE);
  const before = getLock();
  if (isShared ? only === before : !before) return UNCHANGED;
  if (isShared) lock(only!);
  else release();
  return before;
}

export function restoreLock(before: number): void {
  if (before === UNCHANGED) return;
  if (before) lock(before);
  else release();
}
