/**
 * Edits one condition of a filter in a row of columns, from the object that it is on to the values. It works on a copy of the
 * condition: whoever opens it takes `model.get()` when the user confirms.
 */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { expr } from "../../core/locale/expr";
import { ET, TP } from "../../core/locale/exprCodes";
import type { Subscription } from "../../core/publisher";
import type { AnyMap } from "../../core/root";
import { hash } from "../../core/util/hash";
import type { ColumnContainer } from "../../ui/booklet/ColumnContainer";
import { ColumnWalk } from "../../ui/booklet/ColumnWalk";
import { giveKeys } from "../../ui/buttonKeys";
import { Editor } from "../../ui/dialogs/Editor";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Button } from "../../widgets/Button";
import { Container } from "../../widgets/Container";
import { dom, type Point } from "../../widgets/dom";
import { Label } from "../../widgets/Label";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { namedSlots } from "../../widgets/namedSlots";
import { Widget } from "../../widgets/Widget";
import type { ElementItem, ExprNode, FormItem, ObjectItem } from "../filters/ExprNode";
import { ConditionModel, type EditEvent, LEVEL_NEEDED } from "./ConditionModel";
import { ConditionWalkProvider } from "./ConditionWalkProvider";
import { type CstIndex, countConstants, isComparison } from "./constants";
import type { ElementList } from "./ElementList";
import { ElementsBrowser } from "./ElementsBrowser";
import type { Functions } from "./FunctionList";
import { openNear } from "./openNear";
import type { Row } from "./placeholders";
import type { AllowedTypes } from "./TargetList";
import { giveWalkKeys } from "./walkKeys";
import type { WalkList } from "./walkLists";

/** What the walk reads of the documents' datasets. */
export interface Dataset {
  att?: { did: string; da?: unknown; fs?: DatasetForm[] }[];
  mx?: { did: string; um?: unknown; rdm?: unknown }[];
  isMDX?: unknown;
}
interface DatasetForm {
  fid: string;
  fnm: string;
  /** Base form type. */
  bftp?: number;
  t?: number;
  /** It is shown where elements are browsed. */
  obf?: unknown;
}

interface Callbacks {
  success(answer: { es?: ElementItem[] }): void;
  failure(error?: unknown): void;
}

const MARKUP =
  `<div id="{@id}" class="zorvquib-rw-ConditionWalk {@cssClass}" style="{@cssText}">` +
  `<div class="condition zorvquib-ConditionNode" data-slot="conditionNode"><div class="zorvquib-cond-contents"></div></div>` +
  `<div class="walk" data-slot="walkNode"></div><div class="apply" data-slot="applyNode"></div></div>`;

const newObjectBrowser = (): Props =>
  configure(Editor, {
    cssClass: "zorvquib-ObjectEditor",
    title: desc(5298, "Select an Object"),
    help: "Select_Objects_dialog_box_.htm",
    children: [
      {
        scriptClass: "zorvquib.ObjectBrowser",
        alias: "browser",
        upButtonVisible: true,
        scrollableIncFetch: true,
        showCompletePath: false,
        closeable: false,
        closeOnSelect: false,
        includeObjectDesc: true,
        quickSearch: true,
        minSearchLength: 1,
      },
    ],
  });

const newElementsBrowser = (walk: ConditionWalk): Props => {
  const choose = () => {
    walk.onEBSelect();
    walk.closePopup();
  };
  return configure(Editor, {
    cssClass: "zorvquib-ElementsEditor",
    title: desc(6149, "Select Elements"),
    help: "element_browser_dialog_box.htm",
    children: [
      configure(ElementsBrowser, {
        alias: "browser",
        onUpdateBrowseElementsParams: (params) => walk.updateBrowseElementsParams(params, walk.model!.a!),
      }),
    ],
    buttons: [
      Button.newWebButton(desc(1442, "OK"), choose, true),
      Button.newWebButton(desc(221, "Cancel"), () => walk.closePopup()),
    ],
  });
};

