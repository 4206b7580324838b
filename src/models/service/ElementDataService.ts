import { publish } from "../../core/root";
import { page } from "../../host/page";
import type { RequestCallbacks } from "../../host/request";
import { waitConfig } from "../doc/service";

/** Which elements to browse. */
export interface BrowseConfig {
  /** "browseElements" when absent. */
  taskId?: string;
  attributeID?: string;
  blockBegin?: number;
  blockCount?: number;
  /** No wait display, no error report. */
  silent?: boolean;
  [parameter: string]: unknown;
}

/** An element in the answer, with its id, its name and its type. */
export interface BrowsedElement {
  tzlid: string;
  n: string;
  emt?: number;
}

/** Fetches an attribute's elements. All callers share the one object, which keeps nothing. */
export const ElementDataService = publish("zorvquib.zorv.ElementDataService", {
  /** `success` gets {items, totalSize}. */
  getElements(browse: BrowseConfig, callbacks: RequestCallbacks | null | undefined, projectId: string): void {
    const { silent } = browse;
    const task = { taskId: "browseElements", ...browse };
    page.zorvApp.serverRequest(task, { ...callbacks, needsAnswer: true }, { ...waitConfig(), silent, projectId });
  },
});
