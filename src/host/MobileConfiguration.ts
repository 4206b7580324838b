import { mobileApp } from "../core/bridges";
import { type Props, scriptClass } from "../core/classes";
import { num } from "../core/locale/num";
import { Obj } from "../core/Obj";
import type { AnyMap } from "../core/root";
import { clone } from "../core/util/clone";
import { localStore } from "../core/util/storage";
import {
  getFormat,
  type HomeScreenEntry,
  HomeScreenType,
  makeButtonScreen,
  removeLostTargets,
  replaceProjectId,
} from "./homeScreen";
import { page } from "./page";

export interface Credentials {
  /** How the server knows its users. Of web servers, 0 and 1 need no name. */
  am?: number | string;
  /** User name and password. */
  lo?: string;
  ps?: string;
}

export interface ProjectEntry {
  /** The app's own id of the project. */
  pid?: string;
  /** The server's id of it, known after the first login. */
  realPid?: string;
  /** That id from before another login. What names the project by it still means this one. */
  lastRealPid?: string;
  /** Project name. */
  pn: string;
  /** Name and port of the server that holds the project. */
  sn: string;
  sp?: number;
  /** The project takes the credentials of its web server for projects, not its own. */
  udc?: boolean;
  pc?: Credentials;
  /** The user may send screens by mail. */
  es?: boolean;
  posLoginFlag?: boolean;
  [member: string]: any;
}

export interface ServerEntry {
  /** Host name, port and path of the web application. */
  nm: string;
  po?: number;
  pt: string;
  /** 0 runs servlets, 1 pages. */
  ty: number;
  /** 1 encrypts. */
  rt?: number | boolean;
  /** The server takes the default web-server credentials, not its own. */
  udc?: boolean;
  wsc?: Credentials;
  /** For the projects that have none of their own. */
  pdc?: Credentials;
  pl?: ProjectEntry[];
  [member: string]: any;
}

interface PlacedProject {
  server: ServerEntry;
  project: ProjectEntry;
}

/** What the entry names. */
const objectOf = ({ project: { pn, sn } }: PlacedProject): string => JSON.stringify([pn, sn]);

const loginOf = ({ server, project }: PlacedProject): Credentials | undefined =>
  project.udc ? server.pdc : project.pc;

/** Who works there. Where people are still to be asked, that is who has worked there before. */
function userOf(placed: PlacedProject, former = placed): string {
  const loginsOf = (one: PlacedProject) => [one.server.wsc, loginOf(one)];
  const before = loginsOf(former);
  const users = loginsOf(placed).map((login, index) => [login?.am, login?.lo || before[index]?.lo]);
  return JSON.stringify(users.map((user) => user.map((value) => String(value || ""))));
}

/** The address below which a server answers, with a "/" at its end. */
export function addressOf({ rt, nm, po, pt, ty }: ServerEntry): string {
  const port = Number(po) ? `:${po}` : "";
  return `http${Number(rt) ? "s" : ""}://${nm}${port}/${pt}/${Number(ty) === 0 ? "servlet" : "asp"}/`;
}

interface BackgroundSync {
  /** Enabled. */
  ebs: boolean;
  /** Hours between updates. */
  ui: number;
  /** Time of day. */
  tod: number;
  /** Only over Wi-Fi, only while charging. */
  wo: boolean;
  co: boolean;
}

/** What the settings pages show and change, and what they depend on. */
export interface GeneralSettings {
  /** The user may open the settings, send screens by mail, and open "Learn More". */
  uas?: boolean;
  es?: boolean;
  slml?: boolean;
  bss?: BackgroundSync;
  /** The settings pages have rows for the diagnostic mode, for caching and for a device certificate. */
  usd?: boolean;
  usc?: boolean;
  ucs?: unknown;
  /** The user chooses how to log in, but enters no name and password there. */
  npc?: boolean;

  // These mean something to the phone app alone
  /** Seconds until a request has failed. */
  nt?: number;
  /** Most columns of a grid. */
  mgc?: number;
  /** Tells the user of a bad connection; on when absent. */
  mns?: boolean;
  /** Megabytes that the caches may take. */
  ml?: number;
  /** Folders are cached. */
  fc?: boolean;
  /** Caches are cleared when the app closes: 2 yes, 1 no. */
  cc?: number;
}

