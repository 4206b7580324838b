/** What the cells of attributes and metrics hold. */
import { string } from "../../core/util/string";
import type { GridData, ValueCell } from "../../models/gridData";
import { findImage } from "../../models/service/_ImageHelper";
import { COLUMN, type ColumnInfo } from "./columns";
import type { RowModel } from "./rowModels";
import type { TreeNode } from "./tree";

export interface ValueContent {
  text: string;
  /** The address of a picture that stands in place of the text. */
  picture?: string;
  /** The style class of the threshold that applies. */
  thresholdClass?: string;
  isThresholdText?: boolean;
}

const PICTURE = 4;

/** Texts of the grid data may come encoded. */
const plain = (text?: string): string => (text?.includes("&") ? string.decodeHtmlString(text) : (text ?? ""));

/** The name that an attribute's column, or that of key figures, shows. In a tree it is the node's. */
export const nameIn = ({ order }: ColumnInfo, model?: RowModel, node?: TreeNode): string =>
  node ? plain(node.es.map(({ n }) => n).join("")) : plain(model?.elms[order]?.n);

function pictureOf(address: string): string {
  if (address.includes(":")) return address;
  try {
    return findImage(address);
  } catch {
    // No server holds the project.
    return address;
  }
}

/** Where a column's value stands in its row. `size` is the number of metrics to a key figure, 0 in other charts. */
const valueIndexOf = ({ order, type }: ColumnInfo, size: number): number => {
  if (type !== COLUMN.value) return -1;
  return size ? Number(order) % size : Number(order);
};

export function valueIn(
  column: ColumnInfo,
  model: RowModel,
  { th, css }: Pick<GridData, "th" | "css">,
  size: number,
): ValueContent | undefined {
  const index = valueIndexOf(column, size);
  const value: ValueCell | undefined = model.refv[index];
  if (!value) return undefined;
  const text = plain(value.v);
  const content = Number(value.ts) === PICTURE ? { text: "", picture: text } : { text };
  if (value.ti == null || value.ti === "") return content;
  const threshold = th?.[String((model.metricIdx ?? 0) + index)]?.[Number(value.ti)];
  const thresholdClass = css?.[threshold?.cni ?? -1]?.n;
  if (!threshold) return content;
  if (Number(value.ty) === PICTURE) {
    return { text: "", picture: pictureOf(plain(threshold.n) || text), thresholdClass };
  }
  const hasText = !!threshold.n && threshold.cni != null;
  return { text: hasText ? plain(threshold.n) : text, thresholdClass, isThresholdText: true };
}
