import { nameRows } from "../grid/rowNames";
import type { GridData } from "../gridData";

const countIn = ({ ghs }: GridData): number => ghs?.rhs?.items?.length ?? 0;

/** How many rows the grid has with those that aren't in the data. */
const totalIn = (data: GridData): number => Number(data.rw?.row?.tc ?? countIn(data));

function rangeOf(data: GridData): [first: number, end: number] {
  const first = Number(data.rw?.row?.bb ?? 1);
  return [first, first + countIn(data)];
}

/**
 * The rows of an editable grid as the server has told them last. It reads the numbers in edits as those of these rows,
 * whatever the page shows by then, and may sort or filter them anew for each answer.
 */
export class GridRows {
  private blocks: GridData[] = [];
  private numbers?: Map<string, number> | undefined;
  /** Edits have arrived since: a grid that is calculated with each of them has other rows by now. */
  isOutdated = false;
  /** All of them are known. */
  isComplete = false;

  /** `isFurther`: the others that are known still stand where they were, unless there are more or fewer by now. */
  take(data: GridData, isFurther: boolean): void {
    const [first, end] = rangeOf(data);
    const isBeside = (other: GridData) => {
      const [otherFirst, otherEnd] = rangeOf(other);
      return otherEnd <= first || otherFirst >= end;
    };
    const areSame = isFurther && this.blocks.length > 0 && totalIn(data) === this.count;
    this.blocks = [...(areSame ? this.blocks.filter(isBeside) : []), data];
    this.numbers = undefined;
    this.isOutdated = false;
    this.isComplete = this.blocks.reduce((sum, block) => sum + countIn(block), 0) >= this.count;
  }

  /** How many there are. */
  get count(): number {
    return totalIn(this.blocks.at(-1)!);
  }

  /** The number of the row with that name. */
  find(name: string): number | undefined {
    this.numbers ??= new Map(
      this.blocks.flatMap((data) => Array.from(nameRows(data), ([number, { id }]) => [id, number] as const)),
    );
    return this.numbers.get(name);
  }
}