interface ConfigurationDocument {
  /** Web servers and the default credentials for them. */
  cty: { wsl?: ServerEntry[]; wsdc?: Credentials };
  gnl: GeneralSettings;
  hsc?: HomeScreenEntry | number;
  /** Device type. */
  dt?: number;
}

/** What a login needs to know. Whoever asks the user fills it in. */
export interface LoginInfo {
  server: ServerEntry;
  project: ProjectEntry;
  wsuid: string;
  wspwd: string;
  wsam?: number | string;
  uid?: string;
  pwd?: string;
  am?: number | string;
  /** What the user typed and is to be saved: 1 the web server's credentials, 2 the project's. */
  updateCfgAfterLogin?: number;
  /** The new password while it is being changed. */
  npwd?: string;
}

/** The device type whose home screen stands beside a menu with the subscriptions. */
const MENU_DEVICE = 4;
/** Bits of the menu options that depend on the settings. */
const MENU = { SETTINGS: 2, HELP: 4, LEARN: 8, SHARE: 4608 };
const NEVER_EXPIRES = -1;

function readDocument(): ConfigurationDocument {
  const text = mobileApp()?.getConfiguration();
  let document: any;
  try {
    document = JSON.parse(text ?? "");
  } catch {
    // The reader's own error would show a piece of the text, which holds passwords.
  }
  if (!document || typeof document !== "object") throw new Error("The app's configuration can't be read.");
  return document;
}

/**
 * The host's configuration of the app: servers with their projects and credentials, settings and home screen. The
 * settings pages edit the document in place; it goes back to the host as a whole.
 */
@scriptClass("zorvquib.MobileConfiguration")
export class MobileConfiguration extends Obj {
  declare _cfg: ConfigurationDocument;
  /** Project id → the project as it was before people changed the settings. */
  declare private former: Map<string, PlacedProject>;
  /** Project id → the one that has taken its place. */
  declare private successors: Map<string, string>;
  cacheEnabled = false;
  binaryMode = false;
  verifyJson = false;
  diagnosticMode = false;

  override init(props?: Props): void {
    // Read first: a document that can't be read must not leave an object behind.
    const document = props?._cfg ?? readDocument();
    this.former = new Map();
    this.successors = new Map();
    super.init(props);
    this.adopt(document);
    this.cacheEnabled = localStore.getItem("CacheEnabled") ?? false;
    this.verifyJson = localStore.getItem("VerifyJson") === true;
    this.binaryMode = !!mobileApp()?.useBinaryFormat();
    this.diagnosticMode = !!mobileApp()?.getDiagnosticMode();
  }

  getConfiguration(): ConfigurationDocument {
    return this._cfg;
  }

  saveConfiguration(silently?: unknown): void {
    mobileApp()?.saveConfiguration(JSON.stringify(this._cfg), !!silently);
  }

  /**
   * Takes the host's document. Raises "replaced": records of the former one are no longer part of it. Answers whether lists
   * of it are out of date: projects have come or gone, or have another login.
   */
  reload(): boolean {
    const document = readDocument();
    this.keepProjects();
    const listProjects = () => Object.keys(this.getProjectHash()).join();
    const before = listProjects();
    const withDefaultLogin = this.listDefaultAddresses();
    this.adopt(document);
    // The default login goes on as such where no other server would get it.
    this.keepLogins(this.listDefaultAddresses().every((address) => withDefaultLogin.includes(address)));
    this.renewProjects();
    this.raiseEvent({ name: "replaced" });
    return listProjects() !== before;
  }

  /** Of the servers that get the default login. */
  private listDefaultAddresses(): string[] {
    return this.getWebServersList().flatMap((server) => (server.udc ? addressOf(server) : []));
  }

  /** A session, and what was opened in it, belongs to a project's id: another user gets another one. */
  private renewProjects(): void {
    const movedIds: string[] = [];
    for (const placed of this.placeProjects()) {
      const { project, server } = placed;
      const former = this.former.get(project.pid!);
      if (!former) continue;
      // Only a login tells these, and a session may go on.
      project.realPid ??= former.project.realPid;
      project.es ??= former.project.es;
      const isOther = objectOf(placed) !== objectOf(former);
      if (!isOther && userOf(placed, former) === userOf(former)) {
        if (addressOf(server) !== addressOf(former.server)) movedIds.push(project.pid!);
        continue;
      }
      page.zorvApp.removeProjectCaches(project.pid!);
      this.setPid(project, isOther);
    }
    this.saveConfiguration(true);
    if (movedIds.length) page.zorvApp.serverProxy?.leaveAddresses?.(movedIds);
  }

