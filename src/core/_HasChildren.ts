/** Gives an object an ordered list of children, built from configurations and reachable under their aliases. */
import { type Class, defineMixin } from "./classes";
import type { Obj, ObjEvent } from "./Obj";
import { publisher } from "./publisher";
import { ref } from "./registry";
import type { AnyMap } from "./root";

export type ChildrenEvent = ObjEvent & { value: any[]; index: number };

export const _HasChildren = defineMixin(
  "zorvquib._HasChildren",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** May hold configurations until `initChildren` has run. */
      children?: any[];
      /** Runs when `initChildren` has made the children. */
      postCreateChildren(): void {}
      /** Children have been added, or taken out, at that place. */
      onaddChild?(event: ChildrenEvent): void;
      onremoveChild?(event: ChildrenEvent): void;

      initChildren(): void {
        const given = this.children;
        if (!given) return;
        // Not deleted: a class may have a list of its own.
        this.children = undefined;
        this._set_children("children", given, true);
        this.postCreateChildren();
      }

      /** The property setter. `silent` keeps the add and remove events from being raised. */
      _set_children(_name: string, value: any[], silent?: boolean): boolean {
        if (value !== this.children) {
          this.removeChildren(undefined, silent);
          this.addChildren(value, 0, silent);
        }
        return false;
      }

      /**
       * Adds one child or a list of them, at the end by default, and answers what was made of them. Entries whose class
       * does not exist are skipped.
       */
      addChildren(given: any, position?: number, silent?: boolean): any {
        if (!given) return given;
        const isList = Array.isArray(given);
        const made: any[] = [];
        for (const entry of isList ? given : [given]) {
          if (!entry) continue;
          entry.parent = this;
          const child = ref(entry);
          if (child !== entry) delete entry.parent;
          if (!child) continue;
          made.push(child);
          if (child.alias) (this as AnyMap)[child.alias] = child;
        }
        if (made.length) {
          const children = (this.children ??= []);
          const index = position ?? children.length;
          children.splice(index, 0, ...made);
          if (!silent) this.tellChildren("addChild", made, index);
        }
        return isList ? made : made[0];
      }

      /** Takes one child, or all, out of the list without destroying them. Answers the position, -1 for no such child. */
      removeChildren(child?: any, silent?: boolean): number {
        const removed = child ? [child] : [...(this.children ?? [])];
        if (!removed.length) return -1;
        this.unlink(removed);
        let index = 0;
        if (child) {
          index = this.children?.indexOf(child) ?? -1;
          if (index >= 0) this.children!.splice(index, 1);
        } else this.children!.length = 0;
        if (!silent) this.tellChildren("removeChild", removed, index);
        return index;
      }

      removeAndDestroyChild(child?: any, silent?: boolean, owner?: boolean): void {
        if (!child) return;
        if (child.parent !== this) {
          throw new Error("Unable to remove an object that is not in the children collection.");
        }
        this.removeChildren(child, silent);
        child.destroy(owner);
      }

      /** With `keepDom` the list stays as it is, since the owner goes away as a whole. */
      destroyChildren(keepDom?: boolean): void {
        const children = this.children;
        if (!children) return;
        const ended = [...children];
        for (let n = ended.length - 1; n >= 0; n--) {
          ended[n].destroy?.(keepDom);
          if (!keepDom) this.unlink([ended[n]]);
        }
        if (!keepDom) children.length = 0;
      }

      invalidateChildren(): void {
        for (const child of this.children ?? []) child.invalidate?.();
      }

      invalidate(): void {
        this.invalidateChildren();
      }

      /** Ends the link from the children to this object, last child first. */
      unlink(children: any[]): void {
        for (let n = children.length - 1; n >= 0; n--) {
          const child = children[n];
          if (child.parent === this) child.parent = undefined;
          if (child.alias && (this as AnyMap)[child.alias] === child) delete (this as AnyMap)[child.alias];
        }
      }

      tellChildren(name: "addChild" | "removeChild", value: any[], index: number): void {
        if ((this as AnyMap)[`on${name}`] || publisher.hasSubs(this.id, name)) this.raiseEvent({ name, value, index });
      }
    },
);
