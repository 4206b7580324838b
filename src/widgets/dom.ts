/** The page: what engine it runs on, its events, the place of elements, their tree and the text selection. */
import { plainPixel } from "../core/density";
import { all } from "../core/registry";
import { publish, zorvquib } from "../core/root";
import { bufferedEvents } from "./bufferedEvents";
import { cssFeatures, htmlFeatures, readEngine, readOS } from "./engine";

type Maybe<T> = T | null | undefined;
type Listener = (this: any, event: any) => unknown;
export interface Point {
  x: number;
  y: number;
}
export interface Rect extends Point {
  w: number;
  h: number;
}

const page = globalThis as any;

const engine = readEngine({
  userAgent: navigator.userAgent,
  isIE: !!document.all,
  documentMode: page.document.documentMode,
  isEdgeMode: !!page.zorvConfig?.isEdgeModeEnabled,
  // A page of a device without touch may have the classes of touch events all the same.
  hasTouchEvents: "ontouchstart" in window,
});

/** The event given, else the one that the window is handling. */
const given = (hWin: Maybe<Window>, event: any) => event ?? (hWin ?? window).event;

/** The first node on the way up that passes. The way ends at `stopNode`, which is not looked at. */
function climb(node: any, includeSelf: unknown, stopNode: Maybe<Node>, passes: (at: any) => boolean): any {
  for (let at = includeSelf ? node : node?.parentNode; at && at !== stopNode; at = at.parentNode) {
    if (passes(at)) return at;
  }
  return null;
}

/** A length or scale as transforms take it. */
function transformText(kind: string, unit: string, x: any, y: any, z: any, force3d: unknown): string {
  const size = (value: any) => (typeof value === "string" && value.includes("%") ? value : `${value || 0}${unit}`);
  const is3d = (force3d || engine.isHWAccelerated) && !engine.isWinPhone;
  return is3d ? `${kind}3d(${size(x)},${size(y)},${size(z)})` : `${kind}(${size(x)},${size(y)})`;
}

/** Puts the node in the middle of the window's width, and that share of the free height below its top. */
function place(node: HTMLElement, share: number): void {
  const { w, h } = dom.windowDim();
  const { style } = node;
  const display = style.display;
  style.display = "block";
  const [width, height] = [node.clientWidth, node.clientHeight];
  style.display = display;
  style.left = `${(w - width) / 2 + window.scrollX}px`;
  style.top = `${Math.max(h - height, 0) * share + window.scrollY}px`;
}

