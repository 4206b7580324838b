/** A document that shows reports: its definition and its data, as the server sends them. */
import { type DocumentAnswer, EnumRWUnitType } from "../../src/models/document";
import { elementHelper } from "../../src/models/elementIds";
import { modelOf, type SampleReport } from "./SampleReport";

const GRID_STYLE = "InteractiveGridAjaxVisualizationStyle";
export const LAYOUT = "L1";

export interface Room {
  width: number;
  height: number;
}

function unitOf({ k, title, visName, txi }: SampleReport, room?: Room) {
  // A grid that is edited counts as a visualization.
  const isGrid = !visName || (visName === GRID_STYLE && !txi);
  const t = isGrid ? EnumRWUnitType.GRID : EnumRWUnitType.QUIBVISUALIZATION;
  const fmts = room ? { width: `${room.width}px`, height: `${room.height}px` } : {};
  return { t, n: title, ck: [LAYOUT, k].join(elementHelper.ELEM_SEPARATOR), fmts, ...(txi && { txi }) };
}

/**
 * The reports' units stand in a section of the document's only layout. An answer may bring the data of some of them. They
 * have the sizes of their classes, or that of the room.
 */
export function documentOf(
  reports: readonly SampleReport[],
  shown = reports,
  room?: Room,
  density = 1,
): Required<Pick<DocumentAnswer, "defn" | "data">> {
  const units = {
    S1: { t: EnumRWUnitType.DETAILS, fmts: {} },
    S2: { t: EnumRWUnitType.SUBSECTION, pnk: "S1", fmts: {} },
    ...Object.fromEntries(reports.map((report) => [report.k, { ...unitOf(report, room), pnk: "S2" }])),
  };
  const objects = shown.map((report) => modelOf(report, undefined, density) as any);
  return {
    defn: { layouts: [{ k: LAYOUT, t: EnumRWUnitType.LAYOUT, n: reports[0]?.title, loaded: true, units }] },
    data: {
      layouts: [
        {
          k: LAYOUT,
          loaded: true,
          sections: [{ k: "S1", subsections: [{ k: "S2", objects }] }],
          xtabStyles: objects.map(({ xtabStyles }) => xtabStyles).join(""),
        },
      ],
    },
  };
}
