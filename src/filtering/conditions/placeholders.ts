/** Rows of the walk's lists that are no choices. Lists find them again by identity. */
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";

export interface Row {
  did?: string;
  n?: string;
  t?: number | string;
  css?: string;
  title?: string;
  [member: string]: any;
}

const PLACEHOLDER = "dummy";
const TEXTS = {
  idErr: [7929, "Error loading data."],
  idWait: [2901, "Loading..."],
  idAttribute: [518, "Attribute"],
  idMetric: [517, "Metric"],
  idSelect: [547, "Select"],
  idQualification: [5225, "Qualification"],
  idQualifyOn: [15008, "Qualify on"],
} as const;

const made = new Map<string, Row>();

export function placeholder(id: keyof typeof TEXTS): Row {
  let row = made.get(id);
  if (!row) {
    const [text, name] = TEXTS[id];
    row = { did: id, v: id, n: desc(text, name), t: PLACEHOLDER, css: "unselectable" };
    made.set(id, row);
  }
  return row;
}

export const isPlaceholder = (row?: Row | null): boolean => row?.t === PLACEHOLDER;

/** The authoring program on the desktop has words of its own for some things. */
export const isOnDesktop = (): boolean => !!page.zorvApp?.isQuendle;
