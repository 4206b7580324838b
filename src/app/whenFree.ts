/** What comes anew takes away what people have begun there: it waits until they are done. */

import type { LaterOptions, Work } from "../core/later";
import { page } from "../host/page";
import { hasInput } from "../widgets/hasInput";

/** Milliseconds until it looks again. */
const PAUSE = 250;
/** Milliseconds from the tap on a field to its first key. */
const WAY_ON = 2000;
/** Milliseconds without a tap or key after which people are no longer in the middle of something. */
const REST = 5000;

let lastEntry = 0;
/**
 * People come to a field from another one, with a key or with a tap. Some taps never become a click, and a screen reader clicks without
 * a finger. A focus that comes from nowhere is the page's own: it gives back what the field had before it was drawn anew.
 */
function noteEntry({ type, relatedTarget }: Event & { relatedTarget?: EventTarget | null }): void {
  if (type !== "focusin" || relatedTarget) lastEntry = Date.now();
}
for (const name of ["focusin", "keydown", "pointerdown", "pointerup", "click"])
  document.addEventListener(name, noteEntry, { capture: true, passive: true });

/** People have something open, or are typing. They turn the phone for a wider keyboard, for one. */
export function isInUse(): boolean {
  const { zorvApp } = page;
  return !!(zorvApp?.hasOpenDialog?.() || zorvApp?.hasOpenMenu?.() || isTyping());
}

/** What was typed means nothing yet. A field keeps the focus when its keyboard has gone, so after a while that says little. */
function isTyping(): boolean {
  const field = document.activeElement as HTMLInputElement | null;
  if (!field?.matches(":read-write")) return false;
  if (Date.now() - lastEntry < WAY_ON) return true;
  return hasInput(field) ?? !!field.value;
}

/**
 * Does the work at once, or as soon as nothing is in use and nothing on its way: an answer that was made before it may not come
 * after it. It takes the place of work of that name, and ends with the owner's rendering. With `rests` it also waits until people
 * have left off: it covers the page, and they go on from one + to the next.
 */
export function whenFree(
  owner: { later(work: Work, options: LaterOptions): unknown; stopLater(name: string): void },
  name: string,
  work: () => void,
  rests = false,
): void {
  owner.stopLater(name);
  const isBusy = isInUse() || (rests && Date.now() - lastEntry < REST);
  if (!isBusy && !page.zorvApp?.serverProxy?.hasRequests()) work();
  else owner.later(() => whenFree(owner, name, work, rests), { after: PAUSE, name });
}
