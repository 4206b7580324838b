/** Makes the controls that edit values, one group of them for each column. */
import { writeDay } from "../../../charts/dates";
import { readNumber } from "../../../charts/values";
import { type Props, scriptClass } from "../../../core/classes";
import { Obj } from "../../../core/Obj";
import { publish } from "../../../core/root";
import { kindOf } from "../../../ui/validation/validation";
import { findInList } from "../records";
import type { OpenerSize } from "./_IsInputControl";
import { AndroidDICPopup } from "./AndroidDICPopup";
import { type ControlConfig, DICConfig } from "./DICConfig";

/** What opens a control. */
export const CELL = 1;
export const FIELD = 2;

/** A cell that can be edited. */
export interface Member {
  /** The raw value, and the text that the cell shows; markup. */
  value: any;
  dv: any;
  /** Id of the entry that people have chosen from a list. */
  eid?: string | undefined;
  /** Index of the cell in its grid. */
  k: number;
  openerNode: HTMLElement;
  ownerCell?: any;
  ts?: any;
  /** The control marks all rows. */
  markAll?: boolean;
  popupTitle?: string;
  inlineExtraCssText?: string;
  enabled?: boolean;
}

export type Selected = readonly [from: number, to: number];

/** What people have begun in a control and not yet applied when its rendering ends. */
export interface Draft {
  value?: any;
  /** The control was open over the page. */
  isOpen?: boolean;
  /** People have gone on to something else since: it opens when they tap its cell. */
  isLeft?: boolean;
  /** People were typing in its text, where this was selected: from one sign to another. */
  selected?: Selected | undefined;
  /** What they have typed, where it differs from the value. */
  text?: string | null;
  /** A control that still waits for the phone app's answer. */
  from?: any;
}

@scriptClass("zorvquib.DICGroup")
export class DICGroup extends Obj {
  gk?: string;
  declare dic: ControlConfig;
  owner?: any;
  openerType = CELL;
  /** The controls stand in their cells; otherwise the cells show previews. */
  showByDefault = false;
  hasPreview = false;
  declare groupMembers: Record<number, Member>;
  /** Key → the control, once it was needed. */
  declare widgetsMap: Record<number, any>;
  /** Keys of the members that are still to be drawn. */
  declare private due: Set<number>;
  /** The room in a cell, measured by the first control. */
  ons?: OpenerSize;
  factory!: typeof AndroidDICFactory;

  override init(props?: Props): void {
    super.init(props);
    this.groupMembers = {};
    this.widgetsMap = {};
    this.due = new Set();
    this.showByDefault = DICConfig.showDICByDefault(this.dic, this.openerType);
    this.hasPreview = DICConfig.hasDICPreview(this.dic, this.openerType);
  }

  addDIC(key: number, member: Member): void {
    this.groupMembers[key] = member;
    this.due.add(key);
  }

  /** Opens the control over the page. */
  showPopupDIC(key: number): void {
    const member = this.groupMembers[key];
    if (this.showByDefault || !member) return;
    this.widgetsMap[key] ??= this.createControl(member);
    this.widgetsMap[key]?.showInPopup();
  }

  /** Draws the controls or previews of the members that came since the last time. */
  render(): void {
    for (const key of this.due) {
      this.due.delete(key);
      const control = this.createControl(this.groupMembers[key]!);
      if (!control) continue;
      this.widgetsMap[key]?.destroy();
      this.widgetsMap[key] = control;
      if (this.showByDefault) control.render();
      else if (this.factory.drawsPreview(control)) control.renderPreview?.();
    }
  }

  /** Goes on with what was begun in the cell before it was drawn anew. */
  continueDraft(key: number, draft: Draft): void {
    const member = this.groupMembers[key];
    if (!member) return;
    // By now people may be typing elsewhere, or in another control over the page.
    const isFree = !document.activeElement?.matches(":read-write, .modal, .modal *");
    if (draft.isOpen) this.reopen(key, member, draft.value, draft.isLeft || !isFree);
    const control = this.widgetsMap[key];
    const input: HTMLInputElement | undefined = draft.selected && isFree ? control?.inputNode : undefined;
    // First: what they have begun is no value as long as they are there.
    input?.focus();
    if (!draft.isOpen) control?.continueDraft(draft);
    input?.setSelectionRange(...draft.selected!);
  }

  private reopen(key: number, member: Member, value: any, isLeft: boolean): void {
    const before = this.widgetsMap[key] ?? this.createControl(member);
    const control = this.createControl({ ...member, value });
    Object.assign(control, { value, lv: before?.lv, isLeft });
    before?.destroy();
    this.widgetsMap[key] = control;
    if (!isLeft) control.showInPopup();
  }

  private createControl(member: Member): any {
    const { dic, owner, openerType } = this;
    return this.factory.createDIC({ ...member, dic, owner, openerType, group: this });
  }

  /** What stands in the cells stays until their rows are written anew. */
  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    for (const key in this.widgetsMap) this.widgetsMap[key]?.destroy(this.showByDefault);
    this.widgetsMap = {};
    super.destroy(owner);
  }
}

/**
 * The server may send a date as a count of days, which no control for dates reads: it gets the date's text. A number that the
 * cell shows, or that stands in the control's list, is no such count.
 */
function readDays({ dic, value, dv }: Props & { dic: ControlConfig }): Props | undefined {
  const [text, type] = [`${value}`, Number(dic.dt)];
  if (kindOf(type) !== "date" || !/^(-?\d+|\d+[.,]\d+(E-\d)?)$/.test(text)) return undefined;
  return text === `${dv}` || findInList(dic.vls, value) ? undefined : { value: writeDay(readNumber(text), type) };
}

const newFactory = (drawsPreview: (control: any) => boolean) => ({
  drawsPreview,

  /** Nothing for a value that no control edits. */
  createDIC(record: Props & { dic: ControlConfig }): any {
    const { dic, openerType } = record;
    const showByDefault = DICConfig.showDICByDefault(dic, openerType);
    const Control = DICConfig.getDICClass(dic);
    if (!Control) return undefined;
    return new Control({
      ...record,
      ...readDays(record),
      k: record.k ?? record.opener?.id,
      showByDefault,
      hasPreview: DICConfig.hasDICPreview(dic, openerType),
    });
  },

  createDICPopup: (owner: any, control: any): AndroidDICPopup | undefined =>
    AndroidDICPopup.getInstance(owner, control),

  createDICGroup(config: Props): DICGroup {
    return new DICGroup({ ...config, factory: this });
  },
});

export const AndroidDICFactory = publish(
  "zorvquib.AndroidDICFactory",
  newFactory(() => true),
);

/** For documents: cells that can only be read have controls too, and keep their look. */
export const DICFactory = publish(
  "zorvquib.DICFactory",
  newFactory(({ enabled }) => enabled !== false),
);
