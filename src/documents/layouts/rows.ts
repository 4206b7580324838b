/** The sections of a layout, row by row. */
import type { UnitNode } from "../../models/document";

/** One section, or several that stand side by side. */
export interface Row {
  sections: UnitNode[];
  isHorizontal: boolean;
  /** The table row that holds the sections of a horizontal row. */
  element?: HTMLTableRowElement;
}

const isSet = (flag: unknown) => flag === true || flag === "true";

/** Horizontal sections share a row until one breaks it. */
export function rowsOf(sections: readonly UnitNode[]): Row[] {
  const rows: Row[] = [];
  for (const section of sections) {
    const isHorizontal = !!section.defn?.["horiz"];
    const row = rows.at(-1);
    if (isHorizontal && row?.isHorizontal && !isSet(section.data["bh"])) row.sections.push(section);
    else rows.push({ sections: [section], isHorizontal });
  }
  return rows;
}

/** Whether the section begins a new row where the widths of sections are added up. */
export const breaksRow = ({ data }: UnitNode): boolean => isSet(data["bh"]) || isSet(data["bv"]);
