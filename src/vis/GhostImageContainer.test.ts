import { expect, test } from "vitest";
import { GhostImageContainer } from "./GhostImageContainer";

const { getVisDesc } = GhostImageContainer;

test("an empty visualization says what it needs", () => {
  const textOf = (type: string) => {
    const ghost = new GhostImageContainer({ visName: "<b>", visDesc: getVisDesc(type) });
    ghost.render();
    const [name, text] = ["name", "desc"].map(
      (part) => ghost.domNode!.querySelector(`.ghost-vis-${part}`)!.textContent,
    );
    ghost.destroy();
    expect(name).toBe("<b>");
    return text;
  };
  expect(["heatmap", "areachart", "bubblechart", "combochart", "network", "toString"].map(textOf)).toEqual([
    "[Add 1 or more attributes and/or 1 or more metrics]",
    "[Add 1 or more attributes (including 1 time attribute) and 1 or more metrics]",
    "[Add 2 or more metrics and 1 or more attributes]",
    "[Add 1 or more attributes and 2 or more metrics]",
    "[Add 2 or more attributes and 1 or more metrics]",
    "[Drag objects here.]",
  ]);
  expect(getVisDesc("barchart")).toContain('<div class="ghost-vis-txt-metric">metrics</div>');
});