@scriptClass("zorvquib.rw.ConditionWalk")
export class ConditionWalk extends mix(Container, _HasLayout, _HasPopup) {
  /** The condition on show. A plain record that is set becomes a model. */
  model?: ConditionModel;
  /** Says which columns there are. */
  walkProvider!: ConditionWalkProvider;
  objectBrowsingEnabled = true;
  /** The types of level that will do for a metric condition; by default it must have one. */
  dimtyTypes?: Readonly<Record<number, boolean>>;
  /** The editor around the walk may add to the requests for elements. */
  editor?: { onUpdateBrowseElementsParams?(params: Props, attribute: ObjectItem): void; showLimits?: boolean };
  /** The condition's node in the editor's tree. */
  condition?: any;
  /** What conditions may be on. An object that the user browses for is added to the list itself. */
  targets?: ObjectItem[] | null;
  /** When they last changed. */
  targetsLastMod?: number | null;
  /** The kinds of condition that are allowed; all when absent. */
  ets?: AllowedTypes | null;
  /** The filter has prompts. */
  hasPrompt?: boolean;
  /** The condition belongs to a relationship set. */
  inRelation?: boolean;
  /** Other functions than the standard ones. */
  elemFns?: Row[];
  formFns?: Functions;
  metricFns?: Functions;
  /** What is typed for the constant is wrong. */
  invalid0 = false;
  invalid1 = false;
  /** Whether an attribute's elements can't be chosen. */
  disableElementsBrowsing?(attribute: ObjectItem): unknown;
  /** In place of the server. */
  getAttributeForms?(attributeId: string): FormItem[];
  getElements?(attribute: ObjectItem, callbacks: Callbacks): void;
  /** The user confirms, or gives up. */
  onOK?(): void;
  close?(): void;

  /** The editor shows the condition's text here. */
  conditionNode?: HTMLElement;
  walkNode?: HTMLElement;
  applyNode?: HTMLElement;
  columnWalk!: ColumnWalk;
  okBtn!: Button;
  tip!: Label;
  /** The browsers, or their configurations. */
  ob: any = null;
  eb: any = null;
  _edits?: Subscription;
  /** The walk has made the model itself, and ends it. */
  _ownsModel = false;

