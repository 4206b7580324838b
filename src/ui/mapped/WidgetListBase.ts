/** A list whose items are widgets. They are made by the list's rendering and end with the next one, or with the list. */
import { scriptClass } from "../../core/classes";
import { ListBase2 } from "./ListBase2";

@scriptClass("zorvquib.WidgetListBase")
export class WidgetListBase extends ListBase2 {
  override preBuildRendering(): boolean | void {
    this.destroyItemWidgets();
    return super.preBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    const widgets = this.ctxtBuilder?.itemWidgets ?? [];
    // Their elements leave the page inside that of the list.
    for (let n = widgets.length - 1; n >= 0; n--) if (widgets[n]?.hasRendered) widgets[n].unrender(true);
    super.unrender(keepDom);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.destroyItemWidgets();
    super.destroy(keepDom);
  }

  private destroyItemWidgets(): void {
    const widgets = this.ctxtBuilder?.itemWidgets ?? [];
    for (let n = widgets.length - 1; n >= 0; n--) widgets[n]?.destroy?.(true);
    widgets.length = 0;
  }
}
