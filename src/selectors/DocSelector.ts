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
import type { Callback, Subscription } from "../core/publisher";
import { all } from "../core/registry";
import { walk, zorvquib } from "../core/root";
import { toInteger } from "../core/util/number";
import type { ServerError } from "../host/request";
import { SELECTOR_STYLES, type SelectionEvent, type UnitDefinition } from "../models/document";
import { elementHelper, type SelectorElement } from "../models/elementIds";
import { targetKeysOf } from "../models/targets";
import type { Indices } from "../ui/lists/_ListSelections";
import type { MarkupMethods } from "../widgets/_HasMarkup";
import { css } from "../widgets/css";
import { dom } from "../widgets/dom";
import { Label } from "../widgets/Label";
import type { FormatHandler } from "../widgets/mixins/_Formattable";
import { slot } from "../widgets/slot";
import { Widget } from "../widgets/Widget";
import { AnswersMenus } from "./AnswersMenus";
import { chosenIndices, findAll, firstChoice, indicesOf, isAll, styleOf } from "./choice";
import { ButtonBar } from "./controls/ButtonBar";
import { CheckList } from "./controls/CheckList";
import { LinkBar } from "./controls/LinkBar";
import { ListBox } from "./controls/ListBox";
import { Slider } from "./controls/Slider";
import type { SelectorNode } from "./KeepsChoice";
import { readMarkupNames } from "./markupNames";
import { sendInclude } from "./sendInclude";

const { ELEM_ALL_ID } = elementHelper;
/** The subtype of a selector that filters a dataset. */
const UC_ON_DS = 2;
const DEFAULT_WIDTH = `${95 * plainPixel()}px`;
/** The size as a style has it, where that is a length rather than a share of what lies around. */
export const lengthOf = (size?: string): string | undefined =>
  Number.parseFloat(size ?? "") > 0 && !size!.endsWith("%") ? size : undefined;
/** Control types. */
export const CONTROL = { PAIRS: 1, PANEL: 3, ACTION: 4, MULTI_UNIT: 6 } as const;

const CONTROLS: Record<number, Class<Widget>> = {
  [SELECTOR_STYLES.SCROLLER]: Slider,
  [SELECTOR_STYLES.LIST]: ListBox,
  [SELECTOR_STYLES.RADIO]: CheckList,
  [SELECTOR_STYLES.CHECKBOX]: CheckList,
  [SELECTOR_STYLES.BUTTON]: ButtonBar,
  [SELECTOR_STYLES.LINK]: LinkBar,
};

/** What the steps that make a control are given: class files bring steps of their own. */
export type ControlStep = [selector: DocSelector, style: number, defn: UnitDefinition, elements: SelectorElement[]];
/** Hears of a choice, as a method of the selector or of the object with that id. */
interface CekListener {
  cekContextId?: string;
  cekEvtListener: Callback;
}

