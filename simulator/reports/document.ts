/** A document that shows one report: its definition and its data, as the server sends them. */
import { type DocumentAnswer, EnumRWUnitType } from "../../src/models/document";
import { elementHelper } from "../../src/models/elementIds";
import type { Shape } from "./pivot";
import { modelOf, type SampleReport } from "./samples";

const GRID_STYLE = "InteractiveGridAjaxVisualizationStyle";
const LAYOUT = "L1";

/** The report's unit stands in a section of the document's only layout. */
export function documentOf(report: SampleReport, shape?: Shape): Required<Pick<DocumentAnswer, "defn" | "data">> {
  const { k, title, visName } = report;
  const isGrid = !visName || visName === GRID_STYLE;
  const t = isGrid ? EnumRWUnitType.GRID : EnumRWUnitType.QUIBVISUALIZATION;
  const ck = [LAYOUT, k].join(elementHelper.ELEM_SEPARATOR);
  const units = {
    S1: { t: EnumRWUnitType.DETAILS, fmts: {} },
    S2: { t: EnumRWUnitType.SUBSECTION, fmts: {} },
    [k]: { t, n: title, ck, fmts: {} },
  };
  const unit = modelOf(report, shape) as any;
  return {
    defn: { layouts: [{ k: LAYOUT, t: EnumRWUnitType.LAYOUT, n: title, loaded: true, units }] },
    data: {
      layouts: [
        {
          k: LAYOUT,
          loaded: true,
          sections: [{ k: "S1", subsections: [{ k: "S2", objects: [unit] }] }],
          xtabStyles: unit.xtabStyles,
        },
      ],
    },
  };
}
