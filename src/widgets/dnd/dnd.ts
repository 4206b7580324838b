/**
 * Drag and drop by mouse. Widgets take part by members of fixed names; the manager finds the source and the drop zones
 * among the widgets under the pointer and calls them.
 */
import { type AnyMap, now, publish, zorvquib } from "../../core/root";
import { dom, type Point } from "../dom";

/** Where the pointer is, and the widget that counts there. */
export interface DragPoint {
  hWin: Window;
  e: any;
  /** The element under the pointer. */
  node: any;
  /** In page coordinates. */
  pos: Point;
  /** The drag source, or the drop zone under the pointer. */
  widget?: any;
  /** What the source gives away, or what the zone has told. */
  data?: any;
}

/** One drag, from the press on. It stays until the next press. */
export interface DragContext {
  src: DragPoint;
  /** The latest move; absent before the first one. */
  tgt?: DragPoint;
  moveCount: number;
  last: Point;
  /** The time of the drag's start. */
  id?: number;
  action?: any;
  /** Whether the last move went right and down. */
  dir?: { x: boolean; y: boolean };
  getDirection(axis: "x" | "y"): boolean;
  getCtxtDragData(): any;
  getCtxtDropData(): any;
  /** The picture that the source has made for the drag. */
  avatar?: HTMLElement | null;
  /** From the pointer to the source's own avatar. */
  dragOffsets?: Point;
  /** A drop zone's own notes. */
  tgtData?: any;
}

/** What a widget with `draggable` may do with its drags. */
export interface DragSource {
  getDragAction?(ctxt: DragContext): any;
  /** The drag's data; `html` in it is markup that goes with the pointer. */
  getDragData?(ctxt: DragContext): any;
  /** An empty answer leaves the drag to the widgets around. */
  isDragValid?(ctxt: DragContext): any;
  /** True: a drag that this widget refuses is nobody's. */
  shouldDragBubble?(ctxt: DragContext): any;
  ondragstart?(ctxt: DragContext): void;
  ondragmove?(ctxt: DragContext): void;
  ondragend?(ctxt: DragContext): void;
  // The classes' own, which run first.
  _ondragstart?(ctxt: DragContext): void;
  _ondragmove?(ctxt: DragContext): void;
  _ondragend?(ctxt: DragContext): void;
}

/** What a widget with `dropZone` may do. Without the hooks its `allowingDrop` tells that a drag is over it. */
export interface DropZone {
  /** A zone without it is never entered. */
  allowDrop?(ctxt: DragContext): any;
  getDropData?(ctxt: DragContext): any;
  ondragenter?(ctxt: DragContext): void;
  ondragover?(ctxt: DragContext): void;
  ondragleave?(ctxt: DragContext): void;
  ondrop?(ctxt: DragContext): void;
  _ondragenter?(ctxt: DragContext): void;
  _ondragover?(ctxt: DragContext): void;
  _ondragleave?(ctxt: DragContext): void;
  _ondrop?(ctxt: DragContext): void;
}

/** The application object, as far as drags concern it. */
interface App {
  /** Answers whether it changed anything. */
  setInteractive?(on: boolean): unknown;
  isInVFInteractMode?: boolean;
}
const app = (): App | undefined => (globalThis as AnyMap).zorvApp;

let isDragging = false;
let avatar: HTMLElement | undefined;

/** The widget or the first one around it that passes. */
function findAround(widget: any, passes: (at: any) => unknown): any {
  let at = widget;
  while (at && !passes(at)) at = at.parent;
  return at || null;
}

function pointOf(hWin: Window, e: any): DragPoint {
  return { hWin, e, node: dom.eventTarget(hWin, e), pos: dom.getMousePosition(e, hWin) };
}

