import { mix, scriptClass } from "../../core/classes";
import { emptyFn } from "../../core/root";
import { projectOf } from "../../host/project";
import type { RequestCallbacks, RequestConfig } from "../../host/request";
import { progressConfig, rendering, type UpdateExtras } from "../doc/service";
import { _ImageHelper, findImage } from "./_ImageHelper";
import { _IsGraphDataService } from "./_IsGraphDataService";
import { UNDO_KEY } from "./DocActions";
import { DocTasks } from "./DocTasks";
import { Update } from "./Update";
import { PARTIAL_UPDATE_FLAGS } from "./UpdateKeysConfig";

/**
 * Turns what the user does to a document into requests to the server. The document's model makes it and hands it out as
 * its data service.
 */
@scriptClass("zorvquib.DocDataService")
export class DocDataService extends mix(DocTasks, _IsGraphDataService, _ImageHelper) {
  static Update = Update;
  static UNDO_KEY = UNDO_KEY;
  static PARTIAL_UPDATE_FLAGS = PARTIAL_UPDATE_FLAGS;
  /** Which trees of the changed nodes the server renders; they add up. */
  static EnumTreesToRender = { NONE: 0, DEFN: 1, DATA: 2, BOTH: 3 } as const;

  // Options of requests: a new record each time, as callers write into it.
  static get PROGRESS_CONFIG(): RequestConfig {
    return progressConfig();
  }
  static get REQUEST_DEFN_DATA(): UpdateExtras {
    return rendering(DocDataService.EnumTreesToRender.BOTH);
  }
  static get REQUEST_ONLY_DEFINITION(): UpdateExtras {
    return rendering(DocDataService.EnumTreesToRender.DEFN);
  }
  static get REQUEST_ONLY_DATASETS(): UpdateExtras {
    return rendering(DocDataService.EnumTreesToRender.NONE);
  }
  static get SUPPRESS_DATA(): UpdateExtras {
    return { params: { suppressData: true } };
  }
  static get EMPTY_CALLBACK(): RequestCallbacks {
    return { success: emptyFn };
  }

  /** The document's pictures have addresses of the server's own making. */
  override getImage(address?: string | null): string {
    return findImage(address, projectOf(this));
  }
}
