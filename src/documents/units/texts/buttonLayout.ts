/** Divides a button of a document between its icon and its caption. */

export const ButtonStyle = {
  CAPTION_ONLY: 1,
  ICON_ONLY: 2,
  ICON_LEFT: 3,
  ICON_RIGHT: 4,
  ICON_TOP: 5,
  CUSTOM: 6,
} as const;

/** Style → style class. */
export const STYLE_CLASSES: Record<number, string> = {
  [ButtonStyle.CAPTION_ONLY]: "CaptionOnly",
  [ButtonStyle.ICON_ONLY]: "IconOnly",
  [ButtonStyle.ICON_LEFT]: "IconLeft",
  [ButtonStyle.ICON_RIGHT]: "IconRight",
  [ButtonStyle.ICON_TOP]: "IconTop",
  [ButtonStyle.CUSTOM]: "Custom",
};

/** Pixels from the icon to a caption beside it and to one below it, and the least size of a caption. */
const [GAP_BESIDE, GAP_BELOW, LEAST_CAPTION] = [10, 4, 5];
/** The most that an icon above its caption takes of the button's full height. */
const TOP_SHARE = 0.6;

export interface ButtonParts {
  /** The icon's size, and where its caption begins, in pixels. */
  icon: { width: number; height: number };
  caption: number;
}

/**
 * `border` is what border and padding add to the height, `zoom` how much the document is enlarged. Styles whose parts lie
 * over each other have no division.
 */
export function divideButton(
  style: number,
  width: number,
  height: number,
  border = 0,
  zoom = 1,
): ButtonParts | undefined {
  const [beside, below, least] = [GAP_BESIDE * zoom, GAP_BELOW * zoom, LEAST_CAPTION * zoom];
  if (style === ButtonStyle.ICON_TOP) {
    const room = height - below - least;
    const size = Math.max(0, Math.min(room, TOP_SHARE * (height + border)));
    return { icon: { width, height: size }, caption: size + below };
  }
  if (style !== ButtonStyle.ICON_LEFT && style !== ButtonStyle.ICON_RIGHT) return undefined;
  const side = Math.max(0, Math.min(height, width - beside - least));
  return { icon: { width: side, height: side }, caption: side + beside };
}
