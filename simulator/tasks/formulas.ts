/** Checks formulas over the objects of the sample project, and tells which functions there are. */
import { MARKERS } from "../../src/authoring/formulas/functionIds";
import { TYPE } from "../../src/authoring/formulas/tokens";
import { allBelow, allObjects, functions } from "../app/objects";
import type { ProjectObject } from "../app/project";
import type { Task } from "./task";

/**
 * A token with oi stands for an object; without it, v is bare text. sta is 0 until validation
 * stops at the token, which makes it -1.
 */
interface Parsed {
  v: string;
  tp: number;
  lv: 1;
  sta: number;
  oi?: ProjectObject;
}

const SYNTAX_ERROR = -2147214845;
const AMBIGUITY = -2147214846;
const [METRIC, FUNCTION, ATTRIBUTE, FACT] = [4, 11, 12, 13];
const NAME_TYPE = 5;

const PIECES =
  /\s+|\[[^\]]*\](?:@(?:\[[^\]]*\]|\w+))?|"[^"]*"|\d+(?:\.\d+)?|[\p{L}_][\p{L}\w.]*(?:@(?:\[[^\]]*\]|\w+))?|./gsu;
/**
 * Replaces in a single pass, so that "&amp;lt;" becomes "&lt;" and not "<".
 */
const decode = (text = "") =>
  text.replace(/&(?:#x(\w+)|(\w+));/g, (_, code, name) =>
    code ? String.fromCodePoint(Number.parseInt(code, 16)) : ({ amp: "&", lt: "<", gt: ">", quot: '"' } as any)[name],
  );
const attribute = (xml: string, name: string) => decode(new RegExp(`\\b${name}="([^"]*)"`).exec(xml)?.[1]);
const plainName = (text: string) =>
  text
    .replace(/@.*$/s, "")
    .replace(/^\[|\]$/g, "")
    .toLowerCase();
const isName = (text: string) => /^[[\p{L}_]/u.test(text);

/** The tokens of the XML, with typed text taken apart. Objects keep the id that they came with. */
function readTokens(xml: string): Parsed[] {
  const tokens: Parsed[] = [];
  for (const [, own = "", inside = ""] of xml.matchAll(/<tkn ([^>]*)>(.*?)<\/tkn>/gs)) {
    const tp = Number(attribute(own, "tp"));
    // Dropped here because validateMetric sets its own markers around the tokens that it answers.
    if (tp === TYPE.START || tp === TYPE.END) continue;
    const v = attribute(own, "v");
    const did = attribute(inside, "did");
    const n = attribute(inside, "n");
    if (did) tokens.push({ v, tp: NAME_TYPE, lv: 1, sta: 0, oi: { did, n, t: Number(attribute(inside, "t")), st: 0 } });
    else
      for (const [piece] of v.matchAll(PIECES))
        if (piece.trim()) tokens.push({ v: piece, tp: NAME_TYPE, lv: 1, sta: 0 });
  }
  return tokens;
}

/** Reads a formula from left to right: values and operators take turns. Answers the first token that doesn't fit. */
function findWrong(tokens: Parsed[]): { at: number; text: string } | undefined {
  // One entry for each parenthesis still open, true where a function stands in front; the last one
  // decides whether a comma or semicolon may follow.
  const open: boolean[] = [];
  // Stays true behind "(" and behind a function, and stays false behind ")", as a closed pair
  // counts as a value.
  let needsValue = true;
  for (const [at, { v, oi }] of tokens.entries()) {
    const next = tokens[at + 1]?.v;
    if (v === "(") {
      if (!needsValue) return { at, text: `An operator is missing in front of "(".` };
      open.push(tokens[at - 1]?.oi?.t === FUNCTION);
    } else if (v === ")") {
      if (needsValue) return { at, text: `A value is missing in front of ")".` };
      if (!open.length) return { at, text: `")" closes nothing.` };
      open.pop();
    } else if (/^[-+*/<>=|,;]$/.test(v)) {
      // A minus may also be a sign, so "3 * -2" passes where "3 * / 2" stops at the slash.
      if (needsValue && v !== "-") return { at, text: `A value is missing in front of "${v}".` };
      if ((v === "," || v === ";") && !open.at(-1))
        return { at, text: `"${v}" stands between the arguments of functions.` };
      needsValue = true;
    } else if (!needsValue) return { at, text: `An operator is missing in front of "${v}".` };
    else if (oi?.t === FUNCTION) {
      if (next !== "(") return { at, text: `"(" is missing behind "${v}".` };
    } else if (!oi && !/^["\d]/.test(v)) return { at, text: `There is no "${v}".` };
    else needsValue = false;
  }
  // Without tokens this is -1, an index at which validateMetric finds nothing to mark.
  const last = tokens.length - 1;
  if (needsValue) return { at: last, text: last < 0 ? "The formula is empty." : "The formula ends too early." };
  return open.length ? { at: last, text: `")" is missing.` } : undefined;
}

export const formulaTasks: Record<string, Task> = {
  validateMetric({ tokenStreamXML }) {
    const items = readTokens(tokenStreamXML);
    // Keyed by type and id, so an object met twice counts once and isn't taken for ambiguous.
    const known = new Map<string, ProjectObject>();
    for (const [object] of allBelow(allObjects())) {
      if ([METRIC, FUNCTION, ATTRIBUTE, FACT].includes(object.t)) known.set(`${object.t} ${object.did}`, object);
    }
    const answer = (more: object) => ({
      tks: { items: [{ v: "!", tp: TYPE.START, lv: 4 }, ...items, { v: "", tp: TYPE.END, lv: 4 }], ...more },
    });
    for (const [index, token] of items.entries()) {
      if (token.oi || !isName(token.v)) continue;
      // Functions are matched only in front of "(" and other objects only elsewhere, so a metric
      // and a function may share a name.
      const isCall = items[index + 1]?.v === "(";
      const meant = [...known.values()].filter(
        ({ n, t }) => n.toLowerCase() === plainName(token.v) && (t === FUNCTION) === isCall,
      );
      if (meant.length > 1) {
        token.sta = -1;
        return answer({ rjec: AMBIGUITY, rjed: `"${token.v}" may mean several objects.`, srfd: { items: meant } });
      }
      if (meant[0]) token.oi = meant[0];
    }
    // Names must be resolved by now: findWrong reports a name without oi as unknown, and knows a
    // call by the type in oi.
    const wrong = findWrong(items);
    if (!wrong) return answer({});
    if (items[wrong.at]) items[wrong.at]!.sta = -1;
    return answer({ rjec: SYNTAX_ERROR, rjed: wrong.text });
  },

  getSystemFunctions: () => ({
    fncs: [{ n: "Basic Functions", fns: [...functions, { did: MARKERS.basic, n: "Greatest" }] }],
  }),
};
