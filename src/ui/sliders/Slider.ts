/**
 * A bar over a row of items. With one handle it chooses one item; with `multiSelect` the bar has a handle at each end and
 * chooses all items that it covers. While it is dragged, a pale copy follows the pointer and the bar itself snaps.
 */

import { mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { clamp } from "../../core/util/number";
import { beginningOf, string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _ListSelections, type Indices } from "../lists/_ListSelections";
import { DnDComponent } from "./DnDComponent";

/** How the orientation names what runs along the bar. */
const AXES = {
  horizontal: { posCssP: "left", lenCssP: "width", lenP: "clientWidth", opPosCssP: "top", offsetP: "clientX" },
  vertical: { posCssP: "top", lenCssP: "height", lenP: "clientHeight", opPosCssP: "left", offsetP: "clientY" },
} as const;

/** What differs between one handle and two. Positions are in pixels. */
export interface SliderType {
  /** The pixels of one item. */
  getUnit(): number;
  /** The items that a bar over these pixels stands for. */
  calcMinMax(start: number, end: number): { min: number; max: number };
  /** Where the bar belongs; its length only where it has one of its own. */
  place(): { start: number; length?: number };
}

/** What a drag began with. */
export interface DragStart {
  /** Where the bar began. */
  tP: number;
  /** How far it can go. */
  sL: number;
  /** How long it was. */
  contL: number;
  /** Where the pointer was. */
  offset: number;
  /** The element under it. */
  td: HTMLElement;
  /** How many items were chosen. */
  count: number;
}

interface Bar {
  node: HTMLElement;
  front: Element;
  thumb: Element;
  end: Element;
}
const barOf = (node: HTMLElement): Bar => {
  const [front, thumb, end] = [...node.children] as [Element, Element, Element];
  return { node, front, thumb, end };
};

/** The characters of a name that the tooltip shows. */
const SHOWN_NAME = 20;

@scriptClass("zorvquib.Slider")
export class Slider extends mix(Container, _ListSelections) {
  static SINGLE_HANDLE_WIDTH = 11;
  static SCROLLHANDLEWIDTH = 11;
  isHoriz = false;
  /** The first and the last chosen item. */
  min = 0;
  max = 0;
  /** Pixels for one handle, at 160 dots per inch; then those between bars, and of the border around the track. */
  thumbWidth = 11;
  gap = 1;
  cssBkBW = 1;
  /** The bar's place and length before the first paint. */
  start = "50px";
  length = "30px";
  override cssClass = "sc";
  clsType = "sc2";
  clsOrientation = "sc-v";
  override useRichTooltip = true;
  /** The document selector that the slider is part of. */
  docSelector?: any;
  dndNode!: HTMLElement;
  bgNode!: HTMLElement;
  sdcNode!: HTMLElement;
  frontNode!: HTMLElement;
  thumbNode!: HTMLElement;
  endNode!: HTMLElement;
  /** The pixels that the bar can use, and those of one item. */
  effectiveLength = 0;
  unit = 1;
  bgStyle = "";
  sdcStyle = "";
  barStyle = "";
  ghost?: Bar;
  initD?: DragStart;
  dnd!: DnDComponent;
  _stopPresses?: () => void;

  /** For owners: a drag ended or a press was no drag; `selItem` is the element that was pressed. */
  makeSelection?(info: { selItem: HTMLElement }): void;
  /** For owners: the selection changed. */
  onchange?(): void;

  override markupString =
    `<div id="{@id}" class="zorvquib-Slider {@cssClass} {@clsType} {@clsOrientation}" style="{@cssText}"><div>` +
    `<div class="bk" style="{@bgStyle}"></div><div class="sdc" style="position:absolute;{@sdcStyle}">` +
    `<div class="sd" style="{@barStyle}"><div class="t1"></div><div class="t2"></div><div class="t3"></div></div>` +
    `</div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    dndNode: slot(0),
    bgNode: slot(0, 0),
    sdcNode: slot(0, 1),
    containerNode: slot(0, 1, 0),
    frontNode: slot(0, 1, 0, 0),
    thumbNode: slot(0, 1, 0, 1),
    endNode: slot(0, 1, 0, 2),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onwidthChange(this: Slider, isFirstPaint) {
      Widget.widthMarkupMethod.call(this);
      if (!isFirstPaint) this.synchronizeSlider();
    },
    onheightChange(this: Slider, isFirstPaint) {
      Widget.heightMarkupMethod.call(this);
      if (!isFirstPaint) this.synchronizeSlider();
    },
  };

  get axis(): (typeof AXES)[keyof typeof AXES] {
    return this.isHoriz ? AXES.horizontal : AXES.vertical;
  }

  get typeHelper(): SliderType {
    return this.multiSelect ? this.range : this.single;
  }

  private get single(): SliderType {
    const { unit } = this;
    return {
      getUnit: () => (this.items.length > 1 ? this.effectiveLength / (this.items.length - 1) : 1),
      calcMinMax: (start, end) => {
        const at = clamp(Math.round((start + end) / unit / 2) || 0, 0, Math.max(this.items.length - 1, 0));
        return { min: at, max: at };
      },
      place: () => ({ start: Math.min(Math.round(this.min * unit), this.effectiveLength) }),
    };
  }

  private get range(): SliderType {
    const { unit } = this;
    return {
      getUnit: () => this.effectiveLength / Math.max(this.items.length, 1),
      calcMinMax: (start, end) => ({ min: Math.floor(start / unit + 0.5), max: Math.floor(end / unit - 0.5) }),
      place: () => ({
        start: this.min * unit,
        length: Math.max(Math.round((this.max - this.min + 1) * unit - this.gap), 0),
      }),
    };
  }

  override init(props?: Props): void {
    super.init(props);
    this.dnd = new DnDComponent({
      target: this,
      afterDragStart: this.initDrag,
      duringDrag: this.ondrag,
      afterDragEnd: this.ondrop,
      afterDragCancel: this.cancelDrag,
    });
  }

  override preBuildRendering(): boolean | void {
    if (!this.multiSelect) this.clsType = "sc1";
    if (this.isHoriz) this.clsOrientation = "sc-h";
    this.synchronizeSlider();
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    if (this.items.length < 2) return;
    const press = (event: Event) => {
      if (!this.enabled || (event as MouseEvent).button) return;
      event.stopPropagation();
      this.dnd.press(event);
    };
    const { dndNode } = this;
    for (const type of ["mousedown", "touchstart"]) dndNode.addEventListener(type, press, { passive: true });
    this._stopPresses = () => {
      for (const type of ["mousedown", "touchstart"]) dndNode.removeEventListener(type, press);
    };
  }

  override unrender(keepDom?: boolean): void {
    this._stopPresses?.();
    this._stopPresses = undefined;
    this.dnd?.release();
    this.ghost = this.initD = undefined;
    this.min = 0;
    this.max = Math.max((this.items?.length ?? 0) - 1, 0);
    super.unrender(keepDom);
  }

  /** Brings lengths, chosen items and the bar in line with the slider's size and selection. */
  synchronizeSlider(): void {
    const { posCssP, lenCssP, opPosCssP } = this.axis;
    const length = Number.parseFloat(this[lenCssP] ?? "");
    const reserved = Math.round(this.thumbWidth * plainPixel()) * (this.multiSelect ? 2 : 1);
    const title = this.isHoriz ? 0 : Number.parseFloat(this.docSelector?.fmts?.ttl?.height) || 0;
    this.effectiveLength = length ? Math.max(length - reserved - title, 0) : 0;
    if (length) {
      const background = { [lenCssP]: `${Math.max(length - 2 * this.cssBkBW, 0) - title}px` };
      const track = {
        [lenCssP]: `${this.effectiveLength}px`,
        [posCssP]: `${Math.round(reserved / 2)}px`,
        [opPosCssP]: "0",
      };
      if (this.bgNode) {
        Object.assign(this.bgNode.style, background);
        Object.assign(this.sdcNode.style, track);
      } else {
        this.bgStyle = css.getCssTextFromObj(background);
        this.sdcStyle = css.getCssTextFromObj(track);
      }
    }
    this.readSelection();
    this.unit = this.typeHelper.getUnit();
    if (this.hasRendered) this.updateThumb();
    else this.preUpdateThumb();
  }

  /** Without a selection the chosen items stay as they are. */
  private readSelection(): void {
    const chosen = Object.keys(this.selectedIndices as Indices).map(Number);
    if (!chosen.length) return;
    this.min = Math.min(...chosen);
    this.max = Math.max(...chosen);
  }

  private barStyles(): Record<string, string> {
    const { posCssP, lenCssP } = this.axis;
    const { start, length } = this.typeHelper.place();
    this.start = `${start}px`;
    if (length !== undefined) this.length = `${length}px`;
    return { [posCssP]: this.start, ...(length !== undefined && { [lenCssP]: this.length }) };
  }

  /** Writes the bar's place into the markup that is about to be built. */
  preUpdateThumb(): void {
    this.barStyle = css.getCssTextFromObj(this.barStyles());
  }

  updateThumb(): void {
    if (this.containerNode) Object.assign(this.containerNode.style, this.barStyles());
  }

  // Dragging

  initDrag(_point: any): void {
    const { posCssP, lenP, offsetP } = this.axis;
    const bar = this.containerNode!;
    this.configureGhost(true);
    const { startE } = this.dnd;
    this.initD = {
      tP: Number.parseFloat(bar.style[posCssP]) || 0,
      sL: this.effectiveLength,
      contL: this.multiSelect ? bar[lenP] : 0,
      offset: startE[offsetP],
      td: startE.target,
      count: this.max - this.min + 1,
    };
  }

  /** Shows the pale copy over the bar, or hides it. */
  configureGhost(show: boolean): void {
    if (show && !this.ghost) {
      const node = this.containerNode!.cloneNode(true) as HTMLElement;
      css.addClass(node, "gh");
      this.sdcNode.append(node);
      this.ghost = barOf(node);
    }
    if (!this.ghost) return;
    const { posCssP, lenCssP } = this.axis;
    const { style } = this.ghost.node;
    const from = this.containerNode!.style;
    style.display = show ? "" : "none";
    style[posCssP] = from[posCssP];
    style[lenCssP] = from[lenCssP];
  }

  ondrag(point: any): void {
    const { initD, ghost, unit, typeHelper } = this;
    if (!initD || !ghost) return;
    const { posCssP, lenCssP, offsetP } = this.axis;
    const { tP, sL, contL, offset, td, count } = initD;
    const delta = point[offsetP] - offset;
    const last = this.items.length - 1;
    const isOn = (part: Element) => part.contains(td);
    let { min, max } = this;
    if (isOn(this.thumbNode) || isOn(ghost.thumb)) {
      const start = clamp(tP + delta, 0, sL - contL);
      ghost.node.style[posCssP] = `${start}px`;
      ({ min, max } = typeHelper.calcMinMax(start, start + contL));
      // The bar keeps the number of items that it covers.
      if (this.multiSelect) {
        min = clamp(min, 0, last + 1 - count);
        max = min + count - 1;
      }
    } else if (isOn(this.frontNode) || isOn(ghost.front)) {
      const start = clamp(tP + delta, 0, tP + contL);
      ghost.node.style[posCssP] = `${start}px`;
      ghost.node.style[lenCssP] = `${clamp(contL - delta, 0, tP + contL)}px`;
      min = Math.min(Math.floor(start / unit + 0.5), max);
    } else if (isOn(this.endNode) || isOn(ghost.end)) {
      const length = clamp(contL + delta, 0, sL - tP);
      ghost.node.style[lenCssP] = `${length}px`;
      max = Math.max(Math.min(Math.floor((tP + length) / unit - 0.5), last), min);
    } else return;
    if (min !== this.min || max !== this.max) {
      this.min = min;
      this.max = max;
      this.updateThumb();
    }
    this.showSliderTooltip();
  }

  ondrop(): void {
    const { initD } = this;
    if (!initD) return;
    this.initD = undefined;
    this.updateThumb();
    this.configureGhost(false);
    this.hideTooltip();
    this.makeSelection?.({ selItem: initD.td });
    const chosen: number[] = [];
    for (let index = Math.max(this.min, 0); index <= this.max; index++) if (index in this.items) chosen.push(index);
    this.select(chosen);
  }

  /** The press was no drag. */
  cancelDrag(_point?: any): void {
    this.makeSelection?.({ selItem: this.dnd.startE.target });
  }

  /** Shows the change; runs before the owner hears of it. */
  preselectionChange(): void {
    const chosen = Object.keys(this.selectedIndices as Indices).map(Number);
    this.set("max", chosen.length ? Math.max(...chosen) : this.items.length - 1);
    this.set("min", chosen.length ? Math.min(...chosen) : 0);
    this.updateThumb();
    this.onchange?.();
  }

  // Tooltip

  /** The name as the tooltip shows it. */
  getItemTooltip(item: any): string {
    const name = string.decodeHtmlString(`${item?.n ?? ""}`);
    return `'${name.length > SHOWN_NAME ? `${beginningOf(name, SHOWN_NAME)}...` : name}'`;
  }

  override updateTooltipConfig(_event?: DomEvent): void {
    const { items, min, max, isHoriz } = this;
    const first = this.getItemTooltip(items[min] ?? items[0]);
    const last = this.getItemTooltip(items[max] ?? items.at(-1));
    const text = min === max ? first : `${desc(146, "From:")} ${first} ${desc(2665, "To:")} ${last}`;
    const bar = this.ghost && this.initD ? this.ghost.node : this.containerNode!;
    const { posCssP, opPosCssP } = this.axis;
    this.set("richTooltip", {
      refNode: this.domNode,
      contentNodeCssClass: "sc-tooltip",
      posType: isHoriz ? "BL" : "TR",
      [posCssP]: Number.parseFloat(bar.style[posCssP]) || 0,
      [opPosCssP]: 0,
      content: `<div>${string.toMarkup(text)}</div>`,
    });
  }

  /** While a drag runs the tooltip is there at once and stays. */
  private showSliderTooltip(): void {
    this.updateTooltipConfig();
    if (this.hasOpenTooltip) return;
    const delay = this.tooltipOpenDelay;
    this.tooltipOpenDelay = 0;
    this.showTooltip(null, window);
    this.tooltipOpenDelay = delay;
  }

  override hideTooltip(): void {
    if (!this.initD) super.hideTooltip();
  }
}
