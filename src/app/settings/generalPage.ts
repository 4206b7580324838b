import { mobileApp } from "../../core/bridges";
import { desc } from "../../core/locale/descriptors";
import { getCertificateRows } from "./certificatePages";
import { credentialRows, SERVER_MODES, withServerLogin } from "./credentials";
import {
  button,
  checkRow,
  type Edits,
  editRow,
  follow,
  header,
  listRow,
  PAGES,
  type PageBuilder,
  type SettingsItem,
  STYLES,
} from "./records";
import type { SettingsController } from "./SettingsController";

const MEGABYTES = [25, 50, 100, 250, 500, 1024, 2048, 3072, 4096];
/** Hours between updates; only the last one has a time of day. */
const INTERVALS = [1, 2, 4, 10, 24];
const DAY = 24;

export const getGeneralSettingsView: PageBuilder = (controller, { nm: title }) => {
  const configuration = controller.mobileConfigObj;
  const general = configuration.getGeneralSettings();
  const limits = { min: 0, max: 9999 };
  const renews = () => withDefaultLogin(controller);
  const number = (name: string, key: string) => editRow(controller, name, STYLES.NUMBER, general, key, { limits });
  const monitoring = checkRow(controller, desc(9471, "Monitor Network Status"), general, "mns", {
    v: general["mns"] ?? true,
    desc: desc(9790, "Notify the user when connection quality is below optimal"),
  });
  monitoring.fn = (value) => {
    mobileApp()?.setNetworkMonitoringEnabled(!!value);
    controller.editItem(monitoring, value);
  };
  return {
    title,
    items: [
      number(desc(8367, "Network Timeout (seconds)"), "nt"),
      number(desc(7840, "Maximum Columns in Grid"), "mgc"),
      ...(general["usd"] ? [getDiagnosticRow(controller)] : []),
      monitoring,
      header(desc(8361, "Mobile Server Default")),
      ...credentialRows(controller, configuration.getDefaultServerCreds(), { renews }),
      ...(general["usc"] ? getCachingRows(controller) : []),
      ...getCertificateRows(controller),
      ...(mobileApp()?.isDPCEnabled()
        ? [header(desc(9481, "Device Passcode")), button(desc(1905, "Reset"), "", () => mobileApp()?.resetDPC())]
        : []),
      ...getSyncRows(controller),
    ],
    cfg: { type: PAGES.GENERAL, fnVal: (edits) => finish(controller, edits) },
  };
};

/** It is kept at once, beside the configuration. */
function getDiagnosticRow({ mobileConfigObj }: SettingsController): SettingsItem {
  const item: SettingsItem = {
    nm: desc(8760, "Diagnostic Mode"),
    v: mobileConfigObj.getDiagnosticMode(),
    style: STYLES.CHECK,
    desc: desc(9450, "Store a log file in the device"),
    on: true,
    off: false,
  };
  item.fn = (value) => {
    mobileConfigObj.setDiagnosticMode(!!value);
    item.v = value;
  };
  return item;
}

function getCachingRows(controller: SettingsController): SettingsItem[] {
  const general = controller.mobileConfigObj.getGeneralSettings();
  const sizes = MEGABYTES.map((v) => ({ n: v < 1024 ? `${v}MB` : `${v / 1024}GB`, v }));
  return [
    header(desc(8368, "Caching")),
    listRow(controller, desc(8369, "Memory limit"), general, "ml", sizes),
    checkRow(controller, desc(8370, "Folder caching"), general, "fc", {
      desc: desc(9451, "Store folders information for offline analysis"),
    }),
    checkRow(controller, desc(8371, "Clear cache when closed"), general, "cc", {
      desc: desc(9452, "Delete reports and documents information after exiting the app"),
      on: 2,
      off: 1,
    }),
  ];
}

function getSyncRows(controller: SettingsController): SettingsItem[] {
  const sync = controller.mobileConfigObj.getBackgroundSyncSettings();
  const intervals = INTERVALS.map((v) => ({
    n: v === 1 ? desc(9796, "Every hour") : desc(9797, "Every ## hours").replace("##", String(v)),
    v,
  }));
  const enabled = checkRow(controller, desc(9795, "Enable background syncing"), sync, "ebs");
  const interval = listRow(controller, desc(9792, "Update interval"), sync, "ui", intervals);
  const time = editRow(controller, desc(9807, "Time of day"), STYLES.TIME, sync, "tod");
  const onWifi = checkRow(controller, desc(9793, "Only over Wi-Fi"), sync, "wo");
  const charging = checkRow(controller, desc(9794, "Only if charging"), sync, "co");
  const isDaily = () => sync.ebs && Number(sync.ui) === DAY;
  follow(enabled, [interval, onWifi, charging], () => !sync.ebs);
  follow(enabled, [time], () => !isDaily());
  follow(interval, [time], () => !isDaily());
  return [header(desc(9791, "Background Syncing")), enabled, interval, time, onWifi, charging];
}

/** The projects that people enter with the login for all servers. */
const withDefaultLogin = ({ mobileConfigObj }: SettingsController) =>
  mobileConfigObj.getWebServersList().flatMap((server) => (server.udc ? withServerLogin(server) : []));

function finish(controller: SettingsController, edits: Edits): void {
  const { mobileConfigObj } = controller;
  const credentials = mobileConfigObj.getDefaultServerCreds();
  const isAnonymous = Number(credentials.am) === SERVER_MODES.ANONYMOUS;
  if (edits.has("am") || (edits.has("lo") && !isAnonymous)) {
    for (const project of withDefaultLogin(controller)) controller.renewProject(project);
  }
  if (isAnonymous) Object.assign(credentials, { lo: "", ps: "" });
}
