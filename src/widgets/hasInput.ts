import { dom } from "./dom";

/** Whether what stands in the field has still to become an edit. Nothing where no widget around it tells. */
export function hasInput(field: Element | null): boolean | undefined {
  for (let at = dom.findWidget(field); at; at = at.parent) if (at.hasInput) return at.hasInput();
  return undefined;
}