  /** A company's file can't know people's logins: where it names none, they go on with theirs at the same address. */
  private keepLogins(keepsDefault: boolean): void {
    const kept: [login: Credentials, former: Credentials][] = [];
    for (const placed of this.placeProjects()) {
      const { pid, udc } = placed.project;
      const former = this.former.get(pid!);
      if (!former || addressOf(placed.server) !== addressOf(former.server)) continue;
      const login = loginOf(former);
      if (login?.lo && !loginOf(placed)?.lo && objectOf(placed) === objectOf(former)) {
        // Other projects may share theirs with somebody else.
        if (udc && !former.project.udc) this.separateLogin(pid!);
        kept.push([this.getProjectCreds(pid!), login]);
      }
      const { wsc } = former.server;
      if (wsc?.lo && !placed.server.wsc?.lo) {
        const { server } = this.findById(pid!);
        const own = { udc: false, wsc: { ...this.getDefaultServerCreds() } };
        if (server.udc && !keepsDefault) Object.assign(server, own);
        kept.push([this.getServerCreds(pid!), wsc]);
      }
    }
    for (const [login, former] of kept) Object.assign(login, { ...former, am: login.am });
  }

  reloadDefaultConfiguration(): void {
    mobileApp()?.reloadDefaultConfiguration();
    this.reload();
  }

  // Settings

  getGeneralSettings(): GeneralSettings {
    return this._cfg.gnl;
  }

  getSettingsAllowed(): boolean | undefined {
    return this._cfg.gnl.uas;
  }

  getBackgroundSyncSettings(): BackgroundSync {
    const { gnl } = this._cfg;
    gnl.bss ??= { ebs: false, ui: 4, tod: 0, wo: false, co: false };
    gnl.bss.wo ??= false;
    gnl.bss.co ??= false;
    return gnl.bss;
  }

  /** Results are never kept on the device, whatever the setting says. */
  getCacheEnabled(): boolean {
    return false;
  }

  setCacheEnabled(on: boolean): void {
    this.cacheEnabled = on;
    localStore.setItem("CacheEnabled", on, NEVER_EXPIRES);
  }

  getBinaryMode(): boolean {
    return this.binaryMode;
  }

  /** Sessions belong to the format that they were opened with. */
  setBinaryMode(on: boolean): void {
    if (on === this.binaryMode) return;
    this.binaryMode = on;
    const app = page.zorvApp;
    app.serverProxy?.closeAllSessions();
    app.useBinaryFormat = on;
    mobileApp()?.setBinaryFormat(on);
  }

  getDiagnosticMode(): boolean {
    return this.diagnosticMode;
  }

  setDiagnosticMode(on: boolean): void {
    if (on === this.diagnosticMode) return;
    this.diagnosticMode = on;
    localStore.setItem("DiagnosticMode", on, NEVER_EXPIRES);
    page.zorvApp.diagnosticMode = on;
    mobileApp()?.setDiagnosticMode(on);
  }

  getVerifyJson(): boolean {
    return this.verifyJson;
  }

  getDeviceType(): number | undefined {
    return this._cfg.dt;
  }

  // Home screen and menus

  getHomeScreenType(): number | undefined {
    const { hsc } = this._cfg;
    return typeof hsc === "object" ? hsc.tp : hsc;
  }

  /** The screen's buttons, or the one report or folder that takes their place. */
  getHomeScreen(asFolder?: unknown): AnyMap | undefined {
    const { hsc, dt, gnl } = this._cfg;
    const type = this.getHomeScreenType();
    if (typeof hsc === "object" && type === HomeScreenType.RESULTSET) return hsc.rs?.oi ?? hsc.rs;
    if (typeof hsc === "object" && type === HomeScreenType.FOLDER) return { ...hsc.fd, hlp: true };
    const hasMenu = dt === MENU_DEVICE;
    const withSubscriptions = type === HomeScreenType.DEFAULT && !hasMenu;
    const screen = makeButtonScreen(hsc, { asFolder, withSubscriptions, withSettings: gnl.uas });
    if (hasMenu) screen.hlp = getFormat(hsc)?.vw?.hlp;
    return screen;
  }

  isSubscriptionEnabled(): boolean {
    return this.getHomeScreenType() !== HomeScreenType.CUSTOM || !!getFormat(this._cfg.hsc)?.vw?.rpt;
  }

