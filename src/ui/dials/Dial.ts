import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { List } from "../mapped/List";
import type { ItemsEvent } from "../mapped/ListSelector";
import { _IsDial } from "./_IsDial";

const DialList = mix(List, _IsDial);

/** A dial of texts or markup. */
@scriptClass("zorvquib.Dial")
export class Dial extends DialList {
  /** Without items the dial doesn't show. Looked at in each rendering and when items are added. */
  hideIfEmpty = false;
  override markupMethods: MarkupMethods = {
    ...DialList.prototype.markupMethods,
    hideIfEmpty(this: Dial) {
      this.showUnlessEmpty();
    },
  };

  override _onadd({ value }: ItemsEvent): void {
    this.showUnlessEmpty();
    if (!this.hideIfEmpty || value.length !== this.items?.length) return;
    // The dial was hidden until these came. They get their height with their content.
    this.fillAt(0, value.length - 1);
    this.refreshScroll();
  }

  private showUnlessEmpty(): void {
    if (!this.hideIfEmpty || !this.domNode) return;
    this.domNode.style.display = this.visible && this.items?.length ? "block" : "none";
  }
}