function newContext(src: DragPoint): DragContext {
  const ctxt: DragContext = {
    src,
    moveCount: 0,
    last: { ...src.pos },
    getDirection: (axis) => !!ctxt.dir?.[axis],
    getCtxtDragData: () => ctxt.src.data ?? {},
    getCtxtDropData: () => ctxt.tgt?.data ?? {},
  };
  return ctxt;
}

/** The innermost widget that takes the drag. */
function findSource(ctxt: DragContext): any {
  const { src } = ctxt;
  for (;;) {
    const widget = findAround(dom.findWidget(src.node), (at) => at.draggable);
    if (!widget) return null;
    if (widget.getDragAction) ctxt.action = widget.getDragAction(ctxt);
    src.widget = widget;
    src.data = widget.getDragData?.(ctxt);
    if (!widget.isDragValid || widget.isDragValid(ctxt)) return widget;
    if (app()?.isInVFInteractMode || widget.shouldDragBubble?.(ctxt) === true) return null;
    src.node = widget.domNode?.parentNode;
  }
}

/** The new target point. The zone that the drag is over stays the zone without being asked again. */
function targetOf(ctxt: DragContext, hWin: Window, event: any): DragPoint {
  const before = ctxt.tgt;
  const point = pointOf(hWin, event);
  point.data = before?.data;
  point.widget = findAround(
    dom.findWidget(point.node),
    (at) => at.dropZone && (at === before?.widget || at.allowDrop?.(ctxt) === true),
  );
  return point;
}

type Hook = Extract<keyof DragSource | keyof DropZone, `on${string}`>;

/** Answers whether the widget has such a hook. */
function call(widget: any, hook: Hook, ctxt: DragContext): boolean {
  const own = `_${hook}`;
  const hears = !!(widget[own] || widget[hook]);
  widget[own]?.(ctxt);
  widget[hook]?.(ctxt);
  return hears;
}

function callZone(zone: any, hook: "ondragenter" | "ondragleave" | "ondrop", ctxt: DragContext): void {
  if (!zone || call(zone, hook, ctxt)) return;
  const isOver = hook === "ondragenter";
  if (zone.set) zone.set("allowingDrop", isOver);
  else zone.allowingDrop = isOver;
}

function showAvatar(pos: Point, html?: string): void {
  if (!avatar) {
    avatar = document.createElement("div");
    avatar.className = "zorvquib-dnd-avatar";
    avatar.append(document.createElement("div"));
    avatar.firstElementChild!.className = "zorvquib-dnd-avatar-inner";
  }
  if (!avatar.isConnected) document.body.append(avatar);
  if (html) avatar.firstElementChild!.innerHTML = html;
  moveAvatar(pos);
  avatar.style.display = "block";
}

function moveAvatar({ x, y }: Point): void {
  avatar!.style.left = `${x}px`;
  avatar!.style.top = `${y}px`;
}

/** Whether the button that starts drags is down, and no other. */
const isHeld = ({ buttons, button }: MouseEvent) =>
  (buttons == null || buttons === 1 || dom.isIE9) && (button === 0 || button === 1 || dom.isIE8);

function onPress(event: MouseEvent): void {
  if (dom.isPrimaryMouseBtn(event)) dnd.startDragCheck(window, event);
}

function onCheckMove(event: MouseEvent): void {
  if (++dnd.ctxt!.moveCount < dnd.minMoves) return;
  dnd.stopDragCheck();
  // The release may have happened outside the page.
  if (isHeld(event)) dnd.startDrag(window, event);
}

function onCheckRelease(event: MouseEvent): void {
  if (!dom.isPrimaryMouseBtn(event)) return;
  dnd.stopDragCheck();
  dnd.ctxt = undefined;
}

/** The page itself drags pictures and selected text, and then tells of no more moves. */
function onPageDrag(event: DragEvent): void {
  if (findAround(dom.findWidget(event.target as Node), (at) => at.draggable)) event.preventDefault();
}

const onMove = (event: MouseEvent) => dnd.onDragMove(window, event);