  /** `mask` holds the bits of the menus that a screen offers. */
  isMenuAllowed(option: number, mask: number): boolean {
    if ((option & mask) <= 0) return false;
    const { uas, es, slml } = this._cfg.gnl;
    const views = getFormat(this._cfg.hsc)?.vw ?? { stg: true, hlp: true };
    switch (option) {
      case MENU.SETTINGS:
        return !!(uas && views.stg);
      case MENU.HELP:
        return !!views.hlp;
      case MENU.SHARE:
        return !!(es && this.getProject(page.zorvApp.getCurrentProjectId())?.es);
      case MENU.LEARN:
        return !!slml;
      default:
        return true;
    }
  }

  /** To be called when projects are gone; the caller saves. */
  reconcileHomescreen(): void {
    const { hsc } = this._cfg;
    if (typeof hsc === "object") removeLostTargets(hsc, (id) => !!this.getProject(id));
  }

  // Servers and projects

  getWebServersList(): ServerEntry[] {
    // The settings pages add to it in place.
    return (this._cfg.cty.wsl ??= []);
  }

  setWebServerList(servers: ServerEntry[]): void {
    this._cfg.cty.wsl = servers;
  }

  getProject(id?: string): ProjectEntry | undefined {
    return this.findBy("pid", id)?.project;
  }

  getServerByProjectId(id: string): ServerEntry | undefined {
    return this.findBy("pid", this.findProject(id)?.pid)?.server;
  }

  /** By the server's own id of the project. */
  getProjectByRealPid(id: string): ProjectEntry | undefined {
    return this.findBy("realPid", id)?.project;
  }

  /** By either of its ids, or by one that the phone has given it before another login. */
  findProject(id: string): ProjectEntry | undefined {
    const found = this.findBy("pid", id) ?? this.findBy("realPid", id) ?? this.findBy("lastRealPid", id);
    const next = this.successors.get(id);
    return found?.project ?? (next ? this.findProject(next) : undefined);
  }

  /** To be called before logins or servers change: reports and documents that are open go on with those that they have. */
  keepProjects(): void {
    for (const placed of this.placeProjects()) this.former.set(placed.project.pid!, clone(placed)!);
  }

  /** Each project with its web server, which has the login that counts there as its own. */
  private placeProjects(): PlacedProject[] {
    return Object.keys(this.getProjectHash()).map((pid) => {
      const { server, project } = this.findById(pid);
      return { server: { ...server, pl: [], udc: false, wsc: this.getServerCreds(pid) }, project };
    });
  }

  /** Any port will do when none is given. */
  getProjectByServerAndProjectName(
    server: string,
    port: number | string | null | undefined,
    name: string,
  ): ProjectEntry | undefined {
    const wanted = port == null ? undefined : Number.parseInt(String(port), 10);
    const isWanted = ({ sn, pn, sp }: ProjectEntry) =>
      sn === server && pn === name && (wanted === undefined || Number(sp) === wanted);
    return this.find(isWanted)?.project;
  }

  /** Project id → a copy of the project's entry. Where several have the same id, it means the first one. */
  getProjectHash(): Record<string, ProjectEntry> {
    const projects: Record<string, ProjectEntry> = Object.create(null);
    for (const { pl } of this.getWebServersList()) {
      for (const project of pl ?? []) if (project.pid) projects[project.pid] ??= clone(project)!;
    }
    return projects;
  }

  /** The projects as items of a folder. */
  getProjectList(): AnyMap[] {
    return Object.values(this.getProjectHash()).map(({ pid, pn, sn, rtf }) => {
      return { did: pid, n: pn, desc: sn, st: "Project", t: 8, rtf };
    });
  }

  getProjectCount(): number {
    return this.getWebServersList().reduce((count, { pl }) => count + (pl?.length ?? 0), 0);
  }

  /**
   * Gives the project a new id: what was kept under the old one no longer belongs to it. `isOther` says that the entry stands
   * for another project from now on, not for the same one with another login.
   */
  setPid(project: ProjectEntry, isOther = false): void {
    const { pid: before, realPid = project.lastRealPid } = project;
    const pid = num.generateUniqueID(32);
    const { hsc } = this._cfg;
    if (before && typeof hsc === "object") replaceProjectId(hsc, before, pid);
    if (before && !isOther) this.successors.set(before, pid);
    project.pid = pid;
    delete project.realPid;
    project.lastRealPid = isOther ? undefined : realPid;
  }

