import { bench, describe } from "vitest";
import { showDocument, subsection, text } from "./document.fixture";

/** Units below each other, of which a screen shows about twenty. */
const layoutWith = (count: number) => ({
  k: "L1",
  sections: [
    {
      k: "S",
      subsections: [
        subsection(
          "B",
          count * 30,
          Array.from({ length: count }, (_, n) => text(`t${n}`, n * 30)),
        ),
      ],
    },
  ],
});

describe("first screen of a layout", () => {
  for (const count of [20, 200]) {
    bench(`${count} units`, () => {
      const { view, model } = showDocument([layoutWith(count)]);
      view.domNode!.getBoundingClientRect();
      view.destroy();
      model.destroy();
    });
  }
});

describe("an answer", () => {
  const { model } = showDocument([layoutWith(200)]);
  const { data } = model.getUnitInstance("t1", 1).node;
  const tree: any = {
    layouts: [{ k: "L1", loaded: true, sections: [{ k: "S", subsections: [{ k: "B", objects: [data] }] }] }],
  };
  bench("changes one unit", () => {
    data.v += ".";
    model.partialUpdate(tree, { t1: {} });
  });
});
