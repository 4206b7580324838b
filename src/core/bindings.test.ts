import { describe, expect, it, vi } from "vitest";
import { compile, pathsIn } from "./bindingSource";
import { _HasBindings, Binding, reads } from "./bindings";
import { mix, type Props, scriptClass } from "./classes";
import { Obj } from "./Obj";
import { publisher } from "./publisher";
import { all } from "./registry";

@scriptClass("zorvquib.test.Bound")
class Bound extends mix(Obj, _HasBindings) {
  [member: string]: any;
}
const make = (props?: Props): any => new Bound(props);
const started = (props: Props): any => {
  const made = make(props);
  made.initBindings();
  return made;
};

describe("source texts", () => {
  const owner = { parent: { on: 1, off: 0, text: "3", nothing: null, list: [{ n: 7 }] }, a: "", b: 2 };
  all.held = { n: 5 };
  it.each([
    ["this.parent.on", 1],
    ["!!this.parent.on", true],
    ["! this.parent.nothing", true],
    ["this.parent.text == 3", true],
    ["this.parent.text != 3 || this.b", 2],
    ["this.a && this.b", ""],
    ["this.a || this.parent.off", 0],
    ["this.a || this.b && this.parent.on", 1],
    ["(this.a || this.b) == 2 && true", true],
    ["!(this.b == 2)", false],
    ["this.missing || []", []],
    ["this.parent.list[0].n", 7],
    ["zorvquib.all['held'].n == zorvquib.all.held.n", true],
  ])("%s", (text, value) => expect(compile(text)(owner)).toEqual(value));

  it("refuses what is no expression of the grammar", () => {
    for (const text of ["this.a.b()", "alert(1)", "this.a this.b", "(this.a", "this.a = 1", "this.a +", "&&", "this"]) {
      expect(() => compile(text), text).toThrow("Unreadable binding source");
    }
  });

  it("finds each path once and leaves out what a longer one covers", () => {
    expect(pathsIn("this.parent && this.parent.dt == 3 || this.parent.dt || zorvquib.all['x1'].n.m")).toEqual([
      { members: ["parent", "dt"] },
      { id: "x1", members: ["n", "m"] },
    ]);
    // A member whose name only begins like another one is a path of its own.
    expect(pathsIn("this.scroll || this.scrollable")).toHaveLength(2);
  });
});

