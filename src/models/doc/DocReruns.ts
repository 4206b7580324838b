/**
 * A server forgets a document that nobody has touched for hours, and with it all that people have entered there: it refuses each
 * request. The next one that people wait for has the document run again first, beside the page.
 *
 * That run hears what was entered: in its order, each value for the goods for which people have entered it, under what was chosen
 * then. The page changes over when the run has all of it and has brought what is on show. Until then nothing changes: whatever goes
 * wrong or isn't certain, the edits stay, and people read why the server has refused.
 */
import { isOffline } from "../../core/bridges";
import { all } from "../../core/registry";
import { EnumWebAPIErrorCodes } from "../../host/errorCodes";
import { page } from "../../host/page";
import type { RequestCallbacks, ServerError } from "../../host/request";
import { type DataNode, type DocumentAnswer, EnumRWUnitType } from "../document";
import { nameRows, numberRows } from "../grid/rowNames";
import type { GridData } from "../gridData";
import type { ResultCallbacks } from "../reports/_ResultSetXt";
import type { DocDataServiceXt } from "../reports/DocDataServiceXt";
import { withoutTimeouts } from "./answerStatus";
import { Choices } from "./Choices";
import { DocChoices } from "./DocChoices";
import { findColumn, findTurns } from "./DocEdits";
import { type Edit, inTurn, isChange, type TransactionWidget } from "./edits";
import { type ManipulationAction, progressConfig, rendering } from "./service";
import { childrenOf, typeOf } from "./tree";

const { PANEL, GRIDGRAPH } = EnumRWUnitType;

/** What people have entered, and where. */
interface Entry {
  widget: TransactionWidget;
  edit: Edit;
  layoutKey: string;
  path: readonly string[];
}

/** A run of the document, and the selections that it has heard of. */
interface Run {
  service: DocDataServiceXt;
  chosen: ManipulationAction[];
}

type Send = (callbacks: ResultCallbacks) => void;

/** Where people stop it, there is no error. */
const ask = (send: Send) =>
  new Promise<DocumentAnswer>((success, fail) => {
    const failure = (error: ServerError) => {
      error.noErrorMessage = true;
      fail(error);
    };
    send(withoutTimeouts({ success, failure, canceled: () => fail(undefined), prompts: () => fail(REFUSED) }));
  });

/** Stands for what the server has said at first. */
const REFUSED = {};

/** The part of the document model that runs the document again when the server has forgotten it. */
export abstract class DocReruns extends DocChoices {
  /** The server has forgotten the document: what it has said to that. */
  refusal?: ServerError | undefined;

  /** A request was refused. Other hosts run no documents, and the phone knows a submission that waits there by its document. */
  noteRefusal(error: ServerError): void {
    const isForgotten = Number(error.code) === EnumWebAPIErrorCodes.BRASK_INBOX_MSG_NOT_FOUND;
    if (!isForgotten || this.txrcd || !page.zorvApp.useBinaryFormat || !this.controller?.runBeside) return;
    this.refusal = error;
    this.leaveRows(true);
  }

  /** What the server refuses for that goes out once more, when the document has run again. People don't hear of it. */
  override sendInTurn(...request: Parameters<DocChoices["sendInTurn"]>): void {
    const [actions, callbacks, send, isSilent] = request;
    if (this.isReturning || "isRepeated" in callbacks) {
      super.sendInTurn(...request);
      return;
    }
    const { currlaykey } = this;
    // Who presses a button without a network has the phone take all.
    let refusal = this.refusal && isOffline() ? undefined : this.refusal;
    let goesOn = false;
    const set: RequestCallbacks = {
      ...callbacks,
      isRepeated: false,
      success: (answer, record) => {
        callbacks.success?.(answer, record);
        // Who has asked may have ended when the layout came anew: a chart takes over what follows it itself.
        if (refusal && actions && Choices.areIn(actions)) {
          this.fetchWhole([{ act: "setCurrentLayout", unitKey: this.currlaykey }], {});
        }
      },
      failure: (error, record) => {
        if (set["isRepeated"] || error !== this.refusal) {
          callbacks.failure?.(error, record);
          return;
        }
        refusal = error;
        set["isRepeated"] = goesOn = error.noErrorMessage = true;
        this.inLayout(currlaykey, () => super.sendInTurn(actions, set, sendOn, isSilent));
      },
      complete: (id) => {
        if (!goesOn) callbacks.complete?.(id);
        goesOn = false;
      },
    };
    /** The phone lacks what the server has got before: when the network has gone since, people press the button again. */
    const sendOn: typeof send = (own) => {
      if (!refusal || actions || !isOffline()) send(own);
      else {
        own.failure?.({ ...refusal });
        own.complete?.();
      }
    };
    super.sendInTurn(actions, set, sendOn, isSilent);
  }

