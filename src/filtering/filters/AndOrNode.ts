/** A group in the tree of a filter: conditions and groups joined by "and" or "or". Its list of items is the record's own. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { ET, FN } from "../../core/locale/exprCodes";
import type { ItemsEvent } from "../../ui/mapped/ListSelector";
import { TreeNode } from "../../ui/mapped/TreeNode";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _HasOwnAvatar } from "../../widgets/dnd/_HasOwnAvatar";
import type { DragContext } from "../../widgets/dnd/dnd";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { namedSlots } from "../../widgets/namedSlots";
import { slot } from "../../widgets/slot";
import { _IsExprNode, connectorMarkup, nodeMarkupMethods, placeNodes, settleFirst } from "./_IsExprNode";
import { type ExprNode, isGroup, takeOver } from "./ExprNode";
import { dragDataOfNodes, dropNodes, endNodeDrag } from "./nodeDrags";

const ascending = (indices: readonly number[]): number[] => [...indices].sort((a, b) => a - b);

const MARKUP =
  `<div id="{@id}" class="zorvquib-andor zorvquib-AndOrNode {@cssClass}" style="{@cssText}" zorvAttach:mousedown>` +
  `${connectorMarkup("andor")}<div class="zorvquib-andor-top"></div>` +
  `<div data-slot="contentsNode" class="zorvquib-andor-contents">` +
  `<div data-slot="itemsContainerNode" class="zorvquib-andor-items"></div>` +
  `<div data-slot="dropCueNode" class="zorvquib-ListBase2-dropCue"><div class="zorvquib-ListBase2-dropCue-inner"></div></div>` +
  `</div><div class="zorvquib-andor-bottom"></div></div>`;

@scriptClass("zorvquib.AndOrNode")
export class AndOrNode extends mix(TreeNode, _TapsClick, _IsExprNode, _HasOwnAvatar) {
  declare data: ExprNode;
  override multiSelect = true;
  override itemIdField = undefined!;
  /** The number of children. */
  itemCnt = 0;
  /** During a move the group may be empty for a moment. */
  suppressConsolidation = false;

  override markupString = MARKUP;
  override markupSlots: any = {
    ...namedSlots(MARKUP),
    scrollboxNode: slot(".zorvquib-andor-contents"),
  };
  override markupMethods: MarkupMethods = {
    ...nodeMarkupMethods,
    onitemCntChange(this: AndOrNode) {
      css.toggleClass(this.contentsNode!, "multi", this.itemCnt > 2);
    },
    ondropCuePosChange: TreeNode.prototype.markupMethods.ondropCuePosChange!,
  };

  override init(props: Props = {}): void {
    const { data } = props;
    if (data) data.nds ??= [];
    super.init({ ...props, items: data?.nds });
  }

  _set_data(_name: string, data: ExprNode): boolean {
    if (data === this.data) return false;
    this.data = data;
    data.nds ??= [];
    this.set("items", data.nds);
    return true;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.set("itemCnt", this.items!.length);
    return result;
  }

  override preadd(event: ItemsEvent): void {
    super.preadd(event);
    this.followItems();
  }

  override preremove(event: ItemsEvent): void {
    super.preremove(event);
    this.followItems();
  }

  followItems(): void {
    this.set("itemCnt", this.items!.length);
    placeNodes(this);
  }

  /** Also ends the group when fewer than two nodes are left, unless `suppress` is set. */
  override remove(what: any, suppress = false): number {
    const first: ExprNode | undefined = this.items![0];
    const index = super.remove(what);
    if (index >= 0 && !suppress && !this.suppressConsolidation) {
      settleFirst(this, first);
      this.consolidate();
    }
    return index;
  }

  override move(what: any, target?: number | null): boolean {
    const first: ExprNode | undefined = this.items![0];
    this.suppressConsolidation = true;
    try {
      return super.move(what, target);
    } finally {
      this.suppressConsolidation = false;
      settleFirst(this, first);
    }
  }

  /** A group with one node left gives way to it, and an empty one goes. */
  consolidate(): void {
    const { parent, data } = this;
    const at: number = parent?.remove ? parent.itemIndex(data) : -1;
    if (at < 0 || this.items!.length > 1) return;
    if (!this.items!.length) {
      parent.remove(at);
      return;
    }
    const left = takeOver(data);
    this.remove(0, true);
    parent.remove(at, true);
    parent.add([left], at);
    parent.consolidate?.();
  }

  /** Makes a group of the children at the indices, by default of the selected ones. */
  indent(indices: readonly number[] = this.sortSelectedIndices(), { fn = this.data.fn } = {}): void {
    const sorted = ascending(indices);
    if (!sorted.length) return;
    const nds: ExprNode[] = sorted.map((index) => this.items![index]);
    const group: ExprNode = { et: ET.ANDOR, fn, nds };
    const [first, second] = nds as [ExprNode, ExprNode?];
    if (nds.length === 2 && first.not) {
      if (second!.not) {
        // "Not a and not b" is "not (a or b)".
        delete first.not;
        delete second!.not;
        group.not = true;
        group.fn = fn === FN.AND ? FN.OR : FN.AND;
      } else nds.reverse();
    }
    this.remove(sorted, true);
    this.add([group], sorted[0]);
    this.consolidate();
  }

  /** Moves the children at the indices to the group around this one. */
  outdent(indices: readonly number[]): void {
    const { parent, data } = this;
    const at = this.childIndex();
    const sorted = ascending(indices);
    if (at < 0 || !sorted.length || !isGroup(parent.data)) return;
    const moved: ExprNode[] = sorted.map((index) => this.items![index]);
    this.remove(sorted, true);
    if (data.not) moved[0]!.not = true;
    // They have taken the negation along.
    if (this.items!.length < 2) delete data.not;
    parent.add(moved, at);
    this.consolidate();
  }

  /** Joins a child to the one before it in another way. In a larger group the two become a group of their own. */
  edit(child: any, connector: number, isNegated?: boolean | null): void {
    child.data ??= {};
    child.data.not = !!isNegated;
    const index: number = child.childIndex();
    if (connector === this.data.fn) child.repaint();
    else if (this.items!.length <= 2) {
      this.data.fn = connector;
      for (const node of this.madeWidgets()) node.repaint();
    } else if (index > 0) this.indent([index - 1, index], { fn: connector });
    else child.repaint();
  }

  /** A press beside the children selects nothing. */
  override isSelectableArea(): boolean {
    return false;
  }

  override getDragData(ctxt: DragContext): any {
    return dragDataOfNodes(super.getDragData(ctxt));
  }

  override isDragValid(ctxt: DragContext): boolean {
    return !!ctxt.src.data;
  }

  override ondrop(ctxt: DragContext): void {
    dropNodes(this, ctxt);
  }

  override ondragend(ctxt: DragContext): void {
    endNodeDrag(this, ctxt);
  }

  /** A picture of the dragged node. */
  override createAvatar(dragged: Element): HTMLElement | null {
    const index = this.listMapper!.findIndex(this, this.itemsContainerNode!, dragged);
    const node = this.ctxtBuilder!.itemWidgets![index];
    if (!node?.contentsNode) return null;
    const avatar = document.createElement("div");
    avatar.className = node.avatarCssCls ?? "zorvquib-FE zorvquib-ConditionNode";
    avatar.style.zIndex = "20";
    let picture: HTMLElement | undefined = node.getAvatarNode?.();
    if (!picture) {
      picture = node.contentsNode.cloneNode(true) as HTMLElement;
      picture.style.boxSizing = "border-box";
      picture.style.width = `${node.contentsNode.offsetWidth}px`;
    }
    avatar.append(picture);
    return avatar;
  }
}
