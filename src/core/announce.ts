/**
 * The grid's bundle carries the whole app. What its first widget needs (`src/bundles/first/`) is made at the start, all else
 * when somebody asks for its name, and what documents need while the browser is idle. So a module of the app does little at
 * its load: it publishes its names, each of which stands in one module, and works out its sizes.
 */
import { loaded, zorvquib } from "./root";

/** Names that nobody has asked for yet → what asks for them. */
const unread = new Map<string, () => unknown>();

/**
 * Puts a name into the tree of names whose value is made when it is first read: `make` runs the module that publishes it,
 * and what that one imports. So a page may carry the whole app, and its first widget doesn't pay.
 */
export function announce(name: string, make: () => void): void {
  const steps = name.split(".");
  const last = steps.pop()!;
  let at: any = zorvquib.global;
  for (const step of steps) at = at[step] ??= {};
  loaded[name] = true;
  const put = (value: unknown) => {
    unread.delete(name);
    Object.defineProperty(at, last, { value, configurable: true, enumerable: true, writable: true });
  };
  unread.set(name, () => at[last]);
  Object.defineProperty(at, last, {
    configurable: true,
    get() {
      put(undefined);
      try {
        make();
      } catch (error) {
        // The next one who asks must hear of it, too.
        announce(name, make);
        throw error;
      }
      return at[last];
    },
    // The module may come to be as a part of another one.
    set: put,
  });
}

/**
 * Makes what was announced up to that name while the browser has nothing else to do. Each module is announced after those
 * that it imports, so the page never stands still for long.
 */
export function makeInIdleTime(last: string): void {
  requestIdleCallback((idle) => {
    for (const read of unread.values()) {
      if (!unread.has(last)) return;
      if (!idle.timeRemaining()) {
        makeInIdleTime(last);
        return;
      }
      read();
    }
  });
}
