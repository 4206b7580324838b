import { desc } from "../../core/locale/descriptors";
import type { PathNode } from "./navigator";
import type { FolderResult } from "./ObjectBrowser";

/** Folders that have a name in the user's language. */
const NAMES: Record<string, number | undefined> = {
  "5CECE58CC1D549F890EB61C4DB2156A3": 8112,
  E0CCB9CF22104A489CBE78D974AFD19E: 9277,
};

/** Gives the folder its name, and those above it. */
export function nameFolders(folder: FolderResult): FolderResult {
  if (!NAMES[folder.did]) return folder;
  const rename = <T extends { did?: string; n: string }>(node: T): T => {
    const id = NAMES[node.did ?? ""];
    return id ? { ...node, n: desc(id, node.n) } : node;
  };
  const renameAll = (nodes?: PathNode[]): PathNode[] | undefined =>
    nodes?.map((node) => ({ ...rename(node), items: renameAll(node.items) }));
  return { ...rename(folder), anc: { items: renameAll(folder.anc?.items) } };
}
