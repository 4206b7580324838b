/** A list whose items are selected by taps. */
import { type Class, defineMixin } from "../../core/classes";
import type { Point } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/touchRecord";
import { _IsList } from "./_IsList";
import type { ListBase } from "./ListBase";

export const _IsTouchList = defineMixin(
  "zorvquib.android._IsList",
  <S extends Class<ListBase & { scrollerConfig?: { origin?: Point } }>>(Super: S) =>
    class extends _IsList(Super) {
      /** The element that was tapped last. */
      _listTarget?: any;

      /** The index of the item under the finger, -1 without. */
      getItemIdxTouch({ target }: Touch): number {
        const index = Number.parseInt(this.getItemNodeFromTarget(target)?.getAttribute("idx") ?? "", 10);
        return Number.isNaN(index) ? -1 : index;
      }

      /** Forgets selection and scroll position and tells nobody. */
      resetListState(): void {
        this.clearSelect(true);
        delete this.scrollerConfig?.origin;
      }

      /** Goes back to a selection and a scroll position before the list is rendered. */
      restoreListState(index: number, origin?: Point): void {
        this.selectedIndices = index > -1 ? { [index]: true } : {};
        this.selectedIndex = index;
        this.selectedItem = this.items[index] ?? null;
        if (this.scrollerConfig) this.scrollerConfig.origin = origin;
      }

      /** A click comes with the tap that has selected already. */
      override _onclick(): void {}

      touchTap(touch: Touch): any {
        if (!this.enabled) return;
        this._listTarget = touch.target;
        this.selectTarget(touch.target);
      }

      touchSelectEnd(touch: Touch): any {
        if (!touch.isTakenAway) this.touchTap(touch);
      }
    },
);
