import type { Widget } from "./Widget";

/** Renders a widget into the page. Tests look at all of its members. */
export function show(widget: Widget): any {
  widget.placeholder = document.body.appendChild(document.createElement("i"));
  widget.render();
  return widget;
}

/** The middle of an element, in pixels of the page. */
export function middleOf(element: Element): [x: number, y: number] {
  const { left, top, width, height } = element.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
}
