/** A widget with children, whose elements it keeps in named slots of its own and in the order of the children. */
import { _HasChildren } from "../core/_HasChildren";
import { mix, type Props, scriptClass } from "../core/classes";
import { publisher } from "../core/publisher";
import { all } from "../core/registry";
import type { AnyMap } from "../core/root";
import { Widget } from "./Widget";

@scriptClass("zorvquib.Container")
export class Container extends mix(Widget, _HasChildren) {
  defaultChildSlot = "containerNode";
  containerNode?: HTMLElement;
  preserveChildDomOrder = true;
  /** Children are disabled and enabled together with the container. */
  shouldPropagateEnabled = false;
  /** Ids of the children that the container has disabled and will enable again. */
  declare _disabledChildren: string[];
  /** Children are being rendered one after another, and none behind them has an element yet. */
  _appendsElements = false;

  static override enabledMarkupMethod(this: any, isFirstPaint?: boolean): void {
    Widget.enabledMarkupMethod.call(this, isFirstPaint);
    if (!this.shouldPropagateEnabled) return;
    if (this.enabled) this.enableChildren();
    else this.disableChildren(this.children);
  }

  override init(props?: Props): void {
    super.init(props);
    this._disabledChildren = [];
    this.attachEventListener("addChild", this.id, "disableAddedChildren");
    if (this.children) this.initChildren();
    if (!this.parent || this.parent.hasInitBindings) this.initBindings();
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    if (this.children) this.destroyChildren(true);
    if (this.bindings) this.destroyBindings();
    super.destroy(keepDom);
  }

  override unrender(keepDom?: boolean): void {
    const children = this.children ?? [];
    // Their elements leave the page inside the container's element.
    for (let n = children.length - 1; n >= 0; n--) children[n].unrender?.(true);
    super.unrender(keepDom);
  }

  override postBuildRendering(): boolean | void {
    if (super.postBuildRendering() === false) return false;
    this.renderChildren();
    return true;
  }

  renderChildren(): void {
    if (this.children) this.renderInOrder(this.children);
  }

  /**
   * Children that are rendered already move into their slots, which may be new. One without a slot stays where it is (an
   * open popup, say) unless it was just added.
   */
  renderInOrder(children: any[], areAdded = false): void {
    const first = this.children!.indexOf(children[0]);
    this._appendsElements = !this.children!.some((child, index) => index >= first && child.domNode);
    try {
      for (const child of children) {
        if (this.childRenderCheck(child)) child.render();
        else if (child.hasRendered && (areAdded || this.slotFor(child))) {
          this.runHandlers("childRenderingChange", child);
        }
      }
    } finally {
      this._appendsElements = false;
    }
  }

  childRenderCheck(child: any): boolean {
    return !!child && !child.hasRendered && !!this.slotFor(child);
  }

  /** One child given by itself is rendered by the caller, the children of a list at once. */
  override addChildren(given: any, position?: number, silent?: boolean): any {
    const made = super.addChildren(given, position, silent);
    if (Array.isArray(made)) this.childRenderOnAddCheck(made);
    return made;
  }

  childRenderOnAddCheck(children: any[]): void {
    if (this.hasRendered && children.length) this.renderInOrder(children, true);
  }

  override removeChildren(child?: any, silent?: boolean): number {
    const removed = child ? [child] : (this.children ?? []);
    for (let n = removed.length - 1; n >= 0; n--) {
      const { domNode } = removed[n];
      if (domNode && domNode.parentNode === this.slotFor(removed[n])) domNode.remove();
    }
    return super.removeChildren(child, silent);
  }

  /** A child has built its element: it gets its place in its slot. */
  _onchildRenderingChange(child: any): void {
    const { domNode } = child;
    if (!domNode) return;
    const slot = this.slotFor(child);
    if (!slot) domNode.remove();
    else if (domNode.parentNode === slot) return;
    else slot.insertBefore(domNode, this.preserveChildDomOrder ? this.elementAfter(child, slot) : null);
    this.checkChildrenRendered();
  }

  checkChildrenRendered(): void {
    if (!publisher.hasSubs(this.id, "childrenRendered")) return;
    if (this.children?.every((child) => child.domNode)) this.raiseEvent({ name: "childrenRendered" });
  }

  /** Sets the property of every child to the container's value. */
  propagateChildProps(name: string): void {
    for (const child of this.children ?? []) child.set(name, (this as AnyMap)[name]);
  }

  disableAddedChildren({ value }: { value: any[] }): void {
    if (this.shouldPropagateEnabled && !this.enabled) this.disableChildren(value);
  }

  disableChildren(children: any[] = []): void {
    for (const child of children) {
      if (!child.enabled) continue;
      this._disabledChildren.push(child.id);
      child.set("enabled", false);
    }
  }

  enableChildren(): void {
    const ids = this._disabledChildren;
    this._disabledChildren = [];
    for (const id of ids) if (all[id]?.parent === this) all[id].set("enabled", true);
  }

  slotFor(child: any): HTMLElement | undefined {
    return (this as AnyMap)[child.slot || this.defaultChildSlot];
  }

  /** The element of the nearest later child in the same slot. */
  elementAfter(child: any, slot: HTMLElement): HTMLElement | null {
    const children = this.children ?? [];
    if (this._appendsElements) return null;
    for (let n = children.indexOf(child) + 1; n < children.length; n++) {
      const { domNode } = children[n];
      if (domNode && domNode.parentNode === slot) return domNode;
    }
    return null;
  }
}
