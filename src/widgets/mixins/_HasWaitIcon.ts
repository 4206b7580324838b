/** Lays a veil with a wait icon over a widget while its definition waits for the server for long. */
import { type Class, defineMixin } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import type { Obj, ObjEvent } from "../../core/Obj";
import type { Subscription } from "../../core/publisher";
import type { Widget } from "../Widget";

/** Milliseconds that a request may take before the veil shows: most are faster, and would only flicker. */
const PATIENCE = 1200;
/** The name of the pending work that shows the veil. */
const SHOW = "showWaitIcon";

export const _HasWaitIcon = defineMixin(
  "zorvquib._HasWaitIcon",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** The unit's definition, which tells by "readyState" whether it waits for the server. */
      defn?: Obj & { readyState?: number };
      /** The veil, from the first wait of a rendering on. */
      waitIcon?: HTMLElement;
      _rsl?: Subscription;

      override postBuildRendering(): boolean | void {
        this._rsl ??= this.defn?.attachEventListener("readyStateChange", this.id, "ondefnReadyState");
        return super.postBuildRendering();
      }

      ondefnReadyState({ value }: ObjEvent): void {
        if (!this.hasRendered) return;
        if (value === EnumReadystate.WAITING) {
          if (!this.waitIcon) this.addSlots({ waitIcon: addVeil(this.domNode!) });
          if (!this.isLater(SHOW)) this.later(SHOW, { after: PATIENCE, name: SHOW });
        } else if (value === EnumReadystate.IDLE) {
          this.stopLater(SHOW);
          if (this.waitIcon) this.waitIcon.style.display = "none";
        }
      }

      showWaitIcon(): void {
        if (this.waitIcon) this.waitIcon.style.display = "block";
      }
    },
);

function addVeil(root: HTMLElement): HTMLElement {
  const veil = document.createElement("div");
  veil.className = "quib-overlay-wait";
  veil.innerHTML = `<div class="overlay"></div><div class="icon"></div>`;
  return root.appendChild(veil);
}
