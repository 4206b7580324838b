import { beforeEach, describe, expect, it, vi } from "vitest";
import { EDITABLE, gridData } from "../../../simulator/reports/gridData";
import { seeded } from "../../core/random.fixture";
import { DocModel } from "../DocModel";
import { nameRows } from "../grid/rowNames";
import { joined, sampleAnswer, sampleDefinition, sampleLayout, showWidget } from "./document.fixture";
import type { Edit, Edits } from "./edits";
import { nameEdit } from "./Submissions";

/** An editable widget as the document knows it: each edit stores a record under the key of its cell. */
class Sheet {
  updatedCellsMap: Edits = {};

  constructor(readonly id: string) {}

  edit(cell: string, v = cell): void {
    model.deltaUpdate(this);
    this.updatedCellsMap[cell] = { r: undefined, v: { v, dv: v } };
    model.noteEdit(this, cell, this.updatedCellsMap[cell]);
  }
  getUpdates(edits: readonly Edit[] = Object.values(this.updatedCellsMap)): string {
    return edits.map(({ v }) => v.v).join("");
  }
  clear(): void {
    this.updatedCellsMap = {};
  }
}

let model: DocModel;
let lastRequest = 0;
let sheet: Sheet;

/** What the data service does with one request: it takes the edits along and tells how it went. */
function send() {
  const request = ++lastRequest;
  const text = model.getTransactionUpdates(request);
  return {
    carried: text.replace(/^<updates>(.*)<\/updates>$/, "$1"),
    succeed: () => model.clearTransactionUpdates(request),
    /** Also after a cancellation and when the server gave up waiting. */
    fail: () => model.resetTransactionUpdates(request),
  };
}

beforeEach(() => {
  const data = { layouts: [sampleLayout()] };
  model = new DocModel({ defn: sampleDefinition(), data, currlaykey: "L1" });
  sheet = new Sheet("s");
});

