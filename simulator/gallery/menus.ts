/** Menus with all that they hold, and strips of tabs. */
import { type Section, zorvquib } from "./section";

const { ui } = zorvquib;
const { _HasMenuPopup, MenuConfig, EditorConfig, PopupConfig } = ui.menus;
/**
 * A button that can open menus; made once and used as the class of each sample that `opener`
 * builds.
 */
const Host = zorvquib.DynamicClassFactory.newComponent(zorvquib.Button, [_HasMenuPopup]);

/** Shows on the button what was chosen. */
const opener = (describe: (button: any, tell: (text: string) => () => void) => object) => ({
  scriptClass: Host,
  text: "Open",
  cssClass: "zorvquib-WebButton",
  // Builds the configuration anew at each click, so a menu shows the state of that moment, such as
  // the current totals and sorting.
  onclick(this: any) {
    // `tell` does not write at once: it returns a function that does, which fits where a menu
    // entry wants its callback.
    const config = describe(this, (text) => () => this.set("text", text));
    // The host is added here, for all menus alike, so the functions that describe them need not
    // care about it. The element is read at the click, when the button is on the page.
    Object.assign(config, { hostId: this.id, hostElement: this.domNode, isHostedWithin: false });
    this.openPopup((config as any).newInstance());
  },
});

const regions = ["Central", "Mid-Atlantic", "Northeast", "Northwest", "South", "Southeast", "Southwest", "Web"];
/**
 * The value is the position in the list: "By name" gets 0 and "By value" 1, the numbers that
 * `sortedBy` holds.
 */
const values = (names: string[]) => names.map((text, value) => ({ text, value }));

/**
 * This and `sortedBy` live outside the menu, because its configuration is thrown away and rebuilt
 * at each opening; inside, each choice would be forgotten.
 */
let showsTotals = true;
let sortedBy = 0;
const everyKind = opener((button, tell) => {
  const config = new MenuConfig({ useTooltip: true });
  config.addNonInteractiveMenuItem("Revenue");
  config.addMenuItem("Sort < ascending", "", tell("Sorted"));
  config.addMenuItem("A very long entry, of which the end does not show", "", tell("Long"));
  config.addDisabledMenuItem("Not now");
  config.addSeparator();
  // Both callbacks of the toggle flip the same variable and differ only in the text they tell. The
  // second pair of parentheses is needed, since `tell` only returns the function that writes.
  const switchTotals = (text: string) => () => {
    showsTotals = !showsTotals;
    tell(text)();
  };
  config.addToggleMenuItem(
    { on: "Totals", off: "Totals" },
    "",
    switchTotals("Totals on"),
    switchTotals("Totals off"),
    button.id,
    showsTotals,
  );
  // `void` lets the callback return nothing instead of the number it assigns. The group starts
  // from `sortedBy`, so the last choice is marked when the menu opens again.
  config.addRadioMenuGroup(sortedBy, (value: number) => void (sortedBy = value), values(["By name", "By value"]));
  config.addSeparator();
  // The submenu is handed over as a function that builds it, not as a finished configuration; each
  // region tells its own name.
  config.addSubMenuItem("Regions", "", button.id, () => {
    const sub = new MenuConfig();
    for (const name of regions) sub.addMenuItem(name, "", tell(name));
    return sub;
  });
  // This entry has two outcomes: its own action tells "Filtered", and the submenu it can open
  // tells "Top 10".
  config.addActionPopupMenuItem("Filter", button.id, tell("Filtered"), () => {
    const sub = new MenuConfig();
    sub.addMenuItem("Top 10", "", tell("Top 10"));
    return sub;
  });
  // `calculation` is defined further down. That works because this runs at a click, long after the
  // module has loaded.
  config.addEditorMenuItem("Calculate", button.id, () => calculation(tell));
  return config;
});

/**
 * An editor with a list to choose from. OK is bound to `data.valid`, which starts as false, so the
 * button starts out disabled.
 */
const calculation = (tell: (text: string) => () => void) =>
  new EditorConfig({
    data: { valid: false },
    bindings: { okEnabled: "this.data.valid" },
    contents: [
      { scriptClass: "zorvquib.Label", text: "Over all elements", cssText: "padding:0.75rem 1rem 0.25rem" },
      {
        scriptClass: "zorvquib.VisMenuList",
        alias: "list",
        items: ["Sum", "Average", "Difference"].map((n, v) => ({ n, v })),
      },
    ],
    // Finds the list as `editor.list`, by the alias in the contents, and reads its selected item;
    // the alias and this line must change together.
    fnOk: (_data: any, editor: any) => tell(editor.list.selectedItem.n)(),
  });

