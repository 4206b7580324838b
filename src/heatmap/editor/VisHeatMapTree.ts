import { mix, type Props, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { string } from "../../core/util/string";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import type { Touch } from "../../widgets/touch/touchRecord";
import { SelectionStatus, type TreeEntity, VisHeatMapTreeItem } from "./VisHeatMapTreeItem";

/** Keeps what was done in a tree for the next one that shows the same data. */
export interface TreeOwner {
  /** By what was done to them, the data items in that order. */
  entitiesWithStates?: Record<string, TreeEntity[]>;
  dialogScrollerPosition?: number;
}

/** Is told whether anything in the tree is ticked. */
export interface TreeObserver {
  notify(hasTicks: boolean): void;
}

/** A tree of rows that can be ticked, with all that is below them. It scrolls when it gets too high. */
@scriptClass("zorvquib.VisHeatMapTree")
export class VisHeatMapTree extends mix(VisHeatMapTreeItem, _TouchGestures, _HasTouchScroller) {
  owner?: TreeOwner;
  /** The rows: data items, or a data item that holds them. */
  items?: TreeEntity[];
  dataProvider?: TreeEntity;
  itemDisplayField: "n" | "label" = "n";
  itemChildrenField: "items" | "entityChildren" = "items";
  itemFunctionField = "itemFunction" as const;
  /** Whether the row is shown. */
  itemIncludeFunction(_item: TreeEntity): boolean {
    return true;
  }
  /** A tap on a row ticks it. */
  isSelectable = true;
  defaultSelectionStatus: number = SelectionStatus.NO;
  /** A row above all others, which ticks them. */
  showRoot = false;
  rootText = "";
  /** Takes its place while there are no rows. */
  emptyText = "";
  /** Classes of the cell at the end of a row. */
  buttonNodeCss = "heatmap-tree-checkbox";
  /** Pixels; 0 for a tree that doesn't scroll. */
  heightLimit = 0;
  showIndicators = false;
  showScrollbars = false;
  /** The data have changed since the rows were made. */
  needRefresh = false;
  /** What the owner does with the ticked rows. */
  apply?(callback?: () => void): void;
  declare observer: TreeObserver[];
  scrollboxNode!: HTMLElement;

  /** Its swipes are not for the widgets under the popup. */
  override allowTouchBubble = false;
  override scrollerConfig: ScrollerConfig = { bounces: false, useTranslate3d: true, hScroll: false };
  override markupString = `<div id="{@id}" class="heatmap-tree root {@cssClass}" style="{@cssText}">
<div class="{@cssName}" idx="{@idx}"><div class="heatmap-tree-text"></div><div class="{@buttonNodeCss}"></div></div>
<div class="heatmap-tree-scrollbox"><div class="heatmap-tree-container root"></div></div>
</div>`;
  override markupSlots = {
    ...VisHeatMapTreeItem.prototype.markupSlots,
    scrollboxNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onrootTextChange(this: VisHeatMapTree) {
      this.textNode.innerHTML = string.toMarkup(this.rootText);
    },
    onshowRootChange(this: VisHeatMapTree) {
      this.contentNode!.style.display = this.showRoot ? "" : "none";
    },
  };

  override init(props?: Props): void {
    this.observer = [];
    this.tree = this;
    super.init(props);
    Object.assign(this.scrollerConfig, { showIndicators: this.showIndicators, showScrollbars: this.showScrollbars });
    this.makeRows();
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    if (this.owner) this.owner.dialogScrollerPosition = this.getScrollPos().y;
    super.destroy(keepDom);
  }

  private makeRows(): void {
    this.entity = this.dataProvider ?? { [this.itemChildrenField]: this.items };
    this.buildTree();
    this.applySelectionStatus();
    this.renderChildrenList();
    this.needRefresh = false;
  }

  /** Ticks what was ticked in an earlier tree. */
  applySelectionStatus(): void {
    this.tick(this.defaultSelectionStatus === SelectionStatus.YES);
    const changed = this.owner?.entitiesWithStates?.selectionStatusModifiedEntities;
    if (!changed?.length) return;
    const itemOf = new Map<TreeEntity, VisHeatMapTreeItem>();
    const visit = (item: VisHeatMapTreeItem) => {
      itemOf.set(item.entity, item);
      item.childTree.forEach(visit);
    };
    visit(this);
    for (const entity of changed) {
      if (entity.isSelected !== undefined) itemOf.get(entity)?.tick(entity.isSelected);
    }
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (this.heightLimit) {
      const height = this.heightLimit - this.contentNode!.offsetHeight - 2;
      if (height >= 0) this.scrollboxNode.style.maxHeight = `${height}px`;
    }
    this.notifyAll();
    this.scrollerConfig.origin = { x: 0, y: this.owner?.dialogScrollerPosition ?? 0 };
    this.resized();
    return result;
  }

  /** Makes the rows anew when the data have changed. */
  override refresh(): void {
    if (!this.needRefresh || !this.hasRendered) return;
    this.destroyChildren();
    this.makeRows();
    this.notifyAll();
    this.resized();
  }

  // Ticks

  register(observer: TreeObserver): void {
    this.observer.push(observer);
    this.notifyAll();
  }

  notifyAll(): void {
    const hasRows = this.childTree.length > 0;
    if (this.contentNode) {
      css.toggleClass(this.contentNode, "disabled", !hasRows);
      this.textNode.innerHTML = string.toMarkup((!hasRows && this.emptyText) || this.rootText);
    }
    for (const observer of this.observer) observer.notify(hasRows && this.selectionStatus !== SelectionStatus.NO);
  }

  override updateSelection(recomputes: boolean, propagates: boolean): void {
    super.updateSelection(recomputes, propagates);
    this.notifyAll();
  }

  // Touches

  /** The nearest element with an id is that of a row, or of a widget in it, which hears the tap by itself. */
  override touchTap(tap: Touch): void {
    const { id } = tap.target.closest("[id]");
    if (id !== this.id) all[id]?.clickHandler?.(tap);
    else if (this.childTree.length) this.clickHandler(tap);
  }

  /** The rows have got more or less high. */
  resized(): void {
    this.updateScroller();
  }

  override updateScrollerConfig(): ScrollerConfig {
    const { scrollerConfig, containerNode, scrollboxNode } = this;
    const end = this.heightLimit ? Math.max(containerNode!.offsetHeight - scrollboxNode.clientHeight, 0) : 0;
    const offset = { x: { start: 0, end: 0 }, y: { start: 0, end } };
    const { origin } = scrollerConfig;
    if (origin) origin.y = Math.min(origin.y, end);
    return Object.assign(scrollerConfig, { scrollEl: containerNode, vScroll: end > 0, offset });
  }
}
