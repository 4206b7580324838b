/*
 * Checks the drawing helpers on a small real canvas, and the label, tooltip and text helpers on
 * elements that the browser lays out. A plain object with just the fields the helpers read stands
 * in for a chart and is made anew before each test, so ink and labels don't carry over. Drawing is
 * judged by the opacity or colour of single pixels, placement by coordinates worked out from the
 * fixed sizes below. Colours and dates need no chart and are compared as values.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { Chart, LabelRecord, Points } from "./chart";
import { getFormattedDate, getFormattedDateLabel } from "./dates";
import { VisChartUtils as utils } from "./VisChartUtils";

/**
 * Smaller than the chart's node of 200 by 100 pixels, so canvas and node give different limits.
 */
const SIZE = { width: 100, height: 60 };
const black = { backgroundClr: [0, 0, 0], backgroundAlpha: 1, textClr: [0, 0, 0] } as Chart["formatProp"];

let chart: Chart;
beforeEach(() => {
  const canvas = Object.assign(document.createElement("canvas"), SIZE);
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  const domNode = document.body.appendChild(document.createElement("div"));
  // The relative position makes the node the origin of absolutely placed boxes. The fixed line
  // height of 14 pixels lets the tests below count lines by height.
  domNode.style.cssText = "position:relative;width:200px;height:100px;font:10px/14px Arial";
  chart = {
    ...{ id: "chart", canvas, context, animationCanvas: canvas, animationContext: context, domNode, RTY: 1 },
    ...{ margin: { t: 5, r: 2, b: 10, l: 30 }, themeColor: "#000000", formatProp: black },
    ...{ xLabelPadding: 10, yLabelPadding: 10, isDrawStartEndPoints: 0, startEndPointRadius: 2 },
    model: { mvalues: [0, 40], series: [] },
    getWidth: () => 200,
    // Labels and delayed work do nothing by default; the animation test replaces both.
    drawLabels: () => {},
    later: vi.fn(),
  };
});

/** The opacity of the canvas at a point, from 0 to 255. */
const inkAt = (x: number, y: number) => chart.context!.getImageData(x, y, 1, 1).data[3]!;
/**
 * At y 20.5 a line one pixel wide fills pixel row 20 exactly, so probes at y 20 hit it in full.
 */
const flat = (...xs: (number | undefined)[]): Points => xs.map((x) => (x === undefined ? undefined : { x, y: 20.5 }));

