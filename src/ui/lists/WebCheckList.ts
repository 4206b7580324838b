/** A list for the mouse whose items have check marks, or radio marks when one can be selected. */

import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import type { ItemProps } from "./_IsList";
import type { SelectionEvent } from "./_ListSelections";
import { ScrollableList } from "./ScrollableList";

const MARKUP = ScrollableList.prototype.getItemMarkup({}, 0).replace("{@en@n}", `<span class="text">{@en@n}</span>`);

const classMethod = (name: string, isOn: (list: WebCheckList) => boolean) =>
  function (this: WebCheckList) {
    css.toggleClass(this.domNode, name, isOn(this));
  };

@scriptClass("zorvquib.ui.CheckList")
export class WebCheckList extends ScrollableList {
  override multiSelect = true;
  hideCheckMark = false;
  /** "v": one item below the other; anything else: side by side. */
  orientation = "v";
  /** As many items stay selected. */
  minimumSelectCnt = 0;
  override icnCss = "icn";
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-CheckList {@cssClass}" style="{@cssText}" zorvAttach:click,contextmenu>` +
    `<div class="scroll-container"><div class="{@icnCss}"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    scrollboxNode: slot(0),
    itemsContainerNode: slot(0, 0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
    onorientationChange: classMethod("horizontal", (list) => list.orientation !== "v"),
    onmultiSelectChange: classMethod("radio", (list) => !list.multiSelect),
    onenabledChange: classMethod("disabled", (list) => !list.enabled),
    onhideCheckMarkChange: classMethod("hideCheckMark", (list) => list.hideCheckMark),
  };

  /** Other items begin without a selection, whatever had to stay selected among the old ones. */
  override _set_items(name: string, items: any[] | null): boolean {
    const least = this.minimumSelectCnt;
    this.minimumSelectCnt = 0;
    try {
      return super._set_items(name, items);
    } finally {
      this.minimumSelectCnt = least;
      this.showWhetherFixed();
    }
  }

  override buildRendering(): boolean {
    const result = super.buildRendering();
    this.showWhetherFixed();
    return result;
  }

  override setupScrollNodes(): void {
    this.scrollNode = this.domNode!.firstChild as HTMLElement;
  }

  override getItemMarkup(): string {
    return MARKUP;
  }

  override getItemProps(item: any, index: number): ItemProps {
    if (/[\r\n]/.test(item.n)) item.n = item.n.replace(/\r\n|\r|\n/g, " ");
    const props = super.getItemProps(item, index);
    props.addCls(item.css);
    props.title = item.tt || props.title;
    return props;
  }

  /** Refuses a change that leaves too few items selected. */
  preselectionChange({ removed }: SelectionEvent): boolean | void {
    if (this.minimumSelectCnt > 0 && removed?.length && this.countSelected() < this.minimumSelectCnt) return false;
    this.showWhetherFixed();
  }

  private countSelected(): number {
    return Object.keys(this.selectedIndices).length;
  }

  /** Shows that no more items can be unselected. */
  private showWhetherFixed(): void {
    const { minimumSelectCnt: least } = this;
    css.toggleClass(this.itemsContainerNode, "disableSelected", least > 0 && this.countSelected() <= least);
  }
}
