import { el } from "./el";

/** A row of a list of the bar; picking it calls a function of the page. */
interface Choice {
  n: string;
  call: [address: string, ...args: unknown[]];
  isCurrent?: boolean;
}
interface Tool extends Choice {
  icon: number;
  isButton: boolean;
}

const BUTTON = 2;
/** What the page numbers its icons by: pages, groups, filter, news, settings, layouts, help, …. */
const ICONS: Record<number, string> = {
  1: "❐",
  2: "☰",
  3: "▽",
  5: "↻",
  6: "⚙",
  8: "▦",
  9: "?",
  16: "✕",
  18: "⇪",
  19: "+",
  20: "+",
  21: "ⓘ",
  22: "↗",
  24: "✎",
};

/** The phone app's own bar over the web view: the way up, a title that opens lists, a toolbar and its menu. */
export class Bar {
  /** Calls a function of the page by its address. */
  tell: (address: string, ...args: unknown[]) => void = () => {};
  /** Places for buttons, the menu's included. */
  room = 2;
  private title = "";
  private hasWayUp = false;
  private isActive = true;
  private tools: Tool[] = [];
  private places: Choice[] = [];
  /** The places stand where the title would be. */
  private showsPlaces = false;
  private lastOpened: Choice[] = [];
  private list?: HTMLElement;

  constructor(private readonly node: HTMLElement) {}

  /** The page is gone. */
  clear(title: string): void {
    this.tools = [];
    this.places = [];
    this.lastOpened = [];
    this.hasWayUp = false;
    this.isActive = true;
    this.setTitle(title);
  }

  setTitle(text: string): void {
    this.title = text;
    this.showsPlaces = false;
    this.show();
  }

  setWayUp(isOn: boolean): void {
    this.hasWayUp = isOn;
    this.show();
  }

  setActive(isOn: boolean): void {
    this.isActive = isOn;
    this.show();
  }

  setTools(
    controllerId: string,
    groups: string[],
    labels: string[],
    actions: string[],
    icons: number[],
    types: number[],
  ): void {
    const address = `zorvquib.all[${JSON.stringify(controllerId)}]?.handleMenuItem?.`;
    this.tools = labels.map((n, index) => ({
      n,
      icon: icons[index]!,
      isButton: types[index] === BUTTON,
      call: [address, groups[index], actions[index]],
    }));
    this.show();
  }

  setPlaces(names: string[], actions: number[], fromNavigation: boolean[], selected: number): void {
    this.places = names.map((n, index) => {
      const queryKey = { act: String(actions[index]), fromNav: String(fromNavigation[index]), n };
      return { n, call: ["zorvApp.nativeBridge.selectNavItem", { queryKey }], isCurrent: index === selected };
    });
    this.showPlaces();
  }

  showPlaces(): void {
    this.showsPlaces = this.places.length > 0;
    this.show();
  }

  selectPlace(action: number): void {
    for (const place of this.places) {
      const [, { queryKey }] = place.call as [string, any];
      place.isCurrent = Number(queryKey.act) === action;
    }
    this.show();
  }

  hasPlaces(): boolean {
    return this.places.length > 0;
  }

  /** Each entry holds texts, as a link of the phone app does. */
  setLastOpened(entries: Record<string, string>[]): void {
    this.lastOpened = entries.map((queryKey) => ({
      n: queryKey["n"] || queryKey["ttl"] || queryKey["did"]!,
      call: ["zorvApp.nativeBridge.selectLastOpenedDoc", { queryKey }],
    }));
    this.show();
  }

  /** Answers whether there was one. */
  closeList(): boolean {
    const isOpen = !!this.list?.isConnected;
    this.list?.remove();
    return isOpen;
  }

  private show(): void {
    this.list?.remove();
    const { places, lastOpened, tools, room } = this;
    const current = places.find(({ isCurrent }) => isCurrent);
    const hasLists = this.showsPlaces || lastOpened.length > 0;
    const title = this.showsPlaces ? (current?.n ?? this.title) : this.title;
    const buttons = tools.filter(({ isButton }) => isButton);
    const shown = buttons.slice(0, tools.length > room ? room - 1 : buttons.length);
    const others = tools.filter((tool) => !shown.includes(tool));
    const openLists = () =>
      this.open(
        [...(this.showsPlaces ? places : []), ...(lastOpened.length ? ["Recently opened", ...lastOpened] : [])],
        "ofTitle",
      );
    const isOff = !this.isActive;
    this.node.replaceChildren(
      this.hasWayUp
        ? el(
            "button",
            { id: "up", type: "button", ariaLabel: "Up", onclick: () => this.tell("zorvApp.nativeBridge.goUp") },
            "▲",
          )
        : "",
      hasLists
        ? el("button", { id: "title", type: "button", onclick: openLists }, title, " ▾")
        : el("span", { id: "title" }, title),
      ...shown.map((tool) => {
        const onclick = () => this.pick(tool);
        return el("button", { type: "button", title: tool.n, disabled: isOff, onclick }, ICONS[tool.icon] ?? "•");
      }),
      others.length
        ? el("button", { type: "button", title: "Menu", disabled: isOff, onclick: () => this.open(others) }, "⋮")
        : "",
    );
  }

  private pick(choice: Choice): void {
    this.list?.remove();
    if (this.places.includes(choice)) {
      for (const place of this.places) place.isCurrent = place === choice;
      this.show();
    }
    this.tell(...choice.call);
  }

  /** Opens a list below the bar, or closes the one that is open. Texts are headings. */
  private open(rows: (Choice | string)[], place = ""): void {
    if (this.closeList()) return;
    this.list = el(
      "div",
      { className: `barList items ${place}` },
      ...rows.map((row) =>
        typeof row === "string"
          ? el("h4", {}, row)
          : el(
              "button",
              { type: "button", ariaPressed: String(!!row.isCurrent), onclick: () => this.pick(row) },
              row.n,
            ),
      ),
    );
    this.node.append(this.list);
  }
}
