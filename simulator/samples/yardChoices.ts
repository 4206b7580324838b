/** Ways to choose a bin of the recycling yard and to come back to all of them, each beside a list to count in. */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { buttons, field, newLayout, TITLE } from "./forms";
import { uploader } from "./photos";
import { count, materials } from "./recyclingYard";

/**
 * Used for the report and for the grid that shows it, so both have the same rules for a count.
 * `pieces` is the id of the metric.
 */
const txi = { sci: true, dic: { mtx: { pieces: count } } };

/**
 * Makes a new report at each call, so a layout can change its own without touching the others. The
 * table is shared.
 */
const pieces = (k: string, selectors: SampleSelector[] = []): SampleReport => ({
  ...{ k, title: "Pieces", visName: "", table: materials, txi, selectors },
  shape: { rows: ["material"], metrics: ["pieces"], merged: true, actions: { pieces: { bits: EDITABLE } } },
});
/**
 * The list reaches down to 580 whatever its top is: from 250 it is 330 high.
 */
const list = (report: SampleReport, top: number): AuthoredUnit => ({
  ...{ k: report.k, t: T.GRID, at: [8, top, 344, 580 - top], look: TITLE, defn: { txi, ttl: report.title }, report },
});
/**
 * Shows a selector that must also be among the report's own `selectors`. The functions below pass
 * the same object to both.
 */
const control = (selector: SampleSelector, report: SampleReport, at: Place): AuthoredUnit => ({
  ...{ k: selector.k, t: T.SELECTOR, at, look: { ...TITLE, font: "14px Arial" }, selector: [report, selector] },
});

/**
 * The key serves as `ckey` too, so it has to differ between selectors.
 */
const newSelector = (k: string, style: number): SampleSelector => ({
  ...{ k, ckey: k, title: "Bin", style, attribute: "bin", more: { showall: true, multi: true } },
});

function withBoxes(): AuthoredUnit[] {
  const boxes = newSelector("boxes", STYLE.CHECKBOX);
  const report = pieces("box-pieces", [boxes]);
  return [...buttons("boxes", [report.k]), control(boxes, report, [8, 60, 344, 180]), list(report, 250)];
}

/** One chooses the bins, the other how full they are. */
function withSliders(): AuthoredUnit[] {
  const bins = newSelector("slider", STYLE.SCROLLER);
  // Written out because it goes by a metric and its values, where `newSelector` always goes by the
  // bin.
  const tonnes: SampleSelector = {
    ...{ k: "tonnes", ckey: "tonnes", title: "Tonnes", style: STYLE.METRIC_SLIDER, metric: "tonnes" },
  };
  // Both selectors belong to one report, so both bear on the same list.
  const report = pieces("slider-pieces", [bins, tonnes]);
  return [
    ...buttons("sliders", [report.k]),
    control(bins, report, [8, 60, 344, 84]),
    control(tonnes, report, [8, 152, 344, 106]),
    list(report, 268),
  ];
}

/** A second tap on a bar takes the choice back, where that is allowed. */
function withBars(layout: string, all: boolean): AuthoredUnit[] {
  // This function is used for two layouts. The layout's name in front keeps their keys apart, as
  // in "L3-bars" and "L4-bars".
  const k = `${layout}-bars`;
  const report = pieces(`${layout}-pieces`);
  const ckey = `${k}-choice`;
  // `ck` joins layout, graph and choice with the record separator, so it must name the key that
  // the graph has below. `tks` holds the key of the list that the choice is for. `all` is what
  // differs between the two layouts.
  const selector = { ck: [layout, k, ckey].join("\u001E"), ckey, tks: report.k, all };
  const bars: SampleReport = {
    ...{ k, title: "Tonnes", visName: "", table: materials },
    shape: { rows: ["bin"], metrics: ["tonnes"], merged: true, actions: { bin: { selector } } },
  };
  return [
    ...buttons(layout, [report.k]),
    { k, t: T.GRAPH, at: [8, 60, 344, 180], look: TITLE, defn: { ttl: bars.title }, report: bars },
    list(report, 250),
  ];
}

const LINK = { color: "#2768a2", "text-decoration": "underline" };

/** Each bin has photos of its own. It is chosen in a window, or in a panel that isn't on show at first. */
function withPhotos(layout: string, isInWindow: boolean): AuthoredUnit[] {
  const bins: SampleSelector = {
    ...{ k: `${layout}-bin`, ckey: `${layout}-bin`, title: "Bin", style: STYLE.BUTTON, attribute: "supplier" },
    more: { horiz: true, iwm: 1, ttl: undefined },
  };
  const photos = uploader(`${layout}-photos`, [8, 60, 168, 150], "Photos of it", ["Glass", "Paper", "Metal"], "Bin");
  // Object.assign changes the uploader's report and returns that same object. What is set on
  // `report` from here on therefore also holds for `photos`, which goes on the page.
  const report = Object.assign(photos.report!, { selectors: [bins] });
  // Begins with the glass bin chosen. The choice is filed under the selector's `ckey`, which is
  // how the two belong together.
  const choices = { [bins.ckey]: { attribute: "supplier", include: true, elements: ["hGlass;supplier"] } };
  // Object.assign copies undefined as well, so an `only` that the uploader may have set gives way
  // to the choice.
  Object.assign(report.shape, { only: undefined, choices });
  // `l` is true for the panel that is on show first: the chooser when it is alone in the window,
  // else the hint.
  const panel = (name: string, l: boolean, units: AuthoredUnit[]): AuthoredUnit => ({
    ...{ k: `${layout}-${name}`, t: T.PANEL, defn: { l }, units },
  });
  // The look is replaced as a whole, so the control has no title of its own inside the stack,
  // which already has one.
  const chooser = panel("choose", isInWindow, [
    { ...control(bins, report, [8, 8, 284, 60]), look: { font: "14px Arial" } },
  ]);
  const hint = panel("hint", true, [field(`${layout}-text`, [8, 8, 284, 20], "Swipe to choose another bin", {})]);
  // The link names this key in `ifw`, and the window has it as its own. Without a window there is
  // no link, and the stack takes its place on the page at 220.
  const k = `${layout}-bins`;
  const look = { ...TITLE, "background-color": "#ffffff" };
  return [
    ...buttons(layout, [photos.k]),
    photos,
    ...(isInWindow ? [field(`${layout}-link`, [192, 60, 160, 20], "Another bin", { ifw: k }, LINK)] : []),
    isInWindow
      ? { k, t: T.PANELSTACK, at: [0, 0, 300, 130], look, defn: { ifw: true, ttl: "Bin" }, units: [chooser] }
      : { k, t: T.PANELSTACK, at: [8, 220, 300, 130], look, defn: { sw: true, ttl: "Bin" }, units: [hint, chooser] },
  ];
}

/**
 * The first argument of `withBars` must be the name of the layout it is put in, since that name
 * becomes part of `ck`.
 */
export const yardChoices: AuthoredDocument = {
  title: "Bin by bin",
  layouts: [
    newLayout("L1", "Boxes", withBoxes()),
    newLayout("L2", "Sliders", withSliders()),
    newLayout("L3", "Bars", withBars("L3", true)),
    newLayout("L4", "Always one bar", withBars("L4", false)),
    newLayout("L5", "Photos", withPhotos("L5", true)),
    newLayout("L6", "Photos and panels", withPhotos("L6", false)),
  ],
};
