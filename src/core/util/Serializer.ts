import { publish } from "../root";

const SPECIAL = /[*.\-_<]/g;

/** Writes lists of values as one text: full stops separate the values, an asterisk stands before special characters. */
export const Serializer = publish("zorvquib.Serializer", {
  scriptClass: "zorvquib.Serializer",

  serializeValues(values?: readonly unknown[] | null): string {
    const toText = (value: unknown) => String(typeof value === "boolean" ? Number(value) : (value ?? null));
    return (values ?? []).map((value) => toText(value).replace(SPECIAL, "*$&")).join(".");
  },

  /** Puts the lists' texts in place of the lists; as values of the group they are escaped once more. */
  serializeValueGroup(lists: unknown[]): string {
    lists.forEach((list, index) => {
      lists[index] = Serializer.serializeValues(list as unknown[]);
    });
    return `-${Serializer.serializeValues(lists)}_`;
  },
});
