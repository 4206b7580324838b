/** A row of tabs that scrolls sideways and can be put in another order. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import { _MonitorsAppState } from "../../host/monitors";
import { page } from "../../host/page";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { afterTransition } from "../../widgets/afterTransition";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { ENUM_CORNERS } from "../../widgets/popup/PopupConfig";
import { listenFor } from "../../widgets/popup/pageListener";
import { slot } from "../../widgets/slot";
import { _HasMenuPopup } from "../menus/_HasMenuPopup";
import type { MenuConfig } from "../menus/MenuConfig";
import { isPresentation } from "./authoring";
import { Tab } from "./Tab";

/** What a tab stands for. Owners add what they need. */
export interface TabObject {
  k: string;
  [member: string]: any;
}

/** Milliseconds from the press on a scroll button to its step. */
const STEP_DELAY = 33;
/** The widths of texts are fractions: pixels that don't count. */
const SLACK = 0.5;
/** The widths of the menu of all tabs, and of the button for a new one. */
const [MENU_WIDTH, ADD_WIDTH] = [64, 31].map((size) => `${size * plainPixel()}px`) as [string, string];

const { TOP_RIGHT, BOTTOM_RIGHT } = ENUM_CORNERS;

const div = (name: string, content = "", more = "") =>
  `<div class="zorvquib-QXTabStrip-${name}"${more}>${content}</div>`;

@scriptClass("zorvquib.qx.ui.tabs.TabStrip")
export class TabStrip extends mix(Container, _HasLayout, _HasMenuPopup, _MonitorsAppState, _TapsClick) {
  /** The row never scrolls. */
  isStatic = false;
  /** The row begins at the right edge. */
  isAlignRight = true;
  /** Where the strip stands; at the bottom the tabs' menus open upwards. */
  position = "bottom";
  tabObjects?: TabObject[];
  /** There are other tabs, or they stand in another order. */
  onTabsChange?(event: ObjEvent): void;
  override layoutConfig?: LayoutConfig = {
    xt: true,
    w: { tabStripMenuNode: MENU_WIDTH, addBtnNode: ADD_WIDTH, tabContainerNode: "100%" },
  };
  tabStripMenuNode?: HTMLElement;
  tabContainerNode?: HTMLElement;
  addBtnNode?: HTMLElement;
  addBtnImgNode?: HTMLElement;
  addBtnTxtNode?: HTMLElement;
  leftBtnNode?: HTMLElement;
  rightBtnNode?: HTMLElement;
  menuNode?: HTMLElement;
  /** The scroll button that is pressed. */
  _pressedNode?: HTMLElement;
  _stopReleaseWatch?: () => void;
  override markupString = `<div id="{@id}" class="zorvquib-QXTabStrip {@cssClass}" style="{@cssText}">${div(
    "menu",
    div("menuIcon", "", ' id="tabCommonIcon"') +
      div("menuButton", "", ' id="tabCommonButton"') +
      div("menuButtonHost", "", ' id="tabCommonMenuHost"'),
    " zorvAttach:click",
  )}${div("tabs", "<div><div></div></div>")}${div(
    "btnBar",
    div("addBtn", div("addBtn-Img") + div("addBtn-Text"), " zorvAttach:click") +
      div("leftBtn", "<div></div>", ' id="tabLeftButton" zorvAttach:click,mousedown') +
      div("rightBtn", "<div></div>", ' id="tabRightButton" zorvAttach:click,mousedown'),
  )}${div("menuHost")}<div class="zorvquib-QXDND-mask"></div></div>`;
  override markupSlots = {
    tabStripMenuNode: slot(0),
    menuImgNode: slot(0, 0),
    menuBtnNode: slot(0, 1),
    menuBtnHostNode: slot(0, 2),
    tabContainerNode: slot(1),
    containerNode: slot(1, 0, 0),
    btnBarNode: slot(2),
    addBtnNode: slot(2, 0),
    addBtnImgNode: slot(2, 0, 0),
    addBtnTxtNode: slot(2, 0, 1),
    leftBtnNode: slot(2, 1),
    rightBtnNode: slot(2, 2),
    menuNode: slot(3),
    maskNode: slot(4),
  };

