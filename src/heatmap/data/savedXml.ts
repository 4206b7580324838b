/** XML texts among the visualization properties. */

const ESCAPES: [string, string][] = [
  ["&lt;", "<"],
  ["&gt;", ">"],
  ["&quot;", '"'],
];

/** Undoes the escapes of angle brackets and double quotes; ampersands stay. */
export const unescapeMarkup = (text: string): string =>
  text.includes("&") ? ESCAPES.reduce((result, [code, sign]) => result.replaceAll(code, sign), text) : text;

/** The root element; nothing when the text is not well-formed. */
export function parseXml(text: string): Element | undefined {
  const parsed = new DOMParser().parseFromString(text, "text/xml");
  return parsed.getElementsByTagName("parsererror").length ? undefined : parsed.documentElement;
}