/**
 * A strip whose tabs are known by a number `k`, counted from 1. The members below act as methods
 * of the strip, except those that `getTabCfg` returns, which belong to a single tab.
 */
const strip = (count: number, more?: object) => ({
  scriptClass: "zorvquib.qx.ui.tabs.TabStrip",
  position: "top",
  commitTabMove() {},
  // Uses only the number of the tab's object, and puts the title and callbacks over the
  // configuration it is given.
  getTabCfg: (_objects: any, { k }: any, config: any) => ({
    ...config,
    title: `Page ${k}`,
    getMenuActions: () => 15,
    // Here `this` is the tab and its parent the strip. Selecting goes by the number `k`, deleting
    // by the current index, and the two differ once an earlier tab is gone.
    tabSelected(this: any) {
      this.parent.setSelectedTab(k);
    },
    tabDeleted(this: any) {
      this.parent.deleteTab(this.index);
    },
  }),
  // With two tabs at first, `added` is 3: the new tab becomes Page 3 and `added` 4. It only grows,
  // so a number is not given out again after its tab was deleted.
  addTab(this: any) {
    // Makes fresh objects with nothing but `k`, which leaves behind whatever else the strip keeps
    // on its own ones.
    const objects = [...this.getTabs(), { k: this.added++ }].map(({ k }) => ({ k }));
    // The last object is the new one, so the added tab is selected at once.
    this.setTabs(objects, objects.at(-1)!.k);
  },
  added: count + 1,
  onRender(this: any) {
    // Fills the strip only while it has no tabs, so rendering again does not undo tabs that were
    // added or deleted.
    if (!this.tabObjects)
      this.setTabs(
        Array.from({ length: count }, (_, n) => ({ k: n + 1 })),
        1,
      );
  },
  ...more,
});

export const menus: Section[] = [
  {
    title: "Menus",
    samples: {
      "Every kind of entry": everyKind,
      "Longer than the page": opener((_button, tell) => {
        const config = new MenuConfig();
        for (let n = 1; n <= 60; n++) config.addMenuItem(`Entry ${n}`, "", tell(`Entry ${n}`));
        return config;
      }),
      "An editor": opener((_button, tell) => calculation(tell)),
      "Inside its opener": {
        ...opener(() => ({})),
        cssText: "position:relative",
        openings: 0,
        // Replaces the handler that `opener` made, so the empty description passed to it is not
        // used.
        onclick(this: any) {
          // Counts up before the text is made: the first click gives "Opened 1 times".
          this.set("title", `Opened ${++this.openings} times`);
          const contents = { scriptClass: "zorvquib.Label", text: "No data since Monday", cssText: "padding:1rem" };
          this.openPopup(new PopupConfig({ contents, hostId: this.id, hostElement: this.domNode }).newInstance());
        },
      },
      "A list in a popup": {
        ...opener(() => ({})),
        onclick(this: any) {
          // Made at the first click and kept on the button, so later openings show the same list
          // with its selection. The name of the member must match the one given to `openPopup`
          // below.
          this.list ??= new ui.PopupList({
            items: regions.map((n) => ({ n })),
            // An arrow function, so `this` is still the button, which takes the text and closes
            // its popup.
            onchange: () => {
              this.set("text", this.list.selectedItem.n);
              this.closePopup();
            },
            popupConfig: new ui.PopupConfig({ hostElement: this.domNode, isHostedWithin: false }),
          });
          this.openPopup("list");
        },
      },
      "An entry by itself": { scriptClass: "zorvquib.MenuItem", text: "Clear all filters" },
      "A tool bar": {
        scriptClass: "zorvquib.ToolBar",
        children: ["Previous", "Next"].map((text) => ({ scriptClass: "zorvquib.Button", text })),
      },
    },
  },
  {
    title: "Tab strips",
    width: 320,
    samples: {
      "Few tabs": strip(2, { isAlignRight: false }),
      "More than fit": strip(9, { isAlignRight: false }),
      "From the right": strip(6),
    },
  },
];
