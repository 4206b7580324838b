/** Plain grids, as the app shows those of reports: a finger held on a cell magnifies it. */
import { plainPixel } from "../../src/core/density";
import { el } from "../phone/el";
import { enlarge } from "../reports/enlarge";
import { modelOf } from "../reports/SampleReport";
import { grids } from "../samples/grids";
import { type Section, zorvquib } from "./section";

/**
 * Builds a grid from the report samples, cut down to two years and enlarged for the screen. The
 * parameter lhv is laid over the model and makes the difference between the samples: 3 locks the
 * headers, 0 lets everything scroll. It is also part of k, which keeps the two apart.
 */
const plain = (lhv: number) => {
  const { gridBoth } = grids;
  const model = modelOf(gridBoth, { ...gridBoth.shape, only: ["h2000;year", "h2005;year"] });
  const data = enlarge({ ...model, lhv, rh: 28 }, plainPixel());
  return {
    scriptClass: "zorvquib.AndroidXtabStandalone",
    width: "20.5rem",
    height: "14rem",
    k: `grid${lhv}`,
    model: new zorvquib.nativeandroid.XtabModel({ data }),
    gridData: data,
    onRender(this: any) {
      // The styles come with the data, so they are added once the grid has a node to hold them.
      this.domNode.append(el("style", {}, data.xtabStyles));
    },
  };
};

export const plainGrids: Section[] = [
  { title: "Grids", width: 320, samples: { "Locked headers": plain(3), "Everything scrolls": plain(0) } },
];
