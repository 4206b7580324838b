/**
 * How a transaction ends: people submit their edits or discard them. Without a network they wait on the phone, which gets all of
 * them or none. Where the network goes during a submit, it may get a part of them: the next submit tells all (`isPartOfSubmit`).
 * What the answer doesn't settle goes out again.
 */
import { isOffline } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { hash } from "../../core/util/hash";
import { page } from "../../host/page";
import { type RequestCallbacks, type ServerError, wrapCallbacks } from "../../host/request";
import type { DocumentAnswer, SelectionEvent, UpdateIds } from "../document";
import { splitKeys } from "../elementIds";
import { codeOf, NOTHING_TO_SUBMIT } from "./answerStatus";
import { DocEdits } from "./DocEdits";
import { setDirty } from "./dirtyUnits";
import { type Edit, isChange, type TransactionWidget } from "./edits";
import { nameEdit, type SubmittedEdits } from "./Submissions";
import { nodeKeyOf, pathFrom } from "./tree";

const RECALCULATE = 16;

const brings = ({ data }: DocumentAnswer, key: string): boolean =>
  !!data?.layouts?.some((layout) => pathFrom(key, layout).length);

/** A button without targets acts on all. */
const isAmong = (targets: readonly string[], path: readonly string[]): boolean =>
  !targets.length || path.some((key) => targets.includes(key));

/** The part of the document model that submits and discards the user's edits. */
export abstract class DocTransactions extends DocEdits {
  /** Key context of each button whose last submit lacked required values → its targets. */
  declare private refused: Map<string, readonly string[]>;

  override init(props?: Props): void {
    this.refused = new Map();
    super.init(props);
  }

  /** Ids of the widgets with edits, in that unit or at all. Those of closed windows and other layouts may have ended. */
  findEdited(unitKey?: string): string[] {
    return [...this.edited].filter(([, path]) => !unitKey || path.includes(unitKey)).map(([{ id }]) => id);
  }

  private targetsOf(keyContext?: string): readonly string[] {
    return splitKeys(this.getLayoutUnitDefn(nodeKeyOf(keyContext) ?? "")?.tks);
  }

  /** The edited widgets that a button acts on. */
  private findTargets(keyContext?: string): TransactionWidget[] {
    const targets = this.targetsOf(keyContext);
    return [...this.edited].filter(([, path]) => isAmong(targets, path)).map(([widget]) => widget);
  }

  /** Required values are missing in a submit of that button. Whatever is on show marks its own, and the rest does once it shows. */
  refuseSubmit(keyContext: string): void {
    this.refused.set(keyContext, this.targetsOf(keyContext));
    for (const widget of this.shownWidgets) this.markMissing(widget);
  }

  /** Who has submitted or discarded begins anew. */
  private forgetRefusals(): void {
    if (!this.refused.size) return;
    this.refused.clear();
    for (const widget of this.shownWidgets) widget.forgetMissing?.();
  }

  /** The widget shows by now, or shows more: it marks the required values that a submit lacked. */
  markMissing(widget: TransactionWidget): void {
    if (!this.refused.size) return;
    const path = this.pathOf(widget);
    if ([...this.refused.values()].some((targets) => isAmong(targets, path))) widget.checkRequiredObjects?.();
  }

  /**
   * Whether the button with that key context would leave out edits that it is to submit: without a network these wait on the
   * phone, which knows the rows on show alone.
   */
  leavesEdits(keyContext?: string): boolean {
    if (!isOffline() && !this.isPartKept) return false;
    const edits = this.findTargets(keyContext).flatMap((widget) => this.editsOf(widget));
    const isLeft = edits.some((edit) => edit.isAway && isChange(edit));
    // Who submits them later may have a network.
    if (isLeft) this.isPartKept = false;
    return isLeft;
  }

  /**
   * The next request submits. It may have to wait on the phone, and the server may have forgotten by then what it has got. So it
   * holds what belongs to the button, and nothing else.
   */
  beginSubmit(keyContext?: string): void {
    this.submitted = this.findTargets(keyContext);
    const edits = this.submitted.flatMap((widget) => this.editsOf(widget));
    this.dropLateEdits((edit) => edits.includes(edit));
  }