function onRelease(event: MouseEvent): void {
  if (dom.isPrimaryMouseBtn(event)) dnd.stopDrag(window, event);
}

export const dnd = publish("zorvquib.dnd", {
  /** How many moves after the press start a drag; with 0 the press does. */
  minMoves: 3,
  ctxt: undefined as DragContext | undefined,
  /** What the application answered when the drag switched its interactive state off. */
  _changeAppStatus: undefined as unknown,

  enable(): void {
    if (zorvquib.dndEnabled) return;
    dom.attachEvent(document, "mousedown", onPress);
    zorvquib.dndEnabled = true;
  },

  disable(): void {
    zorvquib.dndEnabled = false;
    dom.detachEvent(document, "mousedown", onPress);
  },

  startDragCheck(hWin: Window, event: any): void {
    // The release of the last drag was lost outside the page.
    if (isDragging) dnd.stopDrag(hWin, event);
    dnd.ctxt = newContext(pointOf(hWin, event));
    if (!dnd.minMoves) {
      dnd.startDrag(hWin, event);
      return;
    }
    dom.attachEvent(document, "mousemove", onCheckMove);
    dom.attachEvent(document, "mouseup", onCheckRelease);
    dom.attachEvent(document, "dragstart", onPageDrag);
  },

  stopDragCheck(): void {
    dom.detachEvent(document, "mousemove", onCheckMove);
    dom.detachEvent(document, "mouseup", onCheckRelease);
    dom.detachEvent(document, "dragstart", onPageDrag);
  },

  startDrag(hWin: Window, event: any): void {
    const ctxt = dnd.ctxt!;
    ctxt.id = now();
    const source = findSource(ctxt);
    if (!source) return;
    call(source, "ondragstart", ctxt);
    dom.clearBrowserHighlights(hWin);
    dom.preventDefault(hWin, event);
    dom.attachEvent(document, "mousemove", onMove);
    dom.attachEvent(document, "mouseup", onRelease);
    isDragging = true;
    dnd._changeAppStatus = app()?.setInteractive?.(false);
    if (!source.ownAvatar) showAvatar(ctxt.src.pos, ctxt.src.data?.html);
  },

  onDragMove(hWin: Window, event: any): void {
    const ctxt = dnd.ctxt!;
    if (dom.isSafari) dom.clearBrowserHighlights(hWin);
    const before = ctxt.tgt?.widget;
    const point = targetOf(ctxt, hWin, event);
    const { pos, widget: zone } = point;
    ctxt.dir = { x: pos.x > ctxt.last.x, y: pos.y > ctxt.last.y };
    ctxt.last = { ...pos };
    ctxt.tgt = point;
    if (zone !== (before ?? null)) {
      callZone(before, "ondragleave", ctxt);
      if (zone) point.data = zone.getDropData?.(ctxt) ?? {};
      callZone(zone, "ondragenter", ctxt);
    }
    if (zone) call(zone, "ondragover", ctxt);
    const source = ctxt.src.widget;
    call(source, "ondragmove", ctxt);
    if (!source.ownAvatar) moveAvatar(pos);
  },

  stopDrag(hWin: Window, event: any): void {
    const ctxt = dnd.ctxt!;
    dom.detachEvent(document, "mousemove", onMove);
    dom.detachEvent(document, "mouseup", onRelease);
    isDragging = false;
    const source = ctxt.src.widget;
    try {
      ctxt.tgt = targetOf(ctxt, hWin, event);
      callZone(ctxt.tgt.widget, "ondrop", ctxt);
    } finally {
      // A drop that fails must leave neither the picture in the page nor the application out of use.
      try {
        call(source, "ondragend", ctxt);
      } finally {
        if (avatar) avatar.style.display = "none";
        if (dnd._changeAppStatus) app()?.setInteractive?.(true);
        dnd._changeAppStatus = undefined;
      }
    }
  },
});

dnd.enable();
