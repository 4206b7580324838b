/** Numbers and colours of image layouts. Their maps get the table under the name `CONSTANTS`. */
import { plainPixel } from "../core/density";

const PIXEL = plainPixel();

const themed = (name: string, dark: string, light = dark) => ({
  [`${name}_DARK_THEME`]: dark,
  [`${name}_LIGHT_THEME`]: light,
});

const GRAY = "RGBA(129,129,129,0.8)";
const NONE = "RGBA(0,0,0,0)";

export const CONSTANTS = {
  MIN_WIDTH_OR_HEIGHT: 150 * PIXEL,
  MIN_DRAWING_INTERVAL: 40,
  CHART_BORDER_WIDTH: Math.round(PIXEL),
  SUB_TITLE_HEIGHT: 25 * PIXEL,
  SCROLL_BAR_WIDTH_HEIGHT: 15 * PIXEL,
  SCROLL_BAR_STATUS: { NONE: 0, VERTICAL: 1, HORIZONTAL: 2, BOTH: 4 },
  DISPLAY_MODE: { AUTOMATIC: "0", AREA: "1", BUBBLE: "2" },
  MARKER_TYPE: { UNDEFINED: 0, IMAGE: 1, BUBBLE: 2 },
  MAX_IMAGE_ICON_SIZE: { HEIGHT: 40 * PIXEL, WIDTH: 32 * PIXEL },
  SHAPE_FILE_TYPE: { UNDEFINED: 0, POLYGON: 1, POINT: 2 },
  DEBUG: { PERFORMANCE: false, LOG: false, TOUCH_WHILE_LOADING: false },
  THRESHOLD_TYPE: { UNDEFINED: 0, COLOR: 1, IMAGE: 2 },
  SIZE_MODE: { AUTOMATIC: "0", MANUAL: "1" },
  MAX_RATIO_LIMIT: { UP_LIMIT: 1, LOW_LIMIT: 0.01 },
  MAX_SIZE_DEFAULT_RATIO: { SCATTER: 0.3, AUTOMATIC: 0.3, MANUAL: 0.3 },
  THEME: { DARK: 0, LIGHT: 1 },
  DEFAULT_BG_COLOR: "#FFFFFF",
  ACTION_TYPE: { DRILLING: 1, SELECTOR: 2, HYPERLINK: 4 },
  POLYGON_COLOR: {
    ...themed("NO_ALT", "RGBA(139,139,139,0.8)", "RGBA(195,195,195,0.8)"),
    ...themed("NO_COLORBY", "RGBA(33,195,255,0.8)", "RGBA(112,168,207,0.8)"),
    ...themed("STROKE_COLOR", "#4C4C4C", "#FFFFFF"),
    ...themed("STROKE_COLOR_HOVER", "#FFFFFF", "#000000"),
    ...themed("STROKE_COLOR_LINKDRILL", "#FFFFFF", "#000000"),
    ...themed("STROKE_COLOR_SELECTED", "#FFFFFF", "#000000"),
    ...themed("STROKE_COLOR_SELECTED_HOVER", NONE),
  } as Record<string, string>,
  POLYGON_OPACITY: {
    NORMAL: 0.8,
    ABOVE_BG: 0.7,
    UNDER_BUBBLE: 1,
    HOVER: 0.5,
    LINKDRILL: 0.5,
    SELECTED_WITHOUT_BG: 1,
    SELECTED_WITH_BG: 0.7,
    UNSELECTED: 0.5,
    SELECTED_HOVER_WITH_BG: 0.7,
    SELECTED_HOVER_WITHOUT_BG: 1,
  },
  BUBBLE_COLOR: {
    ...themed("NO_COLORBY", "RGBA(33,195,255,0.8)", "RGBA(31,119,180,0.8)"),
    ...themed("STROKE_COLOR", GRAY),
    ...themed("STROKE_COLOR_HOVER", GRAY),
    ...themed("STROKE_COLOR_LINKDRILL", GRAY),
    ...themed("STROKE_COLOR_SELECTED", "RGBA(255,255,255,0.8)", "RGBA(0,0,0,0.8)"),
    ...themed("HIGHLIGHT_STROKE_COLOR", "#FFFFFF", "#000000"),
  } as Record<string, string>,
  BUBBLE_OPACITY: { NORMAL: 0.8, HOVER: 0.5, SELECTED: 1, LINKDRILL: 0.8 },
  ERROR_MSG_FONT_COLOR: { DARK_THEME: "#FFF", LIGHT_THEME: "#000" },
  AXIS: { ROW_AXIS: 1, COL_AXIS: 2 },
  DP_IN_VP: {
    SIZE_BY: "SizeBy",
    COLOR_BY: "ColorBy",
    TOOLTIP: "Tooltip",
    GEO_ATTRIBUTE: "ga",
    LAYOUT_ATTRIBUTE: "PathToMap",
  },
  RENDERING_TIME: 300,
} as const;

/** In pixels of the page. */
export const SIZES = {
  hoverBubbleRadiusLarger: 5 * PIXEL,
  bubbleStrokeWidth: 2 * PIXEL,
  baseMaxBubbleSizeAuto: 12 * PIXEL,
  baseMaxBubbleSizeManual: 24 * PIXEL,
  polygonStrokeWidth: 1 * PIXEL,
  highlightPolygonStrokeWidth: 2 * PIXEL,
  borderSpace: 5 * PIXEL,
  tooltipFontSize: 12 * PIXEL,
  tooltipBorderWidth: 1 * PIXEL,
  tooltipBorderRadius: 5 * PIXEL,
  errMsgFontSize: 16 * PIXEL,
  loadingIndicatorFontSize: 24 * PIXEL,
  loadingIndicatorDivHeight: 40 * PIXEL,
  loadingIndicatorDivWidth: 120 * PIXEL,
  /** How far from a bubble a touch still means it. */
  bias: 30 * PIXEL,
  tooltipRightShadowWidth: 4 * PIXEL,
  subTitleHeight: 25 * PIXEL,
  subTitleFontSize: 11 * PIXEL,
  subTitlePadding: 5 * PIXEL,
};
