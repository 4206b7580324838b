/**
 * The box that tells about a rectangle. It lies over the page, outside the widget's element, since it may be larger than
 * the room beside the rectangle.
 */
import { dom } from "../widgets/dom";

export interface InfoBoxParts {
  infoBox: HTMLElement;
  /** The frame around the rectangle. */
  highlightBox: HTMLElement;
  shadowBox: HTMLElement;
  /** Points from the text to the rectangle: a square on its corner, with its middle where it is placed. */
  triBox: HTMLElement;
  tooltipBox: HTMLElement;
  deleteButton: HTMLElement;
  /** Invisible, over the text. */
  shelter: HTMLElement;
}

const CLASSES = {
  highlightBox: "heatmap-highlight-box heatmap-round-corner",
  shadowBox: "heatmap-shadow-box heatmap-round-corner",
  triBox: "heatmap-triangle",
  tooltipBox: "heatmap-tooltip-box heatmap-round-corner",
  deleteButton: "heatmap-delete-button",
  shelter: "heatmap-tooltip-shelter heatmap-round-corner",
};

/** Makes the box, hidden, and puts it into the page. Touches that start on it reach the target. */
export function makeInfoBox(widgetId: string, frameWidth: number, target: HTMLElement): InfoBoxParts {
  const parts = Object.fromEntries(
    Object.entries(CLASSES).map(([name, className]) => [
      name,
      Object.assign(document.createElement("div"), { className }),
    ]),
  );
  const infoBox = document.createElement("div");
  infoBox.id = `${widgetId}-infobox`;
  infoBox.className = "heatmap-infobox";
  infoBox.style.display = "none";
  infoBox.append(...Object.values(parts));
  const { highlightBox, tooltipBox } = parts as unknown as InfoBoxParts;
  highlightBox.style.borderWidth = `${frameWidth}px`;
  const { clientWidth, clientHeight } = document.body;
  Object.assign(tooltipBox.style, { maxWidth: `${clientWidth}px`, maxHeight: `${clientHeight}px` });

  const wrapper = document.createElement("div");
  wrapper.style.cssText = "position:absolute;top:0;left:0";
  wrapper.append(infoBox);
  forwardTouchEvents(wrapper, target);
  document.body.append(wrapper);
  return { infoBox, ...parts } as unknown as InfoBoxParts;
}

/** Hands the start of every touch on. What follows it reaches the gestures by way of the window. */
function forwardTouchEvents(wrapper: HTMLElement, target: HTMLElement): void {
  dom.attachEvent(wrapper, dom.TOUCHSTART, (event) => target.dispatchEvent(new event.constructor(event.type, event)));
}
