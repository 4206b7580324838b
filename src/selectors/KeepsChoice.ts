/**
 * The way of a selector's choice:
 * 1. The unit's data say it at once, and the other selectors of the definition take it over.
 * 2. It waits in the filter panel around the selector until people apply it, or is sent (`slice`).
 * 3. Answered: the server holds it. Failed: what the server holds is chosen again, and people can choose anew.
 *
 * Meanwhile new data may come at any time, written before the choice or after it, and the layout may be built anew: then
 * another selector stands in this place, and goes on with what was begun here (`session`).
 */
import { mix } from "../core/classes";
import { all } from "../core/registry";
import type { AnyMap } from "../core/root";
import {
  type DataNode,
  EnumRWUnitType,
  type SelectionEvent,
  type UnitDefinition,
  type UnitNode,
  type WaitingFilters,
} from "../models/document";
import type { SelectorElement } from "../models/elementIds";
import type { AnyDocModel } from "../models/ViewerDocModel";
import { Container } from "../widgets/Container";
import type { Point } from "../widgets/dom";
import { _Formattable } from "../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../widgets/mixins/_IsSelectorTarget";
import { isAll, type SelectorData } from "./choice";

/** The members of the unit's data that hold the choice. */
const CHOICE = ["ces", "vs", "cs", "f", "ft", "fid", "qt", "unset"] as const;
const choiceOf = (data: SelectorData) =>
  Object.fromEntries(CHOICE.flatMap((name) => (name in data ? [[name, data[name]]] : [])));

function setChoice(data: SelectorData, choice: Partial<SelectorData>): void {
  for (const name of CHOICE) delete data[name];
  Object.assign(data, choice);
}

export interface SelectorNode extends UnitNode {
  /** `ifw` are the keys of the information windows that it opens. */
  defn?: UnitDefinition & { ifw?: string };
  data: DataNode & SelectorData;
}

interface SelectorSession extends Pick<KeepsChoice, "oces" | "_data"> {
  /** Where its list was. */
  place?: Point;
  /** People had unticked all of it. */
  isEmptied?: boolean;
  /** Its choice waits in the filter panel, and the server holds another one. */
  waiting?: (WaitingFilters & { chosen: Partial<SelectorData>; held: Partial<SelectorData> }) | undefined;
}

export abstract class KeepsChoice extends mix(Container, _Formattable, _IsSelectorTarget) {
  declare model: AnyDocModel;
  declare node: SelectorNode;
  /** The key of the control, which the choice names. */
  ckey?: string;
  /** What the first data had chosen without the user. */
  oces?: SelectorElement[];
  /** The data that shows. */
  _data?: SelectorData;
  /** The last choice that was sent, until the server has taken it, and the one that the server holds. */
  _sent?: Partial<SelectorData>;
  _held: Partial<SelectorData> = {};
  /** What people had begun in the selector before this one. */
  session?: SelectorSession | undefined;
  private hasLostChoice = false;
  /** The control. */
  content?: any;

  // New data

  /** Brings the choice of new data in line with what people have chosen since these were written. */
  protected takeChoice({ data }: SelectorNode): void {
    const { oces, _data, waiting } = this.session ?? {};
    this.session = undefined;
    // They may still say what only waits.
    if (waiting && _data === data) setChoice(data, waiting.held);
    // The node may be in its place already.
    if (this._data && (this._sent || this.hasWaitingChoice())) Object.assign(data, choiceOf(this._data));
    else if (this._data !== data) this._held = choiceOf(data);
    if (waiting && this.model.choiceFor?.(waiting.panel) === waiting.choice) {
      this.oces = oces;
      setChoice(data, waiting.chosen);
    }
  }

