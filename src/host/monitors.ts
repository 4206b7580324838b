/** Mixins by which a widget hears what happens to the application object. */
import { type Class, defineMixin, type Props } from "../core/classes";
import type { Obj, ObjEvent } from "../core/Obj";
import { page } from "./page";

/** The method of that name hears the event. */
const monitor = ({ id }: Obj, event: string, method: string) => page.zorvApp?.attachEventListener?.(event, id, method);

export const _MonitorsLayoutMode = defineMixin(
  "zorvquib.qx._MonitorsLayoutMode",
  <S extends Class<Obj & { onLayoutModeChange?(event: ObjEvent): void }>>(Super: S) =>
    class extends Super {
      override init(props?: Props): void {
        super.init(props);
        monitor(this, "layoutModeChange", "onLayoutModeChange");
      }

      override onLayoutModeChange(event: ObjEvent): void {
        super.onLayoutModeChange?.(event);
      }
    },
);

export const _MonitorsAppState = defineMixin(
  "zorvquib.qx._MonitorsAppState",
  <S extends Class<Obj & { onAppStateChange?(event: ObjEvent): void }>>(Super: S) =>
    class extends Super {
      override init(props?: Props): void {
        super.init(props);
        monitor(this, "appStateChange", "onAppStateChange");
      }

      override onAppStateChange(event: ObjEvent): void {
        super.onAppStateChange?.(event);
      }
    },
);
