/** The objects of the sample project, as its authors browse and search them. */
import { allBelow, allObjects, pathTo } from "../app/objects";
import type { ProjectFolder, ProjectObject } from "../app/project";
import { type Task, TaskError } from "./task";

/** Number of a system folder → its id. */
const SYSTEM_FOLDERS: Record<string, string | undefined> = { 5: "metrics", 7: "folder-shared", 26: "attributes" };

/**
 * Leaves out the content, so a listed folder doesn't bring everything below it along.
 */
const plain = ({ items: _inside, ...item }: any): ProjectObject => item;
/** Each folder holds the next one. */
const chain = ([first, ...rest]: ProjectFolder[]): any[] =>
  first ? [{ ...plain(first), ...(rest.length ? { items: chain(rest) } : {}) }] : [];

export const objectTasks: Record<string, Task> = {
  searchMetadata(parameters) {
    const { rootFolderID, rootFolderType, objectType, searchPattern, recursive } = parameters;
    // An id wins over the number of a system folder; without either, or with an unknown number,
    // the search starts at the top.
    const path = pathTo(rootFolderID || (SYSTEM_FOLDERS[rootFolderType] ?? allObjects().did));
    const folder = path.at(-1);
    if (!folder) throw new TaskError("The folder was deleted.", 0);
    const types = objectType ? `${objectType}`.split(",").map(Number) : null;
    const pattern = `${searchPattern ?? ""}`.trim().toLowerCase();
    // A wanted type may match t or st; without types and with an empty pattern everything passes.
    const isWanted = ({ t, st, n }: ProjectObject) =>
      (!types || types.includes(t) || types.includes(st)) && n.toLowerCase().includes(pattern);
    const found =
      Number(recursive) || recursive === "true"
        ? [...allBelow(folder, path.slice(0, -1))].map(([item, above]) => ({
            ...plain(item),
            anc: { items: above.map(plain) },
          }))
        : folder.items.map(plain);
    const all = found.filter(isWanted);
    // Blocks count from 1: bb 11 with bc 10 takes the indexes 10 to 19. Without a count the block
    // is as long as all matches.
    const bb = Number(parameters["blockBegin"]) || 1;
    const bc = Number(parameters["blockCount"]) || all.length;
    const items = all.slice(bb - 1, bb - 1 + bc);
    // sz counts all matches, not only this block. When the block is empty the answer has no items,
    // as plain has already taken the folder's own ones away.
    return {
      ...plain(folder),
      ...(items.length ? { items } : {}),
      bb,
      bc,
      sz: all.length,
      pf: path.at(-2)?.did,
      anc: { items: chain(path) },
      sc: allObjects().items.map(plain),
    };
  },
};