  /**
   * What waits to be applied ends when its elements are gone: it would leave nothing to show. Where the server searches, nobody
   * here knows all of them.
   */
  protected endLostChoice({ defn, data: { elms } }: SelectorNode): void {
    const { ces } = (this.session ? this.session.waiting?.chosen : this._data) ?? {};
    if (defn?.sos || !elms?.length || !ces?.length) return;
    const ids = new Set(elms.map(({ v }) => v));
    if (ces.some((one) => isAll(one) || ids.has(one.v))) return;
    this.session = undefined;
    this.hasLostChoice = true;
    this.tellLostChoice();
  }

  /** The panel isn't around the selector before that stands in the page. */
  protected tellLostChoice(): void {
    const panel = this.hasLostChoice && this.getFilterPanel();
    if (!panel) return;
    this.hasLostChoice = false;
    panel.endWaiting?.(this.ckey);
  }

  /** What the selector that takes this one's place goes on with. */
  leaveSession(): SelectorSession | undefined {
    const { oces, _data, _held: held, content } = this;
    const waiting: WaitingFilters | undefined = this.getFilterPanel()?.leaveSession?.();
    const isWaiting = this.hasWaitingChoice(waiting?.events ?? []);
    return {
      ...{ oces, _data, place: content?.hasRendered && content.getScrollPos?.() },
      ...(isWaiting && { waiting: { ...waiting!, chosen: choiceOf(_data!), held } }),
    };
  }

  // Who applies it

  /** Hands a choice to whoever applies it. */
  slice(event: SelectionEvent): void {
    const panel = this.getFilterPanel();
    const container = this.getPanelContainer();
    if (panel && !panel.isAutoApply()) panel.bufferSlice(event);
    else if (this.isInSearchBoxPanel()) {
      container.parent.bufferSlice(event);
      container.set("canApplySbp", container.canApplySearchBoxPanel());
    } else this.sendChoice(event);
  }

  /** Whether choices wait for a button that applies all of them. */
  waitsForButton(): boolean {
    const panel = this.getFilterPanel();
    return (!!panel && !panel.isAutoApply()) || this.isInSearchBoxPanel();
  }

  /** The panel stack that may collect the choices. */
  getFilterPanel(): any {
    return this.parent?.getFilterPanel?.() ?? null;
  }

  getPanelContainer(): any {
    for (let at = this.parent; at; at = at.parent) if (Number(at.defn?.t) === EnumRWUnitType.PANEL) return at;
    return null;
  }

  /** A panel whose search boxes are applied together. */
  isInSearchBoxPanel(panel: AnyMap | null = this.getPanelContainer()): boolean {
    return !!(panel?.isSbp || panel?._isSearchBoxPanel?.());
  }

  private hasWaitingChoice(waiting: SelectionEvent[] = this.getFilterPanel()?._bufferedSlices ?? []): boolean {
    return waiting.some(({ ctlKey }) => ctlKey === this.ckey);
  }

  // Its request

  private sendChoice(event: SelectionEvent): void {
    const choice = choiceOf(this.node.data);
    const arrive = () => {
      this._held = choice;
      if (this._sent === choice) this._sent = undefined;
    };
    this._sent = choice;
    const isSent = this.model.slice(event, {
      success: () => {
        arrive();
        this.handOver();
      },
      complete: () => {
        if (this._sent === choice) this.takeBack();
      },
    });
    if (!isSent) arrive();
  }

  /**
   * The server has taken the choice. Meanwhile the layout may have been built anew, from data that came before: then the
   * selector that stands in this place has to show it.
   */
  handOver(): void {
    const heir: KeepsChoice | undefined = all[this.id];
    if (!heir?.node || heir === this || heir._sent) return;
    heir._held = choiceOf(this.node.data);
    Object.assign(heir.node.data, heir._held);
    heir.update(heir.node);
  }

  /** The request has failed, and the targets show what was chosen before. So do the selectors; the user can choose again. */
  protected takeBack(): void {
    this._sent = undefined;
    if (this.destroyed) return;
    const { defn, data } = this.node;
    setChoice(data, this._held);
    // It may have been the first choice, of which nobody has heard yet.
    defn!["cek"] ??= null;
    defn!.set!("cek", undefined);
  }
}
