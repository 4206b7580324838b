/** Events and elements of the page, and a dashed line on a canvas. */
import { array } from "../../core/util/array";
import { newDomEvent } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";

interface Control {
  set(name: string, value: unknown): unknown;
}

const HOSTED_POPUP = "zorvquib-popup-widget-hosted";

const wheelEvent =
  "onwheel" in document.createElement("div") ? "wheel" : "onmousewheel" in document ? "mousewheel" : "DOMMouseScroll";

export function toggleControlEnabled(controls: Control | readonly Control[], isEnabled?: unknown): void {
  for (const control of array.ensureArray(controls) as Control[]) control.set("enabled", !!isEnabled);
}

/** Where in its target the event happened. */
export const getMouseOffset = ({ offsetX, offsetY, layerX, layerY }: any): { x: number; y: number } =>
  offsetX === undefined ? { x: layerX, y: layerY } : { x: offsetX, y: offsetY };

/** Calls the handler with the next such event, and with `extra`. */
export function captureEventOnce(
  name: string,
  handler: (this: any, event: any, extra: object) => unknown,
  scope: unknown,
  node: EventTarget = document,
  extra: object = {},
): void {
  dom.attachOneTimeEvent(node, name, (event) => handler.call(scope, newDomEvent(name, window, event), extra));
}

export const addWheelListener = (node: EventTarget, handler: (event: any) => unknown, capture?: unknown): void =>
  dom.attachEvent(node, wheelEvent, handler, capture);

/** Whether the node lies in a popup that another one hosts; the attribute holds the classes of popups. */
export function isHostedPopupNode(
  node: Node | null,
  attribute: string,
  includeSelf?: unknown,
  stopNode?: Node | null,
): boolean {
  let found = dom.findAncestorByAttr(node, attribute, includeSelf, stopNode);
  while (found && !found.value.includes(HOSTED_POPUP)) {
    found = dom.findAncestorByAttr(found.node, attribute, false, stopNode);
  }
  return !!found;
}

/**
 * The outermost elements below the root with one of the values. `ofIdentity` looks for the value in what a drawing keeps
 * on its elements instead of in the attribute.
 */
export function findElementsByAttribute(root: Element, name: string, values: unknown, ofIdentity?: unknown): Element[] {
  const wanted = Array.isArray(values) ? values : [values];
  return Array.from(root.children).flatMap((child) => {
    const value = ofIdentity ? (child as any).identity?.tlOpt?.[name] : child.getAttribute(name);
    const isFound = value != null && array.indexOf(wanted, value) >= 0;
    return isFound ? child : findElementsByAttribute(child, name, wanted, ofIdentity);
  });
}

/** Strokes a vertical or horizontal line. One that runs backwards, and one without dashes and gaps, is solid. */
export function drawDashLine(
  context: CanvasRenderingContext2D,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  dash: number,
  gap: number,
): void {
  const isVertical = x1 === x2;
  const end = isVertical ? y2 : x2;
  let at = (isVertical ? y1 : x1) + dash;
  let isDrawing = true;
  context.beginPath();
  context.moveTo(x1, y1);
  while (dash + gap > 0 && at <= end) {
    const [x, y] = isVertical ? [x1, at] : [at, y1];
    if (isDrawing) context.lineTo(x, y);
    else context.moveTo(x, y);
    at += isDrawing ? gap : dash;
    isDrawing = !isDrawing;
  }
  if (isDrawing) context.lineTo(x2, y2);
  context.stroke();
}
