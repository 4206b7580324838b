/** The elements of a time series, from its background up. */

import { TOUCH_MARK } from "../charts/touched";
import type { VisChart } from "../charts/VisChart";
import { type Class, defineMixin } from "../core/classes";
import { namedSlots } from "../widgets/namedSlots";

const LAYER = "position:absolute;top:0;left:0";
/** Moved by scrolling. */
const MOVED = "zorvquib-timeseries-animation-canvas";
const HOLDER = `${LAYER};overflow:hidden`;

const COVER_CLASS = "zorvquib-master-cover-span";
const HANDLE_CLASS = "zorvquib-timeseries-master-span";
const MESSAGE_CLASS = "zorvquib-message";

const markupString = `<div id="{@id}" class="zorvquib-Chart {@cssClass}" zorvAttach:mousedown,mouseup,mousemove,click
style="position:absolute;left:{@left}px;top:{@top}px;z-index:{@zIndex};width:{@width}px;height:{@height}px;transition:none;transform:translate3d(0,0,0)"
><canvas data-slot="canvas" style="${LAYER}"></canvas
><div data-slot="axesDiv"></div
><div data-slot="itemsContainerNode" style="${HOLDER}"><div data-slot="animationCanvasDiv" class="${MOVED}"></div></div
><div data-slot="xLabelsDivContainer" style="${HOLDER}"><div data-slot="xLabelsDiv" class="${MOVED}"></div></div
><canvas data-slot="highlightCanvas" style="${LAYER}"></canvas
><div data-slot="tooltip"></div
><div data-slot="timeSelectorDiv"></div
><div data-slot="legendBarDiv"></div
><div data-slot="loadingMsg" class="zorvquib-loading-msg"></div
><canvas data-slot="masterCanvas" class="zorvquib-master-canvas"></canvas
><div data-slot="masterParentDiv" class="zorvquib-master-parent-div"
><span data-slot="leftCover" class="${COVER_CLASS}" style="left:0"></span
><div data-slot="masterSlider" class="zorvquib-master-slider-div" ${TOUCH_MARK}="MS"
><div data-slot="sliderBody" class="zorvquib-master-slider-div-top"></div
><div data-slot="leftHandle" class="${HANDLE_CLASS}" style="left:0" ${TOUCH_MARK}="L"></div
><div data-slot="rightHandle" class="${HANDLE_CLASS}" style="right:0" ${TOUCH_MARK}="R"></div></div
><span data-slot="rightCover" class="${COVER_CLASS}" style="right:0"></span></div
><div data-slot="sliderTooltip" class="quib-slider-tooltip"
><div data-slot="sliderTooltipText" class="timeseries-slider-tooltip"></div
><div data-slot="sliderTooltipPointer" class="quib-slider-tooltip-pointer"></div></div
><div data-slot="legendTooltip" class="quib-legend-tooltip"></div
><span data-slot="textSpan" class="quib-measuring-span"></span
><div data-slot="infoWindowAnchor" class="quib-info-window-anchor"></div
><div data-slot="errorMsg" class="${MESSAGE_CLASS}"></div></div>`;

export const _HasTimeSeriesMarkup = defineMixin(
  "zorvquib._HasTimeSeriesMarkup",
  <S extends Class<VisChart>>(Super: S) =>
    class extends Super {
      override markupString = markupString;
      override markupSlots = namedSlots(markupString);

      /** The ground of the detail chart. Nothing is drawn on it, so that it takes no memory. */
      declare canvas: HTMLCanvasElement;
      /** Holds the axes and the horizontal grid lines. */
      declare axesDiv: HTMLElement;
      /** Clips the lines, which `animationCanvasDiv` moves. */
      declare itemsContainerNode: HTMLElement;
      declare animationCanvasDiv: HTMLElement;
      /** Clips the x labels, which `xLabelsDiv` moves. */
      declare xLabelsDivContainer: HTMLElement;
      declare xLabelsDiv: HTMLElement;
      declare highlightCanvas: HTMLCanvasElement;
      declare tooltip: HTMLElement;
      declare timeSelectorDiv: HTMLElement;
      declare legendBarDiv: HTMLElement;
      declare loadingMsg: HTMLElement;
      declare masterCanvas: HTMLCanvasElement;
      declare masterParentDiv: HTMLElement;
      declare leftCover: HTMLElement;
      declare masterSlider: HTMLElement;
      declare sliderBody: HTMLElement;
      declare leftHandle: HTMLElement;
      declare rightHandle: HTMLElement;
      declare rightCover: HTMLElement;
      declare sliderTooltip: HTMLElement;
      declare sliderTooltipText: HTMLElement;
      declare sliderTooltipPointer: HTMLElement;
      declare legendTooltip: HTMLElement;
      /** Hidden; texts are measured in it. */
      declare textSpan: HTMLElement;
      /** Lies over the selected point, where the phone opens an information window. */
      declare infoWindowAnchor: HTMLElement;
      declare errorMsg: HTMLElement;
    },
);
