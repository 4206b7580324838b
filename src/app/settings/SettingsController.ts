import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, attempt } from "../../core/root";
import { beginningOf, string } from "../../core/util/string";
import {
  addressOf,
  type MobileConfiguration,
  type ProjectEntry,
  type ServerEntry,
} from "../../host/MobileConfiguration";
import { page } from "../../host/page";
import { ViewController } from "../controllers/ViewController";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { getAboutView, getLegalView } from "./aboutPages";
import {
  getCertificateAuthenticationFieldsView,
  getCertificateDetailsView,
  getTrustedCertificatesView,
} from "./certificatePages";
import { getGeneralSettingsView } from "./generalPage";
import { getHomeSettingsView } from "./homePage";
import {
  header,
  isSameValue,
  type OpenPage,
  PAGES,
  type PageBuilder,
  type SettingsItem,
  type SettingsPage,
  STYLES,
} from "./records";
import { confirmDeleting } from "./removing";
import type { SettingsView } from "./SettingsView";
import { getEditProjectView, getEditServerView, getMobileServersView, newProject, newServer } from "./serverPages";
import type { TabletSettingsView } from "./TabletSettingsView";

/** Characters of a title in the path above a page. */
const SHORT = 19;
/** A device that has no page for a list without servers. */
const WITHOUT_EMPTY_LIST = 3;
const { ABOUT, ADD_SERVER, ADD_PROJECT, DELETE, HELP } = EnumMenuOptions;

/** Those that others open by name. */
const BUILDERS = new Map<unknown, PageBuilder>(
  Object.entries({
    getHomeSettingsView,
    getGeneralSettingsView,
    getMobileServersView,
    getEditServerView,
    getEditProjectView,
    getAboutView,
    getLegalView,
    getCertificateDetailsView,
    getTrustedCertificatesView,
    getCertificateAuthenticationFieldsView,
  }),
);

const shorten = (title: string): string => {
  const short = beginningOf(title, SHORT).trim();
  return short === title ? title : `${short}…`;
};

/**
 * The settings: a stack of pages that edit the device's configuration in place. A page's edits are put in order and stored
 * when it is left, whichever way.
 */
@scriptClass("zorvquib.android.controllers.SettingsController")
export class SettingsController extends ViewController {
  static STYLES = STYLES;

  override outlivesSettings = true;
  declare view: SettingsView | TabletSettingsView;
  declare mobileConfigObj: MobileConfiguration;
  /** Servers or projects have changed: the app starts again when the settings are left. */
  connectivityChanged = false;
  /** The open pages, the first below. */
  declare _viewInfos: OpenPage[];

  override init(props?: Props): void {
    super.init(props);
    this.mobileConfigObj ??= page.zorvApp.getConfiguration();
    this.mobileConfigObj.keepProjects();
    this.addDisposable(this.mobileConfigObj.attachEventListener("replaced", this.id, "goOnWithConfiguration"));
    this._viewInfos = [];
  }

  override start(params: AnyMap): void {
    super.start(params);
    page.zorvApp.cancelPending();
    const builder = BUILDERS.get(params["viewFn"]) ?? getHomeSettingsView;
    let first: OpenPage;
    try {
      first = this.buildPage(builder, { nm: "", style: STYLES.VIEW_BUTTON });
    } catch (error) {
      this.viewFailed(error);
      return;
    }
    this.view = this.newView("Settings");
    this.getRoot().updateContent(this.view, desc(7831, "Settings"));
    this.pushPage(first);
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    this.finishPages(this._viewInfos.splice(0));
    super.destroy(owner);
  }

  /** The page on show; on a tablet, beside the first one. */
  getPage(): OpenPage | undefined {
    return this._viewInfos.at(-1);
  }

  // Pages

  private buildPage(builder: PageBuilder, item: SettingsItem, below = this._viewInfos): OpenPage {
    const built = builder(this, item);
    if (page.zorvApp.isTablet() && !built.cfg.isHome) built.items.unshift(this.getPathRow(built, below));
    return { ...built, item, fnRedraw: builder, edits: new Set() };
  }

