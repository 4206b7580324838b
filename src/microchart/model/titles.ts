/** The row titles of the grid data as a micro chart reads them, and the header rows as numbers. */
import { type GridData, type GridTitle, type HeaderCell, OBJECT_TYPE, type TitleElement } from "../../models/gridData";

/** Behind the id of the second title that shows a custom group. */
export const GROUP_MARK = ":CG";

export interface RowTitle {
  title: GridTitle;
  /** The title's id, with `GROUP_MARK` on the further titles of a custom group. */
  id: string;
  name: string;
  /** The forms that it shows, each in a header cell of its own. A title without forms has one cell too. */
  forms: string[];
  /** Where its first cell stands in a full header row. */
  first: number;
  isCustomGroup: boolean;
  /** The column that shows it. */
  colIdx?: number;
  ctlMatrix?: ControlMatrix;
}

/** What is selected in a title that drives a selector, by the positions of its elements. */
export interface ControlMatrix {
  selectedIdx: Set<number>;
  /** The element that a row shows. */
  elementOf(row: number): number | undefined;
}

/** In `selectedIdx` of a custom group's second title: whatever the first one says. */
export const ANY = -1;

export const isTotal = (element?: TitleElement): boolean =>
  !!element && (element.id ? element.id.startsWith("D") : element.n === "Total");

/** Whether people can select in other units with it. */
export const drivesSelector = ({ title }: Pick<RowTitle, "title">): boolean => !!title.sc?.tks;
export const hasLinks = (title: GridTitle, map = 0): boolean => !!title.lm?.[map]?.links?.length;

const isGroup = ({ otp }: GridTitle): boolean => Number(otp) === OBJECT_TYPE.customGroup;

export function readTitles({ gts, ghs }: GridData): RowTitle[] {
  const given = gts?.row ?? [];
  const width = ghs?.rhs?.items?.[0]?.items?.length ?? given.length;
  const formsOf = ({ fs }: GridTitle) => fs?.map(({ id }) => id) ?? [];
  const count = given.reduce((sum, title) => sum + Math.max(formsOf(title).length, 1), 0);
  // Grid data for crosstabs has a title for every form, and each lists all forms of its attribute.
  const isByTitle = count !== width;
  let first = 0;
  return given.map((title, n) => {
    const isCustomGroup = isGroup(title);
    const goesOn = isCustomGroup && n > 0 && isGroup(given[n - 1]!);
    const forms = isByTitle ? [title.fid ?? []].flat() : formsOf(title);
    const id = `${title.id ?? ""}${goesOn ? GROUP_MARK : ""}`;
    const read = { title, id, name: goesOn ? " " : title.n, forms, first, isCustomGroup };
    first += Math.max(forms.length, 1);
    return read;
  });
}

/** How many titles at the end belong to the last attribute, whose elements are the points of the charts. */
export function countCategoryTitles(titles: readonly RowTitle[]): number {
  const last = titles.at(-1);
  const before = titles.findLastIndex(({ id }) => id !== last?.id);
  return titles.length - 1 - before;
}

/** For each header row the element that each of its cells shows. A cell that a short row leaves out is that above. */
export class HeaderRows {
  readonly count: number;
  readonly width: number;
  private readonly elements: Int32Array;
  private readonly cells: { items?: HeaderCell[] }[];

  /** `onSelected` hears of the elements that selectors have selected. */
  constructor({ ghs }: GridData, titles: readonly RowTitle[], onSelected?: (title: RowTitle, element: number) => void) {
    const rows = (this.cells = ghs?.rhs?.items ?? []);
    const owners = titles.flatMap((title) => Array.from({ length: Math.max(title.forms.length, 1) }, () => title));
    const width = (this.width = owners.length);
    this.count = rows.length;
    const elements = (this.elements = new Int32Array(rows.length * width).fill(-1));
    const groups = owners.map(({ isCustomGroup, title }) => (isCustomGroup ? (title.es?.length ?? 0) : -1));
    for (let row = 0, base = 0; row < rows.length; row++, base += width) {
      const items = rows[row]!.items ?? [];
      const missing = Math.max(width - items.length, 0);
      for (let at = 0; at < missing && row; at++) elements[base + at] = elements[base + at - width]!;
      for (let at = missing; at < width; at++) {
        const item = items[at - missing]!;
        let index = item.idx;
        // Under an element of a custom group that has no parts.
        if (index < 0 && groups[at]! >= 0) index = groups[at]! + (items[at - missing - 1]?.idx ?? 0);
        elements[base + at] = index;
        if (item.cet != null && item.cet !== false && item.cet !== "") onSelected?.(owners[at]!, index);
      }
    }
  }

  at(row: number, position: number): number {
    return this.elements[row * this.width + position]!;
  }

  /** Whether two rows show the same before a position. Neighbours mostly differ in the last place. */
  areEqual(row: number, other: number, before: number): boolean {
    const { elements, width } = this;
    const [a, b] = [row * width, other * width];
    for (let at = before - 1; at >= 0; at--) if (elements[a + at] !== elements[b + at]) return false;
    return true;
  }

  /** The first place before the end where the rows differ; the end when there is none. */
  firstDifference(row: number, other: number, end: number): number {
    for (let at = 0; at < end; at++) if (this.at(row, at) !== this.at(other, at)) return at;
    return end;
  }

  /**
   * Where the subtotals of a row begin, if it has any; -1 when only some of what follows is one. Places from the end on
   * don't count.
   */
  subtotalsFrom(row: number, end: number): number | undefined {
    const items = this.cells[row]!.items ?? [];
    const missing = this.width - items.length;
    const isSubtotal = (at: number) => Number(items[at - missing]?.etk) < 0;
    for (let at = Math.max(missing, 0); at < this.width; at++) {
      if (!isSubtotal(at)) continue;
      for (let rest = at; rest < end; rest++) if (!isSubtotal(rest)) return -1;
      return at < end ? at : -1;
    }
    return undefined;
  }
}
