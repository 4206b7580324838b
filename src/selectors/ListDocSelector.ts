/** The selector of elements or panels: as a list of any look, as a pulldown or as a slider. */

import type { Class, Props } from "../core/classes";
import { scriptClass } from "../core/classes";
import { toInteger } from "../core/util/number";
import { page } from "../host/page";
import { SELECTOR_STYLES, type SelectionEvent, type UnitDefinition } from "../models/document";
import { elementHelper, type SelectorElement } from "../models/elementIds";
import type { Indices } from "../ui/lists/_ListSelections";
import { SimpleList } from "../ui/lists/SimpleList";
import { MultiSelectPulldown } from "../ui/pulldowns/MultiSelectPulldown";
import { Pulldown } from "../ui/pulldowns/Pulldown";
import type { MarkupMethods } from "../widgets/_HasMarkup";
import { css } from "../widgets/css";
import { dom, type Point } from "../widgets/dom";
import type { Widget } from "../widgets/Widget";
import { chosenIndices, findAll, firstChoice, indicesOf, isAll, styleOf } from "./choice";
import { elementName } from "./controls/elementName";
import { CONTROL, type ControlStep, DocSelector, lengthOf } from "./DocSelector";
import type { SelectorNode } from "./KeepsChoice";

const { PULLDOWN, SCROLLER, CHECKBOX } = SELECTOR_STYLES;
const { ELEM_ALL_ID, ELEM_SEPARATOR } = elementHelper;

/** What an empty choice means: `nsb` of the definition. */
const NOTHING = { SENT: 0, UNSETS: 1, IS_ALL: 2 } as const;
/** Longer lists of ids are sent as those that are not chosen, when they are fewer. */
const INVERTED_FROM = 1000;

const isSame = (a: readonly SelectorElement[], b: readonly SelectorElement[]): boolean =>
  a.length === b.length && a.every(({ v, n }, index) => v === b[index]!.v && n === b[index]!.n);

/**
 * What a control must offer: it shows `items`, marks those at the chosen places, and calls `onchange` of its configuration
 * for each choice. A pulldown of single elements knows `selectedIndex` only.
 */
interface ChoiceControl extends Widget {
  items?: SelectorElement[];
  selectedIndex?: number;
  selectedIndices?: Indices;
  /** The places of the element that stands for all, and of the one that stands for none; -1 without. */
  allIdx?: number;
  noneIdx?: number;
  /** False: what is chosen is left out. */
  include?: boolean;
  /** Of a pulldown: the element that shows the choice. */
  selectedNode?: HTMLElement;
}

@scriptClass("zorvquib.ListDocSelector")
export class ListDocSelector extends DocSelector {
  declare content?: ChoiceControl;
  /** None of the elements is chosen by itself. */
  isWhole = false;
  /** Where the list of the selector before this one was, with the same elements. */
  private place?: Point | undefined;
  override markupMethods: MarkupMethods = {
    ...DocSelector.prototype.markupMethods,
    onisWholeChange(this: ListDocSelector) {
      css.toggleClass(this.domNode, "whole", this.isWhole);
    },
  };

  override update(node: SelectorNode): boolean {
    const { session } = this;
    this.takeAllOut(node);
    if (session && isSame(session._data?.elms ?? [], node.data.elms ?? [])) this.place = session.place;
    return super.update(node);
  }

  /** To the server, none may be all. Who has unticked all is about to choose some of them: the list stays empty. */
  protected override takeChoice(node: SelectorNode): void {
    const { defn = {}, data } = node;
    if (this.session ? this.session.isEmptied : this.isEmptied(defn)) {
      // In a new layout, the definition doesn't know it yet.
      defn["cek"] ??= [];
      // What it shows when it is cleared.
      this.oces ??= firstChoice(defn, data);
      const ticked = chosenIndices(defn, data, this.oces);
      // In another layout, people may have ticked them one by one.
      const saysAll = data.unset || data.ces?.some(isAll);
      if (saysAll && data.elms?.every((one, index) => isAll(one) || ticked[index]))
        Object.assign(data, { ces: [], unset: false });
    }
    super.takeChoice(node);
  }

  /** A pulldown says what counts instead. */
  private isEmptied(defn: UnitDefinition): boolean {
    return defn["cek"]?.length === 0 && !Object.keys(this.selIdx).length && styleOf(defn) !== PULLDOWN;
  }

  override leaveSession(): DocSelector["session"] {
    return { ...super.leaveSession()!, isEmptied: this.isEmptied(this.node.defn!) };
  }

  /** A range of elements can't hold the one that stands for all. */
  private takeAllOut({ defn = {}, data }: SelectorNode): void {
    const index = findAll(data.elms);
    if (styleOf(defn) !== SCROLLER || !defn.multi || index < 0) return;
    data.del = { index, element: data.elms![index]! };
    data.elms = data.elms!.filter((one) => !isAll(one));
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    const { data } = this.node ?? {};
    super.destroy(keepDom);
    if (!data?.del) return;
    const { index, element } = data.del;
    data.elms = [...data.elms!.slice(0, index), element, ...data.elms!.slice(index)];
    delete data.del;
  }

