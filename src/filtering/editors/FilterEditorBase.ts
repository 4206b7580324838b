/**
 * The dialog in which a filter is edited: its tree, and in the tree's place the walk through one condition. The filter's
 * record is changed in place; whoever may need the old one passes a copy.
 */

import { configure, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { ET, FN, TP } from "../../core/locale/exprCodes";
import { clone } from "../../core/util/clone";
import { StatusButton } from "../../ui/buttons/StatusButton";
import { Editor } from "../../ui/dialogs/Editor";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { dom, type Point } from "../../widgets/dom";
import { LEVEL_OPTIONAL } from "../conditions/ConditionModel";
import { ConditionWalk } from "../conditions/ConditionWalk";
import { openNear } from "../conditions/openNear";
import type { AllowedTypes } from "../conditions/TargetList";
import type { NodeClick } from "../filters/_IsExprNode";
import { type ExprNode, isGroup, type ObjectItem, takeOver } from "../filters/ExprNode";
import { CreateSetEditor } from "../filters/editing/CreateSetEditor";
import { AndOrPopup } from "./AndOrPopup";
import { ExprArea } from "./ExprArea";

/** What is edited. */
export interface FilterModel {
  /** The filter, and the conditions that count in the grid's template. */
  expr?: ExprNode | null;
  limitExpr?: ExprNode | null;
  /** What conditions can be on. What the user browses for is added. */
  targets?: ObjectItem[];
  hasPrompt?: boolean;
  /** The two as lists, which the trees show. */
  exprForest?: ExprNode[];
  limitExprForest?: ExprNode[];
}

/** An entry of the button that adds conditions. */
export interface AddCommand {
  n: string;
  handler(): void;
}

/** Without empty groups and without groups of one. */
export function normalize(nodes: readonly (ExprNode | null | undefined)[] = []): ExprNode[] {
  return nodes.flatMap((node) => {
    if (!node) return [];
    if (!isGroup(node)) return node;
    const nds = normalize(node.nds ?? []);
    // A tree may show the list: it stays the same one where nothing changes.
    if (nds.length !== node.nds?.length || nds.some((child, index) => child !== node.nds![index])) node.nds = nds;
    return nds.length > 1 ? node : nds.length ? takeOver(node) : [];
  });
}

@scriptClass("zorvquib.fe.FilterEditorBase")
export class FilterEditorBase extends Editor {
  override cssClass = "zorvquib-charcoalboxe zorvquib-FE";
  override help = "view_filter_editor_for_corvant_documents.htm";
  model: FilterModel = null!;
  /** Shows the conditions of the template too. */
  showLimits = true;
  objectBrowsingEnabled = false;
  /** The walk is on show, and whether its condition is a new one. */
  showCondWalk = false;
  isNewCond = false;
  readOnly = false;
  /** The opener is still at work for the editor, which can't be used meanwhile. */
  busy = false;
  /** Makes an icon in the middle of the editor. */
  iconClass = "";
  /** The joining words can't be changed. */
  skipAndOrPopup = false;
  validExprTypes?: AllowedTypes;
  /** The tree that new conditions go to. */
  mainExpr?: any;
  modelLastSet = 0;
  content!: Box & { area: Box };
  walk!: ConditionWalk;
  andOrPopupRef: any = null;
  createSetPopupRef: any = null;
  /** Gets the edited model. */
  onSave?(model: FilterModel): void;
  disableElementsBrowsing?(attribute: ObjectItem): unknown;
  /** May add to the parameters of a request for elements. */
  onUpdateBrowseElementsParams(_params: Props, _attribute: ObjectItem): void {}

  override markupMethods: MarkupMethods = {
    ...Editor.prototype.markupMethods,
    onenabledChange(this: FilterEditorBase) {
      this.editorNode!.inert = !this.enabled;
    },
    oniconClassChange(this: FilterEditorBase) {
      // The empty element between title and content.
      this.editorNode!.children[1]!.className = this.iconClass;
    },
  };

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.title ||= desc(12032, "View Filter Editor");
    const { model } = this;
    this.model = {};
    if (model) this.takeModel(model);
    this.buttons = [
      Button.newWebButton(desc(118, "Save"), () => this.saveAndClose(), true, { alias: "saveBtn" }),
      Button.newWebButton(desc(221, "Cancel"), () => this.close(), false, { alias: "cancelBtn" }),
    ];
    const commands = this.getAddConditionList();
    const addButton = configure(StatusButton, {
      cssClass: "zorvquib-FE-addCondition",
      statusList: commands,
      status: commands[0]!,
      onButtonClick: (command) => command?.handler(),
    });
    this.children = [
      configure(Box, {
        alias: "content",
        cssClass: "zorvquib-FE-content",
        children: [
          configure(Box, { cssClass: "zorvquib-FE-exprTool", children: [addButton] }),
          this.getExpressionContainerCfg(),
        ],
      }),
      this.getConditionWalkConfig(),
    ];
  }

  getAddConditionList(): AddCommand[] {
    return [{ n: desc(1994, "Add Condition"), handler: () => this.mainExpr.newCondition() }];
  }

  getExpressionContainerCfg(): Props {
    return configure(ExprArea, {
      alias: "area",
      onBlankClick: () => this.clearSelect(),
      children: this.getExpressionContentsConfig(),
    });
  }

  /** The trees. */
  getExpressionContentsConfig(): Props[] {
    return [];
  }

  getConditionWalkConfig(): Props {
    return configure(ConditionWalk, {
      alias: "walk",
      width: `${750 * plainPixel()}px`,
      cssDisplay: "flex",
      visible: false,
      objectBrowsingEnabled: false,
      dimtyTypes: LEVEL_OPTIONAL,
      onOK: () => this.leaveWalk(true),
      close: () => this.leaveWalk(false),
    });
  }

  clearSelect(): void {}

  _onbusyChange(): void {
    this.set("enabled", !this.busy);
    this.set("iconClass", this.busy ? "zorvquib-WaitIcon" : "");
  }

  _set_model(_name: string, model: FilterModel): boolean {
    if (model === this.model) return false;
    this.takeModel(model);
    this.showForests();
    return true;
  }

  /** Gives the trees the lists of the model. */
  showForests(): void {}

  private takeModel(model: FilterModel): void {
    this.model = model;
    this.modelLastSet = Date.now();
    model.exprForest = normalize([model.expr]);
    model.limitExprForest = normalize([model.limitExpr]);
  }

  save(): void {
    const { model } = this;
    const { exprForest = [] } = model;
    model.expr = exprForest.length === 1 ? exprForest[0]! : null;
    const limits = normalize(model.limitExprForest);
    const [first] = limits;
    const isAlone = !first || !!first["mdxUnitId"];
    model.limitExpr = isAlone ? { et: ET.ANDOR, fn: FN.AND, nds: limits } : first;
    this.onSave?.(model);
  }

  private saveAndClose(): void {
    this.save();
    this.close();
  }

  /** An editor that is closed over its walk opens on its trees the next time. */
  override close(arg?: any): void {
    this.leaveWalk(false);
    super.close(arg);
  }

  _onOpen(): void {
    this.toggleButtonStatus(true);
  }

  toggleButtonStatus(isOn: boolean): void {
    const { saveBtn, cancelBtn } = (this.btnHbox ?? {}) as { saveBtn?: Button; cancelBtn?: Button };
    saveBtn?.set("enabled", isOn && !this.readOnly);
    cancelBtn?.set("enabled", isOn);
  }

  /** Opens what edits the clicked part of a node. */
  openWalk(data: ExprNode, node: any, part?: string, event?: NodeClick): void {
    if (part === "condition") {
      this.showWalk(data, node);
      return;
    }
    const { x, y, h } = dom.position(node.domNode, true);
    if (part === "andor") {
      if (this.skipAndOrPopup) return;
      this.andOrPopupRef ??= configure(AndOrPopup, {});
      const at = dom.position(event?.getTarget() ?? node.domNode, true);
      openNear(this, "andOrPopupRef", { x: at.x, y: at.y + at.h }, { condition: node });
    } else if (part === "createSet" || part === "createSetOpt") {
      const at = event?.getTarget() && dom.position(event.getTarget(), true);
      this.openCreateSet(node, part, at ? { x: at.x, y: at.y + at.h } : { x, y: y + h });
    }
  }

  private openCreateSet(node: any, type: string, place: Point): void {
    const targets = this.model.targets ?? [];
    const ofType = (type: number) => targets.filter(({ t }) => t === type);
    const isForPair = type === "createSetOpt";
    const childIdx = isForPair ? node.childIndex() : undefined;
    this.createSetPopupRef ??= configure(CreateSetEditor, {
      cssClass: "CreateSet-Editor",
      title: desc(12034, "Create a Set"),
    });
    openNear(this, "createSetPopupRef", place, {
      condition: isForPair ? node.parent : node,
      type,
      model: { attrs: ofType(TP.ATTR), metrics: ofType(TP.METRIC), childIdx },
    });
  }

  /** The walk takes the place of the trees. */
  private showWalk(data: ExprNode, node: any): void {
    const { model, walk } = this;
    const text: HTMLElement = node.textNode.cloneNode(true);
    text.classList.remove("editable");
    for (const name of ["role", "tabindex"]) text.removeAttribute(name);
    const settings = {
      objectBrowsingEnabled: this.objectBrowsingEnabled,
      targets: (model.targets ??= []),
      targetsLastMod: this.modelLastSet,
      ets: node.tree.validExprTypes ?? this.validExprTypes,
      condition: node,
      model: clone(data),
      hasPrompt: model.hasPrompt,
      disableElementsBrowsing: this.disableElementsBrowsing ?? walk.disableElementsBrowsing,
      editor: this,
      inRelation: node.inRelation,
    };
    for (const [name, value] of Object.entries(settings)) walk.set(name, value);
    this.content.set("visible", false);
    walk.conditionNode!.firstElementChild!.replaceChildren(text);
    css.toggleClass(this.editorNode, "walks", true);
    // Its columns scroll in the room that is left.
    walk.set("visible", true);
    this.toggleButtonStatus(false);
    this.set("showCondWalk", true);
    this.set("isNewCond", !!data.isNew);
  }

  /** Back to the trees. A condition that still says nothing goes. */
  private leaveWalk(isConfirmed: boolean): void {
    if (!this.showCondWalk) return;
    const { condition, model } = this.walk;
    const content = model!.get();
    this.content.set("visible", true);
    this.walk.set("visible", false);
    css.toggleClass(this.editorNode, "walks", false);
    this.set("showCondWalk", false);
    if (isConfirmed) this.onConditionEdit(condition, content);
    else if (condition.isEmpty()) condition.del();
    this.toggleButtonStatus(true);
  }

  /** The node's condition has become another one. */
  onConditionEdit(node: any, content: ExprNode): void {
    node.tree.modifyConditionNode(node, content);
  }
}
