/** Shades a band along the inside of each edge of a polygon, light where the edge faces the light. */
import { colorText, linear } from "./colors";
import type { Instruction, Spot } from "./displayList";
import type { Pen } from "./Pen";

/** Differences below this are none: the corners were rounded. */
const TINY = 0.01;
/** Degrees by which a point on the middle line of a corner may seem to lie beside it. */
const ROUNDING = 1e-4;
/** Bevel type of bands that fade towards the inside. */
const FADING = 1;
const FAR = 1e10;

const minus = (a: Spot, b: Spot): Spot => ({ X: a.X - b.X, Y: a.Y - b.Y });
const along = (from: Spot, distance: number, { X, Y }: Spot): Spot => ({
  X: from.X + distance * X,
  Y: from.Y + distance * Y,
});
const cross = (a: Spot, b: Spot): number => a.X * b.Y - a.Y * b.X;
const dot = (a: Spot, b: Spot): number => a.X * b.X + a.Y * b.Y;
const length = ({ X, Y }: Spot): number => Math.hypot(X, Y);
const unit = (a: Spot): Spot => along({ X: 0, Y: 0 }, 1 / length(a), a);
const isSame = (a: Spot, b: Spot): boolean => Math.abs(a.X - b.X) < TINY && Math.abs(a.Y - b.Y) < TINY;
const doubleArea = (a: Spot, b: Spot, c: Spot): number => cross(a, b) + cross(b, c) + cross(c, a);
const ring = (points: readonly Spot[], at: number): Spot => points[(at + points.length) % points.length]!;

/** Where two lines meet, each given by a point and a direction. */
function meeting(p: Spot, a: Spot, q: Spot, b: Spot): Spot | undefined {
  const turn = cross(a, b);
  return Math.abs(turn) < TINY ? undefined : along(p, cross(b, minus(p, q)) / turn, a);
}

function isOn(point: Spot, from: Spot, to: Spot): boolean {
  const axis = Math.abs(from.X - to.X) < TINY ? "Y" : "X";
  return point[axis] >= Math.min(from[axis], to[axis]) - TINY && point[axis] <= Math.max(from[axis], to[axis]) + TINY;
}

function crossing(a: Spot, b: Spot, c: Spot, d: Spot): Spot | undefined {
  const point = meeting(a, minus(b, a), c, minus(d, c));
  return point && isOn(point, a, b) && isOn(point, c, d) ? point : undefined;
}

/** Cuts a polygon where it first crosses itself. The rest, if any, has fewer corners. */
export function splitAtCrossing(points: Spot[]): [loop: Spot[], rest?: Spot[]] {
  const last = points.length - 1;
  /** The edge after corner `i` crosses the one after corner `j`. */
  const cut = (at: Spot, i: number, j: number): [Spot[], Spot[]] => {
    const others = (start: number, end?: number) => points.slice(start, end).filter((point) => !isSame(point, at));
    return [
      [...others(0, i + 1), at, ...others(j + 1)],
      [at, ...others(i + 1, j + 1).reverse()],
    ];
  };
  for (let i = 0; last > 2 && i <= last - 2; i++) {
    for (let j = i + 2; j <= last; j++) {
      // The last edge leads back to the first corner, where it touches the first one.
      if (i === 0 && j === last) break;
      const at = crossing(points[i]!, points[i + 1]!, points[j]!, ring(points, j + 1));
      if (at) return cut(at, i, j);
    }
  }
  return [points];
}

interface Circle {
  center: Spot;
  radius: number;
}