export const dom = publish("zorvquib.dom", {
  ...engine,
  ...bufferedEvents,
  cssFeatures,
  htmlFeatures,
  MOUSE_BUTTON: { LEFT: 1, RIGHT: 2 },
  /** Name of the transition property in an engine → its end event. */
  transEndEvtNames: {
    WebkitTransition: "webkitTransitionEnd",
    MozTransition: "transitionend",
    OTransition: "oTransitionEnd",
    msTransition: "MSTransitionEnd",
    transition: "transitionend",
  },
  animationEndEvtNames: {
    WebkitAnimation: "webkitAnimationEnd",
    OAnimation: "oAnimationEnd",
    msAnimation: "MSAnimationEnd",
    MozAnimation: "animationend",
    animation: "animationend",
  },

  /** The device's system; what the browser doesn't tell is "Unknown". */
  getOSInfo: () => readOS(navigator.userAgent, navigator.appVersion),
  isMac: (): boolean => /mac/i.test(dom.getOSInfo().name),

  // Events

  attachEvent(node: EventTarget, type: string, listener: Listener, capture?: unknown): void {
    node.addEventListener(type, listener, !!capture);
  },

  detachEvent(node: Maybe<EventTarget>, type: string, listener: Listener, capture?: unknown): void {
    node?.removeEventListener(type, listener, !!capture);
  },

  /** Answers the listener that it registered, for `detachEvent`. */
  attachOneTimeEvent(node: EventTarget, type: string, callback: Listener, _handlerTable?: unknown): Listener {
    const listener: Listener = (event) => callback.call(node, event);
    node.addEventListener(type, listener, { once: true });
    return listener;
  },

  /** Follows the mouse over the whole page until its button is released. */
  attachMouseMoveEvents(onMove: Listener, onUp?: Maybe<Listener>): void {
    const release = (event: MouseEvent) => {
      document.removeEventListener("mousemove", onMove);
      document.removeEventListener("mouseup", release);
      onUp?.call(document, event);
    };
    document.addEventListener("mousemove", onMove);
    document.addEventListener("mouseup", release);
  },

  /** Hands the element's events to the widget, as long as it lives. Answers the listener, for `detachEvent`. */
  attachMarkupEvent(widgetId: string, node: EventTarget, type: string): Listener {
    const listener: Listener = (event) => dom.captureDomEvent(widgetId, type, window, event);
    node.addEventListener(type, listener);
    return listener;
  },

  captureDomEvent(widgetId: string, type: string, hWin: Window, event: any, config?: any): void {
    all[widgetId]?.captureDomEvent(type, hWin, event, config);
  },

  eventTarget: (hWin?: Maybe<Window>, event?: any): any => given(hWin, event)?.target,

  preventDefault(hWin?: Maybe<Window>, event?: any): void {
    given(hWin, event)?.preventDefault();
  },

  stopPropogation(hWin?: Maybe<Window>, event?: any): void {
    given(hWin, event)?.stopPropagation();
  },

  ctrlKey: (hWin?: Maybe<Window>, event?: any): boolean => !!given(hWin, event)?.ctrlKey,
  shiftKey: (hWin?: Maybe<Window>, event?: any): boolean => !!given(hWin, event)?.shiftKey,
  metaKey: (hWin?: Maybe<Window>, event?: any): boolean => !!given(hWin, event)?.metaKey,
  /** The platform's command key: meta on a Mac, control elsewhere. */
  isMetaKey: (hWin?: Maybe<Window>, event?: any): boolean =>
    dom.isMac() ? dom.metaKey(hWin, event) : dom.ctrlKey(hWin, event),

  /** One of `MOUSE_BUTTON`. */
  getButton: (hWin?: Maybe<Window>, event?: any): number => (given(hWin, event)?.button === 2 ? 2 : 1),
  isPrimaryMouseBtn: (event?: any, hWin?: Maybe<Window>): boolean => dom.getButton(hWin, event) === 1,

  /** In page coordinates. */
  getMousePosition(event?: any, hWin?: Maybe<Window>): Point {
    const { pageX, pageY } = given(hWin, event);
    return { x: pageX, y: pageY };
  },

  /** The event itself when it is none of touches. */
  firstTouch(hWin?: Maybe<Window>, event?: any): any {
    const at = given(hWin, event);
    return at?.touches?.[0] ?? at;
  },

  firstChangedTouch(hWin?: Maybe<Window>, event?: any): any {
    const at = given(hWin, event);
    return at?.changedTouches?.[0] ?? at;
  },

  // Geometry and window

  /** The node's rectangle in the viewport, or on the page; all 0 when it has none. */
  position(node: Maybe<Node>, withScroll?: unknown): Rect {
    const box = (node as Maybe<Element>)?.getBoundingClientRect?.();
    if (!box) return { x: 0, y: 0, w: 0, h: 0 };
    const { left, top, width, height } = box;
    if (!withScroll) return { x: left, y: top, w: width, h: height };
    return { x: left + window.scrollX, y: top + window.scrollY, w: width, h: height };
  },

  /** How far the node lies from the reference, the page's body by default, in whole pixels. */
  delta(node: Maybe<Node>, reference?: Maybe<Node>): Point {
    const [at, from] = [dom.position(node), dom.position(reference ?? document.body)];
    return { x: Math.round(at.x - from.x), y: Math.round(at.y - from.y) };
  },

  /** The window's size in pixels of the page. */
  windowDim: (): { w: number; h: number } => ({ w: window.innerWidth, h: window.innerHeight }),

  center: (node: HTMLElement): void => place(node, 1 / 2),
  bottomCenter: (node: HTMLElement): void => place(node, 1),

  getHorizontalScroll: (): number => window.scrollX,
  getVerticalScroll: (): number => window.scrollY,
  getMaxScrollHeight: (): number => dom.windowDim().h - 22 * plainPixel(),
  isLandscape: (): boolean => !engine.supportsTouches || Math.abs(window.orientation) === 90,

  /** Moves the node by its transform; `extra` is further transform text. */
  translate(node: HTMLElement, x?: any, y?: any, z?: any, extra?: string | null, force3d?: unknown): void {
    const move = dom.createTranslateString(x, y, z, force3d);
    node.style.transform = extra ? `${move} ${extra}` : move;
  },

  /** Numbers are pixels; texts may hold percentages. */
  createTranslateString: (x?: any, y?: any, z?: any, force3d?: unknown): string =>
    transformText("translate", "px", x, y, z, force3d),

  createScaleString: (x?: any, y?: any, z?: any, force3d?: unknown): string =>
    transformText("scale", "", x, y, z, force3d),

  // Element tree

  /** The widget whose markup holds the node; undefined when that widget is gone. */
  findWidget(node: Maybe<Node>): any {
    const root = climb(node, true, null, (at) => at.zorvquibId != null);
    return root && all[root.zorvquibId];
  },

  findAncestorByAttr(
    node: Maybe<Node>,
    attribute: string,
    includeSelf?: unknown,
    stopNode?: Maybe<Node>,
  ): { node: any; value: string } | null {
    const found = climb(node, includeSelf, stopNode, (at) => at.hasAttribute?.(attribute));
    return found && { node: found, value: found.getAttribute(attribute) };
  },

  findAncestorByName(node: Maybe<Node>, tagName: string, includeSelf?: unknown, stopNode?: Maybe<Node>): any {
    const name = tagName.toLowerCase();
    return climb(node, includeSelf, stopNode, (at) => at.nodeName.toLowerCase() === name);
  },

  contains(ancestor: Maybe<Node>, node: Maybe<Node>, includeSelf?: unknown, stopNode?: Maybe<Node>): boolean {
    const end = stopNode === ancestor ? null : stopNode;
    return !!ancestor && climb(node, includeSelf, end, (at) => at === ancestor) !== null;
  },

  /** Puts the new node where the old one is. */
  replace<N extends Maybe<Node>>(oldNode: Maybe<Node>, newNode: N): N {
    if (newNode) oldNode?.parentNode?.replaceChild(newNode, oldNode);
    return newNode;
  },

  removeNode(id: string): HTMLElement | undefined {
    const node = document.getElementById(id);
    if (!node?.parentNode) return undefined;
    node.remove();
    return node;
  },

  /** Makes the links inside the node open through the host, never in the page's own place. */
  redirectUrlToFormWrapper(node: Element): void {
    for (const link of node.querySelectorAll<HTMLAnchorElement & { openWithFormWrapper?: true }>("a")) {
      if (link.openWithFormWrapper) continue;
      link.openWithFormWrapper = true;
      const open = (event: Event) => {
        event.preventDefault();
        // The link's own address: the element hit may be an image or a word inside it.
        if (link.href) page.FormWrapper?.openPage(link.href.replaceAll(" ", "%20"));
      };
      link.addEventListener("click", open, true);
    }
  },

  // Text selection

  clearBrowserHighlights(hWin?: Maybe<Window>): void {
    const selection = (hWin ?? window).getSelection();
    if (selection && !selection.isCollapsed) selection.removeAllRanges();
  },

  /** Whether text inside the node can be selected. */
  toggleSelection(node: HTMLElement, allow: unknown): void {
    node.setAttribute("unselectable", allow ? "off" : "on");
    node.classList.toggle("unselectable", !allow);
    node.onselectstart = () => !!allow;
    if (!allow) dom.clearBrowserHighlights();
  },

  setCaret(input: HTMLInputElement | HTMLTextAreaElement, position: number): void {
    input.focus();
    input.setSelectionRange(position, position);
  },

  setInputSelection(input: HTMLInputElement | HTMLTextAreaElement): void {
    input.focus();
    input.select();
  },

  /** Selects all that the node holds, and nothing else. */
  setElementSelection(node: Node): void {
    window.getSelection()?.selectAllChildren(node);
  },
});

zorvquib.PositionType = null;
