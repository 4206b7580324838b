import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks } from "../../host/request";

/** One level of a page-by choice: the unit, its type, and the id of the chosen element. */
export interface PageByUnit {
  id: string;
  tp: number;
  v: string;
}

const SEPARATOR = "\u001F";

/** What grid and graph reports share: they show one page of their page-by units at a time. */
export const _ReportDataService = defineMixin(
  "zorvquib._ReportDataService",
  <S extends Class<Obj & { msgId?: string }>>(Super: S) =>
    class extends Super {
      getPageByTree(callbacks?: RequestCallbacks): void {
        page.zorvApp.serverRequest({ taskId: "getPageByTree", msgID: this.msgId }, callbacks, {
          projectId: projectOf(this),
        });
      }

      pageByUnitsToKeys(units: PageByUnit[]): string {
        const isBinary = page.zorvApp.useBinaryFormat;
        return units.flatMap(({ id, tp, v }) => (isBinary ? [v] : [id, tp, v])).join(SEPARATOR);
      }
    },
);