  /** Opens the page of a row or menu entry over the one on show, which remembers how it was left. */
  openFrom(item: SettingsItem, builder: PageBuilder): void {
    const next = this.buildPage(builder, item);
    const top = this.getPage();
    if (top) {
      top.idx = top.items.indexOf(item);
      top.origin = this.getList(top).getScrollPos();
    }
    this.pushPage(next);
  }

  private pushPage(next: OpenPage): void {
    this.getList(next).resetListState();
    this._viewInfos.push(next);
    this.showPage(next);
  }

  private getList({ cfg }: OpenPage): SettingsView {
    return this.view.getList(!!cfg.isHome);
  }

  private showPage(shown: OpenPage): void {
    const list = this.getList(shown);
    const { items, idx, origin, title, cfg } = shown;
    list.items = items;
    list.restoreListState(idx ?? -1, origin);
    list.refresh();
    const isTablet = page.zorvApp.isTablet();
    // The place beside it is not left empty.
    if (isTablet && cfg.isHome && !idx) list.singleSelect(0);
    const root = this.getRoot();
    root.updateContent(undefined, isTablet ? desc(7831, "Settings") : title);
    root.contentUpdated("Settings");
    this.generateActionToolbar();
  }

  /** Shows the page on top as the configuration is now. */
  redisplay(): void {
    const top = this.getPage();
    if (!top) return;
    top.items = this.buildPage(top.fnRedraw, top.item, this._viewInfos.slice(0, -1)).items;
    this.showPage(top);
  }

  /** On a tablet the path to a page stands above its rows: each step is a way back. */
  private getPathRow({ title, cfg }: SettingsPage, below: OpenPage[]): SettingsItem {
    const isShort = cfg.type === PAGES.EDIT_SERVER || cfg.type === PAGES.EDIT_PROJECT;
    const steps = below.map((one, index) => {
      // The first page stands beside this one.
      if (!index || one.title === title) return "";
      const text = isShort && index > 1 ? shorten(one.title) : one.title;
      return `<span hidx="${index}">${string.encodeHtmlString(text, true)}</span>`;
    });
    const last = `<em>${string.encodeHtmlString(isShort ? shorten(title) : title, true)}</em>`;
    return header(steps.join("") + last, { isMarkup: true, cls: "tablet-header" });
  }

  // Edits

  /** Takes the new value of a row. */
  editItem(item: SettingsItem, value: unknown): void {
    if (item.successor) {
      item.successor.fn!(value);
      this.redisplay();
      return;
    }
    const holder = this._viewInfos.find(({ items }) => items.includes(item));
    if (!holder || !item.pt || !item.node) {
      throw new Error("AndroidSettingsController::editItem -- Unhandled edit action.");
    }
    const path = item.pt.split(".");
    const name = path.pop()!;
    const node = path.reduce((at, step) => (at[step] ??= {}), item.node);
    if (isSameValue(node[name], value)) return;
    holder.cfg.store?.();
    node[name] = value;
    if (name === "lo" || name === "ps") node.um = true;
    item.v = value;
    holder.edits.add(item.pt);
    for (const dependent of item.dependents ?? []) dependent.disabled = dependent.fnDisabled?.();
  }

  /** Ends the edits of pages that are left, the oldest first, and stores them together. */
  private finishPages(pages: OpenPage[]): void {
    const edited = pages.filter(({ edits }) => edits.size);
    if (!edited.length) return;
    for (const { cfg, edits } of edited) {
      attempt(() => cfg.fnVal?.(edits));
      edits.clear();
    }
    this.mobileConfigObj.saveConfiguration();
  }

