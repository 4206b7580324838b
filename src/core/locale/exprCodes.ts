/** The numbers by which the server describes filter conditions and objects. They travel in records and in XML. */

/** Condition types. */
export const ET = {
  XML: 1,
  /** An attribute form compared with constants. */
  AQ: 2,
  /** An attribute's elements in a list. */
  AE: 5,
  /** An attribute form in a list. */
  AL: 6,
  /** An attribute form compared with another one. */
  AC: 9,
  /** A metric compared with constants. */
  MQ: 10,
  /** A metric compared with another one. */
  MC: 12,
  /** A filter. */
  F: 13,
  /** A branch that joins conditions. */
  ANDOR: 14,
  /** A relationship. */
  RLS: 15,
  /** A band. */
  B: 20,
  /** A report. */
  R: 21,
} as const;

export const FN = {
  EQUAL: 6,
  NOT_EQUAL: 7,
  GREATER: 8,
  LESS: 9,
  GREATER_EQUAL: 10,
  LESS_EQUAL: 11,
  IN_LIST: 22,
  NOT_IN_LIST: 57,
  BETWEEN: 17,
  NOT_BETWEEN: 44,
  IS_NULL: 54,
  IS_NOT_NULL: 55,
  AND: 19,
  OR: 20,
  NOT: 21,
  SEARCH: 158,
} as const;

/** Functions of the types `RANK` and `PER`. */
export const FN_MRP = { BETWEEN: 3, EXCLUDE_TOP: 4, EXCLUDE_BOTTOM: 5, BETWEEN_DESCENDING: 13 } as const;

/** Function types: plain comparison, rank, percent. */
export const FNT = { DEF: 1, RANK: 2, PER: 3 } as const;

/** Stands between function type and function in an operator's id. */
export const FN_SEP = ",";

/** Object types. */
export const TP = {
  FILTER: 1,
  REPORT: 3,
  METRIC: 4,
  FOLDER: 8,
  PROMPT: 10,
  FUNCTION: 11,
  ATTR: 12,
  FACT: 13,
  DIM: 14,
  FORM: 21,
  ROLE: 43,
  CONS: 47,
} as const;

/** Object subtypes: 256 times the object type, and a small number. */
export const STP = {
  FILTER: 256,
  CUSTOMGROUP: 257,
  REPORT_GRID: 768,
  REPORT_GRAPH: 769,
  REPORT_ENGINE: 770,
  REPORT_TEXT: 771,
  REPORT_DATAMART: 772,
  REPORT_BASE: 773,
  REPORT_GRIDGRAPH: 774,
  REPORT_NONINTERACTIVE: 775,
  REPORT_CUBE: 776,
  REPORT_OLVACUBE: 779,
  PROMPT: 2560,
  PROMPT_BOOLEAN: 2561,
  PROMPT_LONG: 2562,
  PROMPT_STRING: 2563,
  PROMPT_DOUBLE: 2564,
  PROMPT_DATE: 2565,
  PROMPT_OBJECTS: 2566,
  PROMPT_ELEMENTS: 2567,
  PROMPT_EXPRESSION: 2568,
  PROMPT_EXPRESSION_DRAFT: 2569,
  PROMPT_DIMTY: 2570,
  PROMPT_BIGDECIMAL: 2571,
  CONS: 12032,
  NDE: 12033,
} as const;

/** Types of the units in a metric's level. */
export const DMY_TP = { ATTR: -1, DIM: -2 } as const;

/** Data types. */
export const DTP = {
  UNKNOWN: -1,
  INTEGER: 1,
  UNSIGNED: 2,
  NUMERIC: 3,
  DECIMAL: 4,
  REAL: 5,
  DOUBLE: 6,
  FLOAT: 7,
  CHAR: 8,
  VARCHAR: 9,
  LONGVARCHAR: 10,
  BINARY: 11,
  VARBIN: 12,
  LONGVARBIN: 13,
  DATE: 14,
  TIME: 15,
  TIMESTAMP: 16,
  SHORT: 21,
  LONG: 22,
  MBCHAR: 23,
  BOOLEAN: 24,
  PATTERN: 25,
  BIGDECIMAL: 30,
} as const;

/** The data types of numbers. */
export const NUMBER_DTPS: ReadonlySet<number> = new Set([
  ...[DTP.INTEGER, DTP.UNSIGNED, DTP.NUMERIC, DTP.DECIMAL, DTP.REAL, DTP.DOUBLE, DTP.FLOAT],
  ...[DTP.SHORT, DTP.LONG, DTP.BIGDECIMAL],
]);

