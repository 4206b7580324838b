import { type Props, scriptClass } from "../core/classes";
import { addCSRFTokenToURL, isUrlExternal } from "../core/loader";
import { desc } from "../core/locale/descriptors";
import { zorvquib } from "../core/root";
import { hash } from "../core/util/hash";
import { page } from "../host/page";
import type { RequestCallbacks } from "../host/request";
import { form } from "../host/web/form";
import { boxmodel } from "../widgets/boxmodel";
import { anchorOwner } from "../widgets/popup/anchoring";
import { colorOf, DEFAULT_PALETTE, forgetAssignedColors, readManualColors } from "./doc/colors";
import { DocReruns } from "./doc/DocReruns";
import type { Edit, TransactionWidget } from "./doc/edits";
import type { ManipulationAction, UpdateExtras } from "./doc/service";
import { nodeKeyOf, typeOf } from "./doc/tree";
import { type DocumentAnswer, EnumRWUnitType, type Palette, type UnitDefinition, type UnitNode } from "./document";
import type { Dataset } from "./gridData";

const { IMAGE, TEXTFIELD, HTMLCONTAINER, SELECTOR, QUIBVISUALIZATION, GRID } = EnumRWUnitType;
const SEPARATOR = "\u001E";
export const DATASET_UNIT_MEMBERS = "did n t st formType dt f hide usedInDropZones card lock fs".split(" ");

/** A unit node or a unit's widget. */
export interface FormattedUnit {
  k: string;
  defn?: UnitDefinition;
  /** Key of a field's group. */
  nk?: string;
}

/** A place and a size in pixels. */
export interface Geometry {
  x?: number | string;
  y?: number | string;
  w?: number | string;
  h?: number | string;
}

/** An attribute or metric of a dataset. */
export interface DatasetUnit {
  did: string;
  n?: string;
  [member: string]: any;
}

/** Units by category ("att", "mx"), in the dataset itself or in each of its tables. */
interface DatasetUnits {
  name?: string;
  tables?: DatasetUnits[];
  [category: string]: any;
}

/**
 * One document of the page: its definition and data, and the requests that the user's actions on it turn into. Every
 * widget of the document reaches it as `docModel` of its own model.
 */
@scriptClass("zorvquib.nativeandroid.DocModel")
export class DocModel extends DocReruns {
  /** The phone app holds the document too, and draws its widget anew after each change. The app's documents are the page's own. */
  isHeldByPhone = true;
  /** The document's name, its folder, and the folder that it is saved in. */
  n?: string;
  pfid?: string;
  sfid?: string;
  /** Object id of the document. */
  oid?: string;
  /** Zoom type: 1 and 2 fit the document to the page. */
  zt?: number;
  /** The zoom is about to change: whoever does that shows a layout that fits the page. */
  zoomFactorUpdating?: boolean;
  /** Theme, palette and default formats. */
  thm?: any;
  plt?: Palette;
  defmts?: any;
  /** Dataset id → dataset. */
  datasets?: Record<string, Dataset & DatasetUnits>;
  /** The prompts that the document asked. */
  prompts?: any;
  formatResolver?: any;
  /** What `getDatasetUnits` copies of a unit. */
  protected datasetUnitMembers: readonly string[] = DATASET_UNIT_MEMBERS;

  override init(props?: Props): void {
    super.init(props);
    this.readColors();
  }

  /** Rows that the page had calculated would have other numbers than those that the phone app has drawn. */
  protected override findUncalculated(isMeant?: (edit: Edit) => boolean): TransactionWidget[] {
    return this.isHeldByPhone ? [] : super.findUncalculated(isMeant);
  }

  // Colours

  /** The colour of a combination of elements, each with the id of its level. */
  getColorBy(levels: readonly unknown[], elements: readonly string[]): { color: any; isManual: boolean } {
    return colorOf(levels, elements, this.getCurrentPaletteColors());
  }

  getCurrentPaletteColors(): readonly number[] {
    const { colors } = this.plt ?? {};
    return colors?.length ? colors : DEFAULT_PALETTE;
  }

  getUpdateColorMapCallback(): RequestCallbacks {
    return {
      success: ({ defn }: DocumentAnswer) => {
        (this.defn ??= {}).epm = defn?.epm;
        readManualColors(this.defn.epm);
        this.raiseEvent({ name: "colorMapChanged" });
      },
    };
  }

  /** Combinations keep the colours that they had in the old palette only with `keepsColors`. */
  getUpdateThemePaletteCallback(keepsColors = false): RequestCallbacks {
    return {
      success: ({ thm, plt, defmts }: DocumentAnswer) => {
        Object.assign(this, { thm, plt, defmts });
        readManualColors(this.defn?.epm);
        if (!keepsColors) forgetAssignedColors();
      },
    };
  }

  // Links and information windows

  executeLink(url: string, target?: string, source?: unknown): void {
    const address = this.finishLink(addCSRFTokenToURL(this.putMessageId(url)));
    const submitAsPost = !isUrlExternal(address);
    this.controller.onLink(this, { url: address, target, src: source, submitAsPost });
  }

  /** The information window of the panel stack with that name. */
  getInfoWindow(name: string): UnitNode | undefined {
    return this.infoWindows?.[name];
  }

  /** Asks the document's view to open an information window next to its anchor. */
  showInfoWin(
    key: string,
    anchor?: unknown,
    anchorOrientation?: "h" | "v",
    invalidate?: boolean,
    anchorPosition?: unknown,
  ): void {
    const node = this.findInfoWindow(key, anchorOwner(anchor));
    if (!node) return;
    const { id: psId, k: psKey } = node;
    this.raiseEvent({ name: "showInfoWin", psId, psKey, anchor, anchorOrientation, anchorPosition, invalidate });
  }

