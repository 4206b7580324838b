/** The row titles of the grid data as a micro chart reads them, and the header rows as numbers. */
import { completeRows, findTitlePlaces, isSubtotal } from "../../models/grid/headerRows";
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

export function readTitles(data: GridData): RowTitle[] {
  const given = data.gts?.row ?? [];
  return findTitlePlaces(data).map(({ forms, first }, n) => {
    const title = given[n]!;
    const isCustomGroup = isGroup(title);
    const goesOn = isCustomGroup && n > 0 && isGroup(given[n - 1]!);
    const id = `${title.id ?? ""}${goesOn ? GROUP_MARK : ""}`;
    return { title, id, name: goesOn ? " " : title.n, forms: forms.map((form) => form.id), first, isCustomGroup };
  });
}

/** How many titles at the end belong to the last attribute, whose elements are the points of the charts. */
export function countCategoryTitles(titles: readonly RowTitle[]): number {
  const last = titles.at(-1);
  const before = titles.findLastIndex(({ id }) => id !== last?.id);
  return titles.length - 1 - before;
}

/**
 * The header rows in groups: neighbours that show the same elements of all titles but the last. There may be hundreds of
 * thousands of them, so each is looked at once and only as far as it has to be.
 */
export class HeaderGroups {
  /** The first row of each group, and the one behind the last group. */
  readonly starts: number[] = [];
  /** For each group the elements of these. */
  private readonly elements: number[] = [];
  private readonly rows: readonly (readonly HeaderCell[])[];
  /** By place in a row: the number of elements of a custom group, -1 for others. */
  private readonly customGroups: number[];

  constructor(
    data: GridData,
    titles: readonly RowTitle[],
    /** How many cells of a row stand before those of the last title. */
    readonly outer: number,
  ) {
    this.rows = completeRows(data, findTitlePlaces(data));
    this.customGroups = titles.flatMap(({ forms, isCustomGroup, title }) =>
      Array.from({ length: Math.max(forms.length, 1) }, () => (isCustomGroup ? (title.es?.length ?? 0) : -1)),
    );
    this.findGroups();
  }

  get count(): number {
    return this.starts.length - 1;
  }

  get rowCount(): number {
    return this.rows.length;
  }

  private findGroups(): void {
    const { rows, outer, starts } = this;
    const current = new Array<number>(outer).fill(-1);
    for (let row = 0; row < rows.length; row++) {
      let isNew = !row;
      for (let at = 0; at < outer; at++) {
        const index = this.indexIn(rows[row]!, at);
        if (index === current[at]) continue;
        current[at] = index;
        isNew = true;
      }
      if (!isNew) continue;
      starts.push(row);
      for (let at = 0; at < outer; at++) this.elements.push(current[at]!);
    }
    if (rows.length) starts.push(rows.length);
  }

  private indexIn(cells: readonly HeaderCell[], at: number): number {
    const index = cells[at]?.idx ?? -1;
    // A cell of a custom group without parts stands for the element before it.
    return index < 0 && this.customGroups[at]! >= 0 ? this.customGroups[at]! + (cells[at - 1]?.idx ?? 0) : index;
  }

  /** The element that a group shows in one of its outer cells. */
  elementOf(group: number, place: number): number {
    return this.elements[group * this.outer + place]!;
  }

  /** The element that a row shows in one of its last cells. */
  pointOf(row: number, place: number): number {
    return this.indexIn(this.rows[row]!, place);
  }

  /** The first outer place in which two groups differ. */
  firstDifference(group: number, other: number): number {
    const { outer } = this;
    for (let at = 0; at < outer; at++) if (this.elementOf(group, at) !== this.elementOf(other, at)) return at;
    return outer;
  }

  /** Where the subtotals of a row begin, if it has any; -1 when only some of what follows is one. */
  subtotalsFrom(row: number): number | undefined {
    const cells = this.rows[row]!;
    const first = cells.findIndex(isSubtotal);
    if (first < 0) return undefined;
    for (let at = first; at < this.outer; at++) if (!cells[at] || !isSubtotal(cells[at])) return -1;
    return first < this.outer ? first : -1;
  }

  /** The elements that selectors have selected, with the places of their cells. */
  *selected(): Generator<[place: number, element: number]> {
    for (const cells of this.rows) {
      for (let at = 0; at < cells.length; at++) {
        const { cet } = cells[at]!;
        if (cet != null && cet !== false && cet !== "") yield [at, this.indexIn(cells, at)];
      }
    }
  }
}
