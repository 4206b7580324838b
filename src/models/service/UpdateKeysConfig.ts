import { scriptClass } from "../../core/classes";
import { type Actions, walkActions } from "./actions";

/** What changes of an object. The higher covers the lower one. */
export const PARTIAL_UPDATE_FLAGS = { FORMAT_CHANGE: 1, DATA_CHANGE: 2 } as const;

/** An object that the page shows anew. */
export interface UpdatedObject {
  id: string;
  type?: number;
  flag: number;
}

/** What the page refreshes from an answer: nodes and selectors by key, and objects. */
export interface PartialUpdate {
  nodes?: string[];
  selectors?: string[];
  objects?: UpdatedObject[];
}

/** Gathers what the page refreshes. */
@scriptClass("zorvquib.rw.model.UpdateKeysConfig")
export class UpdateKeysConfig {
  declare nodes: string[];
  declare selectors: Record<string, unknown>;
  declare objects: Record<string, UpdatedObject>;

  /** What all actions of a request refresh together. It is taken out of the actions. */
  static getConsolidatedConfig(actions: Actions): PartialUpdate {
    const nodes = new Set<string>();
    const selectors = new Set<string>();
    const objects = new Map<string, UpdatedObject>();
    walkActions(actions, (action) => {
      const hint: PartialUpdate = action.partialUpdate ?? {};
      for (const key of hint.nodes ?? []) nodes.add(key);
      for (const key of hint.selectors ?? []) selectors.add(key);
      for (const object of hint.objects ?? []) {
        const held = objects.get(object.id);
        if (!held || held.flag < object.flag) objects.set(object.id, object);
      }
      delete action.partialUpdate;
    });
    return {
      ...(nodes.size && { nodes: [...nodes] }),
      ...(selectors.size && { selectors: [...selectors] }),
      ...(objects.size && { objects: [...objects.values()] }),
    };
  }

  init(): void {
    this.nodes = [];
    this.selectors = {};
    this.objects = {};
  }
}
