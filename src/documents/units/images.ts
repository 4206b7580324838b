/** The pictures of a document: where they are loaded from, and how large those are that have no size of their own. */
import type { LayoutDefinition } from "../../models/document";

/** The full address, or that of the phone app's copy. Without a data service the address stays as it is. */
export function findDocImage(model: any, address?: string): string {
  if (!address || address.startsWith("data:")) return address ?? "";
  return model?.getDataService?.()?.getImage?.(address) || address;
}

/** Inside that element pictures grow as the texts, which the server has sent in the size of the enlarged layout. */
export function enlargePictures(node: HTMLElement, layout?: LayoutDefinition): void {
  if (Number(layout?.zf)) node.style.setProperty("--zoom", `${layout!.zf}`);
}
