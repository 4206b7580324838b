/** The colours of a micro chart: those of two fixed themes, or its own on whatever it stands on. */
import { getRGBWithOpacity, groundOf, isLight, isLightColor, rgb2rgbStr, type Standing } from "../charts/colors";
import { setGround } from "../widgets/ground";
import { type BulletProps, type SavedMicroChart, toTriple } from "./properties";

export const THEME = { automatic: 0, dark: 1, light: 2, onDark: 3, onLight: 4 } as const;

const BACKGROUNDS: Record<number, string> = { [THEME.dark]: "#333333", [THEME.light]: "#f9f9f9" };

/** Fixed themes bring their own colours. */
export const isFixed = (theme: number): boolean => theme === THEME.dark || theme === THEME.light;

export interface ThemeColors {
  /** Behind bullets and in the legend, from low to high. */
  bandColor1: string;
  bandColor2: string;
  bandColor3: string;
  /** Of the targets. */
  refLinePosColor: string;
  refLineNegColor: string;
  refLineWidth?: number;
  /** Of the bullets' bars. */
  blueBarPosColor: string;
  blueBarNegColor: string;
  legendTextColor?: string;
}

const FIXED = {
  refLinePosColor: "#FF781D",
  refLineNegColor: "#FF781D",
  refLineWidth: 2,
  blueBarPosColor: "#00BDFF",
  blueBarNegColor: "#00BDFF",
};

export function themeColors(theme: number, props: BulletProps): ThemeColors {
  if (theme === THEME.dark) {
    const bands = { bandColor1: "#494949", bandColor2: "#595959", bandColor3: "#727272" };
    return { ...FIXED, ...bands, legendTextColor: "white" };
  }
  if (theme === THEME.light) {
    return { ...FIXED, bandColor1: "#A5A5A5", bandColor2: "#B3B3B3", bandColor3: "#BCBCBC" };
  }
  return {
    bandColor1: props.mwBand1 || "#999999",
    bandColor2: props.mwBand2 || "#BBBBBB",
    bandColor3: props.mwBand3 || "#DEDEDE",
    refLinePosColor: props.mwRefLineCol || "#0066ff",
    refLineNegColor: props.mwRefLineCol || "#0066ff",
    blueBarPosColor: props.mwPosCol || "#000066",
    blueBarNegColor: props.mwNegCol || "#ff0000",
  };
}

interface Themed extends Standing {
  theme: number;
  backgroundColor?: string;
  domNode?: HTMLElement;
}

/** Finds the theme that the properties ask for. An automatic one lays white over what the chart stands on. */
export function applyTheme(chart: Themed, vp: SavedMicroChart = {}, opacity = 1): void {
  const asked = vp.ct == null || vp.ct === "" ? (Object.keys(vp).length ? "0" : "2") : vp.ct;
  chart.theme = Number.parseInt(asked, 10);
  chart.backgroundColor = BACKGROUNDS[chart.theme];
  if (chart.theme === THEME.automatic) {
    const seen = getRGBWithOpacity(toTriple(groundOf(chart) ?? "#fff"), opacity)!;
    chart.backgroundColor = rgb2rgbStr(seen);
    chart.theme = isLight(seen) ? THEME.onLight : THEME.onDark;
  }
  chart.domNode!.style.backgroundColor = chart.backgroundColor ?? "";
  setGround(chart.domNode, chart.backgroundColor ? isLightColor(chart.backgroundColor) : undefined);
}
