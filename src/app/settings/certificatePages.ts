/** The certificates that the device shows to servers, and those that it trusts. */

import { mobileApp } from "../../core/bridges";
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { chooseFromList } from "../controllers/chooseFromList";
import {
  button,
  editRow,
  header,
  PAGES,
  type PageBuilder,
  type SettingsItem,
  STYLES,
  textArea,
  viewButton,
} from "./records";
import { confirmDeleting } from "./removing";
import type { SettingsController } from "./SettingsController";

/** Milliseconds in which the wait message comes up before the phone app blocks the page. */
const MESSAGE_TIME = 100;

interface Field {
  n: string;
  /** The shown name. */
  dn: string;
  tp?: string;
  pass?: unknown;
}

export function getCertificateRows(controller: SettingsController): SettingsItem[] {
  const rows = [header(desc(8459, "Certificates"))];
  const inUse = controller.mobileConfigObj.getGeneralSettings()["ucs"];
  if (inUse && mobileApp()?.hasCertificate()) {
    rows.push(
      viewButton(controller, "Device Certificate", getCertificateDetailsView, { fnPress: openCertificateMenu }),
    );
  } else if (inUse) rows.push(viewButton(controller, "Get Certificate", getCertificateAuthenticationFieldsView));
  rows.push(viewButton(controller, desc(8447, "Trusted Certificates"), getTrustedCertificatesView));
  return rows;
}

function openCertificateMenu(this: SettingsController, item: SettingsItem): void {
  const remove = () =>
    whileWaiting("Deleting...", () => {
      mobileApp()?.deleteCertificate();
      if (!this.destroyed) this.redisplay();
    });
  chooseFromList({
    title: item.nm,
    items: [
      { n: desc(1900, "View"), run: () => item.fn!() },
      { n: desc(629, "Delete"), run: () => confirmDeleting(item.nm, remove) },
    ],
    onChoose: ({ run }) => run(),
    isOwn: true,
  });
}

function whileWaiting(text: string, work: () => void): void {
  const app = page.zorvApp;
  app.showMessage(text);
  const run = () => {
    try {
      work();
    } catch (error) {
      app.onerror(error);
    } finally {
      app.hideMessage();
    }
  };
  setTimeout(run, MESSAGE_TIME);
}

const getLabel = (name: string): string => {
  if (name === "edat") return desc(8457, "Expiration");
  return name === "issr_n" ? desc(8458, "Issuer") : name;
};

export const getCertificateDetailsView: PageBuilder = (_controller, { nm: title }) => {
  const { prs, message } = JSON.parse(mobileApp()?.getCertificateDetails() ?? "{}");
  if (!prs) throw new Error(message || "No certificate details available");
  const lines = (prs.pr ?? []).map(
    ({ n, v }: AnyMap) => `${string.encodeHtmlString(`${getLabel(n)}: ${v ?? ""}`, true)}<br />`,
  );
  return {
    title,
    items: [textArea(lines.join(""), { isMarkup: true, disabled: true })],
    cfg: { type: PAGES.CERT },
  };
};

export const getTrustedCertificatesView: PageBuilder = (_controller, { nm: title }) => {
  const { certs } = JSON.parse(mobileApp()?.getTrustedCertificates() ?? "{}");
  const rows = (certs ?? []).map(({ dsc }: AnyMap) => textArea(dsc ?? "", { disabled: true }));
  return { title, items: rows, cfg: { type: PAGES.TRUSTED_CERTS } };
};

/** Asks what the certificate's server wants to know. */
export const getCertificateAuthenticationFieldsView: PageBuilder = (controller) => {
  const { login_info: form, message } = JSON.parse(mobileApp()?.getCertificateAuthenticationFields() ?? "{}");
  if (!form) throw new Error(message);
  const fields: Field[] = form.field ?? [];
  const answers = fields.map(() => ({ value: "" }));
  const rows = fields.map(({ dn, tp, pass }, index) => {
    const style = tp === "numeric" ? STYLES.NUMBER : STYLES.TEXT;
    return editRow(controller, dn, style, answers[index]!, "value", { pwd: !!pass });
  });
  const send = () => submit(Object.fromEntries(fields.map(({ n }, index) => [n, answers[index]!.value])));
  return { title: form.msg ?? "", items: [...rows, button("Submit", "", send)], cfg: { type: PAGES.CERT_AUTH } };
};

function submit(answers: AnyMap): void {
  whileWaiting("", () => {
    const { message } = JSON.parse(mobileApp()?.getNewCertificate(JSON.stringify(answers)) ?? "{}");
    page.zorvApp.hideMessage();
    window.alert(message || "Certificate obtained");
    if (!message) page.zorvApp.goBack();
  });
}
