/** Edit a value that is chosen from a list: over the page, or with radio buttons in the cell. */
import { findAncestor, mix, type Props, scriptClass } from "../../../core/classes";
import { string } from "../../../core/util/string";
import type { SelectionEvent } from "../../../ui/lists/_ListSelections";
import { MobileCheckList } from "../../../ui/lists/MobileCheckList";
import { TableLayoutList } from "../../../ui/lists/TableLayoutList";
import { css } from "../../../widgets/css";
import { _TapsClick } from "../../../widgets/mixins/_TapsClick";
import { findInList } from "../records";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl, type ControlItem, isSame } from "./_IsInputControl";
import { _IsTableLayoutListDIC } from "./_IsTableLayoutListDIC";

/** Milliseconds until the cells around may grow. */
const GROW_DELAY = 50;

/** The names of values are markup, as the cells show them. The lists encode what they show. */
const decoded = ({ v, n, eid }: ControlItem): ControlItem => ({
  v,
  eid,
  n: string.decodeHtmlString(`${n ?? ""}`).replaceAll("\u00a0", " "),
});

@scriptClass("zorvquib.android.inputControls.PullDownDIC")
export class PullDownDIC extends mix(MobileCheckList, _IsAndroidInputControl, _HasPreviewButton) {
  declare value: any;
  override multiSelect = false;
  override isElastic = true;
  /** All items. */
  _items: ControlItem[] = [];

  override init(props?: Props): void {
    super.init(props);
    this._items = this.getItems().map(decoded);
  }

  override preBuildRendering(): boolean | void {
    const { value } = this;
    const index = this._items.indexOf(this.findItem(value)!);
    // Only this list shows a value that the column's list lacks.
    this.items = index < 0 ? [{ n: this.dic.ust ?? "", v: value }, ...this._items] : this._items;
    this.singleSelect(Math.max(index, 0));
    return super.preBuildRendering();
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const [item] = this.getSelectedItems();
    if (item && this.hasRendered) this.chooseItem(item);
  }

  private findItem(value: any): ControlItem | undefined {
    return findInList(this._items, value, this.eid) as ControlItem | undefined;
  }

  override getDisplayValue(value: any = this.value): string {
    return string.toMarkup(this.findItem(value)?.n ?? this.dic.ust ?? `${value ?? ""}`);
  }

  override renderPreview(): void {
    const name = this.findItem(this.value)?.n ?? this.dic.ust;
    if (this.dicChanged && name !== undefined) this.renderPreviewButton(this.openerNode!, string.toMarkup(name));
    else super.renderPreview();
  }
}

@scriptClass("zorvquib.android.inputControls.RadioListDIC")
export class RadioListDIC extends mix(TableLayoutList, _IsAndroidInputControl, _IsTableLayoutListDIC, _TapsClick) {
  override styleCssClass = "radio";

  override init(props?: Props): void {
    super.init(props);
    this.items = this.getItems().map(decoded);
    this.itemsPerRow = Number(this.dic.ipr) || 0;
  }

  override preBuildRendering(): boolean | void {
    const result = super.preBuildRendering();
    // A column without a width of its own has room for all names.
    if (this.showByDefault && this.owner?.fitsContent?.(this.openerNode)) this.tableLayoutCssStyle = "auto";
    return result;
  }

  override afterRender(): void {
    super.afterRender();
    const resize = () => findAncestor(this.owner, "performCanGrowCanShrink")?.performCanGrowCanShrink([this.owner]);
    this.later(resize, { after: GROW_DELAY });
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    // The list itself finds the first entry with the value.
    if (this.eid) this.singleSelect(this.items.indexOf(findInList(this.items, this.value, this.eid)), true);
    return result;
  }

  override _onselectionChange(event: SelectionEvent): void {
    const [item] = this.getSelectedItems();
    if (item && this.hasRendered) this.chooseItem(item);
    super._onselectionChange(event);
  }

  protected override get fillsCell(): boolean {
    return false;
  }

  override getDisplayValue(value: any = this.value): string {
    return string.toMarkup(this.items.find(({ v }) => isSame(v, value))?.n ?? `${value ?? ""}`);
  }

  override setDirtyFlag(_node: Element | null, fallback: Element): void {
    css.addClass(this.itemsNode ?? fallback, "tx-active");
  }
}
