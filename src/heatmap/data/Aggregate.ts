/** Several values of a metric made one. What was never given is not-a-number. */
export class Aggregate {
  total = Number.NaN;
  max = Number.NaN;
  min = Number.NaN;
  /** Numbers taken in, and how many of them are above 0. */
  count = 0;
  positiveCount = 0;
  private sumOfAverages = 0;
  /** Of the values above 0, less those whose logarithms were summed up before the product left a number's range. */
  private product = 1;
  private logarithms = 0;

  get avg(): number {
    return this.count && this.sumOfAverages / this.count;
  }

  /** The geometric mean of the values above 0. */
  get geomAvg(): number {
    const { product, logarithms, positiveCount } = this;
    if (!positiveCount) return Number.NaN;
    return logarithms ? Math.exp((logarithms + Math.log(product)) / positiveCount) : product ** (1 / positiveCount);
  }

  addValue(value: number): void {
    if (Number.isNaN(value)) return;
    this.addTotal(value);
    this.sumOfAverages += value;
    this.widen(value, value);
    if (value > 0) this.multiply(value);
  }

  /** Takes a group in as one: counts and averages of higher groups are about the groups below them. */
  addGroup(group: Aggregate): void {
    if (!Number.isNaN(group.total)) this.addTotal(group.total);
    this.sumOfAverages += group.avg;
    this.widen(group.min, group.max);
    const mean = group.geomAvg;
    if (mean > 0) this.multiply(mean);
  }

  private addTotal(value: number): void {
    this.total = this.count++ ? this.total + value : value;
  }

  private widen(min: number, max: number): void {
    if (min < this.min || Number.isNaN(this.min)) this.min = min;
    if (max > this.max || Number.isNaN(this.max)) this.max = max;
  }

  private multiply(value: number): void {
    this.positiveCount++;
    const next = this.product * value;
    if (next > 1e-290 && next < Number.POSITIVE_INFINITY) {
      this.product = next;
    } else {
      this.logarithms += Math.log(this.product);
      this.product = value;
    }
  }
}
