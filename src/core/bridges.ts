/**
 * The two objects that the phone app puts into the page, with every method that the page calls. All calls are
 * synchronous. What is absent goes as null: the phone app would read the text "undefined". A method marked optional may
 * be missing from an app: test for it first. "Call address" is the text of a page function that the app calls with its
 * answer.
 */

/** A function of the page by name, as "zorvquib.all[\"zorv1\"].receive". */
type CallAddress = string;
/** A JSON text. */
type Json = string;

export interface MobileApp {
  // Start and rendering
  /** The style of the report to show, a key of the loader page's style table. */
  getVisualizationStyle?(): string;
  /** The current project's id; empty when there is none. */
  getCurrentProjectId?(): string;
  /** Called once, when the page is set up. */
  initInterface?(): void;
  /** What to render: grid data, definition of the unit and of its document. */
  getWidgetConfiguration(): Json;
  /** The device's text for a key such as "MARK_ROWS", else the default text. */
  getLocaleString(key: string, defaultText: string): string;

  // Device facts
  /** The month's short name in the device's language; `month` counts from 0. */
  getShortMonthName(month: number): string;
  /** The month's full name in the device's language; `month` counts from 0. */
  getFullMonthName(month: number): string;
  /** Device pixels per page pixel; an app without the method lays the page out in device pixels. */
  getDeviceDensity?(): number;
  /** Dots per inch of the screen: mostly 160, 213, 240 or 320. */
  getDeviceDPI(): number;
  /** Horizontal dots per inch of the screen. */
  getDeviceDPIX(): number;
  /** 1 is portrait, 2 landscape. */
  getOrientation(): number;
  /** The orientation that the app holds the screen to, 0 when it turns freely. */
  getLockedOrientation(): number;
  lockOrientation(orientation: number): void;
  releaseOrientation(): void;
  isTablet(): boolean;
  isOnline(): boolean;
  /** Height and width in pixels, joined by "|". */
  getScreenDimensions(): string;
  /** Whether the page runs in a browser behind a proxy and not in the phone app itself. */
  isProxy?: boolean;
  /** The API level of the device's system. */
  getSDKVersion(): number;

  // Configuration, requests and login
  /** The device configuration: servers with projects and credentials, general settings, home screen. */
  getConfiguration(): Json;
  saveConfiguration(configuration: Json, silently: boolean): void;
  /** Goes back to the configuration that the app shipped with. */
  reloadDefaultConfiguration(): void;
  /** Whether server requests carry their parameters as JSON besides the address. */
  useBinaryFormat(): boolean;
  setBinaryFormat(on: boolean): void;
  getDiagnosticMode(): boolean;
  setDiagnosticMode(on: boolean): void;
  setTaskServletName(taskURL: string): void;
  getAppVersion(): string;
  /** Facts of the device's language for a login: "name:value" pairs joined by commas. The names are the server's. */
  getLocaleInfo(): string;
  putSession(projectId: string, sessionState: string): void;
  /** Asks the user for name and password; answers {ok, uid, pwd}. */
  promptForCredentials(forWebServer: boolean, name: string): Json;
  /** The store of a project's results on the device. */
  getResSetStore(projectId: string): any;
  /** Drops the copies of a project's reports and documents. */
  getResSetStoreMgr(): { removeProjectCaches(projectId: string): void };
  /** Drops a document's answers that are kept on the device. */
  removeLiveCache(projectId: string, cacheId: string): void;
  clearWebViewCache(withFiles: boolean): void;
  /** Sends a project's waiting edits; the answer is whether all went well. */
  submitOfflineTransactions(projectId: string, source: string, answerTo: CallAddress): void;
  /** Passes on the outcome ("success", "failure" or "complete") of a request made for a page elsewhere. */
  sendCallback?(kind: string, target: CallAddress, memo: Json, outcome?: Json): void;

