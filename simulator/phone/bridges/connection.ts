/** The device configuration, requests to the server and logins. */
import type { MobileApp } from "../../../src/core/bridges";
import { removeCopies } from "../../tasks/reports";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

/** The language's number, which is all that the phone app says about it. */
const LANGUAGES: Record<string, number> = { "en-US": 1033, "de-DE": 1031, "fr-FR": 1036, "ja-JP": 1041 };

/**
 * Configuration and sessions live on the phone, where its other parts can reach them, while the
 * two switches below live as long as this object.
 */
export function connection(phone: Phone) {
  const { settings, screen } = phone;
  // Read once: a later change of settings.requests doesn't reach it, only setBinaryFormat does.
  let binaryFormat = settings.requests === "json";
  let diagnosticMode = false;

  return {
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
    // With the locale "de-DE" the answer is "lcid:1031".
    getLocaleInfo: () => `lcid:${LANGUAGES[settings.locale]}`,
    putSession: (projectId, sessionState) => void phone.sessions.set(projectId, sessionState),
    promptForCredentials(_forWebServer, name) {
      // The page waits for the answer, so that nobody could type it meanwhile.
      const { user, password } = settings;
      // An empty user plays the part of someone who cancels the login, and the answer then has no
      // uid or pwd.
      screen.toast(user ? `Login for ${name}: entered as "${user}"` : `Login for ${name}: cancelled`, 3000);
      return JSON.stringify(user ? { ok: true, uid: user, pwd: password } : { ok: false });
    },
    getResSetStore: () => ({}),
    getResSetStoreMgr: () => ({
      removeProjectCaches(projectId) {
        const sessionState = phone.sessions.get(projectId);
        // The server finds the project by its session, so without a stored one no copies are
        // removed.
        if (sessionState) removeCopies(phone.server.getProject({ sessionState }));
      },
    }),
    removeLiveCache: nothing,
    clearWebViewCache: nothing,
    // What waits is sent inside the delayed call, so the page has its return value before the
    // server does anything.
    submitOfflineTransactions: (projectId, _source, answerTo) =>
      phone.later(() => phone.call(answerTo, phone.server.sendWaiting(projectId))),
    sendCallback: nothing,
    setNetworkMonitoringEnabled: nothing,
    // The page hears of the end in a delayed call, after restartReconciler has returned.
    restartReconciler: () => phone.later(() => phone.call("zorvApp.onReconcileEnd")),
  } satisfies Partial<MobileApp>;
}
