/** What the forms of an attribute are converted to, as their formulas tell it and write it. */
import { desc } from "../../core/locale/descriptors";
import { BFTP } from "../../core/locale/exprCodes";
import type { DatasetAttribute, DatasetForm } from "../../models/gridData";
import { MetricDataService } from "../formulas/MetricDataService";
import { getTokenStreamXML } from "../formulas/tokenStream";
import { type Token, textOf } from "../formulas/tokens";
import { newFormToken, newFunctionToken, newTextToken } from "./formTokens";

export type ConversionName = "ToString" | "ToDateTime" | "ToNumber";
export const KEEP = "keepOriginal";
/** No pattern. */
export const DEFAULT_PATTERN = "Default";

export interface Conversion {
  func: ConversionName | typeof KEEP;
  pattern: string;
}

interface FetchedForm {
  fid: string;
  fnm?: string;
  ftk: Token[];
}

const NAMES: readonly ConversionName[] = ["ToString", "ToDateTime", "ToNumber"];
/** A function that converts, its settings, and the bracket in front of what it converts. */
const HEAD = /^\s*(ToString|ToDateTime|ToNumber)\s*(<(?:"[^"]*"|[^">])*>)?\s*\(/i;
const PATTERN = /^<\s*Pattern\s*=\s*"(.+)"\s*>$/is;
/** Texts and names may hold brackets, too. */
const BRACKETS = /"[^"]*"|\[[^\]]*\]|[()]/g;

/** The offered conversions with the base type of what comes out. */
export const getConversions = () => [
  { n: desc(13772, "Keep Original"), v: KEEP },
  { n: desc(12276, "String"), v: "ToString", bft: BFTP.TEXT },
  { n: desc(2052, "Date"), v: "ToDateTime", bft: BFTP.DATE },
  { n: desc(3434, "Number"), v: "ToNumber", bft: BFTP.NUMBER },
];

export const takesPattern = (func: string): boolean => func === "ToDateTime" || func === "ToString";

/** Whether the bracket that was opened in front of the text closes with its last character. */
function closesAtEnd(text: string): boolean {
  let depth = 1;
  for (const { 0: part, index } of text.matchAll(BRACKETS)) {
    if (part === "(") depth++;
    else if (part === ")" && --depth === 0) return index > 0 && index === text.length - 1;
  }
  return false;
}

/** The conversion that is the whole formula. One that is only a part of it doesn't count. */
export function readConversion(formula = ""): Conversion {
  const [head, name, settings = ""] = HEAD.exec(formula) ?? [];
  const func = NAMES.find((known) => known.toLowerCase() === name?.toLowerCase());
  if (!func || !closesAtEnd(formula.slice(head!.length).trimEnd())) return { func: KEEP, pattern: DEFAULT_PATTERN };
  const pattern = PATTERN.exec(settings)?.[1];
  return { func, pattern: pattern?.trim() ? pattern : DEFAULT_PATTERN };
}

/** What the formula's own conversion converts. A formula that is none any more is converted as a whole. */
function argumentsOf(tokens: readonly Token[]): Token[] {
  const inner = tokens.slice(2, -2);
  const start = inner.findIndex((token) => textOf(token).endsWith("("));
  return start < 0 ? tokens.slice(1, -1) : inner.slice(start + 1);
}

/** The formula of the converted form, from the form itself or from the tokens of its former formula. */
export function writeConversion(
  attribute: DatasetAttribute,
  form: DatasetForm,
  { func, pattern }: Conversion,
  tokens?: readonly Token[],
): string {
  const items = tokens ? argumentsOf(tokens) : [newFormToken(attribute, form)];
  if (func !== KEEP) {
    const hasPattern = takesPattern(func) && !!pattern.trim() && pattern !== DEFAULT_PATTERN;
    items.unshift(newFunctionToken(func, true), newTextToken(hasPattern ? `<Pattern="${pattern}">(` : "("));
    items.push(newTextToken(")"));
  }
  return getTokenStreamXML({ items });
}

/** Asks the server for the forms' formulas, one after the other. A failure, which the application shows, ends it. */
export function fetchFormTokens(
  msgID: string | undefined,
  metricId: string,
  forms: readonly DatasetForm[],
  done: (fetched: FetchedForm[]) => void,
): void {
  const fetched: FetchedForm[] = [];
  const fetchNext = (index: number): void => {
    const form = forms[index];
    if (!form) {
      done(fetched);
      return;
    }
    const { fid, fnm } = form;
    const formula = { metricId, formID: fid, objectType: 12, tokenStreamXML: "", metricXML: "", msgID };
    MetricDataService.validateMetric(formula, {
      success(answer) {
        const ftk = answer?.tks?.items;
        if (ftk) fetched.push({ fid, fnm, ftk });
        fetchNext(index + 1);
      },
    });
  };
  fetchNext(0);
}
