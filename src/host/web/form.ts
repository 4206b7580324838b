import { addCSRFTokenToTaskParams, getPersistedParams, isUrlExternal } from "../../core/loader";
import { type AnyMap, err, now, publish, zorvquib } from "../../core/root";
import { decodeQueryValue, isScript } from "../../core/util/url";
import { page } from "../page";

/** The result of an error that a blocked popup causes. */
const ACCESS_REFUSED = 2147500037;

function addHiddenField(form: HTMLFormElement, name: string, value: unknown): void {
  const field = form.ownerDocument.createElement("input");
  field.type = "hidden";
  field.name = name;
  field.value = String(value);
  form.append(field);
}

function canOpenPopup(): boolean {
  const popup = window.open("", "", "width=1,height=1");
  popup?.close();
  return !!popup;
}

function getAction(given: string | null | undefined, hasTimestamp?: boolean): string {
  const app = page.zorvApp;
  let action: string = given || app?.name || "";
  const stamped = hasTimestamp ?? (action.indexOf("aspx") <= 0 && page.zorvConfig.addTimeStampToPreventCaching);
  if (app?.addJSessionIdToURL && app.httpSessionId) action += `;jsessionid=${app.httpSessionId}`;
  return stamped ? `${action};uxts${now()}` : action;
}

/** Sends tasks by leaving the page, or to another window. */
export const form = publish("zorvquib.form", {
  /** `windowConfig.hWin` is the window whose page holds the form. */
  send(
    given?: AnyMap | null,
    action?: string | null,
    method?: string | null,
    target?: string | null,
    windowConfig?: { hWin?: Window } | null,
    hasTimestamp?: boolean,
    element?: HTMLFormElement | null,
  ): void {
    const { document } = windowConfig?.hWin ?? window;
    const sender = element ?? document.createElement("form");
    // Attributes, since fields may have the names of the form's own members.
    sender.setAttribute("method", method || "POST");
    if (target) sender.setAttribute("target", target);
    sender.setAttribute("action", getAction(action, hasTimestamp));
    const app = page.zorvApp;
    const params: AnyMap = { ...addCSRFTokenToTaskParams({ ...given }), xts: now(), ...getPersistedParams() };
    if (app?.servletState && app.name) params[app.name] = app.servletState;
    for (const name in params) {
      for (const value of [params[name]].flat()) if (value != null) addHiddenField(sender, name, value);
    }
    document.body.append(sender);
    try {
      HTMLFormElement.prototype.submit.call(sender);
    } catch (error) {
      if (target && (error as AnyMap)?.result === ACCESS_REFUSED && !canOpenPopup()) {
        zorvquib.alert("*This action requires popups to be allowed in the browser.*");
      } else err("Form submission failed for an unknown reason.");
    }
    sender.remove();
  },

  /** A form in the page whose fields come from the address's query. */
  createDynamicForm(url: string, method?: string | null): HTMLFormElement {
    const made = document.createElement("form");
    made.setAttribute("name", "dynamic_form");
    made.setAttribute("method", method || "POST");
    const query = url.indexOf("?");
    made.setAttribute("action", query > 0 ? url.slice(0, query) : url);
    form.addURLAsHiddenInputsToForm(made, url);
    document.body.append(made);
    return made;
  },

  sendLinkAsForm(url: string, target?: string | null, method?: string | null): void {
    const made = form.createDynamicForm(url, method);
    form.send(null, made.getAttribute("action"), made.getAttribute("method"), target, null, undefined, made);
  },

  /** Posts an address of the web application; opens any other one. */
  sendLink(url: string, target?: string | null, method?: string | null): void {
    if (isScript(url)) err("This link can't be opened.");
    else if (!isUrlExternal(url)) form.sendLinkAsForm(url, target, method);
    else if (target === "_new" || target === "_blank") window.open(url, target);
    else location.assign(url);
  },

  addURLAsHiddenInputsToForm(element: HTMLFormElement, url: string): void {
    const query = url.indexOf("?");
    if (query < 0) return;
    for (const pair of url.slice(query + 1).split("&")) {
      if (!pair) continue;
      const [name, ...value] = pair.split("=");
      addHiddenField(element, name!, decodeQueryValue(value.join("=")));
    }
  },
});
