/** The elements of the heat map, and the rules that it writes into the page for them. */
import { plainPixel } from "../../core/density";
import { slot } from "../../widgets/slot";
import { convertDPI } from "./dimensions";

export const markupSlots = {
  canvasOuterContainer: slot(".heatmap-canvas-outer-container"),
  canvasContainer: slot(".heatmap-canvas-container"),
  scrollNode: slot(".heatmap-scroll-node"),
  canvas: slot(".heatmap-canvas"),
  selectionHighlightBox: slot(".heatmap-selection-highlight-box"),
  legend: slot(".heatmap-legend"),
  sizeLegend: slot(".heatmap-size-legend"),
  sizeLegendTitle: slot(".heatmap-size-legend-title"),
  sizeLegendLabel: slot(".heatmap-size-legend-label"),
  colorLegend: slot(".heatmap-color-legend"),
  colorLegendTitle: slot(".heatmap-color-legend-title"),
  colorLegendLabel: slot(".heatmap-color-legend-label"),
  colorLegendBand: slot(".heatmap-color-legend-band"),
  legendTooltip: slot(".heatmap-color-legend-tooltip"),
  editorButton: slot(".heatmap-editor-button"),
  waitIcon: slot(".quib-overlay-wait"),
  infoBoxPuppet: slot(".heatmap-info-box-puppet"),
  cssDiv: slot(".heatmap-css"),
};

const mapMarkup = `
<div class="heatmap-canvas-outer-container"
  style="padding:{@LayoutProperties.Padding}px;width:{@heatMapSize.w}px;height:{@heatMapSize.h}px">
  <div id="{@id}-heatmap-canvas-container" class="heatmap-canvas-container"
    style="left:{@LayoutProperties.Padding}px;top:{@LayoutProperties.Padding}px;width:{@heatMapSize.w}px;height:{@heatMapSize.h}px">
    <div class="heatmap-scroll-node"><div class="heatmap-canvas"></div><div
      class="heatmap-selection-highlight-box heatmap-round-corner" style="border-width:{@highlightBoxWidth}px"></div></div>
  </div>
</div>`;

const legendMarkup = `
<div class="heatmap-legend"
  style="left:{@legendSize.x}px;top:{@legendSize.y}px;width:{@legendSize.w}px;height:{@legendSize.h}px">
  <div class="heatmap-size-legend">
    <div class="heatmap-size-legend-title">Rectangle Size:</div>
    <div id="{@id}-color-legend-ticker" class="heatmap-size-legend-label"></div>
  </div>
  <div class="heatmap-color-legend">
    <div class="heatmap-color-legend-title">Rectangle Color:</div>
    <table class="heatmap-color-legend-label" cellpadding="4"><tbody><tr><td
      class="heatmap-color-legend-label-td"></td></tr></tbody></table>
    <div class="heatmap-color-legend-band-box">
      <canvas id="{@id}-color-legend-band" class="heatmap-color-legend-band"></canvas>
      <div id="{@id}-legend-tooltip" class="heatmap-color-legend-tooltip"></div>
    </div>
  </div>
  <div id="{@id}-editor-div" class="heatmap-editor-button"
    style="min-width:{@LayoutProperties.EditButtonWidth}px;height:{@LayoutProperties.EditButtonHeight}px;right:{@LayoutProperties.EditButtonRight}px"></div>
</div>`;

const waitMarkup = `
<div class="quib-overlay-wait">
  <div class="overlay"></div>
  <div class="heatmap-wait-box"
    style="width:{@LayoutProperties.WaitIconWidth}px;height:{@LayoutProperties.WaitIconHeight}px">
    <div style="margin:{@LayoutProperties.WaitIconMargin}px;font-size:{@LayoutProperties.WaitIconFontSize}pt">{@en@waitIconString}</div>
  </div>
</div>`;

export const markupString = `<div id="{@id}" class="zorvquib-{@cssClass}" zorvAttach:mousedown,mouseup,mousemove,click
  style="position:absolute;left:{@left}px;top:{@top}px;width:{@width}px;height:{@height}px;z-index:{@zIndex};background:#333333"
>${mapMarkup}${legendMarkup}${waitMarkup}
<div class="heatmap-info-box-puppet"></div>
<div id="{@id}-css" class="heatmap-css"></div>
</div>`;

/**
 * Beside the style sheet stand sizes that no other rule may change: those of the editor, and of the texts on the map, which
 * shrink as the map's other lengths do.
 */
const EDITOR = `
.heatmap-popup-panel-title{font-size:22pt;height:65px}
.heatmap-gray-label{padding-bottom:7px;font-size:14pt;height:32px;padding-left:22px;line-height:40px}
.heatmap-tree-text{font-size:18pt;line-height:65px}
.heatmap-tree-div{font-size:18pt;line-height:40px}
.heatmap-tree-button{font-size:16pt}
.heatmap-apply-button>.zorvquib-Button-text{font-size:14pt;line-height:24px;height:24px}
.heatmap-tree.root>.heatmap-tree-div>div{font-size:14pt;line-height:40px;height:40px}`;

const TEXTS = `
.heatmap-one-level-1{font-size:14pt}
.heatmap-multi-level-1{font-size:24pt}
.heatmap-two-level-2{font-size:14pt}
.heatmap-multi-level-2{font-size:20pt}
.heatmap-multi-level-3{font-size:10pt}
.heatmap-size-legend{font-size:12pt}
.heatmap-color-legend{font-size:12pt}
.heatmap-color-legend-label{font-size:10pt}
.heatmap-color-legend-tooltip{font-size:12pt}
.heatmap-legend{font-size:12pt}
.heatmap-editor-button{font-size:12pt}
.heatmap-tooltip-gray-bold{font-size:14pt}
.heatmap-tooltip-gray{font-size:14pt}
.heatmap-tooltip-black-bold{font-size:14pt}
.heatmap-tooltip-black{font-size:14pt}`;

const scale = (rules: string, by: (size: number) => number) =>
  rules.replace(/\d+(?=p[tx])/g, (size) => String(by(Number(size))));

export const STYLE_RULES = (scale(EDITOR, (size) => size * plainPixel()) + scale(TEXTS, convertDPI)).replace(
  /(?=[;}])/g,
  " !important",
);
