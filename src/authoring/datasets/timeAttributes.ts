/** Makes attributes for years, quarters, months, weeks and days out of an attribute with a date. */
import { configure } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { BFTP } from "../../core/locale/exprCodes";
import type { DatasetAttribute, DatasetForm } from "../../models/gridData";
import { WebCheckList } from "../../ui/lists/WebCheckList";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import { getTokenStreamXML } from "../formulas/tokenStream";
import { argDelimiter, type Token } from "../formulas/tokens";
import { isFunctionName, newFormToken, newFunctionToken, newTextToken } from "./formTokens";
import { findDateForm } from "./lookups";

/** Names of the new attributes' forms, in their order. */
const FORMS = ["ID", "DESC", "DATE"] as const;

/** A kind of time attribute with its formulas, in which "#" is the date's form and "|" stands between arguments. */
type TimeKind = { n: string } & { [F in (typeof FORMS)[number]]?: string };

/**
 * One attribute to be made. Each formula is the XML of a token stream, not plain text, which
 * `isTokenStream` states to the receiver.
 */
export interface NewAttribute {
  name: string;
  isTokenStream: true;
  forms: { n: string; formula: string; bft: number }[];
}

/**
 * A function, so the names are looked up when an editor is made and each editor has its own items.
 * IDs of kinds tied to a year put the year first: quarter 3 of 2024 gives 2024 * 10 + 3 = 20243,
 * and July gives 202407. They stay distinct across years and sort in time order, while an ID such
 * as "Month(#)" repeats each year.
 */
const getKinds = (): TimeKind[] => [
  { n: desc(873, "Year"), ID: "Year(#)" },
  { n: desc(10051, "Quarter of Year"), ID: "Quarter(#)", DESC: `Concat("Q"|This@ID)` },
  {
    n: desc(10050, "Quarter"),
    ID: "Year(#) * 10 + Quarter(#)",
    DESC: `Concat("Q"|Quarter(#)| ", "|Year(#))`,
    DATE: "QuarterStartDate(#)",
  },
  { n: desc(10049, "Month of Year"), ID: "Month(#)", DESC: `ToString<Pattern="mmmm">(#)` },
  {
    n: desc(871, "Month"),
    ID: "Year(#) * 100 + Month(#)",
    DESC: `ToString<Pattern="mmm yyyy">(#)`,
    DATE: "MonthStartDate(#)",
  },
  { n: desc(10047, "Week of Year"), ID: "Week(#)" },
  {
    n: desc(10048, "Week"),
    ID: "Year(#) * 100 + Week(#)",
    DESC: `Concat("W"|Week(#)| ", "|Year(#))`,
    DATE: "WeekStartDate(#)",
  },
  { n: desc(11608, "Day of Year"), ID: "DayOfYear(#)" },
  { n: desc(10046, "Day of Month"), ID: "DayOfMonth(#)" },
  { n: desc(10045, "Day of Week"), ID: "DayOfWeek(#)", DESC: `ToString<Pattern="ddd">(#)` },
];

function writeFormula(formula: string, attribute: DatasetAttribute, date: DatasetForm): string {
  // A word before a bracket becomes a function token only if isFunctionName knows it. Otherwise it
  // stays text, like the operators and literals around it.
  const toToken = (part: string): Token => {
    if (part === "#") return newFormToken(attribute, date);
    // The formulas above use "|" so that they need not know the delimiter that the token stream
    // expects.
    if (part === "|") return newTextToken(argDelimiter);
    return isFunctionName(part) ? newFunctionToken(part) : newTextToken(part);
  };
  // The capturing group makes split keep the separators. "Year(#) * 10 + Quarter(#)" becomes
  // "Year", "(", "#", ") * 10 + ", "Quarter", "(", "#", ")". The filter drops the empty text that
  // split leaves at the start or between neighbouring separators.
  const parts = formula.split(/(\w+(?=[(<])|[#|])/).filter(Boolean);
  return getTokenStreamXML({ items: parts.map(toToken) });
}

export const timeAttributes = {
  /** Null for an attribute without a date. */
  getCreateTimeDAEditorCfg(
    attribute: DatasetAttribute,
    callback: (attributes: NewAttribute[]) => unknown,
  ): EditorConfig | null {
    // Chosen once, so the formulas of all the new attributes refer to the same form.
    const date = findDateForm(attribute);
    if (!date) return null;
    const items = getKinds();
    // Forms follow the order of FORMS, and those without a formula are left out. Year gets just an
    // ID, while Month gets ID, DESC and DATE, of which DATE alone has the date type.
    const make = (kind: TimeKind): NewAttribute => ({
      isTokenStream: true,
      forms: FORMS.filter((n) => kind[n]).map((n) => ({
        n,
        formula: writeFormula(kind[n]!, attribute, date),
        bft: n === "DATE" ? BFTP.DATE : BFTP.RESERVED,
      })),
      name: `${attribute.n} (${kind.n})`,
    });
    return new EditorConfig({
      cssClass: "CreateTimeAttribute-MenuEditor",
      data: { okEnabled: false },
      bindings: { okEnabled: "this.data.okEnabled" },
      contents: [
        configure(WebCheckList, {
          alias: "kinds",
          items,
          onselectionChange() {
            // OK starts disabled and follows the number of selected entries, so clearing the last
            // one disables it again.
            this.parent.data.set("okEnabled", Object.keys(this.selectedIndices).length > 0);
          },
        }),
      ],
      // The list was given this same array, so its indices fit `items`. The new attributes come in
      // the order of `items`, not in the order of selection.
      fnOk: (_data: unknown, editor: any) =>
        callback(items.filter((_kind, n) => editor.kinds.selectedIndices[n]).map(make)),
    });
  },
};
