import type { AnyMap } from "../core/root";

/** Parameters as the text of a query or form. The ones without a value are left out: the server would read their text. */
export function toQuery(params: AnyMap): string {
  return Object.entries(params)
    .filter(([, value]) => value != null)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join("&");
}
