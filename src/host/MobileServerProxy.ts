import { mobileApp } from "../core/bridges";
import { type Props, scriptClass } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { locales } from "../core/locale/locales";
import { type AnyMap, attempt } from "../core/root";
import { hash } from "../core/util/hash";
import { showWait } from "./_CanMakeServerProxyRequests";
import {
  askForNewPassword,
  closeLoginDialogs,
  completeLogin,
  lacksProjectLogin,
  lacksServerLogin,
} from "./credentials";
import { EnumWebAPIErrorCodes as Code } from "./errorCodes";
import type { LoginInfo, MobileConfiguration } from "./MobileConfiguration";
import { page } from "./page";
import {
  type RequestCallbacks,
  type RequestConfig,
  type RequestRecord,
  type ServerError,
  type TaskParams,
  UNREADABLE_ANSWER,
} from "./request";
import { ServerProxy } from "./ServerProxy";

interface SessionRecord extends RequestRecord {
  /** The project's id. */
  pid: string;
  isLogin: boolean;
  isPwdChange: boolean;
  /** An answer is expected. The request may also be waiting for a login or a new password. */
  isSent?: boolean;
}

const LOGIN = "mobileLogin";
const CHANGE_PASSWORD = "changePassword";
const ClientType = { ANDROID_PHONE: 3, ANDROID_TAB: 4 };

// Shared by all proxies of the page.
/** Project id → the state text of its session. */
let sessions: Record<string, string> = Object.create(null);
/** Project id → who has logged in there. */
const users = new Map<string, string>();
/** Project id → its locale tables. */
const localeInfos = new Map<string, AnyMap>();
/** The projects whose forms of numbers are known, and whose settings the phone app has. */
const readyProjects = new Set<string>();

const isOnline = () => !!mobileApp()?.isOnline();
const configurationOf = ({ config }: RequestRecord): MobileConfiguration => config.mobileConfig;
/** Whether the user will be asked for something at the next login. */
function lacksLogin(record: SessionRecord): boolean {
  const info = configurationOf(record).getLoginInfo(record.pid);
  return lacksServerLogin(info) || lacksProjectLogin(info);
}

const isSameUser = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** "a:1,b:2" as members. */
function readPairs(text?: string): Record<string, string> {
  const pairs = (text ?? "").split(",").filter(Boolean);
  return Object.fromEntries(pairs.map((pair) => [pair.split(":", 1)[0], pair.slice(pair.indexOf(":") + 1)]));
}

/**
 * Keeps a session for each project. The first request to a project waits until the user is logged in and the project's
 * locale and settings are there; it is then sent under its first id. Requests that come meanwhile wait for it.
 */
@scriptClass("zorvquib.MobileServerProxy")
export class MobileServerProxy extends ServerProxy {
  declare requests: Map<string, SessionRecord>;
  /** Project id → the request that is getting a session, then those that wait for it. */
  declare private waiting: Map<string, SessionRecord[]>;

  override init(props?: Props): void {
    this.waiting = new Map();
    super.init(props);
  }

  override createRequest(
    id: string,
    callback: RequestCallbacks,
    params: TaskParams,
    config: RequestConfig,
  ): SessionRecord {
    const { projectId: pid = "", mobileConfig, noTaskURL } = config;
    // First, for it fails when the project has no server, and then there is nothing to register.
    const taskURL = noTaskURL ? undefined : mobileConfig.getTaskUrlByProject(pid);
    const { taskId } = params;
    return Object.assign(super.createRequest(id, callback, params, config), {
      pid,
      taskURL,
      isLogin: taskId === LOGIN,
      isPwdChange: taskId === CHANGE_PASSWORD,
    });
  }

