/** The page's text selection and caret, counted in characters. */
import { publish } from "../core/root";
import { dom } from "./dom";

export interface RangeInfo {
  collapsed: boolean;
  startContainer: Node;
  startOffset: number;
  /** The end is told when something is selected. */
  endContainer?: Node;
  endOffset?: number;
  range: Range;
}

const lengthOf = (node: Node) => (node instanceof CharacterData ? node.length : node.childNodes.length);

/** The next text in document order, inside the node or after it; empty ones don't count. */
function nextText(node: Node): Text | null {
  const walker = document.createTreeWalker(node.getRootNode(), NodeFilter.SHOW_TEXT, (text) =>
    (text as Text).length ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP,
  );
  walker.currentNode = node;
  return walker.nextNode() as Text | null;
}

const firstText = (node: Node) => (node instanceof Text ? node : nextText(node));

/** How many characters of the container stand before the position. */
function charactersBefore(container: Node, offset: number): number {
  if (!(container instanceof Element)) return offset;
  const before = document.createRange();
  before.setStart(container, 0);
  before.setEnd(container, offset);
  return before.toString().length;
}

export const range = publish("zorvquib.range", {
  EDGE: { EDGE_BEGIN: 1, EDGE_END: 2, EDGE_MIDDLE: -1 },

  getSelection: (): Selection => window.getSelection()!,

  /** A new empty range when nothing is selected and there is no caret. */
  getRange(): Range {
    const selection = range.getSelection();
    return selection.rangeCount ? selection.getRangeAt(0) : document.createRange();
  },

  /** At which end of the node's text the offset lies, one of `EDGE`; an empty text has only an end. */
  getEdgeInfo(node: Node, offset: number): number {
    const { EDGE } = range;
    if (offset === node.textContent!.length) return EDGE.EDGE_END;
    return offset === 0 ? EDGE.EDGE_BEGIN : EDGE.EDGE_MIDDLE;
  },

  /** Puts the caret at the start or the end of a displayed element. */
  collapseOnNode(node: HTMLElement, toStart?: unknown): void {
    if (node.offsetParent) range.getSelection().collapse(node, toStart ? 0 : node.childNodes.length);
  },

  /** Puts the caret into the first text of the node. */
  collapseOnTextNode(node: Node, offset: number): void {
    const text = firstText(node);
    if (text) range.getSelection().collapse(text, offset);
  },

  /** Puts the caret that many characters after the node's start, in whichever text that is. */
  collapseOnTextNodeIE(node: Node, offset: number): void {
    for (let text = firstText(node); text; text = nextText(text)) {
      if (text.length >= offset) {
        range.collapseOnTextNode(text, offset);
        return;
      }
      offset -= text.length;
    }
  },

  /**
   * Where the selection lies. One that starts in `node` itself is moved into its innermost first text; the start offset
   * of `saved` holds over the one found.
   */
  getRangeInfo(node?: Node | null, saved?: { startOffset: number } | null): RangeInfo {
    const current = range.getRange();
    const inner = node?.firstChild?.firstChild?.firstChild;
    if (inner && node === current.startContainer) {
      const { startOffset, endOffset } = current;
      // The offsets counted the outer node's children: there may be more of them than characters.
      current.setStart(inner, Math.min(startOffset, lengthOf(inner)));
      current.setEnd(inner, Math.min(endOffset, lengthOf(inner)));
    }
    const { collapsed, startContainer, endContainer } = current;
    const startOffset = saved ? saved.startOffset : charactersBefore(startContainer, current.startOffset);
    const info: RangeInfo = { collapsed, startContainer, startOffset, range: current };
    if (!collapsed) {
      info.endContainer = endContainer;
      info.endOffset = charactersBefore(endContainer, current.endOffset);
    }
    return info;
  },

  collapse(toStart?: unknown): void {
    const selection = range.getSelection();
    if (!selection.rangeCount) return;
    if (toStart) selection.collapseToStart();
    else selection.collapseToEnd();
  },

  selectSingleNode: dom.setElementSelection,

  selectMultipleNodes(startNode: Node, startOffset: number, endNode: Node, endOffset: number): void {
    range.getSelection().setBaseAndExtent(startNode, startOffset, endNode, endOffset);
  },
});
