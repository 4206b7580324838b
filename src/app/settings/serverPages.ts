/** The pages of web servers and their projects. */
import { desc } from "../../core/locale/descriptors";
import type { ProjectEntry, ServerEntry } from "../../host/MobileConfiguration";
import {
  credentialRows,
  DEFAULT,
  newCredentials,
  PROJECT_MODES,
  SERVER_MODES,
  settleCredentials,
  withServerLogin,
  withSharedLogin,
} from "./credentials";
import { checkRow, type Edits, editRow, header, listRow, PAGES, type PageBuilder, STYLES, viewButton } from "./records";
import { openRecordMenu } from "./removing";
import type { SettingsController } from "./SettingsController";

/** `isNew` is true until the record's page is left. */
export const newServer = (): ServerEntry => ({
  nm: "",
  po: 80,
  pt: "CalvornMobile",
  ty: 1,
  rt: 0,
  udc: true,
  wsc: newCredentials(SERVER_MODES.ANONYMOUS),
  pdc: newCredentials(PROJECT_MODES.STANDARD),
  pl: [],
  isNew: true,
});

export const newProject = (): ProjectEntry => ({
  pc: newCredentials(DEFAULT),
  pn: "",
  sn: "",
  sp: 0,
  udc: false,
  isNew: true,
});

const isEmpty = (text: unknown): boolean => !String(text ?? "").trim();

export const getMobileServersView: PageBuilder = (controller, { nm: title }) => ({
  title,
  items: controller.mobileConfigObj
    .getWebServersList()
    .map((record) => viewButton(controller, record.nm, getEditServerView, { record, fnPress: openRecordMenu })),
  cfg: { type: PAGES.SERVERS },
});

export const getEditServerView: PageBuilder = (controller, item) => {
  const title = item.nm;
  const server = (item.record ??= newServer()) as ServerEntry;
  // The phone app may leave these out.
  server.wsc ??= newCredentials(SERVER_MODES.ANONYMOUS);
  server.pdc ??= newCredentials(PROJECT_MODES.STANDARD);
  server.pl ??= [];
  if (server.udc) server.wsc.am = DEFAULT;
  const row = (name: string, style: number, key: string, more?: object) =>
    editRow(controller, name, style, server, key, more);
  const renews = () => server.pl ?? [];
  const types = [
    { n: "J2EE", v: 0 },
    { n: "ASP.Net", v: 1 },
  ];
  return {
    title,
    items: [
      row(desc(7559, "Name"), STYLES.TEXT, "nm", { renews, showHint: true }),
      row(desc(16, "Port"), STYLES.NUMBER, "po", { renews, limits: { min: 0, max: 65535 } }),
      row(desc(8489, "Path"), STYLES.TEXT, "pt", { renews }),
      listRow(controller, desc(8362, "Web server type"), server, "ty", types, { renews }),
      checkRow(controller, desc(8363, "Secure HTTP"), server, "rt", {
        desc: desc(9449, "Use HTTPS to access the mobile server"),
        on: 1,
        off: 0,
      }),
      ...credentialRows(controller, server, { member: "wsc", hasDefault: true, renews: () => withServerLogin(server) }),
      header(desc(8364, "Default Project Credentials")),
      ...credentialRows(controller, server, { member: "pdc", forProject: true, renews: () => withSharedLogin(server) }),
      header(desc(37, "Projects")),
      ...server.pl.map((record) =>
        viewButton(controller, record.pn, getEditProjectView, { v: record.sn, record, fnPress: openRecordMenu }),
      ),
    ],
    cfg: {
      type: PAGES.EDIT_SERVER,
      store: () => storeServer(controller, server),
      fnVal: (edits) => finishServer(controller, server, edits),
    },
  };
};

export const getEditProjectView: PageBuilder = (controller, item) => {
  const title = item.nm;
  const project = (item.record ??= newProject()) as ProjectEntry;
  const server = controller.getServer() as ServerEntry;
  project.pc ??= newCredentials(DEFAULT);
  if (project.udc) project.pc.am = DEFAULT;
  const renews = () => [project];
  return {
    title,
    items: [
      editRow(controller, desc(11, "Project"), STYLES.TEXT, project, "pn", { renews, showHint: true }),
      editRow(controller, desc(5191, "Server"), STYLES.TEXT, project, "sn", { renews, showHint: true }),
      ...credentialRows(controller, project, { member: "pc", forProject: true, hasDefault: true, renews }),
    ],
    cfg: {
      type: PAGES.EDIT_PROJECT,
      store() {
        if (storeServer(controller, server)) controller.markEdited(server);
        const projects = (server.pl ??= []);
        if (projects.includes(project)) return;
        controller.mobileConfigObj.setPid(project);
        projects.push(project);
        controller.connectivityChanged = true;
      },
      fnVal: (edits) => finishProject(controller, server, project, edits),
    },
  };
};

/** Answers whether the server is new to the configuration. */
function storeServer(controller: SettingsController, server: ServerEntry): boolean {
  const servers = controller.mobileConfigObj.getWebServersList();
  // One that was deleted meanwhile stays so.
  if (servers.includes(server) || !server["isNew"]) return false;
  servers.push(server);
  controller.connectivityChanged = true;
  return true;
}

function finishServer(controller: SettingsController, server: ServerEntry, edits: Edits): void {
  const { mobileConfigObj } = controller;
  const servers = mobileConfigObj.getWebServersList();
  const index = servers.indexOf(server);
  if (index < 0) return;
  if (server["isNew"] && isEmpty(server.nm)) {
    servers.splice(index, 1);
    return;
  }
  delete server["isNew"];
  const credentials = server.wsc!;
  const isEdited = (...names: string[]) => names.some((name) => edits.has(name));
  if (isEdited("nm", "po", "pt", "ty")) for (const project of server.pl ?? []) controller.renewProject(project);
  else {
    const renewed = [
      ...(isEdited("pdc.lo", "pdc.am") ? withSharedLogin(server) : []),
      ...(isEdited("wsc.lo", "wsc.am") ? withServerLogin(server) : []),
    ];
    for (const project of new Set(renewed)) controller.renewProject(project);
  }
  settleCredentials(server, credentials);
  mobileConfigObj.setWebServerList(servers);
}

function finishProject(controller: SettingsController, server: ServerEntry, project: ProjectEntry, edits: Edits): void {
  const configuration = controller.mobileConfigObj;
  const index = configuration.getWebServersList().includes(server) ? server.pl!.indexOf(project) : -1;
  if (index < 0) return;
  if (project["isNew"] && (isEmpty(project.pn) || isEmpty(project.sn))) {
    server.pl!.splice(index, 1);
    return;
  }
  const credentials = project.pc!;
  const isOther = edits.has("pn") || edits.has("sn");
  const hasOtherLogin = edits.has("pc.am") || (edits.has("pc.lo") && Number(credentials.am) !== DEFAULT);
  if (!project["isNew"] && (isOther || hasOtherLogin)) controller.renewProject(project, isOther);
  delete project["isNew"];
  settleCredentials(project, credentials);
}
