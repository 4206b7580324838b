/** What the documents that people fill in have in common. */
import { SELECTOR_STYLES, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredLayout, AuthoredUnit, Place } from "../reports/authored";

/**
 * The eid counts from 0, so the second name gets "h1;list", and a changed order changes which name
 * an eid stands for. The value is the name itself, where numbered gives 1, 2 and so on.
 */
export const named = (names: string[]) => names.map((n, at) => ({ v: n, n, eid: `h${at};list` }));
export const numbered = (names: string[]) => names.map((n, at) => ({ v: at + 1, n }));
export const offAndOn = [{ v: "0" }, { v: "1" }];

const SUBMIT = 8;
const DISCARD = 4;

/** A button that submits the edits of the units with these keys, and one that discards them. */
export const buttons = (prefix: string, targets: string[], more: UnitDefinition = {}): AuthoredUnit[] =>
  (
    [
      ["submit", SUBMIT, 8, "Submit"],
      ["discard", DISCARD, 126, "Discard"],
    ] as const
  ).map(([name, aa, left, dpTxt]) => {
    const k = `${prefix}-${name}`;
    // The keys are joined with the record separator, so a key must not contain that character.
    const tks = targets.join("\u001E");
    // Values in more come last and can replace those before them, the key included.
    const defn = { ct: "4", style: SELECTOR_STYLES.BUTTON, aa, dpTxt, ckey: k, tks, ...more };
    return { k, t: T.SELECTOR, at: [left, 8, 110, 40], look: { font: "14px Arial" }, defn };
  });

export const field = (k: string, at: Place, v: string, defn: object, look = {}): AuthoredUnit => ({
  k,
  t: T.TEXTFIELD,
  at,
  look: { font: "13px Arial", ...look },
  defn,
  data: { v },
});
export const fieldControl = (dic: object) => ({ fgk: "body", tt: 2, txi: { sci: true, dic } });

export const TITLE = {
  ttl: { height: "28px", font: "bold 13px Arial", color: "#ffffff", "background-color": "#2768a2", padding: "0px 8px" },
  border: "1px solid #2768a2",
};

/**
 * The part and the body take their keys from k, so two layouts of one document need different
 * ones. Callers spread the result to add to it, such as a groupBy or more sections.
 */
export const newLayout = (k: string, n: string, units: AuthoredUnit[], height = 600): AuthoredLayout => ({
  k,
  n,
  width: 360,
  sections: [
    {
      k: `${k}-part`,
      t: T.DETAILS,
      units: [{ k: `${k}-body`, t: T.SUBSECTION, look: { width: "360px", height: `${height}px` }, units }],
    },
  ],
});
