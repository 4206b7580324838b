import { loaded, zorvquib } from "./root";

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
  const put = (value: unknown) =>
    Object.defineProperty(at, last, { value, configurable: true, enumerable: true, writable: true });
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
