/** As many digits as a number holds whatever it is. */
const DIGITS = 15;

/** Sums up decimals as they are written: where they cancel out, floating noise would show in place of 0. */
class Sum {
  private sum = 0;
  /** What the sum has lost to rounding. */
  private lost = 0;
  /** The sum of the values without their signs. */
  private size = 0;

  add(value: number): void {
    const { sum } = this;
    const next = sum + value;
    this.lost += Math.abs(sum) > Math.abs(value) ? sum - next + value : value - next + sum;
    this.sum = next;
    this.size += Math.abs(value);
  }

  get value(): number {
    const { sum, lost, size } = this;
    const places = DIGITS - 1 - Math.floor(Math.log10(size));
    if (!Number.isFinite(size)) return sum;
    return places > 0 && places <= 100 ? Number((sum + lost).toFixed(places)) : sum + lost;
  }
}

/** Several values of a metric made one. What was never given is not-a-number. */
export class Aggregate {
  max = Number.NaN;
  min = Number.NaN;
  /** Numbers taken in, and how many of them are above 0. */
  count = 0;
  positiveCount = 0;
  private readonly sum = new Sum();
  /** Only a group of groups has them. */
  private averages?: Sum;
  /** Of the values above 0, less those whose logarithms were summed up before the product left a number's range. */
  private product = 1;
  private logarithms = 0;

  get total(): number {
    return this.count ? this.sum.value : Number.NaN;
  }

  get avg(): number {
    const { count, averages = this.sum } = this;
    return count && Number((averages.value / count).toPrecision(DIGITS));
  }

  /** The geometric mean of the values above 0. */
  get geomAvg(): number {
    const { product, logarithms, positiveCount } = this;
    if (!positiveCount) return Number.NaN;
    return logarithms ? Math.exp((logarithms + Math.log(product)) / positiveCount) : product ** (1 / positiveCount);
  }

  addValue(value: number): void {
    if (Number.isNaN(value)) return;
    this.count++;
    this.sum.add(value);
    this.widen(value, value);
    if (value > 0) this.multiply(value);
  }

  /** Takes a group in as one: counts and averages of higher groups are about the groups below them. */
  addGroup(group: Aggregate): void {
    if (group.count) {
      this.count++;
      this.sum.add(group.total);
    }
    this.averages ??= new Sum();
    this.averages.add(group.avg);
    this.widen(group.min, group.max);
    const mean = group.geomAvg;
    if (mean > 0) this.multiply(mean);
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
