/** Questions of every kind, beside the one whose answer decides what a report shows. */
import type { PromptRecord } from "../../src/filtering/prompts/WebPrompt";

const NUMBER = 6;
const TEXT = 8;
const DATE = 14;
const FLAG = 24;

const ask = (
  pin: number,
  ttl: string,
  mn: string,
  datatp: number,
  properties: Record<string, string>,
  more: PromptRecord = {},
): PromptRecord => ({
  ...{ ptp: 1, dptp: 1, pin, ttl, mn, datatp, min: "", max: "", hasAns: false, ...more },
  loc: { pin, did: `question-${pin}`, t: 10 },
  prs: Object.entries(properties).map(([n, v]) => ({ n, v })),
});

export const otherQuestions: readonly PromptRecord[] = [
  ask(2, "Note", "What the report is for", TEXT, { DisplayStyle: "Text box" }, { max: "40" }),
  ask(
    3,
    "Least population in millions",
    "Smaller countries are left out",
    NUMBER,
    { DisplayStyle: "Text box" },
    { min: "0", max: "1500", reqd: true, ans: { text: "10" } },
  ),
  ask(4, "Decimals", "Digits after the point", 1, { DisplayStyle: "Stepper", Interval: "1" }, { min: "0", max: "4" }),
  ask(
    5,
    "Share of the world",
    "In percent",
    NUMBER,
    { DisplayStyle: "Slider", Interval: "0.5" },
    { min: "0", max: "20", ans: { text: "2.5" } },
  ),
  ask(6, "Totals", "Adds a row for each region", FLAG, { DisplayStyle: "Switch" }, { ans: { text: "1" } }),
  ask(7, "As of", "", DATE, { DisplayStyle: "Text box" }, { ans: { text: "1/5/2026" } }),
  ask(8, "Next check", "", DATE, { DisplayStyle: "Text box", ShowTime: "-1", Interval: "5" }),
  ask(9, "Shelf", "Scan its code, or type it", TEXT, { DisplayStyle: "Barcode" }),
  ask(10, "Latitude", "", NUMBER, { DisplayStyle: "GeoLocation", GeographicCoordinate: "0" }, { ans: { text: "" } }),
  ask(11, "Longitude", "", NUMBER, { DisplayStyle: "GeoLocation", GeographicCoordinate: "1" }, { ans: { text: "" } }),
];
