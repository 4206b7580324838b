/**
 * Gives an object its piece of the page: built from a markup template, kept in line with the object's properties.
 *
 * The life of a widget, in order. What is marked with a star belongs to whoever configures the widget: a configuration
 * replaces such a member, so a class puts no work of its own there (but for `postCreate` in three classes that only this
 * system's own code makes). All others belong to the classes, which override them and call `super`.
 *
 *     construction    init → copies the properties → postApplyProperties → registered → postCreate*
 *     render          preBuildRendering   false stops it; the last moment to change properties silently
 *                     buildDom            the element, from `markupString`
 *                     postBuildDom        before slots and paint
 *                     markupSlots         find the elements that become members
 *                     markupMethods       paint the properties, in `sequence`; then the element enters the page
 *                     postBuildRendering  children are rendered here; the element may still be outside the page
 *                     afterRender         everything stands, `hasRendered` holds: measure, start timers, take the focus
 *                     onRender*           then the event "renderComplete"
 *     set(name)       `_set_` + name stores the value; when it changed and is audible, the event "…Change" runs as below;
 *                     then `markupMethods["on" + name + "Change"]` paints, in any case
 *     event           preclick      may refuse the event: one that answers false stops the rest
 *                     _onclick      what the class does about it
 *                     onclick*
 *                     postclick     then the subscribers
 *                     So for every event: of a property, of the page ("zorvAttach:click" in the template), of a popup
 *                     ("Open", "Close"), of the class itself (`raiseEvent`). In a touch app a "click" in the template
 *                     arrives as "touchend": `onclick` hears taps there with `mixins/_TapsClick.ts`, or in a `Button`
 *     unrender        ends what `later` holds, takes the element out → onUnRender*; the widget may render again
 *     destroy         unrender, then bindings, subscriptions and disposables end; may be called twice
 *
 * `refresh` renders anew in the same place.
 */
import { type Class, defineMixin } from "../core/classes";
import { stopAllLater } from "../core/later";
import type { Obj, ObjEvent } from "../core/Obj";
import { publisher } from "../core/publisher";
import { ref } from "../core/registry";
import type { AnyMap } from "../core/root";
import { clone } from "../core/util/clone";
import { dom } from "./dom";
import { build } from "./template";

/** What a widget's handler of a page event gets. */
export interface DomEvent {
  /** The event's name; a click in a touch app is a "touchend". */
  name: string;
  hWin: Window;
  e: any;
  config?: any;
  ctrlKey: boolean;
  shiftKey: boolean;
  /** The platform's command key: meta on a Mac, control elsewhere. */
  metaKey: boolean;
  /** Keeps the event from the elements above. */
  cancel(): void;
  preventDefault(): void;
  getTarget(): any;
  src?: any;
}

/** Runs on the widget: with true at the first paint, without an argument when `set` or a later `paint` reruns it. */
export type MarkupMethod = (this: any, isFirstPaint?: boolean) => void;
/** What runs between the old rendering and the new one. Who hears an event by `refresh` hands that over instead. */
export type BeforeRender = (() => void) | ObjEvent;
export type MarkupMethods = { [name: string]: MarkupMethod } & { sequence?: any };

export function newDomEvent(name: string, hWin: Window, event?: any, config?: any): DomEvent {
  const e = event ?? hWin.event;
  return {
    name,
    hWin,
    e,
    config,
    ctrlKey: dom.ctrlKey(hWin, e),
    shiftKey: dom.shiftKey(hWin, e),
    metaKey: dom.isMetaKey(hWin, e),
    cancel: () => dom.stopPropogation(hWin, e),
    preventDefault: () => dom.preventDefault(hWin, e),
    getTarget: () => dom.eventTarget(hWin, e),
  };
}

/** Gives a class its own markup methods: a copy of the inherited ones with the given ones over them. */
export function addMarkupMethods(Target: { prototype: any }, methods: MarkupMethods): void {
  Target.prototype.markupMethods = { ...Target.prototype.markupMethods, ...methods };
}

