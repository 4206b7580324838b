/** The filter that a visualization's selector stands for, in terms of the elements that the grid shows. */
import { string } from "../../core/util/string";
import { type GridTitle, type Numeric, OBJECT_TYPE, type TitleForm } from "../../models/gridData";
import { EnumTZLBaseFormType } from "../enums";

interface FilterElement {
  v: string;
  n?: string;
}

/** Two levels of nodes; the lower ones hold the elements. */
export interface SelectorFilter {
  nds?: { nds?: { es?: FilterElement[] }[] }[];
}

const elementsIn = (filter?: SelectorFilter | null): FilterElement[] =>
  filter?.nds?.flatMap(({ nds = [] }) => nds.flatMap(({ es = [] }) => es)) ?? [];

type Cache = Record<string, string>;

/**
 * Gives the filter's elements the ids and names that the grid has for them. Ids of one element may differ; the cache
 * holds what they have in common: id → normalised id.
 */
export function modifyScExp(
  filter: SelectorFilter | null | undefined,
  titles: readonly GridTitle[] | null | undefined,
  model: { getNormalizedFormElementId(id: string): string },
  cache: Cache = Object.create(null),
): void {
  const elements = titles ? elementsIn(filter) : [];
  if (!elements.length) return;
  const normalize = (id: string) =>
    Object.hasOwn(cache, id) ? cache[id]! : (cache[id] = model.getNormalizedFormElementId(id));
  const shown = titles!.flatMap(({ es = [] }) => es);
  for (const element of elements) {
    const wanted = normalize(element.v);
    const match = shown.find(({ id }) => id !== undefined && (id === element.v || normalize(id) === wanted));
    if (match) Object.assign(element, { v: match.id, n: match.n });
  }
}

/** The same with a comparison of ids; of several elements that match the last one counts. */
export function modifyScExpDeprecated(
  filter: SelectorFilter | null | undefined,
  titleLists: readonly (readonly GridTitle[])[] | null | undefined,
  isMatch: (this: any, shownId: string | undefined, id: string) => unknown,
  scope?: unknown,
): void {
  const shown = titleLists?.flatMap((titles) => titles.flatMap(({ es = [] }) => es)) ?? [];
  for (const element of elementsIn(filter)) {
    for (const { id, n } of shown) if (isMatch.call(scope, id, element.v)) Object.assign(element, { v: id, n });
  }
}

/** What the markup shows. Nothing in it is loaded or run. */
const textIn = (markup: string): string =>
  /[<&]/.test(markup) ? new DOMParser().parseFromString(`<body>${markup}`, "text/html").body.textContent! : markup;

/** Names may arrive encoded, and as markup from forms that hold markup. */
export function restoreEsForUnit(unit: { es?: { n: string }[]; fs?: TitleForm[]; otp?: Numeric }): void {
  const forms = Number(unit.otp) === OBJECT_TYPE.attribute ? (unit.fs ?? []) : [];
  unit.es?.forEach((element, index) => {
    const name = string.decodeHtmlString(element.n);
    const isMarkup = Number(forms[index % forms.length]?.bftp) === EnumTZLBaseFormType.TzlBaseFormHTMLTag;
    element.n = isMarkup ? textIn(name) : name;
  });
}
