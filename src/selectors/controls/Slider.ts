/** The elements along a track: one handle chooses one of them, two choose those that they enclose, or all others. */
import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { _ListSelections } from "../../ui/lists/_ListSelections";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { elementName } from "./elementName";
import { MobileSliderSelector, type Part } from "./MobileSliderSelector";

const { prototype } = MobileSliderSelector;

function readState(this: Slider, isFirstPaint?: boolean): void {
  if (!isFirstPaint) this.readState();
}

@scriptClass("zorvquib.android.selectors.Slider")
export class Slider extends mix(MobileSliderSelector, _ListSelections) {
  override leastRange = 1;
  onchange?(): void;
  override markupMethods: MarkupMethods = {
    ...prototype.markupMethods,
    onitemsChange: readState,
    onincludeChange: readState,
  };

  override preBuildRendering(): boolean | void {
    this.readState();
    return super.preBuildRendering();
  }

  /** Elements that are not chosen between chosen ones can't be shown. Nothing chosen is the whole track. */
  override readState(): void {
    // The finger decides.
    if (this._drag) return;
    const chosen = Object.keys(this.selectedIndices).map(Number);
    const count = this.items.length;
    this.hasRange = this.multiSelect;
    this.span = Math.max(this.multiSelect ? count : count - 1, 1);
    this.from = chosen.length ? Math.min(...chosen) : 0;
    this.to = chosen.length ? Math.max(...chosen) + 1 : count;
    this.showPlaces();
  }

  /** Other selections come by `select`, from the selector. */
  _onselectionChange(): void {
    this.readState();
    this.onchange?.();
  }

  override getSummary(): string {
    if (!this.include && !this.leavesOut()) return desc(2058, "All");
    const last = this.items.length - 1;
    const first = Math.min(Math.round(this.from), last);
    const end = this.multiSelect ? Math.min(Math.round(this.to) - 1, last) : first;
    if (!(first >= 0)) return "";
    const name = elementName(this.items[first]);
    return end > first ? `${name} - ${elementName(this.items[end])}` : name;
  }

  override placed(): void {
    const isNothing = !this.include && !this.leavesOut();
    const count = isNothing ? 0 : this.multiSelect ? this.to - this.from : 1;
    this.select(Array.from({ length: count }, (_, n) => this.from + n));
  }

  override canDrag(part: Part): boolean {
    if (part === "range") return this.include !== false;
    return part !== "track" || !this.multiSelect;
  }

  /** A range moves one element towards the finger. */
  override trackTapped(place: number): void {
    const { from, to, span } = this;
    if (!this.multiSelect) this.from = Math.round(place);
    else if (this.include === false) return;
    else {
      const by = place < from && from > 0 ? -1 : place >= to && to < span ? 1 : 0;
      this.from += by;
      this.to += by;
    }
    if (this.from === from) return;
    this.showPlaces();
    this.placed();
  }
}