export const _HasMarkup = defineMixin(
  "zorvquib._HasMarkup",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** The template; see template.ts for its form. */
      markupString?: string;
      /** Slot name → the element of the new tree that becomes the member of that name. */
      markupSlots?: Record<string, (this: any) => any>;
      /** `sequence` names the methods of the first paint; a method "on" + property + "Change" follows `set`. */
      markupMethods?: MarkupMethods;
      slotNames?: Record<string, true>;
      /** The root element, while the widget is rendered. */
      domNode?: HTMLElement;
      hasRendered = false;
      /** An element of the page, or its id, that the first rendering replaces. */
      placeholder?: HTMLElement | string;
      enabled?: boolean;
      /** Runs right after the elements are built, before slots and paint. */
      postBuildDom?(): void;
      preBuildRendering(): boolean | void {}
      postBuildRendering(): boolean | void {}
      /** The classes' own work once the widget stands in the page. */
      afterRender(): void {}
      onRender(): void {}
      onUnRender(): void {}

      /** False when a hook stopped it. */
      render(): boolean {
        if (this.preBuildRendering?.() === false) return false;
        if (this.buildRendering() === false) return false;
        if (this.postBuildRendering?.() === false) return false;
        this.hasRendered = !!this.domNode;
        this.afterRender();
        this.onRender();
        if (publisher.hasSubs(this.id, "renderComplete")) this.raiseEvent({ name: "renderComplete" });
        return true;
      }

      /** Classes that draw without a template override it. */
      buildDom(): HTMLElement | undefined {
        const node = this.markupString ? build(this.markupString, this) : undefined;
        if (node) (node as any).zorvquibId = this.id;
        return node;
      }

      /** Everything is in place before the element enters the page; the parent is told last. */
      buildRendering(): boolean {
        const old = this.domNode;
        const node = (this.domNode = this.buildDom());
        this.postBuildDom?.();
        this.removeSlots(this.slotNames);
        if (this.markupSlots) {
          const slots: Record<string, any> = {};
          for (const name in this.markupSlots) slots[name] = this.markupSlots[name]!.call(this);
          this.addSlots(slots);
        }
        this.paint(true);
        if (node) {
          let replaced = old;
          if (!replaced && this.placeholder) {
            const { placeholder } = this;
            replaced =
              typeof placeholder === "string" ? (document.getElementById(placeholder) ?? undefined) : placeholder;
            delete this.placeholder;
          }
          if (replaced?.parentNode) dom.replace(replaced, node);
        }
        this.parent?._onchildRenderingChange?.(this);
        this.parent?.onchildRenderingChange?.(this);
        return true;
      }

      /** Takes the widget out of the page; with `keepDom` its element stays where it is. */
      unrender(keepDom?: boolean): void {
        const node = this.domNode;
        if (!this.hasRendered && !node) return;
        stopAllLater(this);
        if (!keepDom) node?.remove();
        this.domNode = undefined;
        this.removeSlots(this.slotNames);
        this.hasRendered = false;
        this.onUnRender();
      }

      /** Brings the whole element in line with the properties. Only the rendering says that it is the first time. */
      paint(isFirstPaint?: boolean): void {
        const methods = this.markupMethods;
        if (!methods) return;
        for (const name of (methods.sequence as string[]) ?? Object.keys(methods)) {
          if (!methods[name]) continue;
          try {
            methods[name].call(this, isFirstPaint);
          } catch (error) {
            const lines = [
              "Error in markup method.",
              `Script class: ${this.scriptClass}`,
              `Widget id: ${this.id}`,
              `Method name: ${name}`,
              `Err: ${(error as Error).message}`,
            ];
            throw new Error(lines.join("\n\n"), { cause: error });
          }
        }
      }

      /** A class that can bring its elements up to date in place does so and answers true. */
      redraw(): boolean {
        return false;
      }

      /** Renders anew in the same place, unless `redraw` did the work. */
      refresh(beforeRender?: BeforeRender): void {
        if (this.hasRendered && !this.redraw()) this.renderInPlace(() => this.unrender(true), beforeRender);
      }

      /** Renders anew in the same place. `takeDown` ends the old rendering and leaves its element in the page. */
      renderInPlace(takeDown: () => void, beforeRender?: BeforeRender): boolean {
        const old = this.domNode;
        takeDown();
        if (typeof beforeRender === "function") beforeRender();
        this.placeholder = old;
        try {
          return this.render();
        } catch (error) {
          // Nobody would take the old element away any more.
          old?.remove();
          throw error;
        }
      }

      /** Stores the property and brings its part of the markup in line, even when the value is the same. */
      override set(name: string, value?: any, ...more: any[]): this {
        super.set(name, value, ...more);
        if (this.domNode) this.markupMethods?.[`on${name}Change`]?.call(this);
        return this;
      }

      addSlots(slots: Record<string, any>): void {
        const names = (this.slotNames ??= {});
        for (const name in slots) {
          (this as AnyMap)[name] = slots[name];
          names[name] = true;
        }
      }

      removeSlots(slots?: Record<string, any>): void {
        if (!slots) return;
        for (const name of Object.keys(slots)) {
          delete (this as AnyMap)[name];
          if (this.slotNames) delete this.slotNames[name];
        }
      }

      /** An event of the page becomes an event of the widget; a disabled widget hears none. */
      captureDomEvent(name: string, hWin: Window, event?: any, config?: any): void {
        if (this.enabled !== false) this.raiseEvent(newDomEvent(name, hWin, event, config));
      }

      /** Plays the effect that the member holds; a configuration is turned into the effect first. */
      playEffect(member: string): void {
        const self = this as AnyMap;
        if (self[member] && Object.getPrototypeOf(self[member]) === Object.prototype) {
          const effect = ref(clone(self[member]));
          effect.widget = this;
          self[member] = effect;
          // It ends with the widget.
          this.addDisposable({ clear: () => effect.pause() });
        }
        self[member]?.play();
      }
    },
  { addMarkupMethods, newDomEvent },
);
