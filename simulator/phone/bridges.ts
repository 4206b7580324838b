/** The two objects that the phone app puts into the page, as the stand-in phone fills them. */
import type { MobileApp, MobileTransport } from "../../src/core/bridges";
import type { Phone } from "./Phone";

/**
 * Fills the members that the page may call without any effect here. A caller gets undefined back,
 * so it suits only members whose result the page doesn't need.
 */
const nothing = () => {};
const PORTRAIT = 1;
const LANDSCAPE = 2;

/**
 * Most members read `settings` and `phone` anew at every call, so a changed setting shows at the
 * page's next question. `isProxy` is a plain value, fixed when the object is made. The three
 * variables below belong to one such object: making another starts again without a lock, with the
 * binary format on and diagnostics off. `Required` makes the compiler insist on every member of
 * the interface.
 */
export function makeApp(phone: Phone): Required<MobileApp> {
  const { settings, screen } = phone;
  // Months count from 0, as in `Date`: 0 gives January and 11 December, while 12 would roll over
  // to January again. Every month has a 15th, so the day itself can't push the date into the next
  // month.
  const monthName = (month: number, style: "short" | "long") =>
    new Intl.DateTimeFormat(settings.locale, { month: style }).format(new Date(2026, month, 15));
  // Holds the code that the page has passed, or 0 while nothing is locked.
  let lockedOrientation = 0;
  let binaryFormat = true;
  let diagnosticMode = false;

  return {
    getVisualizationStyle: () => phone.style,
    getCurrentProjectId: () => phone.projectId,
    initInterface: nothing,
    getWidgetConfiguration: () => phone.getConfiguration(),
    getLocaleString: (_key, defaultText) => defaultText,

    getShortMonthName: (month) => monthName(month, "short"),
    getFullMonthName: (month) => monthName(month, "long"),
    // The page is always laid out in its own pixels, whatever the density: see `Phone.size`.
    getDeviceDensity: () => 1,
    getDeviceDPI: () => Number(settings.dpi),
    getDeviceDPIX: () => Number(settings.dpi),
    getOrientation: () => (settings.orientation === "landscape" ? LANDSCAPE : PORTRAIT),
    getLockedOrientation: () => lockedOrientation,
    // The lock is noted before the phone changes, so that whatever the change sets off already
    // finds it. Any code but LANDSCAPE turns the phone to portrait.
    lockOrientation(orientation) {
      lockedOrientation = orientation;
      phone.change({ orientation: orientation === LANDSCAPE ? "landscape" : "portrait" });
    },
    // Lifts the lock only; the phone stays as it was turned.
    releaseOrientation() {
      lockedOrientation = 0;
    },
    isTablet: () => settings.device === "tablet",
    isOnline: () => settings.network === "online",
    // Height comes first: a phone 800 high and 400 wide gives "800|400".
    getScreenDimensions: () => `${phone.size.height}|${phone.size.width}`,
    isProxy: settings.host === "proxy",
    getSDKVersion: () => 19,

    getConfiguration: () => phone.deviceConfiguration,
    saveConfiguration(configuration) {
      phone.deviceConfiguration = configuration;
    },
    reloadDefaultConfiguration: () => phone.resetDeviceConfiguration(),
    useBinaryFormat: () => binaryFormat,
    setBinaryFormat(on) {
      binaryFormat = on;
    },
    getDiagnosticMode: () => diagnosticMode,
    setDiagnosticMode(on) {
      diagnosticMode = on;
    },
    setTaskServletName: nothing,
    getAppVersion: () => "1.0.0",
    getLocaleInfo: () => `locale:${settings.locale}`,
    putSession: nothing,
    promptForCredentials(_forWebServer, name) {
      // The page waits for the answer, so that nobody could type it meanwhile.
      const { user, password } = settings;
      screen.toast(user ? `Login for ${name}: entered as "${user}"` : `Login for ${name}: cancelled`, 3000);
      return JSON.stringify(user ? { ok: true, uid: user, pwd: password } : { ok: false });
    },
    getResSetStore: () => ({}),
    getResSetStoreMgr: () => ({ removeProjectCaches: nothing }),
    removeLiveCache: nothing,
    clearWebViewCache: nothing,
    // The network setting is read when the answer goes out, not when the page asks.
    submitOfflineTransactions: (_projectId, _source, answerTo) =>
      phone.later(() => phone.call(answerTo, settings.network === "online")),
    sendCallback: nothing,

    // The dialog arrives as JSON text. `phone.answerDialog` is handed over as a bare function, so
    // it must work without being called on `phone`.
    showDialog: (dialog) => screen.showDialog(JSON.parse(dialog), phone.answerDialog),
    // The screen builds the dialog anew in place of the open one. The text must therefore describe
    // the whole dialog, and what the user has entered so far is lost.
    updateDialog: (dialog) => screen.showDialog(JSON.parse(dialog), phone.answerDialog),
    showPopupDialog: nothing,
    closePopupDialog: nothing,
    // Only the first text is shown; without one the sign reads "Please wait".
    showProgress: (texts) => screen.showProgress(String(texts[0] ?? "")),
    hideProgress: () => screen.hideProgress(),
    setWaitScreenVisibility: (visible) => (visible ? screen.showProgress("") : screen.hideProgress()),
    toast: (text, milliseconds) => screen.toast(text, milliseconds),
    forceRepaint: nothing,
    goBack() {
      screen.toast("The phone app goes back to the list of reports.", 2000);
      return true;
    },
    displayHelp: () => "",
    displayLearnMore: nothing,

    // Type 3 gives a text field, here filled with a sample code that the user may overwrite.
    // Confirming it unchanged calls the page with the request's id, -1 and "4006381333931";
    // cancelling calls it with the id, 0 and an empty text.
    readBarcodes(requestId, title, _parameters, _extra, _keypadView, answerTo) {
      const scan = { title: title || "Scan a barcode", textValue: "4006381333931", positiveButtonText: "Scan" };
      screen.showDialog({ type: 3, negativeButtonText: "Cancel", ...scan }, (_dialog, button, code) => {
        const scanned = button === "onPositiveButtonClick";
        phone.call(answerTo, requestId, scanned ? -1 : 0, scanned ? code : "");
      });
    },
    captureSignature: (_settings, answerTo) => askForPicture("Sign here", "Done", "signature.svg", answerTo),
    // The page gets "A photo" as a second argument, after the picture's address.
    uploadPhotos: (_settings, answerTo) => askForPicture("Take a photo", "Take", "photo.svg", answerTo, "A photo"),
    getImage: (address) => address,
    sendEmail: nothing,
    takeScreenShot: nothing,
    takeScreenShotAndSend: nothing,
    startAnnotate: (_area, _title, answerTo) => phone.later(() => phone.call(answerTo)),
    getScreenShot: nothing,
    isCached: () => false,
    getCachedTime: () => 0,
    openLink(address) {
      screen.toast(`Opens ${address}`, 3000);
      return undefined;
    },

    useNativeMap: () => false,
    loadMap: nothing,
    hideMapView: nothing,
    showMapView: nothing,
    genMapPreview: nothing,
    scrollerUpdated: nothing,
    obscureNonMapView: nothing,
    navigateAway: nothing,
    nudgeWidget: nothing,
    getGeoLocation: (answerTo) =>
      phone.later(() => phone.call(answerTo, { coords: { latitude: 52.5186, longitude: 13.4083 } })),
    // Finds nothing, whatever the place, but hands the lookup's id back so that the page can match
    // the answer to its question.
    findAddress: (_latitude, _longitude, answerTo, lookupId) =>
      phone.later(() => phone.call(answerTo, { status: "ZERO_RESULTS", results: [] }, null, lookupId)),

    setTitle: (text) => screen.setTitle(text),
    setUpStatus: nothing,
    setSysMenu: nothing,
    setActionToolbarStatus: nothing,
    setNavigation: nothing,
    restoreNavigation: nothing,
    selectNavigationItem: nothing,
    hasNavigationItems: () => false,
    setLastOpened: nothing,
    getTitleBarHeight: nothing,
    enterFullScreen: nothing,
    exitFullScreen: nothing,

    hasCertificate: () => false,
    deleteCertificate: nothing,
    getCertificateDetails: () => '{"message":"There is no certificate."}',
    getTrustedCertificates: () => '{"certs":[]}',
    getCertificateAuthenticationFields: () => '{"message":"There is no certificate server."}',
    getNewCertificate: () => '{"message":"There is no certificate server."}',
    isDPCEnabled: () => false,
    resetDPC: nothing,
    setNetworkMonitoringEnabled: nothing,
    restartReconciler: () => phone.later(() => phone.call("zorvApp.onReconcileEnd")),
    enterProfiling: nothing,
    exitProfiling: nothing,
  };

  // The screen has no content of its own for type 4, so the dialog consists of its title, an empty
  // paragraph and the two buttons. "signature.svg" reaches the page as an address under /pictures/
  // at the page's own origin.
  function askForPicture(title: string, button: string, file: string, answerTo: string, ...more: string[]): void {
    const dialog = { type: 4, title, negativeButtonText: "Cancel", positiveButtonText: button };
    screen.showDialog(dialog, (_dialog, pressed) => {
      // Cancelling closes the dialog without a call to the page, unlike in `readBarcodes`, which
      // reports it.
      if (pressed === "onPositiveButtonClick") phone.call(answerTo, `${location.origin}/pictures/${file}`, ...more);
    });
  }
}

