import { colorText } from "./colors";
import type { Instruction } from "./displayList";
import type { Pen } from "./Pen";

const BOLD = 1;
const ITALIC = 2;
const UNDERLINE = 4;
const STRIKEOUT = 8;

/** The text with marks that have no width: it runs by its own first letter, not by the page. */
const isolated = (text: string): string => `\u2068${text}\u2069`;

/** Writes a text whose line stands at the start point. */
export function drawText(pen: Pen, { Format, Text, StartPoint: { X, Y } }: Instruction): void {
  const { context } = pen;
  const { Size = 0, Name, Style = 0, Color, Alpha } = pen.format(Format);
  const color = colorText(Color, Alpha / 255);
  context.font = `${Style & BOLD ? "bold " : ""}${Style & ITALIC ? "italic " : ""}${Size}px ${Name}`;
  context.fillStyle = color;
  context.fillText(isolated(Text), X, Y);
  if (!(Style & (UNDERLINE | STRIKEOUT))) return;
  const { width } = context.measureText(Text);
  context.beginPath();
  for (const [bit, height] of [
    [UNDERLINE, Y],
    [STRIKEOUT, Y - Size * 0.5],
  ] as const) {
    if (!(Style & bit)) continue;
    context.moveTo(Math.round(X), Math.round(height));
    context.lineTo(Math.round(X + width), Math.round(height));
  }
  context.strokeStyle = color;
  context.lineWidth = Math.round(Math.max(1, (Size * 3) / 40));
  context.stroke();
}
