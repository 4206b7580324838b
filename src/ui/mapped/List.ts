import { scriptClass } from "../../core/classes";
import { ListBase2 } from "./ListBase2";
import { ListBuilder } from "./ListBuilder";
import { ListMapper } from "./ListMapper";
import { ListSelector } from "./ListSelector";

/** A list of texts or markup, one item below the other. */
@scriptClass("zorvquib.List")
export class List extends ListBase2 {
  override renderOnScroll = true;
  override itemIdField = "tzlid";
  override listMapper = ListMapper;
  override listBuilder = ListBuilder;
  override listSelector = ListSelector;
  /** The member that is shown, unless one of the next two says what an item looks like. */
  itemField = "n";
  /** A template, filled from the item. */
  itemMarkup: string | null = null;
  itemMarkupFunction?(item: any, index: number, list: this): string;
}
