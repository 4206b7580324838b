import { scriptClass } from "../../core/classes";
import { ListBase2 } from "./ListBase2";
import { ListBuilder } from "./ListBuilder";
import { ListMapperHoriz } from "./ListMapperHoriz";

/** A list of texts or markup, one item beside the other. */
@scriptClass("zorvquib.ListHoriz")
export class ListHoriz extends ListBase2 {
  override renderOnScroll = true;
  override listMapper = ListMapperHoriz;
  override listBuilder = ListBuilder;
  /** The member that is shown, unless one of the next two says what an item looks like. */
  itemField = "n";
  /** A template, filled from the item. */
  itemMarkup: string | null = null;
  itemMarkupFunction?(item: any, index: number, list: this): string;
}
