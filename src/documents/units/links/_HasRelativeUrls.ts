/** Makes the addresses of a unit full ones, on the server of its project. */
import { type Class, defineMixin } from "../../../core/classes";
import type { AnyMap } from "../../../core/root";
import { page } from "../../../host/page";
import { projectOf } from "../../../host/project";
import type { Widget } from "../../../widgets/Widget";

const isRelative = (address: unknown): boolean => !!address && !/:\/\/|^data:/.test(String(address));

export const _HasRelativeUrls = defineMixin(
  "zorvquib._HasRelativeUrls",
  <S extends Class<Widget & { update?(node?: any): any }>>(Super: S) =>
    class extends Super {
      /** The members that hold addresses. */
      relativeUrls: readonly string[] = [];

      override update(node?: any): any {
        const result = super.update?.(node);
        const self = this as AnyMap;
        const { zorvApp } = page;
        for (const name of this.relativeUrls) {
          if (!isRelative(self[name])) continue;
          const host = zorvApp?.getConfiguration?.()?.getHostUrlByProject(projectOf(this));
          self[name] = `${host ?? ""}${self[name]}`;
        }
        return result;
      }
    },
);
