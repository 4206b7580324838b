/** The lists of the transaction board: each row has a name, and behind it a count. */
import { scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { ItemProps } from "../../ui/lists/_IsList";
import { SimpleList } from "../../ui/lists/SimpleList";

const TYPE = `<div class="item {@cls}" idx="{@idx}" style="{@style}"><h3>{@en@n}</h3><em>{@count}</em></div>`;
const DOCUMENT = `<div class="item {@cls}" idx="{@idx}" style="{@style}"><h3>{@en@n}</h3><h4>{@desc}</h4><em>{@count}</em></div>`;

/** Pending and failed. */
@scriptClass("zorvquib.android.large.ui.TxTypeList")
export class TxTypeList extends SimpleList {
  override getItemMarkup(): string {
    return TYPE;
  }

  override getItemProps(item: any, index: number): ItemProps {
    return Object.assign(super.getItemProps(item, index), { count: Number(item.v) });
  }
}

/** The documents with transactions, and their projects. */
@scriptClass("zorvquib.android.ui.TxDocList")
export class TxDocList extends SimpleList {
  override selectionPolicy: string | null = "reselect";
  override highlightOnSelect = true;

  override getItemMarkup(): string {
    return DOCUMENT;
  }

  override getItemProps(item: any, index: number): ItemProps {
    return Object.assign(super.getItemProps(item, index), { count: Number(item.c), desc: string.toMarkup(item.desc) });
  }
}

// What it tells of its kind is another name than the one that it is found by.
TxDocList.prototype.scriptClass = "zorvquib.android.ui.TxtDocList";
