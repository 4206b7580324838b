/** The standard look of a list's items, and their selection by clicks. */
import { type Class, defineMixin, type Props } from "../../core/classes";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import type { ItemRenderer, ListBase } from "./ListBase";

export const SELECTED_CLS = "selected";

/** The parts of a text that are not in the other yet go to its end. */
function join(text: string, more: string | null | undefined, separator: string): string {
  if (!more) return text;
  const parts = new Set(`${text}${separator}${more}`.split(separator).map((part) => part.trim()));
  parts.delete("");
  return [...parts].join(separator);
}

/** What an item's markup is filled from. */
export class ItemProps {
  tag = "div";
  cls = "";
  style = "";
  [more: string]: any;

  constructor(
    public idx: number,
    /** The shown name, a plain text. */
    public n: any,
    public title: any,
    public sel: boolean,
  ) {}

  addCls(classes?: string | null): void {
    this.cls = join(this.cls, classes, " ");
  }

  addStyle(styles?: string | null): void {
    this.style = join(this.style, styles, ";");
  }
}

/** Makes data the value of an attribute, whether or not it came encoded. */
export const toAttribute = (text: unknown): string =>
  text == null ? "" : string.encodeXMLAttribute(string.decodeHtmlString(String(text)));

/** A class or its user may show the selection in its own way: a hook that returns true has done so. */
type Hook = (this: any, node: HTMLElement, item: any, position: number) => unknown;

function showSelection(name: "select" | "unselect") {
  return (node: HTMLElement, item: any, position: number, list: any): void => {
    const hook: Hook | undefined = list.listHooks?.[name];
    if (!hook?.call(list, node, item, position)) css.toggleClass(node, SELECTED_CLS, name === "select");
  };
}

const standardRenderer: ItemRenderer = {
  render(item, index, list) {
    item._renderIdx = index;
    const props: ItemProps = list.getItemProps(item, index);
    props.title = toAttribute(props.title);
    return string.apply(list.getItemMarkup(item, index), props);
  },
  select: showSelection("select"),
  unselect: showSelection("unselect"),
};

export const _IsList = defineMixin(
  "zorvquib._IsList",
  <S extends Class<ListBase>>(Super: S) =>
    class extends Super {
      listHooks: { select?: Hook; unselect?: Hook } = {};
      /** In a list with several selections, plain clicks select one item; the command key and shift add others. */
      useListModKeys = false;
      /** Where a range begins that a click with the shift key ends. */
      _shiftStartIndex = -1;
      override itemRenderer: ItemRenderer | null = standardRenderer;

      override init(props?: Props): void {
        super.init(props);
        this._shiftStartIndex = -1;
      }

      /** The template that `getItemProps` fills. */
      getItemMarkup(_item: any, _index: number): string {
        return `<{@tag} class="item {@cls}" idx="{@idx}" style="{@style}" title="{@title}">{@en@n}</{@tag}>`;
      }

      getItemDisplayName(item: any): any {
        return item.n ?? "";
      }

      getItemProps(item: any, index: number): ItemProps {
        const isSelected = !!this.selectedIndices[index];
        const props = new ItemProps(index, this.getItemDisplayName(item), item.title ?? "", isSelected);
        if (isSelected) props.cls = SELECTED_CLS;
        props.addCls(item.cls);
        return props;
      }

      _onclick(event: DomEvent): boolean | void {
        this.selectTarget(event.getTarget(), event);
      }

      /** Applies a click or a tap, which has no event, to an item. */
      doItemSelect(item: any, event?: DomEvent): void {
        const { _renderIdx: index, _positionIdx: position } = item;
        const isMeta = !!event?.metaKey;
        if (this.multiSelect && this.useListModKeys && event?.shiftKey && this._shiftStartIndex > -1) {
          this.selectRange(this._shiftStartIndex, index);
          return;
        }
        if (!this.multiSelect || (this.useListModKeys && !isMeta)) this.singleSelect(index, false, position);
        else if (this.selectedIndices[index]) this.removeSelect(index, false, position);
        else this.addSelect(index, false, position);
        this._shiftStartIndex = index;
      }

      _onclearSelection(): void {
        this._shiftStartIndex = -1;
      }

      getItemNodeFromTarget(target: any): HTMLElement | null {
        return dom.findAncestorByAttr(target, "idx", true, this.domNode)?.node ?? null;
      }

      override getItemFromTarget(target: any): any {
        return this.items[Number.parseInt(this.getItemNodeFromTarget(target)?.getAttribute("idx") ?? "", 10)];
      }

      /** What a handler of the selection fails with is told to the user, and the list goes on. */
      selectTarget(target: any, event?: DomEvent): void {
        const item = this.getItemFromTarget(target);
        if (!item) return;
        event?.cancel();
        try {
          this.doItemSelect(item, event);
        } catch (error) {
          if (!page.zorvApp) throw error;
          page.zorvApp.onerror(error);
        }
      }

      private selectRange(from: number, to: number): void {
        const first = Math.min(from, to);
        const last = Math.max(from, to);
        const added: number[] = [];
        for (let index = first; index <= last; index++) if (!this.selectedIndices[index]) added.push(index);
        this.addSelect(added);
        const selected = Object.keys(this.selectedIndices).map(Number);
        this.removeSelect(selected.filter((index) => index < first || index > last));
      }
    },
  { SELECTED_CLS },
);
