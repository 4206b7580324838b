/** Shows a panel stack of the document in a small window that points at the unit which opened it. */

import { type Class, isDescendant, mix, scriptClass } from "../core/classes";
import type { ObjEvent } from "../core/Obj";
import type { Subscription } from "../core/publisher";
import { all } from "../core/registry";
import type { AnyMap } from "../core/root";
import { page } from "../host/page";
import type { UnitDefinition, UnitNode } from "../models/document";
import type { AnyDocModel } from "../models/ViewerDocModel";
import { _HasBuilder } from "../widgets/_HasBuilder";
import { css } from "../widgets/css";
import { _HasPopup } from "../widgets/mixins/_HasPopup";
import { _IsAnchorable } from "../widgets/popup/_IsAnchorable";
import { infoWindowAround } from "../widgets/popup/_IsPopup";
import { anchorOwner, PLACEMENT } from "../widgets/popup/anchoring";
import { Popup } from "../widgets/popup/Popup";
import { listenFor } from "../widgets/popup/pageListener";
import { EDGE_GAP } from "../widgets/popup/placing";
import { slot } from "../widgets/slot";
import { touchManager } from "../widgets/touch/touchManager";
import { enlargePictures } from "./units/images";

/** Pixels around the panel stack inside the window. */
const INSET = 1;
/** A window with a life of its own inside a grid's cell; touches on it are meant for it. */
const FOREIGN_WINDOW = ".heatmap-infobox";

const isElement = (thing: unknown): thing is HTMLElement => thing instanceof Element;

/** The formats of a stack that say where it stands. Those with a title have left them to their frame. */
const placesOf = ({ fmts }: UnitDefinition): AnyMap[] => [fmts, fmts?.["p_fmts"]].filter(Boolean) as AnyMap[];

/** The place that the document's author gave the panel stack: the window puts the stack into its own corner. */
export function authoredPlace(defn: UnitDefinition): { left?: string; top?: string } {
  const { left, top } = Object.assign({}, ...placesOf(defn)) as { left?: string; top?: string };
  return (defn["_place"] ??= { left, top });
}

/** Ids of widgets that hold something. One that was destroyed meanwhile no longer does. */
class Locks {
  private readonly ids = new Set<string>();
  constructor(ids?: Iterable<string> | null) {
    for (const id of ids ?? []) this.ids.add(id);
  }
  add({ id }: { id: string }): void {
    this.ids.add(id);
  }
  remove({ id }: { id: string }): void {
    this.ids.delete(id);
  }
  list(): string[] {
    for (const id of this.ids) if (!all[id]) this.ids.delete(id);
    return [...this.ids];
  }
}

@scriptClass("zorvquib.DocInfoWindow")
export class DocInfoWindow extends mix(Popup as Class<Popup>, _HasBuilder, _IsAnchorable, _HasPopup) {
  static PLACEMENT = PLACEMENT;

  declare model: AnyDocModel;
  /** Id and key of the panel stack. */
  psId = "";
  psKey = "";
  override anchorOrientation = "h";
  override anchorOffset = 1;
  override boundaryNodeName = "boundary";
  override popupNodeName = "infoNode";
  override baseTipClass = "zorvquib-DocInfoWindow-tip";
  override tipNodeColor = "";
  override closeOnClick = true;
  /** The element within which the window is placed. */
  boundary: HTMLElement | null = null;
  infoNode?: HTMLElement;
  /** It fills a dialog and has no place of its own. */
  isFullScreen = false;
  /** Its content is written anew when it opens. */
  isOutOfDate = false;
  /** Ids of widgets that hold the window open, given at the construction. */
  autoCloseLocks: string[] | null = null;
  autoScrollCloseLocks: string[] | null = null;
  declare private closeLocks: Locks;
  declare private scrollLocks: Locks;
  private stopListening?: () => void;
  private touches?: Subscription;
  private settings?: AnyMap | null;

