/**
 * The class runtime. A written class is sealed once: its fields become defaults on its template (the prototype), and
 * instances are made from the template and handed to `init`. Class files that arrive at run time as plain member maps
 * build on the same templates with `declare`.
 *
 * So a list or map that a field begins with belongs to all instances, a written constructor runs once for the template,
 * and `#private` members fail. The compiler minds none of it: give an instance its own in `init`, and write `private`.
 */
import { type AnyMap, emptyFn, loaded, publish, walk, zorvquib } from "./root";

export type Props = { dontInit?: boolean; [member: string]: any };
export type Class<T = object> = (new (...args: any[]) => T) & { prototype: T };
export type MixinOf<S, R> = (Super: S) => R;
/** An instance with a written mixin, and with all that this stands on: `Mixed<typeof _HasTooltip>`. */
export type Mixed<M extends (Super: any) => Class> = InstanceType<ReturnType<M>>;

type When = "pre" | "on" | "post";
type Declared<M> = M extends `on${infer Event}` ? Event : never;
type EventOf<T> = `${keyof T & string}Change` | keyof HTMLElementEventMap | Declared<keyof T>;
/** A declared "on" handler says what the other two get as well. */
type HandlerOf<T, Event extends string> = `on${Event}` extends keyof T
  ? T[`on${Event}`]
  : Event extends `${infer M extends keyof T & string}Change`
    ? (event: { name: string; src: T; value: T[M]; valueWas: T[M] }) => unknown
    : (event: any) => unknown;
/** What a configuration of that class may hold, which is nothing internal. Inside its handlers `this` is the instance. */
export type Config<T> = { [M in Exclude<keyof T, `_${string}`>]?: T[M] | undefined } & {
  [H in Exclude<`${When}${EventOf<T>}`, keyof T>]?: H extends `${When}${infer Event}` ? HandlerOf<T, Event> : never;
} & ThisType<T>;

/**
 * The configuration of a child, a dialog or a menu entry: it is turned into an instance when it is needed. The compiler
 * checks members and handlers; members that only the configuration's reader knows go into `more`.
 */
export function configure<T extends object>(Made: Class<T>, members: Config<T>, more?: AnyMap): Props {
  return { scriptClass: (Made.prototype as any).scriptClass, ...members, ...more };
}

/** Makes the template's members visible to iteration (methods too) and answers the constructor that callers use. */
function seal<C extends Class>(written: C): C {
  const template = written.prototype;
  Object.assign(template, new written({ dontInit: true }));
  const made = function (props?: Props) {
    const self = Object.create(new.target!.prototype);
    if (!props?.dontInit) self.init?.(props);
    return self;
  } as unknown as C;
  Object.setPrototypeOf(made, written);
  made.prototype = template;
  template.constructor = made;
  for (const name of Object.getOwnPropertyNames(template)) {
    Object.defineProperty(template, name, { enumerable: name !== "constructor" });
  }
  return made;
}

/** Class decorator: seals the class and publishes it under its full name. */
export const scriptClass =
  (name: string) =>
  <C extends Class>(written: C, _context?: ClassDecoratorContext<C>): C => {
    const made = seal(written);
    (made.prototype as any).scriptClass = name;
    return publish(name, made);
  };

/**
 * A mixin is a function from a class to its subclass. It reaches a member that may be absent with `super.x?.()`.
 * `statics` become members of the mixin itself.
 */
export function defineMixin<F extends (Super: any) => Class, T = unknown>(name: string, write: F, statics?: T) {
  const apply = (Super: any) => seal(write(Super));
  return publish(
    name,
    Object.assign(apply as unknown as F, { _mixinName: name }, statics) as F & { _mixinName: string } & T,
  );
}

/** Applies mixins in order: each overrides the ones before it. The type is the intersection. */
export function mix<S, A>(Super: S, a: MixinOf<S, A>): A & S;
export function mix<S, A, B>(Super: S, a: MixinOf<S, A>, b: MixinOf<S & A, B>): B & A & S;
export function mix<S, A, B, C>(
  Super: S,
  a: MixinOf<S, A>,
  b: MixinOf<S & A, B>,
  c: MixinOf<S & A & B, C>,
): C & B & A & S;
export function mix<S, A, B, C, D>(
  Super: S,
  a: MixinOf<S, A>,
  b: MixinOf<S & A, B>,
  c: MixinOf<S & A & B, C>,
  d: MixinOf<S & A & B & C, D>,
): D & C & B & A & S;
export function mix<S, A, B, C, D, E>(
  Super: S,
  a: MixinOf<S, A>,
  b: MixinOf<S & A, B>,
  c: MixinOf<S & A & B, C>,
  d: MixinOf<S & A & B & C, D>,
  e: MixinOf<S & A & B & C & D, E>,
): E & D & C & B & A & S;
export function mix<S, A, B, C, D, E, F>(
  Super: S,
  a: MixinOf<S, A>,
  b: MixinOf<S & A, B>,
  c: MixinOf<S & A & B, C>,
  d: MixinOf<S & A & B & C, D>,
  e: MixinOf<S & A & B & C & D, E>,
  f: MixinOf<S & A & B & C & D & E, F>,
): F & E & D & C & B & A & S;
export function mix(Super: any, ...mixins: MixinOf<any, any>[]) {
  return mixins.reduce((made, apply) => apply(made), Super);
}

