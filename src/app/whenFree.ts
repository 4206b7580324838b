/** What comes anew takes away what people have begun there: it waits until they are done. */

import type { LaterOptions, Work } from "../core/later";
import { page } from "../host/page";

/** Milliseconds until it looks again. */
const PAUSE = 250;

/** People have something open, or the focus in a field. They turn the phone for a wider keyboard, for one. */
export function isInUse(): boolean {
  const { zorvApp } = page;
  return !!(zorvApp?.hasOpenDialog?.() || zorvApp?.hasOpenMenu?.() || document.activeElement?.matches(":read-write"));
}

/**
 * Does the work at once, or as soon as nothing is in use and nothing on its way: an answer that was made before it may not come
 * after it. It takes the place of work of that name, and ends with the owner's rendering.
 */
export function whenFree(
  owner: { later(work: Work, options: LaterOptions): unknown; stopLater(name: string): void },
  name: string,
  work: () => void,
): void {
  owner.stopLater(name);
  if (!isInUse() && !page.zorvApp?.serverProxy?.hasRequests()) work();
  else owner.later(() => whenFree(owner, name, work), { after: PAUSE, name });
}
