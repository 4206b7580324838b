/** Shows one view at a time, in one of two pages, and tells the controllers when their views come and go. */

import { mix, scriptClass } from "../../core/classes";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";

export type PageSlot = "node1" | "node2";

/** What a view's controller may want to know. `arg` is what came with the content. */
export interface ViewHooks {
  beforeViewHidden?(arg?: unknown): void;
  beforeViewVisible?(arg?: unknown): void;
  afterViewHidden?(arg?: unknown): void;
  afterViewVisible?(arg?: unknown): void;
}

/** The current page and the one that takes the next view. */
export interface Pages {
  current: HTMLElement;
  next: HTMLElement;
  nextSlot: PageSlot;
}

const WHOLE = { containerNode: "100%", node1: "100%", node2: "100%" };

/** The views belong to their controllers: the switcher only takes them in and out. */
@scriptClass("zorvquib.android.ui.ViewSwitcher")
export class ViewSwitcher extends mix(Container, _HasLayout) {
  override layoutConfig: LayoutConfig | undefined = { h: WHOLE, w: WHOLE };
  sliderNode?: HTMLElement;
  node1?: HTMLElement;
  node2?: HTMLElement;
  /** Holds what lies over the pages. */
  overlayNode?: HTMLElement;
  /** The current view's slot; absent before the first switch. */
  _curSlot?: PageSlot;

  override markupString =
    `<div id="{@id}" class="zorvquib-AndroidSwitcher {@cssClass}" style="{@cssText}">` +
    `<div class="switch-slider"><div class="switch-page"></div><div class="switch-page"></div></div>` +
    `<div class="overlay"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    containerNode: slot(),
    sliderNode: slot(0),
    node1: slot(0, 0),
    node2: slot(0, -1),
    overlayNode: slot(-1),
  };
  override markupMethods = Box.prototype.markupMethods;

  override postBuildRendering(): boolean | void {
    if (this._curSlot) this.stackViews(this._curSlot);
    return super.postBuildRendering();
  }

  override doLayout(): void {
    for (const slot of ["node1", "node2"]) this.setSlotDimensions(slot, this.height, this.width);
    super.doLayout();
  }

  /** What lies over the pages takes no room from them. */
  override setSlotDimensions(slot: string, height?: string, width?: string): void {
    if (slot !== "overlayNode") super.setSlotDimensions(slot, height, width);
  }

  getSlots(): Pages {
    const isFirst = (this._curSlot ?? "node1") === "node1";
    const [current, next] = isFirst ? [this.node1, this.node2] : [this.node2, this.node1];
    return { current: current!, next: next!, nextSlot: isFirst ? "node2" : "node1" };
  }

  getCurrentView(): any {
    const slot = this._curSlot ?? "node2";
    return this.children?.find((child) => child.slot === slot);
  }

  getViewController(view: any): ViewHooks | undefined {
    return view.controller ?? view;
  }

  prepareNewView(view: any, slot: string): void {
    view.set("height", this.height);
    view.set("width", this.width);
    view.set("visible", true);
    view.slot = slot;
  }

  switchView(view: any, arg?: unknown): void {
    const old = this.getCurrentView();
    if (view === old) return;
    const oldController = old && this.getViewController(old);
    const controller = this.getViewController(view);
    oldController?.beforeViewHidden?.(arg);
    const { nextSlot } = this.getSlots();
    this.prepareNewView(view, nextSlot);
    controller?.beforeViewVisible?.(arg);
    try {
      this.addChildren([view]);
    } catch (error) {
      // The old view is still there to work with.
      this.takeOut(view);
      throw error;
    }
    if (old) {
      this.takeOut(old);
      oldController?.afterViewHidden?.(arg);
    }
    controller?.afterViewVisible?.(arg);
    this.stackViews(nextSlot);
    this.afterSwitch(view);
  }

  /** Puts a view in another's place, whichever page that is in. Without `keepOld` the replaced one ends. */
  replaceView(view: any, old: any, keepOld?: boolean): any {
    if (!old || !this.children?.includes(old)) return undefined;
    const { slot } = old;
    for (const one of new Set([view, old])) {
      if (!this.children.includes(one)) continue;
      this.takeOut(one);
      if (!keepOld && one !== view) one.destroy();
    }
    this.prepareNewView(view, slot);
    this.addChildren([view]);
    return view;
  }

  stackViews(slot: PageSlot): void {
    for (const name of ["node1", "node2"] as const) {
      const page = this[name];
      if (page) page.style.zIndex = name === slot ? "3" : "1";
    }
  }

  afterSwitch(view: any): void {
    this._curSlot = view.slot;
  }

  takeOut(view: any): void {
    this.removeChildren(view);
    view.unrender?.();
  }
}
