/** The base classes: construction from properties, property events, identity, disposables and the end of an object. */
import { type Class, defineMixin, mix, type Props, scriptClass } from "./classes";
import { isLater, type LaterOptions, later, stopAllLater, stopLater, type Work } from "./later";
import { type Callback, publisher, type Subscription } from "./publisher";
import { registry } from "./registry";
import { type AnyMap, emptyFn } from "./root";

export interface ObjEvent {
  name: string;
  src?: any;
  /** The member of the source that has answered false: what follows it, subscribers included, did not run. */
  stoppedBy?: string;
  [member: string]: any;
}

@scriptClass("zorvquib.Base")
export class Base {
  declare scriptClass: string;
  /** Runs after the construction properties have been copied. */
  postApplyProperties?(): void;
  destroy?(owner?: boolean): void;

  constructor(_props?: Props) {}

  /** Every property becomes a member of the new object, callbacks included. */
  init(props?: Props): void {
    if (props) for (const name in props) (this as AnyMap)[name] = props[name];
    this.postApplyProperties?.();
  }
}

/**
 * The members that hear of an event, in their order. "pre" may refuse it. "_on" is the classes' own: what they do about the
 * event goes there. "on" belongs to whoever configures the object: some classes have work in it, but no new one should.
 */
type Handlers = readonly [pre: string, own: string, on: string, post: string];

/** The member names that belong to one property, joined once. */
interface PropertyNames {
  setter: string;
  change: string;
  handlers: Handlers;
}

const propertyNames = new Map<string, PropertyNames>();
const handlerNames = new Map<string, Handlers>();

function handlersFor(event: string): Handlers {
  let names = handlerNames.get(event);
  if (!names) handlerNames.set(event, (names = [`pre${event}`, `_on${event}`, `on${event}`, `post${event}`]));
  return names;
}

/** Runs the object's handlers of an event, up to the first that answers false; answers its name. */
function runUntilStopped(object: AnyMap, name: string, event?: unknown): string | undefined {
  for (const handler of handlersFor(name)) if (object[handler]?.(event) === false) return handler;
  return undefined;
}

function namesFor(property: string): PropertyNames {
  let names = propertyNames.get(property);
  if (!names) {
    const change = `${property}Change`;
    names = { setter: `_set_${property}`, change, handlers: handlersFor(change) };
    propertyNames.set(property, names);
  }
  return names;
}

/** Makes an object observable: `set` raises a change event, handlers run first, then the subscribers. */
export const _Provider = defineMixin(
  "zorvquib._Provider",
  <S extends Class<Base>>(Super: S) =>
    class extends Super {
      declare id: string;
      /** Which properties raise events; "*" stands for the ones not listed. */
      audibles: Record<string, boolean> = { "*": true };
      preHandleEvent: (event: ObjEvent) => void = emptyFn;
      postHandleEvent: (event: ObjEvent) => void = emptyFn;

      /** Stores a property. A member "_set_" + name does it instead when there is one and answers whether it changed. */
      set(name: string, value?: any, ...more: any[]): this {
        const self = this as AnyMap;
        const names = namesFor(name);
        const valueWas = self[name];
        let changed: boolean;
        if (self[names.setter]) {
          changed = self[names.setter](name, value, ...more);
        } else {
          // NaN counts as unchanged, or two bindings that feed each other one would never stop.
          changed = !(value === valueWas || (Number.isNaN(value) && Number.isNaN(valueWas)));
          self[name] = value;
        }
        if (!changed || !this.isAudible(name)) return this;
        const [pre, own, on, post] = names.handlers;
        if (self[pre] || self[own] || self[on] || self[post] || publisher.hasSubs(this.id, names.change)) {
          this.raiseEvent({ name: names.change, prop: name, value, valueWas });
        }
        return this;
      }

      /** Whether changes of the property are told to anyone. */
      isAudible(name: string): boolean {
        const heard = this.audibles;
        return heard?.[name] ?? heard?.["*"] !== false;
      }

      /** Runs the object's handlers, any of which stops by returning false, then publishes. */
      raiseEvent(event?: ObjEvent): ObjEvent | undefined {
        if (!event?.name) return undefined;
        event.src = this;
        this.preHandleEvent(event);
        const stopper = runUntilStopped(this, event.name, event);
        if (stopper) {
          event.stoppedBy = stopper;
          return event;
        }
        this.postHandleEvent(event);
        publisher.publish(this.id, event.name, event);
        return event;
      }

      /** Runs the object's handlers of that event, for one that comes by another way. False when one has stopped it. */
      runHandlers(name: string, event?: unknown): boolean {
        return !runUntilStopped(this, name, event);
      }

      /** Calls the listener's method, or the callback on the listener, for this object's events of that name. */
      attachEventListener(event: string, listenerId: string | undefined, callback: Callback | string): Subscription {
        return publisher.subscribe(this.id, event, callback, listenerId);
      }

      detachEventListener(subscription: Subscription): void {
        publisher.unsubscribe(subscription);
      }

      override destroy(owner?: boolean): void {
        publisher.clearSubscriptions(this.id);
        super.destroy?.(owner);
      }
    },
);

/** An object with an identity in the registry, which owns other objects and ends with `destroy`. */
@scriptClass("zorvquib.Obj")
export class Obj extends mix(Base, _Provider) {
  /** The registry gives one when it is empty. */
  override id = "";
  /** Destroyed (or cleared) together with this object. */
  declare disposables: any[];
  /** The owner; whoever adds the object to a parent sets it. */
  parent?: any;
  destroyed?: boolean;
  /** Runs at the end of construction, when the object is registered. */
  postCreate?(): void;

  static free(object: unknown): void {
    if (object instanceof Obj) object.destroy();
  }

  override init(props?: Props): void {
    this.disposables = [];
    super.init(props);
    registry.add(this);
    this.postCreate?.();
  }

  addDisposable<T>(given: T): T {
    if (Array.isArray(given)) this.disposables.push(...given);
    else if (given) this.disposables.push(given);
    return given;
  }

  destroyDisposables(owner?: boolean): void {
    // Taken off first: two objects that own each other would destroy each other without end.
    const owned = this.disposables;
    this.disposables = [];
    for (const one of owned) {
      if (one.destroy) one.destroy(owner);
      else one.clear?.();
    }
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    stopAllLater(this, true);
    super.destroy(owner);
    this.destroyDisposables(owner);
    registry.remove(this);
    this.parent = undefined;
    this.destroyed = true;
  }

  /** Runs a method (by name) or a callback on this object later, unless it is unrendered or destroyed by then. */
  later(work: Work, options?: LaterOptions): () => void {
    return later(this, work, options);
  }

  /** Stops the pending work of that name. */
  stopLater(name: string): void {
    stopLater(this, name);
  }

  /** Whether work of that name is pending. */
  isLater(name: string): boolean {
    return isLater(this, name);
  }

  throwAbstractMethodError(member: string): never {
    throw new Error(`${this.scriptClass} must implement ${member}.`);
  }
}
