/** Lets a widget open popups, which it names by a member, by a class or by a configuration. */
import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import { ref } from "../../core/registry";
import type { AnyMap } from "../../core/root";

const isAlive = (object: any) => !object.destroyed;

/** Gives a popup, rendered or not, its place among the container's children. */
function adoptChild(container: any, popup: any): void {
  const former = popup.parent;
  const at = former?.children?.indexOf(popup) ?? -1;
  if (at >= 0) {
    // Its element moves on, so the former parent must not take it out of the page.
    former.children.splice(at, 1);
    former.unlink([popup]);
  }
  container.addChildren(popup);
  if (popup.hasRendered) container.runHandlers("childRenderingChange", popup);
}

/** Puts the element of a popup, or one that it will replace, into the slot of an owner that has no children. */
function placeInSlot(slot: HTMLElement, popup: any): void {
  let node = popup.domNode ?? popup.placeholder;
  if (typeof node === "string") node = document.getElementById(node);
  if (!node) node = popup.placeholder = document.createElement("span");
  if (node.parentNode !== slot) slot.append(node);
}

export const _HasPopup = defineMixin(
  "zorvquib._HasPopup",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** The popup that was opened last. */
      _lastOpened: any = null;

      /** Opens a popup for this widget. One named by a member is made at the first opening and kept in the member. */
      openPopup(given: any, config?: AnyMap | null): void {
        const self = this as AnyMap;
        const member = typeof given === "string" && given && !given.includes(".") && self[given] ? given : "";
        const popup = ref(member ? self[member] : given);
        if (!popup?.open) return;
        if (member) self[member] = popup;
        this.adoptPopup(popup);
        try {
          popup.open(this, config);
        } catch (error) {
          console.error(`Error opening popup: ${error}`);
        }
        this._lastOpened = popup;
      }

      /** Closes the popup that was opened last, if it is still open. */
      closePopup(): void {
        const popup = this._lastOpened;
        if (!popup?.visible || !popup.close) return;
        popup.close();
        this._lastOpened = null;
      }

      adoptPopup(popup: any): void {
        const self = this as AnyMap;
        // Menus are new at each opening and end when they close: a long-lived host would collect them.
        this.disposables = this.disposables.filter(isAlive);
        if (self.children?.some((child: any) => child.destroyed)) self.children = self.children.filter(isAlive);
        if (popup.disposable !== false && !this.disposables.includes(popup)) this.addDisposable(popup);
        const slot = popup.slot && self[popup.slot];
        if (!slot || popup.parent === this) return;
        if (self.addChildren) adoptChild(this, popup);
        else placeInSlot(slot, popup);
      }
    },
);
