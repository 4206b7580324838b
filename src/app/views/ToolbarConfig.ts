/** What the toolbar lists show. */
export interface ToolbarItem {
  /** The icon's style class. */
  cls: string;
  n: string;
  /** Menu options: what the controller is told. */
  grp?: number;
  act?: number;
  /** The button that opens the menu. */
  isMenu?: boolean;
}

const MENU_ITEM = 1;
const BUTTON = 2;
const MOST_BUTTONS = 5;

/** In which a controller collects its buttons and menu entries: an entry has the same place in each of the lists. */
export class ToolbarConfig {
  types: number[] = [];
  groups: string[] = [];
  labels: string[] = [];
  actions: string[] = [];
  checked: string[] = [];
  icons: number[] = [];
  btnCount = 0;
  mnuCount = 0;
  /** The places in the toolbar. With room for fewer buttons than the least there are none. */
  maxBtnCount = MOST_BUTTONS;
  minBtnCount = 1;

  clear(): void {
    Object.assign(this, new ToolbarConfig());
  }

  size(): number {
    return this.types.length;
  }

  addMenuItem(group: number | string, label: string, action: number | string, checked?: unknown, icon?: number): void {
    this.mnuCount++;
    this.add(MENU_ITEM, group, label, action, checked, icon);
  }

  addToolbarBtn(
    group: number | string,
    label: string,
    action: number | string,
    checked?: unknown,
    icon?: number,
  ): void {
    this.btnCount++;
    this.add(BUTTON, group, label, action, checked, icon);
  }

  /** How many buttons the toolbar shows beside the one for the menu. */
  getBtnCount(min: number, max: number): number {
    const wanted = this.btnCount + (this.mnuCount ? 1 : 0);
    const places = Math.min(wanted, max);
    if (places < min) return 0;
    const needsMenu = this.mnuCount > 0 || wanted > places;
    return places === max && needsMenu ? places - 1 : places;
  }

  /** Takes out the first buttons. */
  takeButtons(count: number): ToolbarItem[] {
    const taken: ToolbarItem[] = [];
    for (let index = 0; index < this.size() && taken.length < count; ) {
      if (this.types[index] !== BUTTON) index++;
      else {
        taken.push(this.itemAt(index));
        const { types, groups, labels, actions, checked, icons } = this;
        for (const list of [types, groups, labels, actions, checked, icons]) list.splice(index, 1);
      }
    }
    return taken;
  }

  getItems(): ToolbarItem[] {
    return this.types.map((_, index) => this.itemAt(index));
  }

  private add(
    type: number,
    group: number | string,
    label: string,
    action: number | string,
    checked: unknown,
    icon = -1,
  ): void {
    this.types.push(type);
    this.groups.push(`${group}`);
    this.labels.push(`${label}`);
    this.actions.push(`${action}`);
    this.checked.push(`${!!checked}`);
    this.icons.push(icon);
  }

  private itemAt(index: number): ToolbarItem {
    const { icons, groups, actions, labels } = this;
    return {
      cls: `ic${icons[index]}`,
      grp: Number.parseInt(groups[index]!, 10),
      act: Number.parseInt(actions[index]!, 10),
      n: labels[index]!,
    };
  }
}
