/** The tree of a filter, with what it says as a text and as the server gets it. */
import { ET, FN, FNT, TP } from "../../src/core/locale/exprCodes";
import { attribute, metric, targets } from "./conditions";
import { type Section, zorvquib } from "./section";

const id = { did: "id", n: "ID", dtp: 8 };
const sample = () => ({
  et: ET.ANDOR,
  fn: FN.AND,
  nds: [
    {
      et: ET.AE,
      a: attribute("region", "Region"),
      fn: FN.IN_LIST,
      es: [
        { v: "hAmerica:region", n: "America" },
        { v: "hEurope:region", n: "Europe & Central Asia" },
      ],
    },
    {
      et: ET.ANDOR,
      fn: FN.OR,
      nds: [
        { et: ET.MQ, m: metric("life", "Life expectancy"), fn: FN.GREATER, fnt: FNT.DEF, cs: [{ v: "70", dtp: 3 }] },
        { et: ET.MQ, m: metric("population", "Population"), fn: 1, fnt: FNT.PER, cs: [{ v: "10", dtp: 3 }] },
      ],
    },
    { et: ET.AQ, not: true, a: attribute("year", "Year"), fm: id, fn: FN.EQUAL, cs: [{ v: "1955", dtp: 8 }] },
  ],
});
const set = () => ({
  et: ET.RLS,
  dmt: 4,
  dmy: { uts: [{ utp: -1, utgt: { did: "country", n: "Country" }, n: "Country" }] },
  relation: {},
  nds: [
    { et: ET.MQ, m: metric("fertility", "Children per woman"), fn: FN.LESS, fnt: FNT.DEF, cs: [{ v: "2", dtp: 3 }] },
  ],
});

/** Joins a node in the next of the four ways: and, or, and not, or not. */
function joinAnew(node: any): void {
  const { parent, data } = node;
  const isOr = parent.data?.fn === FN.OR;
  if (parent.edit) parent.edit(node, isOr ? FN.AND : FN.OR, isOr !== !!data.not);
}

function editCondition(node: any): void {
  const editor = new zorvquib.Editor({
    title: "Condition",
    children: [
      {
        scriptClass: "zorvquib.fe.ConditionWalk",
        targets: targets(),
        targetsLastMod: 1,
        dimtyTypes: { 1: true, 7: true },
        condition: node,
        model: zorvquib.hash.clone(node.data),
        onOK() {
          node.tree.modifyConditionNode(node, this.model.get());
          editor.close();
        },
        close: () => editor.close(),
      },
    ],
  });
  editor.open(node);
}

function editSet(node: any, type: string): void {
  const isOpt = type === "createSetOpt";
  const offered = targets();
  new zorvquib.fe.CreateSetEditor({ title: "Create a Set", cssClass: "CreateSet-Editor" }).open(node, {
    type,
    condition: isOpt ? node.parent : node,
    model: {
      attrs: offered.filter(({ t }) => t === TP.ATTR),
      metrics: offered.filter(({ t }) => t === TP.METRIC),
      childIdx: isOpt ? node.childIndex() : undefined,
    },
  });
}

const tree = (node: object) => ({
  scriptClass: "zorvquib.Box",
  children: [
    {
      scriptClass: "zorvquib.fe.RelationFilterExprTree",
      alias: "tree",
      items: [node],
      onnodeclick(this: any, { part }: { part: string }) {
        if (part === "condition") editCondition(this);
        else if (part === "andor") joinAnew(this);
        else editSet(this, part);
      },
    },
    { scriptClass: "zorvquib.Label", alias: "told", cssText: "padding:0.5rem;overflow-wrap:anywhere" },
    {
      scriptClass: "zorvquib.Label",
      alias: "xml",
      cssText: "padding:0.5rem;color:var(--text-soft);font-size:0.75rem;overflow-wrap:anywhere",
    },
  ],
  onRender(this: any) {
    const { getExprText, getExprXml } = zorvquib.fe.FilterUtils;
    const tell = () => {
      const [top] = this.tree.items;
      this.told.set("text", zorvquib.string.decodeHtmlString(getExprText(top) ?? "No condition"));
      this.xml.set("text", getExprXml(top));
    };
    // Whatever changes the filter changes what its tree shows.
    new MutationObserver(tell).observe(this.tree.domNode, { subtree: true, childList: true });
    tell();
  },
});

export const filters: Section[] = [
  {
    title: "Filters",
    width: 320,
    samples: { "Conditions and groups": tree(sample()), "A relationship set": tree(set()) },
  },
];
