import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { expr } from "../../core/locale/expr";
import { FNT } from "../../core/locale/exprCodes";
import { listSeparator } from "../../core/locale/locales";
import { ref } from "../../core/registry";
import { DateTextBox } from "../../ui/calendar/DateTextBox";
import { WidgetDial } from "../../ui/dials/WidgetDial";
import type { ChangeEvent } from "../../ui/mapped/_ListBase2Selections";
import { ValidationTextBox } from "../../ui/validation/ValidationTextBox";
import { validation } from "../../ui/validation/validation";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { iconClassOf } from "../filters/ExprNode";
import type { Step } from "./ConditionModel";
import {
  type CstIndex,
  getComparedObject,
  getConstant,
  getConstantDataType,
  getConstantValue,
  getCstListCompareTgts,
  isComparison,
  isComparisonAllowed,
  isDATE,
  isOnMetric,
  shouldShowCst,
} from "./constants";
import { DialItem } from "./DialItem";
import { placeholder, type Row } from "./placeholders";
import { onWalkChange, quietly, walkOf } from "./walkLists";

/** A choice in the dial also loses the focus of the box: only another text is an edit. */
const constraints = { trigger: validation.TRIGGER.VALUESET };

function onCheck(this: ValidationTextBox): void {
  this.parent.takeText(this);
}

/** The boxes in which a value is typed, one of which shows. */
const newEntryRows = (): Row[] => [
  {
    did: "text",
    cfg: configure(ValidationTextBox, {
      required: true,
      explainsFaults: true,
      constraints,
      size: 6,
      visible: false,
      onValid: onCheck,
      onInvalid: onCheck,
    }),
  },
  {
    did: "date",
    cfg: configure(DateTextBox, {
      required: true,
      explainsFaults: true,
      constraints,
      autoFormat: false,
      calendarToBody: true,
      visible: false,
      onValid: onCheck,
      onInvalid: onCheck,
    }),
  },
];
const ENTRIES = 2;

/** One constant of the condition: a box for the value, and below it the objects that may stand in its place. */
@scriptClass("zorvquib.rw.ConstantsDial")
export class ConstantsDial extends WidgetDial {
  cstIndex: CstIndex = 0;
  updating = false;
  override makeObservable = true;
  override renderOnScroll = false;
  override animate = false;
  override itemIdField = "did";
  override selectionPolicy: string | null = "reselect";
  /** What the objects on show were chosen by. */
  _objectsFor = "";
  /** The type and function that the box was last set up for. */
  _boxFor = "";
  /** The box in which the user is typing keeps its text and its mark. */
  _typedIn?: ValidationTextBox;

  override init(props?: Props): void {
    super.init({ ...props, items: newEntryRows() });
    walkOf(this).attachEventListener("updateTargets", this.id, "update");
  }

  override itemFunction(item: Row, _index: number, parent: ConstantsDial): any {
    if (item.cfg) return ref({ ...item.cfg, parent, data: item });
    const cssClass = ["dial-item", item.css, iconClassOf(item as any)].filter(Boolean).join(" ");
    return new DialItem({ text: item.n || "\u00A0", title: item.n, cssClass, parent });
  }

  /** Only a date counts as a choice: a column that goes would move the calendar's icon away from under the press. */
  override premousedown(event: DomEvent): boolean | void {
    return event.getTarget().closest(".zorvquib-DateTextBox-icon") ? undefined : super.premousedown(event);
  }

  _onchange(event: ChangeEvent): void {
    onWalkChange(this, event);
  }

  update(): void {
    const { model } = walkOf(this);
    if (!this.hasRendered || !shouldShowCst(model, this.cstIndex)) return;
    quietly(this, () => {
      this.updateObjects();
      this.updateBox();
    });
    this.parent.updateScrollbars();
  }

  /** The text of a box was checked. It becomes the constant, also while it is wrong. */
  takeText(box: ValidationTextBox): void {
    if (this.updating || this._typedIn) return;
    const walk = walkOf(this);
    const { cstIndex, alias } = this;
    walk[`invalid${cstIndex}`] = !box.isValid();
    if (box.value !== getConstantValue(walk.model, cstIndex)) {
      this._typedIn = box;
      try {
        walk.model.edit(alias as Step, { v: box.value, dtp: box.dtp });
      } finally {
        this._typedIn = undefined;
      }
    }
    walk.updateOkBtn();
  }

  private updateObjects(): void {
    const { model, targets, targetsLastMod, ets } = walkOf(this);
    const isAllowed = isComparisonAllowed(model, ets);
    const target = isOnMetric(model) ? model.m : model.a;
    const key = [isAllowed, targetsLastMod, target?.did, model.fm?.dtp].join();
    if (key === this._objectsFor) return;
    this._objectsFor = key;
    this.clearSelect();
    this.remove(Array.from(this.items!.keys()).slice(ENTRIES));
    const objects = isAllowed ? getCstListCompareTgts(model, targets) : [];
    if (objects.length) this.add([placeholder(isOnMetric(model) ? "idMetric" : "idAttribute"), ...objects], -1);
  }

  private updateBox(): void {
    const { cstIndex } = this;
    const walk = walkOf(this);
    const { model } = walk;
    const flag = `invalid${cstIndex}` as const;
    const { fn, fnt } = model;
    const constant = getConstant(model, cstIndex);
    const dtp = getConstantDataType(model, constant);
    const isList = expr.fn_List(fn!);
    const shown = isDATE(dtp) ? 1 : 0;
    const boxes: ValidationTextBox[] = this.ctxtBuilder!.itemWidgets!.slice(0, ENTRIES);
    for (const [index, box] of boxes.entries()) box.set("visible", index === shown);
    const box = boxes[shown]!;
    const separator = listSeparator(dtp);
    box.dtp = dtp;
    box.isList = isList;
    box.set("hint", isList ? desc(8191, "value1## value2## ...## valueN").replaceAll("##", separator) : "");
    // Nothing ranks below the first.
    const isTop = (fnt ?? FNT.DEF) !== FNT.DEF && (fn === 1 || fn === 2);
    const min = isTop ? 0 : null;
    const hasOtherBound = (box.constraints.min ?? null) !== min;
    box.constraints.min = min;
    if (box !== this._typedIn) {
      const text = getConstantValue(model, cstIndex);
      if (box.value !== text) box.set("value", text);
      if (text && (walk[flag] || hasOtherBound)) {
        box.validate();
        walk[flag] = !box.isValid();
      } else box.clearValidation();
    }
    const chosen = isComparison(model) ? getComparedObject(model, cstIndex) : (constant?.p ?? this.items![shown]);
    this.set("selectedItem", chosen ?? null);
    this.focusOnce(box, [dtp, fn, fnt].join(), chosen === this.items![shown]);
  }

  /** Once the function is chosen the user types. Later the focus, and with it the phone's keyboard, is left alone. */
  private focusOnce(box: ValidationTextBox, key: string, isChosen: boolean): void {
    if (key === this._boxFor) return;
    this._boxFor = key;
    if (isChosen && !this.cstIndex) box.focus();
  }
}
