/** The root object `zorvquib`, its namespace tree and the small functions that every class uses. */

export type AnyMap = Record<string, any>;
/** These members may be absent: they are not among those that every host has. */
export type Lacking<T, Members extends keyof T> = Omit<T, Members> & Partial<Pick<T, Members>>;

const pageGlobal = globalThis as AnyMap;

/** Every namespace exists before the first class is declared into it: plug-ins and class files assign into them. */
const NAMESPACES = `
  android.controllers android.factories android.inputControls android.selectors android.ui android.nativedialog
  android.large.controllers android.large.factories android.large.ui
  ui.editors.controls ui.menus
  qx.controllers qx.enums qx.models qx.ui.editors qx.ui.rw.selectors qx.ui.tabs qx.util qx.viz
  models.datasets models.template zorv.ui rw.model maps.androidmap maps.jsmap
  chart.enums chart.model.enums nativeandroid prompt fe ME warehouse graph storage fx plugins`;

/** Shared default of optional hooks. */
export function emptyFn(): any {}

function makeRoot(): AnyMap {
  // A second bundle in the page starts anew; only the texts already fetched from the server carry over.
  const root: AnyMap = {
    descriptors: pageGlobal.zorvquib?.descriptors ?? Object.create(null),
    meta: { TP: "t", STP: "st" },
    usesFrames: false,
    global: pageGlobal,
    emptyFn,
    dbg: emptyFn,
  };
  for (const name of NAMESPACES.trim().split(/\s+/)) {
    let at = root;
    for (const step of name.split(".")) at = at[step] ??= {};
  }
  return root;
}

export const zorvquib: AnyMap = makeRoot();
pageGlobal.zorvquib = zorvquib;

/** Full name → whether the class or singleton is there. The class loader shares this map. */
export const loaded: Record<string, boolean> = Object.assign(Object.create(null), {
  zorvquib: true,
  "zorvquib.loader": true,
});
/** Names that the class loader has asked for before. */
export const requested: Record<string, boolean> = Object.create(null);
zorvquib.loader = { loaded };

/**
 * Follows a dotted path from `from`, the page's global scope by default. The walk stops at the first empty value, and
 * that value is the answer.
 */
export function walk(path: string, from: any = pageGlobal): any {
  if (!path.includes(".")) return from?.[path];
  let at = from;
  for (const step of path.split(".")) {
    if (!at) return at;
    at = at[step];
  }
  return at;
}

/** Marks a name as loaded when the value is present, as not loaded otherwise. */
function provide<T>(name: string, value: T): T {
  loaded[name] = value != null;
  return value;
}

/** Forgets that a name was loaded or asked for; a class that is still in its namespace stays there. */
function invalidateCls(name: string): void {
  delete loaded[name];
  delete requested[name];
}

/** Stores a singleton, class or mixin under its full name in the namespace tree and marks it loaded. */
export function publish<T>(name: string, value: T): T {
  const steps = name.split(".");
  const last = steps.pop()!;
  let at: any = pageGlobal;
  for (const step of steps) at = at[step] ??= {};
  at[last] = value;
  return provide(name, value);
}

/** The current time in milliseconds since the epoch. */
export const now = (): number => Date.now();

/** The attribute text that carries a test id into markup; empty when there is none. */
function tstid(given?: string | { tstid?: string } | null): string {
  const id = typeof given === "object" ? given?.tstid : given;
  return id ? `tstid="${id}"` : "";
}

/** A new placeholder for an abstract member: calling it names the class and the member that is missing. */
export function getMissingFn() {
  return function missing(this: any): never {
    let member = "";
    try {
      for (const name in this) {
        if (this[name] === missing) {
          member = `.${name}`;
          break;
        }
      }
    } catch {
      // The message matters more than the member's name.
    }
    throw new Error(`Missing abstract method: ${this?.scriptClass}${member}`);
  };
}

/** Reports a caught failure: in the error dialog where there is one, else in the page's alert. Its stack is for developers. */
export function err(error: string | Partial<Error>, onClose?: () => void): void {
  const given: Partial<Error> = typeof error === "string" ? { message: error } : error;
  const { name = "Error", message = "", stack } = given;
  const text = `${name}: "${message}"`;
  if (stack) console.error(stack);
  zorvquib.dbg(text);
  if (zorvquib.error) zorvquib.error({ longDesc: message }, onClose, { title: name });
  else pageGlobal.alert(text);
}

/** Runs the work and reports what it throws, for a list of calls of which each must have its turn. */
export function attempt(work: () => void): void {
  try {
    work();
  } catch (error) {
    err(error as Error);
  }
}

Object.assign(zorvquib, {
  walk,
  provide,
  invalidateCls,
  now,
  tstid,
  getMissingFn,
  err,
  // The dialog classes replace these two when they load.
  alert(text: string, onClose?: () => void): void {
    // The page's own one stays until it is closed.
    pageGlobal.alert(text);
    onClose?.();
  },
  confirm: (text: string) => pageGlobal.confirm(text),
});
