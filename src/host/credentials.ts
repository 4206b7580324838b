/**
 * Asks the user for what a login lacks, and for a new password. The phone app draws the login prompt itself; where the
 * page runs in a browser, and for passwords, the page opens its own dialogs.
 */
import { mobileApp } from "../core/bridges";
import { desc } from "../core/locale/descriptors";
import { ask, type Field, type Question } from "./ask";
import type { LoginInfo } from "./MobileConfiguration";
import { page } from "./page";

/** A prompt is gone before the next step begins, in milliseconds. */
const CLOSING_TIME = 100;

const openDialogs = new Set<{ close(): void }>();

export const lacksServerLogin = ({ wsam, wsuid }: LoginInfo): boolean => Number(wsam) > 1 && !wsuid;
export const lacksProjectLogin = ({ am, uid }: LoginInfo): boolean => !uid && Number(am) !== 2;

/** Whose password a question wants: people may have one for each project. */
const placeOf = ({ project, server }: LoginInfo): string => `${project.pn}, ${server.nm}`;

/** Cancels the requests that wait for the user. Other dialogs stay: the user may be working in one. */
const cancel = () => page.zorvApp.cancelPending(true);

/** Closes what is still open of the dialogs here. Answers whether there was anything. */
export function closeLoginDialogs(): boolean {
  const dialogs = [...openDialogs];
  openDialogs.clear();
  for (const dialog of dialogs) dialog.close();
  return dialogs.length > 0;
}

/** Asks for what the login information lacks. A question that closes without an answer ends what waits for it. */
function askFor(question: Omit<Question, "onCancel" | "onClose">): void {
  let isConfirmed = false;
  const dialog = ask({
    ...question,
    onConfirm(...texts) {
      isConfirmed = true;
      question.onConfirm(...texts);
    },
    onClose() {
      if (openDialogs.delete(dialog) && !isConfirmed) cancel();
    },
  });
  openDialogs.add(dialog);
}

/** Lets the phone app ask; the page stands still meanwhile. */
function askPhone(forServer: boolean, name: string): { uid: string; pwd: string } | undefined {
  let answer: any;
  try {
    answer = JSON.parse(mobileApp()!.promptForCredentials(forServer, name));
  } catch {
    // The reader's own error would show a piece of the text, which may hold the password.
  }
  return answer?.ok && answer.uid ? answer : undefined;
}

/** Asks for the web server's credentials or the project's and puts them into the login information. */
function askForCredentials(info: LoginInfo, forServer: boolean, next: () => void): void {
  const credentials = forServer ? { uid: info.wsuid, pwd: info.wspwd } : { uid: info.uid, pwd: info.pwd };
  const goOn = (userName = "", pwd = "") => {
    const uid = userName.trimEnd();
    Object.assign(info, forServer ? { wsuid: uid, wspwd: pwd } : { uid, pwd });
    info.updateCfgAfterLogin = (info.updateCfgAfterLogin ?? 0) | (forServer ? 1 : 2);
    setTimeout(next, CLOSING_TIME);
  };
  if (page.zorvApp.isHosted()) {
    askFor({
      name: "user_creds_prompt",
      title: `${forServer ? desc(7904, "Web Server") : desc(11, "Project")} ${desc(26, "Login")}`,
      text: forServer ? info.server.nm : placeOf(info),
      fields: [
        { label: desc(17, "User Name"), type: "text", value: credentials.uid },
        { label: desc(18, "Password"), type: "password", value: credentials.pwd },
      ],
      confirmText: desc(9935, "Log In"),
      accepts: (userName) => userName.trimEnd() !== "",
      onConfirm: goOn,
    });
    return;
  }
  const answer = askPhone(forServer, forServer ? info.server.nm : info.project.pn);
  if (answer) goOn(answer.uid, answer.pwd);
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
    onConfirm: (password: string) => void,
    accepts?: (password: string) => boolean,
  ) => {
    const fields: Field[] = [{ label: desc(18, "Password"), type: "password" }];
    askFor({ name: "password_prompt", title, text: placeOf(info), fields, confirmText, accepts, onConfirm });
  };
  const confirmNew = (npwd: string) => {
    info.npwd = npwd;
    askForPassword("Confirm your new password", next, (password) => password === npwd);
  };
  const askForNew = (pwd: string) => {
    info.pwd = pwd;
    askForPassword("Enter your new password", confirmNew);
  };
  askFor({
    name: "new_pwd_reqd",
    title: desc(5088, "New Password Required"),
    text: [placeOf(info), "You must supply a new password."],
    confirmText,
    onConfirm: () => askForPassword("Enter your old password", askForNew),
  });
}