  setRealPid(given: ProjectEntry | string, realPid: string): void {
    const project = typeof given === "string" ? this.getProject(given) : given;
    if (!project) return;
    project.realPid = realPid;
    delete project.lastRealPid;
    this.saveConfiguration(true);
  }

  // Addresses

  getHostUrlByProject(id: string): string {
    return addressOf(this.findById(id).server);
  }

  getTaskUrlByProject(id: string): string {
    const isPage = Number(this.findById(id).server.ty) === 1;
    return `${this.getHostUrlByProject(id)}${page.zorvConfig.taskURL}${isPage ? ".aspx" : ""}`;
  }

  getWebServerUrlByProject(id: string): string {
    return this.getHostUrlByProject(id).replace(/(servlet|asp)\/$/, "");
  }

  getCurrentProjectWebServerUrl(): string {
    return this.getWebServerUrlByProject(page.zorvApp.getCurrentProjectId());
  }

  getHostUrlByRealPid(id: string): string {
    return this.getHostUrlByProject(this.getProjectByRealPid(id)?.pid ?? id);
  }

  // Credentials

  getDefaultServerCreds(): Credentials {
    return (this._cfg.cty.wsdc ??= { am: 1, lo: "", ps: "" });
  }

  setDefaultServerCreds(credentials: Credentials): void {
    Object.assign(this.getDefaultServerCreds(), credentials);
  }

  /** The credentials with which the project's web server lets requests in, to be changed in place. */
  getServerCreds(projectId: string): Credentials {
    const { server } = this.findById(projectId);
    return server.udc ? this.getDefaultServerCreds() : (server.wsc ??= {});
  }

  /** The credentials with which the user logs in to the project, to be changed in place. */
  getProjectCreds(projectId: string): Credentials {
    const { server, project } = this.findById(projectId);
    return project.udc ? (server.pdc ??= {}) : (project.pc ??= {});
  }

  getLoginInfo(projectId: string): LoginInfo {
    const { server, project } = this.findById(projectId);
    const forServer = this.getServerCreds(projectId);
    const { lo: uid, ps: pwd, am } = this.getProjectCreds(projectId);
    return {
      server,
      project,
      wsuid: forServer.lo ?? "",
      wspwd: forServer.ps ?? "",
      wsam: forServer.am,
      // Default credentials are taken as they are.
      uid: project.udc ? uid : (uid ?? ""),
      pwd: project.udc ? pwd : (pwd ?? ""),
      am,
    };
  }

  /** Saves what the user typed for a login. */
  updateLoginInfo(projectId: string, { updateCfgAfterLogin = 0, wsuid, wspwd, uid, pwd }: LoginInfo): void {
    if (updateCfgAfterLogin & 1) Object.assign(this.getServerCreds(projectId), { lo: wsuid, ps: wspwd });
    if (updateCfgAfterLogin & 2) Object.assign(this.getProjectCreds(projectId), { lo: uid, ps: pwd });
    this.saveConfiguration();
  }

  /** Gives the project a login of its own in place of the one that it shares with others. Doesn't save. */
  separateLogin(projectId: string): void {
    const { server, project } = this.findById(projectId);
    if (project.udc) Object.assign(project, { udc: false, pc: { ...server.pdc } });
  }

  /** The next login asks for the project's credentials. Doesn't save. */
  clearLoginInfoForProject(projectId: string): void {
    Object.assign(this.getProjectCreds(projectId), { lo: "", ps: "" });
  }

  private adopt(document: ConfigurationDocument): void {
    document.cty ??= {};
    document.gnl ??= {};
    this._cfg = document;
  }

  /** The first project that fits, with its web server. */
  private find(isWanted: (project: ProjectEntry) => boolean) {
    for (const server of this.getWebServersList()) {
      const project = server.pl?.find(isWanted);
      if (project) return { server, project };
    }
    return undefined;
  }

  /** Projects without an id are never meant. */
  private findBy(member: "pid" | "realPid" | "lastRealPid", id?: string) {
    return id ? this.find((project) => project[member] === id) : undefined;
  }

  private findById(id: string): PlacedProject {
    const found = this.findBy("pid", id) ?? this.former.get(id);
    if (!found) throw new Error(`Could not find server for project, pid=${id}`);
    return found;
  }
}
