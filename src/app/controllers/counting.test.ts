/** Counts on their way to a server on which the same row is another one after each choice. */
import { expect, it, vi } from "vitest";
import { holdRequests } from "../../../simulator/serverApp.fixture";
import { mix } from "../../core/classes";
import { seeded } from "../../core/random.fixture";
import { zorvquib } from "../../core/root";
import { _CanSupportTransaction } from "../../grid/edit/_CanSupportTransaction";
import type { RequestRecord } from "../../host/request";
import { DocModel } from "../../models/DocModel";
import { sampleDefinition, sampleLayout } from "../../models/doc/document.fixture";
import type { Change, Edit, EditRecord } from "../../models/doc/edits";
import { DocDataService } from "../../models/service/DocDataService";
import { Widget } from "../../widgets/Widget";
import { DocumentController } from "./DocumentController";

const [SUBMIT, DISCARD] = [8, 4];

/** A widget with rows to count in. What was typed last is no edit before people are done. */
class Sheet extends mix(Widget, _CanSupportTransaction) {
  declare k: string;
  declare shown: string;
  typed?: [row: number, value: string];
  private marked?: number | undefined;

  count(row: number, value: string): void {
    this.finishInput();
    this.dataChanged(row, "", { v: value, dv: value });
  }
  mark(row: number): void {
    this.marked = row;
    this.count(row, `mark ${row}`);
    this.marked = undefined;
  }
  override placeOf(key: number): string {
    return `row ${key}`;
  }
  override updateValue(key: number, change: Change): boolean {
    super.updateValue(key, change);
    return false;
  }
  override finishInput(): void {
    const { typed } = this;
    this.typed = undefined;
    if (typed) this.count(...typed);
  }
  override getUpdateObject(): EditRecord {
    const { k: nodeKey, marked: rowOrdinal } = this;
    if (rowOrdinal !== undefined) return { manipulation: 1, nodeKey, rowOrdinal, actionType: 2 };
    return {
      manipulation: 2,
      nodeKey,
      cells: Object.values(this.updatedCellsMap!).map(({ v }) => ({ newValue: v.v })),
    };
  }
  override getUpdates(edits: readonly Edit[] = Object.values(this.updatedCellsMap!)): string {
    return edits.map(({ v }) => v.v).join("");
  }
}

/** An edit names its goods: "[sheet.row@choice number]". */
const read = (edits: string) =>
  Array.from(edits.matchAll(/\[(\S+?)@(\S*) \d+\]/g), ([edit, row, choice]) => ({
    edit,
    row: row!,
    choice: choice!,
    place: `${row}@${choice}`,
  }));

const SHEETS = ["counts", "notes"];
/** Each sheet has buttons of its own, and one submits both. */
const buttonOf = (targets: readonly string[]) => `submit ${targets}`;
const keyContextOf = (targets: readonly string[]) => ["L1", buttonOf(targets), "submit"].join("\u001E");
const BUTTONS = [...SHEETS.map((sheet) => [sheet]), SHEETS];

/** The document's server: a change makes a new state of it, in which the rows of "counts" are those of another choice. */
class Server {
  private readonly states = [""];
  private state = 0;
  readonly session = new Map<string, string>();
  readonly stored = new Map<string, string>();

  get chosen(): string {
    return this.states[this.state]!;
  }

  enter(edits: string): void {
    for (const { edit, row, choice, place } of read(edits)) {
      if (row.startsWith("counts") && choice !== this.chosen) {
        throw new Error(`${edit} was entered for "${this.chosen}".`);
      }
      this.session.set(place, edit);
    }
  }

  /** Only what belongs to the button ends. */
  private end(keyContext: string, isSubmitted: boolean): void {
    const targets = BUTTONS.find((sheets) => keyContextOf(sheets) === keyContext)!;
    for (const [place, edit] of this.session) {
      if (!targets.some((sheet) => place.startsWith(sheet))) continue;
      if (isSubmitted) this.stored.set(place, edit);
      this.session.delete(place);
    }
  }

