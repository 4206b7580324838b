/** Marks what a finger has touched on a canvas over the graph. */
import { plainPixel } from "../../core/density";
import type { TouchArea } from "./areas";

const RECTANGLE = 7;
const CIRCLE = 100;
const RING_SECTOR = 101;
const SLICE = 102;
const SLICE_SIDE = 103;

const LINE = "#FFFFFF";
const FILL = "rgba(255, 255, 255, 0.5)";

type Trace = (context: CanvasRenderingContext2D, coords: number[]) => void;

/** Runs the work with everything squeezed in height, as slices are that one sees from the side. */
function squeezed(context: CanvasRenderingContext2D, scale: number, work: () => void): void {
  context.save();
  context.scale(1, scale);
  work();
  context.restore();
}

const SHAPES: Record<number, Trace> = {
  [RECTANGLE](context, [left, top, right, bottom]) {
    context.rect(left!, top!, right! - left!, bottom! - top!);
  },
  [CIRCLE](context, [x, y, radius]) {
    context.arc(x!, y!, radius!, 0, 2 * Math.PI);
  },
  [RING_SECTOR](context, [x, y, inner, outer, start, end]) {
    context.arc(x!, y!, outer!, start!, end!);
    context.arc(x!, y!, inner!, end!, start!, true);
    context.closePath();
  },
  [SLICE](context, [x, y, radius, start, end, scale]) {
    squeezed(context, scale!, () => {
      context.arc(x!, y!, radius!, start!, end!);
      context.lineTo(x!, y!);
      context.closePath();
    });
  },
  [SLICE_SIDE](context, [x, y, radius, start, end, depth, scale]) {
    squeezed(context, scale!, () => {
      context.arc(x!, y!, radius!, start!, end!);
      context.arc(x!, y! - depth!, radius!, end!, start!, true);
      context.closePath();
    });
  },
};

const tracePolygon: Trace = (context, coords) => {
  for (let at = 0; at + 1 < coords.length; at += 2) context.lineTo(coords[at]!, coords[at + 1]!);
  context.closePath();
};

export function drawHighlight(context: CanvasRenderingContext2D, { Shape, Coords }: TouchArea): void {
  context.strokeStyle = LINE;
  context.fillStyle = FILL;
  context.lineWidth = plainPixel();
  context.beginPath();
  (SHAPES[Shape] ?? tracePolygon)(context, Coords);
  context.stroke();
  context.fill();
}

/** Empties a canvas and forgets its settings. */
export function clearCanvas(canvas?: HTMLCanvasElement | null): void {
  if (canvas) canvas.width = canvas.width + 0;
}

/** A dot with a ring around it on a data point. */
export function drawMarker(context: CanvasRenderingContext2D, x: number, y: number, color = "#000000"): void {
  const pixel = plainPixel();
  const dot = (radius: number, fill: string) => {
    context.beginPath();
    context.arc(x, y, radius * pixel, 0, 2 * Math.PI);
    context.fillStyle = fill;
    context.stroke();
    context.fill();
  };
  context.save();
  context.lineWidth = 2 * pixel;
  context.strokeStyle = color;
  dot(5, "#FFFFFF");
  dot(2, color);
  context.restore();
}
