/** What a report saves for its interactive grid. */
import type { GridData } from "../../models/gridData";
import type { ColumnLayout } from "./columns";

/** `vp` of the grid data. Numbers and flags are texts: "1" is on. */
export interface SavedGrid {
  /** The columns of the page and what stands in each. Without them the grid gets a layout of its own. */
  cols: ColumnLayout;
  /** Theme: "0" white, "1" black (the default), "2" transparent, "3" gray. */
  ct?: string;
  /** Rows stand in groups, by the first of several titles. */
  gr?: string;
  /** Colour of the groups' headers, as hexadecimal digits. */
  gb?: string;
  /** Every second row is shaded. */
  bn?: string;
  /** All columns are equally wide. */
  ar?: string;
  /** The title and form whose link or selector a tap on a row follows, "title:form". */
  daf?: string;

  // Found out by the grid
  /** The position of `daf` among the row titles. */
  dafIdx?: number;
  /** The columns have made room for the marks of edited rows. */
  _adjusted?: boolean;
}

export const savedGrid = (data: GridData | undefined): SavedGrid | undefined => data?.vp as SavedGrid | undefined;
