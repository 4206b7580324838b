/** Describes the conditions of a filter, as markup and as text, and writes a filter as XML. */
import { desc, requiresDescs } from "../../core/locale/descriptors";
import { expr } from "../../core/locale/expr";
import { ET, FN, FNT } from "../../core/locale/exprCodes";
import { listSeparator } from "../../core/locale/locales";
import { publish } from "../../core/root";
import { string } from "../../core/util/string";
import { type Constant, type ExprNode, isGroup, type LevelUnit } from "./ExprNode";
import { filterXml } from "./filterXml";

interface Options {
  /** For a condition that says nothing yet. */
  emptyText?: string;
  /** For a list of elements without any. */
  elemsEmpty?: string;
}

let areKnown = false;
/** The server's texts come in one request. */
function text(id: number, english: string): string {
  if (!areKnown) requiresDescs(308, 5923, 7930, 2793, 2787, 2788);
  areKnown = true;
  return desc(id, english);
}

const escaped = (value: unknown): string => string.htmlAngles(value ?? "");
const span = (cssClass: string, content: string): string => `<span class="${cssClass}">${content}</span>`;
export const unitName = ({ utgt, n }: LevelUnit): string => utgt?.n ?? n ?? "";

/** Stands between the attributes of a relationship set and its condition. */
export const whereWord = (): string =>
  text(2793, "Where (##)")
    .replace(/ *\(##\)|'##'|##/g, "")
    .trim();

/** Markup and text of a condition, which grow side by side. */
class Description {
  html = "";
  text = "";

  /** `shown` stands in the markup; the text has marks around it. */
  add(part: string, shown: unknown, open = "", close = ""): this {
    const value = escaped(shown);
    this.html += span(`zorvquib-text zorvquib-${part}`, value);
    this.text += open + value + close;
    return this;
  }

  /** Several of a kind in a frame of their own. */
  addList(cssClass: string, part: string, names: unknown[], separator: string): void {
    const last = names.length - 1;
    const items = names.map((name, n) =>
      span(`zorvquib-text zorvquib-${part}`, escaped(name) + (n < last ? separator : "")),
    );
    this.html += span(cssClass, items.join(""));
  }
}

/** Answers whether the attribute is named; its form follows only then. */
function addAttribute(to: Description, [attribute, form]: [string, string], node: ExprNode, end = ""): boolean {
  const name = node[`a${end}`]?.n;
  const formName = node[`fm${end}`]?.n;
  if (!name) return false;
  to.add(attribute, name, "{", "}");
  if (formName) to.add(form, formName, "(", ")");
  return !!formName;
}

const between = (to: Description) => to.add("btwn", text(308, "and"), " ", " ");
const constantText = (constant?: Constant | null): unknown => constant?.p?.n ?? constant?.v;

function describeAttribute(to: Description, node: ExprNode): void {
  const { et, fn, fnt, fm, cs } = node;
  if (!addAttribute(to, ["attr", "form"], node) || fn == null) return;
  to.add("fn", expr.fnName(et!, fn, fnt, fm!.dtp), " ", " ");
  if (et === ET.AL) {
    to.add("c1", (cs ?? []).map(constantText).join(listSeparator(fm!.dtp)), "[", "]");
    return;
  }
  const count = expr.fnCstCount(fn, fnt!);
  for (let n = 0; n < count; n++) {
    if (n) between(to);
    if (et === ET.AC) addAttribute(to, [`attr${n + 2}`, `form${n + 2}`], node, `${n + 2}`);
    else to.add("c1", constantText(cs?.[n]));
  }
}

/**
 * A percentage has one sign, however it was stored. The record is left without: the editor's box for it takes numbers only.
 */
function percentText(constant: Constant): unknown {
  if (typeof constant.v === "string") constant.v = constant.v.replace(/%$/, "");
  return constant.v ? `${constant.v}%` : constant.v;
}

function describeMetric(to: Description, { et, m, fn, fnt, cs, dmy, ...node }: ExprNode): void {
  if (!m?.n) return;
  const ranked = fnt === FNT.PER ? text(2787, "Percentage of ##") : fnt === FNT.RANK ? text(2788, "Rank of ##") : "##";
  to.add(
    "metric",
    ranked.replace("##", () => m.n!),
  );
  if (fn == null) return;
  to.add("fn", expr.fnName(et!, fn, fnt), " ", " ");
  const count = expr.fnCstCount(fn, fnt!);
  for (let n = 0; n < count; n++) {
    if (n) between(to);
    const constant = cs?.[n];
    if (et === ET.MC) to.add(`m${n + 2}`, node[`m${n + 2}`]?.n ?? node[`c${n + 2}`]?.v ?? "?");
    else
      to.add(`c${n + 1}`, constant && !constant.p && fnt === FNT.PER ? percentText(constant) : constantText(constant));
  }
  const units = dmy?.uts;
  if (!units?.length) return;
  to.add("at", text(5923, "at"), " ", " ");
  const names = units.map(unitName);
  to.addList("zorvquib-dmy", "dmyunit", names, ",");
  to.text += names.map(escaped).join(",");
}

function describeElements(to: Description, { et, a, fn, fnt, es }: ExprNode, elemsEmpty: string): void {
  if (!a?.n) return;
  to.add("attr", a.n, "{", "}").add("fn", fn == null ? "" : expr.fnName(et!, fn, fnt), " ", " ");
  if (!es?.length) {
    to.add("emptyelems", elemsEmpty);
    return;
  }
  const names = es.map(({ n }) => n);
  to.addList("zorvquib-elems", "elem", names, ", ");
  to.text += `[${names.map(escaped).join(", ")}]`;
}

function describeObject(to: Description, { et, f, r, p, n, xml, ph }: ExprNode): void {
  const own = { ...p, n: n || p?.n || xml || ph?.n || "" };
  const object = et === ET.F ? f : et === ET.R ? r : own;
  if (!object?.n) return;
  if (object.t) {
    to.html += span(`zorvquib-ListIcon t${Number(object.t)}`, "");
    to.text += `${object.t} `;
  }
  to.add("embedobj", object.n);
}

/** Kind of condition → what describes it. */
const describers = new Map<number | undefined, (to: Description, node: ExprNode, elemsEmpty: string) => void>([
  [ET.AQ, describeAttribute],
  [ET.AL, describeAttribute],
  [ET.AC, describeAttribute],
  [ET.MQ, describeMetric],
  [ET.MC, describeMetric],
  [ET.AE, describeElements],
  [ET.XML, describeObject],
  [ET.F, describeObject],
  [ET.R, describeObject],
]);

function describeUnknown(to: Description, { n, xml }: ExprNode): void {
  to.text = escaped(n || xml || "...");
  to.html = span("zorvquib-unknown", to.text);
}

const not = (): string => expr.BRANCH_FNS[FN.NOT] ?? "";

/** A group inside another one stands in brackets, and so does what is negated as a whole. */
function expressionText(node: ExprNode | null | undefined, isTop: boolean): string | null {
  if (!node) return null;
  const negated = node.not ? `${not()} ` : "";
  if (isGroup(node)) {
    const texts = (node.nds ?? []).map((child) => expressionText(child, false)).filter((child) => child !== null);
    if (!texts.length) return null;
    const word = node.fn === FN.AND || node.fn === FN.OR ? (expr.BRANCH_FNS[node.fn] ?? "") : "";
    const joined = texts.join(` ${word} `);
    return negated + (isTop && !(negated && texts.length > 1) ? joined : `(${joined})`);
  }
  if (node.et === ET.RLS) {
    const inner = expressionText(node.nds?.[0], false);
    const units = (node.dmy?.uts ?? []).map((unit) => `{${escaped(unit.n)}}`).join(", ");
    return inner === null ? null : `${negated}(${units} ${whereWord()} ${inner})`;
  }
  return FilterUtils.getExprConditionNodeText(node);
}

export const FilterUtils = publish("zorvquib.fe.FilterUtils", {
  /** Names are safe to stand in both as markup. */
  getExprNodeHtmlAndText(node: ExprNode, options: Options = {}): { html: string; text: string } {
    const { emptyText = text(7930, "Empty condition"), elemsEmpty = "(Empty)" } = options;
    const body = new Description();
    (describers.get(node.et) ?? describeUnknown)(body, node, elemsEmpty);
    const prefix = new Description();
    if (node.not) prefix.add("not", not(), "", " ");
    return {
      html: prefix.html + (body.html || span("zorvquib-text empty-cond", emptyText)),
      text: prefix.text + (body.text || emptyText),
    };
  },

  getExprConditionNodeHtml: (node: ExprNode): string => FilterUtils.getExprNodeHtmlAndText(node).html,
  getExprConditionNodeText: (node: ExprNode): string => FilterUtils.getExprNodeHtmlAndText(node).text,

  /** A whole filter in a line, or null when there is nothing to say. */
  getExprText: (node?: ExprNode | null): string | null => expressionText(node, true),

  isExprEmpty: (node?: ExprNode | null): boolean => !node || (isGroup(node) && !node.nds?.length),

  getExprXml: filterXml,
});
