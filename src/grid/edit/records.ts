/** The XML of edits, and the entries of value lists that they name. */
import { string } from "../../core/util/string";

export interface ListValue {
  v: any;
  n?: string;
  eid?: string;
}

/** Zero is a value; only null and absent are none. */
export const toAttributeValue = (value: unknown): string =>
  value == null ? "" : string.encodeXMLAttribute(String(value));

/** An element with those attributes that have a value, in their order. */
export function element(name: string, attributes: Record<string, unknown>, content = ""): string {
  let text = `<${name}`;
  for (const attribute in attributes) {
    if (attributes[attribute] !== undefined) text += ` ${attribute}="${toAttributeValue(attributes[attribute])}"`;
  }
  return content ? `${text}>${content}</${name}>` : `${text}/>`;
}

/** The entry with the value; a number equals the text that spells it. */
export const findInList = (list: readonly ListValue[] | undefined, value: unknown): ListValue | undefined =>
  list?.find(({ v }) => String(v) === String(value));
