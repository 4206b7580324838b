/** The image layout on devices: a cell for each map, in a table that scrolls and zooms. */

import { type Props, scriptClass } from "../core/classes";
import { publisher, type Subscription } from "../core/publisher";
import { string } from "../core/util/string";
import type { ValueCell } from "../models/gridData";
import { slot } from "../widgets/slot";
import type { TouchesBeginEvent } from "../widgets/touch/touchManager";
import { touchManager } from "../widgets/touch/touchManager";
import { AndroidBaseMultipleImageLayoutPrototype } from "./AndroidBaseMultipleImageLayoutPrototype";
import { CONSTANTS } from "./constants";
import { AndroidBaseImageLayout } from "./map/AndroidBaseImageLayout";
import type { AndroidBaseImageLayoutPrototype as ImageMap } from "./map/AndroidBaseImageLayoutPrototype";
import { AndroidWidgetMatrix } from "./matrix/AndroidWidgetMatrix";

/**
 * Supplies what the base class leaves open: the markup, the table, and the cells with their titles
 * and maps. The table calls createUnitChart for a new cell, updateUnitChart when its place or size
 * changes and handleDroppedChart when it lets one go. Maps are kept in miniCharts by row and
 * column, so a cell built again gets its old map back. sizeCell and sizeMap share the same border
 * and title height, which keeps a map inside its cell. Bubble colours are read from the style
 * sheet through a hidden element.
 */
const { CHART_BORDER_WIDTH, THEME, BUBBLE_COLOR } = CONSTANTS;
/** Kinds of thresholds that have a style. */
const STYLED = [2, 4];

@scriptClass("zorvquib.AndroidVisMap")
export class AndroidVisMap extends AndroidBaseMultipleImageLayoutPrototype {
  override isTablet = true;
  declare cssDiv: HTMLElement;
  /**
   * Subscriptions of the current rendering; detachListeners ends them and empties the list.
   */
  private touchListeners: Subscription[] = [];
  override markupString =
    `<div id="{@id}" class="scrollBarParent {@cssClass}" style="position:absolute;left:{@left}px;top:{@top}px;width:{@width}px;height:{@height}px;z-index:{@zIndex}" zorvAttach:mousewheel>` +
    `<div class="quib-loading" style="display:none;position:relative;z-index:2"><div class="quib-loading-text" style="height:{@loadingIndicatorDivHeight}px;line-height:{@loadingIndicatorDivHeight}px;width:{@loadingIndicatorDivWidth}px;font-size:{@loadingIndicatorFontSize}px">Loading...</div></div>` +
    `<div style="display:none;position:absolute;top:35%;text-align:center;overflow-wrap:anywhere;z-index:3"></div>` +
    `<div style="display:none"></div></div>`;
  /**
   * Slots go by the place of an element among its siblings, so they have to change together with
   * the order of the markup. The second one is the first child of the first element.
   */
  override markupSlots: Record<string, (this: any) => any> = {
    loadingIndicator: slot(0),
    loadingIndicatorTextDiv: slot(0, 0),
    errorMessage: slot(1),
    cssDiv: slot(2),
  };

  override attachListeners(): void {
    super.attachListeners();
    // Handlers are given by name and looked up on this widget, so renaming one of the methods
    // means changing its string too.
    this.touchListeners = [
      touchManager.attachEventListener("fullScreenStateChange", this.id, "adjustWidgetOffsets"),
      touchManager.attachEventListener("touchesBegin", this.id, "hideTooltipFor"),
    ];
  }

  override detachListeners(): void {
    super.detachListeners();
    // The list is empty if the rendering ended with an error message before listeners were
    // attached, and then nothing happens here.
    for (const one of this.touchListeners) publisher.unsubscribe(one);
    this.touchListeners = [];
  }

  /** A finger elsewhere takes the tooltip away. */
  hideTooltipFor({ touch }: TouchesBeginEvent): void {
    // An event without a touch leaves the tooltip alone.
    if (touch && !this.isTouchedOnWidget(touch)) this.hideTooltip();
  }

  // The table

  createBaseImageLayout(config: Props): AndroidBaseImageLayout {
    return new AndroidBaseImageLayout(config);
  }