describe("edits", () => {
  it("go with one request, and again with the next one when that fails", () => {
    expect(model.getTransactionUpdates(0)).toBe("");
    const other = new Sheet("t");
    sheet.edit("a");
    other.edit("x");
    sheet.edit("b");
    const first = send();
    expect(first.carried).toBe("abx");
    expect(send().carried).toBe("");
    first.fail();
    const again = send();
    expect(again.carried).toBe("abx");
    again.succeed();
    expect([send().carried, sheet.getUpdates(), other.getUpdates()]).toEqual(["", "", ""]);
  });

  it("are told at once, also by a widget that hasn't noted them here", () => {
    expect(model.isOpen(sheet, { nodeKey: "W", cells: [] })).toBe(true);
  });

  it("of another list or choice hide what was submitted without a network only where rows have them", () => {
    const submit = (original: string, v: string) =>
      model.submissions.add(new Map([[nameEdit("s", "bolts"), { r: original, original, v: { v, dv: v }, nth: 0 }]]));
    submit("1", "5");
    submit("5", "6");
    const below = new Sheet("t");
    const shownAfter = (counted: string, value: string) => {
      below.edit("their bolts", counted);
      return model.getEditUnderWay(sheet, "bolts", value)?.v.v ?? value;
    };
    // Bolts of another supplier, and the same ones.
    expect([shownAfter("1", "1"), shownAfter("8", "8")]).toEqual(["6", "8"]);
  });

  it("of two lists are told in their order: the same goods may have other names there", () => {
    const below = new Sheet("t");
    const count = (list: Sheet, goods: string, v: string) => {
      list.edit(goods, v);
      list.updatedCellsMap[goods]!.context = { row: { id: goods, text: goods, columns: [] } };
    };
    count(sheet, "bolts", "5 ");
    count(below, "their nails", "3 ");
    count(sheet, "nails", "7 ");
    count(sheet, "bolts", "6 ");
    count(below, "their bolts", "9 ");
    count(sheet, "rope", "2 ");
    expect(send().carried).toBe("3 7 6 9 2 ");
    model.beginSubmit();
    expect(send().carried).toBe("3 7 6 9 2 ");
  });

  it("of which the document hasn't been told go with a submit as well", () => {
    model.deltaUpdate(sheet);
    sheet.updatedCellsMap["a"] = { r: "", v: { v: "a", dv: "a" } };
    model.beginSubmit();
    expect(send().carried).toBe("a");
  });

  it("that people have taken back themselves are none", () => {
    const change = (r: number, v: number) => model.noteEdit(sheet, "count", { r, v: { v, dv: v } });
    const heard = [change(5, 6), change(6, 7)].map(() => model.hasEdits());
    change(7, 5);
    expect([...heard, model.hasEdits()]).toEqual([true, true, false]);
  });

  it("made while a request is under way go with the next one", () => {
    sheet.edit("a");
    const first = send();
    sheet.edit("b");
    sheet.edit("a", "A");
    first.succeed();
    expect(send().carried).toBe("Ab");
  });

  it("stay when the request that carries them is still under way as another succeeds", () => {
    sheet.edit("a");
    const first = send();
    sheet.edit("b");
    const second = send();
    expect(second.carried).toBe("ab");
    first.succeed();
    second.fail();
    expect(send().carried).toBe("b");
  });

  it("end with a later request although an earlier one with them fails", () => {
    for (const failsFirst of [true, false]) {
      sheet.edit("a");
      const first = send();
      sheet.edit("b");
      const second = send();
      if (failsFirst) first.fail();
      second.succeed();
      if (!failsFirst) first.fail();
      // The server may have heard the first one last.
      expect(send().carried).toBe(failsFirst ? "" : "b");
    }
  });

  it.each([
    ["fails", "ab", (total: ReturnType<typeof send>) => total.fail()],
    ["ends after them", "b", (total: ReturnType<typeof send>) => total.succeed()],
  ])(
    "that the server has go again when a request with earlier ones %s: a total sets its rows",
    (_how, carried, end) => {
      sheet.edit("a");
      const total = send();
      new Sheet("t").edit("b");
      send().succeed();
      end(total);
      expect(send().carried).toBe(carried);
    },
  );

  it.each([
    ["what is left", true, ["", "e"]],
    ["all, for the phone to keep, each once,", false, ["ABcd", "e"]],
  ])("a submit tells %s until it is over", (_what, isOnline, told) => {
    vi.stubGlobal("zorvMobileApp", { isOnline: () => isOnline });
    let request: ReturnType<typeof send>;
    const service: any = {
      sendTransactionActions(_actions: object, callbacks: any) {
        model.beginSubmit();
        request = send();
        request.succeed();
        callbacks.success({});
      },
    };
    model.getDataService = () => service;
    const submit = () => {
      model.sendTransactionActions("", 8, {});
      return request.carried;
    };
    sheet.edit("a");
    sheet.edit("b");
    send().succeed();
    sheet.edit("b", "B");
    // The document was fetched anew.
    const next = new Sheet(sheet.id);
    next.edit("a", "A");
    next.edit("c");
    next.edit("d");
    send().succeed();
    const submitted = [submit()];
    next.edit("e");
    expect([...submitted, submit()]).toEqual(told);
  });

  it("of a widget that took another's place don't push that one's out", () => {
    sheet.edit("a");
    new Sheet(sheet.id).edit("b");
    expect(send().carried).toBe("ab");
  });

  /** Whatever people do, and however their requests overlap and end. An edit names its place: "[1s-a 5]". */
  it("reach the server in a submit, the last of each place and once, and discarded ones never", () => {
    const random = seeded(7);
    const read = (edits: string) =>
      Array.from(edits.matchAll(/\[(\S+) \d+\]/g), ([edit, place]) => [place!, edit] as const);
    let isOnline = true;
    vi.stubGlobal("zorvMobileApp", { isOnline: () => isOnline });
    for (let round = 0; round < 2000; round++) {
      const sheets = [new Sheet(`${round}s`), new Sheet(`${round}t`)];
      /** Place → edit: what people see and what they have submitted; what the server has got and what it has stored. */
      const [seen, submitted, session, stored] = Array.from({ length: 4 }, () => new Map<string, string>());
      /** No request may bring them any more. */
      const over = new Set<string | undefined>();
      const underWay: (() => void)[] = [];
      /** Submits that the phone keeps. */
      const waiting: string[] = [];

      const receive = (edits: string) => {
        for (const [place, edit] of read(edits)) session.set(place, edit);
      };
      const store = () => {
        for (const [place, edit] of session) stored.set(place, edit);
        session.clear();
      };
      const request = (arrives: boolean) => {
        const made = send();
        expect(read(made.carried).filter(([, edit]) => over.has(edit))).toEqual([]);
        if (arrives) receive(made.carried);
        return made;
      };
      /** Submits all, or discards the edits of one sheet. */
      const end = (isDone: boolean, discarded = "") => {
        const isEnded = (place: string) => place.startsWith(discarded);
        const sendTransactionActions = (_actions: object, callbacks: any) => {
          if (!discarded) model.beginSubmit();
          const { carried, succeed, fail } = request(isDone && isOnline);
          if (!isDone) return fail();
          if (!isOnline) waiting.push(carried);
          else if (!discarded) store();
          else for (const place of session.keys()) if (isEnded(place)) session.delete(place);
          succeed();
          callbacks.success({});
        };
        model.getDataService = () => ({ sendTransactionActions }) as any;
        if (discarded) model.txDiscardTargets = { [discarded]: 1 };
        model.sendTransactionActions("", discarded ? 4 : 8, {});
        delete model.txDiscardTargets;
        for (const [place, edit] of isDone ? seen : []) {
          if (!isEnded(place)) continue;
          over.add(edit);
          if (!discarded) submitted.set(place, edit);
          else if (submitted.has(place)) seen.set(place, submitted.get(place)!);
          else seen.delete(place);
        }
      };
      const connect = () => {
        isOnline = true;
        for (const edits of waiting.splice(0)) {
          // The server may have forgotten what it had got before.
          if (random(2)) session.clear();
          receive(edits);
          store();
        }
      };

      for (let step = 0; step < 25; step++) {
        const chosen = random(12);
        const at = random(2);
        const sheet = sheets[at]!;
        if (chosen < 5) {
          const cell = `-${random(3)}`;
          const place = sheet.id + cell;
          over.add(seen.get(place));
          seen.set(place, `[${place} ${step}]`);
          sheet.edit(cell, seen.get(place));
        } else if (chosen < 7) {
          const arrives = isOnline && random(3) > 0;
          const { succeed, fail } = request(arrives);
          // The answer may get lost.
          underWay.push(arrives && random(3) ? succeed : fail);
        } else if (chosen === 7) underWay.splice(random(underWay.length), 1)[0]?.();
        // The phone was turned: the layout is made anew.
        else if (chosen === 8) sheets[at] = new Sheet(sheet.id);
        else if (chosen === 9) end(!isOnline || !!random(2));
        else if (chosen === 10 && isOnline) end(!!random(2), sheet.id);
        else if (isOnline) isOnline = false;
        else connect();
      }
      connect();
      for (const settle of underWay) settle();
      end(true);
      expect(stored).toEqual(seen);
    }
  });
});