  override submitRequest(record: SessionRecord): void {
    const { pid, config } = record;
    if (record.isLogin || record.isPwdChange) this.send(record);
    else if (config.skipLogin) this.sendInSession(record);
    else if (this.waiting.has(pid)) this.waiting.get(pid)!.push(record);
    else if (this.hasSession(pid)) this.sendInSession(record);
    else if (isOnline() || !this.addressPhone(record)) this.prepare(record, () => this.logIn(record));
    else if (readyProjects.has(pid)) this.send(record);
    else this.prepare(record, () => this.fetchLocale(record));
  }

  override response(id: string, ok: boolean, data?: any): void {
    const record = this.getRequest(id);
    // Not expected: a second copy of the answer that made the request wait.
    if (!record?.isSent) return;
    const code = !ok && !record.isPwdChange && isOnline() ? Number.parseInt(data?.code, 10) : 0;
    if (code === Code.AUTHEN_E_LOGIN_FAIL_EXPIRED_PWD || code === Code.AUTHEN_E_LOGIN_FAILED_NEW_PASSWORD_REQD) {
      record.isSent = false;
      this.prepare(record, () => this.changePassword(record));
    } else if (code === Code.E_BRASK_USERMGR_USER_NOTFOUND && !record.isLogin && !record.config.isSecondLogin) {
      record.isSent = false;
      // Once only: the server may go on answering this whatever session it gives.
      record.config = { ...record.config, isSecondLogin: true };
      const { sessionState } = record.params;
      delete record.params.sessionState;
      // Another request may have got a new one meanwhile.
      if (sessionState === this.getSession(record.pid)) this.prepare(record, () => this.logIn(record));
      else this.goOn(record, () => this.submitRequest(record));
    } else this.readAs(record.pid, () => super.response(id, ok, data));
  }

  /** Numbers and dates are read and written in the project's own forms. */
  override showProject(id: string): void {
    locales.update(this.getLocaleInfo(id));
  }

  /** An answer may come for a project that is not on show. */
  private readAs(pid: string, read: () => void): void {
    const isOnShow = () => pid === page.zorvApp.getCurrentProjectId();
    if (!isOnShow()) this.showProject(pid);
    try {
      read();
    } finally {
      if (!isOnShow()) this.showProject(page.zorvApp.getCurrentProjectId());
    }
  }

  /** Ends logins and takes their questions down, too. Answers whether there was anything to stop. */
  override cancelRequests(byPeople?: boolean): boolean {
    // Whatever needs the login ends with it: people would be asked again.
    for (const { config } of this.findUnsent()) config.isAwaited = () => true;
    this.waiting.clear();
    const areClosed = closeLoginDialogs();
    return super.cancelRequests(byPeople) || areClosed;
  }

  override getRequest(id: string): SessionRecord | undefined {
    return this.requests.get(id);
  }

  override userInteractionRequired(record: SessionRecord): boolean {
    return !!record.pid && !this.getSession(record.pid) && lacksLogin(record);
  }

  // Sessions

  /** Project id → session state. */
  getSessions(): Record<string, string> {
    return sessions;
  }

  getSession(projectId: string): string | undefined {
    return sessions[projectId];
  }

  setSession(projectId: string, sessionState: string): void {
    sessions[projectId] = sessionState;
  }

  /** After a login of the page the forms of the project's numbers come first; what the phone app hands over counts at once. */
  private hasSession(projectId: string): boolean {
    return !!this.getSession(projectId) && (readyProjects.has(projectId) || !users.has(projectId));
  }

  /** A single session ends on the server alone. */
  closeSession(_projectId: string): void {}

  closeAllSessions(): void {
    sessions = Object.create(null);
  }

  /** People enter a login for one address: those that are under way begin anew. */
  override leaveAddresses(projectIds: string[]): void {
    for (const id of projectIds) delete sessions[id];
    if (!this.findUnsent().some(({ pid }) => projectIds.includes(pid))) return;
    this.waiting.clear();
    closeLoginDialogs();
    for (const { id, isLogin, isPwdChange } of this.requests.values()) {
      if (isLogin || isPwdChange) this.deleteRequest(id);
    }
    for (const { id, callback, params, config } of this.findUnsent()) {
      // Another record: what was begun for the former one ends.
      const record = this.createRequest(id, callback, params, config);
      this.goOn(record, () => this.submitRequest(record));
    }
  }

