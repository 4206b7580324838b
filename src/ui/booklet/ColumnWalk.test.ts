import "../../../css/dials.css";
import { afterEach, expect, test } from "vitest";
import type { Props } from "../../core/classes";
import type { ColumnContainer } from "./ColumnContainer";
import { ColumnWalk } from "./ColumnWalk";

let walk: ColumnWalk;
let updated: string[] = [];
/** A walk with a column for each letter, which tells when it is updated. */
function show(names: string): ColumnWalk {
  walk = new ColumnWalk({ height: "100px", width: "800px" });
  walk.placeholder = document.body.appendChild(document.createElement("div"));
  walk.render();
  for (const name of names) walk.addNextColumn(column(name));
  return walk;
}
const column = (alias: string): Props => ({
  alias,
  updateColumnContainer(this: ColumnContainer) {
    updated.push(this.alias);
    this.next?.updateColumnContainer();
  },
});
afterEach(() => {
  updated = [];
});
const names = () => (walk.children ?? []).map(({ alias, idx, next }) => `${alias}${idx}${next?.alias ?? ""}`).join(" ");
const click = (name: string) => (walk as any)[name].containerNode.click();
const classes = (cssClass: string) =>
  (walk.children ?? []).filter(({ domNode }) => domNode!.classList.contains(cssClass)).map(({ alias }) => alias);

test("columns are linked to the next one, also when those at the end are replaced", () => {
  show("abcd");
  expect(names()).toBe("a0b b1c c2d d3");
  expect(walk.children!.map(({ domNode }) => domNode!.offsetHeight)).toEqual([100, 100, 100, 100]);
  const { c, d } = walk as any;
  walk.removeTrailingContainer(3);
  expect(walk.insertAndRemoveTrailing(1, column("e"))).toBe((walk as any).e);
  expect(names()).toBe("a0b b1e e2");
  expect([c.destroyed, d.destroyed, walk.domNode!.children.length]).toEqual([true, true, 3]);
  walk.removeTrailingContainer(1);
  expect(classes("hasNext")).toEqual(["a"]);
  walk.removeTrailingContainer(-1);
  walk.removeTrailingContainer(-1);
  expect(names()).toBe("");
});

test("a click makes a column the current one, and those behind it follow", () => {
  show("abcd");
  click("b");
  expect([updated.splice(0).join(""), walk.currentColumn]).toEqual(["cd", 1]);
  click("a");
  expect([updated.splice(0).join(""), classes("active")]).toEqual(["cdbcd", ["a"]]);
  walk.domNode!.click();
  expect([updated.join(""), walk.currentColumn]).toEqual(["", 0]);

  click("d");
  walk.insertAndRemoveTrailing(2, column("e"));
  click("e");
  expect(classes("active")).toEqual(["e"]);
});