  // The control

  override getWidgetClass(selector: DocSelector, style: number, isHoriz: boolean): Class<Widget> | string | undefined {
    if (style === PULLDOWN) return this.node.defn!.multi ? MultiSelectPulldown : Pulldown;
    return super.getWidgetClass(selector, style, isHoriz);
  }

  override getWidgetConfig(...step: ControlStep): Props {
    const config = super.getWidgetConfig(...step);
    const defn = this.node.defn!;
    const { font } = this.getFormats() ?? {};
    if (styleOf(defn) === PULLDOWN) {
      // The list has a background of its own, so the unit's colour of letters isn't for it.
      config.itemCssText = font ? `font:${font}` : "";
      if (page.zorvApp?.isSollern) config.cssTextClass = "sollern";
      if (!defn.multi)
        Object.assign(config, { isHostedWithin: false, allowHTML: false, onitemSelected: config.onchange });
      return config;
    }
    if (styleOf(defn) === SCROLLER) this.extCls = "extSlider";
    return config;
  }

  /** The title has taken its part of the height by now. Without a length, a list shows all and nothing scrolls. */
  override preBuildRendering(): boolean | void {
    const { height, width } = this.getFormats() ?? {};
    const { content } = this;
    if (content instanceof SimpleList) {
      if (this.place) content.scrollerConfig.origin = this.place;
      content.height = lengthOf(height);
      if ((content as any).isHoriz) content.width = this.fillsPanel() ? "100%" : lengthOf(width);
    }
    return super.preBuildRendering();
  }

  /** A control that shows the same elements goes on with them: it may be in use. */
  override updateWidget(selector: DocSelector): any {
    const { tks, type, node } = this;
    if (toInteger(type) === CONTROL.PANEL && tks && node.defn!.dk) {
      // The panels have dots of their own.
      const stack = this.model.getLayoutUnitDefn(tks);
      if (stack) stack.dk = true;
      return undefined;
    }
    const control = super.updateWidget(selector);
    const elements = node.data.elms ?? [];
    const all = findAll(elements);
    Object.assign(control, this.include ? { allIdx: all, noneIdx: -1 } : { allIdx: -1, noneIdx: all });
    // Pulldowns show the names of their items as they are.
    const isPulldown = styleOf(node.defn!) === PULLDOWN;
    const items = isPulldown ? elements.map((one) => ({ ...one, n: elementName(one) })) : elements;
    if (!isSame(control.items ?? [], items)) control.set("items", items);
    if (control.include !== this.include) control.set("include", this.include);
    this.showChosen(control);
    return control;
  }

  private showChosen(control: any = this.content): void {
    const chosen = Object.keys(this.selIdx).map(Number);
    const all = findAll(this.node.data.elms);
    this.set("isWhole", !chosen.length || chosen.includes(all));
    const index = chosen.length === 1 ? chosen[0] : undefined;
    if (!(control instanceof Pulldown)) {
      control.set("selectedIndices", this.multi || index !== undefined ? this.selIdx : {});
      if (!this.multi) control.selectedIndex = index ?? -1;
    } else if (control.selectedIndex !== index) {
      if (index !== undefined) control.set("selectedIndex", index);
      // The way to choose none.
      else control.set("items", [...control.items]);
    }
    this.adjustPulldown();
  }

  private adjustPulldown(): void {
    if (page.zorvApp?.isSollern && styleOf(this.node.defn!) === PULLDOWN) this.handleSollernPulldown();
  }

  /** In one edition of the app, pulldowns are as high as the layout's zoom says, and have an arrow of their own. */
  handleSollernPulldown(): void {
    const { domNode, selectedNode: box } = this.content ?? {};
    if (!domNode || !box) return;
    const zoom = this.model.getZoomFactor();
    if (zoom !== 1) {
      // Beside letters that aren't enlarged.
      domNode.style.fontSize = "14px";
      box.style.height = "";
      const height = `${Number.parseFloat(getComputedStyle(box).height) * zoom}px`;
      domNode.style.fontSize = "";
      Object.assign(box.style, { height, lineHeight: height, maxHeight: "100cqh", paddingBlock: "0" });
    }
    if (box.querySelector(".zorvquib-ui-Pulldown-arrow")) return;
    box.insertAdjacentHTML("beforeend", `<i class="zorvquib-ui-Pulldown-arrow" src="#"></i>`);
  }

  override followChoice(ids: readonly string[] | null = []): void {
    if (!this.content) return;
    this.selIdx = indicesOf(ids ?? [], this.node.data.elms ?? [], this.node.defn!);
    super.followChoice(ids);
    this.showChosen();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (toInteger(this.type) === CONTROL.PANEL && this.content) this.followPanels();
    this.adjustPulldown();
    return result;
  }

  /** A list begins where people were, and a new one where something is chosen. */
  override afterRender(): void {
    super.afterRender();
    this.showFirstChosen();
    this.place = undefined;
  }