  /** The project's locale tables, known after its first login. */
  getLocaleInfo(projectId: string): AnyMap | undefined {
    return localeInfos.get(projectId);
  }

  hasEmailScreenPrivilege(_projectId: string): boolean {
    return false;
  }

  // The way of a request that waits

  /** Those that wait for a login or a new password. Some hold up no others, and so stand in no queue. */
  private findUnsent(): SessionRecord[] {
    return [...this.requests.values()].filter(({ isSent }) => !isSent);
  }

  private send(record: SessionRecord): void {
    record.isSent = true;
    super.submitRequest(record);
  }

  private sendInSession(record: SessionRecord): void {
    const sessionState = this.getSession(record.pid);
    if (sessionState) record.params.sessionState = sessionState;
    if (record.pid === page.zorvApp.getCurrentProjectId()) this.showProject(record.pid);
    this.send(record);
  }

  /**
   * Takes the next step, unless the request was cancelled meanwhile: then the next one in its queue gets the session. A step
   * that breaks ends the request.
   */
  private goOn(record: SessionRecord, step: () => void): void {
    const isWaiting = () => this.getRequest(record.id) === record;
    if (!isWaiting()) {
      this.endWait(record, (other) => this.submitRequest(other));
      return;
    }
    try {
      step();
    } catch (error) {
      if (!isWaiting()) throw error;
      this.fail(record, error as Error);
    }
  }

  private fail(record: SessionRecord, error: ServerError): void {
    const { callback, id } = record;
    attempt(() => callback.failure?.(error, record));
    attempt(() => callback.complete?.(id));
    // Each hears of it; the error is shown once.
    this.endWait(record, (other) => this.fail(other, error));
  }

  /** Takes the first step towards a session, or waits for the request that has. What that one needs itself can't wait. */
  private prepare(record: SessionRecord, begin: () => void): void {
    const { pid, config } = record;
    const waiting = config.skipLogin ? undefined : this.waiting.get(pid);
    if (waiting) {
      waiting.push(record);
      return;
    }
    if (!config.skipLogin) this.waiting.set(pid, [record]);
    this.goOn(record, begin);
  }

  /** The request has its session, or can't get one: those that waited for it take their next step. */
  private endWait(record: SessionRecord, next: (other: SessionRecord) => void): void {
    const [first, ...others] = this.waiting.get(record.pid) ?? [];
    if (first !== record) return;
    this.waiting.delete(record.pid);
    for (const other of others) this.goOn(other, () => next(other));
  }

  /** Callbacks of a request that the waiting one needs first. Its failure is that of the waiting one by default. */
  private continueWith(
    record: SessionRecord,
    success: (answer: any, sent: RequestRecord) => void,
    failure = (error: ServerError) => this.fail(record, error),
  ): RequestCallbacks {
    return {
      success: (answer, sent) => this.goOn(record, () => success(answer, sent!)),
      failure: (error) => this.goOn(record, () => failure(error)),
    };
  }

  private requestFirst(record: SessionRecord, params: TaskParams, callbacks: RequestCallbacks): void {
    const { mobileConfig, isSecondLogin } = record.config;
    this.request(callbacks, params, false, { projectId: record.pid, mobileConfig, isSecondLogin, skipLogin: true });
  }

  /** Names the project as the phone app does, which can answer while it is offline. Answers whether it can. */
  private addressPhone(record: SessionRecord): boolean {
    const realPid = page.zorvApp.useBinaryFormat && configurationOf(record).getProject(record.pid)?.realPid;
    if (realPid) record.params.projectID = realPid;
    return !!realPid;
  }

