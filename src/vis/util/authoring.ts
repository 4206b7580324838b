/**
 * What a visualization tells the host in which it is edited: the panel to show, the settings of its legend and letters,
 * its background. Without such a host nothing happens.
 */
import type { AnyMap } from "../../core/root";
import { walk } from "../../core/root";
import { array } from "../../core/util/array";
import { page } from "../../host/page";
import { type Numeric, OBJECT_TYPE } from "../../models/gridData";
import { EnumFontStyle } from "../enums";
import { docModelOf, gridDataOf } from "./gridFacts";

interface DropZone {
  id?: Numeric;
  items?: { id: string; t?: Numeric }[];
  visProp?: unknown;
  [member: string]: unknown;
}

interface Setting {
  getValue(): any;
  setValue(value: unknown): void;
}

interface FontEditor {
  fontColor: { fill: { value: Setting } };
  fontSize: Setting;
  fontFamily: Setting;
  /** Bits of `EnumFontStyle`. */
  fontStyle: Setting;
}

const NULL_ID = "0".repeat(32);
const BACKGROUND = "bc";
/** Format property → the bit that it toggles. */
const STYLE_BITS = new Map<string, number>([
  ["fw", EnumFontStyle.FS_BOLD],
  ["fit", EnumFontStyle.FS_ITALIC],
  ["fun", EnumFontStyle.FS_UNDERLINE],
  ["fst", EnumFontStyle.FS_STRIKETHROUGH],
]);

function selectPanel(vis: any, panel: string): void {
  page.zorvApp?.rootCtrl?.docCtrl?.selectQxPanel(panel);
  docModelOf(vis)?.selectQXUnit(vis.parent?.id, true);
}

export const selectDropZonePanel = (vis: any): void => selectPanel(vis, "editPanel");

export function selectPropertyPanel(vis: any, target: unknown): void {
  selectPanel(vis, "propertiesPanel");
  vis.edtModel?.selectTargetByValue(target);
}

export function getMetricsInDropZone(data: { dropZones?: DropZone[] } | undefined, id: Numeric) {
  const zones = data?.dropZones;
  const items = zones?.[array.find(zones, "id", id)]?.items ?? [];
  return items.filter((item) => Number(item.t) === OBJECT_TYPE.metric && item.id !== NULL_ID);
}

/** Whether the zone holds anything but properties. */
export const isValidDropZone = (zone?: DropZone | null): boolean =>
  Object.entries(zone ?? {}).some(([name, value]) => name !== "visProp" && value != null);

/** The menus of datasets come with the authoring host. */
const datasetMenus = (): AnyMap | undefined => walk("zorvquib.qx.ui.DatasetUnitMenuUtils");

function datasetOf(vis: any, { did }: { did?: string }): object | undefined {
  const datasets = Object.values(docModelOf(vis)?.datasets ?? {});
  if (did) return datasetMenus()?.getDatasetFromAttributeId(datasets, did);
  const id = gridDataOf(vis)?.datasetId;
  return id && datasetMenus()?.getDatasetFromId(datasets, id);
}

/** Whether the unit's dataset has custom groups or consolidations. */
export function hasCGorCon(vis: any, unit: { did?: string }): boolean {
  const dataset = datasetOf(vis, unit);
  return !!dataset && datasetMenus()!.hasCGorCon(dataset);
}

export function isCGorCon(vis: any, unit: { did?: string }): boolean {
  const dataset = datasetOf(vis, unit);
  return !!dataset && datasetMenus()!.isCGorCon(unit, dataset);
}

/** Brings a changed format property into the font editor, which may be there only when the first change comes. */
export function getCharGroupValueChangeCb(given?: FontEditor | (() => FontEditor | undefined) | null) {
  let editor = typeof given === "function" ? undefined : given;
  return (property: string, value?: unknown): void => {
    if (!editor && typeof given === "function") editor = given();
    if (!editor) return;
    const { fontColor, fontSize, fontFamily, fontStyle } = editor;
    const bit = STYLE_BITS.get(property);
    if (bit) fontStyle.setValue(fontStyle.getValue() ^ bit);
    else if (property === "fc") fontColor.fill.value.setValue(value);
    else if (property === "fsz") fontSize.setValue(value);
    else if (property === "ff") fontFamily.setValue(value);
  };
}

/** The listener belongs to the editor. */
function listen(editor: any, properties: readonly string[], handler: (event: any) => unknown): void {
  const model = editor.getHost()?.observableModel;
  for (const name of properties) model?.[name]?.attachEventListener("valueChanged", editor.id, handler);
}

export const addLegendFontChangeListeners = (editor: any, handler: (event: any) => unknown): void =>
  listen(editor, ["lgdFntClr", "lgdFntSz", "lgdFntFml", "lgdFntStyle"], handler);

export const addLegendBackgroundChangeListeners = (editor: any, handler: (event: any) => unknown): void =>
  listen(editor, ["lgdBgFillClr", "lgdBgFillTrans"], handler);

export function setColorPickerShowAutomatic(editor: any, isShown: boolean): void {
  const picker = editor.children?.[0]?.fillColor?.colorPicker;
  if (picker) picker.showAutomatic = isShown;
}

export function changeWidgetBackground(widget: any, value: unknown, old: unknown): void {
  const { parent } = widget;
  if (!parent || value === old) return;
  parent.changeUnitFormats(false, 1, widget.getFormats(), BACKGROUND, value, old);
  parent.raiseEvent({ name: "BEMFormatChange", propertyName: BACKGROUND, value, isTitle: false });
}
