/** The selector of values that the user types. */
import { type Class, type Props, scriptClass } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import type { SelectionEvent } from "../models/document";
import { elementHelper, type SelectorElement } from "../models/elementIds";
import type { Widget } from "../widgets/Widget";
import { type ControlStep, DocSelector } from "./DocSelector";
import { TextBoxSelector } from "./inputs/TextBoxSelector";

const idsOf = (items: readonly SelectorElement[] = []): string =>
  items.map(({ v }) => v).join(elementHelper.ELEM_SEPARATOR);

@scriptClass("zorvquib.TextBoxDocSelector")
export class TextBoxDocSelector extends DocSelector {
  /** The field has a background of its own, so the unit's colour of letters isn't for it. */
  override formatHandlers: DocSelector["formatHandlers"] = {
    ...DocSelector.prototype.formatHandlers,
    domNode: ["font", "text-align", "vertical-align", "line-height", "z-index", "T"],
  };

  override getWidgetClass(): Class<Widget> | undefined {
    return TextBoxSelector;
  }

  override getWidgetConfig(..._step: ControlStep): Props {
    const { srcid = "", dsrc = "", ttl = "", multi } = this.node.defn!;
    const { height } = this.getFormats() ?? {};
    return {
      // The title takes its part of the height later.
      cssText: height ? "height:100%" : "",
      emptyText: `${desc(4325, "Search")} ${ttl}`,
      items: this.getItems(),
      srcid,
      dsrc,
      maxObjectCount: multi ? null : 1,
      onitemsChange: this.newChangeHandler(),
    };
  }

  getItems(): SelectorElement[] {
    return (this.node.data.vs ?? []).map((one) => ({ ...one, n: one.v }));
  }

  /** What is being typed stays. */
  override updateWidget(selector: DocSelector): any {
    const control = super.updateWidget(selector);
    const items = this.getItems();
    if (idsOf(items) !== idsOf(control.items)) control.set("items", items);
    return control;
  }

  override followChoice(items: SelectorElement[] | null = []): void {
    if (this.content && idsOf(items ?? []) !== idsOf(this.content.items)) this.content.set("items", items ?? []);
  }

  override _getSelectionCount(control: any): number {
    return control?.items.length ?? 0;
  }

  override _buildEvent(event: SelectionEvent, { items }: { items: SelectorElement[] }): void {
    this.node.data.vs = this._choice = items;
    event.eid = idsOf(items);
    this.showCount();
  }

  /** The title tells nothing of what could be chosen. */
  override showCount(): void {
    this.setCount(this.getItems().length);
  }

  override clearChoice(): Partial<SelectionEvent> {
    this.node.defn!.set!("cek", []);
    return { eid: elementHelper.ELEM_ALL_ID };
  }

  override isSelectAll(): boolean {
    return !this.content?.items?.length;
  }
}
