/** Logins and what a page asks for right after one. */
import { phoneForms } from "../../src/core/locale/phoneForms";
import { type Task, TaskError } from "./task";

const LOGIN_FAILED = -2147216959;
const PASSWORD_EXPIRED = -2147216963;
const NEW_PASSWORD_REQUIRED = -2147216960;

/** The server's own id of the sample project. */
export const PROJECT_ID = "0F1E2D3C4B5A69788796A5B4C3D2E1F0";
/** The name of its copy, which has the same objects under the same ids, and the server's id of that. */
export const COPY = "Test copy";
export const COPY_ID = "1E2D3C4B5A69788796A5B4C3D2E1F00F";

/** The days of a week, Sunday first. */
const daysIn = (language: string, weekday: "long" | "narrow") =>
  Array.from({ length: 7 }, (_, day) => new Date(2027, 0, 3 + day).toLocaleDateString(language, { weekday }));

export const session: Record<string, Task> = {
  mobileLogin({ userid, password: given, project }, server) {
    const { login, password } = server.settings;
    if (login === "unauthorized") throw new TaskError("The web server refused the login.", 0, 401);
    if (login === "uncertified") {
      throw Object.assign(new TaskError("The phone has no certificate.", 0), { requireDeviceCertificate: true });
    }
    if (login === "rejected" || !userid || given !== password) {
      throw new TaskError("The user name or password is wrong.", LOGIN_FAILED);
    }
    if (login === "expired") throw new TaskError("Your password has expired.", PASSWORD_EXPIRED);
    const projectID = project === COPY ? COPY_ID : PROJECT_ID;
    return {
      sessionState: server.openSession(projectID, userid),
      projectID,
      hasEmailScreenPriv: true,
      isCompatible: true,
    };
  },

  changePassword({ oldPassword, newPassword }, { settings }) {
    if (oldPassword !== settings.password) throw new TaskError("The old password is wrong.", LOGIN_FAILED);
    if (!newPassword) throw new TaskError("The new password is empty.", NEW_PASSWORD_REQUIRED);
    settings.password = newPassword;
    settings.login = "accepted";
    return {};
  },

  getLocaleInfo(parameters, server) {
    const language = server.getLanguage(server.getProject(parameters));
    const { number, datetime } = phoneForms(language);
    return {
      datetime: { ...datetime, dayNames: daysIn(language, "long"), dayShortNames: daysIn(language, "narrow") },
      number: {
        NUMBERINPUTFORMATS: { 0: "#,##0.###" },
        INTEGERINPUTFORMATS: { 0: "#,##0" },
        NUMBEROUTPUTFORMAT: "#0.##########",
        INTEGEROUTPUTFORMAT: "#0",
        ...number,
      },
    };
  },

  getProjectSettings: () => ({}),
};