  override createWidgetMatrix(props: Props): AndroidWidgetMatrix {
    return new AndroidWidgetMatrix(props);
  }

  /**
   * The grid and the cell size must be settled first, as they are copied here. Cells are cut down
   * to whole pixels, so 133.7 becomes 133.
   */
  override createPropsForImageLayoutTable(): Props {
    return {
      placeholder: this.createPlaceholder(),
      left: 0,
      top: 0,
      width: this.getWidth(),
      height: this.getHeight(),
      nRows: this.finalRowCnt,
      nCols: this.finalColCnt,
      // All cells are alike: one that was measured only when it comes into view would move the others under the finger.
      fixWidth: true,
      fixHeight: true,
      chartW: Math.floor(this.cellWidth),
      chartH: Math.floor(this.cellHeight),
      borderW: CHART_BORDER_WIDTH,
      APIOwner: this,
      manager: this.manager,
    };
  }

  override miniChartResizedCallback(event?: object): void {
    super.miniChartResizedCallback(event);
    // The radius is changed in place, so the factors of successive resizes add up: 10 becomes 15
    // after 1.5 and 30 after a further 2.
    if (this.bubbleSizeParas) this.bubbleSizeParas.maxRadius *= this.imageLayoutTable!.relScaleFactor;
  }

  private get look(): string {
    return this.themeMode === THEME.LIGHT ? "light" : "dark";
  }

  override createUnitChart(width: number, height: number, top: number, left: number, row: number, column: number) {
    const cell = document.createElement("div");
    // mapIn reads these two attributes to get from a cell back to its map.
    cell.setAttribute("row", `${row}`);
    cell.setAttribute("col", `${column}`);
    // The grid may have more cells than maps. With 5 maps in 2 rows of 3, row 1 and column 2 is
    // number 5, so that cell stays bare and has no map.
    if (row * this.finalColCnt + column >= this.miniChartCount) return cell;
    const isLast = [row === this.finalRowCnt - 1 && "bottom", column === this.finalColCnt - 1 && "right"];
    // Has to be set before sizeCell, which looks for right and bottom among the classes.
    cell.className = ["subImageLayout-subParent", this.look, ...isLast].filter(Boolean).join(" ");
    if (this.hasMultiAttr) {
      const title = document.createElement("div");
      title.className = `subImageLayout-title ${this.look}`;
      // Entities in the name are decoded, and as textContent the result shows as plain characters
      // even where it looks like markup.
      title.textContent = string.decodeHtmlString(this.getSubTitle(row, column));
      // The title has to be the first child, because sizeCell finds it by that place.
      cell.append(title);
    }
    this.sizeCell(cell, width, height, top, left);
    // A map made for this cell before is used again, with what it has already loaded.
    const map = this.getMiniChart(row, column) ?? this.newMap(row, column);
    this.sizeMap(map, width, height);
    cell.append(map.domNode!);
    return cell;
  }

  private newMap(row: number, column: number): AndroidBaseImageLayout {
    const map = this.createBaseImageLayout({
      totalWidget: this,
      mapFileIndex: row * this.finalColCnt + column,
      model: this.modelData,
      controller: this.controller,
      xtabModel: this.xtabModel,
      CONSTANTS,
    });
    // Stored at once, so that getMiniChart finds this map the next time the cell is built.
    (this.miniCharts[row] ??= {})[column] = map;
    map.parent = this.imageLayoutTable;
    // The selection belongs to one map only; the one whose index it names becomes the current one.
    if (this.currSelectedObj && map.mapFileIndex === this.modelData?.selection?.map) {
      this.currSelectedObjMiniChart = map;
    }
    return map;
  }

  /** Pixels of the line between two cells; a single map has none. */
  private get border(): number {
    return this.hasMultiAttr ? CHART_BORDER_WIDTH : 0;
  }

  /** Whole pixels, or the map under it would be blurred. */
  private get titleHeight(): number {
    return Math.round(this.subTitleHeight);
  }

