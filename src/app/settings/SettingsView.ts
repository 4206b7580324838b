/** The rows of a settings page. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { _HasLingeringListSelections } from "../../ui/lists/_HasLingeringListSelections";
import type { ItemProps } from "../../ui/lists/_IsList";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import type { Touch } from "../../widgets/touch/touchRecord";
import { openEditor } from "./editors";
import { isSameValue, readTime, type SettingsItem, STYLES } from "./records";
import { confirmRenewing } from "./removing";
import type { SettingsController } from "./SettingsController";

const encode = (text: string): string => string.encodeHtmlString(text, true);
const frame = (content: string): string => `<{@tag} class="item {@cls}" idx="{@idx}">${content}</{@tag}>`;
const ROW = frame("<div><h3>{@n}</h3><h4>{@value}</h4></div>");
const MARKUP = new Map<number, string>([
  [STYLES.TEXT_AREA, frame("<div>{@n}</div>")],
  [STYLES.IMAGE, frame("<h3></h3>")],
]);
const CLASSES = new Map<number, string>([
  [STYLES.HEADER, "header"],
  [STYLES.TEXT_AREA, "textarea"],
  [STYLES.CHECK, "check"],
  ...[STYLES.TIME, STYLES.NUMBER, STYLES.TEXT, STYLES.LIST].map((style): [number, string] => [style, "drop-down"]),
]);

const writeTime = (value: unknown): string => new Date(readTime(value)).toISOString().slice(11, 19);

/** The markup below a row's title. */
function getShownValue({ style, v, pwd, showHint, items, desc: about }: SettingsItem): string {
  switch (style) {
    case STYLES.TEXT_AREA:
      return "";
    case STYLES.TIME:
      return writeTime(v);
    case STYLES.LIST:
      return encode(items?.find((choice) => isSameValue(v, choice.v))?.n ?? "");
    case STYLES.CHECK:
      return encode(about ?? "");
    case STYLES.NUMBER:
    case STYLES.TEXT:
      if (pwd) return "********";
      if (showHint && v === "") return string.toMarkup(desc(9454, "&lt;not set&gt;"));
  }
  return v ? encode(String(v)) : "";
}

@scriptClass("zorvquib.android.ui.SettingsView")
export class SettingsView extends mix(SimpleList, _HasLingeringListSelections) {
  controller!: SettingsController;
  override allowTouchBubble = false;
  override listHooks = {
    select(this: SettingsView, node: HTMLElement, item: SettingsItem): boolean {
      this.glow(node, item.style === STYLES.VIEW_BUTTON);
      return !!item.disabled;
    },
    unselect(this: SettingsView, node: HTMLElement): boolean {
      this.fade(node);
      return false;
    },
  };

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "zorvquib-AndroidSettings");
  }

  /** On a phone one list shows every page. */
  getList(_isHome: boolean): SettingsView {
    return this;
  }

  override getItemMarkup({ style }: SettingsItem): string {
    return MARKUP.get(style) ?? ROW;
  }

  override getItemProps(item: SettingsItem, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    const value = item.disabled ? "" : getShownValue(item);
    props.n = item.isMarkup ? item.nm : encode(item.nm);
    props["value"] = value;
    props.addCls(CLASSES.get(item.style));
    if (item.style === STYLES.CHECK && isSameValue(item.v, item.on)) props.addCls("on");
    if (item.disabled) props.addCls("disabled");
    if (value) props.addCls("with-desc");
    return props;
  }

  // Taps

  preselectionChange({ added }: SelectionEvent): boolean {
    const item: SettingsItem | undefined = added?.length ? this.items[indexOf(added[0]!)] : undefined;
    if (!item) return true;
    if (item.disabled || item.noclick) return false;
    return item.style !== STYLES.HEADER || this.getStep() > -1;
  }

  /** The place in the path that was tapped. */
  private getStep(): number {
    return Number(this._listTarget?.getAttribute?.("hidx") ?? -1);
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const { added } = event;
    const item: SettingsItem | undefined = added?.length ? this.items[indexOf(added[0]!)] : undefined;
    if (!item) return;
    if (item.style === STYLES.HEADER) this.controller.jumpTo(this.getStep(), true);
    else confirmRenewing(item.renews?.() ?? [], () => openEditor(this, item));
  }

  override touchSelectBegin(touch: Touch): any {
    const item: SettingsItem | undefined = this.items[this.getItemIdxTouch(touch)];
    if (!item?.fnPress) return super.touchSelectBegin(touch);
    this._heldIndex = -1;
    item.fnPress.call(this.controller, item);
    return false;
  }

  /** Gives a row its new value, and shows it. */
  change(item: SettingsItem, value: unknown): void {
    item.fn?.(value);
    const index = this.items.indexOf(item);
    if (index > -1 && this.hasRendered) this.updateItem(index);
  }
}