  override layoutConfig?: LayoutConfig = {
    xt: true,
    h: { conditionNode: "auto", walkNode: "100%", applyNode: "auto" },
  };
  override markupString = MARKUP;
  override markupSlots: Record<string, (this: any) => any> = namedSlots(MARKUP);
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
  };

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = this.newChildren();
  }

  override init(props?: Props): void {
    const { model, ...others } = props ?? {};
    super.init(others);
    this.walkProvider ??= new ConditionWalkProvider();
    if (model) this.set("model", model);
  }

  newChildren(): Props[] {
    return [
      configure(ColumnWalk, {
        alias: "columnWalk",
        slot: "walkNode",
        height: `${333 * plainPixel()}px`,
        width: `${750 * plainPixel()}px`,
      }),
      configure(Button, {
        alias: "cancelBtn",
        slot: "applyNode",
        cssClass: "cancelBtn",
        title: desc(2399, "Cancel"),
        onclick: () => this.close?.(),
      }),
      configure(Button, {
        alias: "okBtn",
        slot: "applyNode",
        cssClass: "okBtn",
        title: desc(2397, "OK"),
        visible: false,
        onclick: () => this.onOK?.(),
      }),
      configure(Label, { alias: "tip", slot: "applyNode", cssClass: "tip" }),
    ];
  }

  override set(name: string, value?: any, ...more: any[]): this {
    const wasVisible = this.visible;
    super.set(name, value, ...more);
    // The columns need the room that they get.
    if (name === "visible" && this.visible && !wasVisible && this.hasRendered) this.initWalk();
    return this;
  }

  _set_model(_name: string, given: ExprNode | ConditionModel | null | undefined): boolean {
    if (given === this.model) return false;
    this.releaseModel();
    this.model = undefined;
    // Of the condition before.
    this.invalid0 = this.invalid1 = false;
    if (given) {
      given["dimtyTypes"] = this.dimtyTypes ?? LEVEL_NEEDED;
      this._ownsModel = !given["attachEventListener"];
      const model: ConditionModel = hash.make(given, ConditionModel);
      this.model = model;
      this._edits = model.attachEventListener("edit", this.id, "onmodeledit");
    }
    if (this.hasRendered && this.visible) this.initWalk();
    return true;
  }

  override afterRender(): void {
    super.afterRender();
    giveKeys(this.applyNode!);
    giveWalkKeys(this.walkNode!);
    if (this.visible) this.initWalk();
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.releaseModel();
    this.walkProvider.destroy();
    super.destroy(keepDom);
  }

  /** Shows the condition from the first column on. */
  initWalk(): void {
    this.setTip(desc(11899, "Select a dataset object."));
    this.columnWalk.removeTrailingContainer(-1);
    if (!this.model) return;
    this.columnWalk.addNextColumn(this.walkProvider.getTargetNodeProps())?.updateColumnContainer();
    // Most conditions are opened for their values.
    this.scrollTo(this.columnWalk.children!.at(-1)!, "instant");
    this.updateOkBtn();
  }

  setTip(text: string): void {
    this.tip.set("text", text);
  }

  /** A choice was made in a column: those behind it follow. */
  onmodeledit({ prop }: EditEvent): void {
    const column: ColumnContainer | undefined = (this.columnWalk as AnyMap)[prop === "c1" ? "c0" : prop];
    column?.updateColumnContainer();
    if (column?.next) this.scrollTo(column.next);
    this.updateOkBtn();
  }

  /** The condition can be confirmed when it is complete and nothing wrong stands in a box. */
  updateOkBtn(): void {
    const { model } = this;
    if (!model) return;
    const isWrong = (index: CstIndex) =>
      countConstants(model) > index && this[`invalid${index}`] && !model.cs?.[index]?.p;
    const usesBoxes = !isComparison(model) && model.et !== ET.AE;
    const valid = model.completed && !(usesBoxes && (isWrong(0) || isWrong(1)));
    this.okBtn.set("visible", valid);
    this.raiseEvent({ name: "conditionWalkUpdateOkBtn", valid });
  }

  /** Opens the browser for a list of the walk, beside its column. */
  browse(list: WalkList): void {
    const { x, w } = dom.position(list.parent.domNode, true);
    const { y } = dom.position(this.parent?.editorNode ?? this.domNode, true);
    const position = { x: x + w, y };
    if (list.alias === "es") this.walkProvider.browseEs(this, list, position);
    else this.walkProvider.browseObjs(this, list, position);
  }

  /** Opens one of the two browsers there. */
  openBrowser(name: "ob" | "eb", position: Point): any {
    this[name] ??= name === "ob" ? newObjectBrowser() : newElementsBrowser(this);
    return openNear(this, name, position);
  }

  /** An object was chosen in the browser. */
  onOBSelect(item: ObjectItem): void {
    const list = this.ob.browser.target;
    this.closePopup();
    if (!this.targets?.some(({ did }) => did === item.did)) {
      (this.targets ??= []).push(item);
      this.targetsLastMod = Date.now();
      this.raiseEvent({ name: "updateTargets", targets: this.targets });
    }
    list.set("selectedItem", item);
    list.tookBrowsed?.(item);
  }

  /** The choice in the browser of elements was confirmed. */
  onEBSelect(): void {
    const list: ElementList | undefined = (this.columnWalk as AnyMap).es?.es;
    list?.take(this.eb.browser.selectedItems);
  }

  updateBrowseElementsParams(params: Props, attribute: ObjectItem): void {
    params.attributeID = attribute.did;
    params.otp = attribute.t ?? TP.ATTR;
    this.editor?.onUpdateBrowseElementsParams?.(params, attribute);
  }

  /** Phones don't show all columns at once. */
  private scrollTo({ domNode }: ColumnContainer, behavior: ScrollBehavior = "smooth"): void {
    const row = this.columnWalk.domNode!;
    const left = domNode!.offsetLeft + domNode!.offsetWidth - row.offsetLeft - row.clientWidth;
    if (left > row.scrollLeft) row.scrollTo({ left, behavior });
  }

  private releaseModel(): void {
    if (this._edits) this.model?.detachEventListener(this._edits);
    this._edits = undefined;
    if (this._ownsModel) this.model?.destroy();
    this._ownsModel = false;
  }

  /** The forms in which the datasets show an attribute's elements, for `getAttributeForms`. A derived one shows all. */
  static getAttForms(attributeId: string, datasets: readonly Dataset[]): FormItem[] {
    const found = datasets.flatMap(({ att = [] }) => att.filter(({ did }) => did === attributeId));
    const isDerived = !!found[0]?.da;
    const forms = new Map<string, FormItem>();
    for (const { fid, fnm, bftp, t, obf } of found.flatMap(({ fs = [] }) => fs)) {
      if ((!obf && !isDerived) || forms.has(fid)) continue;
      forms.set(fid, { did: fid, dtp: expr.mapBaseFormTypeToDataType(bftp), n: fnm, t });
    }
    return [...forms.values()];
  }

  /** Whether it is a derived metric of a dataset over a cube. The web client's datasets count when none are given. */
  static isMdxDM(metricId?: string, datasets?: readonly Dataset[]): boolean {
    const all = datasets ?? (hash.walk("calvorn.bones.rwb_viewer.datasetInfos", globalThis) as Dataset[] | undefined);
    for (const { mx, isMDX } of all || []) {
      const metric = mx?.find(({ did }) => did === metricId);
      if (metric) return !!(metric.um || metric.rdm) && !!isMDX;
    }
    return false;
  }
}
