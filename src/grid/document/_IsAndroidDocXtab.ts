import { type Class, defineMixin } from "../../core/classes";
import type { TappedCell } from "../../models/xtab/cell";
import type { FormatHandler, Formats } from "../../widgets/mixins/_Formattable";
import type { Xtab } from "../base/Xtab";
import { toPixels } from "../base/XtabLayout";

/** What `_Formattable` brings. */
interface FormattedXtab extends Xtab {
  getFormats(): Formats | undefined;
  clearCache(): void;
  clearFormats(): void;
  formatHandlers?: Record<string, FormatHandler>;
  /** The grid is shown alone on the screen. */
  isFullScreenWidget?: boolean;
  hasCustomScrollbar?: boolean;
  node?: { data?: { eg?: string } };
  /** The zone of the last tap. */
  zone?: any;
  isInteractiveGrid?(): boolean;
  fitScrolling(): void;
}

const SIZES = ["height", "width"] as const;

/** Gives a crosstab the size of its unit in a document, and marks the cell that selects in other units. */
export const _IsAndroidDocXtab = defineMixin(
  "zorvquib.nativeandroid._IsAndroidDocXtab",
  <S extends Class<FormattedXtab>>(Super: S) =>
    class extends Super {
      isDocXtab = true;
      override formatHandlers: Record<string, FormatHandler> = {
        domNode: ["RW", "T", "font"],
        msgNode: ["height", "background-color"],
        viewport: ["D", "background-color", "B", "fx"],
      };
      /** The document leaves no room for the grid. */
      forcedHidden = false;

      override preBuildRendering(): boolean | void {
        const formats = this.getFormats() ?? {};
        let box = "";
        for (const name of SIZES) {
          const given = formats[name];
          if (!given) continue;
          this[name] ||= given;
          if (this.isFullScreenWidget) formats[name] = this[name];
          this[`${name}Limit`] = toPixels(this[name]);
          const pixels = toPixels(given);
          if (pixels && this.fitsBox(name) && !String(given).endsWith("%")) box += `${name}:${pixels}px;`;
        }
        this.scrollboxNodeCssText = box;
        this.forgetClosed();
        const result = super.preBuildRendering();
        // Its part ends there, and the columns beyond are for a finger.
        if (this.domNodeCssText && !this.width) {
          this.domNodeCssText += `max-width:calc(100% - ${formats["left"] ?? "0px"});`;
        }
        return result;
      }

      /** Windows that have closed since took the marks of what they showed along. */
      private forgetClosed(): void {
        const { model } = this;
        const open = new Set(Object.values<any>(this.zones ?? {}).map(({ hiliteKey }) => hiliteKey));
        for (const title in model?.scm) {
          if (!open.has(title) && model.showsInWindowOnly?.(model.scm[title])) this.forgetChoice(title);
        }
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const { afw, afc } = this.gridData ?? {};
        const content = this.scrollboxNode?.firstElementChild as HTMLElement | null | undefined;
        if (content && (afw || afc) && this.hasCustomScrollbar && !this.node?.data?.eg) {
          content.style.width = this.getFormats()?.width ?? "";
        }
        return result;
      }

      /**
       * Only a grid that fits itself into its width has a box as wide as the unit: others move in it with their columns, and so
       * do all whose headers are locked.
       */
      private fitsBox(name: string): boolean {
        const { afw, lhv } = this.gridData ?? {};
        return name === "height" || (!!afw && !Number(lhv));
      }

      /** Without a width the grid ends with what it stands in. */
      protected override getRoom(): number {
        return super.getRoom() || (this.parent?.getRoomFor?.(this) ?? 0);
      }

      private forgetFormats(): void {
        this.clearCache();
        this.clearFormats();
      }

      override unrender(keepDom?: boolean): void {
        this.forgetFormats();
        super.unrender(keepDom);
      }

      /** The document has given the unit another size. */
      resize(): void {
        this.forgetFormats();
        const { height, width } = this.getFormats() ?? {};
        const [h, w] = [toPixels(height), toPixels(width)];
        if (h <= 0 || (width && w <= 0)) {
          if (!this.visible) return;
          this.forcedHidden = true;
          this.set("visible", false);
          return;
        }
        if (this.forcedHidden) {
          this.forcedHidden = false;
          this.set("visible", true);
        }
        if (!width || this.isInteractiveGrid?.()) {
          // It is as wide as its columns, or they share the width.
          this.refresh();
          return;
        }
        this.heightLimit = h;
        this.widthLimit = w;
        for (const node of [this.scrollboxNode, this.viewport]) {
          if (!node) continue;
          node.style.height = `${h}px`;
          if (node === this.viewport || this.fitsBox("width")) node.style.width = `${w}px`;
        }
        if (this.scrollboxNode) {
          this.scrollboxHeightFixed = true;
          this.scrollboxHeight = h;
          this.scrollboxBottom = (this.scrollboxTop ?? 0) + h;
          if (this.lockHeadersCase) this.resizeScrollBox();
        }
        this.delegateGridAction((zone) => zone.onscroll?.(), "onscroll");
        if (this.gridData?.eg == null) this.onGridWidthChanged();
        this.fitScrolling();
      }

      /** The panel that holds the grid has changed its state. */
      renderPortalState(): void {
        this.forgetFormats();
        this.refresh();
      }

      override defaultAction(td: HTMLElement, cell?: TappedCell): boolean {
        const marked = Array.from(this.domNode!.querySelectorAll<HTMLElement>(`.sc_${this.k}`), (node) => ({
          node,
          title: this.getCellForNode(node)?.cet,
        }));
        if (!super.defaultAction(td, cell)) return false;
        const { model } = this;
        const { titleId, deselectCurrent } = model.sti ?? {};
        this._currentSelectedTD = deselectCurrent ? undefined : td;
        if (!titleId) return true;
        const zone = this.zone ?? this.findZone(td);
        const mark = (nodes: HTMLElement[]) => {
          zone?.clearHilites(titleId);
          this.forgetChoice(titleId);
          for (const node of nodes) zone?.setHilites(titleId, node);
        };
        mark(deselectCurrent ? [] : [td]);
        this.takeBackChoice = () => mark(marked.flatMap(({ node, title }) => (title === titleId ? node : [])));
        // The window takes its mark along when it closes. What also shows on the page stays marked.
        const control = model.scm?.[titleId];
        if (zone) zone.hiliteKey = control && model.showsInWindowOnly?.(control) ? titleId : undefined;
        model.sti = undefined;
        return true;
      }

      private findZone(td: HTMLElement): any {
        return Object.values(this.zones ?? {}).find(({ domNode }) => domNode?.contains(td));
      }
    },
);