  /** People have answered, and a question takes the waits down: what they have asked for is still on its way. */
  private goOnWaiting(record: SessionRecord, step: () => void): void {
    this.goOn(record, () => {
      for (const { config } of this.waiting.get(record.pid) ?? []) showWait(page.zorvApp, config);
      step();
    });
  }

  private logIn(record: SessionRecord): void {
    const isAsked = lacksLogin(record);
    const start = () => {
      const info = configurationOf(record).getLoginInfo(record.pid);
      const send = () => this.sendLogin(record, info);
      completeLogin(info, () => (isAsked ? this.goOnWaiting(record, send) : this.goOn(record, send)));
    };
    // The page stands still while the phone app asks: requests that are about to be sent must be able to wait for this one.
    if (isAsked) this.later(() => this.goOn(record, start));
    else start();
  }

  private sendLogin(record: SessionRecord, info: LoginInfo): void {
    const { project, uid, pwd, am, wsuid, wspwd, wsam } = info;
    const app = mobileApp();
    project.posLoginFlag = false;
    const params = {
      taskId: LOGIN,
      server: project.sn,
      project: project.pn,
      userid: uid,
      password: pwd,
      wsSize: 10,
      authMode: am,
      wsuid,
      wspwd,
      wsam,
      clientVersion: app?.getAppVersion(),
      clientType: app?.isTablet() ? ClientType.ANDROID_TAB : ClientType.ANDROID_PHONE,
      ...readPairs(app?.getLocaleInfo()),
    };
    const succeed = (answer: any, sent: RequestRecord) => this.onLoggedIn(record, info, answer, sent.params);
    this.requestFirst(
      record,
      params,
      this.continueWith(record, succeed, (error) => this.onLoginFailed(record, error)),
    );
  }

  private onLoggedIn(record: SessionRecord, info: LoginInfo, answer: any, sent: TaskParams): void {
    const { pid } = record;
    const sessionState = answer?.sessionState;
    if (!sessionState) {
      this.onLoginFailed(record, { message: UNREADABLE_ANSWER });
      return;
    }
    const configuration = configurationOf(record);
    const { userid, password, wsuid, wspwd } = sent;
    const user = userid || wsuid;
    const former = users.get(pid);
    if (former && !isSameUser(former, user) && page.zorvApp.rootController?.hasOpen?.(pid)) {
      const message = `What is open here was opened as "${former}". Log in so again, or leave it before you log in as "${user}".`;
      this.onLoginFailed(record, { message });
      return;
    }
    if (former && !isSameUser(former, user)) page.zorvApp.removeProjectCaches(pid);
    // As sent: the password may have been changed since the user typed it.
    if (info.updateCfgAfterLogin) {
      if (this.isSharedWithAnother(configuration, pid, user)) configuration.separateLogin(pid);
      configuration.updateLoginInfo(pid, { ...info, pwd: password });
    }
    users.set(pid, user);
    const project = configuration.getProject(pid);
    const isFound = !project?.realPid;
    const { projectID, hasEmailScreenPriv } = answer;
    // Only what is new is saved: people may have changed the settings in another page since this one read them.
    if (project && (project.realPid !== projectID || project.es !== hasEmailScreenPriv)) {
      project.es = hasEmailScreenPriv;
      configuration.setRealPid(project, projectID);
    }
    this.setSession(pid, sessionState);
    mobileApp()?.putSession(pid, sessionState);
    // A login that waited for a new password goes out once more, with what the server has just accepted.
    if (record.isLogin) Object.assign(record.params, { userid, password, wsuid, wspwd });
    if (answer.isCompatible === false) page.zorvApp.handleCompatibilityError();
    this.fetchLocale(record);
    if (isFound) page.zorvApp.onProjectFound?.();
  }

