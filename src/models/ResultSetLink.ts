import { scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { string } from "../core/util/string";
import type { Numeric } from "./gridData";

export interface AnswerAttribute {
  id?: string;
  n?: string;
  dispForms?: any;
}

export interface AnswerElement {
  /** Element id. */
  ei?: string;
  disp_n?: string;
  /** Element type; 1 from the grid. */
  emt?: number;
}

export interface PromptEntry {
  id: string;
  /** Answer mode, a constant of `ResSetLink`. */
  am: Numeric;
  /** Prompt type: 1 asks for a value, others for elements. */
  pt?: Numeric;
  /** Object id and type of the prompt's origin; both or none. */
  orid?: string;
  ortp?: number;
  /** The answer. A list of attributes (`ALL_VALID_UNITS`) has one element for each. Static answers stand last first. */
  pa?: { a?: AnswerAttribute | AnswerAttribute[]; v?: string; es?: AnswerElement[] };
}

/** Texts of the grid come with "&nbsp;", which XML doesn't know. */
const encode = (value: unknown) => string.encodeXMLAttribute(String(value ?? "").replaceAll("&nbsp;", " "));

const open = (name: string, attributes: Record<string, unknown> = {}) =>
  `<${name}${Object.entries(attributes)
    .map(([key, value]) => ` ${key}="${encode(value)}"`)
    .join("")}`;

const element = (name: string, attributes: Record<string, unknown>, content: string) =>
  `${open(name, attributes)}>${content}</${name}>`;

const answerElement = ({ ei, disp_n, emt }: AnswerElement) => `${open("e", { ei, disp_n, emt })}/>`;
const lastFirst = (elements: AnswerElement[] = []) => elements.map(answerElement).reverse().join("");
const displayForms = (attribute?: AnswerAttribute) => ({
  dispForms: attribute?.dispForms < 0 ? "" : attribute?.dispForms,
});

type Answer = NonNullable<PromptEntry["pa"]>;

const withinAttribute = ({ id, n }: AnswerAttribute, content: string) => element("a", { id, n }, content);

function unitAnswer({ a, v, es }: Answer, isValue: boolean): string {
  const [attribute] = [a ?? []].flat();
  const content = isValue ? encode(v) : element("es", displayForms(attribute), lastFirst(es));
  return attribute ? withinAttribute(attribute, content) : content;
}

function allUnitsAnswer({ a, v, es }: Answer, isValue: boolean): string {
  const attributes = [a ?? []].flat();
  if (isValue && !attributes.length) return encode(v);
  const units = attributes.map((attribute, position) => {
    const own = es?.[position];
    const elements = element("es", displayForms(attribute), own ? answerElement(own) : "");
    return withinAttribute(attribute, isValue ? encode(v) : elements);
  });
  return element("attGroups", {}, element("attGroup", {}, units.join("")));
}

function answer({ am, pt, pa }: PromptEntry): string {
  const isValue = Number(pt) === 1;
  let content: string;
  switch (Number(am)) {
    case ResSetLink.STATIC:
      content = element("es", {}, lastFirst(pa?.es));
      break;
    case ResSetLink.DYNAMIC:
    case ResSetLink.CURRENT_UNIT:
    case ResSetLink.DYNAMIC_OR_SAME_PROMPT:
      if (!pa) return "";
      content = unitAnswer(pa, isValue);
      break;
    case ResSetLink.ALL_VALID_UNITS:
      if (!pa) return "";
      content = allUnitsAnswer(pa, isValue);
      break;
    default:
      return "";
  }
  return element("pa", { ia: 1 }, content);
}

/** The answers that a link from a grid cell gives to the prompts of the report or document that it opens. */
@scriptClass("zorvquib.ResSetLink")
export class ResSetLink extends Obj {
  // Answer modes: where a prompt of the target gets its answer from.
  static readonly SAME_PROMPT = 1;
  static readonly DO_NOT_ANSWER = 2;
  static readonly CLOSE = 3;
  static readonly DYNAMIC = 4;
  static readonly STATIC = 5;
  static readonly CURRENT_UNIT = 6;
  static readonly ALL_VALID_UNITS = 7;
  static readonly USE_DEFAULT_ANSWER = 8;
  static readonly DYNAMIC_OR_SAME_PROMPT = 9;

  /** Message id and type of the source. */
  mid?: string;
  srct?: number;
  /** Answer mode of the prompts that `prms` does not list. */
  aopam?: Numeric;
  prms?: PromptEntry[];

  /** The link answers as the server reads them; empty when there is nothing to answer. */
  toXml(): string {
    const { mid, srct, aopam, prms } = this;
    if (!prms?.length && Number(aopam) === ResSetLink.DO_NOT_ANSWER) return "";
    const entries = (prms ?? []).map((entry) => {
      const { id, am, pt, orid, ortp } = entry;
      return element("prm", { id, am, pt, ...(orid != null && { orid, ortp }) }, answer(entry));
    });
    return element("hl", { mid, srct, aopam }, entries.length ? element("prms", {}, entries.join("")) : "<prms/>");
  }
}
