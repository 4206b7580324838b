import { type Class, defineMixin } from "../core/classes";
import { isMetricsTitle } from "../models/grid/cells";
import type { GridData, SizeInfo } from "../models/gridData";
import type { Widget } from "../widgets/Widget";

/** What plug-in visualizations read of the unit's template. */
interface TemplateProps {
  tpltProp?: Record<string, any>;
  /** A record for each metric, with one member that is named by the metric's object id. */
  mxProp: Record<string, any>[];
}

export const _IsDocumentTemplate = defineMixin(
  "zorvquib._IsDocumentTemplate",
  <S extends Class<Widget & { update?(node?: any): boolean }>>(Super: S) =>
    class extends Super {
      gridInfo?: SizeInfo;
      tmsProps?: TemplateProps;

      override update(node?: any): boolean {
        const data: GridData | undefined = node?.data;
        if (data) {
          this.gridInfo = data.gsi;
          this.tmsProps = { tpltProp: data.prop, mxProp: metricProps(data) };
        }
        return super.update?.(node) ?? true;
      }
    },
);

function metricProps({ gts = {} }: GridData): Record<string, any>[] {
  const metrics = [...(gts.col ?? []), ...(gts.row ?? [])].find(isMetricsTitle);
  return (metrics?.es ?? []).map(({ oid, n, otp, prop }) => ({ [oid!]: { n, t: otp, ...prop } }));
}