  /** Somebody else works in a project with the same login: what is open there must not go on under this user's name. */
  private isSharedWithAnother(configuration: MobileConfiguration, pid: string, user: string): boolean {
    const login = configuration.getProjectCreds(pid);
    return [...users].some(
      ([id, other]) => other !== user && configuration.getProject(id) && configuration.getProjectCreds(id) === login,
    );
  }

  private onLoginFailed(record: SessionRecord, error: ServerError): void {
    const { pid } = record;
    const configuration = configurationOf(record);
    const canAskPhone = this.addressPhone(record);
    if (canAskPhone && !isOnline()) {
      this.fetchLocale(record);
      return;
    }
    const isUnauthorized = Number(error.status) === 401;
    if (isUnauthorized || Number(error.code) === Code.AUTHEN_E_LOGIN_FAIL) configuration.clearLoginInfoForProject(pid);
    if (isUnauthorized) {
      const credentials = configuration.getServerCreds(pid);
      delete credentials.lo;
      delete credentials.ps;
      configuration.saveConfiguration();
      error.message = desc(14575, "Login failure.");
    }
    error.method = "login";
    const needsCertificate = !!error.requireDeviceCertificate;
    // Without a question to the user, or without a network, another attempt would only end the same way.
    if (isOnline() && !needsCertificate && lacksLogin(record)) {
      Object.assign(error, { handledError: false, useToast: true });
      mobileApp()?.hideProgress();
      page.zorvApp.onerror(error, () => this.goOn(record, () => this.logIn(record)));
      return;
    }
    error.noErrorMessage = canAskPhone;
    this.fail(record, error);
    // Nothing is shown a second time. People who count are not asked for a certificate with every count.
    if (!needsCertificate) page.zorvApp.onerror(error);
  }

  private fetchLocale(record: SessionRecord): void {
    const params = { taskId: "getLocaleInfo", projectID: record.params.projectID };
    const succeed = (answer: any) => {
      if (answer && typeof answer !== "object") throw new Error(UNREADABLE_ANSWER);
      const info = hash.obj2array(answer);
      if (info) localeInfos.set(record.pid, info);
      // The answer is read in the forms of the project, which are known only now.
      this.showProject(record.pid);
      if (page.zorvApp.useBinaryFormat) this.fetchSettings(record);
      else this.release(record);
    };
    this.requestFirst(record, params, this.continueWith(record, succeed));
  }

  /** The phone app keeps the answer; the page needs to know only that it came. */
  private fetchSettings(record: SessionRecord): void {
    const { pid, config } = record;
    const sessionState = this.getSession(pid);
    page.zorvApp.serverRequest(
      {
        taskId: "getProjectSettings",
        ...(sessionState ? { sessionState } : { projectID: record.params.projectID }),
      },
      this.continueWith(record, () => this.release(record)),
      { projectId: pid, skipLogin: true, isSecondLogin: config.isSecondLogin },
    );
  }

  private release(record: SessionRecord): void {
    readyProjects.add(record.pid);
    this.sendInSession(record);
    this.endWait(record, (other) => this.submitRequest(other));
  }

  private changePassword(record: SessionRecord): void {
    const { pid, params, isLogin } = record;
    const configuration = configurationOf(record);
    const info = configuration.getLoginInfo(pid);
    // What the user typed for a login is not saved before it succeeds.
    if (isLogin) Object.assign(info, { uid: params.userid, wsuid: params.wsuid, wspwd: params.wspwd });
    const succeed = () => {
      configuration.updateLoginInfo(pid, { ...info, pwd: info.npwd, updateCfgAfterLogin: 3 });
      this.logIn(record);
    };
    const change = () => {
      const { project, uid, pwd, npwd } = info;
      this.requestFirst(
        record,
        { taskId: CHANGE_PASSWORD, server: project.sn, userid: uid, oldPassword: pwd, newPassword: npwd },
        this.continueWith(record, succeed),
      );
    };
    page.zorvApp.hideMessage();
    askForNewPassword(info, () => this.goOnWaiting(record, change));
  }
}
