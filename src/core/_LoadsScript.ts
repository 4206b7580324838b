/** Lets an object take in what its configuration names: mixins for its class, contributors, and outside scripts. */
import { type AnyMixin, type Class, defineMixin, mixInto } from "./classes";
import { requiresCls } from "./loader";
import type { Base } from "./Obj";
import { ref } from "./registry";
import { type AnyMap, walk, zorvquib } from "./root";

/** An outside script to load. */
export interface ExternalScript {
  url: string;
  /** Exactly false lets a script that has loaded before be skipped. */
  forceReload?: boolean;
  onError?: { callback: (this: any, params: unknown) => void; params?: unknown };
  /** The query parameter that tells the script which page callback to call when it is ready. */
  callbackParamName?: string;
}
type Done = (this: any) => void;

/** The page callback that outside scripts call when they are ready. */
const PAGE_CALLBACK = "LoadScriptsExternalJSCallback";
/** How often a script that needs the page callback looks whether it is free, in milliseconds. */
const RETRY_AFTER = 500;

/** Address → true once the outside script has loaded. */
const loadedScripts: Record<string, boolean> = (zorvquib.LoadedExternalJSURLs ??= Object.create(null));

/** The mixins that a template got at run time. Its prototype is the superclass's record: inherited ones count too. */
function mixinRecord(template: AnyMap | null): Record<string, boolean> | null {
  if (!template || template === Object.prototype) return null;
  if (!Object.hasOwn(template, "mixins")) {
    const inherited = mixinRecord(Object.getPrototypeOf(template));
    // Not visible: copying a template's members must not share its record.
    Object.defineProperty(template, "mixins", { value: Object.create(inherited), writable: true });
  }
  return template.mixins;
}

function scriptAddress(url: string): string {
  if (url.startsWith("file://")) return url.slice("file://".length);
  return zorvquib.global.zorvApp?.isSingleTier && !url.startsWith("http") ? `http:${url}` : url;
}

/** Loads the scripts one after another, taking each off the list, then calls `done` on the context. */
function loadScripts(scripts: ExternalScript[], done?: Done | null, context?: any): false | undefined {
  while (scripts[0]?.forceReload === false && loadedScripts[scripts[0].url]) scripts.shift();
  const next = scripts[0];
  if (!next) {
    done?.call(context);
    return false;
  }
  const { onError, callbackParamName } = next;
  if (callbackParamName && _LoadsScript.ExternalJSCallbackIsBusy) {
    setTimeout(loadScripts, RETRY_AFTER, scripts, done, context);
    return undefined;
  }
  const element = document.createElement("script");
  element.src = scriptAddress(next.url);
  if (callbackParamName) {
    element.src += `&${callbackParamName}=${PAGE_CALLBACK}`;
    Object.assign(_LoadsScript, {
      ExternalJSCallbackIsBusy: true,
      esScripts: scripts,
      callback: done,
      esScritsContext: context,
    });
  } else {
    element.onload = () => goOn(scripts, done, context);
  }
  if (onError && context) context._script = element;
  element.onerror = () => {
    // A script that never arrives would keep all the later ones waiting.
    if (callbackParamName) _LoadsScript.ExternalJSCallbackIsBusy = false;
    onError?.callback.call(context, onError.params);
  };
  document.head.append(element);
  return undefined;
}

/** The first script of the list has loaded. */
function goOn(scripts: ExternalScript[], done?: Done | null, context?: any): void {
  const ready = scripts.shift();
  if (ready) loadedScripts[ready.url] = true;
  loadScripts(scripts, done, context);
}

export const _LoadsScript = defineMixin(
  "zorvquib._LoadsScript",
  <S extends Class<Base>>(Super: S) =>
    class extends Super {
      /** Method name → name of the mixin that brings it; "*" stands for the ones not listed. */
      methods?: Record<string, string>;

      /** Whether the object has the method, after mixing in the mixin that brings it. */
      requiresMethod(name?: string | null): boolean {
        if (name == null) return false;
        const self = this as AnyMap;
        if (typeof self[name] === "function") return true;
        const from = typeof self[name] === "string" ? self[name] : (this.methods?.[name] ?? this.methods?.["*"]);
        if (typeof from !== "string") return false;
        this.requiresCls(from);
        return typeof self[name] === "function";
      }

      /** Mixes mixins, by name, into this object's class, and so into all its instances. */
      requiresCls(names?: string | string[] | null, callback?: Done | null): void {
        if (!names?.length) return;
        const list = typeof names === "string" ? [names] : names;
        requiresCls(...list);
        const proto = Object.getPrototypeOf(this);
        // Plain data that was given the members of a class has no template of its own.
        const template = proto === Object.prototype ? this : proto;
        const record = mixinRecord(template)!;
        for (const name of list) {
          const found: (AnyMixin & { __onmixin__?: Done }) | undefined = record[name] ? undefined : walk(name);
          if (!found) continue;
          mixInto(template, found);
          record[name] = true;
          found.__onmixin__?.call(this);
        }
        callback?.call(this);
      }

      /** The object in the member; one that is only named there is made and started first. */
      requiresContrib(name: string, force?: boolean): any {
        const self = this as AnyMap;
        const isNamed = typeof self[name] === "string";
        if (isNamed) self[name] = ref(self[name]);
        const contributor = self[name];
        if (contributor && (isNamed || force)) {
          contributor.parent = this;
          contributor.startup?.();
        }
        return contributor;
      }

      /** Loads scripts from elsewhere one after another, taking each off the list, then calls back on the context. */
      requiresExternalScripts(scripts: ExternalScript[], callback?: Done | null, context?: any): false | undefined {
        return Array.isArray(scripts) ? loadScripts(scripts, callback, context) : undefined;
      }
    },
  {
    /** True while a script that reports through the page callback is loading; the members below are its queue. */
    ExternalJSCallbackIsBusy: false,
    esScripts: undefined as ExternalScript[] | undefined,
    callback: undefined as Done | null | undefined,
    esScritsContext: undefined,
  },
);

zorvquib.global[PAGE_CALLBACK] = () => {
  const { esScripts, callback, esScritsContext } = _LoadsScript;
  // A script may report twice.
  _LoadsScript.esScripts = undefined;
  try {
    if (esScripts) goOn(esScripts, callback, esScritsContext);
  } finally {
    _LoadsScript.ExternalJSCallbackIsBusy = false;
  }
};
