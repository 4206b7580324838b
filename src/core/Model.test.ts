import { describe, expect, it, vi } from "vitest";
import { Arr } from "./Arr";
import { scriptClass } from "./classes";
import { Model } from "./Model";
import { all } from "./registry";
import { hash } from "./util/hash";

describe("an observable list", () => {
  it("is the given list, and tells what is added and removed", () => {
    const told: any[] = [];
    const given = ["a"];
    const list = Arr.makeObservable(given, { onadd: (event: any) => told.push(event), named: 1 } as any);
    expect([list, all[list.id], hash.make(list, Arr), (list as any).named]).toEqual([given, given, given, 1]);
    const note = ({ name, value, index }: any) => told.push([name, [...value], index]);
    delete list.onadd;
    list.attachEventListener("add", undefined, note);
    list.attachEventListener("remove", undefined, note);
    list.add(["b", "c"]);
    list.add(["d"], 0);
    list.remove(2);
    list.remove(0, 2);
    list.add([]);
    list.remove(null);
    list.remove(0, 0);
    list.add(["e"], null, true);
    list.remove(0, 1, true);
    expect(told).toEqual([
      ["add", ["b", "c"], 1],
      ["add", ["d"], 0],
      ["remove", ["b"], 2],
      ["remove", ["d", "a"], 0],
    ]);
    expect([...list]).toEqual(["e"]);

    expect(() => Arr.makeObservable(list)).toThrow("same id");
    list.destroy();
    expect([all[list.id], list.length]).toEqual([undefined, 1]);
  });

  it("lets a binding follow its length", () => {
    const items = Arr.makeObservable([1]);
    const model: any = new Model({ items, bindings: { count: "this.items.length" } });
    items.add([2, 3]);
    expect(model.count).toBe(3);
    items.remove(0);
    expect(model.count).toBe(2);
  });
});

describe("Model", () => {
  @scriptClass("zorvquib.fe.Leaf")
  class Leaf extends Model {
    override bindings: any = { size: "this.parent.size" };
  }

  it("starts the bindings of its tree at the root", () => {
    const root: any = new Model({ size: 4, children: [{ scriptClass: "zorvquib.fe.Leaf", alias: "leaf" }] });
    expect([root.leaf instanceof Leaf, root.leaf.size]).toEqual([true, 4]);
    root.set("size", 5);
    expect(root.leaf.size).toBe(5);
    expect((new Leaf({ parent: root }) as any).size).toBeUndefined();
  });

  it("ends its children, last first, then its bindings, and all of it once", () => {
    const ended: any[] = [];
    const root: any = new Model({
      children: [1, 2].map((id) => ({ scriptClass: "zorvquib.fe.Leaf", id: `leaf${id}` })),
    });
    for (const child of root.children) {
      const destroy = vi.spyOn(child, "destroy").mockImplementation((owner) => {
        ended.push([child.id, owner, root.id in all]);
        destroy.mockRestore();
        child.destroy(owner);
      });
    }
    const bindings = root.children.map((child: any) => child.bindings.size.id);
    root.destroy();
    root.destroy();
    expect(ended).toEqual([
      ["leaf2", true, true],
      ["leaf1", true, true],
    ]);
    expect([root.id, "leaf1", ...bindings].filter((id) => id in all)).toEqual([]);
  });
});
