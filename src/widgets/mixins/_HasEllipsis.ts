/** Shortens the content of widgets again whenever they, or a widget around them, become visible. */
import { type Class, defineMixin, mixInto } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { Widget } from "../Widget";

export const _HasEllipsis = defineMixin(
  "zorvquib._HasEllipsis",
  <S extends Class<Widget & { children?: any[]; doEllipsize?(): void }>>(Super: S) =>
    class extends Super {
      /** This widget's own content needs it. */
      shouldEllipsize = false;
      /** Widgets below need it. */
      shouldEllipsizeChildren = false;

      /** A class with content of its own shortens that first, when `shouldEllipsize` is set. */
      override doEllipsize(): void {
        super.doEllipsize?.();
        if (!this.shouldEllipsizeChildren) return;
        for (const child of this.children ?? []) if (child.hasRendered) child.doEllipsize?.();
      }

      override set(name: string, value?: any, ...more: any[]): this {
        super.set(name, value, ...more);
        // What is hidden can't be measured.
        if (name === "visible" && this.visible && this.hasRendered) this.doEllipsize();
        return this;
      }

      _onshouldEllipsizeChange({ value }: ObjEvent): void {
        if (value && !this.shouldEllipsizeChildren) this.askParentToEllipsize();
      }

      _onshouldEllipsizeChildrenChange({ value }: ObjEvent): void {
        if (value && !this.shouldEllipsize) this.askParentToEllipsize();
      }

      askParentToEllipsize(): void {
        const { parent } = this;
        if (!parent) return;
        if (!("shouldEllipsizeChildren" in parent)) mixInto(parent, _HasEllipsis);
        parent.set("shouldEllipsizeChildren", true);
      }
    },
);