  override buildRendering(): boolean {
    const result = super.buildRendering();
    if (!this.isAlignRight) css.addClass(this.domNode, "alignLeft");
    return result;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.showSelected(true);
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.endPress();
    super.unrender(keepDom);
  }

  override doLayout(): void {
    super.doLayout();
    this.showSelected(false);
  }

  /** Makes a tab for each object, in place of those that are there. */
  setTabs(tabObjects: TabObject[], selectedKey?: string): void {
    const before = this.getTabs();
    this.removeChildren();
    for (const tab of before) tab.destroy();
    this.tabObjects = tabObjects;
    const total = tabObjects.length;
    const configs = tabObjects.map((object, index) =>
      this.getTabCfg(
        tabObjects,
        object,
        configure(Tab, {
          index,
          total,
          draggable: true,
          dropZone: true,
          k: object.k,
          isSelected: object.k === selectedKey,
          showTabMenu(config, anchor) {
            this.parent!.openTabMenu(this, config, anchor);
          },
          tabMoved(isLeft) {
            const { index } = this;
            this.parent!.moveTab(index, isLeft ? index - 1 : index + 1, index);
          },
        }),
      ),
    );
    this.addChildren(configs);
    this.showSelected(true);
    this.raiseEvent({ name: "TabsChange" });
  }

  /** They come before all other children. */
  getTabs(): Tab[] {
    const children = this.children ?? [];
    const end = children.findIndex((child) => !Object.hasOwn(child, "index"));
    return end < 0 ? [...children] : children.slice(0, end);
  }

  /** The owner's say on a tab: its title and hooks. */
  getTabCfg(_tabObjects: TabObject[], _tabObject: TabObject, config: Props): Props {
    return config;
  }

  getSelectedTab(): Tab | undefined {
    return this.children?.find((child) => child.isSelected);
  }

  setSelectedTab(key: string): void {
    for (const child of this.children ?? []) child.set("isSelected", child.k === key);
    this.raiseEvent({ name: "TabsChange" });
  }

  /** The tab shrinks, then it goes. */
  deleteTab(position: number): void {
    const tab: Tab | undefined = this.children?.[position];
    if (!tab) return;
    const remove = () => {
      if (tab.parent !== this) return;
      this.removeAndDestroyChild(tab);
      this.numberTabs();
      this.showSelected(false);
      this.raiseEvent({ name: "TabsChange" });
    };
    const wrapper = tab.domNode?.firstElementChild as HTMLElement | undefined;
    if (!wrapper) {
      remove();
      return;
    }
    wrapper.style.width = `${dom.position(wrapper).w}px`;
    const shrink = () => {
      css.addClass(wrapper, "animate");
      // Measured, so that the browser knows where the transition begins.
      if (wrapper.offsetWidth) wrapper.style.width = "0";
      afterTransition(this, wrapper, remove, true);
    };
    this.later(shrink, { survivesUnrender: true });
  }

  /** Moves a tab. The owner is told, unless that is put off, when it has left the place where it was at first. */
  moveTab(from: number, to: number, startIndex?: number, isUncommitted?: boolean): void {
    const children = this.children!;
    const [tab]: Tab[] = children.splice(from, 1);
    if (!tab) return;
    children.splice(to, 0, tab);
    this.numberTabs();
    if (from !== to && tab.domNode) {
      const row = this.containerNode!;
      this.setAnimation(this.rowNode());
      tab.domNode.remove();
      row.insertBefore(tab.domNode, row.children[to] ?? null);
      if (tab.isSelected) this.showSelected(true, true);
    }
    if (isUncommitted || startIndex === undefined || startIndex === to) return;
    this.commitTabMove(startIndex, to);
    this.raiseEvent({ name: "TabsChange" });
  }

