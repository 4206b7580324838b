/**
 * The text of a cell as markup. Grids show pictures and links that their data brings as markup, so the text is written as
 * it is, but for what would run: this page holds the bridges to the phone app.
 */
import { mobileApp } from "../../core/bridges";
import { string } from "../../core/util/string";
import { isScript } from "../../host/web/form";
import type { Cell } from "../rows/cell";

/** Texts that repeat are looked through once. */
const MOST_KNOWN = 5000;
const known = new Map<string, string>();
const holder = document.createElement("template");

/** Takes out script elements, handlers and addresses that are scripts. All else stays as it was written. */
export function safeMarkup(text: string): string {
  if (!text.includes("<")) return text;
  let safe = known.get(text);
  if (safe !== undefined) return safe;
  // Nothing runs or loads in a template.
  holder.innerHTML = text;
  let isChanged = false;
  for (const element of holder.content.querySelectorAll("*")) {
    if (/^(script|iframe|object|embed|base|meta|link)$/i.test(element.localName)) {
      element.remove();
      isChanged = true;
      continue;
    }
    for (const { name, value } of [...element.attributes]) {
      if (!/^on/i.test(name) && !isScript(value) && name !== "srcdoc") continue;
      element.removeAttribute(name);
      isChanged = true;
    }
  }
  safe = isChanged ? holder.innerHTML : text;
  holder.innerHTML = "";
  if (known.size >= MOST_KNOWN) known.clear();
  known.set(text, safe);
  return safe;
}

/** What the cell shows. An empty text is one; only without any the element's name counts. */
export const textOf = ({ v, n }: Cell): string => safeMarkup(String(v ?? n ?? "&nbsp;"));

/** An address for an attribute or a style: it can't end either. */
export function pictureAddress(address: string): string {
  const plain = string.decodeHtmlString(address).replace(/\\/g, "/").replace(/"/g, "%22").replace(/'/g, "%27");
  return string.encodeXMLAttribute(isScript(plain) ? "" : plain);
}

/** Finds pictures that the data names: through the phone app, then the data service. */
export interface PictureSource {
  getImage?(address: string): string;
}

export function findPicture(address: string, service?: PictureSource): string {
  const fromPhone = mobileApp()?.getImage?.(address) ?? address;
  return service?.getImage?.(fromPhone) ?? fromPhone;
}
