import { expect, test } from "vitest";
import { detectTouchModes } from "./actions";

const link = [{ links: [{}] }];
const document = { layouts: [{ units: { no: {} } }, { loaded: true, units: { grid: {}, window: { ifw: true } } }] };
const title = (tks: string, more?: object) => ({ n: "", sc: { tks }, ...more });

test.each([
  ["nothing", {}, { hasSelector: false, hasLinkDrill: false }],
  ["a selector of a window", { row: [title("window")] }, { hasSelector: true, hasGridTarget: false }],
  ["one of a grid behind it", { row: [title("window"), title("no\u001Egrid")] }, { hasGridTarget: true }],
  ["the metrics' selector", { row: [title("grid", { otp: "-1" })] }, { hasSelector: false }],
  ["a linked title", { row: [{ n: "" }, { n: "", lm: link }] }, { hasLinkDrill: true, firstRowLinkDrillIndex: 1 }],
  [
    "a linked metric",
    { col: [{ n: "", es: [{ n: "" }, { n: "" }], lm: [{}, ...link] }] },
    { hasLinkDrill: true, firstRowLinkDrillIndex: undefined, firstColLinkDrillIndex: 1 },
  ],
])("%s decides what a tap does", (_, gts, modes) => {
  expect(detectTouchModes({ gts }, document as any)).toMatchObject(modes);
});
