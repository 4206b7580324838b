import { page } from "./page";

/** What leads from an object of the page to the controller that shows it: a widget, a model or a data service. */
interface Shown {
  controller?: { pid?: string };
  model?: any;
  docModel?: any;
}

/**
 * The phone's id of the project that the object belongs to, and with it its server and its login. The current project is
 * that of what is on show, and something else may cover the object by the time that it asks the server. Not for a
 * controller: it has the id as `pid`.
 */
export function projectOf(object: object | null | undefined): string {
  const { controller, model, docModel = model?.docModel ?? model } = (object ?? {}) as Shown;
  // Hosts of editors know no projects, and may have no application object.
  return (controller ?? docModel?.controller)?.pid || (page.zorvApp?.getCurrentProjectId?.() ?? "");
}
