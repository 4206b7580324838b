/** What the document model asks of its data service, which turns it into requests to the server. */
import { desc } from "../../core/locale/descriptors";
import type { RequestCallbacks, RequestConfig } from "../../host/request";
import type { GridFetch, SelectionEvent } from "../document";

/** One change of the document, named by `act`. */
export interface ManipulationAction {
  act: string;
  [member: string]: any;
}

/** Options of a request that changes the document. */
export interface UpdateExtras {
  style?: { name?: string; params?: Record<string, any> };
  config?: RequestConfig;
  params?: Record<string, any>;
  [member: string]: any;
}

/** Gathers the changes that go out with one request. */
export interface UpdateBatch {
  actions: ManipulationAction[];
  callback: RequestCallbacks;
  extras: UpdateExtras;
  add(actions?: ManipulationAction | ManipulationAction[], callback?: RequestCallbacks, extras?: UpdateExtras): void;
  addExtras(extras: UpdateExtras): void;
  submit(): void;
}

export interface DocumentService {
  newUpdateWithoutCmd(config?: object): UpdateBatch;
  /** Tells the server to leave the data out when the extras ask for no tree. */
  addSuppressData(extras: UpdateExtras): void;
  submitUpdates(
    actions: ManipulationAction | ManipulationAction[],
    callback?: RequestCallbacks,
    extras?: UpdateExtras,
  ): void;

  getSelectorElementsAction(event: SelectionEvent): ManipulationAction;
  getSelectorFromGMAction(event: SelectionEvent): ManipulationAction;
  getSelectorExpressionAction(event: SelectionEvent): ManipulationAction;
  getUnsetSelectorAction(event: SelectionEvent): ManipulationAction;
  getMultiUnitSelectorAction(event: SelectionEvent): ManipulationAction;
  getSelectorIncludeAction(event: SelectionEvent): ManipulationAction;
  getGraphSelectionAction(
    nodeKey: string | undefined,
    selectorKeys: string | undefined,
    sliceId: unknown,
    x: number | undefined,
    y: number | undefined,
    noPartialUpdate: boolean,
  ): ManipulationAction;
  getUpdateTransactionAction(event?: SelectionEvent): ManipulationAction;
  /** `nodeKeys` joined by ","; nothing is retrieved when it is absent. */
  requestPanelChangeDeferred(
    update: UpdateBatch,
    panelKey: string,
    nodeKeys: string | undefined,
    needsBothTrees: boolean,
    showsProgress: boolean,
    callback: RequestCallbacks,
  ): void;

  setMultiDocSelectorElements(selectorObjects: any[], multiSelect: any, callback: RequestCallbacks): void;
  downloadGridData(fetch: GridFetch, callback: RequestCallbacks): void;
  sendTransactionActions(
    request: { keyContext: string; actions: number; txrcd?: object },
    callback?: RequestCallbacks,
  ): void;
  saveRW(request: object, callback?: RequestCallbacks): void;
  [member: string]: any;
}

/** Shows the progress indicator while a request is under way. A new record each time: callers write into it. */
export const loadingConfig = (): RequestConfig => ({
  showProgress: true,
  hideProgress: true,
  progressStateText: [desc(8445, "Loading")],
});

export const progressConfig = (): RequestConfig => ({ ...loadingConfig(), delay: true });

/** The application's wait message while a request is under way. */
export const waitConfig = (): RequestConfig => ({ showWait: true, hideWait: true, delay: true });
