/** The server's objects as its folders list them. */

import { desc } from "../../core/locale/descriptors";
import { toInteger } from "../../core/util/number";
import { page } from "../../host/page";

export interface ObjectItem {
  did: string;
  n: string;
  /** Type and subtype. */
  t?: number | string;
  st?: number | string;
  desc?: string;
  /** What a document is made for. */
  dvm?: number | string;
  isc?: unknown;
  /** The folders above the object, top first. */
  anc?: { items?: { n: string }[] };
  /** What the user may do with a folder. */
  acg?: number | string;
  [member: string]: any;
}

const DOCUMENT = 55;
const FOLDER = 8;
/** Access to a folder that can be seen but not opened. */
const CLOSED = 33;
/** What the single-tier host can't show. */
const NOT_SINGLE_TIER = 772;
const EMPTY = "empty";

export const isFolder = ({ t }: ObjectItem): boolean => toInteger(t) === FOLDER;
export const isClosed = (item?: { acg?: unknown }): boolean => toInteger(item?.acg) === CLOSED;
/** Whether the row only says that there is nothing. */
export const isPlaceholder = ({ did }: ObjectItem): boolean => did === EMPTY;

/** Drops what this host can't show, and the documents that are made for other media than the listed ones. */
export function visibleItems(items?: ObjectItem[] | null, media?: string | null): ObjectItem[] {
  const wanted = media ? `${media}`.split(",").map(toInteger) : null;
  const { isSingleTier } = page.zorvApp ?? {};
  return (items ?? []).filter(({ t, st, dvm }) => {
    if (isSingleTier && toInteger(st) === NOT_SINGLE_TIER) return false;
    return !wanted || toInteger(t) !== DOCUMENT || wanted.includes(toInteger(dvm));
  });
}

/** What a page lists of the server's answer; one row says so when there is nothing. */
export function toRows(items?: ObjectItem[] | null, media?: string | null): ObjectItem[] {
  const rows = visibleItems(items, media);
  return rows.length ? rows : [{ did: EMPTY, t: "e", n: `(${desc(2210, "Empty")})` }];
}
