/** Fingers close to the edge of what they tap. A browser looks around them for something that answers to a press. */
import { expect, test } from "vitest";
import type { Settings } from "../phone/settings";
import { placeOf } from "./fingers";
import { start, tap } from "./inApp";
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

type Kind = "touchStart" | "touchMove" | "touchEnd" | "touchCancel";

/** Opens what these steps lead to. Answers how to touch it with a wide finger, in pixels of the web view. */
async function open(path: string, settings?: Partial<Settings>) {
  await start(settings);
  for (const step of ["Sample reports", ...path.split("/")]) await tap(step);
  const shown = phone.web.locator(".zorvquib-DocLayout, .zorvquib-Editor").locator(TAPPED).filter({ visible: true });
  await placeOf(shown.first(), 0.5);
  const { x: left, y: top } = (await phone.page.locator("#webView").boundingBox())!;
  const devtools = await phone.page.context().newCDPSession(phone.page);
  return (type: Kind, ...places: (readonly [x: number, y: number])[]) => {
    const touchPoints = places.map(([x, y]) => ({ x: left + x, y: top + y, radiusX: RADIUS, radiusY: RADIUS }));
    return devtools.send("Input.dispatchTouchEvent", { type, touchPoints });
  };
}

test.each([
  "Films with filters",
  "Films on conditions",
  "At work/Bin by bin",
  "At work/Every field",
  // A list right above "Cancel" and "OK".
  "The world/Countries of chosen regions/Region*",
])("a finger reaches what lies below it, and not what is beside that: %s", async (path) => {
  const touch = await open(path);
  const places = await phone.web.evaluate(findPlaces, [TAPPED, DEPTH] as const);
  expect(places.length).toBeGreaterThan(30);
  for (const place of places) {
    await touch("touchStart", place);
    await touch("touchCancel");
  }
  expect(await phone.web.evaluate("strays")).toEqual([]);
});

test("a finger beside a map scrolls the page", async () => {
  const touch = await open("The world/Maps in panels", { orientation: "landscape" });
  const map = phone.web.locator(".zorv-googleMapView").first();
  const [left, top] = await placeOf(map);
  const moveTo = (up: number) => touch("touchMove", [left - DEPTH, top + 100 - up]);
  // Sent together: a finger that waits for its first move would be a held one.
  await Promise.all([touch("touchStart", [left - DEPTH, top + 100]), moveTo(20)]);
  for (const up of [40, 60, 80]) await moveTo(up);
  await touch("touchEnd");
  await expect.poll(async () => (await placeOf(map))[1]).toBeLessThan(top - 40);
});
