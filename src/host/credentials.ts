/**
 * Asks the user for what a login lacks, and for a new password. The phone app draws the login prompt itself; where the
 * page runs in a browser, and for passwords, the page opens its own dialogs.
 */
import { mobileApp } from "../core/bridges";
import { desc } from "../core/locale/descriptors";
import { now } from "../core/root";
import type { LoginInfo } from "./MobileConfiguration";
import { page } from "./page";

/** A prompt is gone before the next step begins, in milliseconds. */
const CLOSING_TIME = 100;

/** What the dialogs here use of the page's dialog and of its text boxes. */
interface LoginDialog {
  /** Cancel, then the confirming button. */
  btnHbox: { children: ConfirmButton[] };
  close(): void;
}
interface ConfirmButton {
  enabled: boolean;
  onclick(event: unknown): unknown;
  set(name: "enabled", value: boolean): void;
}
interface TextBox {
  value?: string | null;
  later(method: "focus"): void;
}

interface Field {
  /** The member of `loginInfo` that takes the text; absent when the text is only compared. */
  member?: string;
  label: string;
  type: "text" | "password";
  value?: string;
}

interface Question {
  /** Begins the dialog's id. */
  name: string;
  title: string;
  /** What the dialog fills in. */
  loginInfo: object;
  fields?: Field[];
  /** Stands in place of fields. */
  text?: string;
  confirmText: string;
  /** Whether the first field's text lets the user go on; any does when absent. */
  accepts?(text: string): boolean;
  onConfirm(): void;
}

const openDialogs = new Set<LoginDialog>();
let dialogCount = 0;

export const lacksServerLogin = ({ wsam, wsuid }: LoginInfo): boolean => Number(wsam) > 1 && !wsuid;
export const lacksProjectLogin = ({ am, uid }: LoginInfo): boolean => !uid && Number(am) !== 2;

/** Cancels the requests that wait for the user. Other dialogs stay: the user may be working in one. */
const cancel = () => page.zorvApp.cancelPending(true);

/** Closes what is still open of the dialogs here. Answers whether there was anything. */
export function closeLoginDialogs(): boolean {
  const dialogs = [...openDialogs];
  openDialogs.clear();
  for (const dialog of dialogs) dialog.close();
  return dialogs.length > 0;
}

function ask({ name, title, loginInfo, fields = [], text, confirmText, accepts, onConfirm }: Question): void {
  const texts = fields.map(({ value }) => value ?? "");
  const isReady = () => accepts?.(texts[0]!) ?? true;
  const getConfirmButton = () => dialog.btnHbox.children[1]!;
  let isAnswered = false;

  const rows = fields.map(({ label, type }, index) => ({
    scriptClass: "zorvquib.TextBoxWithLabel",
    label: `${label}:`,
    value: texts[index],
    type,
    cssDisplay: "table-row",
    // The phone's keyboard must leave names as they are typed.
    autoCapitalize: false,
    autoCorrect: false,
    onRender(this: TextBox) {
      // Later: the dialog takes the focus at the end of its own rendering.
      if (index === 0) this.later("focus");
    },
    onvalueChange(this: TextBox) {
      texts[index] = this.value ?? "";
      getConfirmButton().set("enabled", isReady());
    },
    onEnter(event: unknown) {
      const button = getConfirmButton();
      if (button.enabled) button.onclick(event);
    },
  }));
  const confirm = () => {
    // The dialog stays for a moment, in which the button can be pressed again.
    if (isAnswered || !isReady()) return;
    isAnswered = true;
    fields.forEach(({ member }, index) => {
      if (member) Object.assign(loginInfo, { [member]: texts[index] });
    });
    onConfirm();
  };
  const makeButton = (text: string, onclick: () => void, enabled = true) => {
    return { scriptClass: "zorvquib.android.ui.Button", text, onclick, enabled };
  };

  // The phone app draws its progress display over the page.
  mobileApp()?.hideProgress();
  const dialog: LoginDialog = page.zorvApp.showDialog({
    id: `${name}${now()}_${dialogCount++}`,
    title,
    cssClass: "zorvquib-CredentialsDialog",
    loginInfo,
    children: [
      text
        ? { scriptClass: "zorvquib.Label", cssClass: "zorvquib-PasswordDialog-Label", text }
        : { scriptClass: "zorvquib.Box", cssDisplay: "table", children: rows },
    ],
    buttons: [makeButton(desc(221, "Cancel"), cancel), makeButton(confirmText, confirm, isReady())],
    onClose: () => openDialogs.delete(dialog),
  });
  openDialogs.add(dialog);
}

