/** What menus and menu editors do to scroll. */
import { css } from "../../widgets/css";

interface Limits {
  supportsScroll?: boolean;
  maxHeight?: number;
}

/** The style text that keeps a scrolling popup within its height. */
export const heightLimit = ({ supportsScroll, maxHeight = 0 }: Limits): string =>
  supportsScroll && maxHeight > 0 ? `;max-height:${maxHeight}px` : "";

/** Pushes the platform's own scroll bar out of sight. */
export function hidePlatformBar(node?: HTMLElement): void {
  if (!node) return;
  const border = (side: string) => Number.parseFloat(css.getStyleValue(node, `border${side}Width`) ?? "") || 0;
  const bar = node.offsetWidth - border("Left") - border("Right") - node.clientWidth;
  node.style.marginRight = `${-bar}px`;
  node.style.paddingRight = "0";
}