/** Base types of attribute forms. */
export const BFTP = {
  RESERVED: 0,
  HIDDEN: -1,
  DATETIME: 1,
  NUMBER: 2,
  TEXT: 3,
  PICTURE: 4,
  URL: 5,
  EMAIL: 6,
  TAG: 7,
  DATE: 8,
  TIME: 9,
  SYMBOL: 10,
  BIGDECIMAL: 11,
  PHONENUMBER: 12,
} as const;

/** Classes of data types, by which functions are offered. */
export const FN_DTP = { NUM: 0, CHAR: 1, DATE: 2 } as const;

/** Data of the server is looked up in these tables: they must not find what every object inherits. */
type Table<T> = Readonly<Record<number | string, T | undefined>>;
const table = <T>(entries: Record<number, T>): Table<T> => Object.assign(Object.create(null), entries);

/** A table by rows: the codes of a row share its value. */
const byRows = <T>(...rows: [value: T, ...codes: number[]][]): Table<T> =>
  table(Object.fromEntries(rows.flatMap(([value, ...codes]) => codes.map((code) => [code, value]))));

/** Every condition type. */
export const ETs: ReadonlySet<number> = new Set(Object.values(ET));

/** Condition type → the member that holds the condition's main target. */
export const ET2TGT = byRows(
  ["p", ET.XML],
  ["a", ET.AQ, ET.AE, ET.AL, ET.AC],
  ["m", ET.MQ, ET.MC],
  ["f", ET.F],
  ["r", ET.R],
);

/** Condition type → the object type of its main target. */
export const ET2TP = byRows<number>(
  [TP.ATTR, ET.AQ, ET.AE, ET.AL, ET.AC],
  [TP.METRIC, ET.MQ, ET.MC],
  [TP.FILTER, ET.F],
  [TP.REPORT, ET.R],
);

/** Condition type → the members that such a condition carries. */
export const ET2COND = table<readonly string[]>({
  [ET.XML]: ["not", "n", "p"],
  [ET.AQ]: ["not", "a", "fm", "fn", "cs"],
  [ET.AE]: ["not", "a", "fn", "es", "a2", "fm2", "p"],
  [ET.AL]: ["not", "a", "fm", "fn", "cs"],
  [ET.AC]: ["not", "a", "fm", "a2", "fm2", "a3", "fm3", "fn", "cs"],
  [ET.MQ]: ["not", "m", "fn", "fnt", "cs", "dmy", "idcsi"],
  [ET.MC]: ["not", "m", "fn", "fnt", "m2", "m3", "p", "dmy", "idcsi"],
  [ET.F]: ["not", "f"],
  [ET.R]: ["not", "r"],
});

/** The data type of a metric that names none. */
export const METRIC_DTP = DTP.NUMERIC;

/** Data type → the subtype of a prompt that asks for such a value. */
export const DTP2PROMPT_STP = byRows<number>(
  [STP.PROMPT, DTP.UNKNOWN],
  [STP.PROMPT_LONG, DTP.INTEGER, DTP.UNSIGNED, DTP.NUMERIC, DTP.SHORT, DTP.LONG],
  [STP.PROMPT_DOUBLE, DTP.DECIMAL, DTP.REAL, DTP.DOUBLE, DTP.FLOAT],
  [STP.PROMPT_STRING, DTP.CHAR, DTP.VARCHAR, DTP.LONGVARCHAR, DTP.MBCHAR],
  [STP.PROMPT_DATE, DTP.DATE, DTP.TIME, DTP.TIMESTAMP],
  [STP.PROMPT_BOOLEAN, DTP.BOOLEAN],
  [STP.PROMPT_BIGDECIMAL, DTP.BIGDECIMAL],
);

/** Data type → its class, an `FN_DTP`. Dates are offered the functions of numbers; 34 is the server's 64-bit integer. */
export const DTP2FN_DTP = byRows<number>(
  [FN_DTP.CHAR, DTP.CHAR, DTP.VARCHAR, DTP.LONGVARCHAR, DTP.MBCHAR, DTP.PATTERN],
  [FN_DTP.NUM, -1, 1, 2, 3, 4, 5, 6, 7, 11, 12, 13, 14, 15, 16, 21, 22, 24, 30, 34],
);

/** Base type of an attribute form → data type. The other base types are texts. */
export const BFTP2DTP = table<number>({
  [BFTP.DATETIME]: DTP.TIMESTAMP,
  [BFTP.DATE]: DTP.DATE,
  [BFTP.TIME]: DTP.TIME,
  [BFTP.NUMBER]: DTP.REAL,
  [BFTP.BIGDECIMAL]: DTP.BIGDECIMAL,
});
