/** Disables the links of a layout whose targets the device doesn't hold, as long as it is offline. */
import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin, type Props } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { page } from "../../host/page";
import type { Widget } from "../../widgets/Widget";

/** Milliseconds after the rendering. */
const CHECK_DELAY = 100;

interface LinkInfo {
  url?: string;
  target?: string;
  /** The unit that is the link. */
  src: { setLinkEnabled?(isEnabled: boolean): void; linkEnabled?: boolean; destroyed?: boolean };
}

export const _ChecksLayoutLinks = defineMixin(
  "zorvquib._ChecksLayoutLinks",
  <S extends Class<Widget & { controller?: any; model?: any }>>(Super: S) =>
    class extends Super {
      /** The links that no check has seen yet, and all others. */
      declare _newLinks: Map<string, LinkInfo>;
      declare _allLinks: Map<string, LinkInfo>;
      private connectivity?: Subscription;

      override init(props?: Props): void {
        this._newLinks = new Map();
        this._allLinks = new Map();
        super.init(props);
      }

      /** A link unit has rendered. */
      addLinkInfo(key: string, link: LinkInfo): void {
        this._newLinks.set(key, link);
      }

      override afterRender(): void {
        super.afterRender();
        this.connectivity ??= publisher.subscribe(
          publisher.NO_SRC,
          publisher.CONNECTIVITY_CHANGED_EVENT,
          () => this.followConnection(),
          this.id,
        );
        const app = page.zorvApp;
        if (app?.useBinaryFormat || app?.isHosted?.()) this.later("checkNewLinks", { after: CHECK_DELAY });
      }

      override unrender(keepDom?: boolean): void {
        if (this.connectivity) publisher.unsubscribe(this.connectivity);
        this.connectivity = undefined;
        super.unrender(keepDom);
      }

      checkNewLinks(): void {
        const links = this._newLinks;
        this._newLinks = new Map();
        for (const [key, link] of links) this._allLinks.set(key, link);
        this.checkLinks([...links.values()]);
      }

      private followConnection(): void {
        if (mobileApp()?.isOnline()) {
          for (const { src } of this._allLinks.values()) if (src.linkEnabled === false) src.setLinkEnabled?.(true);
          return;
        }
        for (const [key, link] of this._newLinks) this._allLinks.set(key, link);
        this._newLinks.clear();
        this.checkLinks([...this._allLinks.values()]);
      }

      private checkLinks(links: LinkInfo[]): void {
        if (!links.length || mobileApp()?.isOnline() !== false || page.zorvApp?.isHosted?.()) return;
        const { controller, model } = this;
        const asked: LinkInfo[] = [];
        const requests: object[] = [];
        for (const link of links) {
          const request = !link.src.destroyed && controller?.getLinkRequest?.(link);
          if (!request) continue;
          asked.push(link);
          requests.push(request);
        }
        if (!requests.length) return;
        const success = (isThere: boolean[]) => {
          // The answer may come when every target can be had again.
          if (mobileApp()?.isOnline()) return;
          asked.forEach(({ src }, index) => {
            if (!src.destroyed) src.setLinkEnabled?.(!!isThere[index]);
          });
        };
        // Without an answer the links stay as they are.
        const failure = () => {};
        model.getDataService().checkCachedLinkTargets(requests, { success, failure, needsAnswer: true });
      }
    },
);
