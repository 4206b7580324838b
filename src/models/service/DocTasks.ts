import { isOffline } from "../../core/bridges";
import { desc } from "../../core/locale/descriptors";
import { now } from "../../core/root";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import { toQuery } from "../../host/query";
import type { RequestCallbacks, RequestConfig, ServerError } from "../../host/request";
import type { WebCallbacks } from "../../host/web/answers";
import { xhr } from "../../host/web/QueuedXHR";
import { dom } from "../../widgets/dom";
import { loadingConfig, progressConfig, type UpdateExtras, waitConfig } from "../doc/service";
import type { SelectionEvent } from "../document";
import { DocMetrics } from "./DocMetrics";

type Callbacks = RequestCallbacks | null;
type Params = Record<string, any>;

/** Asks for the server's results of visualizations: the nodes, and for each its slice. */
export interface ResultsRequest {
  nodes?: string[];
  slices?: unknown[];
  /** Added: the style that was asked for. */
  style?: UpdateExtras["style"];
  [member: string]: unknown;
}

/** The picture of a graph: its node key, slice, and size in pixels. */
export interface GraphPicture {
  k: string;
  sid?: number | string;
  w: number | string;
  h: number | string;
  /** The picture itself is wanted and not an address. */
  encodeImage?: boolean;
}

const PNG = 4;

const toInteger = (value: unknown): number | undefined => {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? undefined : number;
};

/** The part of the document's data service that sends the tasks with one purpose each. */
export class DocTasks extends DocMetrics {
  // The document

  refresh({ useRefreshProgress, ...params }: Params, callbacks?: Callbacks): void {
    const text = useRefreshProgress ? desc(10078, "Refreshing data. Please wait.") : desc(8445, "Loading");
    const config = { ...loadingConfig(), progressStateText: [text], useRefreshProgress };
    this.sendInTurn(undefined, callbacks, (set) => {
      const task = { taskId: "docRefresh", rwb: this.rwb, rePrompt: false, fresh: false, regenerate: false, ...params };
      this.send("refresh", task, set, config);
    });
  }

  saveRW(params: Params, callbacks?: Callbacks): void {
    this.send("saveRW", { taskId: "saveRW", msgID: this.msgId, ...params }, callbacks);
  }

  /** Runs the document, perhaps in another style. */
  rwExecute(params: Params, callbacks?: Callbacks): void {
    const { rwb, msgId: messageID } = this;
    this.send("rwExecute", { taskId: "RWExecute", rwb, messageID, ...params }, callbacks);
  }

  getAdvSortData(params: Params, callbacks?: Callbacks): void {
    this.rwExecute({ styleName: "RWGridStyle", ...params }, callbacks);
  }

  fetchDocPage(pos: unknown, callbacks?: Callbacks): void {
    this.send("fetchDocPage", { taskId: "fetchDocPage", rwb: this.rwb, pos }, callbacks);
  }

  getPageByTree(callbacks?: Callbacks): void {
    page.zorvApp.serverRequest({ taskId: "getPageByTree", msgID: this.msgId }, callbacks, {
      projectId: projectOf(this),
    });
  }

  setPreference(prefs: unknown, callbacks?: Callbacks): void {
    this.send("setPreference", { taskId: "setPreference", prefs }, callbacks);
  }

  // Selectors

  browseElements(params: Params, callbacks?: Callbacks): void {
    const block = { styleName: "QuibAttributeStyle", blockBegin: 1, blockCount: 30 };
    this.send("browseElements", { taskId: "browseElements", ...block, ...params }, callbacks);
  }

  setMultiDocSelectorElements(selectorObjects: SelectionEvent[], multiSelect: unknown, callbacks?: Callbacks): void {
    const taskId = "setMultiDocSelectorElements";
    // The rows of the document change as with choices that are made one by one.
    const choices = selectorObjects.map((selector) => this.getSelectorElementsAction(selector));
    this.sendInTurn(choices, callbacks, (set) => {
      this.send(taskId, { taskId, rwb: this.rwb, multiSelect, selectorObjects }, set, waitConfig());
    });
  }

  setDocSelectorTexts(
    unitKeyContext: string,
    ctlTexts: unknown,
    ctlKey: string,
    include?: unknown,
    callbacks?: Callbacks,
    _zoom?: unknown,
    isForAndroid?: unknown,
    usePartDisplay?: unknown,
    treesToRender?: number,
  ): void {
    const taskId = dom.isAndroid || isForAndroid ? "androidSetDocSelectorElements" : "setDocSelectorTexts";
    const given = Object.entries({ include, usePartDisplay, treesToRender }).filter(([, value]) => value != null);
    const task = { taskId, rwb: this.rwb, unitKeyContext, ctlTexts, ctlKey, ...Object.fromEntries(given) };
    this.send("setDocSelectorTexts", task, callbacks);
  }

  resetSelections(unitKeyContext = "", withoutPartDisplay?: unknown, callbacks?: Callbacks): void {
    const [usePartDisplay, treesToRender] = withoutPartDisplay ? ["0", 3] : ["1", 2];
    const task = { taskId: "resetSelections", rwb: this.rwb, unitKeyContext, usePartDisplay, treesToRender };
    this.send("resetSelections", task, callbacks);
  }

