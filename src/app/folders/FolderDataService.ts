import { scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { mark } from "../../host/profiling";
import { projectOf } from "../../host/project";
import type { RequestCallbacks } from "../../host/request";
import type { ViewController } from "../controllers/ViewController";

/** Folders, reports and documents. */
const LISTED = "8,3,55";
const NAME = "FolderDataService";

/** Fetches what a folder lists. */
@scriptClass("zorvquib.FolderDataService")
export class FolderDataService extends Obj {
  /** The folder that is meant when a request names none. */
  did?: string;
  /** Whose folders they are. */
  controller?: ViewController;

  /** `success` gets {n, items}. */
  getData(params: AnyMap, callbacks: RequestCallbacks, refresh?: boolean): void {
    const { rtf, systemFolder, did = this.did } = params;
    const folder = rtf ? { did: rtf.did, folderID: rtf.did } : systemFolder ? {} : { folderID: did };
    const task = {
      taskId: "folderBrowse",
      styleName: "QuibFolderStyle",
      includeObjectDesc: true,
      objectType: LISTED,
      useEncoding: true,
      dereferenceShortcuts: false,
      ...params,
      ...folder,
      ...(refresh && { refresh: true }),
    };
    mark(true, NAME, "getData");
    try {
      page.zorvApp.serverRequest(
        task,
        { ...callbacks, needsAnswer: true },
        { showWait: true, hideWait: true, src: `${NAME}::getData`, projectId: projectOf(this) },
      );
    } finally {
      mark(false, NAME, "getData");
    }
  }
}
