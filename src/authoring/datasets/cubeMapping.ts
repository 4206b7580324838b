/**
 * Data-import cubes: which columns of their tables feed which forms of attributes. The server shows it for a copy of the
 * cube, and takes changes as actions, one for each table or column.
 */
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks } from "../../host/request";
import { webMessages } from "../../ui/dialogs/webMessages";

/** Derivation flags of a form that takes neither a role nor a mapping. */
export const UNMAPPED = -2147483648;

/** A column with what is to change about it; members without a value don't. */
export interface MappingEntry {
  did: string;
  /** The attribute that it feeds from now on. */
  oid?: string;
  fg?: number;
  n?: string;
  georole?: number;
  timerole?: number;
  /** Which attributes are derived from it. */
  drvflg?: number;
}

export interface MappingAction {
  act: "changeOLVAMapping";
  tbid: string;
  dsid: string;
  mapping: string;
}

interface FormMapping {
  fmid: string;
  geo?: number;
  tim?: number;
  /** A derived column. */
  sqc?: { id: string; der?: number };
  col?: { oi: { did: string; def?: { dicl?: { time?: number; der?: number } } } };
}

export interface AttributeMapping {
  aimp: { atid: string };
  afmps?: FormMapping[];
}

/** The tables of a cube. */
export interface CubeDefinition {
  datap?: { tbid: string; maps?: { amps?: AttributeMapping[] } }[];
}

export interface ColumnInfo {
  did: string;
  georole: number;
  timerole: number;
  der: number;
}

export function requestDatasetDefinition(
  messageID: string | undefined,
  datasetID: string,
  success: (definition: CubeDefinition) => void,
): void {
  const config = { projectId: projectOf(null) };
  const callbacks: RequestCallbacks = {
    success(answer) {
      const msgid = answer?.msgid;
      if (!msgid) return;
      const flags = { bindingflag: 2, previewflag: 261, browsetype: 5 };
      page.zorvApp.serverRequest({ taskId: "qBuilder.GetReportQRNDefinition", msgid, ...flags }, { success }, config);
    },
  };
  page.zorvApp.serverRequest({ taskId: "duplicateReportInstance", datasetID, messageID }, callbacks, config);
}

export function findTableAttributeMapping(
  { datap }: CubeDefinition,
  tableId: string | undefined,
  attributeId: string,
): AttributeMapping | null {
  const table = datap?.find(({ tbid }) => tbid === tableId);
  return table?.maps?.amps?.find(({ aimp }) => aimp.atid === attributeId) ?? null;
}

/** The column that feeds a form. */
export function getFormColumnInfo(
  mapping: AttributeMapping | null,
  formId: string | undefined,
): ColumnInfo | undefined {
  const form = mapping?.afmps?.find(({ fmid }) => fmid === formId);
  if (!form) return undefined;
  const { geo: georole = 0, sqc, col } = form;
  if (sqc) return { did: sqc.id, georole, timerole: form.tim ?? 0, der: sqc.der ?? 0 };
  const { did, def } = col!.oi;
  return { did, georole, timerole: def?.dicl?.time ?? 0, der: def?.dicl?.der ?? 0 };
}

function writeEntry(entry: MappingEntry): string {
  const members = Object.entries(entry).filter(([, value]) => value != null);
  return `<mpc ${members.map(([name, value]) => `${name}="${string.encodeXMLAttribute(`${value}`)}" `).join("")}/>`;
}

export const newMappingAction = (dsid: string, tbid: string, entries: readonly MappingEntry[]): MappingAction => ({
  act: "changeOLVAMapping",
  tbid,
  dsid,
  mapping: `<mpcs>${entries.map(writeEntry).join("")}</mpcs>`,
});

/** The cube may serve other documents as well. */
export function askBeforeEdit(onConfirm: () => void): void {
  const text = desc(
    13525,
    "Modifications to this dataset will affect other reports, documents, and dashboards that share the dataset. Do you want to continue?",
  );
  webMessages.warn(text, { confirmBtn: { fn: onConfirm }, cancelBtn: { t: desc(221, "Cancel") } });
}
