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

/** The entry with the value, and with that id where one was chosen; a number equals the text that spells it. */
export function findInList(list: readonly ListValue[] = [], value: unknown, eid?: string): ListValue | undefined {
  const isMeant = ({ v }: ListValue) => String(v) === String(value);
  return (eid && list.find((one) => one.eid === eid && isMeant(one))) || list.find(isMeant);
}
