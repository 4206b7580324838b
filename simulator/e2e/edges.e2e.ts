/** Fingers close to the edge of what they tap. A browser looks around them for something that answers to a press. */
import { expect, test } from "vitest";
import { placeOf } from "./fingers";
import { content, start, tap } from "./inApp";
import { phone } from "./onePhone";

/** Pixels: half the width of a finger, and how far inside an edge its middle is. */
const RADIUS = 16;
const DEPTH = 6;
const TAPPED =
  ".editable-field, .item, .xtab-td, .zorvquib-Button, .zorvquib-SimpleObjectInputBox, .zorvquib-ui-Pulldown";

/** In the page: places inside each edge of what is tapped there. From then on, touches do nothing but tell which go astray. */
function findPlaces([tapped, depth]: readonly [tapped: string, depth: number]): (readonly [x: number, y: number])[] {
  const strays: string[] = ((window as any).strays = []);
  const nameOf = ({ className, textContent }: Element) => `${className} "${textContent!.trim().slice(0, 20)}"`;
  const hear = (event: TouchEvent) => {
    event.stopImmediatePropagation();
    if (event.type !== "touchstart") return;
    const { clientX: x, clientY: y } = event.touches[0]!;
    const below = document.elementFromPoint(x, y)?.closest(tapped);
    const target = event.target as Element;
    if (below && !below.contains(target)) strays.push(`${x}, ${y}: ${nameOf(below)} → ${nameOf(target)}`);
  };
  for (const type of ["touchstart", "touchcancel"] as const) addEventListener(type, hear, true);
  return [...document.querySelectorAll(tapped)].flatMap((node) => {
    const { left, top, right, bottom } = node.getBoundingClientRect();
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    const inside = [
      [x, top + depth],
      [x, bottom - depth],
      [left + depth, y],
      [right - depth, y],
    ] as const;
    return inside.filter((place) => node.contains(document.elementFromPoint(...place)));
  });
}

test.each(["Films with filters", "Films on conditions", "At work/Bin by bin", "At work/Every field"])(
  "a finger reaches what lies below it, and not what is beside that: %s",
  async (path) => {
    await start();
    for (const step of ["Sample reports", ...path.split("/")]) await tap(step);
    await placeOf(content().locator(TAPPED).first(), 0.5);
    const { x: left, y: top } = (await phone.page.locator("#webView").boundingBox())!;
    const devtools = await phone.page.context().newCDPSession(phone.page);
    const places = await phone.web.evaluate(findPlaces, [TAPPED, DEPTH] as const);
    expect(places.length).toBeGreaterThan(50);
    for (const [x, y] of places) {
      const touchPoints = [{ x: left + x, y: top + y, radiusX: RADIUS, radiusY: RADIUS }];
      await devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
      await devtools.send("Input.dispatchTouchEvent", { type: "touchCancel", touchPoints: [] });
    }
    expect(await phone.web.evaluate("strays")).toEqual([]);
  },
);
