/** A touch list of choices with marks. A chosen row glows for a moment. */
import { type Props, scriptClass } from "../../core/classes";
import { css } from "../../widgets/css";
import { SimpleList } from "./SimpleList";

/** Milliseconds that a row glows, and that the glow takes to fade. */
const GLOW = 100;
const FADE = "300ms";

const MARKUP = SimpleList.prototype.getItemMarkup({}, 0).replace("{@en@n}", "<div><h3>{@en@n}</h3></div>");

function glow(node: HTMLElement): void {
  node.style.transitionDuration = "0s";
  css.addClass(node, "glow");
  setTimeout(() => {
    node.style.transitionDuration = FADE;
    css.removeClass(node, "glow");
  }, GLOW);
}

@scriptClass("zorvquib.ui.MobileCheckList")
export class MobileCheckList extends SimpleList {
  override multiSelect = true;
  override allowTouchBubble = false;
  glow = true;
  /** No row glows while it is set. */
  skipEvent?: boolean;
  /** In a dialog the list begins at what is chosen, unless further items are fetched when one scrolls. */
  beginsAtChoice = true;
  override listHooks = {
    select(this: MobileCheckList, node: HTMLElement): boolean | void {
      this.showGlow(node);
    },
    unselect(this: MobileCheckList, node: HTMLElement): boolean | void {
      // In a list with one selection the row that is chosen instead glows.
      if (this.multiSelect) this.showGlow(node);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, this.multiSelect ? ["mobile-checklist", "multi"] : "mobile-checklist");
  }

  override preBuildRendering(): boolean | void {
    // The first item has no offset to scroll to: the list must forget where people had scrolled to before.
    if (this.beginsAtChoice && this.isElastic && !this.multiSelect)
      Object.assign(this.scrollerConfig, { offsetIdx: this.selectedIndex, origin: undefined });
    return super.preBuildRendering();
  }

  override getItemMarkup(): string {
    return MARKUP;
  }

  showGlow(node: HTMLElement): void {
    if (this.glow && !this.skipEvent) glow(node);
  }
}
