import { array } from "../../core/util/array";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import { type ManipulationAction, rendering, type UpdateExtras } from "../doc/service";
import { OBJECT_TYPE, type UnitInfo } from "../gridData";
import { DocChanges } from "./DocChanges";
import { PARTIAL_UPDATE_FLAGS } from "./UpdateKeysConfig";

/** What the metric editor hands back, and what its opener knows; the former wins. */
export interface MetricRecord {
  /** The formula, taken apart by the editor. */
  tokenStreamXML?: string;
  alias?: string;
  /** Functions for totals. */
  afb?: unknown;
  sfb?: unknown;
  /** Its dataset, and its own id when it is there already. */
  dsid?: string;
  did?: string;
  /** The grid or graph that shows it: its node, the zone and the place in it, and the metric whose place it takes. */
  nodeKey?: string;
  zoneid?: number;
  idx?: number;
  replace?: { did: string; t: number };
  host?: any;
}

/** What an authoring client's model of drop zones offers as `zonesModel` of a visualization. */
export interface DropZones {
  /** The zones that a graph matrix has. */
  graphMatrixZones?: unknown;
  getRemoveActions(unit: { did: string; t: number }): ManipulationAction[];
  getAddAction(unit: object, zone: unknown, index: number, options: { datasetId?: string }): ManipulationAction;
  getMetricNameAction(mode: 1 | 2): ManipulationAction | undefined;
  getGroupInfoAction(): ManipulationAction;
  getThresholdAction(): ManipulationAction;
}

export type SubmitMetric = (result: MetricRecord) => void;

/** Stands for the new metric until the server has given it an id. */
const NEW_METRIC = "$GUID_135";
const { metric: METRIC } = OBJECT_TYPE;
/** The zone whose metric names are placed in another way. */
const NAMED_ZONE = 4;

const formulaOf = ({ tokenStreamXML: formula, afb, sfb }: MetricRecord) => ({
  formula,
  isTokenStream: !!formula,
  afb,
  sfb,
});
const rename = (id: string, name?: string) => ({
  act: "renameUnit",
  id,
  type: METRIC,
  name,
  isDynamicAlias: false,
});

/**
 * The part of the document's data service that serves the metric editor of an authoring client: each operation answers
 * the function that takes the editor's result.
 */
export abstract class DocMetrics extends DocChanges {
  getAddNewDerivedMetricToDatasetSubmitFunc(record: MetricRecord): SubmitMetric {
    return (result) => {
      const metric = { ...record, ...result };
      this.submitMetric([this.describeMetric(metric)], this.model.getDatasetsUpdateCallback(), rendering(1));
    };
  }

  getAddNewDerivedMetricToXtabSubmitFunc(record: MetricRecord): SubmitMetric {
    return (result) => {
      const metric = { ...record, ...result };
      const { nodeKey = "", replace, idx = 0, dsid, zoneid, host, alias } = metric;
      const unit: Partial<UnitInfo> = { did: NEW_METRIC, t: METRIC };
      const added = host.model.getAddTemplateUnitAction(unit, dsid, zoneid, replace ? idx : idx + 1);
      this.submitMetric(
        [
          this.describeMetric(metric, [NEW_METRIC]),
          ...(replace ? [this.getUpdateTemplateAction(nodeKey, host.model.getRemoveTemplateUnitAction(replace))] : []),
          this.getUpdateTemplateAction(nodeKey, [added, rename(NEW_METRIC, alias)]),
        ],
        this.refreshDatasetsAnd(this.model.controller._getXtabCallback(host)),
      );
    };
  }

  getAddNewDerivedMetricToDropzoneSubmitFunc(record: MetricRecord): SubmitMetric {
    return (result) => {
      const metric = { ...record, ...result };
      const { nodeKey = "", replace, idx = 0, dsid: datasetId, zoneid, host } = metric;
      const zones: DropZones = host.zonesModel;
      const unit = { did: NEW_METRIC, t: METRIC };
      const changes = [
        ...(replace ? zones.getRemoveActions(replace) : []),
        zones.getAddAction(unit, zoneid, replace ? idx : idx + 1, { datasetId }),
        ...array.ensureArray(zones.getMetricNameAction(Number(zoneid) === NAMED_ZONE ? 1 : 2)),
        ...(!replace && zones.graphMatrixZones ? [zones.getGroupInfoAction()] : []),
        zones.getThresholdAction(),
      ];
      this.submitMetric(
        [this.describeMetric(metric, [NEW_METRIC]), this.getUpdateTemplateAction(nodeKey, changes)],
        this.refreshDatasetsAnd(this.model.controller._getXtabCallback(host)),
      );
    };
  }

  getEditDerivedMetricSubmitFunc(record: MetricRecord): SubmitMetric {
    const { nodeKey } = record;
    return (result) => {
      const metric = { ...record, ...result };
      const { dsid = "", did: id = "", alias: name } = metric;
      const edit: ManipulationAction = {
        act: "editDM",
        ...formulaOf(metric),
        dsid,
        did: id,
        ...(!nodeKey && { name }),
      };
      this.model.addUpdateObjects(edit, [{ id, type: METRIC, flag: PARTIAL_UPDATE_FLAGS.DATA_CHANGE }]);
      this.submitMetric(
        nodeKey ? [edit, this.getUpdateTemplateAction(nodeKey, rename(id, name))] : [edit],
        this.refreshDatasetsAnd(this.model.controller.getPartialUpdateCallback()),
      );
    };
  }

  private describeMetric(metric: MetricRecord, Ids?: string[]): ManipulationAction {
    const { dsid, alias: name } = metric;
    return this.getAddDerivedMetricToDatasetAction({ ...formulaOf(metric), dsid, name, Ids });
  }

  private refreshDatasetsAnd(callbacks: RequestCallbacks): RequestCallbacks {
    return wrapCallbacks<RequestCallbacks>(this.model.getDatasetsUpdateCallback(), callbacks);
  }

  private submitMetric(actions: ManipulationAction[], callbacks: RequestCallbacks, extras?: UpdateExtras): void {
    this.model.controller.submitUndoRedoUpdates(actions, undefined, callbacks, extras);
  }
}
