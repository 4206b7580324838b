/** Plain grids, as the app shows those of reports: a finger held on a cell magnifies it. */
import { modelOf } from "../reports/SampleReport";
import { grids } from "../samples/grids";
import { type Section, zorvquib } from "./section";

const plain = (lhv: number) => {
  const { gridBoth } = grids;
  const data = { ...modelOf(gridBoth, { ...gridBoth.shape, only: ["h2000;year", "h2005;year"] }), lhv, rh: 28 };
  return {
    scriptClass: "zorvquib.AndroidXtabStandalone",
    width: "20rem",
    height: "14rem",
    k: `grid${lhv}`,
    model: new zorvquib.nativeandroid.XtabModel({ data }),
    gridData: data,
  };
};

export const plainGrids: Section[] = [
  { title: "Grids", width: 320, samples: { "Locked headers": plain(3), "Everything scrolls": plain(0) } },
];