  /**
   * People work in the project as somebody else, or on another server: nothing that belongs to it as it was may go on.
   * `isOther` says that the entry names another project.
   */
  renewProject(project: ProjectEntry, isOther?: boolean): void {
    if (project.pid) page.zorvApp.removeProjectCaches(project.pid);
    this.mobileConfigObj.setPid(project, isOther);
    this.connectivityChanged = true;
  }

  /** The phone app has brought another configuration: the open pages show its records, into which goes what was entered. */
  goOnWithConfiguration(): void {
    const pages = this._viewInfos.splice(0);
    let hasMoved = () => false;
    while (pages.length) {
      const { item, items, edits, fnRedraw, idx, origin, cfg } = pages[0]!;
      const record = item.record && this.findRecord(item.record);
      if (item.record && !record) break;
      // The page of a project lies over that of its server, whose address people may have changed as well.
      if (cfg.type === PAGES.EDIT_SERVER) {
        const address = addressOf(item.record as ServerEntry);
        hasMoved = () => addressOf(record as ServerEntry) !== address;
      }
      item.record = record;
      const next = { ...this.buildPage(fnRedraw, item), idx, origin };
      this._viewInfos.push(next);
      for (const row of items) {
        row.successor = row.pt ? next.items.find(({ pt }) => pt === row.pt) : undefined;
        if (!row.successor || !edits.has(row.pt!)) continue;
        // People enter a login for one address.
        if (hasMoved() && /\.(lo|ps)$/.test(row.pt!)) continue;
        row.successor.fn!(row.v);
        // The configuration may have taken over a login that was entered here.
        next.edits.add(row.pt!);
      }
      pages.shift();
    }
    if (pages.some(({ edits }) => edits.size)) {
      page.zorvApp.onerror({ message: "What you have changed here was deleted meanwhile." });
    }
    const top = this.getPage();
    if (top && this.isCurrent()) this.showPage(top);
  }

  /** The record of the same server or project in the configuration as it is now. A new one is still to be stored. */
  private findRecord(record: AnyMap): AnyMap | undefined {
    const { pid, pl, nm, po, pt } = record;
    const configuration = this.mobileConfigObj;
    const servers = configuration.getWebServersList();
    const holds = (server: AnyMap) =>
      pl.some(({ pid: own }: AnyMap) => configuration.getServerByProjectId(own) === server);
    const isSame = (server: AnyMap) => server["nm"] === nm && server["po"] === po && server["pt"] === pt;
    const found = pl ? (servers.find(holds) ?? servers.find(isSame)) : configuration.findProject(pid);
    return found ?? (record["isNew"] ? record : undefined);
  }

  /** Takes a server or project away for good. */
  remove(list: AnyMap[], record?: AnyMap): void {
    const index = record ? list.indexOf(record) : -1;
    if (index > -1) list.splice(index, 1);
    // It may be added again for somebody else.
    for (const { pid } of record?.["pl"] ?? [record ?? {}]) if (pid) page.zorvApp.removeProjectCaches(pid);
    this.connectivityChanged = true;
    this.mobileConfigObj.reconcileHomescreen();
    this.mobileConfigObj.saveConfiguration();
  }