  /** Comes from the phone, with what was chosen when it was submitted there. */
  take(edits: string, chosen: string): void {
    for (const { edit, row, choice, place } of read(edits)) {
      if (row.startsWith("counts") && choice !== chosen) throw new Error(`${edit} was submitted for "${chosen}".`);
      this.stored.set(place, edit);
      this.session.delete(place);
    }
  }

  hear({ updateChanges = "", params, taskId, ...more }: Record<string, any>): object {
    const { actions, keyContext, selectorObjects = [] } = more;
    this.enter(updateChanges);
    for (const { eid } of selectorObjects) this.state = this.states.push(eid) - 1;
    for (const { act, elemList } of params ? JSON.parse(params).actions : []) {
      if (act === "setSelectorElements") this.state = this.states.push(elemList) - 1;
    }
    if (taskId === "DocTransaction") this.end(keyContext, actions === SUBMIT);
    return { stid: this.state };
  }
}

const describe = ({ id, params: { taskId, params, updateChanges = "" } }: RequestRecord) =>
  `${id.slice(-2)} ${taskId} ${params?.slice(11, 150) ?? ""} ${updateChanges}`;

it.each([1, 2, 3, 4])(
  "each arrives once at the goods that it was entered for, or people are told (seed %i)",
  (seed) => {
    const random = seeded(seed);
    for (let round = 0; round < 300; round++) play(random);
  },
);