  /** Submits (8), discards (4) or recalculates (16) the edits of a grid or of a selector's targets. */
  sendTransactionActions(keyContext: string, actions: number, callbacks?: RequestCallbacks): void {
    const own: RequestCallbacks = {
      success: (answer: DocumentAnswer) => void this.transactionUpdate(answer),
      // The service shows no errors of a request that comes with callbacks.
      failure: (error: ServerError) => page.zorvApp.handleError(error),
    };
    // What was entered may have to look for its rows first.
    this.finishInput();
    for (const widget of this.shownWidgets) widget.fetchAwaited?.();
    const { txrcd, txDiscardTargets: targets, currlaykey } = this;
    const isDiscarded = ({ id }: TransactionWidget) => Object.hasOwn(targets!, id);
    // The phone may bring more before the answer is here.
    const discarded = new Set(targets && this.allEdits);
    const findSubmitted = () => this.inLayout(currlaykey, () => this.findTargets(keyContext));
    const tellAllNext = () => {
      this.isPartKept = true;
      for (const widget of findSubmitted())
        this.tellAgain(
          widget,
          this.lastOf(widget).filter(({ isAway }) => !isAway),
        );
    };
    const success = (answer?: DocumentAnswer) => {
      if (targets) {
        this.forgetRefusals();
        const widgets = [...this.edited.keys()].filter(isDiscarded);
        if (isOffline()) this.leaveStale(widgets, answer!);
        this.endTransaction(widgets, false, (edit) => discarded.has(edit));
      } else if (actions !== RECALCULATE) {
        if (this.isPartOfSubmit(answer)) {
          tellAllNext();
          return;
        }
        const submitted = findSubmitted();
        this.forgetRefusals();
        this.noteSubmission(submitted, !!answer?.["offln"]);
        this.endTransaction(submitted, true, ({ hasArrived }) => !!hasArrived);
      }
    };
    const lose = (error?: ServerError) => {
      if (!targets && this.isPartOfSubmit(error)) tellAllNext();
      if (targets && !Number(error?.code)) this.keepDiscarded([...this.edited.keys()].filter(isDiscarded));
    };
    const ended = { success, failure: lose, canceled: () => lose() };
    const set: RequestCallbacks = this.newCallback(wrapCallbacks<RequestCallbacks>(ended, callbacks ?? own));
    this.needService().sendTransactionActions({ keyContext, actions, txrcd }, set);
  }

  /**
   * The phone may leave out panels. The numbers from before come to these when there is a network again: until then they are
   * closed, and the panel at which the server still is shows in the place of one that people have gone to since.
   */
  private leaveStale(discarded: readonly TransactionWidget[], answer: DocumentAnswer): void {
    const { left } = this.needService();
    for (const widget of discarded.filter(({ k = "" }) => !brings(answer, k))) {
      setDirty(this, widget.k!, true);
      const path = this.edited.get(widget)!;
      for (const [stackKey, { panelKey }] of left) {
        const stack = this.getLayoutUnitDefn(stackKey);
        if (path.includes(stack?.selKey ?? "")) this.switchPanel(stack!, stackKey, panelKey);
      }
    }
  }

  /**
   * The network has gone while a submit was on its way: the phone lacks what the server had got before, and may forget. It
   * refuses one that had nothing left to tell.
   */
  isPartOfSubmit(answer?: DocumentAnswer & ServerError): boolean {
    return !this.hasToldAll && (!!answer?.["offln"] || codeOf(answer) === NOTHING_TO_SUBMIT);
  }

  private noteSubmission(widgets: readonly TransactionWidget[], isWaiting: boolean): void {
    const edits: SubmittedEdits = new Map();
    for (const widget of widgets) {
      for (const edit of this.lastOf(widget)) {
        if (edit.hasArrived && !edit.context?.rowop) edits.set(nameEdit(widget.id, edit.place!), edit);
      }
    }
    if (isWaiting) this.submissions.add(edits);
    else this.submissions.replace(edits);
  }

  override dropEdits(): void {
    this.forgetRefusals();
    super.dropEdits();
  }

  /** Nobody knows whether the server has discarded these edits. The page still shows them, and so they go out again. */
  private keepDiscarded(widgets: readonly TransactionWidget[]): void {
    for (const widget of widgets) this.tellAgain(widget, this.lastOf(widget));
    this.dropLateEdits(() => true);
  }

  /** Takes over the answer to a transaction. */
  transactionUpdate(answer: DocumentAnswer, event?: SelectionEvent): UpdateIds | undefined {
    const { data, pukeys, txrcd, puFilters } = answer;
    if (!this.checkStatus(answer) || !data) return undefined;
    this.txrcd = txrcd;
    return this.inLayoutOf(data, () => {
      const targets = this.getTargetDefn(pukeys || event?.tks);
      // Without a network the page goes on with what the phone leaves out.
      if (isOffline()) for (const key in targets) if (!brings(answer, key)) delete targets[key];
      if (pukeys) for (const key in targets) if (targets[key]?.cek) targets[key].cek = undefined;
      const ids = this.updateDataCache(data, targets, event?.sid, puFilters);
      this.tellPartialUpdate(data, ids, event);
      return ids;
    });
  }

  /** Edits of these widgets were submitted or discarded. */
  private endTransaction(
    widgets: readonly TransactionWidget[],
    isSubmitted: boolean,
    isOver: (edit: Edit) => boolean,
  ): void {
    for (const widget of widgets) {
      const { id, updatedCellsMap: held } = widget;
      const left = this.lastOf(widget).filter((edit) => !isOver(edit));
      this.transaction[id] = Object.fromEntries(left.map((edit) => [edit.place!, edit]));
      for (const key in held) if (isOver(held[key]!)) delete held[key];
      if (!isSubmitted && !left.length) {
        widget.clear();
        this.delta.delete(widget);
      }
      // These have come in meanwhile.
      this.tellAgain(widget, left);
      widget.transactionEnded?.(isSubmitted);
      if (!left.length && hash.isEmpty(widget.updatedCellsMap)) this.edited.delete(widget);
    }
    // Others may show the same goods.
    for (const { k } of this.defn?.layouts ?? []) this.outdate(k);
  }
}