  // Dialogs and feedback
  /** Shows a native dialog, which answers through the object that its `quibId` names. */
  showDialog(dialog: Json): void;
  /** Replaces what the open native dialog shows. */
  updateDialog(dialog: Json): void;
  /** Told when a dialog of the page opens and closes. */
  showPopupDialog(): void;
  closePopupDialog(): void;
  /** Shows the texts until `hideProgress`. */
  showProgress(texts: string[], refresh: boolean): void;
  hideProgress(): void;
  setWaitScreenVisibility(visible: boolean): void;
  toast(text: string, milliseconds: number): void;
  forceRepaint(): void;
  /** The back action that nothing in the page took; answers whether the app took it. */
  goBack(): boolean;
  /** Answers an error text, empty when the help is shown. */
  displayHelp(): string;
  displayLearnMore(): void;

  // Camera, scanner, pictures and mail
  readBarcodes(
    requestId: string,
    title: string,
    parameters: Json | null,
    extra: Json | null,
    keypadView: unknown,
    answerTo: CallAddress,
  ): void;
  /** Shows the signature pad: {serverURL, sessionState, showGuideLine}; the answer is the picture's address. */
  captureSignature(settings: Json, answerTo: CallAddress): void;
  /** Takes or picks photos and uploads them: {serverUrl, descs}; answers each photo's path and a second value. */
  uploadPhotos(settings: Json, answerTo: CallAddress): void;
  /** The address of the device's own copy of a picture. */
  getImage(address: string): string;
  sendEmail(address: string, subject: string, body: string, attachment: string): void;
  /** Keeps a picture of a part of the page as preview: {pid, tzlId, x, y, w, h, pw, ph, ww, wh}. */
  takeScreenShot(area: Json): void;
  takeScreenShotAndSend(area: Json, mail: Json): void;
  /** Lets the user write on a picture. The script is the address ("javascript:…") to load at the end. */
  startAnnotate(area: Json, title: string, script: string): void;
  /** Answers later, through `onPreviewReady` of the view. */
  getScreenShot(viewId: string, projectId: string, objectId: string, height: number, width: number): void;
  isCached(projectId: string, objectId: string, subtype: number): boolean;
  /** When the object was stored on the device, in milliseconds since 1970; 0 or less when it is not. */
  getCachedTime(objectId: string, subtype: number, projectId: string): number;
  /** Answers an error text or nothing. An app that shows reports alone has its web view open links. */
  openLink?(address: string, target: string): string | undefined;

  // Maps and places
  /** Whether maps are drawn by the app instead of the page. */
  useNativeMap?(): boolean;
  loadMap(model: Json, elementNames: string, data: string, document: Json): void;
  /** 0 hides the map behind the page's picture of it, 1 removes it. */
  hideMapView?(code: number | string): void;
  showMapView?(code: number): void;
  genMapPreview?(): void;
  /** A scrolling ancestor of the map moved: {id, x, y}. */
  scrollerUpdated(position: Json): void;
  /** Told before the page shows an info window over the map's area. */
  obscureNonMapView(): void;
  navigateAway(): void;
  /** Told where a zoomed layout was centred: {left, top}. */
  nudgeWidget?(widgetId: string, offset: Json): void;
  /** Answers {coords: {latitude, longitude}} or {err}. */
  getGeoLocation?(answerTo: CallAddress): void;
  findAddress?(latitude: number, longitude: number, answerTo: CallAddress, lookupId: string): void;

  // Bars and menus around the page
  setTitle(text: string): void;
  setUpStatus(enabled: boolean): void;
  /**
   * The toolbar's entries, each at the same place of all lists: buttons have the type 2, entries of the menu 1. A pick comes
   * back as `handleMenuItem` (group, action) of the controller.
   */
  setSysMenu(
    controllerId: string,
    groups: string[],
    labels: string[],
    actions: string[],
    checked: string[],
    icons: number[],
    types: number[],
  ): void;
  setActionToolbarStatus(active: boolean): void;
  setNavigation(names: string[], actions: number[], fromNavigation: boolean[], selected: number): void;
  restoreNavigation(): void;
  selectNavigationItem(action: number): void;
  hasNavigationItems(): boolean;
  setLastOpened(
    renderIndexes: number[],
    ids: string[],
    names: string[],
    projectIds: string[],
    subtypes: number[],
    titles: string[],
    objectIds: string[],
    onHomeScreen: boolean[],
  ): void;
  /** Told how high the title is that the page draws itself. */
  getTitleBarHeight(height: number): void;
  enterFullScreen(): void;
  exitFullScreen(): void;

