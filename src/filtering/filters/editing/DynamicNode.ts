/** A condition without content, which a selector fills while the document is used. It goes by its name. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import { _HasEditableText } from "../../../ui/inputs/_HasEditableText";
import type { DomEvent, MarkupMethods } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import { _TapsClick } from "../../../widgets/mixins/_TapsClick";
import { namedSlots } from "../../../widgets/namedSlots";
import { slot } from "../../../widgets/slot";
import { Widget } from "../../../widgets/Widget";
import { _IsExprNode, connectorMarkup, deleteMarkup, linkMarkup, nodeMarkupMethods } from "../_IsExprNode";
import type { ExprNode } from "../ExprNode";
import { _IsRelationTreeNode, relationMarkupMethods } from "./_IsRelationTreeNode";
import { nameFactory } from "./nameFactory";

/** Milliseconds for which a node shows that it has the name that another one should get. */
const GLOW = 1000;

/**
 * The rename link comes in through `endMarkup` and has no `data-slot`, so `markupSlots` finds it
 * by its class.
 */
const MARKUP =
  `<div id="{@id}" class="zorvquib-dynamic {@cssClass}" style="{@cssText}" zorvAttach:mousedown>` +
  `${connectorMarkup("dynamic")}` +
  `<div data-slot="contentsNode" class="zorvquib-dynamicNode" title="{@en@hint}" zorvAttach:click,keydown>` +
  `<span data-slot="textNode" class="zorvquib-dynamic-text"></span>{@endMarkup}</div></div>`;

/**
 * The name lives in `data.ph.n`, `text` shows it, and `nameFactory` maps it to this node.
 * Creating, renaming and deleting a node have to keep the three in step.
 */
@scriptClass("zorvquib.fe.DynamicNode")
export class DynamicNode extends mix(Widget, _TapsClick, _IsExprNode, _IsRelationTreeNode, _HasEditableText) {
  /**
   * `declare` gives just the type. A real field could reset the value that was set while the base
   * class was constructed.
   */
  declare data: ExprNode;
  override text = "";
  glow = false;
  override _negatesInLine = true;
  override editableSlot = "textNode";
  override editButtonSlot = "renameNode";
  /** The link does it, by finger and key too. */
  override editOnClick = false;
  avatarCssCls = "zorvquib-FE zorvquib-dynamicNode";
  textNode?: HTMLElement;
  renameNode?: HTMLElement;
  /** A key has gone down in the text. The one that began the edit comes up in it too. */
  _hasTyped = false;

  override markupString = MARKUP;
  override markupSlots = {
    ...namedSlots(MARKUP),
    renameNode: slot(".zorvquib-rename-text"),
  };
  override markupMethods: MarkupMethods = {
    ...nodeMarkupMethods,
    ...relationMarkupMethods,
    onisEditingChange(this: DynamicNode) {
      css.toggleClass(this.domNode!, "renaming", this.isEditing);
    },
    onglowChange(this: DynamicNode) {
      css.toggleClass(this.contentsNode!, "glow", this.glow);
    },
  };

  override init(props: Props = {}): void {
    // A missing `ph` is created on the caller's record itself, so that a generated name is kept
    // with the filter. A name that is there already is registered for this node instead.
    const ph = props.data && (props.data.ph ??= {});
    if (ph?.n) nameFactory.setName(ph.n, this);
    else if (ph) ph.n = nameFactory.getNewName(this, `${desc(12033, "Dynamic Condition")} `);
    super.init({ ...props, text: ph?.n ?? "" });
  }

  _set_data(_name: string, data: ExprNode): boolean {
    // The same object counts as no change, even if its content differs; the text is then not
    // refreshed.
    if (data === this.data) return false;
    this.data = data;
    this.set("text", data.ph?.n ?? "");
    return true;
  }

  get hint(): string {
    return desc(13229, "Add this condition to the target list of a selector.");
  }

  get endMarkup(): string {
    return deleteMarkup() + linkMarkup("zorvquib-rename-text", desc(1388, "Rename")) + this.createSetHtml;
  }

  /**
   * The rename link is dealt with right here. Without a part, the tree's `prenodeclick` ignores
   * the click, so no editor opens.
   */
  override partAt(target: Element): string | undefined {
    if (!target.closest(".zorvquib-rename-text")) return super.partAt(target);
    this.set("isEditing", true);
    return undefined;
  }

  isEmpty(): boolean {
    return !this.data?.ph?.n;
  }

  /**
   * Frees the name for other conditions. The record must still have its `ph` at this point.
   */
  override del(): void {
    super.del();
    nameFactory.removeName(this.data.ph!.n!);
  }

  override onTextEditBegin(): void {
    this._hasTyped = false;
  }

  /** No key reaches the tree. */
  override _onkeydown(event: DomEvent): boolean | void {
    // Read before the base method runs, which may begin the edit. The key that begins it thus
    // counts as not typed, and `_onkeyup` holds back its release.
    this._hasTyped = this.isEditing;
    super._onkeydown(event);
    event.cancel();
  }

  override _onkeyup(event: DomEvent): boolean | void {
    if (this._hasTyped) super._onkeyup(event);
    event.cancel();
  }

  /**
   * Renaming "A" to a free "B" updates the registry and the record. If "B" is taken, the record
   * keeps "A", the text goes back to "A", the node that has "B" glows, and editing starts again.
   * Blank text just brings "A" back.
   */
  override onTextEditComplete(): void {
    const { ph } = this.data;
    const was = ph!.n!;
    const name = this.text.trim();
    // The node's own name is in the registry too, so it is compared first; otherwise an unchanged
    // name would count as taken.
    if (name && name !== was && !nameFactory.isNameExist(name)) {
      nameFactory.changeName(was, name, this);
      ph!.n = name;
    }
    // What follows begins with the name that the condition has.
    this.set("text", ph!.n);
    // After a successful rename both are equal, so what follows runs just for a name that is
    // taken.
    if (!name || name === ph!.n) return;
    (nameFactory.names[name] as DynamicNode).set("glow", true);
    this.set("isEditing", true);
  }

  /**
   * Times the end of the glow, while `onglowChange` in the markup methods paints it.
   */
  _onglowChange(): void {
    if (!this.glow) return;
    const end = () => {
      // The field is assigned directly, without `set`, so the class is removed by hand. The timer
      // outlives the DOM nodes, hence the check for `contentsNode`.
      this.glow = false;
      if (this.contentsNode) css.removeClass(this.contentsNode, "glow");
    };
    this.later(end, { after: GLOW, name: "glow", survivesUnrender: true });
  }

  override isSelectableArea(target: Element): boolean {
    return !!this.contentsNode?.contains(target);
  }

  getAvatarNode(): HTMLElement {
    return this.contentsNode!.cloneNode(true) as HTMLElement;
  }
}