@scriptClass("zorvquib.DocSelector")
export class DocSelector extends AnswersMenus {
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
  /** The choice as the other selectors of the definition take it over. None where a class file tells them itself. */
  _choice?: unknown;
  _cekSub?: Subscription;
  _cekListener?: CekListener;
  /** The control is one of those here, or stands on one. */
  private followsData = false;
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
      this.content = this.updateWidget(this);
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
    this.tks = targetKeysOf(this.node.defn ?? {}, cgbMap);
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
    const fillsPanel = this.fillsPanel();
    // The control measures its room when it renders.
    if (fillsPanel) this.domNode!.style.width = this.contentNode.style.width = "100%";
    this.handleActionInSyncPhase(() => super.postBuildRendering());
    this.tellLostChoice();
    if (fillsPanel) this.set("visible", !!this.content && !Number(this.node.defn!.ds));
    this.parent?.adjustFP?.();
    this.model?.attachEventListener?.("CGBMapChange", this.id, "readTargets");
    return true;
  }

  /** New data has reached the control already, which may be in use. A class file's own shows it when it renders anew. */
  override redraw(): boolean {
    return this.followsData && !!this.content?.hasRendered;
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

  /** The class, or its name in the root namespace. None for a style that can't be shown. */
  getWidgetClass(_selector: DocSelector, style: number, _isHoriz: boolean): Class<Widget> | string | undefined {
    return CONTROLS[style];
  }

  getWidgetConfig(..._step: ControlStep): Props {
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

  newSelectorWidget(selector: DocSelector): Widget {
    const { defn = {}, data } = this.node;
    const style = styleOf(defn);
    const given = this.getWidgetConfig(selector, style, defn, data.elms ?? []);
    const { scriptClass = this.getWidgetClass(selector, style, !!defn.horiz), ...config } = given;
    const isNamed = typeof scriptClass === "string";
    const Control = isNamed ? walk(scriptClass, zorvquib) : scriptClass;
    const control = Control
      ? new Control(config)
      : new Label({ cssClass: "unsupported", text: "This selector is not supported." });
    this.followsData = !isNamed || Object.values(CONTROLS).some((Own) => control instanceof Own);
    return control;
  }

  /** What follows a new choice of another selector of the definition. */
  getCekEvtListener(_selector: DocSelector, _control: Widget): Callback | CekListener {
    return ({ value }) => this.followChoice(value);
  }

  newAndInitWidget(selector: DocSelector): Widget {
    const control = this.newSelectorWidget(selector);
    const listener = this.getCekEvtListener(selector, control);
    this._cekListener = typeof listener === "function" ? { cekEvtListener: listener } : listener;
    this._cekSub?.clear();
    this._cekSub = this.node?.defn?.attachEventListener?.("cekChange", this.id, "takeOverChoice");
    return this.addChildren(control);
  }

  /** The control, in line with the unit's data; subclasses hand it their part of the data. Nothing hides the selector. */
  updateWidget(selector: DocSelector): any {
    const control = this.children?.[0];
    if (!control) return this.newAndInitWidget(selector);
    if (control.enabled !== this.enabled) control.set("enabled", this.enabled);
    return control;
  }

  /** A selector of the same definition has a new choice, which may be none, or has taken it back: then the data counts. */
  takeOverChoice(event: { value?: any }): void {
    if (event.value === undefined) {
      this.update(this.node);
      this.refresh();
      return;
    }
    const { cekContextId = this.id, cekEvtListener } = this._cekListener ?? {};
    this.handleActionInSyncPhase(() => cekEvtListener?.call(all[cekContextId], event));
  }

  followChoice(ids: any): void {
    const { defn, data } = this.node;
    this.content?.select?.(Object.keys(indicesOf(ids ?? [], data.elms ?? [], defn!)).map(Number));
  }

  // The user's choice

  selectorControlChange(control: any): void {
    const panel = this.getFilterPanel();
    const event = this.newEvent();
    this._choice = undefined;
    this.handleActionInSyncPhase(() => this._buildEvent(event, control));
    const isRefused = !this.canApply(control);
    if (isRefused) this.refuse(panel, control);
    if (panel?.isAutoApply?.()) this.err = isRefused;
    if (isRefused) return;
    const { defn, data } = this.node;
    data.unset = !!event.unset;
    if (this._choice) defn!.set!("cek", this._choice);
    else if (control.selectedIndices) data.ces = data.elms?.filter((_, index) => control.selectedIndices[index]);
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

  /** Fills in what the control says, and has the unit's data say it too: an answer may leave this unit out, and come late. */
  _buildEvent(_event: SelectionEvent, _control: any): void {}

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

  /** Whether the control tells of a choice when people are done with it. In a list, none may be the beginning of one. */
  isConfirmed(_control: any): boolean {
    return false;
  }

  /** Where a button applies the choices, it can't be pressed. Beside a panel, what can't become a choice any more is taken back. */
  private refuse(panel: any, control: any): void {
    const isInSearch = this.isInSearchBoxPanel();
    if (isInSearch) this.getPanelContainer().set("canApplySbp", false);
    const isOver = this.isConfirmed(control) || this._getSelectionCount(control) > this.min;
    const isTakenBack = isOver && !panel && !isInSearch;
    if (isTakenBack) this.takeBack();
    if (isTakenBack || panel?.isAutoApply?.()) {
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
    if (this.isAttributeSelector()) sendInclude(this, this.deferredEvt);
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
}
