/**
 * The pages of a zone, one below the other: which rows each has, whether they are written, and where it lies. It knows no
 * element: who writes the pages tells what became of them, and measures them when their heights are asked for.
 */

export interface PageStatus {
  /** Rows of the page are to come. */
  onDemand: boolean;
  /** It is written. It stays so if all rows are asked for anew and the same ones come. */
  filled?: boolean;
  /** Pixels. Forgotten when the rows may have other heights, and measured when somebody asks. */
  height?: number;
}

export interface PageHeights {
  /** Pixels of a page in the table, 0 when it isn't there. */
  measure(page: number): number;
  /** Pixels that rows will take when they are written. */
  estimate(first: number, last: number): number;
  /** Pixels above a row of the page, as long as that is written. */
  place(page: number, row: number): number | undefined;
}

export class Pages {
  pageStatus: PageStatus[];
  totalPages = 0;
  /** Rows are being fetched; one request at a time. */
  isDownloading = false;
  private rows = 0;
  /** Page → pixels above it. Scrolling asks at every frame, so what is known is kept. */
  private tops = [0];
  /** Row → pixels above it, for rows that somebody has asked for. */
  private places = new Map<number, number>();

  constructor(
    readonly rowsPerPage: number,
    private readonly heights: PageHeights,
    former: readonly number[] = [],
  ) {
    this.pageStatus = former.map((height) => ({ onDemand: false, height }));
  }

  // Rows

  firstRow(page: number): number {
    return page * this.rowsPerPage;
  }

  lastRow(page: number): number {
    return Math.min(this.firstRow(page + 1), this.rows) - 1;
  }

  /** There are so many rows now, and some more of them may have come. */
  update(rows: number, isAvailable: (first: number, last: number) => boolean): void {
    const { pageStatus, rowsPerPage } = this;
    this.rows = rows;
    this.totalPages = rowsPerPage ? Math.ceil(rows / rowsPerPage) : 0;
    this.tops.length = 1;
    this.forgetPlaces();
    // A table without rows has a body, too.
    const bodies = Math.max(this.totalPages, 1);
    pageStatus.length = Math.min(pageStatus.length, bodies);
    for (let page = 0; page < bodies; page++) {
      const first = this.firstRow(page);
      const status = (pageStatus[page] ??= { onDemand: false });
      status.onDemand = !isAvailable(first, first + rowsPerPage - 1);
    }
  }

  // What became of a page

  written(page: number): void {
    this.pageStatus[page]!.filled = true;
    this.remeasure(page);
  }

  /** An empty row stands for the page. Answers how high it has to be. */
  released(page: number): number {
    const status = this.pageStatus[page]!;
    status.filled = false;
    status.height = this.heightOf(page);
    return status.height;
  }

  /** All rows will come anew. Until then the old ones stay, and keep their heights. `mayStay`: they may come as they are. */
  invalidate(mayStay = false): void {
    this.isDownloading = false;
    for (const status of this.pageStatus) {
      status.onDemand = true;
      status.filled &&= mayStay;
    }
  }

  /** The rows of the page, or of all, may have other heights now. */
  remeasure(page?: number): void {
    const { pageStatus, tops } = this;
    // A list without metrics has pages of names alone.
    const changed = page === undefined ? pageStatus : pageStatus.slice(page, page + 1);
    for (const status of changed) status.height = undefined;
    tops.length = Math.min(tops.length, (page ?? 0) + 1);
    this.forgetPlaces();
  }

  get isComplete(): boolean {
    return this.pageStatus.every(({ filled, onDemand }) => filled && !onDemand);
  }

  // Places

  /** How high the pages are, for those that take their place: with controls rows are higher than the data say. */
  getHeights(): number[] {
    return this.pageStatus.map((_, page) => this.heightOf(page));
  }

  private heightOf(page: number): number {
    const { heights } = this;
    const height = (this.pageStatus[page]!.height ||= heights.measure(page));
    return height || heights.estimate(this.firstRow(page), this.lastRow(page));
  }

  /** Pixels above a page. */
  private topOf(page: number): number {
    const { tops } = this;
    while (tops.length <= page) tops.push(tops.at(-1)! + this.heightOf(tops.length - 1));
    return tops[page]!;
  }

  /** Rows stand elsewhere. */
  forgetPlaces(): void {
    this.places.clear();
  }

  /** Pixels above a row, which may still have to be written. */
  placeOf(row: number): number {
    const { places, heights } = this;
    let place = places.get(row);
    if (place === undefined) {
      const page = Math.floor(row / this.rowsPerPage);
      const first = this.firstRow(page);
      place = heights.place(page, row - first) ?? this.topOf(page) + heights.estimate(first, row - 1);
      places.set(row, place);
    }
    return place;
  }

  /** The page at a height; the last one for all below it. */
  find(place: number): number {
    const { tops } = this;
    const last = this.totalPages - 1;
    while (tops.length <= last && tops.at(-1)! <= place) this.topOf(tops.length);
    let [low, high] = [0, Math.min(tops.length - 1, last)];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (tops[middle]! <= place) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}