export function makeTransport(phone: Phone): MobileTransport {
  return {
    // The first rendering waits for this call from the page.
    webViewInitComplete: () => phone.later(() => phone.render()),
    loadModelComplete: nothing,
    beforeRenderStart: nothing,
    onRenderComplete: nothing,
    registerForBlankSpaceTaps() {
      phone.hearsBlankSpaceTaps = true;
    },
    unregisterForBlankSpaceTaps() {
      phone.hearsBlankSpaceTaps = false;
    },
    // For the proxy "p1" and the answer name "done", the call goes to
    // `zorvquib.all["p1"]?.done?.`, ready for its arguments. The optional steps let an answer come
    // to nothing if its receiver has gone meanwhile. Depending on the server setting, the answer
    // may come twice or not at all.
    serverRequest: (proxyId, requestId, payload, answerName) =>
      phone.server.request(payload, requestId, (ok, data) =>
        phone.call(`zorvquib.all[${JSON.stringify(proxyId)}]?.${answerName}?.`, requestId, ok, data),
      ),
    // Tells whether the request was still waiting. That holds also for one that the silent server
    // would never answer, since its id is kept without a timer.
    cancelRequest: (requestId) => phone.server.cancel(requestId),
    applyDocSelection: nothing,
    applyMultiDocSelection: nothing,
    hanlderLinkDrilling: nothing,
    handleDrill: nothing,
    applySorts: nothing,
    applyTransactionMarkRow: nothing,
    applyTransactionDataChange: nothing,
  };
}
