/** Questions about the objects of a document's datasets. */

import { desc } from "../../core/locale/descriptors";
import { BFTP, TP } from "../../core/locale/exprCodes";
import { zorvquib } from "../../core/root";
import { type Datasets, datasetReader } from "../../models/grid/datasets";
import type { Dataset, DatasetAttribute, DatasetForm, DatasetUnit } from "../../models/gridData";

const CUSTOM_GROUP = 1;
const CONSOLIDATION = 47;
/** Subtypes. */
const DERIVED_ELEMENTS = 12033;
const RECURSIVE = 3076;

const listOf = (datasets: Datasets): Dataset[] => Object.values(datasets ?? {});
/**
 * Both codes go through Number, so "47" and 47 count alike. A missing code becomes NaN and matches
 * nothing.
 */
const isDerivedGroup = ({ t, st }: DatasetUnit): boolean =>
  Number(t) === CONSOLIDATION && Number(st) === DERIVED_ELEMENTS;

/** The forms that people can choose. */
export const getOfferedForms = ({ da, fs = [] }: DatasetAttribute): DatasetForm[] => fs.filter(({ obf }) => da || obf);

export function findDateForm(attribute: DatasetAttribute): DatasetForm | undefined {
  const dates = getOfferedForms(attribute).filter(({ bftp }) => bftp === BFTP.DATE || bftp === BFTP.DATETIME);
  // A date form with `idf` wins wherever it stands. Otherwise the first one in the order of `fs`
  // is taken, and the answer is undefined when no offered form has a date.
  return dates.find(({ idf }) => idf) ?? dates[0];
}

function isCustomGroupOrConsolidation(unit: DatasetAttribute): boolean {
  const type = Number(unit.t);
  // Attributes are settled here by `de` alone and never reach the test of types below.
  if (type === TP.ATTR) return !!unit.de;
  return type === CUSTOM_GROUP || (type === CONSOLIDATION && !isDerivedGroup(unit));
}

function getMark(unit: DatasetAttribute): string {
  // The order of these tests decides, since the first match wins: a unit with a form whose `fgr`
  // is above 0 gets "g" even if it also has `dm` or `de`. A missing `fgr` counts as 0.
  if (unit.fs?.some(({ fgr = 0 }) => fgr > 0)) return "g";
  if (unit.dm || unit.um || unit.da) return "d";
  if (unit.de) return "de";
  return unit.fs && findDateForm(unit) ? "t" : "";
}

/**
 * validateName spells out the same four characters in its message, so the two must change
 * together. Without a "g" flag the pattern keeps no position between tests.
 */
const isReserved = /["[\]\\]/;

export const lookups = {
  getUnitFromDataset: (datasets: Datasets, id: string, type: number): DatasetAttribute | null =>
    datasetReader.getUnitFromDataset(datasets, id, type) ?? null,

  getDatasetFromId: (datasets: Datasets, id: string): Dataset | null =>
    listOf(datasets).find(({ did }) => did === id) ?? null,

  // When several datasets hold the attribute, the first in the order of the object's values is
  // returned.
  getDatasetFromAttributeId: (datasets: Datasets, id: string): Dataset | null =>
    listOf(datasets).find(({ att }) => att?.some(({ did }) => did === id)) ?? null,

  /** By name, metrics last. */
  getSortedDatasetUnits<U extends DatasetUnit>(units: readonly U[]): U[] {
    const place = ({ t }: U) => (Number(t) === TP.METRIC ? 1 : 0);
    // Names are compared in upper case first, and the exact spelling breaks a tie, so "sales" and
    // "Sales" have a settled order. A missing name sorts as empty text.
    const compare = ({ n: a = "" }: U, { n: b = "" }: U) =>
      a.toUpperCase().localeCompare(b.toUpperCase()) || a.localeCompare(b);
    // sort works in place, so it gets a copy and the caller's list keeps its order.
    return [...units].sort((a, b) => place(a) - place(b) || compare(a, b));
  },

  /** The style classes of the unit's sign. */
  getUnitCssClass(unit: DatasetAttribute): string {
    const { t, st, ndetype } = unit;
    const isGroup = isDerivedGroup(unit);
    const showsSubtype = isGroup || (Number(t) === TP.ATTR && Number(st) === RECURSIVE);
    // A derived group with t 47, st 12033, ndetype 2 and no mark gives "ic47 st12033 nde4ra".
    return `ic${t}${getMark(unit)}${showsSubtype ? ` st${st}` : ""}${isGroup && ndetype === 2 ? " nde4ra" : ""}`;
  },

  hasMultiForms: (id: string, datasets: Datasets): boolean => datasetReader.getFormsByAttrId(id, datasets).length > 1,

  /** Whether the unit was made in the document. */
  isDocumentLevelItem: (unit?: DatasetUnit | null): boolean => !!unit && !!(unit.um || unit.da || isDerivedGroup(unit)),

  isLegalObjectName: (name: string): boolean => !isReserved.test(name),

  validateName(name: string, onValid: () => unknown, onDismiss?: () => void): void {
    if (lookups.isLegalObjectName(name)) {
      onValid();
      return;
    }
    // "##" is filled first, because in a translation where it precedes the single "#", the other
    // order would replace half of it. Replacements given as functions keep a "$" in the text
    // literal.
    const text = desc(8622, "The # cannot contain the reserved characters ##.")
      .replace("##", () => `'[', ']', '"' and '\\'`)
      .replace("#", () => desc(945, "Name"));
    zorvquib.alert(text, onDismiss, desc(1388, "Rename"));
  },

  hasCGorCon: ({ att = [] }: Dataset): boolean => att.some(isCustomGroupOrConsolidation),

  // The dataset's own entry with the same `did` takes precedence. The unit passed in is judged
  // when there is no dataset or no such entry.
  isCGorCon: (unit: DatasetAttribute, dataset?: Dataset | null): boolean =>
    isCustomGroupOrConsolidation(dataset?.att?.find(({ did }) => did === unit.did) ?? unit),

  hasOldDEOverDatasets: (id: string, datasets: Datasets): boolean =>
    listOf(datasets).some(({ att }) => att?.some(({ did, de }) => did === id && de)),
};
