/** A list whose items are widgets. They are made by the list's rendering and end with the next one, or with the list. */
import { scriptClass } from "../../core/classes";
import { ListBase2 } from "./ListBase2";

@scriptClass("zorvquib.WidgetListBase")
export class WidgetListBase extends ListBase2 {
  override buildItems(): void {
    this.destroyItemWidgets();
    super.buildItems();
  }

  override unrender(keepDom?: boolean): void {
    // Their elements leave the page inside that of the list.
    for (const widget of this.madeWidgets().reverse()) if (widget.hasRendered) widget.unrender(true);
    super.unrender(keepDom);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.destroyItemWidgets();
    super.destroy(keepDom);
  }

  /** Those that are there; most places of a long list are empty. */
  madeWidgets(): any[] {
    return Object.values(this.ctxtBuilder?.itemWidgets ?? []).filter(Boolean);
  }

  private destroyItemWidgets(): void {
    const widgets = this.madeWidgets();
    if (this.ctxtBuilder?.itemWidgets) this.ctxtBuilder.itemWidgets.length = 0;
    for (const widget of widgets.reverse()) widget.destroy?.(true);
  }
}
