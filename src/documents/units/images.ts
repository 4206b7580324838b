/** Where the pictures of a document are loaded from. */

/** The full address, or that of the phone app's copy. Without a data service the address stays as it is. */
export function findDocImage(model: any, address?: string): string {
  if (!address || address.startsWith("data:")) return address ?? "";
  return model?.getDataService?.()?.getImage?.(address) || address;
}
