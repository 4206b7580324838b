import { mix, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { elementHelper } from "../../models/elementIds";
import type { ItemProps } from "../../ui/lists/_IsList";
import { WebCheckList } from "../../ui/lists/WebCheckList";
import type { ElementItem, ObjectItem } from "../filters/ExprNode";
import { _IsWalkList } from "./_IsWalkList";
import { placeholder, type Row } from "./placeholders";
import { quietly, replaceItem, scrollToChoice, walkOf } from "./walkLists";

/** How many elements are offered; the others are reached by browsing. */
const BLOCK = 30;

/** The first elements of the condition's attribute, and those that it names. */
@scriptClass("zorvquib.rw.ElementList")
export class ElementList extends mix(WebCheckList, _IsWalkList) {
  override itemIdField = "v";
  override selectionPolicy: string | null = "toggle";
  /** The attribute on show. */
  lastAttrId?: string;

  /** The column scrolls. */
  override setupScrollNodes(): void {}

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.title ||= item.n;
    return props;
  }

  update(): void {
    const walk = walkOf(this);
    const { a: attribute, es } = walk.model;
    if (!attribute || attribute.ilk) return;
    if (attribute.did === this.lastAttrId) {
      this.show();
      return;
    }
    this.lastAttrId = attribute.did;
    this.show([...(es ?? []), placeholder("idWait")]);
    const isLate = () => this.destroyed || this.lastAttrId !== attribute.did;
    const callbacks = {
      success: (answer: { es?: ElementItem[] }) => {
        if (!isLate()) this.showFetched(answer.es ?? []);
      },
      failure: () => {
        if (!isLate()) replaceItem(this, placeholder("idWait"), [placeholder("idErr")]);
      },
    };
    if (walk.getElements) walk.getElements(attribute, callbacks);
    else elementHelper.browseElements(callbacks, this.newTask(attribute), null, this);
  }

  /** Shows other items, when some are given, with the condition's elements selected. */
  show(items?: Row[]): void {
    const chosen = new Set(walkOf(this).model.es?.map(({ v }) => v));
    quietly(this, () => {
      if (items) this.set("items", items);
      this.select(this.items.flatMap(({ v }, index) => (chosen.has(v) ? index : [])));
    });
    if (items) scrollToChoice(this);
  }

  /** The condition gets exactly these elements. */
  take(elements: readonly ElementItem[]): void {
    const listed = new Set(this.items.map(({ v }) => v));
    const others = elements.filter(({ v }) => !listed.has(v));
    this.show([...others, ...this.items]);
    const { model } = walkOf(this);
    model.edit("es", { removed: model.es, added: elements, itemIdField: "v" });
  }

  private newTask(attribute: ObjectItem): Record<string, unknown> {
    const task = {
      taskId: "browseElements",
      styleName: "QuibAttributeStyle",
      blockBegin: 1,
      blockCount: page.zorvApp.elementsBlockCount ?? BLOCK,
    };
    walkOf(this).updateBrowseElementsParams(task, attribute);
    return task;
  }

  /** Elements of the condition that are not among the first ones stand above them. */
  private showFetched(fetched: readonly ElementItem[]): void {
    const elements = fetched.filter(({ v }) => !elementHelper.isNullElem(v));
    const ids = new Set(elements.map(({ v }) => v));
    const others = (walkOf(this).model.es ?? []).filter(({ v }) => !ids.has(v));
    this.show([...others, ...elements]);
  }
}