it.each([
  ["at once where the phone app holds the report", true, ["count 1", "mark 2"]],
  ["with the next request in a document", false, []],
])("what people enter while further rows are on their way is told %s", (_when, isHeldByPhone, atOnce) => {
  const told: string[] = [];
  vi.stubGlobal("zorvMobileTransport", {
    applyTransactionDataChange: (_unit: string, _slice: unknown, cells: string) =>
      told.push(JSON.parse(cells).at(-1).newValue),
    applyTransactionMarkRow: (_unit: string, _slice: unknown, row: number) => told.push(`mark ${row}`),
  });
  const { app, underWay } = holdRequests({
    useBinaryFormat: true,
    isNativeAndroid: true,
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const model = new DocModel({ defn: sampleDefinition(), data: { layouts: [sampleLayout()] }, currlaykey: "L1" });
  const controller = new DocumentController({ model });
  Object.assign(model, { isHeldByPhone });
  const calculate = vi.fn();
  const sheet = new Sheet({
    ...{ k: "grid", controller, txModel: model, updatedCellsMap: {} },
    ...{ txar: true, autoRefresh: calculate },
  });
  const request = (act: string) => {
    model.getDataService()!.submitUpdates({ act }, {}, { config: { silent: true } });
    return underWay.shift()!;
  };
  sheet.count(0, "count 0");
  const fetch = request("gridIncrementalFetch");
  sheet.count(1, "count 1");
  sheet.mark(2);
  expect(told).toEqual(["count 0", ...atOnce]);
  app.serverProxy!.response(fetch.id, true, {});
  // The phone app draws the report anew: the page must not have other rows than that.
  expect(calculate).toHaveBeenCalledTimes(isHeldByPhone ? 0 : 1);
  expect(request("updateTransaction").params["updateChanges"]).toBe("<updates>count 0count 1mark 2</updates>");
});

function play(random: (below?: number) => number): void {
  let isOnline = true;
  vi.stubGlobal("zorvMobileApp", {
    isOnline: () => isOnline,
    showProgress() {},
    hideProgress() {},
    getOrientation: () => 1,
  });
  vi.stubGlobal("zorvMobileTransport", { applyTransactionDataChange() {} });
  const { app, underWay } = holdRequests({
    useBinaryFormat: true,
    isNativeAndroid: true,
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const server = new Server();
  /** What happened, for who has to find out why it went wrong. */
  const story: string[] = [];
  /** Place → what people see there, and what they have submitted. */
  const seen = new Map<string, string>();
  const submitted = new Map<string, string>();
  /** Places of which people know that they have to look there again. */
  const told = new Set<string>();
  vi.spyOn(zorvquib, "alert").mockImplementation((text) => {
    story.push(`told ${text}`);
    for (const { place } of read(String(text))) told.add(place);
  });

  const definition = sampleDefinition();
  definition.layouts![0]!.units = {
    ...definition.layouts![0]!.units,
    ...Object.fromEntries(SHEETS.map((sheet) => [sheet, { t: 521 }])),
    ...Object.fromEntries(BUTTONS.map((sheets) => [buttonOf(sheets), { t: 111, tks: sheets.join("\u001E") }])),
  };
  const data = sampleLayout();
  data.sections![0]!.subsections![0]!.objects!.push({ k: "counts" }, { k: "notes" });
  const model = new DocModel({ defn: definition, data: { layouts: [data] }, currlaykey: "L1", stid: 0 });
  const controller = new DocumentController({ model });
  model.isHeldByPhone = false;
  model.choices.begin("c", []);
  model.controller = { view: {} };
  const service = model.getDataService()!;
  let chosen = "";
  let sheets: Sheet[] = [];
  const newSheet = (k: string) => {
    const sheet = new Sheet({ id: `${k}-widget`, k, controller, updatedCellsMap: {} });
    return Object.assign(sheet, { txModel: model, choice: model.choiceFor(k) });
  };
  sheets = SHEETS.map(newSheet);

  let count = 0;
  const enter = (sheet: Sheet, isTyped: boolean) => {
    const row = random(2);
    const place = `${sheet.k}.${row}@${sheet.k === "counts" ? chosen : ""}`;
    const edit = `[${place} ${++count}]`;
    story.push(`${isTyped ? "type" : "count"} ${edit}`);
    if (isTyped) {
      sheet.finishInput();
      sheet.typed = [row, edit];
    } else sheet.count(row, edit);
    seen.set(place, edit);
    told.delete(place);
  };

  const waiting: [edits: string, chosen: string][] = [];
  /** The answers to what the server has heard. */
  const answers = new Map<RequestRecord, object>();
  const isUnderWay = (record: RequestRecord) => app.serverProxy!.getRequest(record.id) === record;
  const hear = (record?: RequestRecord) => {
    if (!record || answers.has(record)) return;
    story.push(`heard ${describe(record)}`);
    try {
      // Its answer brings the rows that the server is at, which the page takes for those that it shows.
      const isTransaction = record.params["taskId"] === "DocTransaction";
      if (isTransaction && server.chosen !== chosen) throw new Error(`The server is at "${server.chosen}".`);
      answers.set(record, server.hear(record.params));
    } catch (error) {
      throw new Error(`${(error as Error).message}\n${story.join("\n")}`);
    }
  };
  /** Without a network the phone does it. */
  const keep = (record: RequestRecord) => {
    story.push(`kept ${describe(record)}`);
    waiting.push([record.params["updateChanges"] ?? "", chosen]);
    answers.set(record, { offln: true });
  };
  const end = (record: RequestRecord, isLost: boolean) => {
    underWay.splice(underWay.indexOf(record), 1);
    story.push(`${isLost ? "lost" : "answered"} ${describe(record)}`);
    app.serverProxy!.response(record.id, !isLost, isLost ? { message: "Lost" } : answers.get(record));
  };
  /** Requests arrive in their order, or never; the answers come in any. */
  const goOn = () => {
    for (const record of [...underWay]) if (!isUnderWay(record)) underWay.splice(underWay.indexOf(record), 1);
    const record = underWay[random(underWay.length)];
    if (!record) return;
    if (!isOnline) {
      if (record.params["actions"] === SUBMIT) keep(record);
      end(record, !answers.has(record));
      return;
    }
    for (const other of underWay.slice(0, underWay.indexOf(record))) {
      if (answers.has(other) || !isUnderWay(other)) continue;
      if (random(4)) hear(other);
      else end(other, true);
    }
    if (!isUnderWay(record)) return;
    if (random(8)) hear(record);
    // People see it when a submit or a discard is lost on its way back.
    const canBeLost = !record.params["actions"] && !random(6);
    if (random(3)) end(record, !answers.has(record) || canBeLost);
  };
  const settle = () => {
    for (let record = underWay[0]; record; record = underWay[0]) {
      if (isUnderWay(record)) {
        hear(record);
        end(record, false);
      } else underWay.shift();
    }
  };
  const connect = () => {
    story.push(`online ${(isOnline = true)}`);
    for (const [edits, choice] of waiting.splice(0)) server.take(edits, choice);
  };
  /** While the page waits for these, people can't do anything else. */
  const isBusy = () => underWay.some((record) => isUnderWay(record) && !record.config.silent);

  const choose = () => {
    const choice = "ABC"[random(3)]!;
    story.push(`choose ${choice}`);
    const event = { type: 2, ck: "L1\u001Eselector\u001Ec", ctlKey: "c", eid: choice, tks: "counts" };
    // A chart may choose in several selectors at once.
    const several = { type: 2, tks: "counts", multiSelect: true, selectorObjects: [event] };
    model.slice(random(3) ? event : several, {
      success() {
        chosen = choice;
        const [sheet] = sheets as [Sheet];
        sheet.finishInput();
        sheet.choice = model.choiceFor("counts");
      },
    });
  };
  const finish = (action: number, targets: readonly string[] = SHEETS) => {
    story.push(`${action === SUBMIT ? "submit" : "discard"} ${targets}`);
    model.finishInput();
    // People hear that all stays here.
    if (action === SUBMIT && model.leavesEdits(keyContextOf(targets))) return false;
    const ids = sheets.filter(({ k }) => targets.includes(k)).map(({ id }) => [id, 1]);
    if (action === DISCARD) model.txDiscardTargets = Object.fromEntries(ids);
    let isDone = false;
    let isAwaited = true;
    model.sendTransactionActions(keyContextOf(targets), action, {
      success() {
        isDone = true;
      },
      failure() {},
      complete() {
        isAwaited = false;
        delete model.txDiscardTargets;
      },
    });
    // A mask covers the page until the answer is there.
    for (let step = 0; step < 50 && underWay.some(isUnderWay); step++) {
      if (isAwaited && !random(30)) {
        story.push("give up");
        expect(app.cancelRequests(), story.join("\n")).toBe(true);
      } else goOn();
    }
    settle();
    delete model.txDiscardTargets;
    if (!isDone) {
      // The next answer shows what the server has stored nevertheless.
      for (const [place, edit] of server.stored) submitted.set(place, edit);
      return false;
    }
    for (const [place, edit] of seen) {
      if (!targets.some((sheet) => place.startsWith(sheet))) continue;
      if (action === SUBMIT) submitted.set(place, edit);
      else if (submitted.has(place)) seen.set(place, submitted.get(place)!);
      else seen.delete(place);
    }
    // Who leaves the document is asked about the others.
    const isOpen = [...seen].some(([place, edit]) => submitted.get(place) !== edit && !told.has(place));
    if (isOpen) expect(model.hasEdits(), story.join("\n")).toBe(true);
    return true;
  };

  for (let step = 0; step < 30; step++) {
    // Who leaves the document is asked about what the server would forget.
    const isKept = (place: string) => told.has(place) || waiting.some(([edits]) => edits.includes(`[${place} `));
    if (![...server.session.keys()].every(isKept)) expect(model.hasEdits(), story.join("\n")).toBe(true);
    const chance = random(20);
    const sheet = sheets[random(2)]!;
    if (chance < 9) goOn();
    else if (isBusy()) {
      // ◁ while the page waits.
      if (chance !== 9) continue;
      story.push("give up");
      app.cancelRequests();
    } else if (chance < 14) enter(sheet, !random(3));
    else if (chance < 17) choose();
    else if (chance === 17) service.submitUpdates({ act: "gridIncrementalFetch" }, {}, { config: { silent: true } });
    else if (chance === 18) isOnline && random(2) ? finish(DISCARD, [sheet.k]) : finish(SUBMIT, BUTTONS[random(3)]);
    else if (isOnline) story.push(`online ${(isOnline = false)}`);
    else connect();
  }
  connect();
  settle();
  for (let tries = 0; !finish(SUBMIT); tries++) expect(tries, story.join("\n")).toBeLessThan(9);
  const known = (places: Map<string, string>) => [...places].filter(([place]) => !told.has(place)).sort();
  expect(known(server.stored), story.join("\n")).toEqual(known(seen));
  model.destroy();
  for (const sheet of sheets) sheet.destroy();
}
