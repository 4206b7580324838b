/** Edit a value that is chosen from a list: over the page, or with radio buttons in the cell. */
import { findAncestor, mix, type Props, scriptClass } from "../../../core/classes";
import { string } from "../../../core/util/string";
import type { SelectionEvent } from "../../../ui/lists/_ListSelections";
import { MobileCheckList } from "../../../ui/lists/MobileCheckList";
import { TableLayoutList } from "../../../ui/lists/TableLayoutList";
import { css } from "../../../widgets/css";
import { _TapsClick } from "../../../widgets/mixins/_TapsClick";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl, type ControlItem, isSame } from "./_IsInputControl";
import { _IsTableLayoutListDIC } from "./_IsTableLayoutListDIC";

/** Milliseconds until the cells around may grow. */
const GROW_DELAY = 50;

/** The names of values are markup, as the cells show them. The lists encode what they show. */
const decoded = ({ v, n }: ControlItem): ControlItem => ({
  v,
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
    const index = this._items.findIndex(({ v }) => isSame(v, value));
    // Only this list shows a value that the column's list lacks.
    this.items = index < 0 ? [{ n: this.dic.ust ?? "", v: value }, ...this._items] : this._items;
    this.singleSelect(Math.max(index, 0));
    return super.preBuildRendering();
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const [item] = this.getSelectedItems();
    if (item && this.hasRendered) this.set("value", item.v);
  }

  private nameOf(value: any): string | undefined {
    return this._items.find(({ v }) => isSame(v, value))?.n;
  }

  override getDisplayValue(value: any = this.value): string {
    return string.toMarkup(this.nameOf(value) ?? this.dic.ust ?? `${value ?? ""}`);
  }

  override renderPreview(): void {
    const name = this.nameOf(this.value) ?? this.dic.ust;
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

  override afterRender(): void {
    super.afterRender();
    const resize = () => findAncestor(this.owner, "performCanGrowCanShrink")?.performCanGrowCanShrink([this.owner]);
    this.later(resize, { after: GROW_DELAY });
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