  // Grids and visualizations

  getViewFilter({ taskId, rwb, msgID, nodeKey }: Params, callbacks?: Callbacks): void {
    const { model } = this;
    if (model.getViewFilter) model.getViewFilter({ taskId, rwb, msgID, nodeKey }, callbacks);
    else this.send("getViewFilter", { taskId, rwb, msgID, nodeKey }, callbacks);
  }

  saveThresholds(params: Params, callbacks?: Callbacks, config?: RequestConfig): void {
    this.send("saveThresholds", { taskId: "saveThresholds", ...params }, callbacks, config);
  }

  getThresholds(params: Params, callbacks?: Callbacks, config?: RequestConfig): void {
    this.send("getThresholds", { taskId: "getThresholds", ...params }, callbacks, config);
  }

  applySegment(segmentID: string, nodeKey: string, callbacks?: Callbacks): void {
    this.send("applySegment", { taskId: "applySegment", rwb: this.rwb, segmentID, nodeKey }, callbacks);
  }

  applySorts(key: string, sortType: unknown, sortList: unknown, callbacks?: Callbacks): void {
    const { rwb, msgId: messageID } = this;
    const task = { taskId: "applySorts", rwb, messageID, key, sortType, sortList };
    this.send("applySorts", task, callbacks, progressConfig());
  }

  retrieveServerJson(request: ResultsRequest, callbacks?: Callbacks, extras: UpdateExtras = {}): void {
    const { nodes: partialRetrieval, slices } = request;
    const { rwb, msgId: messageID, defaultStyle } = this;
    const style = { ...defaultStyle, params: { ...defaultStyle.params, ...extras.style?.params } };
    request.style = style;
    const task = {
      taskId: "getServerJSONResults",
      styleName: "ServerJsonRWDStyle",
      compress: 1,
      rwb,
      messageID,
      stateID: -1,
      params: JSON.stringify({ partialRetrieval, slices }),
      treesToRender: style.params.treesToRender,
      ...extras.params,
    };
    const config = { ...(extras.config ?? loadingConfig()), preserveUndo: !!extras.preserveUndo };
    this.send("retrieveServerJson", task, callbacks, config);
  }

  /** `success` gets the phone app's answer, or what a picture element takes as its source. */
  getRWGraphImage({ k, sid, w, h, encodeImage }: GraphPicture, callbacks: RequestCallbacks = {}): void {
    const app = page.zorvApp;
    const taskId = "getRWGraphImage";
    const place = { messageID: this.msgId, nodeKey: k, sliceID: toInteger(sid) };
    const task = { taskId, taskEnv: "xhr", imgType: PNG, ...place, width: toInteger(w), height: toInteger(h) };
    const config = { preserveUndo: true };
    if (app.onMobileDevice?.() && app.useBinaryFormat) {
      // A graph is drawn anew for each answer, also without a network: nobody has asked for that.
      const failure = (error: ServerError) => {
        if (isOffline()) error.handledError = true;
        callbacks.failure?.(error);
      };
      this.later(() => this.send(taskId, task, { ...callbacks, failure, textResponse: true }, config));
    } else if (encodeImage) {
      const { taskEnv: _taskEnv, ...encoded } = { ...task, taskContentEncoding: "base64" };
      const receive: RequestCallbacks = {
        ...callbacks,
        textResponse: true,
        success: (picture) => callbacks.success?.(`data:image/png;base64,${picture}`),
        failure: (error) => (callbacks.failure ? callbacks.failure(error) : app.onerror(error)),
      };
      this.send(taskId, encoded, receive, config);
    } else {
      const project = projectOf(this);
      const query = toQuery({ ...task, __ts__: now(), sessionState: app.getSessionState(project) });
      callbacks.success?.(`${app.getConfiguration().getTaskUrlByProject(project)}?${query}`);
    }
  }

  // Authoring

  checkMissingCredentials(params: Params, callbacks?: Callbacks): void {
    this.send("checkMissingCredentials", { taskId: "checkMissingCredentials", ...params }, callbacks);
  }

  getObjectInfo(params: Params, callbacks?: Callbacks): void {
    this.send("getObjectInfo", { taskId: "getObjectInfo", ...params }, callbacks, { preserveUndo: true });
  }

  getUserDICubeInfo(cubeIds: readonly string[], callbacks?: Callbacks): void {
    this.send("getUserDICubeInfo", { taskId: "getUserDICubeInfo", cubeIds: cubeIds.join() }, callbacks);
  }

  /** Posts a picture for a field of the document over the web. */
  uploadImageToServer(picture: Params, callbacks?: Callbacks): void {
    const { fieldKey, fieldName, imageName, imageSize, nodeKey, sectionKey, imageData } = picture;
    const task = {
      taskId: "importImage",
      imageFieldName: "imageData",
      isEdit: 1,
      fieldKey,
      fieldName,
      imageName: encodeURIComponent(imageName),
      imageSize,
      nodeKey,
      sectionKey,
      msgID: this.msgId,
      imageData,
    };
    const own = { ...callbacks, needsAnswer: true } as WebCallbacks;
    // Without `async` the page would stand still meanwhile.
    xhr.upload("POST", page.zorvConfig.taskURL, own, task, null, { async: true });
  }
}
