import { expect, test } from "vitest";
import { color } from "./color";

test.each<[keyof typeof color, unknown[], unknown]>([
  ["encodeColor", ["#FF8000"], 33023],
  ["encodeColor", ["transparent"], -1],
  ["encodeColor", ["-2"], -2],
  ["encodeColor", [-2], -2],
  ["encodeColor", ["", "#000000"], 0],
  ["encodeColor", ["#abc"], 3243],
  ["decodeColor", [33023], "#FF8000"],
  ["decodeColor", ["255"], "#FF0000"],
  ["decodeColor", [-1], "#FFFFFF"],
  ["decodeColor", [-2], "#FEFFFF"],
  ["decodeColor", ["none"], "#000000"],
  ["rgbStr2rgb", ["rgba( 1, 22 ,255, 0.5)"], ["1", "22", "255"]],
  ["rgbStr2rgb", ["transparent"], ["0", "0", "0"]],
  ["rgbStr2hex", ["rgb(255, 128, 0)"], "#ff8000"],
  ["rgbStr2hex", ["transparent"], "transparent"],
  ["rgb2hex", [255, 128.9, "0"], "ff8000"],
  ["rgb2hex", [256, 0, 0], "000000"],
  ["hex2rgb", ["#abc"], [170, 187, 204]],
  ["hex2rgb", ["abc"], [170, 187, 204]],
  ["hex2rgb", ["ff8000"], [255, 128, 0]],
  ["hex2bgr", ["#ff8000"], [0, 128, 255]],
  ["fixFullHexValue", ["blue"], "blue"],
  ["rgb2hsv", [255, 0, 0], [0, 100, 100]],
  ["rgb2hsv", [0, 0, 0], [0, 0, 0]],
  ["rgb2hsv", [255, 0, 128], [330, 100, 100]],
  ["hsv2hex", [0, 100, 100], "ff0000"],
  ["hsv2hex", [360, 100, 100], "ff0000"],
  ["hsv2hex", [210, 50, 80], "6699cc"],
  ["hsl2hex", [0, 1, 0.5], "#ff0000"],
  ["hsl2hex", [0.3, 0, 0.5], "#808080"],
  ["getContrastingColor", ["#7c7c7c", "dark", "light"], "dark"],
  ["getContrastingColor", ["#7d7d7d", "dark", "light"], "light"],
  ["getHighlightColor", [[255, 255, 255]], "#ffce7f"],
  ["getHighlightColor", [["255", "255", "255"], true], "#efe6d8"],
  ["getHighlightColor", [[0, 0, 0]], "#3f3f3f"],
  ["get3DBorderColor", [[200, 200, 200], "light"], "#b4b4b4"],
  ["get3DBorderColor", [[100, 100, 100], "light"], "#a2a2a2"],
  ["get3DBorderColor", [[100, 100, 100], "dark"], "#282828"],
  ["get3DBorderColor", [[0, 0, 0], "dark"], "#1e1e1e"],
  ["findMidColorHex", ["#000000", "#ffffff"], "#7f7f7f"],
])("%s of %j is %j", (name, args, expected) => {
  expect((color as any)[name](...args)).toEqual(expected);
});

test("luminance weighs green most", () => {
  expect(color.getLuminance("#ffffff")).toBeCloseTo(255);
  expect(color.getLuminance("#00ff00")).toBeCloseTo(182.376);
});

test("colours survive the way through the hue models", () => {
  for (let n = 0; n < 0x1000000; n += 65_521) {
    const text = `#${n.toString(16).padStart(6, "0")}`;
    expect(color.hsl2hex(...color.hex2hsl(text))).toBe(text);
    const back = color.hsv2rgb(...color.hex2hsv(text));
    // Whole degrees and percents cost up to a few steps.
    const errors = color.hex2rgb(text).map((part, at) => Math.abs(part - back[at]!));
    expect(Math.max(...errors)).toBeLessThan(5);
  }
});