  // Ways

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.getRoot().updateContent(this.view, desc(7831, "Settings"), refresh);
    this.redisplay();
  }

  override goBack(): boolean {
    if (super.goBack()) return true;
    const left = this._viewInfos.pop();
    if (left) this.finishPages([left]);
    const app = page.zorvApp;
    const isLastServer = left?.cfg.type === PAGES.EDIT_SERVER && !this.mobileConfigObj.getWebServersList().length;
    if (isLastServer && app.deviceType === WITHOUT_EMPTY_LIST) this._viewInfos.pop();
    const top = this.getPage();
    if (top && !(app.isTablet() && top.cfg.isHome)) {
      this.redisplay();
      return true;
    }
    if (!this.mustRestart()) return false;
    const root = this.getRoot();
    // People come back to the report or document from which they have opened the settings.
    if (this.prevController?.outlivesSettings) {
      root.isOutdated = true;
      return false;
    }
    // A document with edits may keep people here.
    if (left) this._viewInfos.push(left);
    root.restart();
    return true;
  }

  override goUp(): boolean {
    if (super.goUp()) return true;
    this.finishPages(this._viewInfos);
    const root = this.getRoot();
    if (this.mustRestart()) root.restart();
    else root.goHome();
    return true;
  }

  /** A browser of folders has nothing to show when its first report asked for the settings. */
  private mustRestart(): boolean {
    return this.connectivityChanged || this.prevController?.type === "Browser";
  }

  /** Leaves the pages above that place, or opens an object. */
  override jumpTo(target: AnyMap | number, showView?: boolean): void {
    if (typeof target !== "number") {
      super.jumpTo(target);
      return;
    }
    this.finishPages(this._viewInfos.splice(target + 1));
    if (showView) this.redisplay();
  }

  // The toolbar

  override getDefaultMenus(): number {
    return HELP;
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    const type = this.getPage()?.cfg.type;
    const server = desc(5191, "Item");
    const project = desc(11, "Item");
    const { SERVERS, EDIT_SERVER, EDIT_PROJECT, LEGAL } = PAGES;
    const fill = (id: number, text: string, name: string) => desc(id, text).replace("#", () => name);
    if (type === SERVERS) config.addToolbarBtn(ADD_SERVER, fill(9446, "Add #", server), ADD_SERVER, true, 19);
    if (type === EDIT_SERVER) config.addToolbarBtn(ADD_PROJECT, fill(9446, "Add #", project), ADD_PROJECT, true, 20);
    if (type === EDIT_SERVER || type === EDIT_PROJECT) {
      const name = type === EDIT_SERVER ? server : project;
      config.addMenuItem(DELETE, fill(8379, "Delete #", name), DELETE, true, 16);
    }
    const hasAbout = !page.zorvApp.isTablet() && type !== PAGES.ABOUT && type !== LEGAL;
    if (hasAbout) config.addMenuItem(ABOUT, desc(1142, "About"), ABOUT, true, 21);
    return super.updateActionToolbar(config);
  }

  override handleMenuItem(group: number | string, action?: number | string): boolean {
    const top = this.getPage();
    switch (Number(group)) {
      case ABOUT:
        this.openFrom({ nm: desc(1142, "About"), style: STYLES.VIEW_BUTTON }, getAboutView);
        return false;
      case ADD_SERVER:
        this.openFrom(
          { nm: desc(9447, "New Server"), style: STYLES.VIEW_BUTTON, record: newServer() },
          getEditServerView,
        );
        return false;
      case ADD_PROJECT:
        this.openFrom(
          { nm: desc(9448, "New Project"), style: STYLES.VIEW_BUTTON, record: newProject() },
          getEditProjectView,
        );
        return false;
      case DELETE:
        if (top) this.deletePageRecord(top);
        return false;
      default:
        return super.handleMenuItem(group, action);
    }
  }

  /** Deletes what the page shows, and leaves it. */
  private deletePageRecord(top: OpenPage): void {
    const { record } = top.item;
    const isProject = top.cfg.type === PAGES.EDIT_PROJECT;
    const list: AnyMap[] = isProject ? (this.getServer()?.pl ?? []) : this.mobileConfigObj.getWebServersList();
    const remove = () => {
      // The record's edits must not reach the one that takes its place.
      top.edits.clear();
      this.remove(list, record);
      this.goBack();
    };
    if (record && list.includes(record)) confirmDeleting(record.nm ?? record["pn"], remove, record);
    else remove();
  }

  /** The server whose page is open, or lies below that of its project. */
  getServer(): any {
    return this._viewInfos.findLast(({ cfg }) => cfg.type === PAGES.EDIT_SERVER)?.item.record;
  }

  /** The page of that server has something to put in order when it is left. */
  markEdited(server: unknown): void {
    this._viewInfos.find(({ item }) => item.record === server)?.edits.add("pl");
  }
}
