/**
 * One panel of a panel stack. Its units render when it is selected. Two kinds of stacks change that: in a filter panel
 * selectors stand one below the other, in a filter summary texts are cut where they don't fit.
 */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import type { ObjEvent } from "../../core/Obj";
import { all } from "../../core/registry";
import type { UnitNode } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Button } from "../../widgets/Button";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { _IsDropTarget } from "../../widgets/dnd/_IsDropTarget";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { _HasEllipsis } from "../../widgets/mixins/_HasEllipsis";
import { _SupportsEllipsisText } from "../../widgets/mixins/_SupportsEllipsisText";
import { slot } from "../../widgets/slot";
import { _ContainsDocObjects, pixelsOf } from "../_ContainsDocObjects";
import { cardsFirst } from "../cards";

/** Pixels around the filters of a filter panel, and from one to the next. */
const MARGIN = 2 * plainPixel();
const GAP = 3 * plainPixel();
const SEARCH_BUTTON_HEIGHT = 28 * plainPixel();

@scriptClass("zorvquib.DocPanel")
export class DocPanel extends mix(
  mix(Container, _Formattable, _ContainsDocObjects, _HasBuilder),
  _SupportsEllipsisText,
  _HasEllipsis,
  _IsDropTarget,
) {
  declare model: AnyDocModel;
  declare node?: UnitNode;
  override visible = false;
  selected = false;
  override k = "";
  title?: string;
  subPanelCssText = "height:100%;width:100%;position:absolute;";
  containerNodeCssText?: string;
  domNodeCssText?: string;
  /** Filter panel: where the next filter begins, and the width that is there for it, in pixels. */
  topStart = MARGIN;
  contentWidth = 0;
  /** Filter panel: tells when a filter has got another height. New data and what people choose change it at any time. */
  private heights?: ResizeObserver;
  /** A panel with one search box and its button. */
  isSbp?: boolean;
  canApplySbp?: boolean;
  /** Its data came after the panel was last seen: it is refreshed when it is selected. */
  _delayRefresh = false;
  /** The panel itself is changing its units. */
  _isRendering = false;
  _isForced = false;
  _isPartial = false;
  override formatHandlers: Record<string, FormatHandler> = { containerNode: ["background-color", "fx", "overflow"] };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocPanel {@cssClass}" style="{@cssText}{@domNodeCssText}">` +
    `<div class="zorvquib-DocSubPanel-content" style="{@containerNodeCssText}{@subPanelCssText}"></div></div>`;
  override markupSlots = {
    containerNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    /** The units of a filter panel are always there and keep their layout. */
    onvisibleChange(this: DocPanel) {
      const { visible } = this;
      const { style } = this.domNode!;
      if (this.isAlwaysRendered()) {
        style.visibility = visible ? "" : "hidden";
        style.zIndex = visible ? "10" : "1";
      } else style.display = visible ? this.cssDisplay : "none";
    },
  };

  override init(props?: Props): void {
    super.init(props);
    this.title ??= this.node?.defn?.ttl ?? "";
    if (!this._isSearchBoxPanel()) return;
    this.isSbp = true;
    this.canApplySbp = false;
  }

  // What stands around the panel

  _isFP(): boolean {
    return !!this.parent?.defn?.ifp;
  }

  _isFSP(): boolean {
    return !!this.parent?.defn?.ifsp;
  }

  _isSearchBoxPanel(): boolean {
    return false;
  }

  private isAlwaysRendered(): boolean {
    return this._isFP() && !this.parent.defn.od;
  }

  canApplySearchBoxPanel(): boolean {
    return this.getChildren().every(({ id }) => all[id]?.canApply?.() !== false);
  }

  // Units

  override childRenderCheck(child: any): boolean {
    return super.childRenderCheck(child) && (this.selected || this.isAlwaysRendered());
  }

  /** With `skipsCache`, as the last answer has them. */
  override getChildren(skipsCache = false): UnitNode[] {
    const nodes = cardsFirst(this.model.getChildren(this.node, skipsCache));
    const [isFilter, isSummary] = [this._isFP(), this._isFSP()];
    return nodes.filter(({ defn }) => {
      if (isFilter && defn) defn["iifp"] = true;
      if (isSummary && defn) defn["iifs"] = true;
      return defn?.ifw !== true;
    });
  }

  getPanelChildren(): any[] {
    return (this.children ?? []).filter((child) => !(child instanceof Button));
  }

  // Rendering

  override preBuildRendering(): boolean | void {
    if (this._isFSP()) this.useRichTooltip = true;
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    css.toggleClass(this.domNode, "placeholder", this.node?.defn?.l === false && !this._isForced);
    if (this._isFSP()) this.set("shouldEllipsize", true);
    const result = super.postBuildRendering();
    if (this.isSbp) this.addApplyButton();
    return result;
  }

  override renderChildren(): void {
    if (!this.domNode) return;
    this.whileRendering(() => {
      if (this.isSbp) css.addClass(this.domNode, "zorvquib-sbp");
      if (this._isFP()) this.renderFilters();
      else super.renderChildren();
      if (this._isFSP()) this.showSummary();
    });
  }

  /** Each filter takes its place from `topStart` when it renders. */
  private renderFilters(): void {
    css.addClass(this.parent.domNode, "fpgb");
    const children = this.children ?? [];
    // Frames take their formats from those of their units.
    for (const child of children) child.getFormats?.();
    this.topStart = GAP;
    this.contentWidth = this.measureWidth();
    children.forEach((child, index) => {
      const width = this.measureWidth();
      if (width !== this.contentWidth) {
        // A scroll bar has appeared: the filters above it are too wide.
        this.contentWidth = width;
        this.topStart = GAP;
        for (const earlier of children.slice(0, index)) {
          earlier.refresh?.();
          this.makeRoom(earlier);
        }
      }
      if (!this.childRenderCheck(child)) return;
      child.render();
      this.makeRoom(child);
    });
    this.afterStacking();
  }

  /** Stacks the filters anew, after one of them has got another height. */
  refreshFP(): void {
    if (!this.hasRendered) return;
    this.contentWidth = this.measureWidth();
    this.topStart = GAP;
    for (const child of this.children ?? []) {
      if (!child.hasRendered) continue;
      child.relocate?.(this.topStart, this.contentWidth);
      child.updateContentHeight?.();
      this.makeRoom(child);
    }
    this.afterStacking();
  }

  private followHeight({ contentNode, domNode }: any): void {
    if (!this.heights) {
      // Out of sight, nothing has a height. In the next frame: a size that changes while others are told of is an error.
      const stack = () => this.domNode?.offsetHeight && this.later("refreshFP", { after: "frame", name: "refreshFP" });
      this.heights = new ResizeObserver(stack);
      this.addDisposable({ clear: () => this.heights!.disconnect() });
    }
    this.heights.observe(contentNode ?? domNode);
  }

  /** The next filter stands below the last one, or beside it. */
  private makeRoom(filter: any): void {
    const height = heightOf(filter);
    this.topStart = filter.isHorizFP?.() ? Math.max(this.topStart, GAP + height) : this.topStart + height;
  }

  /** The filters end at `topStart`. */
  afterStacking(): void {}

  private measureWidth(): number {
    return Math.max(this.domNode!.clientWidth - 2 * MARGIN, 0);
  }

  // Updates

  updateForPU(node: UnitNode): void {
    this.node = node;
    this.update(node);
  }

  refreshForPU(): void {
    this._isPartial = true;
    try {
      this.refresh();
    } finally {
      this._isPartial = false;
    }
  }

  /** Units that are gone leave, new ones join, and the others show their data. */
  override refresh(): void {
    if (!this.hasRendered) return;
    this.whileRendering(() => {
      const current = this.getPanelChildren();
      const nodes = this.getChildren(this._isPartial);
      const kept = current.filter((unit) => nodes.some(({ k }) => k === unit.k));
      for (const unit of current) if (!kept.includes(unit)) this.removeAndDestroyChild(unit);
      this.addUnits(nodes.filter(({ k }) => !current.some((unit) => unit.k === k)));
      if (!this.selected) {
        if (!this.children?.length) this.builtChildren = false;
        this._isForced = true;
        super.refresh();
        this._isForced = false;
        return;
      }
      // A field waits until people have left it.
      for (const unit of kept.reverse()) (unit.refreshForPU ?? unit.refresh)?.call(unit);
      if (this._isFP()) this.refreshFP();
      if (this._isFSP()) this.showSummary();
    });
  }

  private addUnits(nodes: UnitNode[]): void {
    if (!nodes.length) return;
    for (const { id, defn } of nodes) {
      const live = all[id];
      if (!live) continue;
      // Maps ask why their layer ends.
      if (live.defn) live.defn._isDeleted = true;
      live.destroy();
      if (defn) delete defn._isDeleted;
    }
    this.addChildren(this.buildNodes(nodes));
    this.builtChildren = true;
  }

  private whileRendering(work: () => void): void {
    const before = this._isRendering;
    this._isRendering = true;
    try {
      work();
    } finally {
      this._isRendering = before;
    }
  }

  _onselectedChange({ value }: ObjEvent): void {
    if (value) this.renderChildren();
    this.model?.raiseEvent({ name: "panelSelected", panelId: this.id, panelVisible: !!value });
  }

  override _onchildRenderingChange(child: any): void {
    super._onchildRenderingChange(child);
    if (this._isFP()) this.followHeight(child);
    if (this._isFSP() && !this._isRendering) this.doEllipsize();
    const isSelected = this.parent?.getSelectedPanel?.() === this;
    // A grid that came without its data.
    if (!isSelected && Number(child.gridInfo?.tca) === 2 && this.node?.defn) this.node.defn.l = false;
  }

  // Data that is out of date

  setDirty(flag?: boolean): void {
    if (flag) this.addDirtyKey(this.k);
    else this.removeDirtyKey(this.k);
  }

  addDirtyKey(key: string): void {
    const defn = this.node?.defn ?? {};
    (defn.dirtyKeys ??= {})[key] = true;
    if (key === this.k) for (const unit of this.children ?? []) unit.setDirtyChildren?.(true);
    this.getPanelAround()?.addDirtyKey(key);
  }

  removeDirtyKey(key: string): void {
    this.getPanelAround()?.removeDirtyKey(key);
    if (key === this.k) for (const unit of this.children ?? []) unit.setDirtyChildren?.(false);
    const defn = this.node?.defn;
    if (!defn?.dirtyKeys) return;
    delete defn.dirtyKeys[key];
    if (!Object.keys(defn.dirtyKeys).length) delete defn.dirtyKeys;
  }

  /** The one that holds this panel's stack, with or without a title. */
  private getPanelAround(): DocPanel | undefined {
    const around = this.parent?.parent;
    return [around, around?.parent].find((one) => one instanceof DocPanel);
  }

  // Summary of filters

  override doEllipsize(): void {
    const content = this.containerNode;
    if (this.shouldEllipsize && content) {
      const nodes = content.querySelectorAll("div");
      for (const node of nodes.length ? nodes : [content]) this.ellipsizeElements("summary", node as HTMLElement, true);
    }
    super.doEllipsize();
  }

  /** The tooltip has the whole text. */
  private showSummary(): void {
    const content = this.containerNode!;
    this.richTooltip = {
      content: content.innerHTML,
      contentNodeCssClass: "sp-tooltip",
      left: -20,
      top: 20,
      refNode: this.domNode,
    };
    this.doEllipsize();
  }

  // Search box

  private addApplyButton(): void {
    const stack = this.parent;
    const top = ((pixelsOf(stack.getFormats()?.height) || 0) - SEARCH_BUTTON_HEIGHT) / 2;
    const button = configure(
      Button,
      {
        cssClass: "sbp-apply",
        text: desc(134, "Apply"),
        endsTyping: true,
        cssText: `top:${top}px`,
        onclick: () => stack.applyBufferedSlices(),
      },
      { bindings: { enabled: "this.parent.canApplySbp && this.parent.parent.applyEnabled" } },
    );
    if (!this.children?.some((child) => child instanceof Button)) this.addChildren(button).render();
  }
}

const heightOf = (child: any): number => (child.getContainerHeight?.() ?? child.domNode?.offsetHeight ?? 0) + GAP;
