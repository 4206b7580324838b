/** A widget whose renderings the phone app hears of: when one begins, and when it is over, whether it has failed or not. */
import { mobileTransport } from "../core/bridges";
import { type Class, defineMixin } from "../core/classes";
import type { Widget } from "../widgets/Widget";

export const _TellsOfRenderings = defineMixin(
  "zorvquib._TellsOfRenderings",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      override render(): boolean {
        mobileTransport()?.beforeRenderStart();
        try {
          return super.render();
        } finally {
          mobileTransport()?.onRenderComplete();
        }
      }
    },
);
