/** The choices that selectors of a document send. Each filters the report that the selector stands beside. */
import { DTP, FN, FNT } from "../../src/core/locale/exprCodes";
import type { ManipulationAction } from "../../src/models/doc/service";
import { SELECTOR_STYLES } from "../../src/models/document";
import { elementHelper, splitKeys } from "../../src/models/elementIds";
import type { Choice } from "../reports/choices";
import type { Area } from "../reports/graph";
import { readWhen, toEnglish } from "../reports/language";
import type { SampleReport } from "../reports/SampleReport";
import { elementsOf, hasDays, narrowed, type SampleSelector } from "../reports/selectorUnits";
import { TaskError } from "./task";

type Units = readonly SampleReport[];

/** An element's id, behind which its name may follow. */
const ID = /^(?:\\.|[^\\;])*;[^;]*/;

const UNKNOWN_SELECTOR = -2147217398;

const NULL_TESTS: readonly number[] = [FN.IS_NULL, FN.IS_NOT_NULL];

/** What the selector lets through from now on; nothing when it lets all through. */
function read(selector: SampleSelector, action: ManipulationAction, before?: Choice): Choice | undefined {
  const { attribute, metric, style } = selector;
  const { act, elemList = "", include = true, unset, expConstants, dataType } = action;
  const source = { attribute, metric, include: include !== false };
  if (act === "setSelectorInclude") return before && { ...before, include: source.include };
  if (act === "setSelectorExpression") {
    const ft = Number(action.expFunctionType);
    const type = hasDays(selector, ft) ? DTP.DATE : Number(dataType);
    const constants = splitKeys(expConstants).map((text) =>
      metric && type !== DTP.DATE ? toEnglish(text) : readWhen(text, type),
    );
    const condition = { f: Number(action.expFunction), ft, constants };
    const isComplete = constants.length > 0 || NULL_TESTS.includes(condition.f);
    return unset || !isComplete ? undefined : { ...source, condition };
  }
  const list = splitKeys(elemList);
  if (!list.length || list.includes(elementHelper.ELEM_ALL_ID)) return undefined;
  if (style === SELECTOR_STYLES.TEXT_BOX) return { ...source, texts: list };
  return { ...source, elements: list.map((text) => ID.exec(text)?.[0] ?? text) };
}

/** Control key → the elements that a grid or chart has chosen for others. */
export type Chosen = ReadonlyMap<string, string[]>;

/** The report with its marks on what is chosen in it. */
export function markChosen(report: SampleReport, chosen: Chosen): SampleReport {
  const actions = Object.entries(report.shape.actions ?? {}).map(([id, action]) => {
    const selected = chosen.get(action.selector?.ckey ?? "");
    return [id, selected ? { ...action, selected } : action];
  });
  return actions.length ? { ...report, shape: { ...report.shape, actions: Object.fromEntries(actions) } } : report;
}

/**
 * The selector that a graph drives, and the choice that a finger makes: a chosen bar and the ground take it back. Without
 * "(All)" the bar is chosen again.
 */
export function findInGraph(report: SampleReport, chosen: Chosen, [area]: Area[]) {
  const selector = Object.values(report.shape.actions ?? {}).find((action) => action.selector)?.selector;
  const id = area?.id;
  const isTaken = !!id && (selector?.all === false || !chosen.get(selector?.ckey ?? "")?.includes(id));
  return { selector, isTaken, elemList: isTaken ? id : elementHelper.ELEM_ALL_ID };
}

export function choose(units: Units, action: ManipulationAction): Units {
  // Conditions name the control by their key context only.
  const ckey = action.ctlKey ?? splitKeys(action.keyContext).at(-1);
  const found = units.flatMap(({ selectors = [] }) => selectors).find((selector) => selector.ckey === ckey);
  if (!found) throw new TaskError(`The document has no selector "${ckey}".`, UNKNOWN_SELECTOR);
  const chosen = units.map((unit) => change(unit, found, (before) => read(found, action, before)));
  return narrowed(units, found).reduce(forgetLost, chosen);
}

/** Gives the report another choice of a selector, if that is one of its own. */
function change(report: SampleReport, selector: SampleSelector, make: (before?: Choice) => Choice | undefined) {
  if (!report.selectors?.includes(selector)) return report;
  const { [selector.ckey]: before, ...others } = report.shape.choices ?? {};
  const choice = make(before);
  // Nobody needs its rows anew.
  if (choice === before) return report;
  return { ...report, shape: { ...report.shape, choices: choice ? { ...others, [selector.ckey]: choice } : others } };
}

/** What is no longer in the selector's list isn't chosen any more. */
function forgetLost(units: Units, selector: SampleSelector): Units {
  const listed = new Set(units.flatMap((unit) => (unit.selectors?.includes(selector) ? idsIn(unit, selector) : [])));
  const keep = (choice?: Choice) => {
    if (!choice?.elements) return choice;
    const elements = choice.elements.filter((id) => listed.has(id));
    if (elements.length === choice.elements.length) return choice;
    return elements.length ? { ...choice, elements } : undefined;
  };
  return units.map((unit) => change(unit, selector, keep));
}

/** A unit that doesn't follow what narrows the selector can't tell. */
const idsIn = (unit: SampleReport, selector: SampleSelector) =>
  selector.narrowedBy!.every((one) => unit.selectors!.includes(one))
    ? elementsOf(unit, selector).map(({ v }) => v)
    : [];

const TIME_NODE = 6;

/** The conditions of a filter that compare dates of the attribute, such as those that people have chosen in a calendar. */
export function readFilter(xml: string | undefined, attribute: string): Record<string, Choice> {
  const conditions = new DOMParser().parseFromString(xml || "<none/>", "text/xml").querySelectorAll("nd > op");
  const choices = Array.from(conditions, (operator, at): [string, Choice] => {
    const days = operator.parentElement!.querySelectorAll(`:scope > nd[nt="${TIME_NODE}"]`);
    const constants = Array.from(days, ({ textContent }) => readWhen(textContent!, DTP.DATE));
    const condition = { f: Number(operator.getAttribute("fnt")), ft: FNT.DEF, constants };
    return [`condition-${at}`, { attribute, include: true, condition }];
  });
  return Object.fromEntries(choices.filter(([, { condition }]) => condition!.constants.length));
}
