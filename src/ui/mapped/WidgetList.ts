import { scriptClass } from "../../core/classes";
import type { Builder } from "./ListBuilder";
import { WidgetListBase } from "./WidgetListBase";
import { WidgetListBuilder } from "./WidgetListBuilder";
import { WidgetListMapper } from "./widgetListMappers";

/** Makes its items' widgets from a configuration or by a function, as they come into view. */
@scriptClass("zorvquib.WidgetList")
export class WidgetList extends WidgetListBase {
  override renderOnScroll = true;
  override listMapper = WidgetListMapper;
  override listBuilder: Builder = WidgetListBuilder;
  /** Each widget gets its item as `data`. */
  itemConfig: object | null = null;
  itemFunction?(item: any, index: number, list: any): any;

  /** Widgets that were made before the list had its bindings are waiting for them. */
  override initBindings(): void {
    super.initBindings();
    for (const widget of this.madeWidgets()) widget.initBindings?.();
  }
}
