import { expect, test, vi } from "vitest";
import { DynamicClassFactory, declare } from "./classes";
import { Obj } from "./Obj";
import { publisher } from "./publisher";
import { all, ref } from "./registry";

test("set tells handlers in order, then subscribers; false stops; silent and unchanged properties tell nothing", () => {
  const told: string[] = [];
  const note = (what: string, answer?: boolean) => (event: any) => {
    told.push(`${what} ${event.valueWas}>${event.value}`);
    return answer;
  };
  const one: any = new Obj({
    value: 1,
    audibles: { "*": true, quiet: false },
    prevalueChange: note("pre"),
    onvalueChange: note("on"),
    postvalueChange: note("post"),
    onquietChange: note("quiet"),
  });
  one.attachEventListener("valueChange", undefined, note("subscriber"));
  one.set("value", 1).set("quiet", 5).set("value", 2).set("value", Number.NaN).set("value", Number.NaN);
  expect(told).toEqual(
    ["1>2", "2>NaN"].flatMap((step) => ["pre", "on", "post", "subscriber"].map((who) => `${who} ${step}`)),
  );
  told.length = 0;
  one.onvalueChange = note("on", false);
  one.set("value", 3);
  expect(told).toEqual(["pre NaN>3", "on NaN>3"]);
  one.audibles = { "*": false, value: true };
  one._set_value = () => true;
  one.set("value", 4);
  expect([told.at(-1), one.value]).toEqual(["on 3>4", 3]);
});

test("ids are given, taken ids refused, and an object ends once with what it owns", () => {
  const named = new Obj({ id: "named" });
  expect(() => new Obj({ id: "named" })).toThrow("Tried to register 2 objects with same id: named");
  expect(all.named).toBe(named);
  const [first, second] = [new Obj(), new Obj()];
  expect(Number(second.id.slice(4))).toBe(Number(first.id.slice(4)) + 1);
  const flags: unknown[] = [];
  named.addDisposable([{ destroy: (flag: unknown) => flags.push(flag) }, { clear: () => flags.push("clear") }, first]);
  first.addDisposable(named);
  named.destroy(true);
  named.destroy(true);
  expect([flags, "named" in all, first.destroyed, named.parent]).toEqual([[true, "clear"], false, true, undefined]);
});

test("delivery: methods first, callbacks newest first, changes during a delivery, listeners that are gone", () => {
  const told: string[] = [];
  const source = new Obj();
  const listener: any = new Obj({ hear: () => void told.push("method") });
  const subs = ["a", "b", "c"].map((name) => source.attachEventListener("x", listener.id, () => void told.push(name)));
  source.attachEventListener("x", listener.id, "hear");
  const gone = new Obj();
  source.attachEventListener("x", gone.id, () => void told.push("gone"));
  delete all[gone.id];
  source.raiseEvent({ name: "x" });
  expect(told).toEqual(["method", "c", "b", "a"]);

  told.length = 0;
  const last = source.attachEventListener("x", listener.id, () => {
    subs[0]!.clear();
    last.clear();
    source.attachEventListener("x", listener.id, () => void told.push("new"));
  });
  source.raiseEvent({ name: "x" });
  expect(told).toEqual(["method", "c", "b"]);
  listener.destroy();
  publisher.clearSubscriptions(gone.id);
  expect(publisher.hasSubs(source.id, "x")).toBe(false);
});

test("ref turns names and configurations into objects and leaves objects alone", () => {
  const config = { scriptClass: "zorvquib.Obj", deep: { value: 1 } };
  const made = ref(config, { clone: true });
  config.deep.value = 2;
  const list: unknown[] = [];
  expect([made instanceof Obj, made.deep.value]).toEqual([true, 1]);
  expect(ref("zorvquib.publisher")).toBe(publisher);
  expect(ref("zorvquib.Obj", { dontInst: true })).toBe(Obj);
  expect([ref(list), ref(made), ref(5), ref({ scriptClass: "zorvquib.Nowhere" })]).toEqual([
    list,
    made,
    undefined,
    undefined,
  ]);
});

test("deferred work finds its object, is replaced by name and ends with it", () => {
  vi.useFakeTimers();
  const ran: string[] = [];
  const one: any = new Obj({ work: () => void ran.push("method") });
  one.later("work", { after: 10, name: "a" });
  one.later(() => ran.push("second"), { after: 10, name: "a" });
  one.later(() => ran.push("tick"), { after: 4, repeats: true });
  vi.advanceTimersByTime(10);
  expect(ran).toEqual(["tick", "tick", "second"]);
  one.later("work", { after: 10 });
  one.destroy();
  vi.advanceTimersByTime(100);
  expect([ran.length, vi.getTimerCount()]).toEqual([3, 0]);
});

test("a composed class is kept for its base object, not for its name", () => {
  const _Mark = { _mixinName: "zorvquib._Mark", mark: true };
  const Base = () => declare(Obj, [], { scriptClass: "zorvquib.Shared" });
  const [One, Two] = [Base(), Base()];
  const composed = DynamicClassFactory.newComponent(One, [_Mark]);
  expect(DynamicClassFactory.newComponent(Two, [_Mark])).not.toBe(composed);
  expect(DynamicClassFactory.newComponent(One, [_Mark])).toBe(composed);
  expect(DynamicClassFactory.newComponent(Obj, [])).toBe(Obj);
  expect(() => DynamicClassFactory.newComponent(One, [{}])).toThrow('"_mixinName"');
});