it("discarded edits end when the server has discarded them, and only then", () => {
  const other = new Sheet("t");
  for (const isRefused of [true, false]) {
    sheet.edit("a");
    other.edit("x");
    const older = send();
    model.txDiscardTargets = { s: 1 };
    const sendTransactionActions = (_actions: object, callbacks: any) => {
      expect([send().carried, send().carried]).toEqual(["", ""]);
      callbacks[isRefused ? "failure" : "success"]?.({});
    };
    model.getDataService = () => ({ sendTransactionActions }) as any;
    model.sendTransactionActions("", 4, { failure() {} });
    delete model.txDiscardTargets;
    older.fail();
    const next = send();
    expect(next.carried).toBe(isRefused ? "ax" : "x");
    next.succeed();
  }
});

it("after a submit the other layouts come anew, which may show the same goods", () => {
  const sendTransactionActions = (_actions: object, callbacks: any) => callbacks.success({});
  model.getDataService = () => ({ sendTransactionActions }) as any;
  sheet.edit("a");
  send().succeed();
  model.sendTransactionActions("", 8, {});
  expect(model.defn!.layouts!.map(({ isOutdated }) => !!isOutdated)).toEqual([false, true]);
});

describe("the answer to a transaction", () => {
  it("updates the units that it names", () => {
    const told = vi.fn();
    model.attachEventListener("partialUpdate", undefined, told);
    model.txrcd = { pending: 1 };
    model.getLayoutUnitDefn("selector")!["cek"] = 1;
    expect(model.transactionUpdate({ bs: "x" })).toBeUndefined();
    expect(model.txrcd).toEqual({ pending: 1 });
    model.transactionUpdate({ ...sampleAnswer("new"), pukeys: joined("grid", "selector") }, { tks: "text" });
    expect(told).toHaveBeenCalledOnce();
    expect(told.mock.calls[0]![0].ids.def).toEqual({ grid: true, selector: true });
    expect(model.txrcd).toBeUndefined();
    expect(model.getLayoutUnitDefn("selector")!["cek"]).toBeUndefined();
  });
});

