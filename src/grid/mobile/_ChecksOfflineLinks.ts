import { isOffline } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { page } from "../../host/page";
import { ACTION } from "../../models/gridData";
import { css } from "../../widgets/css";
import type { Xtab } from "../base/Xtab";

/** Attribute and style class of the elements whose links have no target at this time. */
const DEAD = "hl_d";
/** Milliseconds after the rendering. */
const CHECK_DELAY = 100;

/** Greys the links whose targets the device doesn't hold, as long as it is offline. After that, the rows come that are missing in view. */
export const _ChecksOfflineLinks = defineMixin(
  "zorvquib._ChecksOfflineLinks",
  <S extends Class<Xtab>>(Super: S) =>
    class extends Super {
      /** To the news of the connection. */
      subscr?: Subscription;

      override afterRender(): void {
        super.afterRender();
        this.subscr ??= publisher.subscribe(
          publisher.NO_SRC,
          publisher.CONNECTIVITY_CHANGED_EVENT,
          () => (isOffline() ? this.checkLinks() : this.comeBack()),
          this.id,
        );
        const app = page.zorvApp;
        if (app?.useBinaryFormat || app?.isHosted?.()) this.later("tryLinks", { after: CHECK_DELAY });
      }

      /** Links that can't be checked stay as they are. */
      tryLinks(): void {
        try {
          this.checkLinks();
        } catch (error) {
          console.error(error);
        }
      }

      override unrender(keepDom?: boolean): void {
        this.subscr?.clear();
        this.subscr = undefined;
        super.unrender(keepDom);
      }

      override gridPagesRendered(): void {
        super.gridPagesRendered();
        this.checkLinks();
      }

      /** Asks for the targets of all links that are written. */
      checkLinks(): void {
        const { controller, model } = this;
        if (!controller?.getLinkRequest || page.zorvApp?.isHosted?.() || !isOffline()) return;
        const links: { td: HTMLElement; request: object }[] = [];
        for (const { td, cell } of this.writtenCells()) {
          if (!(cell.at & ACTION.link)) continue;
          // Nothing happens yet: the model must not take the question for a tap.
          const action = model.peekAction?.(this.getActionCells(cell));
          const request = action && controller.getLinkRequest({ ...action.a, src: this });
          if (request) links.push({ td, request });
        }
        if (!links.length) return;
        const success = (isThere: boolean[]) => {
          // The answer may come when every target can be had again.
          if (!isOffline()) return;
          links.forEach(({ td }, index) => {
            if (isThere[index]) return;
            td.setAttribute(DEAD, "true");
            css.addClass(td, DEAD);
          });
        };
        // Without an answer the links stay as they are.
        const failure = () => {};
        const requests = links.map(({ request }) => request);
        model.getDataService?.().checkCachedLinkTargets(requests, { success, failure, needsAnswer: true });
      }

      private comeBack(): void {
        this.reviveLinks();
        // As after a scroll.
        this.notifyScrollListeners({ x: this.scrollboxLeft ?? 0, y: this.scrollboxTop ?? 0 });
      }

      private reviveLinks(): void {
        for (const { td } of this.writtenCells()) {
          td.removeAttribute(DEAD);
          css.removeClass(td, DEAD);
        }
      }

      /** The cells of headers and values that have an element in the page. */
      private *writtenCells(): Generator<{ td: HTMLElement; cell: any }> {
        for (const name of ["_BR", "_BL"] as const) {
          const zone = this.zones?.[name];
          for (const index in zone?.posMap) {
            const td = zone.getNodeByPosition(zone.posMap[Number(index)]!);
            const cell = this.interactiveCellsArray?.[Number(index)];
            if (td && cell) yield { td, cell };
          }
        }
      }
    },
);