  private showFirstChosen(): void {
    const { content, selIdx, place } = this;
    const [first] = Object.keys(selIdx);
    if (first && !place && content instanceof SimpleList) content.showItem(Number(first));
  }

  /** The panel stack itself may come later, or have gone on to another panel before this selector was there. */
  private followPanels(): void {
    const stack = this.model.getLayoutUnitDefn(this.tks ?? "", this.node.defn!._lkz);
    stack?.attachEventListener?.("selKeyChange", this.id, "followPanel");
    if (stack?.selKey) this.followPanel({ value: stack.selKey });
  }

  followPanel({ value: key }: { value: string }): void {
    const { data } = this.node;
    const isTapped = data.ces?.[0]?.v === key;
    data.ces = data.elms?.filter(({ v }) => v === key);
    this.handleActionInSyncPhase(() => this.followChoice([key]));
    // The list would move under the finger.
    if (!isTapped && this.hasRendered) this.showFirstChosen();
  }

  // The choice

  /** A pulldown for several elements tells of each OK. */
  override selectorControlChange(control: any): void {
    const before = Object.keys(this.selIdx).join();
    if (this.isConfirmed(control) && Object.keys(control.selectedIndices).join() === before) return;
    super.selectorControlChange(control);
  }

  override _buildEvent(event: SelectionEvent, control: any): void {
    const { defn, data } = this.node;
    const elements = data.elms ?? [];
    let chosen = this.chosenIn(control, elements);
    const { x, y } = dom.position(control.domNode, true);
    Object.assign(event, { left: x, top: y });
    const rule = Number(defn!.nsb ?? NOTHING.SENT);
    if (!chosen.length && rule === NOTHING.IS_ALL && this.showall) event.eid = ELEM_ALL_ID;
    else if (!chosen.length && rule !== NOTHING.SENT) Object.assign(event, { unset: true, ckey: this.ckey });
    else {
      if (this.isTooLong(chosen, elements)) {
        const held = new Set(chosen);
        chosen = elements.filter((one) => !held.has(one) && !isAll(one));
        Object.assign(event, { include: !this.include, forceBuffer: true, requireToggle: true });
      }
      const hasNames = event.type === CONTROL.PAIRS;
      const toText = (one: SelectorElement) => (hasNames && !isAll(one) ? `${one.v};${one.n ?? ""}` : one.v);
      event.eid = chosen.map(toText).join(ELEM_SEPARATOR);
    }
    if (!chosen.length && this.isConfirmed(control)) chosen = this.inPlaceOfNone(event);
    data.ces = chosen;
    if (styleOf(defn!) !== SCROLLER) this.setCount(this.multi ? chosen : elements, elements);
    this._choice = chosen.map(({ v }) => v);
  }

  override isConfirmed(control: any): boolean {
    return control instanceof MultiSelectPulldown;
  }

  /** What counts where no element is chosen, as far as the definition says: all of them, or those of before any choice. */
  private inPlaceOfNone({ eid, unset }: SelectionEvent): SelectorElement[] {
    const { defn, data } = this.node;
    const elements = data.elms ?? [];
    if (eid === ELEM_ALL_ID) return elements.filter(isAll);
    const indices = unset ? chosenIndices(defn!, { ...data, ces: [], unset: true }, this.oces) : {};
    return elements.filter((_, index) => indices[index]);
  }

  /** In the order of the list. The element that stands for all stands alone. */
  private chosenIn(control: any, elements: SelectorElement[]): SelectorElement[] {
    const { selectedIndex, selectedIndices = {}, allIdx = -1 } = control;
    if (!this.multi) return elements[selectedIndex] ? [elements[selectedIndex]] : [];
    if (selectedIndices[allIdx]) return [elements[allIdx]!];
    return elements.filter((_, index) => selectedIndices[index]);
  }

  /** Only where the user analyses freely, and where the opposite is sent at once. */
  private isTooLong(chosen: SelectorElement[], elements: SelectorElement[]): boolean {
    if (!page.zorvApp?.isQX || styleOf(this.node.defn!) !== CHECKBOX || elements.length <= INVERTED_FROM) return false;
    const panel = this.getFilterPanel();
    return chosen.length > elements.length / 2 && (!panel || panel.isAutoApply());
  }

  override isSelectAll(): boolean {
    const { content, include } = this;
    const elements: SelectorElement[] = content?.items ?? [];
    const chosen = Object.keys(content?.selectedIndices ?? {}).length;
    if (!include) return !chosen;
    return !!content?.selectedIndices?.[findAll(elements)] || chosen >= elements.filter((one) => !isAll(one)).length;
  }

  /** Whether the control can show the current choice. */
  isValidSelection(): boolean {
    const { defn, data } = this.node;
    const style = styleOf(defn!);
    if (!defn!.multi && (data.ces?.length ?? 0) > 1 && !this.allowsTogglingMultiSelect()) return false;
    const chosen = Object.keys(this.selIdx).map(Number);
    return style !== SCROLLER || !chosen.length || Math.max(...chosen) - Math.min(...chosen) === chosen.length - 1;
  }
}
