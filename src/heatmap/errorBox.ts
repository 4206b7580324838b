/** The box that stands in the widget's place when it can't draw its data. */

interface Place {
  id: string;
  left: number;
  top: number;
  width: number;
  height: number;
  zIndex?: number | string;
}

export function makeErrorBox({ id, left, top, width, height, zIndex = "" }: Place, message: string): HTMLElement {
  const box = document.createElement("div");
  box.id = id;
  box.className = "heatmap-error";
  Object.assign(box.style, {
    left: `${left || 0}px`,
    top: `${top || 0}px`,
    // Less the border.
    width: `${width - 2}px`,
    height: `${height - 2}px`,
    zIndex,
  });
  const text = document.createElement("div");
  text.className = "zorvquib-message";
  text.textContent = message;
  box.append(text);
  return box;
}
