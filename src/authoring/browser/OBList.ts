/** The objects of a folder, each with a sign for its kind. */
import { scriptClass } from "../../core/classes";
import { beginningOf, string } from "../../core/util/string";
import { toAttribute } from "../../ui/lists/_IsList";
import { List } from "../../ui/mapped/List";
import type { ObjectItem } from "./objects";

/** The most of a description that a tooltip shows. */
const MOST_TEXT = 128;
/** Documents for phones and tablets. */
const MOBILE_MEDIA = [2048, 8192];
/** The subtypes that have signs of their own: those of filters and reports, and one more. */
const hasOwnSign = (type: unknown, subtype: unknown) =>
  [1, 3].includes(Number.parseInt(`${type}`, 10)) || Number.parseInt(`${subtype}`, 10) === 14082;

/** Style classes of the values that are there. */
const classes = (...pairs: [prefix: string, value: unknown][]) =>
  pairs.map(([prefix, value]) => (value == null || value === "" ? "" : ` ${prefix}${toAttribute(value)}`)).join("");

@scriptClass("zorvquib.OBList")
export class OBList extends List {
  override cssClass = "zorvquib-OBList";
  itemClass = "zorvquib-OBListItem";
  textClass = "zorvquib-OBListItemText";
  /** The members that say what an object looks like. */
  itemType = "t";
  itemSubType = "st";
  itemISC = "isc";
  itemViewMedia = "dvm";
  override itemIdField = "did";
  /** The way into a folder that has been opened before is a press on the selected row. */
  override selectionPolicy = "reselect";
  override takesKeys = true;

  override itemMarkupFunction(item: ObjectItem, _index?: number, _list?: unknown): string {
    const { itemClass, itemType, itemSubType, itemISC, itemViewMedia, textClass } = this;
    const kind = classes(["t_", item[itemType]], ["st_", item[itemSubType]]);
    const more = `${item[itemISC] ? " isc" : ""}${classes(["vm_", item[itemViewMedia] || null])}`;
    const text = `<div class="${textClass}" title="${toAttribute(this.getTooltip(item))}">${string.toMarkup(item.n)}</div>`;
    return `<div class="${itemClass}${kind}${more}">${this.getIcon(item)}${text}</div>`;
  }

  getIcon(item: ObjectItem): string {
    const { [this.itemType]: type, [this.itemSubType]: subtype, [this.itemViewMedia]: media } = item;
    const kind = classes(["t", type], ["st", hasOwnSign(type, subtype) ? subtype : null]);
    const isMobile = MOBILE_MEDIA.includes(Number(media));
    const inner = item[this.itemISC] ? ` class="zorvquib-ListIcon isc"` : "";
    return `<div class="zorvquib-ListIcon${kind}${isMobile ? " hvi" : ""}"><div${inner}></div></div>`;
  }

  /** Where the object lies, and what it is about. */
  getTooltip({ anc, desc }: ObjectItem): string {
    const path = (anc?.items ?? []).map(({ n }) => n).join(" > ");
    if (!desc) return path;
    return `${path}\r\n\r\n${beginningOf(desc, MOST_TEXT)}${desc.length > MOST_TEXT ? "..." : ""}`;
  }
}