  override markupString =
    `<div class="zorvquib-DocInfoWindow-wrapper"><div id="{@id}" class="zorvquib-DocInfoWindow quib-theme-light {@cssClass}"></div>` +
    `<div class="zorvquib-DocInfoWindow-tip top"></div><div class="zorvquib-DocInfoWindow-curtain"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    infoNode: slot(0),
    containerNode: slot(0),
    tipNode: slot(1),
    curtainNode: slot(2),
  };

  override postCreate(): void {
    super.postCreate?.();
    this.closeLocks = new Locks(this.autoCloseLocks);
    this.scrollLocks = new Locks(this.autoScrollCloseLocks);
    this.model.attachEventListener("infoWindowAwaited", this.id, "followChoice");
  }

  /** The panel stack's node alone. */
  override getChildren(): UnitNode[] {
    const node = this.getStackNode();
    return node ? [node] : [];
  }

  private getStackNode(): UnitNode | undefined {
    return this.model.getLayoutDataCache(this.model.getCurrentLayoutKey())?.[this.psId];
  }

  override preBuildRendering(): boolean | void {
    const defn = this.getStackNode()?.defn;
    if (defn) {
      authoredPlace(defn);
      for (const formats of placesOf(defn)) Object.assign(formats, { left: `${INSET}px`, top: `${INSET}px` });
      const border = placesOf(defn).find((formats) => formats["border"])?.["border"];
      this.tipNodeColor = /^\s*\S+\s+\S+\s+(.+?)\s*$/.exec(border ?? "")?.[1] ?? "";
    }
    this.visible = true;
    return super.preBuildRendering();
  }

  /** On a phone the window stands outside of the layout. */
  override postBuildDom(): void {
    super.postBuildDom?.();
    enlargePictures(this.domNode!, this.model.getCurrentLayoutDef?.());
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (!this.closeOnClick) this.curtainNode!.style.display = "none";
    return result;
  }

  /** Whoever renders the window means to show it. */
  override afterRender(): void {
    super.afterRender();
    this.open(this.opener, this.settings);
  }

  override open(opener: any, settings?: AnyMap | null): void {
    if (!this.hasRendered) {
      this.opener = opener;
      this.settings = settings;
      this.render();
      return;
    }
    this.settings = undefined;
    this.showFirstPanel();
    super.open(opener, { ...settings, lockIW: anchorOwner(settings?.["anchor"] ?? this.anchor) });
    this.domNode!.style.setProperty("--layer", `${chainFrom(this.lockIW).length}`);
    this.hideWhileAwaited();
    refreshFilterPanels(this);
    this.listen();
  }

  override close(arg?: any): void {
    if (this.isAutoCloseLocked()) return;
    this.leave();
    super.close(arg);
    this.clearAnchorHilites();
    this.stopListening?.();
  }

  /** What comes first when it closes, by itself or with the dialog around it. */
  leave(): void {
    finishInputIn(this);
    this.model.raiseEvent({ name: "infoWindowClosed", psKey: this.psKey });
  }

  /** Closes it with all that was opened from it. */
  closeWithAll(): void {
    this.closeOpened();
    this.close();
  }

  private closeOpened(): void {
    for (const id of this.getCloseLocks()) {
      const opened = all[id];
      if (opened instanceof DocInfoWindow) opened.closeWithAll();
      else opened.close?.();
    }
  }

  /** Whether the anchor lies in this window or in one that was opened through it: people come back, and the others close. */
  comeBack(anchor: any): boolean {
    const isHere = chainFrom(anchorOwner(anchor)).includes(this);
    if (isHere) this.closeOpened();
    return isHere;
  }

  closeOnTablet(): void {
    this.close();
    if (!this.visible) this.forgetTouches();
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.stopListening?.();
    this.forgetTouches();
    super.destroy(keepDom);
  }

  /** The widget that the window points at lights up what was touched on it. */
  clearAnchorHilites(): void {
    const owner = anchorOwner(this.anchor);
    if (!owner?.clearHilites) return;
    owner.clearHilites(owner.hiliteKey);
    owner.hiliteKey = undefined;
  }

  /** The choice that the window has opened for was made, or not. */
  followChoice({ psKey, isHeld }: ObjEvent): void {
    if (psKey !== this.psKey || !this.visible) return;
    if (!this.hideWhileAwaited() && !isHeld) this.closeWithAll();
  }

  private hideWhileAwaited(): boolean {
    const isAwaited = !!this.model.awaitedWindows?.has(this.psKey);
    css.toggleClass(this.domNode!, "awaited", isAwaited);
    return isAwaited;
  }

  // Place

  /** The window is as large as what it holds, as far as the page has room. */
  override prepareAnchor(): void {
    const [content] = this.children ?? [];
    if (this.boundary) content?.limitHeight?.(this.boundary.clientHeight - 2 * (EDGE_GAP + INSET));
    const node: HTMLElement | undefined = content?.dimNode ?? content?.domNode;
    if (!node) return;
    const { offsetWidth, offsetHeight } = node;
    this.infoNode!.style.width = `${offsetWidth + 2 * INSET}px`;
    this.infoNode!.style.height = `${offsetHeight + 2 * INSET}px`;
  }

  override nudge(): void {
    // What it holds measures itself: only now it is there again.
    if (this.isOutOfDate) all[this.psId]?.refresh?.();
    this.isOutOfDate = false;
    this.place();
    this.model.raiseEvent({ name: "infoWindowRendered", id: this.id });
  }

  /** The anchor may have moved: one that is an element is measured again. */
  override monitorWindow(): void {
    if (this.visible) this.place(isElement(this.anchor));
  }

  private place(measuresAnchor?: boolean): void {
    if (this.isFullScreen) return;
    // Without an anchor the window stands in the middle, or where its author put it.
    this.anchor ??= this.boundary;
    if (!isElement(this.anchor)) this.anchorPosition ??= rectangleOf(this.anchor);
    this.positionDialog(measuresAnchor);
  }

  // What holds the window open

  registerLock(widget: { id: string }): void {
    this.closeLocks.add(widget);
  }
  releaseLock(widget: { id: string }): void {
    this.closeLocks.remove(widget);
  }
  isAutoCloseLocked(): boolean {
    return this.closeLocks.list().length > 0;
  }
  getCloseLocks(): string[] {
    return this.closeLocks.list();
  }
  registerScrollLock(widget: { id: string }): void {
    this.scrollLocks.add(widget);
  }
  releaseScrollLock(widget: { id: string }): void {
    this.scrollLocks.remove(widget);
  }
  isAutoScrollCloseLocked(): boolean {
    return this.scrollLocks.list().length > 0;
  }

  /** For the units inside, whose menus find the nearest widget that opens them. */
  openPopupMenu(name: string, config?: object): void {
    this.openPopup(name, config);
  }

  private showFirstPanel(): void {
    const stack = all[this.psId];
    if (!stack?.defn?.sfp || !stack.selectedIdx) return;
    const former = stack.getSelectedPanel?.();
    stack.switchToPanel(0, 0);
    former?.set("selected", false);
  }

  private listen(): void {
    if (page.zorvApp?.isTablet?.()) {
      this.touches ??= touchManager.attachEventListener("touchesBegin", this.id, "closeForTouchElsewhere");
    }
    if (this.stopListening) return;
    const stops = [
      listenFor(this, document, "wheel", "closeForScroll"),
      // Scrolling elements keep the event to themselves.
      listenFor(this, document, "scroll", "closeForScroll", true),
    ];
    this.stopListening = () => {
      for (const stop of stops) stop();
      this.stopListening = undefined;
    };
  }

  private forgetTouches(): void {
    this.touches?.clear();
    this.touches = undefined;
  }

  closeForTouchElsewhere({ touch }: { touch?: { target: any } }): void {
    const target = touch?.target;
    if (!this.visible || this.isAutoCloseLocked() || page.zorvApp?.hasOpenDialog?.()) return;
    if (isElement(target) && (this.infoNode?.contains(target) || target.closest(FOREIGN_WINDOW))) return;
    this.closeOnTablet();
  }

  closeForScroll({ target }: Event): void {
    if (!this.visible || !this.autoCloses || this.isAutoScrollCloseLocked()) return;
    if (isElement(target) && (this.domNode?.contains(target) || this.isWithinParentWidget(target))) return;
    this.close();
  }
}

/** What was just counted or typed in there is an edit: nobody may ever see the next widget in its place. */
export function finishInputIn(around: object): void {
  for (const widget of Object.values(all)) if (widget.finishInput && isDescendant(around, widget)) widget.finishInput();
}

/** The window around the widget, the one that it was opened from, and so on. */
function chainFrom(widget: any): DocInfoWindow[] {
  const chain: DocInfoWindow[] = [];
  for (let at = infoWindowAround(widget); at; at = (at as DocInfoWindow).lockIW) chain.push(at as DocInfoWindow);
  return chain;
}

/** Graphs hand over a record of what was touched. */
function rectangleOf({ x = 0, y = 0, w = 0, h = 0 }: AnyMap) {
  const size = (value: unknown) => (typeof value === "number" ? value : 0);
  return { x: size(x), y: size(y), w: size(w), h: size(h) };
}

/** Their selectors show the choices that hold by now. */
function refreshFilterPanels(widget: any): void {
  for (const child of widget.children ?? []) {
    if (child.defn?.ifp && child.isPanelStack) child.refresh();
    else refreshFilterPanels(child);
  }
}
