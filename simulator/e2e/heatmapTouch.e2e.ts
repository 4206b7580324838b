/*
 * Acts on the heat map with one and two fingers and checks the zoom, the movement, the info box
 * and the calls to the phone app. The function open shows the sample first and then draws it again
 * with the test's own model, so actions and properties can differ from test to test. Places are
 * read from the widget's own tree and turned into points of the web view, where the fingers then
 * touch. After a gesture the tests wait for the drawing before they measure again.
 */
import { expect, test } from "vitest";
import rows from "../../node_modules/vega-datasets/data/flights-20k.json";
import type { GridData } from "../../src/models/gridData";
import type { Settings } from "../phone/settings";
import type { Actions } from "../reports/pivot";
import { modelOf } from "../reports/SampleReport";
import { heatMaps } from "../samples/heatMaps";
import type { OpenOptions } from "./browser";
import { type Fingers, useFingers } from "./fingers";
import { measureFrames } from "./frames";
import { openPhone, phone } from "./onePhone";

let fingers: Fingers;

/**
 * Both parts are needed: labels of the last drawing may still be there while a new one is waiting
 * to be finished.
 */
const isDrawn = `!!document.querySelector(".heatmap-canvas [orgx]") && !widget.isLater("finishRefresh")`;
const drawn = () => phone.web.waitForFunction(isDrawn);

async function open(model: GridData, settings: Partial<Settings>, options?: OpenOptions): Promise<void> {
  await openPhone({ report: "heatmap", ...settings }, { hasTouch: true, ...options });
  fingers = await useFingers(phone);
  await drawn();
  // The model is handed over as an argument, because the function runs in the page and can't see
  // the variables of this test.
  await phone.evaluate((phone, model) => {
    const report = phone.getReport()!;
    phone.report = { ...report, getConfiguration: () => ({ ...report.getConfiguration(), model }) };
    phone.render();
  }, model);
  await drawn();
}

/** The sample of countries, in which these can be acted upon. */
const countries = (country: Actions = {}) =>
  modelOf(heatMaps.heatmap, { ...heatMaps.heatmap.shape, actions: { country } });

/** Where the country's rectangle is in the web view. */
const placeOf = (name: string) =>
  phone.web.evaluate(`(() => {
    let found;
    widget.dfs(widget.root, (entity) => { if (entity.label === "${name}") found = entity; });
    const { left, top } = widget.canvas.getBoundingClientRect();
    return found && { ...found.size, x: left + found.size.x, y: top + found.size.y };
  })()`) as Promise<{ x: number; y: number; w: number; h: number }>;

/** Taps a corner of the rectangle, where no label is. */
async function tapOn(name: string, times?: number): Promise<void> {
  // Six pixels in from the top left corner, so the rectangle must be larger than that. A name that
  // isn't in the map has no place, and the tap fails.
  const { x, y } = await placeOf(name);
  await fingers.tap(x + 6, y + 6, times);
}

/** What the info box says; nothing while it is hidden. */
const info = () =>
  phone.web.evaluate(`widget.infoBox.style.opacity === "1" ? widget.tooltipBox.textContent : ""`) as Promise<string>;
/**
 * It is 1 for the whole map, and 3 when everything is three times as wide.
 */
const zoom = () => phone.web.evaluate("widget.scaleFactor") as Promise<number>;

test.each([
  { device: "phone", orientation: "portrait", dpi: "160", deviceScaleFactor: 1 },
  { device: "phone", orientation: "landscape", dpi: "240", deviceScaleFactor: 1.5 },
  { device: "tablet", orientation: "portrait", dpi: "320", deviceScaleFactor: 2 },
  { device: "tablet", orientation: "landscape", dpi: "480", deviceScaleFactor: 3 },
] as const)("on a $device, $orientation, at $dpi dpi fingers find, zoom, pan and delete", async (given) => {
  // The scale is an option for opening the page, and the rest are settings of the phone. In each
  // case it is the dpi divided by 160, such as 240 / 160 = 1.5.
  const { deviceScaleFactor, ...settings } = given;
  await open({ ...countries(), vp: { ed: "true" } }, settings, { deviceScaleFactor });
  await tapOn("India");
  await expect.poll(info).toContain("India");
  // Measures where a part will be at its full size, even while a transform draws it smaller around
  // its middle. With a width of 200 drawn as 180 from x = 110, the left edge is 110 + (180 - 200)
  // / 2 = 100.
  const isInside = `[widget.tooltipBox, widget.deleteButton].every((part) => {
    const { x, y, width, height } = part.getBoundingClientRect();
    const [left, top] = [x + (width - part.offsetWidth) / 2, y + (height - part.offsetHeight) / 2];
    return left >= 0 && top >= 0 && left + part.offsetWidth <= innerWidth && top + part.offsetHeight <= innerHeight;
  })`;
  expect(await phone.web.evaluate(isInside)).toBe(true);

  // Two fingers take the middle of the rectangle apart, and it stays between them.
  const { x, y, w, h } = await placeOf("India");
  const [middle, level] = [x + w / 2, y + h / 2];
  // From 40 to 120 the distance triples, hence the zoom of 3 below, give or take 0.05.
  await fingers.pinch([middle, level], 40, 120);
  await expect.poll(zoom).toBeCloseTo(3, 1);
  await drawn();
  expect(await info()).toBe("");
  const zoomed = await placeOf("India");
  expect(zoomed.w / w).toBeCloseTo(3, 1);
  expect(Math.abs(zoomed.x + zoomed.w / 2 - middle)).toBeLessThan(8);
  // The finger takes the map along; the first pixels only tell that it swipes.
  await fingers.swipe([middle, level], [middle - 40, level - 30]);
  // Of the 40 pixels that the finger moves, up to 15 may be lost before the map follows.
  await expect.poll(async () => (await placeOf("India")).x).toBeLessThan(zoomed.x - 25);
  // While it glides and soon after, a touch only stops it.
  await phone.web.waitForFunction("!widget._scroller.isToStop");
  await fingers.tap(middle, level, 2);
  await expect.poll(zoom).toBe(1);
  await drawn();
  // Compared exactly with the place before the pinch, so neither zoom nor swipe may leave a trace.
  expect(await placeOf("India")).toEqual({ x, y, w, h });

  await tapOn("India");
  await expect.poll(info).toContain("India");
  const button = (await phone.web.evaluate(`(() => {
    const { x, y, width, height } = widget.deleteButton.getBoundingClientRect();
    return [x + width / 2, y + height / 2];
  })()`)) as [number, number];
  await fingers.tap(...button);
  // The place is looked up in the widget's tree, so the country must be gone from the data and not
  // just from view.
  await expect.poll(() => placeOf("India")).toBeUndefined();
  await drawn();
  expect(await info()).toBe("");
});

