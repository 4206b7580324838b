/** What visualizations show besides their drawing. */
import { type Section, zorvquib } from "./section";

/** A box in which a tooltip lies beside or over something. */
const owner = (content: string, addTooltip: (node: HTMLElement) => void) => ({
  scriptClass: "zorvquib.Box",
  cssText: "position:relative;height:9rem;border:0.0625rem solid var(--line);overflow:hidden",
  // Rendering replaces the box's content and ends it with an empty i element, which the tooltips
  // take as their placeholder, so it has to be there before `addTooltip` runs. Without content it
  // is the first child as well as the last.
  onRender(this: any) {
    this.domNode.innerHTML = `${content}<i></i>`;
    addTooltip(this.domNode);
  },
});

const textTooltip = (left: string, text: string) =>
  owner(`<b style="position:absolute;top:3rem;left:${left}">Rev…</b>`, (boundary) => {
    const tooltip = new zorvquib.VisTextTooltip({ placeholder: boundary.lastChild, boundary });
    tooltip.render();
    tooltip.updateContent(boundary.firstChild, "title", text);
  });

const tableTooltip = (...items: unknown[]) =>
  owner("", (node) => {
    const tooltip = new zorvquib.AndroidVisTooltip({ placeholder: node.lastChild });
    tooltip.render();
    tooltip.displayInfo(items);
    tooltip.posTo({ x: 8, y: 8 });
    // The tooltip starts 8 pixels from the left, so taking off 16 leaves as much free on the
    // right: a box 320 wide gives 304.
    tooltip.doLayout(node.clientWidth - 16);
  });

/**
 * A value in pieces: with the 2 raised, it reads y = 3x² + 12.
 */
const power = [{ v: "y = 3x" }, { v: "2", isSuper: true }, { v: " + 12" }];

/**
 * The tooltips are made when a sample is rendered, but the heat map's description is asked for
 * once, while this module loads. It is undefined if the class is absent.
 */
export const visualizations: Section[] = [
  {
    title: "Visualizations",
    width: 320,
    samples: {
      "Points of the data": tableTooltip(
        { n: "Region", v: "South Asia" },
        { n: "Population", v: "1,324,655,000" },
        undefined,
        { n: "Trend", v: power, isTrendLineFuncToken: true },
      ),
      "Long names and values": tableTooltip(
        {
          n: "Average revenue of all stores in the region",
          v: "Between the middle of the year and its end, as planned",
        },
        { n: "Donaudampfschifffahrtsgesellschaft", v: "$12.50" },
      ),
      "A whole text, to the right": textTooltip("1rem", "Revenue of the year before"),
      "A whole text, to the left": textTooltip("15rem", "Revenue of the year before"),
      "Without objects": {
        scriptClass: "zorvquib.qx.ui.rw.GhostImageContainer",
        visName: "Heat map",
        visDesc: zorvquib.qx.ui.rw.GhostImageContainer?.getVisDesc("heatmap"),
      },
    },
  },
];
