/** Describes a menu entry by entry. One description serves one opening. */
import { type Props, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { emptyFn } from "../../core/root";
import { PopupConfig } from "../../widgets/popup/PopupConfig";
import { Menu } from "./Menu";

/** A text, or a text with a tooltip. */
export type Label = string | { n: string; ttp?: string } | null | undefined;

/** Returning false keeps the menus open. */
export type Choose = (this: any, entry: MenuEntry, menu: Menu) => unknown;

export interface MenuEntry {
  /** The label, a plain text; empty for a separator. */
  n: string;
  /** The tooltip, a plain text. */
  ttp: string;
  /** Style classes. They tell what kind of entry it is; one that is switched on ends in " on". */
  cls: string;
  /**
   * Runs on the entry when it is chosen. For an entry with `pop` it runs on the object whose id is `scope`, gets `ctxt`
   * and answers the description of the popup beside the entry.
   */
  fn: (this: any, ...args: any[]) => any;
  ctxt: any;
  pop?: boolean;
  scope?: string;
  /** The entry has an action; its popup opens from its arrow or when the pointer rests on it. */
  ax?: boolean;
  actionFn?: () => unknown;
  /** It can't be chosen. */
  dsbld?: boolean;
  radioValue?: any;
  getItemMarkup?: (this: Menu, entry: MenuEntry, index: number) => string;
  tstid?: string;
}

/** One of the two faces of an entry that switches something. */
type State = Pick<MenuEntry, "n" | "ttp" | "cls" | "fn" | "ctxt">;

export interface RadioElement {
  text?: string;
  value?: any;
  cls?: string;
  /** A line between two entries in place of an entry. */
  separator?: boolean;
}

const ON = " on";
const SEPARATOR = "separator";
const isSeparator = (entry: MenuEntry): boolean => entry.cls === SEPARATOR;

@scriptClass("zorvquib.ui.menus.MenuConfig")
export class MenuConfig extends PopupConfig {
  menus: MenuEntry[] = null!;
  menuCssClass = "";
  /** Whether `maxHeight` counts. Without it only the page's height limits the menu. */
  supportsScroll = false;
  /** Pixels; 0 is no limit. */
  maxHeight = 0;
  /** The menu leaves room for check marks. */
  hasToggleItem?: boolean;
  tstid?: string;

  hasMenuItems(): boolean {
    return this.menus.length > 0;
  }

  /** The entries to show. Separators stand between entries only, unless all are asked for. */
  getMenuItems(keepSeparators?: boolean): MenuEntry[] {
    const { menus } = this;
    if (keepSeparators) return [...menus];
    const shown = menus.filter((entry, index) => !isSeparator(entry) || (index > 0 && !isSeparator(menus[index - 1]!)));
    if (shown.length && isSeparator(shown.at(-1)!)) shown.pop();
    return shown;
  }

  getMenuItem(cssClass: string): MenuEntry | undefined {
    return this.menus.find(({ cls }) => cls === cssClass);
  }

  /** Takes over the entries of another description. */
  absorbMenuItems(other: MenuConfig): void {
    this.menus.push(...other.menus);
    if (other.hasToggleItem) this.hasToggleItem = true;
  }

  /** Appends an entry, or inserts it before the index; a negative one counts from the end. */
  addMenuItem(label: Label, cssClass?: string, fn?: MenuEntry["fn"], ctxt?: any, index?: number | null): MenuEntry {
    const { n, ttp } = typeof label === "object" && label ? label : { n: label };
    const entry: MenuEntry = { n: n ?? "", ttp: ttp ?? "", cls: cssClass ?? "", fn: fn ?? emptyFn, ctxt };
    const at = index === null ? 0 : index;
    if (typeof at === "number" && at < this.menus.length) this.menus.splice(at, 0, entry);
    else this.menus.push(entry);
    return entry;
  }

  /** An entry with markup of its own. */
  addCustomMenuItem(
    label: Label,
    cssClass: string | undefined,
    fn: Choose,
    getItemMarkup: MenuEntry["getItemMarkup"],
    ctxt?: any,
  ): MenuEntry {
    return Object.assign(this.addMenuItem(label, cssClass, fn, ctxt), { getItemMarkup });
  }

  addDisabledMenuItem(label: Label, cssClass?: string): void {
    this.addNonInteractiveMenuItem(label, cssClass, true);
  }

  addNonInteractiveMenuItem(label: Label, cssClass?: string, isDisabled?: boolean): void {
    const classes = ["non-int", cssClass, isDisabled && "disabled"].filter(Boolean).join(" ");
    this.addMenuItem(label, classes, emptyFn).dsbld = true;
  }

  addSeparator(): void {
    this.addMenuItem("", SEPARATOR, () => false);
  }

  /** An entry that opens what the function describes, beside itself. */
  addPopupMenuItem(
    label: Label,
    scope: string | undefined,
    fn: MenuEntry["fn"],
    cssClass?: string,
    ctxt?: any,
    index?: number | null,
  ): MenuEntry {
    const cls = `pop ${cssClass ? ` ${cssClass}` : ""}`;
    return Object.assign(this.addMenuItem(label, cls, fn, ctxt, index), { pop: true, scope });
  }

  /** A popup entry that also does something itself. */
  addActionPopupMenuItem(
    label: Label,
    scope: string | undefined,
    actionFn: () => unknown,
    fn: MenuEntry["fn"],
    cssClass?: string,
    ctxt?: any,
    index?: number | null,
  ): void {
    const entry = this.addPopupMenuItem(label, scope, fn, `${cssClass ?? ""} ax`, ctxt, index);
    Object.assign(entry, { actionFn, ax: true });
  }

  addSubMenuItem(label: Label, cssClass: string | undefined, scope: string, fn: MenuEntry["fn"], ctxt?: any): void {
    this.addPopupMenuItem(label, scope, fn, cssClass, ctxt);
  }

  addEditorMenuItem(label: Label, scope: string, fn: MenuEntry["fn"], ctxt?: any, index?: number | null): void {
    this.addPopupMenuItem(label, scope, fn, "", ctxt, index);
  }

  /** The two faces of an entry that switches something, the one to show first. */
  getToggleItemStates(
    label: string | { on?: string; off?: string; ttpOn?: string; ttpOff?: string },
    cssClass: string | undefined,
    offFn: Choose,
    onFn: Choose,
    isOn?: unknown,
    ctxt?: any,
  ): [shown: State, other: State] {
    const texts = typeof label === "object" && label ? label : { on: label, off: label };
    const cls = cssClass ?? "";
    const on = { n: texts.on ?? "", ttp: texts.ttpOn ?? "", cls: cls + ON, fn: onFn, ctxt };
    const off = { n: texts.off ?? "", ttp: texts.ttpOff ?? "", cls, fn: offFn, ctxt };
    return isOn ? [on, off] : [off, on];
  }

  /** An entry that switches something. Each function runs when the entry is chosen in the state of its name. */
  addToggleMenuItem(
    label: Parameters<MenuConfig["getToggleItemStates"]>[0],
    cssClass: string | undefined,
    offFn: Choose,
    onFn: Choose,
    scope: string,
    isOn?: unknown,
    ctxt?: any,
  ): MenuEntry {
    this.hasToggleItem = true;
    return this.addDualStateItem(scope, ...this.getToggleItemStates(label, cssClass, offFn, onFn, isOn, ctxt));
  }

  addDualStateItem(scope: string, shown: State, other: State): MenuEntry {
    const { n, ttp, cls, ctxt } = shown;
    return this.addMenuItem({ n, ttp }, cls, this.getDualStateHandler(scope, shown, other), ctxt);
  }

  /** Runs the function of the state that the entry shows, then shows the other state. */
  getDualStateHandler(scope: string, first: State, second: State): Choose {
    return (entry, menu) => {
      const [shown, { n, ttp, cls }] = entry.cls === first.cls ? [first, second] : [second, first];
      shown.fn.call(all[scope], entry, menu);
      Object.assign(entry, { n, ttp, cls });
    };
  }

  /** Entries of which one is on. The change function gets the new value and the old one, and may refuse by false. */
  addRadioMenuGroup(
    value: any,
    onchange: (this: any, value: any, valueWas: any, element: any) => unknown,
    elements: readonly RadioElement[],
    cssClass?: string,
    ctxt?: any,
    isPlain?: boolean,
    getMarkupFn?: (element: any, position: number) => MenuEntry["getItemMarkup"],
  ): void {
    this.hasToggleItem = true;
    let current = value;
    const group: MenuEntry[] = [];
    elements.forEach((element, position) => {
      if (element.separator) {
        this.addSeparator();
        return;
      }
      const isOn = element.value === current;
      const cls = `${cssClass ?? ""} ${element.cls ?? ""}${isPlain ? "" : " radio"}${isOn ? ON : ""}`;
      const choose = () => {
        if (onchange.call(ctxt, element.value, current, element) === false) return false;
        current = element.value;
        for (const entry of group) {
          const off = entry.cls.endsWith(ON) ? entry.cls.slice(0, -ON.length) : entry.cls;
          entry.cls = entry.radioValue === current ? off + ON : off;
        }
        return true;
      };
      const entry = this.addMenuItem(element.text, cls, choose, ctxt);
      entry.radioValue = element.value;
      if (getMarkupFn) entry.getItemMarkup = getMarkupFn(element, position);
      group.push(entry);
    });
  }

  override clear(): void {
    super.clear();
    this.menus = [];
  }

  /** Makes the menu, which ends together with this description when it closes. */
  newInstance(props: Props = {}): Menu {
    props.popupConfig = this;
    return new Menu(props);
  }
}
