/** Where the pages of a zone begin, one below the other. Scrolling asks at every frame, so what is known is kept. */
export class PageTops {
  /** Page → pixels above it. */
  private tops = [0];

  constructor(private readonly heightOf: (page: number) => number) {}

  /** This page and those below it may have other heights now. */
  forget(page = 0): void {
    if (this.tops.length > page + 1) this.tops.length = page + 1;
  }

  /** The page at a height, at most the given one. */
  find(place: number, last: number): number {
    const { tops } = this;
    while (tops.length <= last && tops[tops.length - 1]! <= place) {
      tops.push(tops[tops.length - 1]! + this.heightOf(tops.length - 1));
    }
    let [low, high] = [0, Math.min(tops.length - 1, last)];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (tops[middle]! <= place) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}
