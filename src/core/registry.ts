/** The object registry: every live object with an identity, by its id. */
import { type Class, isMixin, type Props } from "./classes";
import { type AnyMap, publish, walk, zorvquib } from "./root";
import { clone } from "./util/clone";

/** A plain map without prototype on the root: the host reaches into it by text, "zorvquib.all[id].member". */
export const all: Record<string, any> = Object.create(null);

let nextId = 0;

export interface RefOptions {
  /** Don't ask the class loader for names. */
  skipLoadChecks?: boolean;
  /** Answer a class as the class, not as an instance. */
  dontInst?: boolean;
  /** Deep-copy a configuration before it becomes the properties of the new object. */
  clone?: boolean;
}

const isClass = (thing: any): thing is Class => typeof thing === "function";

/** Answers the thing that a full name or a configuration with `scriptClass` stands for; objects and mixins answer themselves. */
export function ref(thing: any, options: RefOptions = {}): any {
  let at = thing;
  if (typeof at === "string") at = resolve(at, options);
  if (at == null) return undefined;
  if (isMixin(at)) return at;
  if (isClass(at)) return options.dontInst ? at : new at();
  if (typeof at !== "object") return undefined;
  const proto = Object.getPrototypeOf(at);
  const isConfig = proto === null || proto === Object.prototype;
  if (!isConfig || !at.scriptClass) return at;
  const Found = resolve(at.scriptClass, options);
  return isClass(Found) ? new Found((options.clone ? clone(at) : at) as Props) : undefined;
}

function resolve(name: string, options: RefOptions) {
  if (!options.skipLoadChecks) zorvquib.requiresCls?.(name);
  return walk(name) || undefined;
}

export const registry = publish("zorvquib.registry", {
  add(object?: AnyMap | null): void {
    if (!object) return;
    if (!object.id) {
      do object.id = `zorv${nextId++}`;
      while (object.id in all);
    } else if (object.id in all) {
      throw new Error(`Tried to register 2 objects with same id: ${object.id}`);
    }
    all[object.id] = object;
  },
  remove(object?: AnyMap | null): void {
    if (object?.id) delete all[object.id];
  },
  /** Passes one line per registered object to the debug sink. */
  dumpAll(): void {
    for (const id in all) zorvquib.dbg(`${id} (${all[id].scriptClass || "[unknown class]"})`);
  },
  ref,
});

Object.assign(zorvquib, { all, ref, insert: ref });
