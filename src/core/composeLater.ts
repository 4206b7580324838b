/**
 * Modules that a page carries as texts, in a file beside its bundle. Nothing of them is compiled or made before somebody
 * asks for one of their names; then it and what it imports come to be. So a page may carry the whole app, and its first
 * widget doesn't pay.
 */
import { loaded, zorvquib } from "./root";

/** Answers the exports of a module by its number. */
type Need = (id: number) => object;
type ModuleWriter = (need: Need, decorate: unknown) => object;

/** Puts a name into the tree of names whose value is made when it is first read. */
function announce(name: string, make: () => void): void {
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

/**
 * The page's global `laterModules` holds the texts, `count` of them: each is the function that makes a module's exports.
 * `there` holds the exports of those that they import from the bundle, whose numbers follow theirs. `names` tells by which
 * names a module is asked for.
 */
export function composeLater(count: number, there: object[], names: Record<string, number>, decorate: unknown): void {
  const made: object[] = [];
  const need: Need = (id) => {
    if (id >= count) return there[id - count]!;
    if (made[id]) return made[id];
    const text = zorvquib.global.laterModules?.[id];
    if (!text) throw new Error("This page has come without its second file.");
    const write: ModuleWriter = new Function(`return ${text}`)();
    return (made[id] = write(need, decorate));
  };
  for (const name in names) announce(name, () => need(names[name]!));
}
