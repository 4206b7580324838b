/** Lets the server disable or hide a unit, or require its value, as long as a condition holds. */
import { type Class, defineMixin } from "../../core/classes";
import type { Widget } from "../Widget";

/** Bits of the unit's state. */
export const [DISABLED, HIDDEN, REQUIRED] = [1, 2, 4] as const;

export const _IsThresholdConditionTarget = defineMixin(
  "zorvquib._IsThresholdConditionTarget",
  <S extends Class<Widget & { update?(node?: any): any }>>(Super: S) =>
    class extends Super {
      required = false;
      /** The unit's own states, kept while a condition overrides them. */
      preservedEnabled?: boolean;
      preservedVisible?: boolean;

      override update(node?: any): any {
        const state = Number(node?.data?.tta ?? 0);
        if (state & DISABLED) this.preservedEnabled ??= !!this.enabled;
        if (state & HIDDEN) this.preservedVisible ??= !!this.visible;
        this.set("enabled", !(state & DISABLED) && (this.preservedEnabled ?? this.enabled));
        this.set("visible", !(state & HIDDEN) && (this.preservedVisible ?? this.visible));
        this.set("required", !!(state & REQUIRED));
        return super.update?.(node);
      }
    },
);
