/** Which control edits a column, and whether it stands in the cell or opens over it. */
import { publish, walk } from "../../../core/root";
import { AndroidDICPopup } from "./AndroidDICPopup";

/** How a column is edited, as the server says it. The record serves every cell of its column. */
export interface ControlConfig {
  /** The control; see `TYPES`. */
  t: number;
  /** Of a list: 0 opens over the cell, 1 stands in it. */
  st?: number;
  /** 1 puts a slider, a text area or a signature into the cell. */
  dm?: number | string;
  /** Tab leads to the next control. */
  ikn?: boolean;
  /** Whether the control stands in the cell, once that is known. */
  sbd?: boolean;
  /** Where the values come from: 0 a range, 1 `vls`, 2 the grid data. */
  ipt?: number | string;
  vls?: { v: any; n?: string; eid?: string; m?: string }[];
  /** Key of the values in the grid data. */
  k?: string;
  /** Data type, see `DTP`. */
  dt?: number;
  req?: boolean | number;
  w?: number;
  h?: number;
  wm?: number;
  hm?: number;
  min?: any;
  max?: any;
  itv?: number;
  emin?: boolean;
  emax?: boolean;
  /** The longest and the shortest text. */
  ml?: number;
  mnl?: number;
  /** Kind of text, and the pattern of kind 5. */
  vm?: number;
  rgx?: string;
  psw?: boolean;
  /** Shown for a value that is not among the values. */
  ust?: string;
  ict?: boolean;
  stl?: number;
  /** Share of the cell that a slider's label takes, in percent. */
  ldw?: number;
  mint?: string;
  maxt?: string;
  ipr?: number;
  sgl?: boolean;
  em?: boolean;
  /** Preview of a text area. */
  sp?: boolean;
  pl?: number;
  siwc?: boolean;
  disabled?: boolean;
  key?: number;
  ckey?: string;
}

export const TYPES = {
  TEXTFIELD: 1,
  SWITCH: 2,
  LIST: 3,
  SLIDER: 4,
  CALENDAR: 5,
  TIMEPICKER: 6,
  TOGGLE: 7,
  TEXTAREA: 8,
  SIGNATURE: 9,
  RATING: 10,
  STEPPER: 12,
  LIKERTSCALE: 14,
} as const;

const UNSUPPORTED = 11;
const BARCODE = 13;
export const MARK_ROW = 102;

const CONTROLS = "zorvquib.android.inputControls.";
const NAMES: Record<number, string> = {
  [TYPES.TEXTFIELD]: `${CONTROLS}TextFieldDIC`,
  [TYPES.SWITCH]: `${CONTROLS}CheckBoxDIC`,
  [TYPES.SLIDER]: `${CONTROLS}SliderDIC`,
  [TYPES.CALENDAR]: `${CONTROLS}DateTimePickerDIC`,
  [TYPES.TIMEPICKER]: `${CONTROLS}DateTimePickerDIC`,
  [TYPES.TOGGLE]: `${CONTROLS}ToggleDIC`,
  [TYPES.TEXTAREA]: `${CONTROLS}TextAreaDIC`,
  [TYPES.SIGNATURE]: `${CONTROLS}SignatureDIC`,
  [TYPES.RATING]: `${CONTROLS}RatingDIC`,
  [UNSUPPORTED]: "zorvquib.DefaultDIC",
  [TYPES.STEPPER]: `${CONTROLS}StepperDIC`,
  [BARCODE]: `${CONTROLS}BarcodeDIC`,
  [TYPES.LIKERTSCALE]: `${CONTROLS}LikertScaleDIC`,
  [MARK_ROW]: `${CONTROLS}MarkRowDIC`,
};
/** Lists by their sub-type. */
const LIST_NAMES = [`${CONTROLS}PullDownDIC`, `${CONTROLS}RadioListDIC`];

const NEVER_IN_PLACE = new Set<number>([TYPES.TEXTFIELD, TYPES.CALENDAR, TYPES.TIMEPICKER, BARCODE]);
const ALWAYS_IN_PLACE = new Set<number>([
  TYPES.SWITCH,
  TYPES.TOGGLE,
  TYPES.RATING,
  TYPES.STEPPER,
  TYPES.LIKERTSCALE,
  MARK_ROW,
]);

/** The server may send the numbers as texts. */
function readNumbers(config: ControlConfig): void {
  for (const name of ["t", "st", "dm", "dt", "stl"] as const)
    if (config[name] != null) config[name] = Number(config[name]);
}

function isInPlace(config: ControlConfig): boolean {
  readNumbers(config);
  const { t, st, dm } = config;
  if (t === TYPES.LIST) return !!st;
  return ALWAYS_IN_PLACE.has(t) || (!NEVER_IN_PLACE.has(t) && dm === 1);
}

export const DICConfig = publish("zorvquib.android.AndroidDICConfig", {
  TYPES,
  DICList: NAMES,
  DICPopup: AndroidDICPopup,

  /** Nothing for a type that no control edits. */
  getDICClass({ t, st }: ControlConfig): any {
    const name = t === TYPES.LIST ? LIST_NAMES[st ?? 0] : NAMES[t];
    return name && walk(name);
  },

  /** Whether the control stands in its cell. Decided once for a column, before anything else reads the record. */
  showDICByDefault(config: ControlConfig, _openerType?: number): boolean {
    return (config.sbd ??= isInPlace(config));
  },

  /** Every control that opens over its cell leaves a preview in it. */
  hasDICPreview(_config: ControlConfig, _openerType?: number): boolean {
    return true;
  },

  isKeyNavigable(config: ControlConfig): boolean {
    return (config.ikn ??= false);
  },
});

publish("zorvquib.DICConfig", DICConfig);
publish("zorvquib.DICList", NAMES);
publish("zorvquib.DICPopup", AndroidDICPopup);
