import { type Class, defineMixin } from "../../core/classes";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks } from "../../host/request";
import { progressConfig } from "../doc/service";

/** Tells the server where the picture of a graph was tapped. */
export const _IsGraphDataService = defineMixin(
  "zorvquib._IsGraphDataService",
  <S extends Class<{ msgId?: string }>>(Super: S) =>
    class extends Super {
      /**
       * Outside the phone app nothing happens, and no callback runs. People wait for what a tap is going to choose; a finger
       * that reads values asks with every move.
       */
      handleUserSingleTap(
        sliceID: unknown,
        nodekey: string,
        x: number,
        y: number,
        selectable: unknown,
        callbacks?: RequestCallbacks | null,
      ): void {
        const app = page.zorvApp;
        if (!app.onMobileDevice?.()) return;
        const task = { taskId: "handleUserSingleTap", messageID: this.msgId, sliceID, nodekey, x, y, selectable };
        const config = selectable ? progressConfig() : { silent: true };
        app.serverRequest(task, callbacks, { ...config, projectId: projectOf(this) });
      }
    },
);