  protected override beginRows(): void {
    super.beginRows();
    this.refusal = undefined;
  }

  protected override goBack(isAwaited: boolean): void {
    if (this.refusal) void this.runAgain();
    else super.goBack(isAwaited);
  }

  private async runAgain(): Promise<void> {
    const { choices, controller, currlaykey } = this;
    const change = { isForAll: true };
    this.underWay.add(change);
    // It has states of its own, takes no edits along and asks nobody whose turn it is.
    const model = { controller, getZoomFactor: () => this.getZoomFactor() };
    const service: DocDataServiceXt = page.zorvApp.modelFactory.newDataService("Document", { model });
    let end = () => {};
    try {
      const entries = this.findEntries();
      // Nobody else knows a place in a graph, or where a drill has led.
      if (entries.some((entry) => this.counts(entry) && !entry.edit.chosen?.canBeRepeated)) throw REFUSED;
      const { ci } = await ask((callbacks) => controller.runBeside(service, callbacks));
      const run: Run = { service, chosen: [] };
      const updates = await this.tellRun(run, entries);
      const shown = await this.lead(run, currlaykey, choices, [...choices.panels.values()], updates);
      if (this.destroyed || choices !== this.choices) return;
      // They may have been submitted without a network meanwhile.
      const isHere = ({ widget, edit }: Entry) => !!this.transaction[widget.id]?.[edit.place!];
      if (!entries.every(isHere) || !shown.answer.data) throw REFUSED;
      const isWhole = shown.isSame && choices.canBeRepeated;
      if (!isWhole) choices.dropNameless();
      if (!shown.isSame) choices.takeUnknown();
      this.changeOver(entries, shown.answer, ci);
      if (!isWhole) controller.tellUnchosen?.();
    } catch (error) {
      // Another version may have come: nothing there has waited for this one.
      if (choices === this.choices) end = () => this.fail(error as ServerError | undefined);
    } finally {
      this.underWay.delete(change);
      service.destroy();
      if (!this.destroyed) {
        end();
        this.goOn();
      }
    }
  }

  private fail(given?: ServerError): void {
    // A fault of the page itself is for developers.
    if (given?.stack) console.error(given.stack);
    const told = given === REFUSED || given?.stack ? (this.refusal ?? given) : given;
    const error = told && { ...told, message: told.message!, noErrorMessage: false, handledError: false };
    // A submit tells it itself, and for what a grid asks nobody waits.
    if (error && !this.isEnding && this.waiting.some(({ isCovered }) => isCovered)) page.zorvApp.handleError(error);
    this.endWaiting(error);
  }

  /** The run has to hear it: it is neither as before nor about to be discarded. */
  private counts({ edit, widget }: Entry): boolean {
    return isChange(edit) && !Object.hasOwn(this.txDiscardTargets ?? {}, widget.id);
  }

  /** All that people have entered, in its order. */
  private findEntries(): Entry[] {
    const entries = new Map<Edit, Entry>();
    for (const [widget, path] of this.edited) {
      const layoutKey = widget.defn?._lkz ?? this.currlaykey;
      // Of the widgets that a unit has had, the last one tells for all of them.
      for (const edit of this.lastOf(widget)) entries.set(edit, { widget, edit, layoutKey, path });
    }
    return inTurn([...entries.keys()]).map((edit) => entries.get(edit)!);
  }