  /** The owner moves what the tab stands for. */
  commitTabMove(_from: number, _to: number): void {
    this.throwAbstractMethodError("commitTabMove");
  }

  updateTabTable(): void {
    this.showSelected(true);
  }

  setStatic(isStatic: boolean, animates?: boolean): void {
    this.isStatic = isStatic;
    this.showSelected(true, animates);
  }

  /** The tabs at the edges of the view. */
  getCornerTabs(): Tab[] {
    return (this.children ?? []).filter((child) => child.isLeftMost || child.isRightMost);
  }

  /** The next change of the element's place is a movement. */
  setAnimation(node: HTMLElement): void {
    css.addClass(node, "animate");
    afterTransition(this, node, () => css.removeClass(node, "animate"));
  }

  addTab(): void {}

  _onclick(event: DomEvent): void {
    const target = event.getTarget();
    if (target === this.addBtnImgNode || target === this.addBtnTxtNode) this.addTab();
    // In a touch app the press itself is not heard.
    else if (event.name === "touchend") this._onmousedown(event);
  }

  /** A press on a scroll button scrolls, unless it is over at once. */
  _onmousedown(event: DomEvent): void {
    const button = event.getTarget().parentNode;
    if (button !== this.leftBtnNode && button !== this.rightBtnNode) return;
    this.endPress();
    this.findEdges();
    page.zorvApp?.setInteractive?.(false);
    css.addClass(button, "active");
    this._pressedNode = button;
    this._stopReleaseWatch = listenFor(this, document.body, "mouseup", "endPress", true);
    const step = () => {
      this.scrollStep(button === this.leftBtnNode);
      this.endPress();
    };
    this.later(step, { after: STEP_DELAY, name: "scrollStep" });
  }

  override onAppStateChange(event: ObjEvent): void {
    super.onAppStateChange(event);
    if (!isPresentation(event.value) && !isPresentation(event.valueWas)) return;
    const width = isPresentation(page.zorvApp?.appState) ? "0px" : ADD_WIDTH;
    this.setSlotDimensions("addBtnNode", undefined, width);
    this.modifyLayoutConfig(undefined, { addBtnNode: width });
  }

