/** The tree of a filter, with what it says as a text. */
import { filter } from "./conditions";
import { type Section, zorvquib } from "./section";

export const filters: Section[] = [
  {
    title: "The tree of a filter",
    width: 320,
    samples: {
      "Its nodes are grouped, dragged and deleted": {
        scriptClass: "zorvquib.Box",
        children: [
          { scriptClass: "zorvquib.FilterExpr", alias: "tree", items: [filter()], draggable: true, dropZone: true },
          { scriptClass: "zorvquib.Label", alias: "told", cssText: "padding:0.5rem" },
        ],
        onRender(this: any) {
          const { getExprText } = zorvquib.fe.FilterUtils;
          const tell = () => this.told.set("text", getExprText(this.tree.items[0]) ?? "No condition");
          // Whatever changes the filter changes what its tree shows.
          new MutationObserver(tell).observe(this.tree.domNode, { subtree: true, childList: true });
          tell();
        },
      },
    },
  },
];
