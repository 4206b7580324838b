/** How a link from a cell answers the prompts of the object that it opens. */
import { parentOf } from "../grid/cells";
import type { GridLink, GridTitle, LinkAnswer } from "../gridData";
import { type AnswerAttribute, type AnswerElement, type PromptEntry, ResSetLink } from "../ResultSetLink";
import { COLUMNS, headersOf, isValueCell, ROWS, type XtabCell } from "./cell";

/** An element in whose context the link stands; its attribute decides which prompts it answers. */
export interface CurrentElement {
  attribute: AnswerAttribute;
  element: AnswerElement;
  /** Its text, for prompts that ask for a value. */
  v?: string;
}

/** Titles and parents as the model finds them; charts link their nodes in another way than the grid. */
interface Surroundings {
  getPTitle(cell: XtabCell, axis: number): GridTitle | undefined;
  getPCellParentNode(cell: XtabCell, axis: number): XtabCell | undefined;
}

/** The elements of a cell and of the cells around it, innermost first and rows before columns. */
export function* elementsAround(cell: XtabCell, around: Surroundings): Generator<CurrentElement> {
  for (const header of headersOf(cell)) {
    const axis = isValueCell(cell) ? (header === cell._lp ? ROWS : COLUMNS) : Number.parseInt(String(header.axis), 10);
    for (let at: XtabCell | undefined = header; at; at = around.getPCellParentNode(at, axis)) {
      const title = around.getPTitle(at, axis);
      if (!title || !at._e) continue;
      const { id: ei, n: disp_n } = at._e;
      yield {
        attribute: { id: title.id, n: title.n, dispForms: title.dfi },
        element: { ei, disp_n, emt: 1 },
        v: at.v ?? disp_n,
      };
    }
  }
}

/** The cell around a chart's node on the given axis. */
export const chartParent = (cell: XtabCell, axis: number) => parentOf(cell, axis === ROWS ? "_lp" : "_tp");

/** The answer that the current elements give to a prompt about some units. */
function currentAnswer(units: { id: string }[], mode: number, isValue: boolean, current: Iterable<CurrentElement>) {
  const attributes: AnswerAttribute[] = [];
  const answer: NonNullable<PromptEntry["pa"]> = {};
  for (const { attribute, element, v } of current) {
    if (!units.some(({ id }) => id === attribute.id)) continue;
    if (mode === ResSetLink.ALL_VALID_UNITS) {
      attributes.push(attribute);
      answer.a = attributes;
    } else if (mode === ResSetLink.CURRENT_UNIT) answer.a = attribute;
    if (isValue) {
      answer.v = v;
      break;
    }
    answer.es = mode === ResSetLink.ALL_VALID_UNITS ? [...(answer.es ?? []), element] : [element];
    if (mode === ResSetLink.CURRENT_UNIT) break;
  }
  return answer;
}

function answerPrompt({ pid, m, pt, po, es, dunits }: LinkAnswer, current?: Iterable<CurrentElement>): PromptEntry {
  const am = Number.parseInt(String(m), 10);
  const entry: PromptEntry = { id: pid, am, pt, ...(po && { orid: po.did, ortp: po.t }) };
  switch (am) {
    case ResSetLink.STATIC:
      entry.pa = { es: (es ?? []).map(({ id, n }) => ({ ei: id, disp_n: n, emt: 1 })).reverse() };
      break;
    case ResSetLink.DYNAMIC:
    case ResSetLink.CURRENT_UNIT:
    case ResSetLink.ALL_VALID_UNITS:
    case ResSetLink.DYNAMIC_OR_SAME_PROMPT:
      if (dunits && current) entry.pa = currentAnswer(dunits, am, Number(pt) === 1, current);
      break;
  }
  return entry;
}

/** All answers of a link. `getCurrent` gives the elements in whose context it stands, anew for every prompt. */
export function answerLink(
  { daMode, ans }: GridLink,
  source: { mid?: string; srct: number },
  getCurrent?: () => Iterable<CurrentElement>,
): ResSetLink {
  // Not registered: offline the grid asks for every link that it draws, and nobody would end the answers again.
  const answers = new ResSetLink({ dontInit: true });
  const prms = (ans ?? []).map((answer) => answerPrompt(answer, getCurrent?.()));
  return Object.assign(answers, source, { aopam: daMode, prms });
}