  /** Shows a tab's menu at the given element of the tab, right edges aligned. */
  openTabMenu(tab: Tab, config: MenuConfig, anchor: HTMLElement): void {
    const host = this.menuNode!;
    const { x, y } = dom.delta(anchor, this.domNode);
    const { w, h } = dom.position(anchor);
    Object.assign(host.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    if (this.position === "bottom") config.setAlignment(TOP_RIGHT, BOTTOM_RIGHT);
    else config.setAlignment(BOTTOM_RIGHT, TOP_RIGHT);
    const mark = (isOpen: boolean) => {
      host.style.display = isOpen ? "block" : "none";
      css.toggleClass(tab.menuBtnNode, "active", isOpen);
    };
    config.addPopupHandlers(this.id, mark, mark);
    // Aligned with the anchor, it would lie over it, with an entry under the pointer.
    Object.assign(config, { hostId: this.id, hostElement: host, isHostedWithin: false, alignWithAnchor: false });
    this.openPopup(config.newInstance());
  }

  // The row's place. It counts as reached while the row still slides there.

  private rowNode(): HTMLElement {
    return this.containerNode!.parentElement!;
  }

  /** Pixels from the edge at which the row begins; never above 0. */
  private getOffset(): number {
    return Number.parseFloat(this.rowNode().style[this.isAlignRight ? "right" : "left"]) || 0;
  }

  private measure() {
    const area = dom.position(this.tabContainerNode).w;
    const row = dom.position(this.rowNode());
    const leftAt = (offset: number) => (this.isAlignRight ? area - row.w - offset : offset);
    /** How far the tab's edges lie from those of the view, to the right. */
    const edgesOf = (tab: Tab, offset: number) => {
      const { x, w } = dom.position(tab.domNode);
      const left = leftAt(offset) + x - row.x;
      return { left, right: left + w - area, w };
    };
    return { area, row: row.w, lowest: Math.min(area - row.w, 0), leftAt, edgesOf };
  }

  /** Keeps the row in its range, and the selected tab in view if that is asked for. */
  private showSelected(scrollsIntoView: boolean, animates?: boolean): void {
    if (this.isStatic || !this.tabContainerNode) return;
    const { lowest, edgesOf } = this.measure();
    let offset = Math.max(this.getOffset(), lowest);
    const tab = this.getSelectedTab();
    if (scrollsIntoView && lowest < 0 && tab?.domNode) {
      const { left, right } = edgesOf(tab, offset);
      const way = left < 0 ? Math.floor(left) : Math.max(Math.ceil(right), 0);
      offset += this.isAlignRight ? way : -way;
    }
    this.scrollRow(offset, lowest, animates);
    this.updateScrollButtons();
  }

  private scrollRow(offset: number, lowest: number, animates?: boolean): void {
    const pixels = Math.min(Math.max(offset, lowest), 0);
    if (pixels === this.getOffset()) return;
    const row = this.rowNode();
    if (animates) this.setAnimation(row);
    row.style[this.isAlignRight ? "right" : "left"] = `${pixels}px`;
  }

  private updateScrollButtons(): void {
    const { area, row, leftAt } = this.measure();
    const left = leftAt(this.getOffset());
    const isWider = row > area;
    const sticksOut = [isWider && left < -0.1, isWider && left + row > area + 0.1];
    [this.leftBtnNode!, this.rightBtnNode!].forEach((button, index) => {
      button.style.display = sticksOut.includes(true) ? "block" : "none";
      (button as any).disabled = !sticksOut[index];
      css.toggleClass(button, "disabled", !sticksOut[index]);
    });
  }

  /** Works out which tabs lie at the edges of the view, and how much of them shows. */
  private findEdges(): void {
    const { edgesOf } = this.measure();
    const offset = this.getOffset();
    for (const tab of this.children ?? []) {
      const { left, right, w } = edgesOf(tab, offset);
      const isLeft = left < SLACK;
      const isRight = !isLeft && right > -SLACK;
      const beyond = isLeft ? Math.max(-left, 0) : Math.max(right, 0);
      const isInView = w - beyond > SLACK;
      tab.isLeftMost = isLeft && isInView;
      tab.isRightMost = isRight && isInView;
      tab.isCutoff = (isLeft || isRight) && isInView && beyond > SLACK;
      tab.isHidden = (isLeft || isRight) && !isInView;
      tab.leftEdgeVisibleWidth = isLeft ? w - beyond : 0;
      tab.rightEdgeVisibleWidth = isRight ? w - beyond : 0;
    }
  }

  /** Moves the row by what shows of the tab at the other edge. */
  private scrollStep(isLeft: boolean): void {
    const tab = this.getCornerTabs().find(({ isLeftMost, isRightMost }) => (isLeft ? isRightMost : isLeftMost));
    if (!tab) return;
    // What shows of a tab that is not cut off is all of it.
    const way = isLeft ? tab.rightEdgeVisibleWidth : tab.leftEdgeVisibleWidth;
    this.scrollRow(this.getOffset() + (isLeft === this.isAlignRight ? -way : way), this.measure().lowest, true);
  }

  /** The press on a scroll button is over. */
  private endPress(): void {
    const button = this._pressedNode;
    if (!button) return;
    this._pressedNode = undefined;
    this._stopReleaseWatch?.();
    this.stopLater("scrollStep");
    css.removeClass(button, "active");
    this.updateScrollButtons();
    page.zorvApp?.setInteractive?.(true);
  }

  private numberTabs(): void {
    const tabs = this.getTabs();
    tabs.forEach((tab, index) => {
      Object.assign(tab, { index, total: tabs.length });
    });
  }
}
