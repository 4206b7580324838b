/** What a list of folders shows, and what the phone can open of it without a network. */
import { mobileApp } from "../../core/bridges";
import type { AnyMap } from "../../core/root";
import { EnumHSButtonType } from "../../host/homeScreen";
import { page } from "../../host/page";
import { FOLDER } from "../controllers/ViewController";

export interface FolderItem extends AnyMap {
  n?: string;
  desc?: string;
  did?: string;
  /** Type: 3 report, 8 folder, 55 document. */
  t?: number;
  /** Subtype; "Project" for a project. */
  st?: number | string;
  /** The home screen's action that made the entry. */
  act?: number;
  systemFolder?: number;
  /** A project's root folder. */
  rtf?: { did: string };
  pid?: string;
  projectID?: string;
  /** It belongs to a subscription. */
  sub_id?: string;
  /** A subscription that was not opened yet. */
  unread?: boolean;
  _renderIdx?: number;
}

const PROJECT = "Project";
/** Number of the system folder that is a project's root. */
export const SHARED_REPORTS = 7;
const TYPES = { report: 3, folder: 8, document: 55 };
/** Stands for the subtype of a subscription's result. */
const SUBSCRIPTION = -1;

const isOnline = (): boolean => !!mobileApp()?.isOnline();

/** Whether the item opens a list of further items. */
export const isFolder = ({ st }: FolderItem): boolean => !st || Number(st) === FOLDER || st === PROJECT;

/** Whether the phone app holds the item. */
export function isItemCached(item: FolderItem): boolean {
  const { t, st, did, sub_id, pid, projectID } = item;
  const type = Number(t);
  if (type !== TYPES.report && type !== TYPES.document && !isFolder(item)) return false;
  if (Number(st) === FOLDER && isOnline()) return true;
  const app = page.zorvApp;
  const project = pid ?? projectID ?? app.getConfiguration().findProject(app.getCurrentProjectId())?.realPid;
  const subtype = sub_id ? SUBSCRIPTION : Number(st) || 0;
  return !!project && !!mobileApp()?.isCached(project, sub_id ?? did ?? "", subtype);
}

/** Whether the item can be opened now; `ignoresCache` leaves out what only the phone app's cache offers. */
export function isItemAvailable(item: FolderItem, ignoresCache?: boolean): boolean {
  const { act, t, st, systemFolder, did } = item;
  if (isOnline() || act === EnumHSButtonType.REPORTS || act === EnumHSButtonType.SHAREDLIBRARY) return true;
  if (Number(t) === TYPES.folder && (st === PROJECT || systemFolder)) {
    if (page.zorvApp.getConfiguration().getProject(did)?.realPid) return true;
  }
  return !ignoresCache && isItemCached(item);
}
