/**
 * The rules that the heat map writes into the page beside its style sheet: sizes that no other rule may change. The texts
 * on the map shrink as the map's other lengths do; the editor's sizes stay.
 */
import { convertDPI } from "./dimensions";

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

const scaled = TEXTS.replace(/\d+(?=pt)/g, (size) => String(convertDPI(Number(size))));

export const STYLE_RULES = (EDITOR + scaled).replace(/(?=[;}])/g, " !important");
