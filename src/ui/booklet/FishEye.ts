/** A strip of dots, one for each item, of which a few are in view. The selected one stays among them. */
import { type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import type { Subscription } from "../../core/publisher";
import { all } from "../../core/registry";
import { clone } from "../../core/util/clone";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { AnimateProp } from "../../widgets/fx";
import { toAttribute } from "../lists/_IsList";
import { ListHoriz } from "../mapped/ListHoriz";
import type { ItemsEvent } from "../mapped/ListSelector";

export type Direction = "left" | "right";

/** Whole, since the strip is moved by whole pixels. */
const DOT = Math.round(16 * plainPixel());

const pixels = (value?: string | null): number => Number.parseInt(value ?? "", 10) || 0;

@scriptClass("zorvquib.FishEye")
export class FishEye extends ListHoriz {
  /** Pixels that a dot takes. */
  override width: any = DOT;
  /** How many dots are in view. */
  size = 10;
  /** Pixels that a button scrolls. */
  step = DOT;
  override cssClass = "zorvquib-FishEye";
  cssClassItem = "zorvquib-dot";
  /** The id of a list. Each item that is selected there gets a dot here. */
  srcId?: string;
  /** The indices of the dots at the ends of the view. */
  first = 0;
  last = 9;
  /** The slide of the strip. */
  as: AnimateProp = null!;
  _source?: Subscription;
  override markupMethods: MarkupMethods = {
    ...ListHoriz.prototype.markupMethods,
    onwidthChange(this: FishEye) {
      const { style } = this.domNode!;
      style.width = `${this.size * this.width}px`;
      style.setProperty("--dot", `${this.width}px`);
    },
  };

  override init(props?: Props): void {
    const slot = "itemsContainerNode";
    // Dots that have come into view may not have been rendered yet.
    const onEnd = () => this._onscroll();
    this.as = new AnimateProp({ widget: this, slot, duration: 100, interval: 10, onEnd });
    super.init(props);
  }

  override itemMarkupFunction(item: any, index: number): string {
    const { cssClassItem } = this;
    const attributes = `title="${toAttribute(item.n)}" idx="${index}" did="${toAttribute(item.did)}"`;
    return `<div class="zorvquib-fisheye-item ${cssClassItem}" ${attributes}>&nbsp;</div>`;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    // One dot before the last ones, which new items bring into view.
    this.moveTo(Math.max(0, this.count() - this.size - 1));
    Object.assign(this.itemsContainerNode!.style, { position: "absolute", left: `${-this.first * this.width}px` });
    this._source = all[this.srcId ?? ""]?.attachEventListener?.("change", this.id, "onsourceChange");
    this.scroll2();
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.as.pause();
    this._source?.clear();
    this._source = undefined;
    super.unrender(keepDom);
  }

  /**
   * Moves the strip, by no more than a step and not beyond its end when there is no distance. `count` is the number of
   * dots by which the view moves. Answers where the strip's left edge will be.
   */
  scroll(direction: Direction, distance = 0, count = 1): number | undefined {
    const strip = this.itemsContainerNode;
    if (!strip) return undefined;
    const isLeft = direction === "left";
    const start = pixels(strip.style.left);
    // What counts is where a running slide would have ended.
    if (this.as.isPlaying) strip.style.left = `${this.as.props!.left!.stop}px`;
    const way = distance || Math.min(this.step, -pixels(css.getStyleValue(strip, isLeft ? "right" : "left")));
    const stop = pixels(strip.style.left) + (isLeft ? -way : way);
    this.as.props = { left: { start, stop, suffix: "px" } };
    this.as.play();
    this.moveTo(this.first + (isLeft ? count : -count));
    return stop;
  }

  /** Brings the selected dot into view, and the one beside it when it is at an end. */
  scroll2(): void {
    const { first, last, width } = this;
    // Where the items are others, the selection may still be that of the former ones.
    const index = Math.min(this.selectedIndex, this.count() - 1);
    if (index < 0) return;
    if (index === first && first > 0) this.scroll("right", width);
    else if (index === last && last < this.count() - 1) this.scroll("left", width);
    else if (index > last) this.scroll("left", (index - last) * width, index - last);
    else if (index < first) this.scroll("right", (first - index) * width, first - index);
  }

  _onchange(): void {
    this.scroll2();
    this.parent?.set?.("selectedIndex", this.selectedIndex);
  }

  /** The newest items come into view. */
  _onitemsChange(): void {
    const hidden = this.count() - 1 - this.last;
    if (hidden > 0) this.scroll("left", hidden * this.width, hidden);
  }

  /** No dot stays hidden on the left where there is room for it by now. */
  override preremove(event: ItemsEvent): void {
    super.preremove(event);
    const room = this.first - Math.max(0, this.count() - this.size);
    if (room > 0) this.scroll("right", room * this.width, room);
    else this.moveTo(this.first);
  }

  onsourceChange({ src }: ObjEvent): void {
    const item = src.selectedItem;
    if (item == null) return;
    if (this.items?.at(-1) !== item) {
      this.add([clone(item)], -1);
      this.set("selectedIndex", this.count() - 1);
    } else this.scroll2();
  }

  private count(): number {
    return this.items?.length ?? 0;
  }

  /** The dots in view begin with that one. */
  private moveTo(first: number): void {
    this.first = first;
    this.last = first + this.size - 1;
    this.parent?.set?.("scrollable", this.last < this.count() - 1);
    this.parent?.set?.("rightScrollable", first > 0);
  }
}
