import { type Props, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import type { Touch } from "../../widgets/touch/touchRecord";
import { flash } from "../touch/VisHeatMapAnimation";
import type { VisHeatMapTree } from "./VisHeatMapTree";

/** Whether the children of an item are shown, if it has any. */
const ItemState = { collapsed: 0, expanded: 1, leaf: 2 } as const;
/** Whether an item is ticked; `PART` when its children differ. */
export const SelectionStatus = { NO: 0, YES: 1, PART: 2 } as const;

const STATE_CLASSES = ["collapsed", "expanded", "leaf"];
const STATUS_CLASSES = ["", " selected", " partSelected"];

/**
 * What a row stands for: an entity of the map, or a configuration. The tree's settings name the members that hold its text
 * and its children.
 */
export interface TreeEntity {
  n?: string;
  label?: string;
  items?: TreeEntity[];
  entityChildren?: TreeEntity[];
  /** Runs at a tap. */
  itemFunction?(tap: Touch): void;
  /** Configuration of a widget at the end of the row. */
  buttonNodeWidget?: Props;
  isExpanded?: boolean;
  isSelected?: boolean;
}

/**
 * A row of the tree with the rows below it. The items of all levels exist from the start, since ticks reach them all; one
 * becomes a widget when it is first seen.
 */
@scriptClass("zorvquib.VisHeatMapTreeItem")
export class VisHeatMapTreeItem extends Container {
  /** The tree around it, which holds the settings. */
  tree!: VisHeatMapTree;
  parentTree?: VisHeatMapTreeItem;
  /** Place among its siblings. */
  idx = 0;
  level = -1;
  text = "";
  entity!: TreeEntity;
  itemFunction?: TreeEntity["itemFunction"];
  buttonNodeWidget?: Props;
  childTree: VisHeatMapTreeItem[] = [];
  state: number = ItemState.collapsed;
  selectionStatus: number = SelectionStatus.NO;
  /** Classes of the row. */
  cssName = "heatmap-tree-div";

  contentNode?: HTMLElement;
  stateNode?: HTMLElement;
  textNode!: HTMLElement;
  buttonNode!: HTMLElement;

  override markupString = `<div id="{@id}" class="heatmap-tree">
<div class="{@cssName}" idx="{@idx}"
  ><div class="heatmap-tree-state"
    ><div class="heatmap-tree-state space" style="width:calc(1rem * ({@level} + 1))"></div><div></div></div
  ><div class="heatmap-tree-text"></div><div class="{@tree.buttonNodeCss}"></div></div>
<div class="heatmap-tree-container"></div>
</div>`;
  override markupSlots: Record<string, ReturnType<typeof slot>> = {
    contentNode: slot(".heatmap-tree-div"),
    stateNode: slot(".heatmap-tree-state"),
    textNode: slot(".heatmap-tree-text"),
    buttonNode: slot(0, -1),
    containerNode: slot(".heatmap-tree-container"),
  };
  override markupMethods: MarkupMethods = {
    ontextChange(this: VisHeatMapTreeItem) {
      this.textNode.innerHTML = string.toMarkup(this.text);
    },
    onstateChange(this: VisHeatMapTreeItem) {
      this.stateNode!.lastElementChild!.className = `heatmap-tree-state-text ${STATE_CLASSES[this.state]}`;
      this.containerNode!.style.display = this.state === ItemState.expanded ? "block" : "none";
    },
  };

  /** Makes a widget of the item. */
  override init(props?: Props): void {
    super.init(props);
    if (this.buttonNodeWidget) this.addChildren({ ...this.buttonNodeWidget, slot: "buttonNode" });
    if (!this.childTree.length) this.state = ItemState.leaf;
    else if (this.entity.isExpanded) {
      this.state = ItemState.expanded;
      this.renderChildrenList();
    }
  }

  /** Makes the items of all levels below. */
  buildTree(): void {
    const { entity, tree, level } = this;
    const { itemChildrenField, itemDisplayField, itemFunctionField, itemIncludeFunction } = tree;
    const included = (entity[itemChildrenField] ?? []).filter((item) => itemIncludeFunction(item));
    this.childTree = included.map((item, idx) => {
      const child = new VisHeatMapTreeItem({ dontInit: true });
      Object.assign(child, { tree, parentTree: this, idx, level: level + 1, entity: item });
      child.text = item[itemDisplayField] ?? "";
      child.itemFunction = item[itemFunctionField];
      child.buttonNodeWidget = item.buttonNodeWidget;
      child.buildTree();
      return child;
    });
  }

  /** Makes widgets of the items right below. They are rendered at once when this item is, else together with it. */
  renderChildrenList(): void {
    const made = this.childTree.filter(({ id }) => !id);
    for (const child of made) child.init();
    this.addChildren(made);
  }

  clickHandler(tap: Touch): void {
    if (this.state !== ItemState.leaf && this.stateNode?.contains(tap.target)) {
      this.toggle();
      return;
    }
    this.itemFunction?.(tap);
    if (!this.tree.isSelectable) return;
    flash(this.contentNode!);
    const isTicked = this.selectionStatus !== SelectionStatus.YES;
    this.tick(isTicked);
    if (!this.tree.owner) return;
    this.entity.isSelected = isTicked;
    this.entitiesIn("selectionStatusModifiedEntities").push(this.entity);
  }

  private toggle(): void {
    const isExpanded = this.state === ItemState.collapsed;
    if (isExpanded) this.renderChildrenList();
    this.set("state", isExpanded ? ItemState.expanded : ItemState.collapsed);
    this.tree.resized();
    if (!this.tree.owner) return;
    const { entity } = this;
    const expanded = this.entitiesIn("expendedEntities");
    const index = expanded.indexOf(entity);
    if (index >= 0) expanded.splice(index, 1);
    if (isExpanded) expanded.push(entity);
    entity.isExpanded = isExpanded || undefined;
  }

  /** A list of the owner, which outlives the tree. */
  private entitiesIn(name: string): TreeEntity[] {
    const lists = (this.tree.owner!.entitiesWithStates ??= {});
    return (lists[name] ??= []);
  }

  /** With all that is below it. */
  tick(isTicked: boolean): void {
    this.selectionStatus = isTicked ? SelectionStatus.YES : SelectionStatus.NO;
    this.setChildStatus(this.selectionStatus);
    this.updateSelection(false, true);
  }

  setChildStatus(status: number): void {
    for (const child of this.childTree) {
      child.selectionStatus = status;
      child.setChildStatus(status);
      child.updateSelection(false, false);
    }
  }

  /** Shows the tick, on request after working it out from the children, and does so for the items above. */
  updateSelection(recomputes: boolean, propagates: boolean): void {
    const { childTree } = this;
    if (recomputes && childTree.length) {
      const status = childTree[0]!.selectionStatus;
      const isSame = childTree.every(({ selectionStatus }) => selectionStatus === status);
      this.selectionStatus = isSame ? status : SelectionStatus.PART;
    }
    this.cssName = `heatmap-tree-div${STATUS_CLASSES[this.selectionStatus]}`;
    if (this.contentNode) this.contentNode.className = this.cssName;
    if (propagates) this.parentTree?.updateSelection(true, true);
  }
}
