/**
 * The unit of a document by which the user chooses what other units show. It has one control. What becomes of a choice is
 * told by `KeepsChoice`.
 *
 * What comes from outside (new data, the choice of another selector, a panel that was swiped) reaches the control in a sync
 * phase, in which its changes are no choices.
 */

import { type Class, type Props, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { desc } from "../core/locale/descriptors";
import { TP } from "../core/locale/exprCodes";
import type { Subscription } from "../core/publisher";
import { zorvquib } from "../core/root";
import { toInteger } from "../core/util/number";
import type { ServerError } from "../host/request";
import { SELECTOR_STYLES, type SelectionEvent } from "../models/document";
import { elementHelper, type SelectorElement, unionKeys } from "../models/elementIds";
import type { Indices } from "../ui/lists/_ListSelections";
import type { MarkupMethods } from "../widgets/_HasMarkup";
import { css } from "../widgets/css";
import { dom } from "../widgets/dom";
import { Label } from "../widgets/Label";
import type { FormatHandler } from "../widgets/mixins/_Formattable";
import { slot } from "../widgets/slot";
import { Widget } from "../widgets/Widget";
import { chosenIndices, findAll, firstChoice, isAll, styleOf } from "./choice";
import { KeepsChoice, type SelectorNode } from "./KeepsChoice";
import { readMarkupNames } from "./markupNames";
import { sendInclude } from "./sendInclude";

const { ELEM_ALL_ID } = elementHelper;
/** The subtype of an attribute whose elements lie below each other. */
const RECURSIVE = 3076;
/** The subtype of a selector that filters a dataset. */
const UC_ON_DS = 2;
const DEFAULT_WIDTH = `${95 * plainPixel()}px`;
/** The size as a style has it, where that is a length rather than a share of what lies around. */
export const lengthOf = (size?: string): string | undefined =>
  Number.parseFloat(size ?? "") > 0 && !size!.endsWith("%") ? size : undefined;
/** Control types. */
export const CONTROL = { PAIRS: 1, PANEL: 3, ACTION: 4, MULTI_UNIT: 6 } as const;

@scriptClass("zorvquib.DocSelector")
export class DocSelector extends KeepsChoice {
  static STYLES = SELECTOR_STYLES;
  static UC_ON_DS = UC_ON_DS;
  controller?: any;
  /** From the definition, beside the control's key: key context, targets, display style, control type, name. */
  ck?: string;
  tks?: string;
  style: number | string = SELECTOR_STYLES.PULLDOWN;
  type?: any;
  n = "";
  multi = false;
  showall = false;
  /** False: what is chosen is left out. */
  include = true;
  /** How many elements may be chosen; -1 for no limit. */
  min = -1;
  max = -1;
  selIdx: Indices = {};
  /** The last choice was refused. */
  err = false;
  extCls = "";
  bGetElems = false;
  /** The selector waits for an answer of its own. */
  wait = false;
  _inSyncPhase = false;
  /** A choice that goes out together with the change of `include`. */
  deferredEvt?: SelectionEvent;
  _cekSub?: Subscription;
  domNodeCssText = "";
  contentNodeCssText = "";
  contentNode!: HTMLElement;

  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["F", "text-align", "vertical-align", "line-height", "z-index", "T"],
    contentNode: ["D", "B", "P", "BG"],
  };
  override markupString =
    `<div id="{@id}" k="{@k}" nm="{@n}" class="zorvquib-DocSelector {@cssClass} {@extCls}" title="{@tooltip}" style="{@domNodeCssText}">` +
    `<div class="content" style="{@contentNodeCssText}"></div><div class="overlay"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    contentNode: slot(0),
    containerNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onincludeChange(this: DocSelector) {
      css.toggleClass(this.domNode, "strikeout", this.include === false);
    },
    onwaitChange(this: DocSelector) {
      css.toggleClass(this.domNode, "wait", this.wait);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    this.n ||= this.node?.defn?.n ?? "";
  }

  // Data

  /** Takes the unit's node, after the building and whenever its data has changed. */
  override update(node: SelectorNode): boolean {
    this.endLostChoice(node);
    super.update(node);
    const { elms, ces } = node.data;
    readMarkupNames([...(elms ?? []), ...(ces ?? [])], node.defn?.srcid, this.model?.datasets);
    this.takeChoice(node);
    if (this.bGetElems && !node.data.elms?.length) node.data.elms = this._data?.elms;
    this._data = node.data;
    this.node = node;
    this.handleActionInSyncPhase(() => {
      this.showCount();
      this.initControlInfo();
      this.content = this.updateWidget();
    });
    if (!this.content) this.set("visible", false);
    this.clearCache();
    return true;
  }

  /** Brings the selector in line with its definition and finds out what is chosen. */
  initControlInfo(): void {
    const { defn = {}, data } = this.node;
    if (Number(defn.subTp) === UC_ON_DS && !this.bGetElems) this.fetchElements();
    const { fmts } = defn;
    if (fmts && !(Number.parseFloat(fmts.width) > 0)) fmts.width = DEFAULT_WIDTH;
    const { ct: type, ckey, ck, style, multi, showall } = defn;
    Object.assign(this, { type, ckey, ck, style, multi: !!multi, showall: !!showall });
    this.set("include", defn.include !== false);
    this.readTargets();
    const isFirst = !this.oces && !!data.ces;
    if (isFirst) this.oces = firstChoice(defn, data);
    this.selIdx = chosenIndices(defn, data, this.oces, isFirst);
    for (const name of ["min", "max"] as const) if (Number(defn[name]) >= 0) this[name] = Number(defn[name]);
  }

  /** Some targets follow a group-by, which may change. */
  readTargets({ cgbMap = this.model?.getCGBMap?.() }: { cgbMap?: Record<string, string> } = {}): void {
    const { tks, cgb } = this.node.defn ?? {};
    const keys: string[] = Array.isArray(cgb)
      ? cgb
      : typeof cgb === "string"
        ? cgb.split("\u001E")
        : Object.values(cgb ?? {});
    this.tks = unionKeys(tks, ...keys.map((key) => cgbMap?.[key]));
  }

  /** The elements of a selector on a dataset come from the server, once. */
  private fetchElements(): void {
    if (this.wait) return;
    const { srcid = "", dsrc = "" } = this.node.defn ?? {};
    const params = { taskId: "browseElements", styleName: "QuibAttributeStyle", browseFlags: 1 };
    const success = ({ es }: { es?: SelectorElement[] }) => {
      this.bGetElems = true;
      if (!es || this.destroyed) return;
      this.node.data.elms = srcid ? elementHelper.buildElemsTerseID(es, srcid) : es;
      this.update(this.node);
      this.parent?.updateContentHeight?.();
      this.parent?.parent?.refreshFP?.();
    };
    const failure = ({ message }: ServerError) => zorvquib.alert(message);
    this.set("wait", true);
    elementHelper.browseElements(
      { success, failure, complete: () => this.set("wait", false) },
      { ...params, attributeID: srcid, dataSourcesXML: dsrc },
      null,
      this,
    );
  }

  // Rendering

  /** The style sheet measures the unit's height, where it has one: a control of one line is no higher. */
  override preBuildRendering(): boolean | void {
    const result = super.preBuildRendering();
    if (lengthOf(this.getFormats()?.["height"])) this.contentNodeCssText += "container-type:size;";
    return result;
  }

  override postBuildRendering(): boolean | void {
    this.handleActionInSyncPhase(() => super.postBuildRendering());
    this.tellLostChoice();
    if (this.isInFilterPanel() && !this.isHorizFP()) {
      this.domNode!.style.width = this.contentNode.style.width = "100%";
      this.set("visible", !!this.content && !Number(this.node.defn!.ds));
    }
    this.parent?.adjustFP?.();
    this.model?.attachEventListener?.("CGBMapChange", this.id, "readTargets");
    return true;
  }

  /** New data has reached the control already, which may be in use. */
  override redraw(): boolean {
    return !!this.content?.hasRendered;
  }

  /** Runs what changes the control from outside. */
  handleActionInSyncPhase<T>(action: (this: any) => T, scope?: object): T {
    const before = this._inSyncPhase;
    this._inSyncPhase = true;
    try {
      return action.call(scope ?? this);
    } catch (cause) {
      throw new Error("There was an error handling the selector action in sync phase.", { cause });
    } finally {
      this._inSyncPhase = before;
    }
  }

  // The control

  /** None for a style that can't be shown. */
  getWidgetClass(): Class<Widget> | undefined {
    return undefined;
  }

  getWidgetConfig(): Props {
    const defn = this.node.defn!;
    const all = findAll(this.node.data.elms);
    const include = defn.include !== false;
    return {
      docSelector: this,
      enabled: this.enabled,
      multiSelect: !!defn.multi,
      isHoriz: styleOf(defn) !== SELECTOR_STYLES.LIST && !!defn.horiz,
      include,
      itemWidthMode: defn.iwm,
      // Where the choice is left out, the element that stands for all leaves out nothing.
      allIdx: include ? all : -1,
      noneIdx: include ? -1 : all,
      renderAllItems: !this.getFormats()?.height,
      onchange: this.newChangeHandler(),
    };
  }

  /** For the control's event: the control is the receiver, whatever else it hands over. */
  newChangeHandler(): (this: any) => void {
    const selector = this;
    return function () {
      if (!selector._inSyncPhase && !selector.destroyed) selector.selectorControlChange(this);
    };
  }

  newAndInitWidget(): Widget {
    const Control = this.getWidgetClass();
    const control = Control
      ? new Control(this.getWidgetConfig())
      : new Label({ cssClass: "unsupported", text: "This selector is not supported." });
    this._cekSub?.clear();
    this._cekSub = this.node?.defn?.attachEventListener?.("cekChange", this.id, "takeOverChoice");
    return this.addChildren(control);
  }

  /** The control, in line with the unit's data; subclasses hand it their part of the data. Nothing hides the selector. */
  updateWidget(): any {
    const control = this.children?.[0];
    if (!control) return this.newAndInitWidget();
    if (control.enabled !== this.enabled) control.set("enabled", this.enabled);
    return control;
  }

  /** A selector of the same definition has a new choice, which may be none, or has taken it back: then the data counts. */
  takeOverChoice({ value }: { value?: any }): void {
    if (value === undefined) this.update(this.node);
    else this.handleActionInSyncPhase(() => this.followChoice(value));
  }

  followChoice(_choice: any): void {}

  // The user's choice

  selectorControlChange(control: any): void {
    const panel = this.getFilterPanel();
    const event = this.newEvent();
    const choice = this.handleActionInSyncPhase(() => this._buildEvent(event, control));
    const isRefused = !this.canApply(control);
    if (isRefused) this.refuse(panel, control);
    if (panel?.isAutoApply?.()) this.err = isRefused;
    if (isRefused) return;
    const { defn, data } = this.node;
    data.unset = !!event.unset;
    defn!.set!("cek", choice);
    if (event.requireToggle) {
      this.deferredEvt = event;
      this.set("include", event.include);
      this.deferredEvt = undefined;
    } else this.slice(event);
  }

  newEvent(): SelectionEvent {
    const { k, ck, ckey: ctlKey, tks, include } = this;
    const { ct, dsTks } = this.node.defn!;
    return { type: toInteger(ct), src: k, ck, ctlKey, tks, include, isUConDS: !!dsTks };
  }

  /**
   * Fills in what the control says, and has the unit's data say it too: an answer may leave this unit out, and come late.
   * Answers the choice as the other selectors of the definition take it over.
   */
  _buildEvent(_event: SelectionEvent, _control: any): any {}

  /** Whether as many elements are chosen as there should be. Limits that nothing can keep don't count. */
  canApply(control: any = this.content): boolean {
    const { min } = this;
    const max = this.multi ? this.max : 1;
    if (min >= 0 && max >= 0 && min > max) return true;
    const count = this._getSelectionCount(control);
    return count >= min && (max < 0 || count <= max);
  }

  _getSelectionCount(control: any): number {
    return Object.keys(control?.selectedIndices ?? {}).length;
  }

  /** The selector leaves the page. What was typed in a date, for one, holds when people are done with it. */
  finishInput(): void {
    const field = document.activeElement as HTMLElement | null;
    if (this.domNode?.contains(field)) field!.blur();
  }

  /** Where a button applies the choices, it can't be pressed. Beside a panel one choice too many is taken back. */
  private refuse(panel: any, control: any): void {
    const isInSearch = this.isInSearchBoxPanel();
    if (isInSearch) this.getPanelContainer().set("canApplySbp", false);
    const isTooMuch = !panel && !isInSearch && this._getSelectionCount(control) > this.min;
    if (isTooMuch) this.takeBack();
    if (isTooMuch || panel?.isAutoApply?.()) {
      const text = "One or more selectors are incorrectly set. Please review the selector(s) and try again.";
      zorvquib.alert(desc(12297, text));
    }
    panel?.set("applyEnabled", false);
  }

  _onincludeChange({ value }: { value: boolean }): void {
    if (this._inSyncPhase) return;
    this.node.defn!.include = value;
    // What waits there was chosen under the old sign.
    this.getFilterPanel()?.applyBufferedSlices?.();
    this.tellInclude();
  }

  tellInclude(): void {
    if (Number(this.node.defn!.srct) === TP.ATTR) sendInclude(this, this.deferredEvt);
    else this.slice({ ...this.newEvent(), ckey: this.ckey, changeInclude: true });
  }

  /** Ends the choice. `apply` is for a filter panel that collects changes. */
  clearSelector(apply?: boolean): void {
    const event: SelectionEvent = { ...this.newEvent(), ckey: this.ckey, [apply ? "forceApply" : "forceBuffer"]: true };
    if (this.isSelectAll()) event.ignoreTargetData = true;
    this.emptyData();
    Object.assign(event, this.clearChoice());
    this.showCount();
    this.slice(event);
  }

  /** Of several elements the selector knows by itself which ones count now. */
  emptyData(): void {
    const { defn, data } = this.node;
    const ces = defn!.multi ? [] : data.elms?.filter(isAll);
    Object.assign(data, { ces, cs: [], f: null, ft: null, vs: [], unset: true });
  }

  /** Tells all selectors of the definition that nothing is chosen; answers what the server has to know. */
  clearChoice(): Partial<SelectionEvent> {
    const { defn } = this.node;
    defn!.set!("cek", this.include ? [ELEM_ALL_ID] : []);
    return { eid: ELEM_ALL_ID };
  }

  /** Whether the selector leaves nothing out. */
  isSelectAll(): boolean {
    return false;
  }

  /** Opens the information windows among the targets, beside the anchor. */
  showInfoWin(anchor: HTMLElement = this.contentNode): void {
    const { model, node, tks } = this;
    const { ifw, horiz } = node.defn!;
    const isSlider = styleOf(node.defn!) === SELECTOR_STYLES.SCROLLER;
    const { x, w } = dom.position(this.contentNode, true);
    const { y, h } = dom.position(anchor, true);
    const place = horiz || isSlider ? undefined : { x, y, w, h };
    for (const key of new Set([...model.getTargetInfoWin(ifw), ...model.getTargetInfoWin(tks)])) {
      model.showInfoWin(key, anchor, horiz ? "v" : "h", false, place);
    }
  }

  // The title

  /** The title tells how many elements are chosen, where the portlet around has a place for it. */
  setCount(chosen: number | readonly (SelectorElement | string)[], all: number | SelectorElement[] = 0): void {
    if (!this.node.defn!.sec || this.parent?.count == null) return;
    const text =
      typeof chosen === "number"
        ? elementHelper.buildElemsCountStrByNum(chosen, Number(all))
        : elementHelper.buildElemsCountStr([...chosen], all as SelectorElement[], this.isSelectionExcluded());
    this.parent.set("count", text);
  }

  showCount(): void {
    const { defn = {}, data } = this.node;
    const elements = data.elms ?? [];
    if (!elements.length) return;
    const ids = new Set(elements.map(({ v }) => v));
    const chosen = (data.ces ?? []).filter((one) => ids.has(one.v) && (defn.include !== false || !isAll(one)));
    this.setCount(data.unset || !defn.multi ? elements : chosen, elements);
  }

  // What it is and where

  isSelectionExcluded(): boolean {
    const { srct, srcst, include } = this.node.defn!;
    return Number(srct) === TP.ATTR && Number(srcst) === RECURSIVE && include === false;
  }

  isInFilterPanel(): boolean {
    return !!this.parent?.isInFilterPanel?.();
  }

  isHorizFP(): boolean {
    return !!this.parent?.isHorizFP?.();
  }
}
