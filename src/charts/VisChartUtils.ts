/** The drawing operations of all canvas charts under one name, as charts and plug-ins reach them. */
import { publish } from "../core/root";
import { css } from "../widgets/css";
import { getAncestorBgColor, getColor, getRGBWithOpacity, isLightColor, rgb2rgbStr, rgbaStr2rgba } from "./colors";
import { convertRawValueToMilliseconds } from "./dates";
import {
  getMasterYValue,
  getPointDistanceSquare,
  getSeriesIndexAndYValue,
  getTouchXYOnWidget,
  getYValue,
  positionTooltip,
} from "./geometry";
import { addDataLabel, addLabel, getLabelWidthForMargin, translateCSS } from "./labels";
import {
  animateLineSet,
  drawLineArea,
  drawLineAreaWithSplit,
  drawLineSet,
  drawLineSetWithSplit,
  drawStartEndPoints,
  fillLinesArea,
  getMinYPosition,
} from "./lines";
import {
  drawArc,
  drawHalfRoundedRectangle,
  drawHighlightLine,
  drawRectangle,
  drawRoundRect,
  fillBackground,
  fillMasterChartBackground,
} from "./shapes";
import {
  getComputedFontStyle,
  getLen,
  getLen2,
  splitWordIfTooLong,
  splitWordIfTooLong2,
  truncateDivContent,
  truncateTextToLine,
  truncateTextToLineWithWordWrap,
  truncateTextToLineWithWordWrap2,
} from "./textFitting";

/**
 * Callers name the properties in mixed spellings, while `setProperty` needs the hyphenated one.
 * "font" is missing here because it is handled apart; an unlisted name changes nothing.
 */
const LENGTHS: Record<string, string> = { fontSize: "font-size", height: "height", "line-height": "line-height" };

/** Multiplies the element's size, line height or font. */
function changeElementSize(element: HTMLElement, property: string, factor: number): void {
  const style = css.getComputedStyle(element);
  // `parseInt` cuts the fraction before multiplying: "13.6px" times 1.5 is 13 * 1.5 = 19.5,
  // rounded to 20px. A value without a number, such as "normal", gives "NaNpx", which the browser
  // ignores, so the old style stays.
  const scaled = (length: string) => `${Math.round(Number.parseInt(length, 10) * factor)}px`;
  // The shorthand also resets what it doesn't name, such as the line height and the slant.
  if (property === "font") element.style.font = `${style.fontWeight} ${scaled(style.fontSize)} ${style.fontFamily}`;
  const length = LENGTHS[property];
  // Starts from the computed value but writes an inline style, so repeated calls multiply: a
  // factor of 2 applied twice gives four times the size.
  if (length) element.style.setProperty(length, scaled(style.getPropertyValue(length)));
}

/**
 * Line charts call these through their `utils` and pass themselves as the chart, so the keys and
 * the order of arguments are a contract. The factor of 1 below leaves whatever is multiplied with
 * it unchanged.
 */
export const VisChartUtils = publish("zorvquib.VisChartUtils", {
  changeElementSize,

  fillBackground,
  fillMasterChartBackground,
  drawRectangle,
  drawArc,
  drawRoundRect,
  drawHalfRoundedRectangle,
  drawHighlightLine,

  drawLineSet,
  drawLineSetWithSplit,
  drawLineArea,
  drawLineAreaWithSplit,
  drawStartEndPoints,
  fillLinesArea,
  animateLineSet,
  getMinYPosition,

  addLabel,
  addDataLabel,
  getLabelWidthForMargin,
  translateCSS,

  getYValue,
  getMasterYValue,
  getSeriesIndexAndYValue,
  getTouchXYOnWidget,
  getPointDistanceSquare,
  positionTooltip,
  /** Whoever draws a chart from outside multiplies with it. */
  getScreenZoomFactor: () => 1,

  rgb2rgbStr,
  rgbaStr2rgba,
  getRGBWithOpacity,
  getColor,
  isLightColor,
  getAncestorBgColor,

  convertRawValueToMilliseconds,

  getLen,
  getLen2,
  getComputedFontStyle,
  splitWordIfTooLong,
  splitWordIfTooLong2,
  truncateTextToLine,
  truncateTextToLineWithWordWrap,
  truncateTextToLineWithWordWrap2,
  truncateDivContent,
});