const callsSuper = (member: unknown): member is Function =>
  typeof member === "function" && /\b_super\b/.test(Function.prototype.toString.call(member));

/** Wraps a member so that `_super` names the member it overrides while it runs, whatever way the call ends. */
export function chain(member: Function, overridden: unknown) {
  return function (this: any, ...args: unknown[]) {
    const outer = this._super;
    this._super = overridden;
    try {
      return member.apply(this, args);
    } finally {
      this._super = outer;
    }
  };
}

/** Whether it is a mixin that `defineMixin` made, rather than a class or a member map. */
export const isMixin = (thing: any): thing is (Super: any) => Class =>
  typeof thing === "function" && typeof thing._mixinName === "string";

/** What `_super` calls in that member. A class file's `onOpen` may call it where the class has only an `_onOpen`. */
const overriddenBy = (name: string, { [name]: member, [`_${name}`]: own }: AnyMap): unknown =>
  member ?? (own && name.startsWith("on") ? emptyFn : undefined);

/** Copies a member map, or a mixin's members; those that call `_super` reach what the target held under their name. */
export function mixin(source: AnyMixin | null | undefined, target?: any): any {
  if (!source) return target;
  const into = target ?? {};
  if (isMixin(source)) {
    mixInto(into, source);
    return into;
  }
  const members = source as AnyMap;
  for (const name in members) {
    if (name === "__onmixin__") continue;
    const member = members[name];
    into[name] = callsSuper(member) ? chain(member, overriddenBy(name, into)) : member;
  }
  return into;
}

export type AnyMixin = AnyMap | ((Super: any) => Class);

/** The run-time road for class files: mixins of both kinds, members as a map. */
export function declare(Super?: any, mixins?: AnyMixin[] | null, members?: AnyMap | null): any {
  let made: any = seal(Super ? class extends Super {} : class {});
  for (const given of mixins ?? []) {
    if (typeof given === "function") made = given(made);
    else mixin(given, made.prototype);
  }
  mixin(members, made.prototype);
  if (members?.scriptClass) loaded[members.scriptClass] = true;
  return made;
}

/** Mixes a mixin into a live template: `super` and `_super` inside it reach the members that the template had. */
export function mixInto(template: any, given: AnyMixin): void {
  if (typeof given !== "function") {
    mixin(given, template);
    return;
  }
  const before = seal(class {} as Class);
  before.prototype = Object.create(Object.getPrototypeOf(template), Object.getOwnPropertyDescriptors(template));
  // A mixin may build on others.
  const levels: object[] = [];
  for (let at = given(before).prototype; at !== before.prototype; at = Object.getPrototypeOf(at)) levels.unshift(at);
  for (const level of levels) {
    const { constructor: _kept, ...members } = Object.getOwnPropertyDescriptors(level);
    Object.defineProperties(template, members);
  }
}

/** The object that a configuration describes, or nothing when its class can't be found. */
function getInstance(config: Props): any {
  const found = walk(config.scriptClass ?? "");
  return typeof found === "function" ? new found(config) : undefined;
}

/** The nearest ancestor that has the member (with that value, when one is given), below the first `limit` instance. */
export function findAncestor(from: any, member: string, value?: unknown, limit?: Class | null): any {
  for (let at = from.parent; at; at = at.parent) {
    if (limit && at instanceof limit) return undefined;
    const held = at[member];
    if (held !== undefined && (value == null || held === value)) return at;
  }
  return undefined;
}

/** Whether `parent` is reached by going up from `child`. */
export function isDescendant(parent: any, child: any): boolean {
  if (!parent) return false;
  for (let at = child?.parent; at; at = at.parent) if (at === parent) return true;
  return false;
}

const shortName = (name: string) => name.replace(/^zorvquib\./, "");
/** Base class → composed name → class. */
const composed = new WeakMap<object, Map<string, any>>();

/** Composes classes at run time and keeps them on the root under a name made of the base and its mixins. */
export const DynamicClassFactory = publish("zorvquib.DynamicClassFactory", {
  newComponent(Base: any, mixins?: AnyMixin[] | null, members?: AnyMap | null): any {
    let name = shortName(Base.prototype.scriptClass);
    for (const { _mixinName } of (mixins ?? []) as { _mixinName?: string }[]) {
      if (!_mixinName) throw new Error('Mixins must have a "_mixinName" property to be used with DynamicClassFactory');
      name += `_${shortName(_mixinName)}`;
    }
    // Classes of several styles may share one scriptClass: a class composed for another base must not be answered.
    const kept = composed.get(Base)?.get(name) ?? (zorvquib[name] === Base ? Base : undefined);
    if (kept) return kept;
    const made = declare(Base, mixins, members);
    if (!composed.has(Base)) composed.set(Base, new Map());
    composed.get(Base)!.set(name, made);
    zorvquib[name] = made;
    return made;
  },
});

Object.assign(zorvquib, { mixin, declare, getInstance, findAncestor, isDescendant });
