/*
 * Works the editor of the heat map by touch: deleting rectangles, bringing them back, returning to
 * the saved or default configuration, and turning the phone meanwhile. Small helpers find parts by
 * class and text and press them, and the tests are built from these. The map itself is the
 * witness, since its labels and the fill colours of its paths show whether a choice took effect.
 * Deleting has to be enabled first, in the editor or by the report's configuration, before remove
 * can work.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import type { Settings } from "../phone/settings";
import { fingers, isHeatMapDrawn, openPhone, phone } from "./onePhone";

async function open(settings?: Partial<Settings>): Promise<void> {
  await openPhone({ report: "heatmap", ...settings }, { hasTouch: true });
  await phone.web.waitForFunction(isHeatMapDrawn);
}

/**
 * Looks in the page at the time of use and takes the first match in document order. The text may
 * be just a part of the element's text, so names must be distinct enough.
 */
const find = (selector: string, hasText?: string) => phone.web.locator(selector, { hasText }).first();
const editor = () => phone.web.locator(".heatmap-popup");
const row = (name: string) => find(".heatmap-tree-container .heatmap-tree-div", name);
const button = (name: string) => find(".heatmap-tree-button", name);

const press = (target: Locator) => fingers.press(target);
async function openEditor(tab?: string): Promise<void> {
  await press(find(".heatmap-editor-button"));
  await editor().waitFor();
  // Without a tab the editor stays on the one it opens with, which one test relies on.
  if (tab) await press(find(".heatmap-popup-tab", tab));
}
async function closeEditor(): Promise<void> {
  // A point near the corner, outside the editor. Waiting until it is gone from the page keeps the
  // next openEditor from finding the old one.
  await fingers.tap(3, 3);
  await editor().waitFor({ state: "detached" });
}

/** The names on the map. */
const names = () => phone.web.locator(".heatmap-canvas [idx]").allTextContents();
const shows = (name: string) => expect.poll(names).toContain(name);
/**
 * An empty map also satisfies this, so whoever needs the finished map has to wait for the drawing
 * as well.
 */
const hides = (name: string) => expect.poll(names).not.toContain(name);
/** Opens the info box of a rectangle. */
async function inspect(name: string): Promise<void> {
  await press(find(".heatmap-canvas [idx]", name));
  // The info box must name this rectangle, as it could still show an earlier one.
  await find(".heatmap-tooltip-box", name).waitFor();
}
async function remove(name: string): Promise<void> {
  await inspect(name);
  await press(find(".heatmap-delete-button"));
  await hides(name);
}
/** The colours of the map. */
const color = () =>
  phone.web.evaluate(
    `[...document.querySelectorAll(".heatmap-canvas path")].map((path) => path.getAttribute("fill")).join()`,
  );

test("what the user deletes comes back from the list of deleted items", async () => {
  await open();
  await openEditor();
  await press(row("Enable Delete"));
  await closeEditor();
  await remove("Brazil");
  await remove("India");
  await openEditor("Deleted Items");
  await press(row("America").locator(".heatmap-tree-state-text"));
  expect(await row("South Asia").isVisible()).toBe(true);
  // Pressing the state text of America chose nothing, so there is nothing to apply yet.
  expect(await button("Apply").getAttribute("class")).toContain("disabled");
  await press(row("Brazil"));
  await press(button("Apply"));
  // Brazil was the only deleted item in America, so its group leaves the list with it, while
  // India's stays.
  await row("America").waitFor({ state: "detached" });
  await shows("Brazil");
  expect(await names()).not.toContain("India");
  // The row at the root stands for the whole list, so India comes back without being pressed
  // itself.
  await press(find(".heatmap-tree.root > .heatmap-tree-div:visible"));
  await press(button("Apply"));
  await shows("India");
  await expect.poll(() => phone.web.locator(".heatmap-deleted-items .heatmap-tree .heatmap-tree").count()).toBe(0);
  await press(button("Cancel"));
  await editor().waitFor({ state: "detached" });

  // It opens where it was left, and knows the setting.
  await openEditor();
  expect(await find(".heatmap-popup-tab.selected").textContent()).toBe("Deleted Items");
  await press(find(".heatmap-popup-tab", "Settings"));
  expect(await row("Enable Delete").getAttribute("class")).toContain("selected");
  await press(row("Enable Delete"));
  await closeEditor();
  await inspect("Brazil");
  // This check doesn't wait, which is why inspect has to see the info box first.
  expect(await find(".heatmap-delete-button").isVisible()).toBe(false);
});

test("the map goes back to the saved configuration and to the default one", async () => {
  await open();
  await phone.evaluate((phone) => {
    const report = phone.reports.find(({ id }) => id === "heatmap")!;
    const configuration: any = report.getConfiguration();
    // Brazil is deleted from the start, and deleting is already enabled, so India can be removed
    // below without a visit to the editor.
    const vp = { gradientColors: "0,255,1,65280", ed: "true", dl: '<items><item a="America" b="Brazil"/></items>' };
    const model = { ...configuration.model, vp };
    phone.report = { ...report, getConfiguration: () => ({ ...configuration, model }) };
    phone.render();
  });
  await hides("Brazil");
  await phone.web.waitForFunction(isHeatMapDrawn);
  // Read before India is deleted: the text has one colour for each path, so it can only be equal
  // again when the same rectangles are back.
  const saved = await color();
  await remove("India");

  await openEditor();
  await press(row("default configuration").locator(".zorvquib-Button"));
  await shows("Brazil");
  await shows("India");
  expect(await color()).not.toBe(saved);
  await press(row("saved configuration").locator(".zorvquib-Button"));
  await hides("Brazil");
  // India was deleted by the user after the report was shown and isn't part of the saved
  // configuration, so it returns while Brazil goes.
  await shows("India");
  await expect.poll(color).toBe(saved);
  await press(find(".heatmap-popup-tab", "Deleted Items"));
  await row("America").waitFor();
  expect(await row("South Asia").count()).toBe(0);
});

test("an editor in use stays open when the phone is turned, and goes with its map", async () => {
  await open({ device: "tablet" });
  const alive = "Object.keys(zorvquib.all).length + ' ' + document.body.childElementCount";
  // Counted before the editor is opened, so that at the end anything the editor left in the page
  // would show.
  const first = await phone.web.evaluate(alive);
  await openEditor();
  await press(row("Enable Delete"));
  await press(find(".heatmap-popup-tab", "Deleted Items"));
  // The tab must have changed before the phone turns, as it is what should be kept.
  await find(".heatmap-popup-tab.selected", "Deleted Items").waitFor();
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  await phone.web.waitForFunction("widget.getWidth() === innerWidth");
  await editor().waitFor();
  expect(await find(".heatmap-popup-tab.selected").textContent()).toBe("Deleted Items");
  const content = (await editor().locator(".heatmap-popup-content").boundingBox())!;
  const glass = (await phone.page.locator("#webView").boundingBox())!;
  // Both boxes are measured on the page around the web view, so their middles can be compared; 2
  // pixels are left for rounding.
  expect(Math.abs(content.y + content.height / 2 - glass.y - glass.height / 2)).toBeLessThan(2);
  await press(find(".heatmap-popup-tab", "Settings"));
  expect(await row("Enable Delete").getAttribute("class")).toContain("selected");
  await phone.evaluate((phone) => {
    phone.report = phone.reports.find(({ id }) => id === "cars");
    phone.render();
  });
  await editor().waitFor({ state: "detached" });
  await phone.web.waitForFunction(isHeatMapDrawn);
  expect(await phone.web.evaluate(alive)).toBe(first);
});
