/**
 * One condition of a filter while the user makes or changes it, step by step. It is made of a copy of the filter's record and
 * hands one back. A step may change the condition's kind and clears what no longer fits.
 */
import { type Class, type Props, scriptClass } from "../../core/classes";
import { expr } from "../../core/locale/expr";
import { ET, ET2COND, ET2TGT, FN, FN_SEP, TP } from "../../core/locale/exprCodes";
import { listSeparator } from "../../core/locale/locales";
import { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { hash } from "../../core/util/hash";
import { type Constant, type ExprNode, newLevelUnit, type ObjectItem, targetOf } from "../filters/ExprNode";
import { EnumNodeDimty } from "../server/enumerations";

export type Step = "not" | "target" | "fm" | "fm2" | "fm3" | "fn" | "es" | "c0" | "c1" | "dmy";

/** What a step adds to a list of the condition and takes out of it, told apart by that member. */
export interface ListChange {
  added?: any[] | null;
  removed?: any[] | null;
  itemIdField?: string;
}

/** The event "edit". */
export interface EditEvent {
  prop: string;
  value: unknown;
  valueWas: unknown;
}
type Change = Omit<EditEvent, "prop"> | undefined;

const { NodeDimtyNone, NodeDimtyOutputLevel, NodeDimtyUnspecified } = EnumNodeDimty as Record<string, number>;
/** The level of a metric condition has to be chosen. */
export const LEVEL_NEEDED: Readonly<Record<number, boolean>> = { [NodeDimtyOutputLevel!]: true };
/** It may be left open. */
export const LEVEL_OPTIONAL: Readonly<Record<number, boolean>> = {
  [NodeDimtyUnspecified!]: true,
  [NodeDimtyNone!]: true,
};

const FORMS = ["fm", "fm2", "fm3"];
const FUNCTION = ["fn", "fnt"];
const ATTRIBUTES = ["a", "a2", "a3"];
const METRICS = ["m", "m2", "m3"];

/** The type of a new target → the kinds that stay as they are, the kind that others become, and what they lose then. */
const TARGET_KINDS: Record<number, [kept: number[], kind: number, cleared: string[]]> = {
  [TP.METRIC]: [[ET.MQ, ET.MC], ET.MQ, [...FORMS, ...FUNCTION, ...ATTRIBUTES, "r", "f", "cs"]],
  [TP.REPORT]: [[ET.R], ET.R, [...FORMS, ...FUNCTION, ...ATTRIBUTES, ...METRICS, "f"]],
  [TP.FILTER]: [[ET.F], ET.F, [...FORMS, ...FUNCTION, ...ATTRIBUTES, ...METRICS, "r"]],
  [TP.PROMPT]: [[ET.XML], ET.XML, [...FORMS, ...FUNCTION, ...ATTRIBUTES, ...METRICS, "r", "f"]],
};

const isLevelMember = ({ t }: ObjectItem) => t === TP.ATTR || t === TP.DIM;
/** An entry that has lost its prompt waits for a value, and so does an emptied text box. */
const holdsValue = (constant?: Constant | null) => !!constant?.p || (constant?.v != null && constant.v !== "");

@scriptClass("zorvquib.ConditionModel")
export class ConditionModel extends (Obj as unknown as Class<Obj & ExprNode>) {
  // A record that becomes a model gets the members of the class: the condition's own must have no defaults here.
  /** Everything that the condition's kind needs is there. */
  completed = false;
  /** The kind of a condition that an attribute has become the target of. */
  defaultETAttr: number = ET.AQ;
  /** The kind before the last step. */
  declare etWas?: number;
  /** The types of level that will do for a metric condition: `EnumNodeDimty` → true. Set before the model is made. */
  declare dimtyTypes?: Readonly<Record<number, boolean>>;
  onedit?(event: EditEvent): unknown;

  override init(props?: Props): void {
    super.init(props);
    this.completed = this.isComplete();
  }

  /** Applies one choice of the user. `silent` is exactly true for changes that nobody needs to follow. */
  edit(step: Step, value?: any, silent?: boolean): void {
    if ((this as AnyMap)[step] === value) return;
    this.etWas = this.et;
    const change = this.applyStep(step, value);
    if (!change) return;
    this.set("completed", this.isComplete());
    if (silent !== true) this.raiseEvent({ name: "edit", prop: step, ...change });
  }

  /** The condition as a new record for the filter. */
  get(): ExprNode {
    return { ...hash.copyProps(ET2COND[this.et!] ?? [], this), et: this.et };
  }

  private applyStep(step: Step, value: any): Change {
    const valueWas = (this as AnyMap)[step];
    switch (step) {
      case "not":
        return this.negate(Number(value?.did) === FN.NOT);
      case "target":
        return this.setTarget(value);
      case "fm":
        this.setForm(value);
        break;
      case "fm2":
      case "fm3":
        this[step] = value;
        break;
      case "fn":
        this.setFunction(value);
        break;
      case "es":
        this.changeElements(value);
        break;
      case "c0":
      case "c1":
        this.setOperand(step === "c0" ? 0 : 1, value);
        break;
      case "dmy":
        this.changeLevel(value);
        break;
    }
    return { value, valueWas };
  }

  private negate(value: boolean): Change {
    const valueWas = !!this.not;
    if (value === valueWas) return undefined;
    this.not = value || null;
    return { value, valueWas };
  }

  private setTarget(value?: ObjectItem | null): Change {
    const { et } = this;
    const type = Number(value?.t);
    if (type === TP.ATTR || type === TP.CONS) {
      if (et !== ET.AQ && et !== ET.AE) {
        this.et = this.defaultETAttr;
        this.clear(...METRICS, "r", "f");
      }
      if (et !== ET.AE) this.clear(...FUNCTION);
      this.clear(...FORMS, "cs");
    } else if (TARGET_KINDS[type]) {
      const [kept, kind, cleared] = TARGET_KINDS[type];
      if (!kept.includes(et!)) {
        this.et = kind;
        this.clear(...cleared);
        if (type === TP.METRIC) this.dmt = NodeDimtyUnspecified;
      }
      if (type === TP.METRIC) this.clear("m2");
    }
    const member = ET2TGT[this.et!];
    const valueWas = member && this[member];
    // Of a prompt that was the target before; other kinds would hand it on.
    this.clear("es", "p", "n");
    if (member) (this as AnyMap)[member] = value;
    return { value, valueWas };
  }

  /** Among the forms are the functions over elements, which need none. */
  private setForm(value: any): void {
    if (value?.t === "fn") {
      // Of a comparison: an element list would hand it on.
      if (this.et !== ET.AE) this.clear("a2", "fm2");
      this.et = ET.AE;
      this.clear("fm");
      this.setFunction(value);
      return;
    }
    this.fm = value;
    if (value && this.et === ET.AE) this.et = ET.AQ;
    this.clear(...FUNCTION, "cs", "a2", "fm2");
  }

  /** The id of a function is its type and its code. */
  private setFunction(value?: { did?: string } | null): void {
    const before = this.fn;
    const [type, code] = value?.did?.split(FN_SEP).map(Number) ?? [];
    this.fnt = type ?? null;
    this.fn = code ?? null;
    const isList = code !== undefined && expr.fn_List(code);
    const isComparison = code !== undefined && expr.fn_AC_MC(code);
    const { et } = this;
    if (et !== ET.AE && isList) {
      this.et = ET.AL;
      this.clear("a2");
      // The values stay when only "In" becomes "Not In".
      if (et !== ET.AL || !expr.fn_List(before ?? 0)) this.clear("cs");
    } else if (et === ET.AL && !isList) {
      this.et = ET.AQ;
      this.clear("cs");
    } else if (et === ET.MC && !isComparison) {
      this.et = ET.MQ;
      this.clear("m2");
    } else if (et === ET.AC && !isComparison) {
      this.et = ET.AQ;
      this.clear("a2");
    }
    if (code === FN.IS_NULL || code === FN.IS_NOT_NULL) {
      this.clear("a2", "a3", "fm2", "fm3", "m2", "m3", "cs");
    } else if (code !== FN.BETWEEN && code !== FN.NOT_BETWEEN) {
      this.clear("a3", "fm3", "m3");
      if (this.cs && this.et !== ET.AL) this.cs = this.cs.slice(0, 1);
    }
  }

  private changeElements({ added, removed, itemIdField = "v" }: ListChange): void {
    if (removed?.length && this.es) {
      const gone = new Set(removed.map((element) => element[itemIdField]));
      this.es = this.es.filter((element) => !gone.has(element[itemIdField]));
    }
    if (added?.length) this.es = [...(this.es ?? []), ...added];
  }

  /** The condition is compared with a prompt's answer, another object or a constant. */
  private setOperand(index: 0 | 1, value: any): void {
    const { et } = this;
    const [attribute, form, metric] = ["a", "fm", "m"].map((member) => member + (index + 2)) as [
      string,
      string,
      string,
    ];
    const self = this as AnyMap;
    if (value?.t === TP.METRIC) {
      this.clear(attribute, "cs");
      this.et = ET.MC;
      self[metric] = value;
      return;
    }
    if (value?.t === TP.ATTR) {
      this.clear(metric, "cs", form);
      this.et = ET.AC;
      self[attribute] = value;
      return;
    }
    this.clear(attribute, metric);
    if (value?.t === TP.PROMPT) {
      // It stands for a whole list.
      if (et === ET.AL) this.cs = [];
      this.putConstant(index, { p: value });
      this.leaveComparison();
      return;
    }
    if (value?.did != null) {
      // The text box itself was chosen: what was typed there counts again.
      this.clear(form);
      if (this.cs?.[index]?.p) this.putConstant(index, {});
    } else if (et === ET.AL && value?.v != null) {
      this.cs = `${value.v}`.split(listSeparator(value.dtp)).map((text) => ({ v: text.trim(), dtp: value.dtp }));
    } else if (value?.v != null) this.putConstant(index, { v: value.v, dtp: value.dtp });
    else if (this.cs) this.cs = this.cs.filter((_, at) => at !== index);
    const isBetweenBoth = (this.c2 && this.m3) || (this.m2 && this.c3);
    if (!value?.skipET && !isBetweenBoth) this.leaveComparison();
  }

  private leaveComparison(): void {
    if (this.et === ET.MC) this.et = ET.MQ;
    else if (this.et === ET.AC) this.et = ET.AQ;
  }

  /** The upper bound may come first. */
  private putConstant(index: 0 | 1, constant: Constant): void {
    const constants = [...(this.cs ?? [])];
    if (index && !constants.length) constants.push({});
    constants[index] = constant;
    this.cs = constants;
  }

  private changeLevel({ added, removed }: ListChange): void {
    if (!this.dmy) this.dmy = { cc: true, fres: true, uts: [] };
    else if (!this.dmy.uts) {
      this.dmy.uts = [];
      this.dmt = NodeDimtyOutputLevel;
    }
    const isGone = (unit: any) =>
      removed?.some((item) => (isLevelMember(item) ? unit.utgt?.did === item.did : unit.did === item.did));
    const kept = this.dmy.uts!.filter((unit) => !isGone(unit));
    this.dmy.uts = [...kept, ...(added ?? []).map((item) => (isLevelMember(item) ? newLevelUnit(item) : item))];
  }

  private clear(...members: string[]): void {
    for (const member of members) delete (this as AnyMap)[member];
  }

  private isComplete(): boolean {
    const { fm, fn, fnt, cs, es } = this;
    if (!targetOf(this)) return false;
    const hasFunction = fn != null;
    const hasAll = (isThere: (index: number) => boolean) => {
      for (let index = 0; index < expr.fnCstCount(fn!, fnt ?? undefined); index++) if (!isThere(index)) return false;
      return true;
    };
    const self = this as AnyMap;
    switch (this.et) {
      case ET.AQ:
      case ET.AL:
        return !!fm && hasFunction && hasAll((index) => holdsValue(cs?.[index]));
      case ET.AE:
        return hasFunction && !!es?.length;
      case ET.AC:
        return !!fm && hasFunction && hasAll((index) => !!self[`a${index + 2}`] && !!self[`fm${index + 2}`]);
      case ET.MQ:
        return hasFunction && hasAll((index) => holdsValue(cs?.[index])) && this.hasLevel();
      case ET.MC:
        return hasFunction && hasAll((index) => !!self[`m${index + 2}`]) && this.hasLevel();
      default:
        return true;
    }
  }

  private hasLevel(): boolean {
    const types = this.dimtyTypes ?? LEVEL_NEEDED;
    if (types[NodeDimtyUnspecified!] || types[NodeDimtyNone!]) return true;
    return !!types[NodeDimtyOutputLevel!] && !!this.dmy?.uts?.length;
  }
}