/** Lets the phone app ask; the page stands still meanwhile. */
function askPhone(credentials: object, forServer: boolean, name: string): boolean {
  let answer: any;
  try {
    answer = JSON.parse(mobileApp()!.promptForCredentials(forServer, name));
  } catch {
    // The reader's own error would show a piece of the text, which may hold the password.
  }
  if (!answer?.ok || !answer.uid) return false;
  Object.assign(credentials, { uid: answer.uid, pwd: answer.pwd });
  return true;
}

/** Asks for the web server's credentials or the project's and puts them into the login information. */
function askForCredentials(info: LoginInfo, forServer: boolean, next: () => void): void {
  const credentials = forServer ? { uid: info.wsuid, pwd: info.wspwd } : { uid: info.uid, pwd: info.pwd };
  const goOn = () => {
    const { uid = "", pwd = "" } = credentials;
    Object.assign(info, forServer ? { wsuid: uid, wspwd: pwd } : { uid, pwd });
    info.updateCfgAfterLogin = (info.updateCfgAfterLogin ?? 0) | (forServer ? 1 : 2);
    page.zorvApp.later(next, { after: CLOSING_TIME });
  };
  if (page.zorvApp.isHosted()) {
    ask({
      name: "user_creds_prompt",
      title: `${forServer ? desc(7904, "Web Server") : desc(11, "Project")} ${desc(26, "Login")}`,
      loginInfo: credentials,
      fields: [
        { member: "uid", label: desc(17, "User Name"), type: "text", value: credentials.uid },
        { member: "pwd", label: desc(18, "Password"), type: "password", value: credentials.pwd },
      ],
      confirmText: desc(9935, "Log In"),
      accepts: (userName) => userName !== "",
      onConfirm: goOn,
    });
  } else if (askPhone(credentials, forServer, forServer ? info.server.nm : info.project.pn)) goOn();
  else cancel();
}

/** Has the user fill in what the login information lacks; `next` never runs when the user cancels. */
export function completeLogin(info: LoginInfo, next: () => void): void {
  const completeProject = () => (lacksProjectLogin(info) ? askForCredentials(info, false, next) : next());
  if (lacksServerLogin(info)) askForCredentials(info, true, completeProject);
  else completeProject();
}

/** Has the user enter the old password (`pwd`) and a new one (`npwd`), twice. */
export function askForNewPassword(info: LoginInfo, next: () => void): void {
  const confirmText = desc(1442, "OK");
  const askForPassword = (
    title: string,
    member: "pwd" | "npwd" | undefined,
    onConfirm: () => void,
    accepts?: (password: string) => boolean,
  ) =>
    ask({
      name: "password_prompt",
      title,
      loginInfo: info,
      fields: [{ member, label: desc(18, "Password"), type: "password" }],
      confirmText,
      accepts,
      onConfirm,
    });
  const confirmNew = () =>
    askForPassword("Confirm your new password", undefined, next, (password) => password === info.npwd);
  const askForNew = () => askForPassword("Enter your new password", "npwd", confirmNew);
  ask({
    name: "new_pwd_reqd",
    title: desc(5088, "New Password Required"),
    loginInfo: info,
    text: "You must supply a new password.",
    confirmText,
    onConfirm: () => askForPassword("Enter your old password", "pwd", askForNew),
  });
}
