/** A node of a tree: a text, and below it the list of its child nodes, which opens and closes. */

import { scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { BLANK } from "../../widgets/Image";
import { slot } from "../../widgets/slot";
import type { ChangeEvent } from "./_ListBase2Selections";
import { ListBase2 } from "./ListBase2";
import { TreeNodeSelector } from "./TreeNodeSelector";
import { WidgetList } from "./WidgetList";

export const NodeState = { CLOSED: 0, OPENED: 1, LEAF: 2 } as const;
const STATE_CLASSES = ["closed", "opened", "leaf"];

@scriptClass("zorvquib.TreeNode")
export class TreeNode extends WidgetList {
  /** One of `NodeState`. A leaf doesn't open. */
  state: number = NodeState.CLOSED;
  /** The item that the node shows. */
  data?: any;
  text = "";
  textCssClass = "";
  /** Whether the node is selected in the list that holds it. */
  selected = false;
  stateNode?: HTMLElement;
  textNode?: HTMLElement;
  /** All children are rendered together with the node. */
  override renderOnScroll = false;
  override listSelector = TreeNodeSelector;
  /** They are narrower than the node, by their indent. */
  override containerResizable = false;

  override markupString =
    `<li id="{@id}" class="zorvquib-TreeNode {@cssClass}" style="{@cssText}" zorvAttach:mousedown,mouseover>` +
    `<div class="zorvquib-TreeNode-div"><img class="zorvquib-TreeNode-state" src="${BLANK}" alt="">` +
    `<span class="zorvquib-TreeNode-text {@textCssClass}"></span></div>` +
    `<ul class="zorvquib-TreeNode-itemsContainer"></ul></li>`;
  override markupSlots = {
    stateNode: slot(0, 0),
    textNode: slot(0, -1),
    itemsContainerNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    ontextChange(this: TreeNode) {
      this.textNode!.innerHTML = string.toMarkup(this.text);
    },
    onstateChange(this: TreeNode) {
      this.stateNode!.className = `zorvquib-TreeNode-state ${STATE_CLASSES[this.state] ?? STATE_CLASSES[0]}`;
      this.itemsContainerNode!.style.display = this.state === NodeState.OPENED ? "block" : "none";
    },
    onselectedChange(this: TreeNode) {
      css.toggleClass(this.domNode!.firstElementChild, "selected", this.selected);
    },
    ondropCuePosChange: ListBase2.prototype.markupMethods.ondropCuePosChange!,
  };

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    // The tree must not go on with a selection in a node that is gone.
    if (this.tree?.selectionParentNode === this) this.clearSelect();
    super.destroy(keepDom);
  }

  /** Selects, and opens or closes the node when its state image is pressed. */
  override premousedown(event: DomEvent): boolean | void {
    super.premousedown(event);
    if (event.getTarget() === this.stateNode) this.expand(this.state !== NodeState.OPENED);
  }

  /** Opens or closes the node, unless it is a leaf. */
  expand(isOpen: boolean): void {
    if (this.state !== NodeState.LEAF) this.set("state", isOpen ? NodeState.OPENED : NodeState.CLOSED);
  }

  /** The nodes around are not clicked. */
  preclick(event: DomEvent): boolean | void {
    event.cancel();
  }

  override prechange(event: ChangeEvent): boolean | void {
    const result = super.prechange(event);
    if (result !== false) this.tree?.onnodechange?.(event);
    return result;
  }
}
