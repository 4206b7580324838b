/** Questions to a visualization and its grid data. */
import { page } from "../../host/page";
import { type GridData, type Numeric, OBJECT_TYPE } from "../../models/gridData";
import { EnumTZLObjectType } from "../enums";

/** A visualization as far as its style is asked for. */
export interface StyledVis {
  model?: any;
  getData?(): GridData | undefined;
}

const is = (type: Numeric | undefined, expected: number): boolean => type !== undefined && Number(type) === expected;

/** The document model of a visualization. */
export const docModelOf = (vis: any): any => vis.getDocModel?.() ?? vis.model?.docModel;

/** The crosstab model of a visualization. Where there is an `xtabModel`, `model` holds the grid data. */
export const xtabModelOf = (vis: any): any => vis.xtabModel ?? vis.model;

/** The grid data of a visualization. */
export const gridDataOf = (vis: any): GridData | undefined =>
  vis.modelData ?? (vis.getData ? vis.getData() : vis.model?.data);

/** Called on a visualization: the name of its style, see `EnumVizStyles`. */
export function getVisStyle(this: StyledVis): string | undefined {
  const data = gridDataOf(this);
  return data?.visName || data?.vis?.vn;
}

export const isHierarchyObject = (object?: { t?: Numeric } | null): boolean =>
  is(object?.t, EnumTZLObjectType.TzlTypeDimension);

/** Also when there is nothing on the columns. */
export const hasOnlyMetricsOnColumn = (data?: GridData): boolean =>
  (data?.gts?.col ?? []).every(
    ({ otp, es }) =>
      is(otp, OBJECT_TYPE.metricsTitle) && (es ?? []).every((element) => is(element.otp, OBJECT_TYPE.metric)),
  );

export const hasNoMetricOnRow = (data?: GridData): boolean =>
  !data?.gts?.row?.some(({ otp }) => is(otp, OBJECT_TYPE.metric));

export const hasMergedRowCells = (): boolean => false;

export const isOnSollernMode = (): boolean => !!page.zorvApp?.isSollern;
