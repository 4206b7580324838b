import { seeded } from "../../../core/random.fixture";
import "../../../../css/mapped.css";
import "../../../../css/filters.css";
import { expect, it } from "vitest";
import { string } from "../../../core/util/string";
import type { ExprNode } from "../ExprNode";
import { FilterUtils } from "../FilterUtils";
import { RelationFilterExprTree } from "./RelationFilterExprTree";

/** Filters of all kinds of conditions, each of which has a name of its own in `k`. */
function newFilters(random: (below: number) => number) {
  let count = 0;
  const units = () => ({ cc: true, uts: [{ n: `Unit ${count}`, extra: 1 }] });
  const condition = (): ExprNode => {
    const n = `c${++count}`;
    const object = { did: n, n, t: 12, kept: { by: "all" } };
    const kinds: (() => ExprNode)[] = [
      () => ({ et: 2, a: object, fm: { n: "ID", dtp: 8 }, fn: 17, cs: [{ v: "a <b>" }, { p: { n: "Upper" } }] }),
      () => ({ et: 5, a: object, fn: 22, es: [{ v: "1", n: "One & two" }] }),
      () => ({ et: 6, a: object, fm: { n: "ID", dtp: 5 }, fn: 57, cs: [{ v: "1" }, { v: "2" }] }),
      () => ({ et: 10, m: { ...object, t: 4 }, fn: 1, fnt: 3, cs: [{ v: 5 }], dmt: 7, dmy: units() }),
      () => ({ et: 12, m: { ...object, t: 4 }, fn: 8, m2: { n: "Cost" }, idcsi: true }),
      () => ({ et: 13, f: { ...object, t: 1 } }),
      () => ({ et: 1, xml: `<raw n="${n}"/>`, n }),
      () => ({ et: 1, idc: 1, ph: { n, idx: 0 } }),
      () => ({ et: 10, m: { ...object, t: 4 }, fn: 8, cs: [{ v: 5 }], dmt: 4, dmy: units(), relation: {} }),
    ];
    return { k: n, ...kinds[random(kinds.length)]!(), ...(random(2) ? {} : { not: true }) };
  };
  const node = (depth: number, isInSet = false): ExprNode => {
    const kind = depth ? random(8) : 7;
    if (kind < 4) {
      const nds = Array.from({ length: 2 + random(3) }, () => node(depth - 1, isInSet));
      return { et: 14, fn: 19 + random(2), nds, ...(random(2) ? {} : { not: true }) };
    }
    if (kind === 4 && !isInSet) return { et: 15, dmt: 4, dmy: units(), nds: [node(depth - 1, true)] };
    return condition();
  };
  return { node, condition };
}

const isSeen = (element: Element | null): boolean => !!(element as HTMLElement | null)?.offsetParent;

/** What the user reads, from the top down. */
function readTree(node: any, isTop = false): string {
  const line = node.connectorNode as HTMLElement;
  const word = isSeen(line) ? `${line.firstElementChild!.textContent} ` : "";
  const list = node.childTree ?? node;
  if (!list.madeWidgets) {
    const title: string = node.textNode.title || `${node.textNode.textContent}`;
    const not = node.textNode.querySelector(".zorvquib-not");
    return word + (not && !isSeen(not) ? title.slice(not.textContent!.length + 1) : title);
  }
  const inner = list.madeWidgets().map((child: any) => readTree(child));
  if (node.isMetricSet) return word + inner[0];
  if (node.childTree) return `${word}(${`{${node.attributesNode.textContent}}`} [Where] ${inner[0]})`;
  return isTop && !(word && inner.length > 1) ? word + inner.join(" ") : `${word}(${inner.join(" ")})`;
}

/** Off the phone, texts without a translation stand in square brackets. */
const plain = (text: string) => text.replace(/[[\]]/g, "");
const toText = (node: ExprNode): string =>
  plain(FilterUtils.getExprText(node)!).replaceAll("&lt;", "<").replaceAll("&gt;", ">");

