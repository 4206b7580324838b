/**
 * The list of deleted leaves: records in records by the display names on the way to a leaf, whose name holds its state.
 * The records have no prototype, since names are any text.
 */

import { isEmpty } from "../layout/rectangles";
import { displayPath, type HeatMapEntity } from "./HeatMapEntity";
import { parseXml, unescapeMarkup } from "./savedXml";

export { unescapeMarkup };

/** Deleted in the saved configuration and restored since, deleted there, deleted by the user. */
const DeletionState = { dftUnDel: 0, dftDel: 1, usrDel: 2 } as const;

export interface DeletedList {
  [name: string]: DeletedEntry;
}
export type DeletedEntry = number | DeletedList;

const newList = (): DeletedList => Object.create(null);

const isList = (entry?: DeletedEntry): entry is DeletedList => typeof entry === "object";

/** The record below the names. Missing ones are made when asked for. */
function findDeletedList(list: DeletedList, names: string[], create?: boolean): DeletedList | undefined {
  let at = list;
  for (const name of names) {
    let next = at[name];
    if (!isList(next)) {
      if (!create) return undefined;
      next = at[name] = newList();
    }
    at = next;
  }
  return at;
}

/** Whether the names lead to anything but a leaf that was restored. */
export const isListed = (list: DeletedList, names: string[]): boolean =>
  !!findDeletedList(list, names.slice(0, -1))?.[names.at(-1)!];

/**
 * Reads a saved list: an element for each deleted leaf, whose attributes hold the names from the top level down. Whether
 * the markup around them arrives escaped, the names may hold any sign.
 */
export function parseDeletedList(text: string): DeletedList {
  const list = newList();
  const saved = parseXml(text) ?? parseXml(unescapeMarkup(text));
  for (const leaf of saved?.children ?? []) {
    const names = Array.from(leaf.attributes, ({ value }) => value);
    const name = names.pop();
    if (name !== undefined) findDeletedList(list, names, true)![name] = DeletionState.dftDel;
  }
  return list;
}

/** Goes back to the saved list, or to the default one, in which nothing is deleted. Answers whether a state changed. */
export function resetDeletedList(list: DeletedList, toSaved: boolean): boolean {
  const [from, to] = toSaved
    ? [DeletionState.dftUnDel, DeletionState.dftDel]
    : [DeletionState.dftDel, DeletionState.dftUnDel];
  let hasChanged = false;
  for (const name of Object.keys(list)) {
    const entry = list[name]!;
    if (isList(entry)) {
      if (!Object.keys(entry).length) delete list[name];
      else if (resetDeletedList(entry, toSaved)) hasChanged = true;
    } else if (entry === DeletionState.usrDel) {
      delete list[name];
      hasChanged = true;
    } else if (entry === from) {
      list[name] = to;
      hasChanged = true;
    }
  }
  return hasChanged;
}

/** Two lists in one; where both know a leaf, the later state holds. */
export function mergeDeletedLists(earlier: DeletedList, later: DeletedList): DeletedList {
  const merged = Object.assign(newList(), earlier);
  for (const name of Object.keys(later)) {
    const [before, entry] = [merged[name], later[name]!];
    merged[name] = isList(entry) ? mergeDeletedLists(isList(before) ? before : newList(), entry) : entry;
  }
  return merged;
}

/** The user deletes an entity: each of its leaves that is drawn. Groups follow with the next aggregation. */
export function deleteEntity(list: DeletedList, entity: HeatMapEntity): void {
  if (!isEmpty(entity.size)) deleteIn(findDeletedList(list, displayPath(entity.parentEntity!), true)!, entity);
}

function deleteIn(list: DeletedList, entity: HeatMapEntity): void {
  const { label, entityChildren } = entity;
  if (isEmpty(entity.size)) return;
  if (entityChildren) {
    const own = findDeletedList(list, [label], true)!;
    for (const child of entityChildren) deleteIn(own, child);
  } else {
    entity.deleted = true;
    const isSaved = list[label] === DeletionState.dftUnDel || list[label] === DeletionState.dftDel;
    list[label] = isSaved ? DeletionState.dftDel : DeletionState.usrDel;
  }
}

/** The user takes the deletion of one entity back; the leaves of a group are others. */
export function restoreEntity(list: DeletedList, entity: HeatMapEntity): void {
  entity.deleted = false;
  const { label, entityChildren, parentEntity } = entity;
  const own = !entityChildren && findDeletedList(list, displayPath(parentEntity!));
  if (!own) return;
  if (own[label] === DeletionState.dftDel) own[label] = DeletionState.dftUnDel;
  else if (own[label] === DeletionState.usrDel) delete own[label];
}

/** Marks the leaves below the entity as its entry in the list says. Groups follow with the next aggregation. */
export function loadDeleteStatus(entity: HeatMapEntity, entry?: DeletedEntry): void {
  if (!entity.entityChildren) {
    entity.deleted = entry === DeletionState.dftDel || entry === DeletionState.usrDel;
    return;
  }
  const list = isList(entry) ? entry : undefined;
  if (!entity.hasChildDeleted && !(list && Object.keys(list).length)) return;
  // Saved lists hold names with the escapes undone, the user's deletions hold them as they are.
  for (const child of entity.entityChildren) {
    loadDeleteStatus(child, list?.[unescapeMarkup(child.label)] ?? list?.[child.label]);
  }
}