describe("a binding", () => {
  it("follows a chain whose links are replaced", () => {
    const [p, q] = [make({ size: make({ w: 1 }) }), make({ size: make({ w: 2 }) })];
    const child = started({ parent: p, bindings: { width: "this.parent.size.w" } });
    expect(child.width).toBe(1);
    p.size.set("w", 3);
    expect(child.width).toBe(3);

    child.set("parent", q);
    expect(child.width).toBe(2);
    const widthWas = vi.fn();
    child.onwidthChange = widthWas;
    p.size.set("w", 4);
    p.set("size", make({ w: 5 }));
    expect(widthWas).not.toHaveBeenCalled();
    q.size.set("w", 6);
    const replaced = q.size;
    q.set("size", make({ w: 7 }));
    replaced.set("w", 8);
    expect(widthWas.mock.calls.map(([event]) => event.value)).toEqual([6, 7]);
    expect(publisher.hasSubs(replaced.id, "wChange") || publisher.hasSubs(p.id, "sizeChange")).toBe(false);
  });

  it("goes through links that are not observable, and on from one that was absent", () => {
    const inner = make({ v: 1 });
    const owner = started({ plain: { inner }, bindings: { out: "this.plain.inner.v", late: "this.gate.v || []" } });
    expect([owner.out, owner.late]).toEqual([1, undefined]);
    owner.set("plain", { inner: make({ v: 2 }) });
    expect(publisher.hasSubs(inner.id, "vChange")).toBe(false);
    owner.plain.inner.set("v", 3);
    expect(owner.out).toBe(3);

    owner.set("gate", make({ v: 0 }));
    expect(owner.late).toEqual([]);
    owner.gate.set("v", 4);
    expect(owner.late).toBe(4);
  });

  it("keeps hearing an object that only one of its two paths has left", () => {
    const shared = make({ x: 1, y: 1 });
    const owner = started({ a: shared, b: shared, bindings: { out: "this.a.x == 1 && this.b.x" } });
    owner.set("a", make({ x: 1 }));
    shared.set("x", 9);
    expect(owner.out).toBe(9);
  });

  it("listens to the events that a member names", () => {
    const list = make({ index: 0, index_bindEvents: ["pick", "clear"], other_bindEvents: "pick", other: 0 });
    const owner = started({ list, bindings: { index: "this.list.index", other: "this.list.other" } });
    list.index = 1;
    list.raiseEvent({ name: "clear" });
    list.other = 1;
    expect([owner.index, owner.other]).toEqual([1, 0]);
    list.index = 2;
    list.raiseEvent({ name: "pick" });
    expect([owner.index, owner.other]).toEqual([2, 1]);
  });

  it("computes with a callback, again when a path that it names changes", () => {
    const sum = function (this: any) {
      return this.a + this.b.c;
    };
    const owner = started({ a: 1, b: make({ c: 2 }), bindings: { sum: reads("this.a this.b.c", sum), once: () => 5 } });
    owner.set("a", 2);
    owner.b.set("c", 3);
    expect([owner.sum, owner.once]).toEqual([5, 5]);
    owner.set("b", null);
    expect(owner.sum).toBeUndefined();
  });

  it("stores through the setter it is given", () => {
    const stored = vi.fn();
    const onChange = vi.fn();
    const scriptClass = "zorvquib.Binding";
    const bindings = {
      a: { scriptClass, destination: "direct", source: "this.v", setter: null },
      b: { scriptClass, destination: "byCallback", source: "this.v", setter: stored },
      c: { scriptClass, destination: "byName", source: "this.v", setter: "keep" },
    };
    const owner = started({ v: 1, keep: stored, ondirectChange: onChange, bindings });
    expect(owner.direct).toBe(1);
    expect(onChange).not.toHaveBeenCalled();
    expect(stored.mock.calls).toEqual([
      ["byCallback", 1],
      ["byName", 1],
    ]);
  });

  it("does not come back to life when storing the value ends its owner", () => {
    const source = make({ v: 1, next: make({ v: 1 }) });
    const props = {
      source,
      onoutChange(this: any) {
        if (!this.out) return;
        this.destroyBindings();
        this.destroy();
      },
    };
    const atStart = started({ ...props, bindings: { out: "this.source.v", never: "this.source.next.v" } });
    expect("never" in atStart).toBe(false);
    source.set("next", make({ v: 0 }));
    started({ ...props, bindings: { out: "this.source.next.v" } });
    source.set("next", make({ v: 2 }));
    for (const [from, event] of [
      [source, "nextChange"],
      [source, "vChange"],
      [source.next, "vChange"],
    ] as const) {
      expect(publisher.hasSubs(from.id, event), event).toBe(false);
    }
    expect(Object.values(all).some((one) => one instanceof Binding && one.parent.destroyed)).toBe(false);
  });
});

describe("_HasBindings", () => {
  @scriptClass("zorvquib.test.BoundClass")
  class BoundClass extends Bound {
    override bindings: any = { out: "this.parent.v", skipped: null };
  }

  it("starts a tree from its root, each object once, and leaves the class's definitions alone", () => {
    const root = make({ v: 1 });
    const child: any = new BoundClass({ parent: root });
    root.children = [child, {}];
    root.initBindings();
    const binding = child.bindings.out;
    expect([child.out, binding instanceof Binding, BoundClass.prototype.bindings.out]).toEqual([
      1,
      true,
      "this.parent.v",
    ]);
    root.initBindings();
    expect(child.bindings.out).toBe(binding);
    root.set("v", 2);
    expect(child.out).toBe(2);

    child.destroyBindings();
    root.set("v", 3);
    expect([child.out, child.bindings.out, all[binding.id]]).toEqual([2, "this.parent.v", undefined]);
    child.destroyBindings();
    expect(BoundClass.prototype.bindings.out).toBe("this.parent.v");
  });

  it("replaces the bindings as a whole", () => {
    const owner = started({ a: 1, b: 2, bindings: { out: "this.a" } });
    const old = owner.bindings;
    expect(owner._set_bindings("bindings", old)).toBe(false);
    owner.set("bindings", { out: "this.b" });
    owner.set("a", 5);
    expect(owner.out).toBe(2);
    owner.set("b", 6);
    expect(owner.out).toBe(6);
  });
});
