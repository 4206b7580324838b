import { string } from "../../core/util/string";
import type { SelectorElement } from "../../models/elementIds";

/** The name of an element as plain text: it comes with character references. An empty one still takes up its line. */
export const elementName = (element?: SelectorElement): string => string.decodeHtmlString(element?.n) || "\u00A0";
