/** The elements as a plain list, in which the chosen ones are marked by their colour. */
import { type Props, scriptClass } from "../../core/classes";
import { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import { elementName } from "./elementName";

@scriptClass("zorvquib.android.selectors.ListBox")
export class ListBox extends SimpleList {
  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "selector-listbox");
  }

  override getItemDisplayName(item: any): string {
    return elementName(item);
  }

  /** A few rows fill the box. */
  override afterRender(): void {
    super.afterRender();
    const height = Number.parseFloat(this.height ?? "");
    const rows = this.itemsContainerNode;
    if (!rows?.offsetHeight || !(height > rows.offsetHeight)) return;
    const lineHeight = `${Math.round(height / this.items.length)}px`;
    for (const row of rows.children) (row as HTMLElement).style.lineHeight = lineHeight;
  }
}
