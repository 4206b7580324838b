import { BFTP } from "../core/locale/exprCodes";
import { string } from "../core/util/string";
import type { SelectorElement } from "../models/elementIds";
import { type Datasets, datasetReader } from "../models/grid/datasets";

/** Where a form of the attribute holds markup, names that are links or pictures become the texts of these. */
export function readMarkupNames(elements: SelectorElement[], attributeId: string, datasets: Datasets): void {
  if (!datasetReader.getFormsByAttrId(attributeId, datasets).some(({ bftp }) => Number(bftp) === BFTP.TAG)) return;
  for (const element of elements) {
    const markup = string.decodeHtmlString(element.n);
    if (!markup.includes("<")) continue;
    // Nothing in a document that was only parsed is loaded or run.
    const shown = new DOMParser().parseFromString(markup, "text/html").body.firstChild;
    const text =
      shown instanceof HTMLImageElement ? shown.alt : shown instanceof HTMLAnchorElement && shown.textContent;
    if (text) element.n = string.escape4HTMLText(text);
  }
}
