import { type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { findImage } from "../../models/service/_ImageHelper";
import { css } from "../../widgets/css";
import type { Rect } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import type { Xtab } from "../base/Xtab";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { safeMarkup } from "../zone/cellText";
import { type CellInfo, collectCellInfo, drillPaths, type InfoRow, linkPaths, type Path } from "./cellInfo";

/** The cell under a finger, its zone, and the square on the page that the finger covers. */
export interface TouchedCell {
  cell: HTMLTableCellElement;
  zone: AndroidXtabZone;
  pos: Rect;
}

interface Tab {
  /** Also a style class. */
  name: "CellInfo" | "Drill" | "Link";
  label: string;
  /** All its rows are shown. */
  expanded: boolean;
  content: (InfoRow | Path)[];
}

/** The widget whose content the helper writes. */
interface Shown {
  titleNode?: HTMLElement;
  containerNode?: HTMLElement;
  editorNode?: HTMLElement | null;
  resizeAndPosition(square?: Rect): void;
}

const PIXEL = plainPixel();
const PICTURE = 4;
const GLOW_TIME = 200;
/** Pixels by which a tablet's tabs are lower than the title. */
const TAB_GAP = 6 * PIXEL;
/** The share of the magnifier's width that turns a swipe into a step to the next tab. */
const SWIPE_SHARE = 0.2;
const SWIPE_DISTANCE = 50 * PIXEL;

function add(parent: Element, className: string, text?: string): HTMLElement {
  const node = parent.appendChild(document.createElement("div"));
  node.className = className;
  if (text !== undefined) node.textContent = text;
  return node;
}

/** Finds out what the magnifier shows, writes it, and answers taps on it. */
@scriptClass("zorvquib.XtabMagnifierHelper")
export class XtabMagnifierHelper extends Obj {
  declare xtab: Xtab;
  cellInfo: InfoRow[] | null = null;
  selectedCell?: any;
  drillPaths: Path[] = [];
  linkPaths: Path[] = [];
  tabs: Tab[] = [];
  currentTabIndex = 0;
  titleHeight = Math.round(46 * PIXEL);
  rowHeight = Math.round(35 * PIXEL);
  /** Half of a finger. */
  fingerSize = 20 * PIXEL;
  isTablet = false;
  /** The open magnifier. */
  declare shown?: Shown;

  override init(props?: Props): void {
    super.init(props);
    this.isTablet = !!page.zorvApp?.isTablet?.();
  }

  get mostRows(): number {
    return this.isTablet ? 4 : 3;
  }

  resolveTouchEvent({ clientX, clientY, pageX, pageY }: Touch): TouchedCell | null {
    let cell: HTMLTableCellElement | undefined;
    for (let at = document.elementFromPoint(clientX, clientY); at; at = at.parentElement) {
      if (!cell && /xtab-td/i.test(at.className)) cell = at as HTMLTableCellElement;
      if (!String(at.className).includes("zorvquib-XtabZone")) continue;
      const zone = Object.values(this.xtab.zones ?? {}).find(({ domNode }) => domNode === at);
      const half = this.fingerSize;
      return cell && zone ? { cell, zone, pos: { x: pageX - half, y: pageY - half, w: 2 * half, h: 2 * half } } : null;
    }
    return null;
  }

  resolveInfoToDisplay({ cell, zone }: TouchedCell): InfoRow[] | null {
    const info: CellInfo | null = collectCellInfo(this.xtab, cell, zone);
    this.cellInfo = info?.rows ?? null;
    this.tabs = [];
    this.currentTabIndex = 0;
    if (!info) return null;
    this.selectedCell = info.selected;
    this.drillPaths = drillPaths(this.xtab, info.selected);
    this.linkPaths = linkPaths(this.xtab, info.selected);
    const offer = (name: Tab["name"], label: string, content: Tab["content"]) => {
      if (content.length) this.tabs.push({ name, label, expanded: false, content });
    };
    offer("CellInfo", desc(10638, "Info"), info.rows);
    offer("Drill", desc(145, "Drill"), this.drillPaths);
    offer("Link", desc(8149, "Link"), this.linkPaths);
    return info.rows;
  }

  // Content

  createTitle(node: HTMLElement): void {
    node.textContent = "";
    for (const { name, label } of this.tabs) {
      if (this.isTablet) {
        const wrapper = add(node, `InfoViewer-TabWrapper ${name}`);
        wrapper.style.height = `${this.titleHeight - TAB_GAP}px`;
        add(wrapper, "InfoViewer-Tab", label);
      } else add(node, `InfoViewer-nTab ${name}`, label);
    }
    node.style.height = node.style.lineHeight = `${this.titleHeight}px`;
  }

  createContent(node: HTMLElement): void {
    node.textContent = "";
    if (!this.cellInfo) return;
    const table = node.appendChild(document.createElement("table"));
    table.className = "content";
    for (const info of this.cellInfo) {
      const row = table.insertRow();
      row.style.height = `${this.rowHeight}px`;
      for (const name of ["title", "value"] as const) {
        const box = add(row.insertCell(), name);
        const lines = name === "value" && !this.isTablet ? 2 : 1;
        box.style.lineHeight = `${this.rowHeight / lines}px`;
        box.style.maxHeight = `${this.rowHeight}px`;
        // What has more lines ends in dots.
        box.style.webkitLineClamp = `${lines}`;
        this.fill(box, info[name]);
      }
    }
    for (const [paths, name] of [
      [this.drillPaths, "drillTo"],
      [this.linkPaths, "linkTo"],
    ] as const) {
      if (!paths.length) continue;
      const menu = add(node, "actionMenu hide");
      for (const [index, { n = "" }] of paths.entries()) add(menu, name, n).setAttribute("lnk", `${index}`);
    }
    // "See all..." takes the place of what is behind the first rows.
    for (const row of node.querySelectorAll(`:is(tr, .linkTo):nth-child(n + ${this.mostRows + 1})`)) {
      css.addClass(row, "more");
    }
    add(node, "showAll", desc(8995, "See all..."));
  }

  private fill(box: HTMLElement, item?: any): void {
    if (!item) return;
    const text = item.n ?? item.v;
    if (item.ts === PICTURE) box.appendChild(document.createElement("img")).src = findImage(text);
    else box.innerHTML = safeMarkup(String(text ?? "")) || "&nbsp;";
  }

  setCurrentTab(index = 0): void {
    const { shown, tabs } = this;
    const tab = tabs[index];
    if (!shown || !tab) return;
    this.currentTabIndex = index;
    const titles = [...shown.titleNode!.children];
    const [before, after] = [(index + tabs.length - 1) % tabs.length, (index + 1) % tabs.length];
    titles.forEach((title, at) => {
      const isOther = at !== index;
      const isPair = tabs.length <= 2;
      css.toggleClass(title, "selected", !isOther);
      css.toggleClass(title, "left", !this.isTablet && isOther && (isPair || at === before));
      css.toggleClass(title, "right", !this.isTablet && isOther && (isPair || at === after));
    });
    const content = shown.containerNode!;
    [...content.children].slice(0, -1).forEach((block, at) => {
      css.toggleClass(block, "hide", at !== index);
    });
    css.toggleClass(content, "hideMore", this.isCut(tab));
  }

  private isCut({ expanded, content }: Tab): boolean {
    return !expanded && content.length > this.mostRows;
  }

  getContentHeight(): number {
    const heightOf = (tab: Tab) => (this.rowHeight + 1) * (this.isCut(tab) ? this.mostRows + 1 : tab.content.length);
    return this.isTablet ? heightOf(this.tabs[this.currentTabIndex]!) : Math.max(...this.tabs.map(heightOf));
  }

  // Touches

  /** What can be tapped lights up under the finger. */
  glowOnTap(node: Element): void {
    const glowing = this.wrapperOf(node);
    if (/TabWrapper|showAll|drillTo|linkTo/.test(glowing.className)) css.flashClass(glowing, "glow", GLOW_TIME);
  }

  handleTouchTap(node: Element): void {
    this.glowOnTap(node);
    const { className } = node;
    const { controller } = this.xtab;
    if (/InfoViewer-n?Tab/.test(className)) {
      this.showTab(this.tabs.findIndex(({ name }) => this.wrapperOf(node).className.includes(name)));
    } else if (className.includes("drillTo")) {
      const [path] = this.drillPaths;
      page.zorvApp.closeDialog();
      controller.onDrill(this.xtab, path!.act);
    } else if (className.includes("linkTo")) {
      const path = this.linkPaths[Number(node.getAttribute("lnk"))];
      page.zorvApp.closeDialog();
      controller.onLink(this.xtab, path!.act);
    } else if (className.includes("showAll")) {
      this.tabs[this.currentTabIndex]!.expanded = true;
      this.showTab(this.currentTabIndex);
    }
  }

  /** On a phone a swipe leads to the tab beside. */
  handleTouchSwipe({ delta, isVertical }: Touch): void {
    const distance = (this.shown?.editorNode?.offsetWidth ?? 0) * SWIPE_SHARE || SWIPE_DISTANCE;
    if (this.isTablet || isVertical || Math.abs(delta.x) <= distance) return;
    const count = this.tabs.length;
    this.showTab((this.currentTabIndex + (delta.x > 0 ? count - 1 : 1)) % count);
  }

  private showTab(index: number): void {
    this.setCurrentTab(index);
    this.shown?.resizeAndPosition();
  }

  private wrapperOf(node: Element): Element {
    return /InfoViewer-Tab\b/.test(node.className) ? node.parentElement! : node;
  }
}
