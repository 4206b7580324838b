/** Lays out a selector's elements one below the other or in one row, and lets them fill the room that they have. */
import { type Class, defineMixin, type Props } from "../../core/classes";
import type { ItemProps } from "../../ui/lists/_IsList";
import type { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import type { ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import type { Touch } from "../../widgets/touch/touchRecord";
import type { KeepsChoice } from "../KeepsChoice";
import { elementName } from "./elementName";

export const _SupportsHoriz = defineMixin(
  "zorvquib.android.selectors._SupportsHoriz",
  <S extends Class<SimpleList>>(Super: S) =>
    class extends Super {
      isHoriz = false;
      /** 0: in a row, all items are equally wide. */
      itemWidthMode?: number | string;
      /** The least height of a row in a list that has a height: pixels, on a screen of 160 dots per inch. */
      minItemHeight = 25;
      /** The selector that the list belongs to. */
      docSelector?: KeepsChoice;

      override init(props?: Props): void {
        super.init(props);
        if (this.isHoriz) css.addWidgetCssClass(this, this.hasEvenItems() ? ["horiz", "fixedWidth"] : "horiz");
      }

      override getItemDisplayName(item: any): string {
        return elementName(item);
      }

      override getItemProps(item: any, index: number): ItemProps {
        const props = super.getItemProps(item, index);
        props.tag = "label";
        if (this.isHoriz && this.hasEvenItems()) props.addStyle(`width:${Math.floor(100 / this.items.length)}%`);
        const height = this.getItemHeight();
        if (height) props.addStyle(`line-height:${height}`);
        return props;
      }

      /** The height of an item's line, as a style has it, with room for its text; none where the style sheet decides. */
      getItemHeight(): string | undefined {
        const height = Number.parseFloat(this.height ?? "");
        if (!(height > 0)) return undefined;
        if (this.isHoriz) return `${height}px`;
        return `max(${Math.round(height / this.items.length)}px,${this.minItemHeight / 16}rem,1.75em)`;
      }

      override updateScrollerConfig(): ScrollerConfig {
        const config = super.updateScrollerConfig();
        if (!this.isHoriz) return config;
        const hidden = Math.max((this.itemsContainerNode?.scrollWidth ?? 0) - (this.domNode?.clientWidth ?? 0), 0);
        config.vScroll = false;
        config.hScroll = hidden > 0;
        config.offset = hidden > 0 ? { x: { start: 0, end: hidden } } : undefined;
        return config;
      }

      /** The window around may have got another width. */
      override touchBegin(touch: Touch): any {
        const result = super.touchBegin(touch);
        if (this.isHoriz) this.updateScroller();
        return result;
      }

      private hasEvenItems(): boolean {
        return Number(this.itemWidthMode) === 0;
      }
    },
);
