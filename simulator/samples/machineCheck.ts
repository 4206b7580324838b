/** The check of a machine: the server calculates with what is entered, and answers with other lists, colours and questions. */
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { buttons, field, fieldControl, named, newLayout } from "./forms";

/**
 * Describes a form as a table of questions and turns each into a label and a field below the one
 * before. Some questions look at the texts of the others to change their colour, their choices or
 * whether they show. The keys of the table are the keys of the fields and also the names under
 * which the texts are read, so renaming one means changing the functions that read it.
 */
const PARTS: Record<string, string[]> = {
  Drill: ["Chuck", "Lamp", "Motor"],
  Press: ["Door", "Motor", "Oil pump"],
  Saw: ["Belt", "Blade", "Motor"],
};
/** Degrees. */
const TOO_HOT = 80;

/**
 * A question has either `follows` or `isAsked`: if both were given, `follows` would win for the
 * field, and its label alone would hide.
 */
interface Question {
  name: string;
  dic: object;
  begin?: string;
  height?: number;
  /** The server calculates with each answer. */
  txar?: boolean;
  defn?: object;
  follows?: AuthoredUnit["followsTexts"];
  /** Tells by the other answers whether it is asked. */
  isAsked?: (texts: ReadonlyMap<string, string>) => boolean;
}

const questions: Record<string, Question> = {
  machine: {
    name: "Machine",
    dic: { t: 3, st: 0, ipt: 1, dt: 9, vls: named(Object.keys(PARTS)) },
    begin: "Press",
    txar: true,
  },
  degrees: {
    name: "Degrees",
    dic: { t: 1, dt: 6, ikn: true },
    begin: "65",
    txar: true,
    defn: { thresholds: { hot: { color: "#c62828" } } },
    // The limit itself is not hot: 80 gives undefined and 81 gives "hot", which must be a name in
    // `thresholds`. A missing text becomes NaN, and that comparison is false.
    follows: (texts) => ({ tid: Number(texts.get("degrees")) > TOO_HOT ? "hot" : undefined }),
  },
  works: {
    name: "Works",
    dic: { t: 3, st: 1, ipt: 1, dt: 9, ipr: 2, vls: named(["Yes", "No"]) },
    begin: "Yes",
    txar: true,
  },
  part: {
    name: "Part",
    dic: { t: 3, st: 0, ipt: 2, k: "parts", dt: 9 },
    follows: (texts) => {
      // "Press" stands in for a missing text only. Any other text has to be a key of `PARTS`, or
      // there is no list to look in.
      const parts = PARTS[texts.get("machine") ?? "Press"]!;
      const part = texts.get("part") ?? "";
      // Empties the part when the new machine lacks it: from Drill to Saw, "Chuck" is dropped
      // while "Motor" stays, as all three machines have one.
      return { vls: named(parts), ...(!parts.includes(part) && { v: "", rv: "" }) };
    },
  },
  fault: {
    name: "Fault",
    dic: { t: 8, dm: 1, dt: 9, ikn: true },
    height: 80,
    isAsked: (texts) => texts.get("works") === "No",
  },
  remark: { name: "Remark", dic: { t: 8, dm: 1, dt: 9, ikn: true }, height: 80 },
};

/**
 * Runs along as the questions are placed: it begins at 56, below the buttons, and ends at 424, the
 * height of the layout. The document must therefore be made after `answers`.
 */
let end = 56;
const answers = Object.entries(questions).flatMap(([k, question]): AuthoredUnit[] => {
  const { name: n, dic, begin = "", height = 40, txar, defn, isAsked } = question;
  // Stays undefined for a question without `isAsked`. A hidden question keeps its room, since the
  // places are reckoned here once and for all.
  const isHidden: AuthoredUnit["followsTexts"] = isAsked && ((texts) => ({ hidden: !isAsked(texts) }));
  const top = end;
  end += height + 8;
  // `txi` is taken out to be merged with `txar`; spreading a new `txi` over the control would lose
  // what `fieldControl` put into it.
  const { txi, ...control } = fieldControl(dic);
  const asked = field(`${k}-name`, [8, top + 12, 84, 20], n, {}, { color: "#66737f" });
  const told = field(k, [100, top, 252, height], begin, { n, ...control, ...defn, txi: { ...txi, txar } });
  return [
    { ...asked, followsTexts: isHidden },
    { ...told, followsTexts: question.follows ?? isHidden },
  ];
});

export const machineCheck: AuthoredDocument = {
  title: "Check of a machine",
  layouts: [newLayout("L1", "Check", [...buttons("check", Object.keys(questions)), ...answers], end)],
};
