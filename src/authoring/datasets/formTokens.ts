/** The tokens of which the formulas of derived attributes' forms are made. */
import type { DatasetAttribute, DatasetForm } from "../../models/gridData";
import { formText, OBJECT, type Token, TYPE } from "../formulas/tokens";

const FUNCTION_IDS = {
  Year: "6F7DF5F8449111D5BEA300B0D01A55EF",
  Quarter: "6F7DF5F7449111D5BEA300B0D01A55EF",
  Concat: "6F7DF5FF449111D5BEA300B0D01A55EF",
  QuarterStartDate: "59E10CE2ADDD4A6DAC2416A72999A9ED",
  Month: "6F7DF5F6449111D5BEA300B0D01A55EF",
  ToString: "D1ED29645DEC4DBF99E8E09ED939074B",
  MonthStartDate: "7C63D4E70B2741C3A5B54A2EFD40961B",
  Week: "6F7DF5F5449111D5BEA300B0D01A55EF",
  WeekStartDate: "44681336D0DB4E43AC333FFB3CC4400D",
  DayOfMonth: "6F7DF5F2449111D5BEA300B0D01A55EF",
  DayOfWeek: "6F7DF5F3449111D5BEA300B0D01A55EF",
  DayOfYear: "6F7DF5F4449111D5BEA300B0D01A55EF",
  ToNumber: "399C3EC1041643F1ACE8F2A92B1C1F2F",
  ToDateTime: "0A558C7295DE42DAA8C5594F1724563F",
};
export type FunctionName = keyof typeof FUNCTION_IDS;

const FUNCTION_SUBTYPE = 2816;
/** The type of a token for an attribute's form, and that of the form's id in it. */
const FORM = 275;
const FORM_ID = 8;

export const isFunctionName = (text: string): text is FunctionName => Object.hasOwn(FUNCTION_IDS, text);

/** Text of a formula, as opposed to what somebody has typed. */
export const newTextToken = (v: string): Token => ({ v, tp: TYPE.TEXT, lv: 1 });

/** The token goes by the function's name or, without `isNamed`, by its id. */
export function newFunctionToken(name: FunctionName, isNamed = false): Token {
  const did = FUNCTION_IDS[name];
  const v = isNamed ? name : did;
  return { v, oi: { did, t: OBJECT.FUNCTION, st: FUNCTION_SUBTYPE, n: v } };
}

export const newFormToken = ({ did, t, n }: DatasetAttribute, { fid, fnm }: DatasetForm): Token => ({
  v: formText({ n }, fnm),
  tp: FORM,
  lv: 1,
  exv: fid,
  extp: FORM_ID,
  oi: { did, t, n },
});
