/** For controls that are lists in a table: radio buttons, stars, scales. */
import { type Class, defineMixin } from "../../../core/classes";
import type { SelectionEvent } from "../../../ui/lists/_ListSelections";
import type { TableLayoutList } from "../../../ui/lists/TableLayoutList";
import { css } from "../../../widgets/css";
import type { ControlItem, OpenerSize } from "./_IsInputControl";
import { insertChangedMark, isChangedMark, MARK_SIZE } from "./changedMark";

/** What the base of the controls brings. */
interface Control {
  owner: any;
  openerStyle?: OpenerSize;
  showByDefault: boolean;
  getItems(): ControlItem[];
  applyChanges(): boolean;
}

const POSITIONS = ["backgroundPositionX", "backgroundPositionY"] as const;

const inPixels = (text: string): number => Number.parseFloat(text);

export const _IsTableLayoutListDIC = defineMixin(
  "zorvquib._IsTableLayoutListDIC",
  <S extends Class<TableLayoutList & Control>>(Super: S) =>
    class extends Super {
      override icnCss = "dicContainer";
      override tableLayoutCssStyle = "fixed";
      /** What stands there can be chosen again where a value is asked for. */
      override selectionPolicy = "reselect";

      /** How much larger the document is shown; 1 outside documents. */
      get zoomFactor(): number {
        return this.owner?.model?.getZoomFactor?.() ?? 1;
      }

      get itemNodes(): HTMLElement[] {
        return this.items.map((_, index) => this._getItemNode(index)).filter((node) => !!node);
      }

      override afterRender(): void {
        super.afterRender();
        if (this.showByDefault && this.openerStyle) {
          const { iw, ih } = this.openerStyle;
          if (this.fillsCell) Object.assign(this.domNode!.style, { width: `${iw}px`, height: `${ih}px` });
        }
        css.toggleClass(this.domNode, "disabled", !this.enabled);
      }

      override _onselectionChange(event: SelectionEvent): void {
        super._onselectionChange(event);
        if (this.showByDefault && this.hasRendered) this.applyChanges();
      }

      /** The control takes the whole room of its cell. */
      protected get fillsCell(): boolean {
        return true;
      }

      setDirtyFlag(node: Element | null, parent: Element): void {
        if (isChangedMark(node)) return;
        const width = (this.itemsNode as HTMLElement | undefined)?.clientWidth ?? 0;
        insertChangedMark(parent, node, Math.max(width - MARK_SIZE, 0));
      }

      /** Enlarges pictures of the style sheet, which has them in one size. */
      zoomStyle(factor: number, nodes: readonly HTMLElement[], width: number, height: number): void {
        if (factor === 1) return;
        for (const node of nodes) node.style.cssText = "";
        const sizes = nodes.map((node) => {
          const style = getComputedStyle(node);
          return [style.width, style.height, ...POSITIONS.map((name) => style[name])].map(inPixels);
        });
        nodes.forEach((node, at) => {
          const size = sizes[at]!;
          if (size.some(Number.isNaN)) return;
          const [w, h, x, y] = size.map((value) => `${value * factor}px`);
          const backgroundSize = `${width * factor}px ${height * factor}px`;
          Object.assign(node.style, { width: w, height: h, backgroundPosition: `${x} ${y}`, backgroundSize });
        });
      }

      /** Another picture of the same sheet shows: only its place is new. */
      zoomBackground(factor: number, nodes: readonly HTMLElement[]): void {
        if (factor === 1) return;
        for (const node of nodes) for (const name of POSITIONS) node.style[name] = "";
        const places = nodes.map((node) => POSITIONS.map((name) => inPixels(getComputedStyle(node)[name])));
        nodes.forEach((node, at) => {
          for (const [axis, name] of POSITIONS.entries()) node.style[name] = `${places[at]![axis]! * factor}px`;
        });
      }
    },
);
