import { bench } from "vitest";
import type { Format, Instruction } from "./displayList";
import { drawUnit } from "./instructions";

/** A line through many points with a marker on each. */
const POINTS = 5000;
const spots = Array.from({ length: POINTS }, (_, at) => ({ X: (at * 800) / POINTS, Y: 200 + 150 * Math.sin(at / 90) }));
const InstructionList: Instruction[] = [
  { Ins: 101 },
  ...spots.map(({ X, Y }, at) => ({ Ins: at ? 112 : 111, X, Y })),
  { Ins: 601, Format: 0 },
  ...spots.flatMap(({ X, Y }): Instruction[] => [
    { Ins: 101 },
    { Ins: 122, X, Y, Radius: 3, StartAngle: 0, EndAngle: 6.283 },
    { Ins: 501, Format: 0, DarkerFactor: 1 },
  ]),
];
const color = { R: 225, G: 87, B: 89 };
const formats: Format[] = [{ Alpha: 255, Color: color, SimpleColor: color }];
const canvas = document.body.appendChild(Object.assign(document.createElement("canvas"), { width: 800, height: 400 }));

bench(`a line with ${POINTS} markers`, () => {
  drawUnit(canvas.getContext("2d")!, { IsAnimated: 0, InstructionList }, formats);
  // The canvas paints later what it is told: this waits for it.
  canvas.getContext("2d")!.getImageData(0, 0, 1, 1);
});
