/** What a finger moves keeps its styles: one rule of a style sheet can make the browser look at every cell in every frame. */
import { expect, test } from "vitest";
import { countRestyled } from "./frames";
import { fingers, isHeatMapDrawn, openPhone, phone } from "./onePhone";

/** The content that moves, its scroll bars and what else shows that it does. */
const MOVING = 20;
const FROM = "Sample reports";

test.each([
  { what: "a long grid", report: "gridLong", path: [] },
  { what: "a grid of 244 columns", report: "gridWide", path: [], isSideways: true },
  { what: "micro charts", report: "routes", path: [] },
  { what: "an enlarged heat map", report: "heatmap", path: [], isEnlarged: true },
  { what: "a document of 250 units", report: "app", path: [FROM, "The world", "Country by country"] },
  { what: "a document with a grid", report: "app", path: [FROM, "Films"] },
])("while a finger scrolls $what, no frame styles more than it writes", async (given) => {
  const { report, path, isSideways, isEnlarged } = given;
  await openPhone({ report }, { hasTouch: true });
  for (const name of path) await fingers.press(phone.web.getByText(name, { exact: true }));
  if (isEnlarged) {
    await phone.web.waitForFunction(isHeatMapDrawn);
    await fingers.pinch([180, 300], 60, 240);
  }
  const [from, to] = isSideways
    ? ([
        [320, 400],
        [40, 400],
      ] as const)
    : ([
        [180, 560],
        [180, 160],
      ] as const);
  const scroll = async () => {
    await fingers.swipe([...from], [...to], 16);
    await fingers.swipe([...to], [...from], 16);
  };
  // What still comes in at first is soon there.
  await expect.poll(() => countRestyled(phone, scroll)).toBeLessThanOrEqual(MOVING);
});
