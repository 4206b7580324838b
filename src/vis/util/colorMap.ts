/** The colours that the document gives to elements, and the change of them. */
import { type Numeric, OBJECT_TYPE } from "../../models/gridData";
import { docModelOf, gridDataOf } from "./gridFacts";

/** An element of an attribute or a metric. */
export interface ColoredItem {
  /** Id of the attribute; -1 for a metric. */
  tid: string | -1;
  /** Id of the element or of the metric. */
  eid: string;
  /** Object type. */
  tp?: Numeric;
}

const isMetric = ({ tid }: ColoredItem): boolean => Number(tid) === -1;

/** A metric that was made in the document is known by its element on the grid. */
function derivedElementId(vis: any, metricId: string): string | undefined {
  const datasets: any[] = Object.values(docModelOf(vis)?.datasets ?? {});
  const metric = datasets.flatMap(({ mx }) => mx ?? []).find(({ did }) => did === metricId);
  if (!metric?.um && !metric?.rdm) return undefined;
  const data = gridDataOf(vis);
  const title = data?.gts?.col?.at(-1);
  if (Number(title?.otp) !== OBJECT_TYPE.metricsTitle) return undefined;
  return title!.es?.find(({ oid }) => oid === metricId)?.id;
}

function describe(vis: any, item: ColoredItem): object {
  const { tid, eid, tp } = item;
  if (!isMetric(item)) return { emt: 1, ei: eid, at: { did: tid, tp, ql: 0 } };
  const ei = derivedElementId(vis, eid);
  return ei ? { emt: 2, ei } : { emt: 2, mt: { did: eid, tp: OBJECT_TYPE.metric, ql: 0 } };
}

/** Called on a visualization. Without a colour, and with "default", the elements get back the colour they had. */
export function getUpdateColorMapAction(this: any, items: readonly ColoredItem[], color?: string | null) {
  const isNew = color && !color.includes("default");
  const value = { ...(isNew && { v: { vv: color } }), k: { chn: items.map((item) => describe(this, item)) } };
  const keys = items.map((item) => ({ ob: { did: isMetric(item) ? "" : item.tid, tp: item.tp } }));
  return { act: "updateElementsPropertiesMap", epm: [{ epmk: keys, epmv: [value] }] };
}

function colorOf(vis: any, items: readonly ColoredItem[]): { color: any; isManual: boolean } | undefined {
  return docModelOf(vis)?.getColorBy?.(
    items.map(({ tid }) => tid),
    items.map(({ eid }) => eid),
  );
}

/** Whether somebody chose the colour of the elements; nothing when the document can't tell. */
export const isColorManuallySet = (vis: any, items: readonly ColoredItem[]): boolean | undefined =>
  colorOf(vis, items)?.isManual;

export const getCombColor = (vis: any, items: readonly ColoredItem[]): any => colorOf(vis, items)?.color;
