/** Disables the links of a layout whose targets the device doesn't hold, as long as it is offline. */
import { isOffline } from "../../core/bridges";
import { type Class, defineMixin, type Props } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { page } from "../../host/page";
import type { Widget } from "../../widgets/Widget";

/** Milliseconds after the first link that no check has seen yet: those that render together are checked together. */
const CHECK_DELAY = 100;
const CHECK = "checkNewLinks";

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
      /** The links that no check has seen yet, and all. */
      declare _newLinks: Map<string, LinkInfo>;
      declare _allLinks: Map<string, LinkInfo>;
      private connectivity?: Subscription;

      override init(props?: Props): void {
        this._newLinks = new Map();
        this._allLinks = new Map();
        super.init(props);
      }

      /** A link unit has rendered, maybe long after the layout: in a panel, or in an information window. */
      addLinkInfo(key: string, link: LinkInfo): void {
        this._newLinks.set(key, link);
        this._allLinks.set(key, link);
        if (!this.isLater(CHECK)) this.later(CHECK, { after: CHECK_DELAY, name: CHECK });
      }

      override afterRender(): void {
        super.afterRender();
        this.connectivity ??= publisher.subscribe(
          publisher.NO_SRC,
          publisher.CONNECTIVITY_CHANGED_EVENT,
          () => this.checkLinks([...this._allLinks.values()]),
          this.id,
        );
      }

      override unrender(keepDom?: boolean): void {
        this.connectivity?.clear();
        this.connectivity = undefined;
        super.unrender(keepDom);
      }

      checkNewLinks(): void {
        const links = [...this._newLinks.values()];
        this._newLinks.clear();
        this.checkLinks(links);
      }

      private checkLinks(links: LinkInfo[]): void {
        if (!links.length) return;
        if (!isOffline()) {
          // Also those that were switched off when the layout was last on the screen.
          for (const { src } of links) if (src.linkEnabled === false) src.setLinkEnabled?.(true);
          return;
        }
        if (page.zorvApp?.isHosted?.()) return;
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
          if (!isOffline()) return;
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
