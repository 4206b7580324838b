import { STYLES, type WebPrompt } from "../../filtering/prompts/WebPrompt";

/** Prompts that a scan can answer, and those that the device's place can, have a sign to tap in their rows. */
export const isBarcode = (prompt: WebPrompt): boolean =>
  prompt.getStyle() === STYLES.BARCODE || prompt.prs?.["DisplayStyle"] === "Barcode";
export const isLocation = (prompt: WebPrompt): boolean =>
  prompt.getStyle() === STYLES.GEO || prompt.prs?.["DisplayStyle"] === "GeoLocation";
