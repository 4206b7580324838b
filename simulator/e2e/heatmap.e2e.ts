/*
 * Shows the heat map samples on simulated devices and checks that map, legend and labels fit the
 * page, and that drawing again leaves no more widgets, elements or styles than before. Both tests
 * take a count right after opening and compare it once other reports or messages have come and
 * gone in the same page. The measuring is done by texts that run in the web view, and each waits
 * until the map is drawn.
 */
import { expect, test } from "vitest";
import { heatMaps } from "../samples/heatMaps";
import type { Simulator } from "./browser";
import { isHeatMapDrawn, openPhone, phone, showReport } from "./onePhone";

async function open(...args: Parameters<Simulator["openPhone"]>): Promise<void> {
  await openPhone(...args);
  await phone.web.waitForFunction(isHeatMapDrawn);
}

/** What a rendering adds to the page. */
const look = `({
  alive: Object.keys(zorvquib.all).length,
  elements: document.body.childElementCount,
  styles: document.querySelectorAll("head style").length,
})`;

/** Whether map and legend fill the page, and no label reaches beyond its map. */
const fit = `(() => {
  const box = (selector) => document.querySelector(selector).getBoundingClientRect();
  const map = box(".heatmap-canvas-container");
  const legend = box(".heatmap-legend");
  const labels = [...document.querySelectorAll("[idx]")].map((label) => label.getBoundingClientRect());
  return {
    size: [widget.getWidth() === innerWidth, widget.getHeight() === innerHeight],
    legendIsBelow: legend.top >= map.bottom && legend.bottom <= innerHeight,
    hasLabels: labels.length > 0,
    labelsAreInside: labels.every(({ left, right }) => left >= map.left && right <= map.right),
  };
})()`;
/**
 * The labels are counted too, because a check on every label would also hold for a map that has
 * none.
 */
const FITS = { size: [true, true], legendIsBelow: true, hasLabels: true, labelsAreInside: true };

test("every sample fits every device, upright and on its side, and leaves nothing behind", async () => {
  for (const device of ["phone", "tablet"] as const) {
    await open({ report: "thresholds", device });
    // Taken with the first report and compared after all the others, so the counts may not depend
    // on which map is shown.
    const first = await phone.web.evaluate(look);
    const rendered = ["beforeRenderStart", "onRenderComplete"];
    // Only these two names are kept, so the comparison fails if either is absent, comes twice or
    // comes in the wrong order.
    expect((await phone.calls()).filter((name) => rendered.includes(name))).toEqual(rendered);
    // Upright comes last, so the samples below are shown that way.
    for (const orientation of ["landscape", "portrait"] as const) {
      await phone.evaluate((phone, orientation) => phone.change({ orientation }), orientation);
      await phone.web.waitForFunction("widget.getWidth() === innerWidth");
      expect(await phone.web.evaluate(fit)).toEqual(FITS);
    }
    // The phone shows other reports in the same page.
    for (const id of Object.keys(heatMaps)) {
      await showReport(id);
      await phone.web.waitForFunction(isHeatMapDrawn);
      expect(await phone.web.evaluate(fit), id).toEqual(FITS);
    }
    expect(await phone.web.evaluate(look)).toEqual(first);
    if (device === "phone") await phone.page.close();
  }
});

test("a message takes the map's place until there are data again", async () => {
  await open({ report: "heatmap" });
  const first = await phone.web.evaluate(look);
  const message = phone.web.locator(".zorvquib-message");
  for (const [model, text] of [
    [{ eg: "No <b>data</b> returned" }, "No <b>data</b> returned"],
    [{ gts: { row: [], col: [] } }, "The Heat Map requires at least one attribute"],
  ] as const) {
    await showReport("heatmap", model);
    // The tags of the first message are part of the expected text content: they must be shown as
    // written and not become elements.
    expect(await message.textContent()).toContain(text);
    await showReport("heatmap");
    await phone.web.waitForFunction(isHeatMapDrawn);
    expect(await message.count()).toBe(0);
    // Checked after each message, so that what one round leaves behind isn't put down to the next.
    expect(await phone.web.evaluate(look)).toEqual(first);
  }
});