describe("lines", () => {
  test("break at gaps, and a point alone is a dot", () => {
    utils.drawLineSet(chart, flat(10, undefined, 40, 60, undefined, 90));
    // The lone point at 10 leaves ink, the lone last one at 90 leaves none; 25 and 75 lie in the
    // gaps.
    expect([10, 25, 50, 75, 90].map((x) => inkAt(x, 20) > 0)).toEqual([true, false, true, false, false]);
    utils.drawLineSet(chart, [undefined, undefined]);
  });

  test("drawn in pieces are whole", () => {
    utils.drawLineSetWithSplit(chart, flat(0, 20, 40, 60, 80), false, undefined, 2);
    // Each probe is the middle of one segment, so a segment lost where two pieces meet would show.
    expect([10, 30, 50, 70].every((x) => inkAt(x, 20) > 0)).toBe(true);
  });

  test("have an area, equally dark on both sides of a gap", () => {
    utils.drawLineArea(chart, flat(10, 30, undefined, 50, 70, undefined, 90), 0, 6, 50, [0, 0, 0]);
    // 166 of 255 is an opacity of about 0.65. A part painted twice would come to about 224, so
    // equal numbers prove one coat on each side. The lone point at 90 spans no area.
    expect([20, 40, 60, 90].map((x) => inkAt(x, 40))).toEqual([166, 0, 166, 0]);
    // Gaps are skipped, and the smallest y is the highest point on the canvas.
    expect(utils.getMinYPosition([undefined, { x: 0, y: 5 }, { x: 1, y: 3 }], 0, 2)).toBe(3);
  });

  test("grow frame by frame, and get their labels with the last one", () => {
    const drawLabels = vi.spyOn(chart, "drawLabels");
    let frames = 0;
    // Runs each frame at once, so the whole growth is over when `animateLineSet` returns. The
    // check before `work` proves that no earlier frame has drawn the labels.
    chart.later = (work: any) => {
      frames++;
      expect(drawLabels).not.toHaveBeenCalled();
      work();
      return () => {};
    };
    utils.animateLineSet(
      chart,
      [
        { x: 0, y: 50 },
        { x: 90, y: 50 },
      ],
      flat(0, 90),
      { rate: 6 },
    );
    expect([frames, drawLabels.mock.calls.length]).toEqual([6, 1]);
    // The line has arrived at y 20.5, and nothing is left of the one it started from at y 50, so
    // the frames before were cleared.
    expect([inkAt(45, 20) > 0, inkAt(45, 49)]).toEqual([true, 0]);
  });

  test("end in dots that tell the trend", () => {
    const colorAt = (x: number, y: number) => [...chart.context!.getImageData(x, y, 1, 1).data].slice(0, 3);
    utils.drawStartEndPoints(
      chart,
      [
        { x: 10, y: 40 },
        { x: 50, y: 20 },
        { x: 90, y: 10 },
      ],
      undefined,
      7,
    );
    // Y falls from 40 to 10, which on a canvas is a rise, and the last dot is green. Start, middle
    // and end each have their own colour; the undefined context makes the chart's own one serve.
    expect([colorAt(10, 40), colorAt(50, 20), colorAt(90, 10)]).toEqual([
      [240, 244, 62],
      [102, 51, 0],
      [0, 128, 0],
    ]);
  });
});

test("a canvas without a context is left alone", () => {
  chart.canvas!.getContext = () => null;
  // Passes when nothing is thrown.
  utils.fillBackground(chart);
});

describe("labels", () => {
  const place = (text: string, x: number, y: number, record: LabelRecord) =>
    !!utils.addLabel(chart, text, x, y, 40, false, record);

  test("of the x axis never overlap or leave the chart", () => {
    const record = { x: 0, y: 0, w: 0 };
    const placed = [45, 50, 94, 95, 140, 181].map((x) => place("text", x, 0, record));
    // With 20 pixels on each side, a label at 45 would begin at 25, left of the margin of 30,
    // while one at 50 just fits. From there 94 is too near and 95 is far enough. A refused label
    // must leave the record alone, or 94 would also have kept out 95. At 181 the label would end
    // at 201, beyond the width of 200, and is only 41 from the one before.
    expect(placed).toEqual([false, true, false, true, true, false]);
    // Refused labels leave no element behind.
    expect(chart.domNode!.childElementCount).toBe(3);
  });

  test("of the y axis never overlap or reach the x axis", () => {
    const record = { x: 0, y: 0, h: 0 };
    // Goes from the bottom up, as the record knows only the label placed before. A refused label
    // gives undefined; a placed one has to sit 10 pixels above its y.
    const heights = [47, 45, 30, 14].map((y) => {
      const label = utils.addDataLabel(chart, "1K", y, record);
      return label?.style.transform.includes(`${y - 10}px`);
    });
    expect(heights).toEqual([undefined, true, undefined, true]);
  });

  test("are text", () => {
    const label = utils.addLabel(chart, "<b>A</b>", 100, 0, 40, true, { x: 0, y: 0, w: 0 })!;
    // Markup in a label stays visible as text, also when it is turned.
    expect([label.textContent, label.style.transform.includes("rotate(45deg)")]).toEqual(["<b>A</b>", true]);
  });
});

