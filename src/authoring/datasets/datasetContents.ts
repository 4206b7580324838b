/** Changes of what grids and datasets hold: the forms of an attribute, objects that come in, and a dataset's filter. */
import { configure } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { expr, type Target } from "../../core/locale/expr";
import { ET, TP } from "../../core/locale/exprCodes";
import { all, ref } from "../../core/registry";
import { type AnyMap, emptyFn, zorvquib } from "../../core/root";
import { clone } from "../../core/util/clone";
import type { ExprNode, ObjectItem } from "../../filtering/filters/ExprNode";
import { page } from "../../host/page";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { ManipulationAction } from "../../models/doc/service";
import { type Datasets, datasetReader } from "../../models/grid/datasets";
import type { DatasetAttribute, DatasetUnit } from "../../models/gridData";
import { webMessages } from "../../ui/dialogs/webMessages";
import { WebCheckList } from "../../ui/lists/WebCheckList";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import { Label } from "../../widgets/Label";
import { newValuePulldown } from "./valuePulldown";

/** Stands for the id that the server is going to give to a dataset made by the same request. */
const NEW_DATASET = "$GUID_141";
const FILTER_EDITOR = "dfe";

/** A grid, as far as the forms on show are concerned. */
interface FormsGrid {
  k: string;
  model: { data: { gts: Partial<Record<"row" | "col", { id?: string; fs?: { id: string }[] }[]>>; lnm?: number } };
}

export interface DatasetFilterRequest {
  datasetFilter?: ExprNode | null;
  att?: DatasetAttribute[];
  mx?: DatasetUnit[];
  datasetName: string;
  zIndex?: number;
  /** Gets the edited model, with the filter as `expr`. */
  fnOk(model: AnyMap): unknown;
  /** May change the parameters of a request for elements. */
  browseParam?(params: AnyMap, attribute: ObjectItem): void;
}

/** How the names of forms stand in a grid's headers. */
const getNameStyles = () => [
  { n: desc(2411, "Off"), v: 0 },
  { n: desc(2410, "On"), v: 1 },
  { n: desc(8504, "Form Name Only"), v: 2 },
  { n: desc(8505, "Show Attribute Name Once"), v: 3 },
  { n: desc(4531, "Automatic"), v: 4 },
];

/** Whether the editor knows all conditions: no relationship sets, and no prompts in place of conditions or values. */
const isEditable = ({ et, p, cs, nds }: ExprNode): boolean =>
  !!et && et !== ET.RLS && !p && !cs?.some((constant) => constant.p) && (nds ?? []).every(isEditable);

/** What the conditions can be about. What they are about already stays among it. */
function getTargets({ att = [], mx = [] }: DatasetFilterRequest, filter?: ExprNode): Target[] {
  const targets: Record<string, any> = Object.create(null);
  for (const { did, n, t, fs, da } of att) if (Number(t) === TP.ATTR && !da) targets[did] = { did, n, t, fs };
  for (const { did, n, t, um } of mx) if (!um) targets[did] = { did, n, t };
  return Object.values(expr.findTargets(filter, "did", targets));
}

function openFilterEditor(request: DatasetFilterRequest, filter?: ExprNode | null): void {
  const { datasetName, zIndex, fnOk, browseParam } = request;
  // The editor changes what it gets; the dataset's own filter changes by saving only.
  const edited = clone(filter) ?? undefined;
  const scriptClass = "zorvquib.fe.ReportFilterEditor";
  const editor =
    all[FILTER_EDITOR] ?? ref({ scriptClass, id: FILTER_EDITOR, showLimits: false, objectBrowsingEnabled: true });
  if (zIndex) editor.set("zIndex", zIndex);
  const title = desc(12138, "Dataset Filter #").replace("#", () => datasetName);
  editor.set("title", title);
  editor.onSave = fnOk;
  editor.set("model", { expr: edited, targets: getTargets(request, edited) });
  editor.onUpdateBrowseElementsParams = browseParam ?? emptyFn;
  editor.open();
}

