/** A document that shows reports: its definition and its data, as the server sends them. */
import { type DocumentAnswer, EnumRWUnitType } from "../../src/models/document";
import { elementHelper } from "../../src/models/elementIds";
import { modelOf, type SampleReport } from "./SampleReport";
import { filterPanelDefinitions, selectorDefinition, selectorObjects } from "./selectorUnits";

const GRID_STYLE = "InteractiveGridAjaxVisualizationStyle";
export const LAYOUT = "L1";

function unitOf({ k, title, visName, fmts = {} }: SampleReport) {
  const isGrid = !visName || visName === GRID_STYLE;
  const t = isGrid ? EnumRWUnitType.GRID : EnumRWUnitType.QUIBVISUALIZATION;
  return { t, n: title, ck: [LAYOUT, k].join(elementHelper.ELEM_SEPARATOR), fmts };
}

/** The room that placed reports need. */
function sizeOf(reports: readonly SampleReport[]): Record<string, string> {
  const end = (side: string, size: string) =>
    Math.max(
      0,
      ...reports.map(({ fmts }) => Number.parseFloat(fmts?.[side] ?? "") + Number.parseFloat(fmts?.[size] ?? "")),
    );
  const [width, height] = [end("left", "width"), end("top", "height")];
  return width && height ? { width: `${width}px`, height: `${height}px` } : {};
}

/** The reports' units stand in a section of the document's only layout. An answer may bring the data of some of them. */
export function documentOf(
  reports: readonly SampleReport[],
  isShown: (key: string) => boolean = () => true,
): Required<Pick<DocumentAnswer, "defn" | "data">> {
  const beside = reports.flatMap((report) => (report.selectors ?? []).map((one) => [report, one] as const));
  const units = {
    S1: { t: EnumRWUnitType.DETAILS, fmts: {} },
    S2: { t: EnumRWUnitType.SUBSECTION, fmts: sizeOf(reports) },
    ...Object.fromEntries(reports.map((report) => [report.k, unitOf(report)])),
    ...Object.fromEntries(
      beside.map(([report, selector]) => [selector.k, selectorDefinition(LAYOUT, report, selector)]),
    ),
    ...Object.assign({}, ...reports.map(filterPanelDefinitions)),
  };
  const grids = reports.filter(({ k }) => isShown(k)).map((report) => modelOf(report) as any);
  const selectors = reports.flatMap((report) => selectorObjects(report, isShown));
  const objects = [...grids, ...selectors];
  return {
    defn: { layouts: [{ k: LAYOUT, t: EnumRWUnitType.LAYOUT, n: reports[0]?.title, loaded: true, units }] },
    data: {
      layouts: [
        {
          k: LAYOUT,
          loaded: true,
          sections: [{ k: "S1", subsections: [{ k: "S2", objects }] }],
          xtabStyles: grids.map(({ xtabStyles }) => xtabStyles).join(""),
        },
      ],
    },
  };
}
