/** Delivers the events of a source, named by its registry id, to callbacks and to methods of listening objects. */
import { all } from "./registry";
import { publish as publishName } from "./root";

export type Callback = (this: any, event: any) => unknown;

export interface Subscription {
  /** The source's id. */
  id: string;
  /** The event's name. */
  type: string;
  /** The callback, or the name of the listener's method. */
  callback: Callback | string;
  /** The listener's id; its object is the receiver. */
  listener?: string;
  clear(): void;
}

/** What one listener has subscribed to one event. Both lists are replaced, never changed: a delivery may be reading. */
interface Entry {
  methods: readonly string[];
  callbacks: readonly Callback[];
}
type Listeners = Map<string, Entry>;

const NOTHING: readonly never[] = [];
/** Source id → event name → listener id (empty without a listener) → entry. */
const sources = new Map<string, Map<string, Listeners>>();
/** The same the other way round: listener id → source id → names of the events that it listens to. */
const heardBy = new Map<string, Map<string, Set<string>>>();

function childOf<K, V>(map: Map<K, V>, key: K, make: () => V): V {
  let child = map.get(key);
  if (!child) map.set(key, (child = make()));
  return child;
}

function without<T>(list: readonly T[], item: unknown): readonly T[] {
  const at = list.indexOf(item as T);
  return at < 0 ? list : list.filter((_, index) => index !== at);
}

type Table = Map<string, Map<string, Listeners | Set<string>>>;

/** Takes out the key `last` that stands below the other two, and the tables that are empty then. */
function drop(table: Table, first: string, second: string, last: string): void {
  const inner = table.get(first);
  const keys = inner?.get(second);
  if (!keys?.delete(last) || keys.size) return;
  inner!.delete(second);
  if (!inner!.size) table.delete(first);
}

/** Objects come and go by the thousand while some listeners live as long as the page: nothing of them may stay. */
function dropListener(source: string, type: string, listener: string): void {
  drop(sources, source, type, listener);
  drop(heardBy, listener, source, type);
}

function deliver(listeners: Listeners, key: string, event: unknown): void {
  const entry = listeners.get(key);
  if (!entry) return;
  const listener = key ? all[key] : undefined;
  const target = listener ?? globalThis;
  for (const name of entry.methods) target[name]?.(event);
  // Newest first. A method may have unsubscribed some, and so may each callback.
  const callbacks = listeners.get(key)?.callbacks ?? NOTHING;
  for (let n = callbacks.length - 1; n >= 0; n--) {
    const held = listeners.get(key)?.callbacks;
    if (held === callbacks || held?.includes(callbacks[n]!)) callbacks[n]!.call(listener, event);
  }
}

export const publisher = publishName("zorvquib.publisher", {
  /** Source of events that come from no object. */
  NO_SRC: "NO_SRC",
  /** The device went online or offline; the event is the online flag. */
  CONNECTIVITY_CHANGED_EVENT: "CONNECTIVITY_CHANGED",
  /** Reconciling with the server has ended. */
  RECONCILE_END_EVENT: "RECONCILE_END",

  publish(source: string, type: string, event?: unknown): void {
    const listeners = sources.get(source)?.get(type);
    if (!listeners) return;
    // A copy of the keys: a listener that subscribes again while it is called must not be visited again.
    for (const key of [...listeners.keys()]) {
      if (!key || all[key]) deliver(listeners, key, event);
      else if (listeners.delete(key)) drop(heardBy, key, source, type);
    }
  },

  subscribe(source: string, type: string, callback: Callback | string, listener?: string): Subscription {
    const key = listener || "";
    const events = childOf(sources, source, () => new Map<string, Listeners>());
    const listeners = childOf(events, type, () => new Map() as Listeners);
    const entry = childOf(listeners, key, () => ({ methods: NOTHING, callbacks: NOTHING }) as Entry);
    if (typeof callback === "function") entry.callbacks = [...entry.callbacks, callback];
    else if (!entry.methods.includes(callback)) entry.methods = [...entry.methods, callback];
    const heard = childOf(heardBy, key, () => new Map<string, Set<string>>());
    childOf(heard, source, () => new Set()).add(type);
    return {
      id: source,
      type,
      callback,
      listener,
      clear() {
        publisher.unsubscribe(this);
      },
    };
  },

  unsubscribe({ id, type, callback, listener }: Subscription): void {
    const key = listener || "";
    const entry = sources.get(id)?.get(type)?.get(key);
    if (!entry) return;
    if (typeof callback === "function") entry.callbacks = without(entry.callbacks, callback);
    else entry.methods = without(entry.methods, callback);
    if (!entry.callbacks.length && !entry.methods.length) dropListener(id, type, key);
  },

  hasSubs: (source: string, type: string): boolean => sources.get(source)?.has(type) ?? false,

  /** Drops every subscription in which the id is the source or the listener. */
  clearSubscriptions(id = ""): void {
    for (const [type, listeners] of sources.get(id) ?? []) {
      for (const key of listeners.keys()) drop(heardBy, key, id, type);
    }
    sources.delete(id);
    for (const [source, types] of heardBy.get(id) ?? []) {
      for (const type of types) dropListener(source, type, id);
    }
  },
});
