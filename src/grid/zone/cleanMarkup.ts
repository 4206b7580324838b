/**
 * Takes out of markup what could run, leave its cell or pass for a part of the page. Most grids have no markup, and a phone
 * needs a while to make the library: it comes to be with the first text that needs it.
 */
import DOMPurify from "dompurify";
import { publish } from "../../core/root";

DOMPurify.setConfig({
  // Links may lead to other apps.
  ALLOW_UNKNOWN_PROTOCOLS: true,
  ADD_ATTR: ["target"],
  FORBID_TAGS: ["style", "form", "dialog"],
  FORBID_ATTR: ["class", "id", "name"],
});
DOMPurify.addHook("afterSanitizeAttributes", ({ style }: Element & { style?: CSSStyleDeclaration }) => {
  if (style && /absolute|fixed/.test(style.position)) style.position = "";
});

publish("zorvquib.cleanMarkup", (text: string): string => DOMPurify.sanitize(text));
