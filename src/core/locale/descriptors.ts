/**
 * The texts that the page shows. Two functions get one, and both take its number and the English text:
 *
 * - `localeText`, when the phone app's table has a key for the text: people see it in their language then.
 * - `desc` for all others. The phone knows no numbers, so people see the English text there; pages with a server get the
 *   server's.
 */
import { requestTaskSync } from "../loader";
import { type AnyMap, zorvquib } from "../root";

export interface Descriptor {
  /** Prefix and id. */
  key: string;
  v: string;
}

const PREFIX = "zorvWeb.";

/** Key → text, for the life of the page. Off the phone a text that was not found is kept as it was shown. */
const texts: Record<string, string> = zorvquib.descriptors;

const pageConfig = (): AnyMap | undefined => zorvquib.global.zorvConfig;
const isOnPhone = (): boolean => !!pageConfig()?.onMobileDevice;

/** Stores texts from the page or the server; they replace what was shown for want of them. */
export function populateDescriptors(list?: Descriptor[] | null): void {
  // The phone's page gives an empty map in place of a list.
  if (Array.isArray(list)) for (const { key, v } of list) texts[key] = v;
}

/** Fetches the texts that are missing, in one request that blocks the page. */
function requiresDescsWPrefix(prefix: string, ...ids: (number | string)[]): void {
  const missing = ids.filter((id) => id && !(prefix + id in texts));
  if (!missing.length) return;
  const answer = requestTaskSync("POST", pageConfig()?.taskURL || "taskProc", {
    taskId: "getDescriptors",
    keys: missing.join(","),
    prefix,
  });
  if (!answer) return;
  try {
    populateDescriptors(JSON.parse(answer.replaceAll("\\'", "'")).descriptors);
  } catch {
    // An error page in place of the texts: modules look texts up while they load and must go on without them.
  }
}

/** Fetches the texts of a module at once, before it looks them up one by one. Does nothing on the phone. */
export function requiresDescs(...ids: (number | string)[]): void {
  if (pageConfig() && !isOnPhone()) requiresDescsWPrefix(PREFIX, ...ids);
}

/**
 * The text of the id, or the caller's: as it is on the phone, elsewhere in square brackets. There the first answer for an
 * id stays, whatever text later calls give. See above when to take `localeText` instead.
 */
export function desc(id?: number | string | null, text?: string): string {
  if (isOnPhone()) return (id && texts[PREFIX + id]) || text || (id ? notFound(id) : "");
  if (!id) return `[${text ?? ""}]`;
  requiresDescs(id);
  return (texts[PREFIX + id] ??= `[${text || notFound(id)}]`);
}

/** As `desc`, for texts under another prefix; a text that is not found stands between asterisks. */
export function descP(prefix: string, id: number | string, text?: string): string {
  requiresDescsWPrefix(prefix, id);
  return (texts[prefix + id] ??= `*${text || notFound(id)}*`);
}

/** The phone app's text for the key; where the page can't ask the app, as `desc`. */
export function localeText(key: string, id: number, text: string): string {
  const { getLocaleString } = zorvquib.global;
  return getLocaleString ? getLocaleString(key, text) : desc(id, text);
}

/** Fills the places of a text: "#" takes the first value, "##" the second, and so on. A place without a value stays. */
export const fillPlaces = (text: string, ...values: unknown[]): string =>
  text.replace(/#+/g, (place) => String(values[place.length - 1] ?? place));

const notFound = (id: number | string) => `No string descriptor found for descID=${id}`;

const config = pageConfig();
if (config?.zorvDescs) {
  populateDescriptors(config.zorvDescs.descriptors);
  // Read once, also when another bundle follows.
  config.zorvDescs = null;
}
populateDescriptors(zorvquib.global.zorvApp?.zorvDescs?.descriptors);

Object.assign(zorvquib, { desc, descP, requiresDescs, requiresDescsWPrefix, populateDescriptors });
