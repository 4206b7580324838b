/** The choices that selectors of a document send. Each filters the report that the selector stands beside. */
import { FN } from "../../src/core/locale/exprCodes";
import type { ManipulationAction } from "../../src/models/doc/service";
import { SELECTOR_STYLES } from "../../src/models/document";
import { elementHelper, splitKeys } from "../../src/models/elementIds";
import type { Choice } from "../reports/choices";
import { toEnglish } from "../reports/language";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { TaskError } from "./task";

/** An element's id, behind which its name may follow. */
const ID = /^(?:\\.|[^\\;])*;[^;]*/;

const NULL_TESTS: readonly number[] = [FN.IS_NULL, FN.IS_NOT_NULL];

/** What the selector lets through from now on; nothing when it lets all through. */
function read(selector: SampleSelector, action: ManipulationAction, before?: Choice): Choice | undefined {
  const { attribute, metric, style } = selector;
  const { act, elemList = "", include = true, unset, expConstants } = action;
  const source = { attribute, metric, include: include !== false };
  if (act === "setSelectorInclude") return before && { ...before, include: source.include };
  if (act === "setSelectorExpression") {
    const constants = splitKeys(expConstants).map((text) => (metric ? toEnglish(text) : text));
    const condition = { f: Number(action.expFunction), ft: Number(action.expFunctionType), constants };
    const isComplete = constants.length > 0 || NULL_TESTS.includes(condition.f);
    return unset || !isComplete ? undefined : { ...source, condition };
  }
  const list = splitKeys(elemList);
  if (!list.length || list.includes(elementHelper.ELEM_ALL_ID)) return undefined;
  if (style === SELECTOR_STYLES.TEXT_BOX) return { ...source, texts: list };
  return { ...source, elements: list.map((text) => ID.exec(text)?.[0] ?? text) };
}

export function choose(units: readonly SampleReport[], action: ManipulationAction): readonly SampleReport[] {
  // Conditions name the control by their key context only.
  const ckey = action.ctlKey ?? splitKeys(action.keyContext).at(-1);
  const found = units.flatMap(({ selectors = [] }) => selectors).find((selector) => selector.ckey === ckey);
  if (!found) throw new TaskError(`The document has no selector "${ckey}".`, 0);
  return units.map((unit) => {
    if (!unit.selectors?.includes(found)) return unit;
    const { [ckey]: before, ...others } = unit.shape.choices ?? {};
    const choice = read(found, action, before);
    return { ...unit, shape: { ...unit.shape, choices: choice ? { ...others, [ckey]: choice } : others } };
  });
}
