/** Turns what the object browser asks for into server tasks. */
import { scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { type AnyMap, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks, TaskParams } from "../../host/request";
import type { ObjectItem } from "./objects";

/** What is asked of a folder. Without an id or a type it is the first one of the folder-links context. */
export interface FolderRequest {
  folderId?: string;
  folderType?: number | string;
  /** Position of the first object, from 1. */
  blockBegin?: number;
  searchPattern?: string;
  /** The folders inside are searched, too. */
  recursive?: number;
}

/** What the provider reads of the browser. */
export interface BrowserSettings {
  blockCount: number;
  includeObjectDesc: boolean;
  folderLinksContextId?: number | string;
  /** Session state. */
  sId?: string;
  browsableTypes?: string;
  enableQuickSearch?: unknown;
}

/** What a list tells about the folder or the search whose objects it shows. */
export interface BrowseConfig {
  /** The block that came last. */
  blockBegin: number;
  blockCount: number;
  totalSize: number;
  folderLinksContextId?: number | string;
  rootFolderID?: string;
  rootFolderType?: number | string;
  browsableTypes?: string;
  browsableViewMedias?: string;
  includeObjectDesc?: boolean;
  searchPattern?: string;
  recursive?: number;
  dataProvider?: ObjectBrowserDataProvider | null;
}

/** The members that have a value. */
function given(members: AnyMap): AnyMap {
  return Object.fromEntries(Object.entries(members).filter(([, value]) => value != null && value !== ""));
}

const folderTask = { taskId: "searchMetadata", styleName: "QuibFolderStyle" };
const rootOf = (id: unknown, type: unknown): AnyMap => given(id ? { rootFolderID: id } : { rootFolderType: type });

/** Asks for the block behind the one that came last. */
export function nextBlockParams(config: BrowseConfig): TaskParams {
  const { blockBegin, blockCount, searchPattern, recursive } = config;
  return {
    ...folderTask,
    blockBegin: blockBegin + blockCount,
    blockCount,
    includeAncestorInfo: true,
    ...given({ folderLinksContextId: config.folderLinksContextId, includeObjectDesc: config.includeObjectDesc }),
    ...rootOf(config.rootFolderID, config.rootFolderType),
    ...given({ objectType: config.browsableTypes }),
    ...(searchPattern ? given({ searchPattern, recursive }) : {}),
  };
}

@scriptClass("zorvquib.ObjectBrowserDataProvider")
export class ObjectBrowserDataProvider extends Obj {
  /** For pages whose application sends no requests. */
  path = "";
  XServer?: unknown;
  baseParams?: AnyMap;

  /** Whoever asks tells the user about failures. */
  serverRequest(params: TaskParams, callbacks: RequestCallbacks): void {
    const app = page.zorvApp;
    if (app?.serverRequest) {
      app.serverRequest(params, callbacks, { silent: true, projectId: projectOf(this) });
      return;
    }
    const path = this.path || zorvquib.global.zorvConfig?.taskURL || "taskProc";
    zorvquib.xhr.request("POST", path, callbacks, { ...this.baseParams, ...params }, false, this.XServer);
  }

  fetchFolderContents(browser: BrowserSettings, request: FolderRequest, callbacks: RequestCallbacks): void {
    const { folderLinksContextId, sId, browsableTypes, enableQuickSearch } = browser;
    const { blockBegin, searchPattern, recursive } = request;
    const params = {
      ...folderTask,
      blockCount: browser.blockCount,
      includeAncestorInfo: "true",
      includeObjectDesc: browser.includeObjectDesc,
      encodeObjectInfo: false,
      ...given({ folderLinksContextId, sessionState: sId }),
      ...rootOf(request.folderId, request.folderType),
      ...given({ objectType: browsableTypes, blockBegin }),
      ...(searchPattern ? given({ quickSearch: enableQuickSearch, searchPattern, recursive }) : {}),
    };
    this.serverRequest(params, callbacks);
  }

  newFolder(folderID: string, name: string, description: string, callbacks: RequestCallbacks): void {
    this.serverRequest({ taskId: "createFolder", taskContentType: "json", folderID, name, description }, callbacks);
  }

  /** Completes what is known of the objects. Without `isWanted` there is nothing to ask for. */
  loadObjects(items: ObjectItem[] | null, callbacks: RequestCallbacks, _config?: unknown, isWanted?: boolean): void {
    if (!items?.length || !isWanted) {
      callbacks.success?.(undefined);
      return;
    }
    const joined = (name: "did" | "t") => items.map((item) => item[name]).join();
    this.serverRequest(
      { taskId: "getObjectInfo", objectIDs: joined("did"), objectTypes: joined("t"), includeDetails: true },
      callbacks,
    );
  }

  loadRecentSaveAsFolders(callbacks: RequestCallbacks): void {
    this.serverRequest({ taskId: "getRecentSaveAsFolders" }, callbacks);
  }
}
