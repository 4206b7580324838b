/** Lets a unit of a document lead to an address, to another report or document, or open an information window. */
import { type Class, defineMixin, findAncestor } from "../../../core/classes";
import { page } from "../../../host/page";
import type { DataNode, UnitNode } from "../../../models/document";
import type { AnyDocModel } from "../../../models/ViewerDocModel";
import type { DomEvent } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import type { Widget } from "../../../widgets/Widget";
import type { LinkItem } from "./_HasDrillLinks";
import { defaultLink } from "./defaultLink";

/** What a unit brings. */
interface Unit extends Widget {
  node?: UnitNode;
  model?: AnyDocModel;
  controller?: any;
  isEditing?: boolean;
  drillLinkItems?: LinkItem[];
  getAnchor?(): HTMLElement | undefined;
  update?(node?: any): any;
  _onclick?(event?: DomEvent): boolean | void;
}

/** Milliseconds from the click until the link is followed, in which the unit may think better of it. */
const CLICK_DELAY = 200;
/** One link of the page at a time. */
let isFollowing = false;

export const _HasDocLink = defineMixin(
  "zorvquib._HasDocLink",
  <S extends Class<Unit>>(Super: S) =>
    class extends Super {
      declare model: AnyDocModel;
      url = "";
      /** Name of the window that shows the link's target. */
      target = "";
      /** False while the target can't be reached. */
      linkEnabled = true;
      /** Key of the panel stack that opens as an information window. */
      ifw = "";
      /** Set during the delay after a click, it drops that click. */
      cancelDocLink = false;

      override update(node?: any): any {
        const { data, defn } = node ?? {};
        this.url = data?.url || defn?.url || "";
        if (defn?.target) this.target = defn.target;
        if (defn?.ifw) this.ifw = defn.ifw;
        return super.update?.(node);
      }

      override postBuildRendering(): boolean | void {
        const { id, target } = this;
        if (this.url || this.ifw) css.addClass(this.domNode, "hasLink");
        const url = this.findAddress();
        // During a swipe the current layout is still the one that is left. Information windows stand in none.
        const layout = findAncestor(this, "addLinkInfo") ?? this.controller?.view?.getCurrentLayout?.();
        if (url) layout?.addLinkInfo?.(id, { url, target, src: this });
        this.showMask();
        return super.postBuildRendering();
      }

      setLinkEnabled(flag: boolean): void {
        this.linkEnabled = flag;
        this.showMask();
      }

      hasActiveLink(): boolean {
        return this.linkEnabled && !!(this.getLinkUrl() || this.hasTargetObject());
      }

      override _onclick(event?: DomEvent): boolean | void {
        if (super._onclick?.(event) === false) return false;
        // An address in the unit's text leads elsewhere, and is followed by itself.
        if (isFollowing || event?.e?.target?.closest?.(":any-link")) return;
        isFollowing = true;
        // Not tied to this unit: should it go meanwhile, the other links must work again.
        setTimeout(() => {
          isFollowing = false;
          const isDropped = this.cancelDocLink || this.destroyed;
          this.cancelDocLink = false;
          if (!isDropped) this.followLink();
        }, CLICK_DELAY);
      }

      followLink(): void {
        const { model, ifw } = this;
        if (!this.linkEnabled || this.isEditing) return;
        if (ifw) {
          model.showInfoWin(ifw, this.getAnchor?.() ?? this.domNode, "v", true);
          return;
        }
        const url = this.findAddress();
        if (url) model.executeLink(url, this.target, this);
      }

      /** Where the link leads to; nowhere when it opens an information window, which is here already. */
      private findAddress(): string | undefined {
        if (this.ifw) return undefined;
        const { tid, ttp, tstp, tvmd }: Partial<DataNode> = this.node?.data ?? {};
        const hasDefault = !page.zorvApp?.isTavelle && this.hasTargetObject();
        return this.getLinkUrl() || (hasDefault ? defaultLink({ tid, ttp, tstp, tvmd }) : undefined);
      }

      /** The unit's own address, or that of its first link item. */
      getLinkUrl(): string {
        return this.url || this.drillLinkItems?.[0]?.url || "";
      }

      hasTargetObject(): boolean {
        const { tid, ttp }: Partial<DataNode> = this.node?.data ?? {};
        return !!tid && !!ttp;
      }

      /** Covers a unit whose link can't be followed. */
      private showMask(): void {
        const { domNode, linkEnabled } = this;
        if (!domNode) return;
        const id = `${this.id}_mask`;
        const last = domNode.lastElementChild;
        const mask = last?.id === id ? last : undefined;
        if (linkEnabled) mask?.remove();
        else if (!mask) {
          const made = document.createElement("div");
          made.id = id;
          made.className = "zorvquib-DocLinkMask";
          made.textContent = "\u00a0";
          domNode.append(made);
        }
      }
    },
);