test("the phone app hears what is selected and where it is", async () => {
  // The app gets these in another order: ck, tks, the text null, ckey and then the element.
  const selector = { ck: "L1\u001EW1\u001ES1", ckey: "S1", tks: "W7\u001EW8", all: true };
  await open(countries({ selector }), {});
  await tapOn("India");
  await expect.poll(() => phone.calls("applyDocSelection")).toHaveLength(1);
  await tapOn("India");
  await expect.poll(() => phone.calls("applyDocSelection")).toHaveLength(2);
  const [one, all] = await phone.calls("applyDocSelection");
  expect(one!.slice(0, 5)).toEqual([selector.ck, selector.tks, "null", selector.ckey, "hIndia;country"]);
  const { x, y, w, h } = await placeOf("India");
  // The frame lies around the rectangle, as far as the map reaches.
  const anchor = JSON.parse(one![5]!);
  expect(anchor.x).toBeLessThanOrEqual(x);
  expect(anchor.x + anchor.w).toBeGreaterThanOrEqual(x + w);
  expect([Math.abs(anchor.y - y) <= 3, Math.abs(anchor.h - h) <= 6]).toEqual([true, true]);
  // The second tap on the same country selects all again. There is no rectangle to point at then,
  // so the last argument is empty.
  expect(all!.slice(4)).toEqual(["OA:(All)", ""]);
});

test("the phone app is asked to follow a link", async () => {
  const links = [{ n: "Details", target: { t: 55, did: "D1" }, ans: [{ po: { did: "country" }, bfi: "country" }] }];
  await open(countries({ links: { links } } as Actions), {});
  await tapOn("India");
  await expect.poll(() => phone.calls("hanlderLinkDrilling")).toHaveLength(1);
  const [[link, id]] = (await phone.calls("hanlderLinkDrilling")) as [string[]];
  // The link arrives as JSON with more in it than its name, so only the name is compared.
  expect([JSON.parse(link!), id]).toEqual([expect.objectContaining({ n: "Details" }), "hIndia;country"]);
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env.SPEED)("a phone six times slower zooms and pans 10,000 rectangles smoothly", async () => {
  const { flights } = heatMaps;
  // The third attribute takes its values from the date of a flight, which splits each pair of
  // airports into many small rectangles.
  const attributes = [...flights.table.attributes, { id: "minute", name: "Minute", key: "date" }];
  // A thousand rows more than the 10,000 rectangles wanted, since rows that agree in all three
  // attributes fall together.
  const table = { ...flights.table, attributes, rows: rows.slice(0, 11_000) };
  const shape = { ...flights.shape, rows: ["origin", "destination", "minute"] };
  await open(modelOf({ ...flights, table, shape }), {}, { deviceScaleFactor: 2 });
  // A leaf is an entity without children; the negation counts as 1 for it and as 0 for the others.
  const leaves = await phone.web.evaluate(
    "(() => { let n = 0; widget.dfs(widget.root, ({ entityChildren }) => { n += !entityChildren; }); return n; })()",
  );
  expect(leaves).toBeGreaterThan(10_000);
  const { count, smooth } = await measureFrames(phone.page, async () => {
    for (const zoomed of [240, 100, 40]) {
      // Starting from 60, the fingers spread to four times the distance, then to 1.67 times, and
      // at last close to two thirds, so zooming is measured both ways.
      await fingers.pinch([180, 300], 60, zoomed, 25);
      await fingers.swipe([100, 400], [250, 200], 25);
    }
  });
  // A share of smooth frames means little when few were drawn, so their number is checked first.
  expect(count).toBeGreaterThan(200);
  expect(smooth).toBeGreaterThanOrEqual(0.95);
});
