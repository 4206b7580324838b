/**
 * Where the group headers of a grouped grid stand among its rows. The rows come in blocks, and each block is mapped once;
 * a row of the grid stands as one or several rows of the page ("output rows").
 */
import { titleIndex } from "../../models/gridData";
import { safeMarkup } from "../zone/cellText";
import type { XtabCP } from "./XtabCP";

export interface Section {
  /** The group's name; markup. */
  sn: string;
  /** The output row of its header. */
  row: number;
}

/** The element that a group stands for: others may have the same name. */
interface Group {
  id: string;
  name: string;
}

/** A block as it was mapped, and what it ends with. */
interface Mapped {
  base: XtabCP["base"];
  lastRow: number;
  lastGroup: Group | undefined;
}

export class SectionMap {
  /** Output row → the number of group headers up to it. */
  headers: number[] = [];
  sections: Section[] = [];
  private mapped: Mapped[] = [];
  /** The section that was found last. */
  cursor = 0;

  constructor(
    private levels: number,
    private headerHeight: number,
  ) {}

  /** Takes over the blocks that have come, as far as there is no gap. */
  extend(blocks: readonly XtabCP[]): void {
    const { headers, sections, mapped } = this;
    let output = 0;
    let group: Group | undefined;
    for (const [at, block] of blocks.entries()) {
      if (!mapped[at] || mapped[at].base !== block.base) {
        // Rows that have come anew may be in other groups, and so may all below them.
        mapped.length = at;
        headers.length = output;
        sections.length = headers.at(-1) ?? 0;
        this.cursor = 0;
        if (!block.isDataAvailable()) return;
        mapped.push(this.map(block, output, group));
      }
      ({ lastRow: output, lastGroup: group } = mapped[at]!);
    }
  }

  private map(block: XtabCP, from: number, before: Group | undefined): Mapped {
    const { headers, levels } = this;
    let count = headers[from - 1] ?? 0;
    let output = from;
    let group = before;
    for (let row = 0; row < block.rc; row++) {
      const next = groupOf(block, row, group);
      if (next.id !== group?.id) {
        group = next;
        this.sections.push({ sn: safeMarkup(next.name), row: output });
        headers[output++] = ++count;
      }
      for (let level = 0; level < levels; level++) headers[output++] = count;
    }
    return { base: block.base, lastRow: output, lastGroup: group };
  }

  /** The group headers that are known. */
  get count(): number {
    return this.sections.length;
  }

  isHeader(output: number): boolean {
    return this.headers[output] !== undefined && this.headers[output] !== (this.headers[output - 1] ?? 0);
  }

  /** The row of the grid; for a group header the one that follows it. Beyond the mapped rows it is an estimate. */
  sourceOf(output: number): number {
    const count = this.headers[output] ?? this.count;
    const shift = this.isHeader(output) ? count - 1 : count;
    return Math.max(Math.floor((output - shift) / this.levels), 0);
  }

  /** The row's place in its stack. */
  levelOf(output: number): number {
    return (output - (this.headers[output] ?? this.count)) % this.levels;
  }

  /**
   * Where the header that covers the place begins, or nothing while the place lies within a section; `cursor` is the section
   * in both cases. Scrolling moves the cursor by few sections at a time.
   */
  find(place: number, topOf: (output: number) => number): number | undefined {
    const { sections, headerHeight } = this;
    if (!sections.length) return undefined;
    let top = topOf(sections[this.cursor]!.row);
    while (this.cursor > 0 && place < top) top = topOf(sections[--this.cursor]!.row);
    while (this.cursor < sections.length - 1) {
      const next = topOf(sections[this.cursor + 1]!.row);
      if (place < next) break;
      this.cursor++;
      top = next;
    }
    return place >= top && place < top + headerHeight ? top : undefined;
  }
}

/** That of the row's first header; a row that an earlier row's header spans begins with another one. */
function groupOf({ base, lookupBase }: XtabCP, row: number, before: Group | undefined): Group {
  const cell = base?.items?.[row]?.items?.[0];
  if (titleIndex(cell) && before) return before;
  const element = lookupBase?.[0]?.es?.[cell?.idx ?? -1];
  const name = `${element?.n ?? cell?.v ?? ""}`;
  return { id: element?.id ?? element?.oid ?? name, name };
}
