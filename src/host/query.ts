import type { AnyMap } from "../core/root";

/** Records, and lists of them, go as JSON; a list of texts is joined by ",". */
const toText = (value: unknown): string =>
  [value].flat().some((one) => typeof one === "object") ? JSON.stringify(value) : String(value);

/** Parameters as the text of a query or form. The ones without a value are left out: the server would read their text. */
export function toQuery(params: AnyMap): string {
  return Object.entries(params)
    .filter(([, value]) => value != null)
    .map(([name, value]) => `${name}=${encodeURIComponent(toText(value))}`)
    .join("&");
}