/** The circle that touches the lines through a–b, b–c and c–d from the inside of the polygon. */
function touchingCircle(a: Spot, b: Spot, c: Spot, d: Spot): Circle | undefined {
  const first = minus(b, a);
  const third = minus(d, c);
  const middle = minus(c, b);
  const size = length(middle);
  const turn = cross(first, third);
  const isStraight = Math.abs(cross(first, middle)) < TINY;
  const mix = (weights: [Spot, number][], total: number): Spot => ({
    X: weights.reduce((sum, [{ X }, weight]) => sum + X * weight, 0) / total,
    Y: weights.reduce((sum, [{ Y }, weight]) => sum + Y * weight, 0) / total,
  });
  if (Math.abs(turn) <= TINY) {
    // Between parallel lines.
    if (isStraight) return undefined;
    const back = along({ X: 0, Y: 0 }, -1, unit(first));
    const sum = along({ X: b.X + c.X, Y: b.Y + c.Y }, size, back);
    return { center: { X: sum.X / 2, Y: sum.Y / 2 }, radius: cross(middle, back) / 2 };
  }
  const meet = meeting(a, first, c, third);
  if (!meet) return undefined;
  const toB = length(minus(b, meet));
  const toC = length(minus(c, meet));
  if (turn < 0) {
    const around = size + toB + toC;
    const weights: [Spot, number][] = [
      [b, toC],
      [c, toB],
      [meet, size],
    ];
    return { center: mix(weights, around), radius: doubleArea(b, c, meet) / around };
  }
  const excess = toB + toC - size;
  if (excess >= TINY) {
    const weights: [Spot, number][] = [
      [b, toC],
      [c, toB],
      [meet, -size],
    ];
    return { center: mix(weights, excess), radius: doubleArea(b, meet, c) / excess };
  }
  // The lines meet on the middle edge.
  if (isStraight) {
    const back = along({ X: 0, Y: 0 }, -1 / size, middle);
    const next = unit(third);
    const radius = ((back.Y - next.Y) * size) / (back.X + next.X);
    return { center: along(b, radius, { X: back.Y, Y: -back.X }), radius };
  }
  const on = unit(middle);
  const back = along({ X: 0, Y: 0 }, -1, unit(first));
  const radius = ((back.Y - on.Y) * size) / (back.X + on.X);
  return { center: along(c, radius, { X: -on.Y, Y: on.X }), radius };
}

/** Radius of the circle inside. */
function triangleDepth([a, b, c]: readonly Spot[]): number {
  const around = length(minus(b!, a!)) + length(minus(c!, b!)) + length(minus(a!, c!));
  return doubleArea(a!, b!, c!) / around;
}

/** Degrees from one direction to the other, on the inner side of the corner. */
function innerAngle(from: Spot, to: Spot): number {
  const cosine = Math.min(Math.max(dot(from, to) / (length(from) * length(to)), -1), 1);
  const angle = (Math.acos(cosine) * 180) / Math.PI;
  return cross(to, from) < -TINY ? 360 - angle : angle;
}

/** Whether the point lies nearer to the edge b–c than to the edges beside it. */
function belongsToEdge(point: Spot, a: Spot, b: Spot, c: Spot, d: Spot): boolean {
  const edge = minus(c, b);
  const back = minus(b, c);
  return (
    2 * innerAngle(minus(point, b), edge) <= innerAngle(minus(a, b), edge) + ROUNDING &&
    2 * innerAngle(back, minus(point, c)) <= innerAngle(back, minus(d, c)) + ROUNDING
  );
}

/** The part of the polygon that both edges of a corner that points inwards see, when they are made longer. */
function cutAt(points: readonly Spot[], corner: number): Spot[] | undefined {
  const tip = points[corner]!;
  const hit = (direction: Spot, step: 1 | -1): { at: number; point: Spot } | undefined => {
    for (let count = 2; count < points.length; count++) {
      const at = corner + step * count;
      const [start, end] = [ring(points, at - step), ring(points, at)];
      const [before, after] = [cross(direction, minus(start, tip)) * step, cross(direction, minus(end, tip)) * step];
      if (!(before < TINY && after > TINY)) continue;
      const point = meeting(tip, direction, start, minus(end, start));
      return point && { at, point };
    }
    return undefined;
  };
  const first = hit(minus(tip, ring(points, corner - 1)), 1);
  const second = hit(minus(tip, ring(points, corner + 1)), -1);
  if (!first || !second) return undefined;
  const cut = [tip, first.point];
  for (let at = first.at; at <= second.at + points.length; at++) cut.push(ring(points, at));
  return [...cut, second.point];
}

function cutDepth(points: readonly Spot[]): number | undefined {
  if (points.length < 4) return triangleDepth(points);
  const [start, next] = points as [Spot, Spot];
  const last = points.at(-1)!;
  const out = minus(next, start);
  const back = minus(last, start);
  let depth = FAR;
  for (let at = 2; at < points.length; at++) {
    const from = points[at - 1]!;
    const edge = minus(points[at]!, from);
    const ahead = -cross(out, edge) < -TINY ? meeting(start, out, from, edge) : undefined;
    let circle: Circle | undefined;
    if (ahead && dot(out, minus(ahead, start)) > TINY) {
      circle = touchingCircle(last, start, ahead, along(ahead, 1, edge));
    } else {
      const behind = -cross(back, edge) < -TINY ? meeting(start, back, from, edge) : undefined;
      if (behind && dot(back, minus(behind, start)) > TINY) {
        circle = touchingCircle(along(behind, -1, edge), behind, start, next);
      }
    }
    if (!circle || circle.radius >= depth) continue;
    const around = [ring(points, at - 2), from, points[at]!, ring(points, at + 1)] as const;
    if (belongsToEdge(circle.center, ...around)) depth = circle.radius;
  }
  return depth < FAR ? depth : undefined;
}

