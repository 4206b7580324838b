/** How the list boxes draw an item: as an element of text, as a push button, or as an input with its label. */
import { publish } from "../../core/root";
import { string } from "../../core/util/string";
import { css } from "../../widgets/css";
import { toAttribute } from "./_IsList";
import type { ItemRenderer } from "./ListBase";

export interface BoxItemRenderer extends ItemRenderer {
  /** Pixels that a row takes before it is measured. */
  rowHeight?: number;
  /** Markup in place of the list's own, around all items and around each. */
  markupPrefix?: string;
  markupSuffix?: string;
  itemPrefix?: string;
  itemSuffix?: string;
}

/** The `v` of the item that stands for all. */
const ALL = "u;";

const classes = (...names: unknown[]): string => names.filter(Boolean).join(" ");
const isSelected = (list: any, index: number): boolean => !!list.selectedIndices[index];
const selectedClass = (list: any): string => list?.itemSelectedCssClass || "selected";

export const DivItemRenderer: BoxItemRenderer = publish("zorvquib.DivItemRenderer", {
  rowHeight: 21,
  render(item: any, index: number, list: any): string {
    const name = list.getItemName?.(item, index) ?? item[list.itemDisplayField];
    const cls = classes(list.itemCssClass, isSelected(list, index) && selectedClass(list), item.cssClass);
    const text = string.encodeHtmlString(`${name ?? ""}`, true);
    return `<div zorvidx="${index}" class="${cls}" style="${list.itemCssText ?? ""}">${text}</div>`;
  },
  select(node: HTMLElement, _item: any, _position: number, list: any): void {
    if (node.hasAttribute("class")) css.addClass(node, selectedClass(list));
  },
  unselect(node: HTMLElement, _item: any, _position: number, list: any): void {
    css.removeClass(node, selectedClass(list));
  },
});

export const ButtonItemRenderer: BoxItemRenderer = publish("zorvquib.ButtonItemRenderer", {
  ...DivItemRenderer,
  render(item: any, index: number, list: any): string {
    const selected = isSelected(list, index) && selectedClass(list);
    const cls = classes(list.itemCssClass, selected, item.css, item.v !== ALL && "nAll");
    const state = list.enabled === false ? " disabled" : "";
    const value = toAttribute(item[list.itemDisplayField]);
    return `<input type="button" zorvidx="${index}" class="${cls}" style="${list.itemCssText ?? ""}" value="${value}"${state}>`;
  },
});

function check(node: HTMLElement, isOn: boolean): void {
  const input = node.querySelector("input");
  if (!input) return;
  // Written only when it differs: a click has changed it already.
  if (input.checked !== isOn) input.checked = isOn;
  css.toggleClass(node, "selected", isOn);
}

export const InputItemRenderer: BoxItemRenderer = {
  rowHeight: 23,
  render(item, index, list) {
    const selected = isSelected(list, index);
    const cls = classes(list.itemCssClass, selected && "selected", item.v !== ALL && "nAll");
    const id = `${list.htmlName}${index}`;
    const state = `${selected ? " checked" : ""}${list.disablesInputs && list.enabled === false ? " disabled" : ""}`;
    const input = `<input type="${list.inputType}" name="${list.htmlName}" id="${id}" value="${index}"${state}>`;
    const title = toAttribute(item[list.itemTitleField]);
    const text = string.toMarkup(item[list.itemDisplayField] ?? item.n);
    const label = `<label for="${id}" title="${title}" style="${list.labelCssText ?? ""}">${text}</label>`;
    return `<div class="${cls}">${input}${label}</div>`;
  },
  select: (node) => check(node, true),
  unselect: (node) => check(node, false),
};