describe("counts follow their goods", () => {
  const attributes = ["goods", "site"].map((id) => ({ id, name: id, key: id }));
  const metrics = [{ id: "count", name: "Count", source: "count", format: "0" }];
  const actions = { count: { bits: EDITABLE } };
  const tableOf = (...places: [goods: string, site: string][]) => {
    const rows = places.map(([goods, site]) => ({ goods, site, count: 1 }));
    return gridData({ attributes, metrics, rows } as any, {
      rows: ["goods"],
      columns: ["site"],
      metrics: ["count"],
      actions,
    });
  };
  const all = tableOf(["Bolts", "North"], ["Nails", "North"], ["Nails", "South"]);
  const countNails = (): Edit => {
    sheet.edit("South");
    const edit = sheet.updatedCellsMap["South"]!;
    edit.context = { isMv: true, o: 1, co: 1, row: nameRows(all).get(1) };
    return edit;
  };

  it("to other rows and columns, and wait while these have gone", () => {
    const edit = countNails();
    const placeIn = (data: typeof all) => {
      model.checkRows(sheet, data, false);
      const { isAway, context } = edit;
      return isAway ? "away" : [context!.o, context!.co];
    };
    const found = [all, tableOf(["Nails", "South"]), tableOf(["Nails", "North"]), all].map(placeIn);
    expect(found).toEqual([[1, 1], [0, 0], "away", [1, 1]]);
  });

  it("when people were still at the first one of a list", () => {
    let edit: Edit | undefined;
    const finishMovedRows = () => void (edit = countNails());
    showWidget("s", Object.assign(sheet, { k: "grid", txModel: model, finishMovedRows }));
    const grid = { ...tableOf(["Nails", "South"]), k: "grid" };
    model["takeRows"]({ data: { layouts: [{ k: "L1", loaded: true, sections: [grid] }] } } as any, false);
    expect(edit?.context).toMatchObject({ o: 0, co: 0 });
  });

  it("but not to those of a list with the same key in another layout", () => {
    Object.assign(sheet, { k: "grid", defn: { _lkz: "L2" } });
    const edit = countNails();
    const grid = { ...tableOf(["Nails", "South"]), k: "grid" };
    model["takeRows"]({ data: { layouts: [{ k: "L1", loaded: true, sections: [grid] }] } } as any, false);
    expect(edit.context).toMatchObject({ o: 1, co: 1 });
  });
});
