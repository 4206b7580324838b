/** Lets a finger scroll the content of a unit or a panel that is larger than its frame. */
import type { Formats } from "../widgets/mixins/_Formattable";
import type { ScrollerConfig } from "../widgets/touch/TouchScroller";
import { pixelsOf } from "./_ContainsDocObjects";

/** What the scroller of the content inside such a frame needs to know. An axis that is switched off stays at rest. */
export function scrollOverflow(
  config: ScrollerConfig,
  content: HTMLElement,
  frame: { height: number; width: number },
): ScrollerConfig {
  const { offsetHeight, offsetWidth } = content;
  const y = config.noVScroll ? 0 : Math.max(offsetHeight - frame.height, 0);
  const x = config.noHScroll ? 0 : Math.max(offsetWidth - frame.width, 0);
  config.scrollEl = content;
  config.vScroll = y > 0;
  config.hScroll = x > 0;
  config.offset = { ...(y && { y: { start: 0, end: y } }), ...(x && { x: { start: 0, end: x } }) };
  config.origin ??= { x: 0, y: 0 };
  return config;
}

/** The frame's size as its formats say, or as it stands in the page. */
export function frameOf(node: HTMLElement, formats: Formats = {}) {
  const [height, width] = [pixelsOf(formats["height"]), pixelsOf(formats["width"])];
  return {
    height: Number.isNaN(height) ? node.clientHeight : height,
    width: Number.isNaN(width) ? node.clientWidth : width,
  };
}
