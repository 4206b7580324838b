/** The nearest widget around that has the operation. The way ends, without one, at the first that `isEnd` tells. */
export function findOffering(widget: any, operation: string, isEnd?: (at: any) => boolean): any {
  for (let at = widget.parent; at && !isEnd?.(at); at = at.parent) if (at[operation]) return at;
  return undefined;
}