/** The shape of a filter, from its record or from its XML. */
const shapeOf = (node: ExprNode): unknown => [
  node.et,
  !!node.not,
  node.et === 14 ? node.fn : undefined,
  ...(node.nds ?? []).map(shapeOf),
];
const readXml = (element: Element): unknown => {
  const et = Number(element.getAttribute("et"));
  const isNegated = element.getAttribute("not") === "-1";
  const fn = et === 14 ? Number(element.getAttribute("fn")) : undefined;
  const nds = [...element.children].find(({ localName }) => localName === "nds");
  return [et, isNegated, fn, ...[...(nds?.children ?? [])].map(readXml)];
};

const conditionsIn = (node?: ExprNode): string[] =>
  !node ? [] : node.k ? [node.k] : (node.nds ?? []).flatMap(conditionsIn);

/** Whether the filter lets something pass for which just these conditions hold. */
function passes(node: ExprNode, holding: Set<string>): boolean {
  const inner = (node.nds ?? []).map((child) => passes(child, holding));
  const holds = node.k ? holding.has(node.k) : node.fn === 20 ? inner.some(Boolean) : inner.every(Boolean);
  return holds !== !!node.not;
}

/** All nodes that are shown but the top one, without those in sets. */
const nodesIn = (list: any): any[] =>
  list.madeWidgets().flatMap((node: any) => [node, ...(node.madeWidgets ? nodesIn(node) : [])]);

it("leaves a filter as it is until it is edited; then text, tree and XML say the same, and nothing is lost", () => {
  let edits = 0;
  for (let seed = 1; seed <= 20; seed++) {
    const random = seeded(seed);
    const { node: newNode, condition } = newFilters(random);
    const record = newNode(3);
    const before = JSON.stringify(record);
    const placeholder = document.body.appendChild(document.createElement("div"));
    const tree = new RelationFilterExprTree({ items: [record], placeholder });
    tree.render();
    const top = (): ExprNode => tree.items![0];

    const check = (what: string) => {
      const [shown] = tree.madeWidgets();
      const about = `seed ${seed}, ${what}, ${JSON.stringify(shapeOf(top()))}`;
      expect(plain(readTree(shown, true)), about).toBe(toText(top()));
      const xml = new DOMParser().parseFromString(FilterUtils.getExprXml(top()), "text/xml");
      const root = xml.documentElement.firstElementChild!;
      const isWrapped = top().et !== 14 || top().not;
      expect(readXml(isWrapped ? root.querySelector("nd")! : root), about).toEqual(shapeOf(top()));
    };
    check("opened");
    expect(JSON.stringify(record)).toBe(before);

    for (let n = 0; n < 12; n++) {
      const nodes = nodesIn(tree).slice(1);
      const node = nodes[random(nodes.length)];
      if (!node) break;
      const held = conditionsIn(top());
      const sets = Array.from({ length: 200 }, () => new Set(held.filter(() => random(2))));
      const results = () => sets.map((holding) => passes(top(), holding));
      const passed = results();
      const own = conditionsIn(node.data);
      const at = node.childIndex();
      const actions: Record<string, () => string[]> = {
        group() {
          node.ind();
          expect(results(), `seed ${seed}: a group changes nothing`).toEqual(passed);
          return held;
        },
        ungroup() {
          node.out();
          return held;
        },
        delete() {
          node.del();
          return held.filter((name) => !own.includes(name));
        },
        join() {
          node.parent.edit(node, 19 + random(2), !random(2));
          return held;
        },
        add() {
          node.parent.singleSelect(at);
          const added = condition();
          tree.newCondition(added);
          return [...held, added.k];
        },
        "make a set"() {
          if (node.noRelationOperator || at < 1) return held;
          node.parent.createSet([at, at - 1], {
            rq: { et: 15, dmy: { uts: [{ n: "New" }] }, relation: {} },
            cq: node.data,
          });
          return held;
        },
        convert() {
          if (node.childTree) node.parent.removeSet(node);
          return held;
        },
      };
      const names = Object.keys(actions);
      const what = names[random(names.length)]!;
      const expected = actions[what]!();
      check(what);
      expect(conditionsIn(top()).sort(), `seed ${seed}, ${what}`).toEqual([...expected].sort());
      edits++;
    }
    tree.destroy();
    expect(string.isEmpty(placeholder.textContent)).toBe(true);
  }
  expect(edits).toBeGreaterThan(100);
});