test("a tooltip finds its place beside the point", () => {
  // Assigning a string to `style` sets the element's whole inline style.
  const box = (width: number, height: number) =>
    Object.assign(document.createElement("div"), { style: `position:absolute;width:${width}px;height:${height}px` });
  const [tooltip, container] = [box(40, 20), box(300, 200)];
  chart.domNode!.append(tooltip, container);
  const placeAt = (x: number, y: number, gap?: number) => {
    utils.positionTooltip(tooltip, { x, y }, container, gap);
    return [tooltip.style.left, tooltip.style.top].map((side) => Number.parseInt(side, 10));
  };
  // The results show a gap of 45 when none is given. At x 250 the box goes left: 250 - 45 - 40 =
  // 165. At 60 that would be negative, so it is centred at 60 - 20 = 40; at 10 even that fails,
  // and it goes right to 10 + 45 = 55. Above the point means 180 - 45 - 20 = 115.
  expect([placeAt(250, 180), placeAt(60, 180), placeAt(10, 180), placeAt(250, 40)]).toEqual([
    [165, 115],
    [40, 115],
    [55, 115],
    [165, 30],
  ]);
  // Without room above, the box is centred on the point's height, and at y 5, where that fails
  // too, it goes below: 5 + 45 = 50. Beside (60, 30) it moves right, since centred it would cover
  // the point. A gap of 5 gives 100 - 5 - 40 = 55 and 100 - 5 - 20 = 75.
  expect([placeAt(250, 5), placeAt(60, 30), placeAt(10, 5), placeAt(100, 100, 5)]).toEqual([
    [165, 50],
    [105, 20],
    [55, 50],
    [55, 75],
  ]);
  container.style.width = "30px";
  // The container is narrower than the tooltip, and the left side stops at 0.
  expect(placeAt(10, 10)).toEqual([0, 0]);
  utils.positionTooltip(tooltip, undefined, container);
});

describe("colours", () => {
  // For greys the border lies between 150, which is #969696, and 151. Colour names aren't read, so
  // "white" doesn't count as light.
  test.each([
    ["#fff", true],
    ["#969696", false],
    ["rgb(151, 151,151)", true],
    ["RGBA(0,0,0,1)", false],
    ["rgba(255,255,0,0.5)", true],
    ["white", false],
    ["", false],
    [undefined, false],
  ])("%s is light: %s", (text, isLight) => {
    expect(utils.isLightColor(text)).toBe(isLight);
  });

  test("in all their forms", () => {
    // An opacity of 0 is a real value and must not be taken for a missing one.
    expect([utils.rgb2rgbStr([1, 2, 3], 0), utils.rgb2rgbStr([1, 2, 3]), utils.rgb2rgbStr([1, 2])]).toEqual([
      "rgba(1,2,3,0)",
      "rgb(1,2,3)",
      "",
    ]);
    expect(utils.rgbaStr2rgba("rgba(1, 2, 3, 0.5)")).toEqual(["1", "2", "3", "0.5"]);
    // Black at half opacity over white is 127.5, and the fraction is cut off.
    expect(utils.getRGBWithOpacity([0, 0, 0], 0.5)).toEqual([127, 127, 127]);
    expect(utils.getRGBWithOpacity([0, 0, 0], Number.NaN)).toBeUndefined();
    // #7fffff is the last colour below #800000 when read as one number, and the answer flips
    // between these two.
    expect(["#7fffff", "#800000"].map((themeColor) => utils.getColor({ themeColor }))).toEqual(["#ffffff", "#000000"]);
  });

  test("of what a visualization stands on", () => {
    const units = { box: { fmts: { "background-color": "#123456" } }, row: {} };
    const loaded = { k: "L2", loaded: true, units, fmts: { "background-color": "#fff" } };
    const docModel = { defn: { layouts: [{ k: "L1", loaded: true }, loaded, { k: "L3" }] } };
    const model = { k: "grid", parent: { k: "row", parent: { k: "box" } } };
    // The grid has no unit and the row's unit has no formats, so the search climbs on to the box.
    // With no parents, the next check gets the colour of the loaded layout.
    expect(utils.getAncestorBgColor({ xtabModel: { docModel }, model })).toBe("#123456");
    expect(utils.getAncestorBgColor({ xtabModel: { docModel }, model: {} })).toBe("#fff");
    expect(utils.getAncestorBgColor({ model })).toBeUndefined();
  });
});

