/** The address of the report or document that a unit's data names as its target. */
import { desc } from "../../../core/locale/descriptors";
import { zorvquib } from "../../../core/root";
import { page } from "../../../host/page";
import { dom } from "../../../widgets/dom";

export interface LinkTarget {
  /** Object id, type and subtype. Data without a type has no target: there `tid` is only a threshold's id. */
  tid?: string;
  ttp?: number | string;
  tstp?: number | string;
  /** View modes of a document, as bits. */
  tvmd?: number | string;
}

const REPORT = 3;
const DOCUMENT = 55;
const [GRAPH_REPORT, GRID_GRAPH_REPORT, PLAIN_DOCUMENT] = [769, 774, 14080];
const [FLASH_VIEW, HTML5_VIEW] = [2048, 8192];

const viewModeOf = (subtype: number): number => (subtype === GRAPH_REPORT ? 2 : subtype === GRID_GRAPH_REPORT ? 3 : 1);

/** None when the browser can't show the target. */
function parametersFor(target: LinkTarget): Record<string, unknown> | undefined {
  const { tid } = target;
  const [type, subtype, modes] = [target.ttp, target.tstp, target.tvmd].map(Number) as [number, number, number];
  if (type === REPORT) return { evt: 4001, reportID: tid, reportViewMode: viewModeOf(subtype) };
  if (type !== DOCUMENT) return {};
  if (subtype === PLAIN_DOCUMENT) return { evt: 32001, documentID: tid };
  const showsFlash = modes & FLASH_VIEW && page.zorvApp?.features?.["run-qx-flash"];
  if (!(modes & (HTML5_VIEW | FLASH_VIEW)) || showsFlash) return { evt: 2048001, objectID: tid, visMode: 0 };
  if (!dom.isIE6 && !dom.isIE7 && !dom.isIE8) return { evt: 3140, documentID: tid };
  zorvquib.alert(
    desc(
      12187,
      "To work with HTML5 dashboards, please turn off your browser Compatibility View or update your browser to one of the following browser versions: Chrome, Firefox, Safari, Internet Explorer 9 or above.",
    ),
  );
  return undefined;
}

export function defaultLink(target: LinkTarget): string | undefined {
  const parameters = parametersFor(target);
  if (!parameters) return undefined;
  const query = Object.entries(parameters).map(([name, value]) => `${name}=${value}&`);
  return `${page.zorvApp?.name ?? ""}?${query.join("")}`;
}
