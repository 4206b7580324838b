/**
 * The text of a cell as markup. Grids show pictures and links that their data brings as markup, so the text is written as
 * it is, but for what would run: this page holds the bridges to the phone app.
 */
import { mobileApp } from "../../core/bridges";
import { walk } from "../../core/root";
import { string } from "../../core/util/string";
import { isScript } from "../../core/util/url";
import type { Cell } from "../rows/cell";

/** Texts that repeat are cleaned once. */
const MOST_KNOWN = 5000;
const known = new Map<string, string>();
/** Tags alone, such as those of "<Total>", show nothing; lines are meant. */
const SHOWS_NOTHING = /^(<\/?(?!br>|hr>)\w+>)*$/;

/** The markup without what could run, and with all its ends. A name that only looks like markup stays the text it is. */
export function safeMarkup(text: string): string {
  if (!text.includes("<")) return text;
  const before = known.get(text);
  if (before !== undefined) return before;
  const clean: string = walk("zorvquib.cleanMarkup")(text);
  const isName = !clean || (!text.includes("</") && SHOWS_NOTHING.test(clean));
  const safe: string = isName ? string.htmlAngles(text) : clean;
  if (known.size >= MOST_KNOWN) known.clear();
  known.set(text, safe);
  return safe;
}

/** What the cell shows. An empty text is one; only without any the element's name counts. */
export function textOf({ v, n, isToggle }: Cell): string {
  const text = safeMarkup(String(v ?? n ?? "&nbsp;"));
  return isToggle ? `<span class="toggleHeader">${text}</span>` : text;
}

/** An address for an attribute or a style: it can't end either. Browsers leave line breaks out, too. */
export function pictureAddress(address: string): string {
  const whole = string.decodeHtmlString(address).replace(/[\t\n\f\r]/g, "");
  const plain = whole.replace(/\\/g, "/").replace(/"/g, "%22").replace(/'/g, "%27");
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