  // Formats

  /** The change of a unit's formats. Unless `isSilent` the answer brings the unit as it looks then. */
  getUnitFormatAction(
    unit: FormattedUnit,
    formatType = 1,
    format: Record<string, any> = {},
    isSilent?: boolean,
  ): ManipulationAction {
    const { k, defn, nk } = unit;
    const type = Math.max(typeOf(defn), 0) || 1;
    const unitType = type === QUIBVISUALIZATION ? GRID : type;
    const action: ManipulationAction = { act: "format", unitKey: k, unitType, formatType, format };
    let changed: string | undefined = k;
    if (type === SELECTOR) {
      action.keyContext = defn!.ck;
      changed = nodeKeyOf(defn!.ck);
    } else if (type === TEXTFIELD || type === IMAGE || type === HTMLCONTAINER) {
      changed = nk ?? defn!.fgk;
      const keyContext = [type, changed, k].join(SEPARATOR);
      Object.assign(action, { fieldKey: k, nodeKey: changed, keyContext });
    }
    if (!isSilent) action.partialRetrieval = { nodes: [changed] };
    return action;
  }

  getDimensionAction(unit: FormattedUnit, { w = 0, h = 0 }: Geometry, isSilent?: boolean): ManipulationAction {
    const FormattingSize = { Height: this.toInches(h), Width: this.toInches(w) };
    return this.getUnitFormatAction(unit, 1, { FormattingSize }, isSilent);
  }

  getDimensionAndPositionAction(unit: FormattedUnit, geometry: Geometry, isSilent?: boolean): ManipulationAction {
    const { x = 0, y = 0 } = geometry;
    const action = this.getDimensionAction(unit, geometry, isSilent);
    action.format.FormattingPosition = { Left: this.toInches(x), Top: this.toInches(y) };
    return action;
  }

  updateUnitFormat(
    unit: FormattedUnit,
    formatType?: number,
    format?: Record<string, any>,
    callbacks?: RequestCallbacks,
    extras?: UpdateExtras,
  ): void {
    this.needService().submitUpdates(this.getUnitFormatAction(unit, formatType, format), callbacks, extras);
  }

  // The document as a whole

  /** Changes properties of the document; with `undoInfo` the change can be undone. */
  saveDocProps(
    props: { RWDocumentProperties?: Record<string, any>; [member: string]: any },
    undoInfo?: object | null,
    keepsData?: boolean,
    callbacks: RequestCallbacks = {},
  ): void {
    const properties = props.RWDocumentProperties ?? {};
    for (const name in properties) properties[name] = String(properties[name]);
    const action = { act: "setDocumentProperties", props };
    const extras = keepsData ? undefined : { params: { suppressData: true } };
    if (!undoInfo) {
      this.needService().submitUpdates(action, callbacks, { ...extras, preserveUndo: true });
      return;
    }
    this.controller.cmdMgr.execute({
      urInfo: undoInfo,
      execute(this: { submit(...args: unknown[]): void }) {
        this.submit([action], callbacks, extras);
      },
    });
  }

  saveRW(name?: string, callbacks?: RequestCallbacks): void {
    const success = (answer: DocumentAnswer) => {
      if (this.checkStatus(answer)) zorvquib.alert(`${desc(3819, "Document Saved")}: ${answer.n}`);
    };
    const request = { objName: name || this.n, folderID: this.pfid, saveAsFlags: 1 };
    this.needService().saveRW(request, callbacks ?? { success });
  }

  /** Saves under another name and shows what the server answers in the place of the page. */
  saveAsRW(params: object, target?: string): void {
    form.send({
      ...params,
      evt: 3102,
      applyChanges: false,
      executionMode: 2,
      parentFolderID: page.zorvApp?.saveFolderId ?? this.sfid ?? this.pfid,
      saveFromDesignMode: false,
      rwb: this.bs,
      ...(target && { target, saveAsOrigin: 13 }),
    });
  }

  /** The units of these categories ("att", "mx") from all datasets, or from one dataset or one of its tables. */
  getDatasetUnits(
    categories: readonly string[],
    filter?: ((unit: DatasetUnit) => unknown) | null,
    datasetId?: string,
    tableIndex?: number,
  ): DatasetUnit[] {
    const datasets = this.datasets ?? {};
    const ids = datasetId ? [datasetId] : Object.keys(datasets);
    return ids.flatMap((dsId) => {
      const dataset = datasets[dsId];
      const source = tableIndex == null ? dataset : dataset?.tables?.[tableIndex];
      const units: DatasetUnit[] = categories.flatMap((category) => source?.[category] ?? []);
      return units
        .filter((unit) => !filter || filter(unit))
        .map((unit) => ({
          ...hash.copyProps(this.datasetUnitMembers, unit),
          ds: dataset!.name,
          dsId,
          dm: !!unit.um,
          da: !!unit.da,
          de: !!unit.de,
        }));
    });
  }

  // Steps that the document viewer's model takes in another way

  protected readColors(): void {
    readManualColors(this.defn?.epm);
  }

  /** A link tells the server from which instance of the document it comes. */
  protected putMessageId(url: string): string {
    const { mid } = this;
    return mid && url.indexOf("prevMsgID") > 0 ? url.replace(/prevMsgID=0(?=&|$)/g, () => `prevMsgID=${mid}`) : url;
  }

  protected finishLink(url: string): string {
    return url;
  }

  private toInches(pixels: number | string): string {
    return boxmodel.px2Inches(this.getZoomProps(), pixels);
  }
}