  // Certificates and housekeeping
  hasCertificate(): boolean;
  deleteCertificate(): void;
  /** {prs: {pr: [{n, v}]}} or {message}. */
  getCertificateDetails(): Json;
  /** {certs: [{dsc}]}. */
  getTrustedCertificates(): Json;
  /** {login_info: {msg, field: [{n, dn, tp, pass}]}} or {message}. */
  getCertificateAuthenticationFields(): Json;
  /** Asks for a certificate with the entered fields; the answer holds `message` when that failed. */
  getNewCertificate(fields: Json): Json;
  isDPCEnabled(): boolean;
  resetDPC(): void;
  setNetworkMonitoringEnabled(on: boolean): void;
  restartReconciler(): void;
  /** Marks the start of a timed section; the time is in milliseconds since 1970. */
  enterProfiling?(time: number, method: string, className: string): void;
  exitProfiling?(time: number, method: string, className: string): void;
}

export interface MobileTransport {
  // Notices
  /** The page has loaded: its entry points may be called. */
  webViewInitComplete(): void;
  /** The widget configuration has been read. */
  loadModelComplete(): void;
  /** Told by every widget around its rendering. */
  beforeRenderStart(): void;
  onRenderComplete(): void;
  /** While registered, a tap on blank space calls `hideChartTooltip` of the page. */
  registerForBlankSpaceTaps(): void;
  unregisterForBlankSpaceTaps(): void;

  // Server requests
  /** Answered by `response` (request id, ok, data) of the proxy that `all` holds under the id. */
  serverRequest(proxyId: string, requestId: string, payload: string, answerName: string, progressName: string): void;
  /** Answers whether the request was stopped. */
  cancelRequest(requestId: string): boolean;

  // What the user did. `anchor` is the touched box {x, y, w, h} in device pixels as JSON, or empty.
  applyDocSelection(
    controlKey: string,
    targetKeys: string,
    infoWindowTarget: string | null,
    selectorKey: string | null,
    elementIds: string,
    anchor: Json,
  ): void;
  applyMultiDocSelection(taskName: string, multiSelect: boolean, selectors: Json, anchor: Json): void;
  hanlderLinkDrilling(link: Json, elementId: string | null, answer: string | null): void;
  handleDrill(
    pathIndex: number,
    pathKey: string,
    isWithin: boolean,
    elements: Json,
    unitKey: string,
    elementIndex: number | null,
  ): void;
  /** `sortType` is 3 for a tree, else 2; `order` 0, 1 or 2; the scroll position comes back with the sorted data. */
  applySorts(
    unitKey: string,
    sortType: number,
    objectId: string,
    formId: string,
    ascending: boolean,
    column: number,
    order: number,
    scrollX: number,
    scrollY: number,
  ): void;
  /** `action` 2 marks the row, 1 unmarks it. Only a grid has a slice id. */
  applyTransactionMarkRow(unitKey: string, sliceId: number | string | null, row: number, action: number): void;
  applyTransactionDataChange(unitKey: string, sliceId: number | string | null, cells: Json, autoRefresh: boolean): void;
}

/** The app bridge; absent when the page runs without the phone app. */
export const mobileApp = (): MobileApp | undefined => (globalThis as any).zorvMobileApp;
/** Whether the phone has no network. Without the phone app the page takes it that there is one. */
export const isOffline = (): boolean => mobileApp()?.isOnline() === false;
/** Opens an address, which may be that of a mail, outside the page. Answers an error text or nothing. */
export function openAddress(address: string, target: string): string | undefined {
  const host = mobileApp();
  if (host?.openLink) return host.openLink(address, target);
  window.open(address, target);
  return undefined;
}
/** The transport bridge; absent when the page runs without the phone app. */
export const mobileTransport = (): MobileTransport | undefined => (globalThis as any).zorvMobileTransport;
