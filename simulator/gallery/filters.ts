/** The tree of a filter, with what it says as a text and as the server gets it. */
import { filter } from "./conditions";
import { type Section, zorvquib } from "./section";

const label = (alias: string, more = "") => ({
  scriptClass: "zorvquib.Label",
  alias,
  cssText: `padding:0.5rem;overflow-wrap:anywhere;${more}`,
});

export const filters: Section[] = [
  {
    title: "The tree of a filter",
    width: 320,
    samples: {
      "Its nodes are grouped, dragged and deleted": {
        scriptClass: "zorvquib.Box",
        children: [
          { scriptClass: "zorvquib.FilterExpr", alias: "tree", items: [filter()], draggable: true, dropZone: true },
          label("told"),
          label("xml", "color:var(--text-soft);font-size:0.75rem"),
        ],
        onRender(this: any) {
          const { getExprText, getExprXml } = zorvquib.fe.FilterUtils;
          const tell = () => {
            const [top] = this.tree.items;
            this.told.set("text", getExprText(top) ?? "No condition");
            this.xml.set("text", getExprXml(top));
          };
          // Whatever changes the filter changes what its tree shows.
          new MutationObserver(tell).observe(this.tree.domNode, { subtree: true, childList: true });
          tell();
        },
      },
    },
  },
];
