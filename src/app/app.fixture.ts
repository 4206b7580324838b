/** Test support: the started app over the simulated server, with a phone that only takes note of what it is told. */
import "./shell";
import "../widgets/touch/touchScreen.fixture";
import "../grid/AndroidXtabStandalone";
import "../host/nativeDialogs";
import "../ui/dialogs/AndroidDialog";
import "../ui/dialogs/deviceMessages";
import "../models/ResultSetDocumentModel";
import "../models/reports/DocDataServiceXt";
import "../models/reports/GraphDataService";
import "../models/reports/GraphModel";
import "../models/reports/RptXtabModel";
import "../models/reports/XtabDataService";
import { vi } from "vitest";
import type { Settings } from "../../simulator/phone/settings";
import { connectServer, type ServerApp } from "../../simulator/serverApp.fixture";
import { AndroidApp } from "../host/AndroidApp";
import { ControllerFactory } from "./factories/ControllerFactory";
import { ModelFactory } from "./factories/ModelFactory";
import { ViewFactory } from "./factories/ViewFactory";

const page = globalThis as any;
export const PROJECT = "P1";

export interface StartedApp {
  app: AndroidApp & { [member: string]: any };
  server: ServerApp;
  /** Call name → the arguments of its calls. */
  told: Record<string, any[][]>;
  /** Answers of the phone, by call name. */
  answers: Record<string, any>;
  /** Lets time pass, as much as requests need by default. */
  settle(milliseconds?: number): Promise<unknown>;
  turn(to: "portrait" | "landscape", milliseconds?: number): Promise<unknown>;
}

export async function startApp(home: object, settings: Partial<Settings> = {}): Promise<StartedApp> {
  vi.useFakeTimers();
  vi.spyOn(window, "alert").mockReturnValue();
  const told: StartedApp["told"] = {};
  const project = { pid: PROJECT, pn: "Sales", sn: "s", es: true };
  const answers: StartedApp["answers"] = {
    getConfiguration: JSON.stringify({
      cty: { wsl: [{ nm: "s", pl: [project] }] },
      gnl: { uas: true, es: true },
      hsc: home,
    }),
    getScreenDimensions: "500|360",
    getDeviceDPI: 160,
    getDeviceDensity: 1,
    getOrientation: 1,
    getLockedOrientation: 0,
    getSDKVersion: 19,
    isTablet: false,
    isOnline: true,
    useBinaryFormat: true,
    hasNavigationItems: false,
  };
  page.zorvMobileApp = page.zorvMobileTransport = new Proxy({} as any, {
    get(_, name: string) {
      if (name === "isProxy") return answers[name];
      return (...args: unknown[]) => {
        (told[name] ??= []).push(args);
        return answers[name];
      };
    },
  });
  page.zorvConfig = { onMobileDevice: true, taskURL: "taskProc" };
  document.body.insertAdjacentHTML("beforeend", `<div id="mainApp"></div><div id="mainAppMsg"></div>`);
  const server = connectServer({}, settings);
  const app = new AndroidApp({
    id: "mobileApp",
    isNativeAndroid: true,
    placeholder: "mainApp",
    serverProxy: server.serverProxy,
    viewFactory: new ViewFactory(),
    controllerFactory: new ControllerFactory(),
    modelFactory: new ModelFactory(),
  }) as StartedApp["app"];
  page.zorvApp = app;
  const settle = (milliseconds = 10_000) => vi.advanceTimersByTimeAsync(milliseconds);
  const turn: StartedApp["turn"] = (to, milliseconds) => {
    const [getScreenDimensions, getOrientation] = to === "landscape" ? ["360|500", 2] : ["500|360", 1];
    Object.assign(answers, { getScreenDimensions, getOrientation });
    for (const name of ["orientationchange", "resize"]) window.dispatchEvent(new Event(name));
    return settle(milliseconds);
  };
  app.start();
  await settle();
  return { app, server, told, answers, settle, turn };
}