test("serial days become dates of the calendar here", () => {
  const ms = utils.convertRawValueToMilliseconds;
  // The fraction of the day is dropped, and the result is midnight in the local time zone, so the
  // test holds in any zone.
  expect(new Date(ms("25569.9")).toString()).toBe(new Date(1970, 0, 1).toString());
  // 45108 is 1 July 2023.
  expect([getFormattedDate("45108", true), getFormattedDate("45108"), getFormattedDate("Q1")]).toEqual([
    "July 1, 2023",
    "Jul-1-23",
    "Q1",
  ]);
  const record = { month: 0, day: 0, year: 0 };
  let before: any;
  const labels = [44931, 44938, 44959, 45295, 45661, "", "n/a"].map((day) => {
    const label = getFormattedDateLabel(String(day), record, before);
    // A copy, because the next call fills the same record again.
    before = { ...record };
    return label;
  });
  // The month appears only when it or the year changes: 44938 is in the same month as 44931 and
  // gives just "12". 45295 and 45661 are both 4 January, and the changed year brings back the full
  // form.
  expect(labels).toEqual(["Jan 5 23", "12", "Feb 2", "Jan 4 24", "Jan 4 25", "", "n/a"]);
});

describe("texts are cut to their room", () => {
  const TEXT = "The quick brown fox jumps over the lazy dog";
  let element: HTMLElement;
  let measurer: HTMLElement;
  beforeEach(() => {
    element = chart.domNode!.appendChild(document.createElement("div"));
    // Sits in the same node as the element, so it inherits the same font and its widths are
    // comparable.
    measurer = chart.domNode!.appendChild(document.createElement("span"));
    element.style.width = "100px";
  });

  test("in one line", () => {
    element.textContent = TEXT;
    utils.truncateTextToLine(element, measurer, 1);
    expect(element.textContent).toMatch(/^The quick brown.*\.\.\.$/);
    expect(utils.getLen(element.textContent!, measurer)).toBeLessThanOrEqual(100);
    element.textContent = "The quick";
    utils.truncateTextToLine(element, measurer, 1);
    expect(element.textContent).toBe("The quick");
  });

  test("word by word", () => {
    const canvas = document.createElement("canvas");
    const cut = (lines: number, text = TEXT) => [
      utils.truncateTextToLineWithWordWrap2(element, text, canvas, lines),
      element.textContent,
    ];
    // The text fits into three lines of 100 pixels, so it stays whole and the answer is false.
    expect(cut(3)).toEqual([false, TEXT]);
    const [isCut, text] = cut(2) as [boolean, string];
    expect([isCut, TEXT.startsWith(text.replace(/ *\.\.\.$/, ""))]).toEqual([true, true]);
    element.textContent = text;
    expect(element.offsetHeight).toBe(28);
    // This variant reads the text from the element, so the full text has to be put back first.
    element.textContent = TEXT;
    utils.truncateTextToLineWithWordWrap(element, measurer, 2);
    expect(element.textContent).toMatch(/^The quick brown .*\.\.\.$/);
    element.style.width = "";
    // Without a width in the element's own style only the dots remain, and the answer is undefined
    // instead of false.
    expect(cut(2)).toEqual([undefined, "..."]);
  });

  test("by height", () => {
    const text = utils.truncateDivContent(TEXT, element, 28);
    element.textContent = text;
    // 28 pixels are two lines of 14.
    expect([text.endsWith("..."), element.offsetHeight]).toEqual([true, 28]);
    expect(utils.truncateDivContent("The", element, 28)).toBe("The");
  });

  test("and the narrowest room ends with a letter a piece", () => {
    for (const width of [0, 3, 6]) {
      // Even a width of 0 must yield one letter a piece, or the splitting would never get on. Both
      // spaces survive.
      expect(utils.splitWordIfTooLong("ab  c", measurer, width, 0, 7)).toBe("a b  c");
    }
  });
});
