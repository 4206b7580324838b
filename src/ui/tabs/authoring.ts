/** What tabs ask the authoring application. The phone has none, and every answer is no. */
import { walk } from "../../core/root";
import { page } from "../../host/page";

/** The value of the state in which a document is presented; one of the application class's tables names it. */
function presentationState(): unknown {
  const tables: any[] = Object.values(walk("zorvquib.qx.PelloranApp") ?? {});
  return tables.find((table) => table?.PRESENTATION !== undefined)?.PRESENTATION;
}

export const isPresentation = (state: unknown): boolean => state !== undefined && state === presentationState();

/** Whether the layout is previewed in that state. */
export const isPreview = (state: unknown): boolean => page.zorvApp?.isLayoutPreview?.(state) === true;

/** Whether a document can be changed now. */
export function isAuthoring(): boolean {
  const app = page.zorvApp;
  return !app?.isAppStatePresentation?.() && !app?.isLayoutModePreview?.();
}