export const datasetContents = {
  /** Chooses the forms of an attribute that a grid shows. The callback gets one action, also when all stays as it is. */
  getDisplayFormsMenu(
    attribute: DatasetAttribute,
    grid: FormsGrid,
    datasets: Datasets,
    callback?: (actions: ManipulationAction[]) => unknown,
  ): EditorConfig {
    const { did: unitId } = attribute;
    const { gts, lnm } = grid.model.data;
    const titles = [...(gts.row ?? []), ...(gts.col ?? [])];
    const shown = titles.filter(({ id }) => id === unitId).flatMap(({ fs = [] }) => fs.map(({ id }) => id));
    const items = datasetReader.getFormsByAttrId(unitId, datasets).map(({ fid: id, fnm: n }) => ({ id, n }));
    const oldSelected = items.flatMap(({ id }, index) => (shown.includes(id) ? [index] : []));
    const longNames = Number(lnm) || 0;
    return new EditorConfig({
      cssClass: "displayForms",
      okBtnText: desc(1442, "Ok"),
      data: { item: attribute, oldSelected, longNames: `${longNames}` },
      contents: [
        configure(WebCheckList, {
          alias: "fs",
          items,
          selectedIndices: Object.fromEntries(oldSelected.map((index) => [index, true])),
          minimumSelectCnt: 1,
        }),
        configure(Label, { cssClass: "menu-info-text", text: desc(11918, "Display attribute form names:") }),
        newValuePulldown(getNameStyles(), longNames, "longNames", "", ({ v }) => `${v}`),
      ],
      fnOk(data: { longNames: string }, editor: any) {
        const { selectedIndices } = editor.fs as WebCheckList;
        const ids = items.filter((_item, index) => selectedIndices[index]).map(({ id }) => id);
        if (!ids.length) {
          zorvquib.alert("Please select at least one form!");
          return;
        }
        const before = oldSelected.map((index) => items[index]!.id);
        // The grid may show forms that no dataset offers any more.
        const gone = shown.filter((id) => !items.some((item) => item.id === id));
        const removed = [...before.filter((id) => !ids.includes(id)), ...gone];
        const added = ids.filter((id) => !before.includes(id));
        const actions: ManipulationAction[] = [
          ...removed.map((attFormId) => ({ act: "removeForm", unitId, attFormId })),
          ...added.map((attFormId) => ({ act: "addForm", unitId, attFormId, unitPos: 0 })),
          { act: "putProperties", prs: "Template Formatting", pr: "LongNames", v: data.longNames },
        ];
        callback?.([{ act: "updateTemplate", keyContext: grid.k, partialRetrieval: { nodes: [grid.k] }, actions }]);
      },
    });
  },

  /** The actions that put objects into the document's own dataset, which is made when there is none, and its id. */
  getCfgForAddUnitFromAllObject(
    units: readonly DatasetUnit[],
    datasets: Datasets,
  ): { actions: ManipulationAction[]; dsid: string } {
    const [key, dataset] = Object.entries(datasets ?? {}).find(([, { idd }]) => idd) ?? [];
    const dsid = (Array.isArray(datasets) ? dataset?.did : key) ?? NEW_DATASET;
    const actions: ManipulationAction[] = [];
    if (!dataset) {
      const name = page.zorvApp?.projectName;
      actions.push({ act: "createDataset", mgo: true, prm: true, name, idd: true, newObjectIds: [NEW_DATASET] });
    }
    const held = new Set([...(dataset?.att ?? []), ...(dataset?.mx ?? [])].map(({ did }) => did));
    for (const { did: unitId, t: unitType } of units) {
      if (!held.has(unitId)) actions.push({ act: "addUnitToDataset", dsid, unitId, unitType });
    }
    return { actions, dsid };
  },

  /** For submitting those actions. The browser of all objects closes when they have made a dataset. */
  RefreshAndCloseAllObjectBrowserCallback(actions: readonly ManipulationAction[], docModel: any): RequestCallbacks {
    // Without an authoring host the document still has to take over the answer's ids.
    const own = docModel.getDatasetsUpdateCallback?.() ?? docModel.newCallback?.();
    return wrapCallbacks<RequestCallbacks>(own, {
      success() {
        if (actions.some(({ act }) => act === "createDataset")) {
          docModel.controller?.datasetsPanel?.set("allObjectBrowserOpened", false);
        }
      },
    });
  },

  getFilterEditor(request: DatasetFilterRequest): void {
    const { datasetFilter } = request;
    if (!datasetFilter || isEditable(datasetFilter)) {
      openFilterEditor(request, datasetFilter);
      return;
    }
    webMessages.warn(desc(13527, "The filter contains an advanced condition that cannot be edited."), {
      confirmBtn: { t: desc(13528, "Clear existing filter"), fn: () => openFilterEditor(request) },
    });
  },
};
