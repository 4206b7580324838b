import { beforeEach, describe, expect, it, vi } from "vitest";
import { DocModel } from "../DocModel";
import { joined, sampleAnswer, sampleDefinition, sampleLayout } from "./document.fixture";

/** An editable widget as the document knows it: each edit stores a record under the key of its cell. */
class Sheet {
  updatedCellsMap: Record<string, { v: string }> = {};

  constructor(readonly id: string) {}

  edit(cell: string, v = cell): void {
    model.deltaUpdate(this);
    this.updatedCellsMap[cell] = { v };
    model.noteEdit(this, cell, this.updatedCellsMap[cell]);
  }
  getUpdates(edits = this.updatedCellsMap): string {
    return Object.values(edits)
      .map(({ v }) => v)
      .join("");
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
      expect(send().carried).toBe("");
      expect(sheet.getUpdates()).toBe("");
    }
  });

  it("go all with a submit that waits on the phone, each once, until it is over", () => {
    vi.stubGlobal("zorvMobileApp", { isOnline: () => false });
    let request: ReturnType<typeof send>;
    const service: any = {
      sendTransactionActions(_actions: object, callbacks: any) {
        model.repeatTransactionUpdates();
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
    expect(submit()).toBe("ABc");
    next.edit("d");
    expect(submit()).toBe("d");
  });

  it("of a widget that took another's place don't push that one's out", () => {
    sheet.edit("a");
    new Sheet(sheet.id).edit("b");
    expect(send().carried).toBe("ab");
  });

  it("are only forgotten as a whole by a widget that keeps them to itself", () => {
    let edits = "a";
    const opaque = { id: "o", getUpdates: () => edits || undefined, clear: () => void (edits = "") };
    model.deltaUpdate(opaque);
    const first = send();
    edits += "b";
    model.deltaUpdate(opaque);
    first.succeed();
    const second = send();
    expect(second.carried).toBe("ab");
    second.succeed();
    expect(edits).toBe("");
  });

  /** Every way in which requests with edits between them may end. */
  it("are never lost, and all reach the server, however requests overlap", () => {
    let seed = 7;
    const random = (count: number) => {
      seed = (seed * 16807) % 2147483647;
      return seed % count;
    };
    for (let round = 0; round < 300; round++) {
      const received = new Set<string>();
      const underWay: ReturnType<typeof send>[] = [];
      const sheets = [new Sheet(`${round}a`), new Sheet(`${round}b`)];
      const made: string[] = [];
      for (let step = 0; step < 12; step++) {
        const chosen = random(4);
        if (chosen === 0) {
          made.push(`[${made.length}]`);
          sheets[random(2)]!.edit(made.at(-1)!);
        } else if (chosen === 1) underWay.push(send());
        else if (underWay.length) {
          const [request] = underWay.splice(random(underWay.length), 1);
          if (chosen === 2) request!.fail();
          else {
            for (const edit of request!.carried.match(/\[\d+\]/g) ?? []) received.add(edit);
            request!.succeed();
          }
        }
      }
      for (const request of underWay) request.fail();
      const last = send();
      for (const edit of last.carried.match(/\[\d+\]/g) ?? []) {
        expect(received).not.toContain(edit);
        received.add(edit);
      }
      last.succeed();
      expect([...received].sort()).toEqual(made.sort());
    }
  });
});

describe("discarded edits", () => {
  it("end when the server has discarded them, and only then", () => {
    const other = new Sheet("t");
    const targets = { s: 1 };
    for (const isRefused of [true, false]) {
      sheet.edit("a");
      other.edit("x");
      model.txDiscardTargets = targets;
      const discard = send();
      const fetch = send();
      expect([discard.carried, fetch.carried]).toEqual(["", ""]);
      // Another request's success says nothing about them.
      fetch.succeed();
      expect(sheet.getUpdates()).toBe("a");
      sheet.edit("b");
      if (isRefused) discard.fail();
      else discard.succeed();
      delete model.txDiscardTargets;
      const next = send();
      expect(next.carried).toBe(isRefused ? "xab" : "xb");
      next.succeed();
    }
  });

  it("don't come back with an older request that fails", () => {
    sheet.edit("a");
    const older = send();
    model.txDiscardTargets = { s: 1 };
    send().succeed();
    delete model.txDiscardTargets;
    older.fail();
    expect(send().carried).toBe("");
  });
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
