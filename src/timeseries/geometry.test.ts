import { describe, expect, test } from "vitest";
import { _HasSliderEdges } from "./_HasSliderEdges";
import { bandAround, widthsOf } from "./band";

describe("the band around the window", () => {
  test.each([
    // [points, window] → band
    [100, [50, 60], [32, 78]],
    [100, [0, 10], [0, 46]],
    [100, [90, 100], [54, 100]],
    [20, [3, 8], [0, 20]],
    [100, [0, 100], [0, 100]],
    [10, [9, 10], [4, 10]],
  ] as const)("of %i points", (count, [rns, rne], band) => {
    const { ACrns, ACrne } = bandAround(count, rns, rne);
    expect([ACrns, ACrne]).toEqual(band);
  });

  test("is as wide as its window is long", () => {
    const widthsFor = (rns: number, rne: number) => widthsOf(100, rns, rne, bandAround(100, rns, rne), 300);
    expect(widthsFor(50, 60)).toEqual({ totalChartWidth: 3300, acContentWidth: 1500, RTX: 3299 / 99 });
    expect(widthsFor(0, 100)).toEqual({ totalChartWidth: 300, acContentWidth: 300, RTX: 299 / 99 });
  });
});

describe("the slider", () => {
  const Slider = _HasSliderEdges(
    class {
      windowSize = 0;
      getWidth = () => 341;
    },
  );
  const make = (windowSize: number, edges: Partial<InstanceType<typeof Slider>>) =>
    Object.assign(new Slider(), { windowSize, MRTX: 320 / (windowSize - 1) }, edges);

  test.each([
    // [start of a window of two points, its slider]
    [0, 10],
    [499, 160],
    [998, 310],
  ])("stands around the window at %i, and has room for its handles", (start, left) => {
    const slider = make(1000, {});
    slider.calculateSXP(start, start + 2, true);
    slider.makeSureMasterSliderNoOverlap();
    expect([slider.SLXP, slider.SRXP]).toEqual([left, left + 20]);
    expect(slider.windowOfSlider(2)).toEqual({ rns: start, rne: start + 2 });
  });

  test("stays within the overview", () => {
    const slider = make(100, { SLXP: 300, SRXP: 360 });
    slider.makeSureMasterSliderNotBeyondTheMargin(true);
    expect([slider.SLXP, slider.SRXP]).toEqual([270, 330]);
    Object.assign(slider, { SLXP: -20, SRXP: 40 });
    slider.makeSureMasterSliderNotBeyondTheMargin();
    expect([slider.SLXP, slider.SRXP]).toEqual([10, 40]);
    // A handle dragged beyond the other one stops beside it.
    Object.assign(slider, { SLXP: 200, SRXP: 100 });
    slider.makeSureMasterSliderNoOverlap("R");
    expect([slider.SLXP, slider.SRXP]).toEqual([80, 100]);
  });

  test("keeps the length of its window when it is dragged to an end", () => {
    const slider = make(20, { SLXP: 10, SRXP: 98 });
    expect(slider.windowOfSlider(6)).toEqual({ rns: 0, rne: 6 });
    Object.assign(slider, { SLXP: 10, SRXP: 60 });
    expect(slider.windowOfSlider(6)).toEqual({ rns: 0, rne: 6 });
  });

  test.each([
    ["L", 40, 100],
    ["R", 100, 160],
    [undefined, 100, 160],
  ] as const)("spans two points when %s is dragged", (sliderDragMode, left, right) => {
    const edges = { SLXP: 100, SRXP: 100, MRTX: 60, sliderDragMode };
    const [equal, narrow] = [make(6, edges), make(6, edges)];
    equal.makeSureSXPNotEqual();
    narrow.makeSureSelectedIntervalMoreThanTwo();
    for (const { SLXP, SRXP } of [equal, narrow]) expect([SLXP, SRXP]).toEqual([left, right]);
  });
});
