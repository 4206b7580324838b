/** A relationship set in an editor: its attributes, and below them the tree with its condition. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import { ET } from "../../../core/locale/exprCodes";
import { string } from "../../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../../widgets/_HasMarkup";
import { Container } from "../../../widgets/Container";
import { css } from "../../../widgets/css";
import { _HasPopup } from "../../../widgets/mixins/_HasPopup";
import { _TapsClick } from "../../../widgets/mixins/_TapsClick";
import { namedSlots } from "../../../widgets/namedSlots";
import { _IsExprNode, connectorMarkup, deleteMarkup, linkMarkup, nodeMarkupMethods } from "../_IsExprNode";
import type { ExprNode } from "../ExprNode";
import type { NewNode } from "../FilterExpr";
import { unitName, whereWord } from "../FilterUtils";
import { _IsRelationTreeNode } from "./_IsRelationTreeNode";

/**
 * Clicks and keys are heard on the line with the attributes, not on the items below it, which
 * belong to the inner tree. The mousedown listener covers both, so `_onmousedown` has to tell them
 * apart.
 */
const MARKUP =
  `<div id="{@id}" class="zorvquib-relation zorvquib-RelationNode {@cssClass}" style="{@cssText}" zorvAttach:mousedown>` +
  `${connectorMarkup("relation")}<div data-slot="contentsNode" class="zorvquib-relation-body">` +
  `<div class="zorvquib-relation-line" zorvAttach:click,keydown><span>{@en@setWord}</span>` +
  `<span data-slot="attributesNode" class="zorvquib-relation-attrs" role="button" tabindex="0"></span>` +
  `<span>{@en@where}</span>{@endMarkup}</div>` +
  `<div data-slot="containerNode" class="zorvquib-relation-items"></div></div></div>`;

/**
 * The attributes are painted by the node itself, while the condition is left to `childTree`, a
 * whole tree of its own. Whatever changes `data` has to give that tree its items anew, as
 * `_set_data` does.
 */
@scriptClass("zorvquib.fe.RelationNode")
export class RelationNode extends mix(Container, _TapsClick, _IsExprNode, _IsRelationTreeNode, _HasPopup) {
  declare data: ExprNode;
  override noRelationOperator = true;
  /** Shows the condition. */
  childTree?: any;
  attributesNode?: HTMLElement;

  override markupString = MARKUP;
  override markupSlots = namedSlots(MARKUP);
  override markupMethods: MarkupMethods = {
    ...nodeMarkupMethods,
    ondataChange(this: RelationNode) {
      this.paintConnector();
      css.toggleClass(this.domNode!, "metric", this.isMetricSet);
      // `dmy` may be missing, which leaves the attributes blank.
      const names = (this.data.dmy?.uts ?? []).map(unitName);
      this.attributesNode!.innerHTML = string.toMarkup(names.join(", "));
    },
  };

  /**
   * The base method goes first, since the inner tree is built from the `data` and `tree` it
   * applies. The tree is made once; later data just replaces its items.
   */
  override init(props?: Props): void {
    super.init(props);
    this.childTree = this.tree.newInnerTree(this.innerNodes(), this.tree);
    this.addChildren([this.childTree]);
  }

  _set_data(_name: string, data: ExprNode): boolean {
    if (data === this.data) return false;
    this.data = data;
    this.childTree.set("items", this.innerNodes());
    return true;
  }

  /** The condition is the set itself. */
  get isMetricSet(): boolean {
    // The outer tree also uses this class for a condition on a metric that carries a set in its
    // own record, so the record's type tells the two apart.
    return this.data.et !== ET.RLS;
  }

  get setWord(): string {
    return desc(2790, "Set of").replaceAll("##", "").trim();
  }

  get where(): string {
    return whereWord();
  }

  get endMarkup(): string {
    return linkMarkup("zorvquib-convert-text", "Convert to Condition") + deleteMarkup();
  }

  override getPrefixAndOrToolsMarkup(): string {
    // Cuts off the link for making a set, since a set can't go into another. This relies on the
    // inherited markup beginning with exactly `createSetHtml`; with another order, the cut would
    // go through other markup.
    return super.getPrefixAndOrToolsMarkup().slice(this.createSetHtml.length);
  }

  override partAt(target: Element): string | undefined {
    // Clicking the attributes of a set reports the same part as the link that makes one, so one
    // editor serves both and changes the set in place.
    if (this.attributesNode!.contains(target)) return "createSet";
    if (!target.closest(".zorvquib-convert-text")) return super.partAt(target);
    // The list around the set puts the condition in its place. This node is gone from that list
    // afterwards, so no part is reported.
    this.parent.removeSet(this);
    return undefined;
  }

  /**
   * The outer tree calls this when the set is selected, except for a metric set, which holds a
   * single condition.
   */
  newCondition(content?: ExprNode): NewNode {
    return this.childTree.newCondition(content);
  }

  override isSelectableArea(target: Element): boolean {
    return !!this.contentsNode?.contains(target);
  }

  _onmousedown(event: DomEvent): void {
    // A press on the set's own line drops the selection inside it. One among the items is left to
    // the inner tree.
    if (!this.containerNode!.contains(event.getTarget())) this.childTree.clearTreeSelect();
  }

  _onselectedChange(): void {
    // Keeps a node in here from staying selected once the set is not.
    if (!this.selected) this.childTree.clearTreeSelect();
  }

  getAvatarNode(): HTMLElement {
    const avatar = this.contentsNode!.cloneNode(true) as HTMLElement;
    // The copy is taken out of the layout that gave the original its width, so the width is fixed
    // in pixels.
    avatar.style.width = `${this.contentsNode!.offsetWidth}px`;
    return avatar;
  }

  get avatarCssCls(): string {
    return "zorvquib-FE zorvquib-relationNode";
  }

  private innerNodes(): ExprNode[] {
    // A metric set shows its own record as the one item, and `modifyConditionNode` of the inner
    // tree relies on its being the same object. That tree has no class for sets, or the record
    // would open another set within itself without end. For other sets, a missing `nds` is created
    // on the record, not as a loose array.
    return this.isMetricSet ? [this.data] : (this.data.nds ??= []);
  }
}
