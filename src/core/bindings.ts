/** Bindings: a property of an object follows a source that reads the objects around it. */
import { compile, type Path, pathsIn, type Read } from "./bindingSource";
import { type Class, defineMixin, type Props, scriptClass } from "./classes";
import type { Base, ObjEvent } from "./Obj";
import { publisher, type Subscription } from "./publisher";
import { all, ref, registry } from "./registry";

/** Computes a value as a member of the owner. `paths` names what it reads; without it the value never follows. */
export type Compute = ((this: any) => unknown) & { paths?: string };
export type BindingDefinition = string | Compute | Binding | Props | null | undefined;
export type BindingMap = Record<string, BindingDefinition>;

/** Gives a computed source the paths it reads: `reads("this.parent.items this.filter", function () {…})`. */
export const reads = (paths: string, compute: (this: any) => unknown): Compute => Object.assign(compute, { paths });

interface Source {
  paths: readonly Path[];
  read?: Read;
}

/** Each source text is read once, whatever the number of objects that carry it. */
const sources = new Map<string, Source>();

function sourceOf(text: string): Source {
  let source = sources.get(text);
  if (!source) sources.set(text, (source = { paths: pathsIn(text) }));
  return source;
}

/** One event that a binding listens to. */
interface Link {
  subscription: Subscription;
  /** A path goes on behind it: the event may have replaced the objects there. */
  goesOn: boolean;
}

const keyOf = (id: string, event: string) => `${id} ${event}`;

@scriptClass("zorvquib.Binding")
export class Binding {
  declare scriptClass: string;
  id = "";
  /** The owner: it holds the destination, and the source reads from it. */
  parent?: any;
  source?: string | Compute;
  /** The owner's property that receives the value. */
  destination!: string;
  /** The owner's method that stores the value, or a callback; null writes the member without events. */
  setter: string | ((this: any, destination: string, value: unknown) => void) | null = "set";
  /** Whether it follows its paths. */
  enabled = false;
  declare private links: Map<string, Link>;

  constructor(_props?: Props) {}

  init(props?: Props): void {
    this.links = new Map();
    Object.assign(this, props);
    registry.add(this);
  }

  /** Computes the value and stores it. A source that fails gives undefined. */
  exec(): void {
    const { parent: owner, destination, setter } = this;
    const value = this.compute();
    if (setter == null) owner[destination] = value;
    else if (typeof setter === "string") owner[setter](destination, value);
    else setter.call(owner, destination, value);
  }

  enable(): void {
    if (this.enabled) return;
    this.exec();
    // Storing the value may have ended this binding, or started it on another way.
    if (this.enabled || all[this.id] !== this) return;
    this.follow();
    this.enabled = true;
  }

  disable(): void {
    if (!this.enabled) return;
    for (const { subscription } of this.links.values()) subscription.clear();
    this.links.clear();
    this.enabled = false;
  }

  destroy(): void {
    this.links.clear();
    publisher.clearSubscriptions(this.id);
    registry.remove(this);
  }

  /** The publisher calls it for every followed event. */
  _callback(event?: ObjEvent): void {
    this.exec();
    // After exec, since that may have ended the binding, which has no links then.
    if (event?.src && this.links.get(keyOf(event.src.id, event.name))?.goesOn) this.follow();
  }

  private compute(): unknown {
    const { source, parent: owner } = this;
    if (source == null) return undefined;
    const read = typeof source === "string" ? (sourceOf(source).read ??= compile(source)) : undefined;
    try {
      return read ? read(owner) : (source as Compute).call(owner);
    } catch {
      return undefined;
    }
  }

  /** Listens to every object that now stands on a path, and no longer to those that have left. */
  private follow(): void {
    const before = this.links;
    this.links = new Map();
    const text = typeof this.source === "function" ? this.source.paths : this.source;
    for (const { id, members } of sourceOf(text ?? "").paths) {
      let at = id ? all[id] : this.parent;
      for (let n = 0; n < members.length && at != null; n++) {
        const member = members[n]!;
        if (at.attachEventListener) this.listen(at, member, n < members.length - 1);
        at = at[member];
      }
    }
    for (const [key, { subscription }] of before) if (!this.links.has(key)) subscription.clear();
  }

  private listen(source: any, member: string, goesOn: boolean): void {
    const events: string | string[] = source[`${member}_bindEvents`] ?? `${member}Change`;
    for (const event of typeof events === "string" ? [events] : events) {
      const key = keyOf(source.id, event);
      const known = this.links.get(key);
      if (known) known.goesOn ||= goesOn;
      // Again also when it listened before: the id may belong to another object now. The publisher keeps one.
      else {
        const subscription = source.attachEventListener(event, this.id, "_callback");
        this.links.set(key, { subscription, goesOn });
      }
    }
  }
}

function toBinding(owner: object, destination: string, definition: BindingDefinition): Binding | undefined {
  if (definition instanceof Binding) {
    definition.parent = owner;
    return definition;
  }
  const config = typeof definition === "object" ? definition : { destination, source: definition };
  return ref({ scriptClass: "zorvquib.Binding", ...config, parent: owner }, { skipLoadChecks: true });
}

function destroyAll(bindings?: BindingMap | null): void {
  for (const name in bindings) {
    const binding = bindings[name];
    if (binding instanceof Binding) binding.destroy();
  }
}

/** Turns the `bindings` of a class or a configuration into live ones, for a whole tree of objects at once. */
export const _HasBindings = defineMixin(
  "zorvquib._HasBindings",
  <S extends Class<Base>>(Super: S) =>
    class extends Super {
      /** Destination property → definition; on a started object → its `Binding`. */
      bindings?: BindingMap | null;
      hasInitBindings?: boolean;
      /** Runs when the object's own bindings have been started. */
      postCreateBindings?(): void;

      /** Starts the bindings of this object, then those of its children. May run again: started ones go on. */
      initBindings(): void {
        this.hasInitBindings = true;
        if (this.bindings) {
          const copy = { ...this.bindings };
          // The class's definitions stay as they are.
          delete this.bindings;
          this._set_bindings("bindings", copy);
          this.postCreateBindings?.();
        }
        const { children } = this as { children?: any[] };
        // A value that arrives may change the list, or end a child.
        if (children) for (const child of [...children]) if (!child.destroyed) child.initBindings?.();
      }

      /** The property setter: ends the current bindings, and replaces each definition in the map by a started one. */
      _set_bindings(_name: string, value?: BindingMap | null): boolean {
        if (value === this.bindings) return false;
        destroyAll(this.bindings);
        this.bindings = value;
        for (const name in value) {
          if (value[name] == null) continue;
          const binding = toBinding(this, name, value[name]);
          value[name] = binding;
          binding?.enable();
          // The value may have ended this object or replaced its bindings.
          if (this.bindings !== value) break;
        }
        return true;
      }

      destroyBindings(): void {
        destroyAll(this.bindings);
        delete this.bindings;
      }
    },
);
