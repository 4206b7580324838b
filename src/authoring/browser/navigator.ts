/** The way to a folder, from the top, as a tree that opens below the browser's title. */
import { configure, type Props } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { NodeState, type TreeNode } from "../../ui/mapped/TreeNode";
import { WidgetTree } from "../../ui/mapped/WidgetTree";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { cutOffTooltip } from "../../widgets/cutOffTooltip";
import { Popup } from "../../widgets/popup/Popup";
import { listenFor } from "../../widgets/popup/pageListener";

/** A folder on the way, or a further one that it may begin at. */
export interface PathNode {
  did?: string;
  n: string;
  items?: PathNode[];
  /** Shows the folders inside. */
  opened?: boolean;
  /** The folder on show. */
  current?: boolean;
  /** An entry of the browser's owner, with a look and a handler of its own. */
  extra?: boolean;
  cssClass?: string;
  onmousedown?(event: DomEvent): unknown;
}

export interface FolderPath {
  /** The top folder. Each one holds the next in its own list. */
  anc?: { items?: PathNode[] };
  /** Other folders to begin at. */
  sc?: PathNode[];
}

/** The folders from the top one down. */
export function chainOf({ anc }: FolderPath): PathNode[] {
  const chain: PathNode[] = [];
  for (let at = anc?.items?.[0]; at; at = at.items?.[0]) chain.push(at);
  return chain;
}

/** The entries of the navigator. A shortened path begins at the first folder that is one of the further ones. */
export function findPath(folder: FolderPath, isComplete: boolean): PathNode[] {
  const chain = chainOf(folder);
  const isShortcut = ({ did }: PathNode) => folder.sc?.some((one) => one.did === did);
  const first = isComplete ? 0 : Math.max(chain.findIndex(isShortcut), 0);
  let path: PathNode[] = [];
  for (const node of chain.slice(first).reverse()) {
    path = [{ ...node, items: path, opened: true, current: !path.length }];
  }
  const known = new Set(chain.map(({ did }) => did));
  return [...path, ...(folder.sc ?? []).filter(({ did }) => !known.has(did))];
}

interface Navigator {
  /** What the tree is to show now. */
  getEntries(): PathNode[];
  open(folder: PathNode): void;
  /** Runs at each opening. */
  onOpen(popup: Popup): void;
}

/** The popup's configuration. */
export function newNavigator({ getEntries, open, onOpen }: Navigator): Props {
  function makeNode(this: any, item: PathNode, index: number, list: any): TreeNode {
    const node: TreeNode = WidgetTree.prototype.itemFunction.call(this, item, index, list);
    node.state = item.opened ? NodeState.OPENED : NodeState.CLOSED;
    node.cssClass = item.cssClass ?? (item.current ? "current" : "");
    node.useRichTooltip = true;
    node.tooltipTriggers = () => [node.textNode!];
    node.updateTooltipConfig = () => {
      node.richTooltip = cutOffTooltip(node.textNode!, item.n);
    };
    (node as AnyMap).onmousedown =
      item.onmousedown ??
      ((event: DomEvent) => {
        const isOwn = [node.domNode, node.domNode!.firstElementChild, node.textNode].includes(event.getTarget());
        if (!isOwn || item.current || item.extra) return;
        (list.tree ?? list).parent.close();
        open(item);
      });
    return node;
  }
  return configure(Popup, {
    slot: "popupNode",
    contentNodeCssClass: "zorvquib-OBNavigatorPopup",
    locksHover: true,
    children: [configure(WidgetTree, { alias: "tree", itemIdField: "did", takesKeys: true, itemFunction: makeNode })],
    onRender() {
      listenFor(this, this.domNode!, "keydown", ({ key }) => {
        if (key === "Escape") this.close();
      });
    },
    onOpen() {
      const { tree } = this as unknown as { tree: WidgetTree };
      tree.set("items", getEntries());
      // Behind the press that opens it, which gives the focus to the title.
      tree.later(() => tree.domNode?.focus({ preventScroll: true }));
      onOpen(this);
    },
  });
}
