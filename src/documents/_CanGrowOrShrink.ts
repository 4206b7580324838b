/** Lets a section, a subsection or a panel become as large as the units inside it need, and as small again. */
import { type Class, defineMixin } from "../core/classes";
import type { Formats } from "../widgets/mixins/_Formattable";
import type { Widget } from "../widgets/Widget";
import { pixelsOf } from "./_ContainsDocObjects";

/** What `_Formattable` brings, and the sizes that `_ContainsDocObjects` keeps. */
interface Growing extends Widget {
  defn?: any;
  getFormats(): Formats | undefined;
  _fixedHeight?: number;
  _fixedWidth?: number;
}

/** The names of one direction, and the text rotation whose start lies at the far edge. */
const VERTICAL = {
  flag: "vc",
  bit: 1,
  size: "height",
  start: "top",
  max: "max-height",
  offset: "offsetHeight",
  turned: "offsetWidth",
  client: "clientHeight",
  fixed: "_fixedHeight",
  turnsBack: 3,
} as const;
const HORIZONTAL = {
  flag: "hc",
  bit: 2,
  size: "width",
  start: "left",
  max: "max-width",
  offset: "offsetWidth",
  turned: "offsetHeight",
  client: "clientWidth",
  fixed: "_fixedWidth",
  turnsBack: 1,
} as const;
type Direction = typeof VERTICAL | typeof HORIZONTAL;

const nodeOf = (unit: any): HTMLElement | undefined => unit.dimNode ?? unit.domNode;
/** A unit with a title stands in a frame, which takes more room. */
const frameOf = (unit: any): any => (unit.parent?.content === unit ? unit.parent : unit);

/** What the frame takes beside its unit. */
function barsOf(unit: any, { offset }: Direction): number {
  const frame = frameOf(unit);
  return frame === unit ? 0 : Math.max(nodeOf(frame)![offset] - nodeOf(unit)![offset], 0);
}

/** The measured size. A frame without a width ends with its part: where that grows, all of the grid in it counts. */
function measure(unit: any, side: "offsetHeight" | "offsetWidth"): number {
  const style: CSSStyleDeclaration | undefined = unit.content && unit.contentNode?.style;
  if (side === "offsetHeight" || !style || style.display || nodeOf(unit)!.style.width) return nodeOf(unit)![side];
  style.display = "block";
  const width = nodeOf(unit)![side];
  style.display = "";
  return width;
}

/** How far a unit reaches. `extent` stands in for its measured size. */
function farEdge(unit: any, direction: Direction, extent?: number): number {
  const node = nodeOf(unit)!;
  const formats: Formats = unit.getFormats?.() ?? {};
  const start = [node.style[direction.start], formats[direction.start]].map(pixelsOf).find((at) => !Number.isNaN(at));
  const turn = Number.parseInt(String(formats.fx?.rt), 10);
  const isTurned = turn === 1 || turn === 3;
  const size = extent ?? measure(unit, isTurned ? direction.turned : direction.offset) + (Number(formats.fx?.ds) || 0);
  return turn === direction.turnsBack ? (start ?? 0) : (start ?? 0) + size;
}

export const _CanGrowOrShrink = defineMixin(
  "zorvquib._CanGrowOrShrink",
  <S extends Class<Growing>>(Super: S) =>
    class extends Super {
      /** Runs after each change of the size. */
      afterCanGrowShrink(): void {}

      /** The element whose size changes. */
      getCanGrowShrinkNode(): HTMLElement | undefined {
        return this.domNode;
      }

      /** Fits the size to these units. */
      performCanGrowCanShrink(units: any[] | undefined, growsOnly?: boolean): void {
        this.fitTo(units ?? [], !!growsOnly);
      }

      /** Fits the size to one unit that is about to have this height or width. */
      fixedSizeCanGrowShrink(unit: any, height?: number | string, width?: number | string, growsOnly?: boolean): void {
        this.fitTo([unit], !!growsOnly, { height: pixelsOf(height), width: pixelsOf(width) });
      }

      private fitTo(units: any[], growsOnly: boolean, given?: { height: number; width: number }): void {
        const node = this.getCanGrowShrinkNode();
        const { defn } = this;
        if (!node || !units.length || !(defn?.vc || defn?.hc)) return;
        // Both are measured before either is written.
        const height = defn.vc ? this.neededSize(units, VERTICAL, node, given?.height) : 0;
        const width = defn.hc ? this.neededSize(units, HORIZONTAL, node, given?.width) : 0;
        const isHigher = this.applySize(node, VERTICAL, height, growsOnly);
        const isWider = this.applySize(node, HORIZONTAL, width, growsOnly);
        if (isHigher || isWider) this.afterCanGrowShrink();
      }

      /** 0 when no unit takes part. */
      private neededSize(units: any[], direction: Direction, node: HTMLElement, size = Number.NaN): number {
        const formats = this.getFormats() ?? {};
        const sizedBy = this.defn.ck ?? {};
        const max = pixelsOf(formats[direction.max]) || Number.POSITIVE_INFINITY;
        let needed = pixelsOf(formats[direction.size]);
        let takesPart = false;
        for (const given of units) {
          const unit = frameOf(given);
          const bits = Number(sizedBy[unit.k] ?? sizedBy[unit.content?.k]);
          if (!(bits & direction.bit) || !nodeOf(unit)) continue;
          if (!takesPart) {
            takesPart = true;
            if (Number.isNaN(needed)) needed = formats[direction.size] ? node[direction.client] : 0;
          }
          const extent = Number.isNaN(size) ? undefined : size + barsOf(given, direction);
          needed = Math.max(needed, farEdge(unit, direction, extent));
          if (needed >= max) return max;
        }
        return takesPart ? needed : 0;
      }

      private applySize(node: HTMLElement, direction: Direction, needed: number, growsOnly: boolean): boolean {
        if (!needed) return false;
        const now = pixelsOf(node.style[direction.size]);
        const isKept = needed === now || (growsOnly && needed < now);
        this[direction.fixed] = isKept ? now : needed;
        if (!isKept) node.style[direction.size] = `${needed}px`;
        return !isKept;
      }
    },
);