  private sizeCell(cell: HTMLElement, width: number, height: number, top: number, left: number): void {
    const { border, titleHeight, subTitleFontSize, subTitlePadding } = this;
    // The last column and the last row have no line after them, so their cells keep the full width
    // or height.
    const w = cell.classList.contains("right") ? width : width - border;
    const h = cell.classList.contains("bottom") ? height : height - border;
    Object.assign(cell.style, { width: `${w}px`, height: `${h}px`, top: `${top}px`, left: `${left}px` });
    // A single map has no title, and its first child would be the map itself.
    if (!this.hasMultiAttr) return;
    Object.assign((cell.firstElementChild as HTMLElement).style, {
      height: `${titleHeight}px`,
      lineHeight: `${titleHeight}px`,
      fontSize: `${subTitleFontSize}px`,
      padding: `0 ${subTitlePadding}px`,
    });
  }

  /** A map of another size is rendered anew, and draws what it has when the table asks for it. */
  private sizeMap(map: ImageMap, width: number, height: number): void {
    // The line is taken off in the last row and column too, so that the maps are all the same
    // size. A cell of 300 by 200 with a line of 1 and a title of 30 leaves a map of 299 by 169,
    // starting at 30.
    const size = {
      width: width - this.border,
      height: height - this.titleHeight - this.border,
      top: this.titleHeight,
    };
    const isSame = map.width === size.width && map.height === size.height && map.top === size.top;
    // A rendered map of the right size is left alone, which spares a new rendering whenever a cell
    // is built again.
    if (map.hasRendered && isSame) return;
    // Comes before refresh or render, so that they work with the new size.
    Object.assign(map, size);
    if (map.hasRendered) map.refresh();
    else map.render();
  }

  override updateUnitChart(cell: HTMLElement, width: number, height: number, top: number, left: number): void {
    const map = this.mapIn(cell);
    // Spare cells have no map to update. While the table is being scrolled nothing is resized, as
    // rendering maps anew would hold up the movement.
    if (!map || this.imageLayoutTable!.beingScrolled) return;
    const isSame = cell.style.left === `${left}px` && cell.style.top === `${top}px`;
    if (isSame && map.width === width - this.border && map.top === this.titleHeight) return;
    this.sizeCell(cell, width, height, top, left);
    this.sizeMap(map, width, height);
  }

  /** Cells stay in the page. The pictures of many maps would take more memory than a phone has. */
  override handleDroppedChart(_canvas: HTMLElement, cell: HTMLElement): void {
    // Only a cell that is far away loses its picture; one dropped nearby keeps it for a quick
    // return. The map itself stays in miniCharts.
    if (this.imageLayoutTable!.isFar(cell)) this.mapIn(cell)?.forgetPicture();
  }

  // Colours

  override getBgColorFromCss({ ty, ti }: ValueCell, column: number): string | null {
    const { css, th } = this.modelData ?? {};
    // The type has to be one of STYLED; then ti picks the threshold within the list of this
    // column. A type of 3, or a ti without an entry, gives null in the end.
    const threshold: any = STYLED.includes(Number(ty)) ? th?.[column]?.[Number(ti)] : undefined;
    const name = threshold?.udbg === 1 ? css?.[threshold.cni]?.n : undefined;
    if (!name) return null;
    // The colour is known only to the style sheet, so the hidden element takes on the class and
    // the browser is asked for the result. The element has to be in the page for that.
    this.cssDiv.className = name;
    return getComputedStyle(this.cssDiv).backgroundColor;
  }

  /**
   * Gives a colour for each line, by the place of the line. A negative column, meaning there is
   * none, gives an empty object.
   */
  override calculateAllBubblesColor(column: number): Record<number, string> {
    if (column < 0) return {};
    const plain = BUBBLE_COLOR[this.themeMode === THEME.LIGHT ? "NO_COLORBY_LIGHT_THEME" : "NO_COLORBY_DARK_THEME"]!;
    const colors = this.lines.map(({ items }) => {
      const cell = items?.[column];
      // Both a missing cell and a cell without a threshold colour end up with the plain colour of
      // the theme.
      return (cell && this.getBgColorFromCss(cell, column)) ?? plain;
    });
    return Object.fromEntries(colors.entries());
  }
}