  /** Answers the updates that the next request takes along. */
  private async tellRun(run: Run, entries: readonly Entry[]): Promise<string> {
    let left = entries;
    let updates = "";
    while (left.length) {
      const [first] = left as [Entry];
      const { edit, layoutKey, path } = first;
      const isPanel = (key: string) => typeOf(this.getRawLayoutUnitDefn(key, this.defn, layoutKey)) === PANEL;
      let found: Entry[] = [];
      if (edit.chosen?.canBeRepeated) {
        const panels = path.filter(isPanel).reverse();
        const { isSame, answer } = await this.lead(run, layoutKey, edit.chosen, panels, updates);
        updates = "";
        if (isSame) found = await this.findPlaces(run, left, answer);
      }
      if (!found.length && this.counts(first)) throw REFUSED;
      const turns = findTurns(found.map((one) => ({ widget: one.widget, edits: [one.edit] })));
      const text = turns.map(({ widget, edits }) => widget.getUpdates(edits, false, true)).join("");
      if (text) updates = `<updates>${text}</updates>`;
      left = left.slice(found.length || 1);
    }
    return updates;
  }

  /** Leads the run to a layout as it was under these choices. Answers whether it could. */
  private async lead(
    { service, chosen }: Run,
    unitKey: string,
    choices: Choices,
    panels: readonly string[],
    updateChanges: string,
  ): Promise<{ answer: DocumentAnswer; isSame: boolean }> {
    const wait = this.isEnding ? undefined : progressConfig();
    const config = { ...wait, isAwaited: () => this.isAwaited(), noErrorMessage: true };
    const panelActions = panels.map((panel) => ({ act: "setCurrentPanel", unitKey: panel }));
    const send = (updates: string) => {
      const way = choices.findWay(chosen);
      chosen.push(...way);
      const actions = [...way, ...panelActions].map((action) => ({ ...action, usePartialUpdate: "0" }));
      const params = { disablePU: true, ...(updates && { updateChanges: updates }) };
      const whole = { act: "setCurrentLayout", unitKey, disablePU: true };
      return ask((set) => service.submitUpdates([whole, ...actions], set, { config, params, ...rendering(3) }));
    };
    let answer = await send(updateChanges);
    let others = this.findOthers(answer, unitKey, choices);
    if (others?.length) {
      // The document may begin with something else than the day before.
      chosen.push(...others);
      answer = await send("");
      others = this.findOthers(answer, unitKey, choices);
    }
    return { answer, isSame: !others };
  }

  /** What a layout has come with, where these choices say something else: as far as it has a name. Nothing where they agree. */
  private findOthers({ data }: DocumentAnswer, key: string, choices: Choices): ManipulationAction[] | undefined {
    const layout = data?.layouts?.find(({ k, loaded }) => k === key && loaded);
    if (!layout) return [];
    const { choices: own } = this;
    const now = new Choices();
    try {
      this.choices = now;
      this.readChoices(layout, key);
      if (choices.agree(now, layout)) return undefined;
      this.choices = choices;
      return this.findChosen(layout, key);
    } finally {
      this.choices = own;
    }
  }

  /** The first entries whose goods are in this layout, with the numbers that these have there. */
  private async findPlaces(run: Run, entries: readonly Entry[], answer: DocumentAnswer): Promise<Entry[]> {
    const [{ layoutKey, edit: first }] = entries as [Entry];
    const choices = first.chosen!;
    const found: Entry[] = [];
    const grids = new Map<GridData, GridData[]>();
    for (const entry of entries) {
      const { edit, path } = entry;
      if (entry.layoutKey !== layoutKey || edit.chosen?.of(path) !== choices.of(path)) break;
      const data = this.findData(answer, entry);
      if (!data) break;
      if (!grids.has(data)) grids.set(data, [data]);
      const place = await this.findPlace(run, entry, grids.get(data)!);
      if (!place) break;
      found.push({ ...entry, edit: place });
    }
    return found;
  }

