/** A grid and a graph of the same data, side by side or one at a time. */

import { mix, scriptClass } from "../../core/classes";
import type { UnitNode } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { BeforeRender, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { _Formattable, type FormatHandler, type Formats } from "../../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../../widgets/mixins/_IsSelectorTarget";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { ST_MAX } from "../panels/DocPortlet";

/** What shows when it is not both: `qsm` of the definition, `viewMode` here. */
const GRID = 1;
const GRAPH = 2;
/** `gp` of the definition: the side of the grid. */
const TOP = 0;
const BOTTOM = 1;
const LEFT = 2;

@scriptClass("zorvquib.DocGridGraph")
export class DocGridGraph extends mix(Container, _HasBuilder, _Formattable, _IsSelectorTarget) {
  declare model: AnyDocModel;
  declare node?: UnitNode;
  override k = "";
  viewMode: number | null = null;
  msgNode?: HTMLElement;
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["RW", "B", "background-color", "fx", "font"],
  };
  override markupString =
    `<div id="{@id}" k="{@k}" title="{@tooltip}" class="zorvquib-DocGridGraph" style="{@domNodeCssText}">` +
    `<div class="zorvquib-DocGridGraph-msg"></div><div class="zorvquib-DocGridGraph-container"></div></div>`;
  override markupSlots = {
    msgNode: slot(0),
    containerNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  getGridWidget(): any {
    return this.children?.[0];
  }
  getGraphWidget(): any {
    return this.children?.[1];
  }

  /** Buttons above the unit, or a page that has no room for all of it, may have taken a part of what the server gave to both. */
  override preBuildRendering(): boolean | void {
    const { height, width, gd, gp } = this.getFormats() ?? {};
    const limit = Number.parseInt(height, 10);
    if (this.defn?.qsm) {
      for (const part of [gd, gp]) if (Number.parseInt(part?.height, 10) > limit) part.height = height;
    } else if (Number(this.defn?.ds) === ST_MAX && gd && gp) {
      const sizes = this.split(limit, Number.parseInt(width, 10));
      takeSizes(gd, sizes.grid);
      takeSizes(gp, sizes.graph);
    }
    // Those that show again measure themselves while they are drawn.
    this.showChildren();
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    // Without data the grid says so, and its graph has nothing but an axis.
    const text = this.node?.data?.eg ?? this.getGridWidget()?.node?.data?.eg;
    this.msgNode!.textContent = text ?? "";
    this.msgNode!.style.display = text == null ? "none" : "block";
    this.containerNode!.style.display = text == null ? "block" : "none";
    this.viewMode ??= this.defn?.qsm || null;
    this.defn?.attachEventListener?.("qsmChange", this.id, "showOther");
    this.showChildren();
    if (text == null) this.takeSizeOfShown();
    return result;
  }

  /** What people have begun in the grid goes on in the next rendering. */
  override refresh(beforeRender?: BeforeRender): void {
    const grid = this.getGridWidget();
    if (grid) grid.session = grid.leaveSession?.();
    super.refresh(beforeRender);
  }

  updateGraph(node: any): void {
    const graph = this.getGraphWidget();
    graph.update(node);
    graph.refresh();
  }

  /** Shows the other of the two. */
  quickSwitch(): true {
    this.defn.set("qsm", this.viewMode === GRAPH ? GRID : GRAPH);
    return true;
  }

  /** The definition has got another mode. */
  showOther({ value }: { value: number }): void {
    this.viewMode = value;
    this.showChildren();
    // What it has drawn behind its graph couldn't measure itself.
    const grid = this.getGridWidget();
    if (grid?.visible) grid.renderPortalState?.();
    const silent = { config: { silent: true } };
    this.model.getDataService()!.setGridDisplayMode(this.k, value, undefined, silent);
    this.takeSizeOfShown();
  }

  resize(): void {
    const [grid, graph] = [this.getGridWidget(), this.getGraphWidget()];
    for (const unit of [this, grid, graph]) {
      unit.clearFormats();
      unit.clearCache();
    }
    const formats = this.getFormats() ?? {};
    const [height, given] = [formats["height"], formats["width"]].map((size) => Number.parseInt(size, 10)) as [
      number,
      number,
    ];
    // A rendering without a size has hidden the unit's own element, too.
    this.set("visible", height > 0 && (!formats["width"] || given > 0));
    this.showChildren();
    if (!this.visible) return;
    // Without a width it takes what its frame has.
    const width = given || this.domNode!.clientWidth;
    const sizes = this.defn?.qsm ? this.stack(height, width) : this.split(height, width);
    takeSizes(graph.getFormats() ?? graph.createEmptyFormats(), sizes.graph);
    takeSizes(grid.getFormats() ?? grid.createEmptyFormats(), sizes.grid);
    // A visualization in the grid's place has no such state.
    if (grid.renderPortalState) grid.renderPortalState();
    else grid.resize();
    graph.resizeForDisplayState(sizes.graph.height, sizes.graph.width, true);
  }

  private stack(height: number, width: number) {
    const whole = { height, width };
    return { grid: whole, graph: whole };
  }

  private split(height: number, width: number) {
    const { gp, ga } = this.defn;
    const side = Number(gp);
    const isVertical = side === TOP || side === BOTTOM;
    const length = isVertical ? height : width;
    const own = Math.round((length * ga) / 100);
    const place = (start: number, size: number) =>
      isVertical ? { top: start, left: 0, height: size, width } : { top: 0, left: start, height, width: size };
    const isFirst = side === TOP || side === LEFT;
    return {
      grid: place(isFirst ? 0 : length - own, own),
      graph: place(isFirst ? own : 0, length - own),
    };
  }

  private showChildren(): void {
    const shows = (mode: number) => this.visible && (!this.defn?.qsm || this.viewMode === mode);
    for (const [child, mode] of [
      [this.getGridWidget(), GRID],
      [this.getGraphWidget(), GRAPH],
    ] as const) {
      if (child && child.visible !== shows(mode)) child.set("visible", shows(mode));
    }
  }

  /** Where the formats leave the width open, the unit is as large as what shows in it. */
  private takeSizeOfShown(): void {
    const mode = this.defn?.qsm;
    if (!mode || this.getFormats()?.["width"]) return;
    const { firstElementChild, lastElementChild } = this.containerNode!;
    const shown = (Number(mode) === GRID ? firstElementChild : lastElementChild) as HTMLElement | null;
    // In a closed frame nothing has a size.
    if (!shown?.offsetWidth) return;
    const take = (height: string, width: string) => {
      Object.assign(this.domNode!.style, { height, width });
      this.parent?.updateStyle?.(height, width);
    };
    // It is measured in all the room that there is, not in what the other one has left.
    take("", "fit-content");
    take(`${shown.offsetHeight}px`, `${shown.offsetWidth}px`);
  }
}

function takeSizes(formats: Formats, sizes: Record<string, number>): void {
  for (const name in sizes) formats[name] = `${sizes[name]}px`;
}