/** How far the bands may reach before they meet; nothing when the polygon gives no hold. */
export function depthOf(points: readonly Spot[]): number | undefined {
  if (points.length === 3) return triangleDepth(points);
  let depth = FAR;
  points.forEach((corner, at) => {
    const before = ring(points, at - 1);
    const after = ring(points, at + 1);
    const next = ring(points, at + 2);
    const turn = cross(minus(before, corner), minus(after, corner));
    let found: number | undefined;
    if (turn > TINY) {
      const cut = cutAt(points, at);
      found = cut && cutDepth(cut);
    } else if (turn < TINY && cross(minus(corner, after), minus(next, after)) < TINY) {
      found = touchingCircle(before, corner, after, next)?.radius;
    }
    if (found !== undefined && found < depth) depth = found;
  });
  return depth < FAR ? depth : undefined;
}

/** The corner of the band's inner edge, and the place on the edge to the next corner where it stands upright. */
function insetCorner(before: Spot, corner: Spot, next: Spot, width: number): { foot: Spot; inset: Spot } {
  const a = unit(minus(before, corner));
  const b = unit(minus(next, corner));
  const isUpright = Math.abs(a.X - b.X) < TINY;
  const distance = isUpright ? (width * (b.X + a.X)) / (a.Y - b.Y) : (width * (b.Y + a.Y)) / (b.X - a.X);
  const foot = along(corner, distance, b);
  return { foot, inset: along(foot, width, { X: -b.Y, Y: b.X }) };
}

/** Grey from 0 to 255 and opacity of a band; `facing` is 1 where its edge faces the light, -1 where it turns away. */
export function shadeOf(facing: number, intensity: number): [grey: number, opacity: number] {
  const isDark = facing < -TINY;
  const grey = isDark ? (1 + facing) * 0.1 : 0.9 + facing * 0.1;
  const opacity = isDark ? (1 + Math.abs(facing)) * 0.2 : 0.8 + facing * 0.2;
  return [Math.round(grey * 255), opacity * intensity * 0.01];
}

export function bevelPolygon(pen: Pen, { Format, Polygon }: Instruction): void {
  const { FillBevelType, Depth, Intensity, LightAngle } = pen.format(Format).Bevel!;
  const corners: Spot[] = Polygon ?? [];
  const angle = (((540 - LightAngle) % 360) * Math.PI) / 180;
  const light = { X: Math.cos(angle), Y: Math.sin(angle) };
  for (let left: Spot[] | undefined = corners; left && left.length >= 3; ) {
    const [loop, rest]: [Spot[], Spot[]?] = splitAtCrossing(left);
    const depth = depthOf(loop);
    if (depth === undefined) break;
    const width = depth * Depth * 0.01;
    const insets = loop.map((corner, at) => insetCorner(ring(loop, at - 1), corner, ring(loop, at + 1), width));
    loop.forEach((corner, at) => {
      const { foot, inset } = insets[at]!;
      const [grey, opacity] = shadeOf(dot(unit(minus(foot, inset)), light), Intensity);
      // An edge without length has no direction.
      if (Number.isNaN(grey)) return;
      const color = { R: grey, G: grey, B: grey };
      pen.trace([corner, ring(loop, at + 1), insets[(at + 1) % loop.length]!.inset, inset]);
      if (Number(FillBevelType) !== FADING) pen.fill(colorText(color, opacity));
      else {
        pen.fillClipped(
          linear(pen.context, foot, inset, [
            [0, colorText(color, opacity)],
            [1, colorText(color, 0)],
          ]),
        );
      }
    });
    left = rest;
  }
  if (!corners.length) return;
  const { context } = pen;
  context.beginPath();
  for (const { X, Y } of corners) context.lineTo(X, Y);
  context.closePath();
}
