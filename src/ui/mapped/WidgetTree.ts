/** A tree of nodes, each of which is a list of its own. Only one of these lists holds a selection. */
import { type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { ChangeEvent } from "./_ListBase2Selections";
import { NodeState, TreeNode } from "./TreeNode";
import { TreeNodeSelector } from "./TreeNodeSelector";
import { WidgetList } from "./WidgetList";
import { WidgetTreeBuilder } from "./WidgetTreeBuilder";

@scriptClass("zorvquib.WidgetTree")
export class WidgetTree extends WidgetList {
  override listBuilder = WidgetTreeBuilder;
  override listSelector = TreeNodeSelector;
  override renderOnScroll = true;
  override itemIdField = "tzlid";
  override itemDisplayField = "n";
  /** The member that becomes the style class of a node's text. */
  itemIconField = "tp";
  itemChildrenField = "items";
  /** The list that holds the selection; the tree itself when nothing is selected. */
  selectionParentNode?: any;
  /** Runs after each press that a list of the tree has taken. */
  onnodemousedown?(event: any): void;
  /** Other items are selected. `parentNode` is the list that holds them, `parentNodeWas` the one before. */
  onselectionChange?(event: ObjEvent & { parentNode: any; parentNodeWas: any }): void;

  override init(props?: Props): void {
    super.init(props);
    this.selectionParentNode = this.tree = this;
  }

  override destroy(keepDom?: boolean): void {
    // The nodes that go now have nothing to tell.
    this.selectionParentNode = this;
    super.destroy(keepDom);
  }

  /** Makes the node of an item, for the tree and for every node in it. */
  override itemFunction(data: any, _index: number, list: any): any {
    const tree = list.tree ?? list;
    const { multiSelect, itemIdField, itemDisplayField, itemIconField, itemChildrenField } = list;
    return new TreeNode({
      data,
      state: NodeState.CLOSED,
      parent: list,
      tree,
      multiSelect,
      itemIdField,
      itemDisplayField,
      itemIconField,
      itemChildrenField,
      itemFunction: list.itemFunction,
      listSelector: list.listSelector,
      text: data[itemDisplayField],
      textCssClass: tree.item2textCss(data),
      items: data[itemChildrenField],
    });
  }

  item2textCss(item: any): string {
    return item[this.itemIconField];
  }

  clearTreeSelect(): void {
    (this.selectionParentNode ?? this).clearSelect();
  }

  override prechange(event: ChangeEvent): boolean | void {
    const result = super.prechange(event);
    this.onnodechange(event);
    return result;
  }

  /** The selection has changed in one of the tree's lists. */
  onnodechange(event?: ChangeEvent): void {
    if (!event) return;
    const { src: list, added, removed } = event;
    const was = this.selectionParentNode ?? this;
    if (list === was) {
      this.selectionParentNode = list.sortSelectedIndices().length ? list : this;
      this.tellSelection(was, added, removed);
    } else if (added?.length) {
      const cleared: number[] = was.sortSelectedIndices();
      if (cleared.length) was.clearSelect();
      this.selectionParentNode = list;
      this.tellSelection(was, added, cleared);
    }
  }

  private tellSelection(parentNodeWas: any, added: number[] | null, removed: number[] | null): void {
    const { selectionParentNode: parentNode } = this;
    this.raiseEvent({ name: "selectionChange", parentNode, parentNodeWas, added, removed });
  }
}
