/** Changes of the document, as they travel to the server. */
import { array } from "../../core/util/array";
import type { ManipulationAction } from "../doc/service";

export type Actions = ManipulationAction | readonly ManipulationAction[] | null;

/** Visits an action before the ones within it. The first visitor that answers true ends the walk. */
export function walkActions(actions: Actions | undefined, visit: (action: ManipulationAction) => unknown): boolean {
  return array.ensureArray(actions).some((action) => visit(action) === true || walkActions(action.actions, visit));
}

/** Copies that a request may write into: callers send the same action again. */
export const copyActions = (actions?: Actions): ManipulationAction[] =>
  array
    .ensureArray(actions)
    .map((action) => ({ ...action, ...(action.actions && { actions: copyActions(action.actions) }) }));
