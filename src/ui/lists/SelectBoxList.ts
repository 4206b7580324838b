/** A touch list of names with their values. A tap opens the choices for a value. */
import { configure, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import type { ItemProps } from "./_IsList";
import { indexOf, type SelectionEvent } from "./_ListSelections";
import { MobileCheckList } from "./MobileCheckList";
import { SimpleList } from "./SimpleList";

export interface Choice {
  n: string;
  /** 1 on the current one. */
  on?: number;
  [member: string]: any;
}

@scriptClass("zorvquib.android.ui.SelectBoxList")
export class SelectBoxList extends SimpleList {
  override selectionPolicy = "reselect";
  /** `n` is the name, `v` the text of the current value. */
  declare items: { n: string; v: string; items?: Choice[] }[];

  /** The user has made a choice for the item of that index. */
  selectListChange(_index: number, _choice: Choice): void {}

  override getItemMarkup(): string {
    return `<div class="zorvquib-SelectBoxList-item" idx="{@idx}"><h2>{@n}</h2><h4>{@v}</h4></div>`;
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.n = string.toMarkup(item.n);
    props.v = string.toMarkup(item.v);
    return props;
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const { added } = event;
    if (!added?.length) return;
    const index = indexOf(added[0]!);
    const { n, items = [] } = this.items[index]!;
    const { id } = this;
    page.zorvApp.showDialog({
      title: n,
      children: [
        configure(
          MobileCheckList,
          {
            items,
            multiSelect: false,
            selectedIndex: items.findIndex(({ on }) => on),
            postselectionChange({ added: [chosen] = [] }: SelectionEvent) {
              if (chosen === undefined) return;
              page.zorvApp.closeDialog();
              all[id]?.selectListChange(index, items[indexOf(chosen)]);
            },
          },
          { isElastic: true },
        ),
      ],
    });
  }
}