  private findData({ data }: DocumentAnswer, { widget: { k, sid }, layoutKey }: Entry): GridData | undefined {
    const find = (node: DataNode): DataNode | undefined => {
      // The parts of a grid-graph may have its key, another one or none.
      const isPair = typeOf(this.getRawLayoutUnitDefn(node.k, this.defn, layoutKey)) === GRIDGRAPH;
      const rows = (isPair && childrenOf(node)?.[0]) || node;
      if (node.k === k && `${sid ?? ""}` === `${rows["sid"] ?? ""}`) return rows;
      for (const child of (!isPair && childrenOf(node)) || []) {
        const found = find(child);
        if (found) return found;
      }
      return undefined;
    };
    const layout = data?.layouts?.find((one) => one.k === layoutKey);
    return layout && (find(layout) as GridData | undefined);
  }

  /** `blocks`: those that have come. The others follow, the nearest one first. */
  private async findPlace({ service }: Run, entry: Entry, blocks: GridData[]): Promise<Edit | undefined> {
    const { edit, widget } = entry;
    const { mghMarks = {} } = (all[widget.id] ?? widget) as { mghMarks?: object };
    // Marks of headers go along with whatever their grid tells, by the rows that it shows.
    if (Object.keys(mghMarks).length) return undefined;
    const { row, col } = blocks[0]!.rw ?? {};
    const { bc = 0, tc = 0 } = row ?? {};
    const distance = (at: number) => Math.abs(at + 0.5 - (edit.context?.o ?? 0) / bc);
    const count = edit.context?.row && bc ? Math.ceil(tc / bc) : 1;
    const order = Array.from({ length: count }, (_, at) => at).sort((a, b) => distance(a) - distance(b));
    for (const at of order) {
      if (!blocks[at]) {
        const place = { rowPosition: at * bc + 1, maxRows: bc, colPosition: col?.bb, maxColumns: col?.bc };
        const fetch = { nodeKey: widget.k!, sliceId: widget.sid, ...place };
        const answer = await ask((callbacks) => service.downloadGridData(fetch, callbacks));
        const data = this.findData(answer, entry);
        if (!data) return undefined;
        blocks[at] = data;
      }
      const found = placeIn(blocks[at]!, edit);
      if (found) return found;
    }
    return undefined;
  }

  /** The page is at the new run from now on. */
  private changeOver(entries: readonly Entry[], answer: DocumentAnswer, ci: unknown): void {
    this.refusal = undefined;
    this.lost = [];
    this.getDataService()!.takeIds(answer);
    Object.assign(this, { mid: answer.mid, ...(ci ? { ci } : {}) });
    const told = new Map<TransactionWidget, Edit[]>();
    for (const { widget, edit } of entries) told.set(widget, [...(told.get(widget) ?? []), edit]);
    this.noteArrived(told);
    for (const { k } of this.defn?.layouts ?? []) this.outdate(k);
    this.takeChosen(answer);
    this.takeRows(answer, false);
    this.getSliceCallback({ disablePU: true, suppressIW: true, restoreIW: true }).success!(answer);
    for (const widget of this.shownWidgets) widget.fetchAwaited?.();
  }
}

/** The edit with the numbers that its goods have in these rows. */
function placeIn(data: GridData, edit: Edit): Edit | undefined {
  const { context = {} } = edit;
  const { o, row: goods, isMv, co } = context;
  const names = nameRows(data);
  const here = { ...edit, isAway: false, wasTold: false };
  // A photo takes a row that is still free. Fields have none.
  if (!goods) return o === undefined || !names.get(o)?.text ? here : undefined;
  const at = numberRows(data).get(goods.id);
  const column = at !== undefined && isMv ? findColumn(names.get(at)!, goods, co!) : co;
  return at === undefined || column === -1 ? undefined : { ...here, context: { ...context, o: at, co: column } };
}
