/** Operations on maps. "Own" members are those set on the map itself; the others see what its class supplies too. */
import type { Class, Props } from "../classes";
import { type AnyMap, publish, walk } from "../root";
import { clone } from "./clone";

type Maybe<T> = T | null | undefined;

const isObject = (value: unknown): value is AnyMap => typeof value === "object" && value !== null;
/** Maps without a prototype are of the same class as plain ones. */
const classOf = (value: object) => Object.getPrototypeOf(value) ?? Object.prototype;

function pick(map: Maybe<AnyMap>, useValues: unknown, asNumbers: unknown, isBetter: (a: any, b: any) => boolean) {
  let best: any = null;
  for (const name in map) {
    const given = useValues ? map[name] : name;
    const candidate = asNumbers ? Number(given) : given;
    if (best === null || isBetter(candidate, best)) best = candidate;
  }
  return best;
}

export const hash = publish("zorvquib.hash", {
  /** Copies the members of `source` onto `target`, a new map by default. Answers the target. */
  copy(source?: Maybe<AnyMap>, target?: any): any {
    if (!source) return target;
    const into = target ?? {};
    for (const name in source) into[name] = source[name];
    return into;
  },

  /** Copies the named members that the source has; null counts as had. */
  copyProps(names: readonly string[], source?: Maybe<AnyMap>, target: any = {}): any {
    if (source) {
      for (const name of names) if (source[name] !== undefined) target[name] = source[name];
    }
    return target;
  },

  /** Stops when the callback answers exactly false. */
  forEach<M extends Maybe<AnyMap>>(
    map: M,
    callback: (this: any, value: any, name: string, map: AnyMap) => unknown,
    scope?: unknown,
  ): M {
    for (const name in map) if (callback.call(scope, map[name], name, map as AnyMap) === false) break;
    return map;
  },

  walk,

  /** Whether no member holds anything; 0, false and the empty text count as something. */
  isEmpty(map?: Maybe<AnyMap>): boolean {
    if (map) for (const name in map) if (map[name] != null) return false;
    return true;
  },

  /** Removes the own members. */
  clear<M extends AnyMap>(map: M): M {
    for (const name of Object.keys(map)) delete (map as AnyMap)[name];
    return map;
  },

  /** The first own member: its name or its value. */
  any(map?: Maybe<AnyMap>, wantName?: unknown): any {
    const name = map ? Object.keys(map)[0] : undefined;
    return wantName || name === undefined ? name : map![name];
  },

  clone,

  cloneArray(list?: Maybe<readonly any[]>): any[] {
    return list ? Array.from(list, (item) => clone(item)) : [];
  },

  /** The own names; or, as numbers, the names of all members. */
  keyarray<N = false>(map?: Maybe<AnyMap>, asNumbers?: N): (N extends true ? number : string)[] {
    if (!asNumbers) return Object.keys(map ?? {}) as any;
    const names: number[] = [];
    for (const name in map) names.push(Number(name));
    return names as any;
  },

  valarray(map?: Maybe<AnyMap>): any[] {
    const values: any[] = [];
    for (const name in map) values.push(map[name]);
    return values;
  },

  /** Deep equality. Numbers and texts never equal each other, nor do null and absent. */
  equals(a: any, b: any): boolean {
    if (a === b) return true;
    if (!isObject(a) || !isObject(b) || classOf(a) !== classOf(b)) return false;
    if (Array.isArray(a)) return a.length === b.length && a.every((item, index) => hash.equals(item, b[index]));
    if (Object.keys(a).length !== Object.keys(b).length) return false;
    for (const name in a) if (!(name in b) || !hash.equals(a[name], b[name])) return false;
    return true;
  },

  /** Server answers may hold lists as maps marked `isArray`: makes lists of them again, all the way down. */
  obj2array(map: any): any {
    if (!isObject(map)) return map;
    for (const name in map) if (isObject(map[name])) map[name] = hash.obj2array(map[name]);
    return map.isArray === true ? Array.from(map as ArrayLike<unknown>) : map;
  },

  /** The smallest name, or value; null without members. Names compare as texts unless they are taken as numbers. */
  min: (map?: Maybe<AnyMap>, useValues?: unknown, asNumbers?: unknown): any =>
    pick(map, useValues, asNumbers, (a, b) => a < b),

  max: (map?: Maybe<AnyMap>, useValues?: unknown, asNumbers?: unknown): any =>
    pick(map, useValues, asNumbers, (a, b) => a > b),

  /** Turns plain data into an instance of the class in place: it gets the members of the class and is initialised. */
  make(object: any, cls?: Maybe<Class>, props?: Props): any {
    if (!object || !cls) return null;
    if (object.attachEventListener) return object;
    const { makeObservable } = cls as { makeObservable?: (object: any, props?: Props) => any };
    if (makeObservable) return makeObservable.call(cls, object, props) ?? object;
    hash.copy(cls.prototype, object);
    return object.init?.(props) || object;
  },

  /**
   * A deep copy of `a` with `b` merged in: lists are joined, maps merged, and what is not empty in both comes from `b`.
   * A member that `a` holds as an empty value (null, 0, "") stays.
   */
  mergeHashes(a?: Maybe<AnyMap>, b?: Maybe<AnyMap>): AnyMap {
    const merged: AnyMap = clone(a) ?? {};
    for (const name of Object.keys(b ?? {})) {
      const given = b![name];
      const held = Object.hasOwn(merged, name) ? merged[name] : undefined;
      if (held === undefined) merged[name] = given;
      else if (!held || !given) continue;
      else if (Array.isArray(held)) merged[name] = held.concat(given);
      else merged[name] = isObject(held) ? hash.mergeHashes(held, given) : given;
    }
    return merged;
  },
});
