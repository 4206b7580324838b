/** Lets a widget show a warning that points at one of its elements and goes by itself. */

import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import type { Subscription } from "../../core/publisher";
import { emptyFn } from "../../core/root";
import { string } from "../../core/util/string";
import { css } from "../../widgets/css";
import { dom, type Rect } from "../../widgets/dom";
import { onPagePress } from "../../widgets/popup/pageListener";
import { Tooltip } from "../../widgets/Tooltip";
import type { Widget } from "../../widgets/Widget";
import { EnumWarningPosition, warningMessage } from "./warnings";

const { TOP, BOTTOM, LEFT, RIGHT } = EnumWarningPosition;

export interface Warning {
  /** False hides the warning. */
  invalid: boolean;
  /** A key of `EnumWarningMessages`; without one `errorMsg` is shown. */
  errorCode?: string | null;
  errorMsg?: string;
  /** What the places of the message take. */
  args?: readonly unknown[];
  /** One of `EnumWarningPosition`, above the element by default. The other side is taken where there is no room. */
  position?: number;
  /** Pixels of distance to the element, beyond the usual ones. */
  margin?: number;
  /** Milliseconds until the warning goes. */
  lasting?: number;
  /** The element that it points at, the widget's own by default. */
  refNode?: HTMLElement | null;
  /** The element is marked meanwhile. */
  highlight?: boolean;
  /** A press anywhere on the page ends the warning. */
  closeOnClick?: boolean;
}

const LASTING = 6000;
/** Pixels between the warning and its element, for the arrow. */
const DISTANCE = 9 * plainPixel();
/** Position → the letter of the arrow's style class, and the style class of the content. */
const STYLES: Record<number, [arrow: string, content: string]> = {
  [TOP]: ["V", "t"],
  [BOTTOM]: ["A", "b"],
  [LEFT]: ["D", "l"],
  [RIGHT]: ["C", "r"],
};

/** The wanted side, or the other one when only that has room. */
function sideWithRoom(wanted: number, at: Rect, { w, h }: Rect, distance: number): number {
  const room: Record<number, boolean> = {
    [TOP]: at.y >= h + distance,
    [BOTTOM]: at.y + at.h + distance + h <= window.innerHeight,
    [LEFT]: at.x >= w + distance,
    [RIGHT]: at.x + at.w + distance + w <= window.innerWidth,
  };
  const other = { [TOP]: BOTTOM, [BOTTOM]: TOP, [LEFT]: RIGHT, [RIGHT]: LEFT }[wanted]!;
  return room[wanted] || !room[other] ? wanted : other;
}

export const _HasWarningMessage = defineMixin(
  "zorvquib.qx.ui.rw.selectors._HasWarningMessage",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** The member that holds the warning's tooltip. */
      warningSlotName = "warning";
      /** Source id → what is heard of its "validationChange". */
      _warningSubs?: Map<string, Subscription>;
      _stopWarningPress?: () => void;

      showWarning(config: Warning): void {
        if (!config.invalid) {
          this.hideWarning();
          return;
        }
        const refNode = config.refNode ?? this.domNode!;
        const tip = this.warningTip() ?? this.newWarningTip();
        this.unmarkWarned(tip);
        Object.assign(tip, { highlight: config.highlight !== false, closeOnClick: config.closeOnClick !== false });
        const message = config.errorCode == null ? config.errorMsg : warningMessage(config.errorCode, config.args);
        tip.open(this, { content: this.generateContentHTML(message ?? ""), refNode });
        this.adjustPosition(config);
        if (tip.highlight) css.addClass(refNode, "zorvquib-Warning");
        this.later("hideWarning", { after: config.lasting ?? LASTING, name: "hideWarning" });
      }

      hideWarning(): void {
        this.stopLater("hideWarning");
        const tip = this.warningTip();
        if (!tip?.visible) return;
        this.unmarkWarned(tip);
        tip.close();
      }

      /** Puts the open warning beside its element. */
      adjustPosition({ position = TOP, margin = 0 }: Warning): void {
        const tip = this.warningTip();
        // The new text must stand in it to be measured.
        tip.paintTooltip();
        const [at, size] = [dom.position(tip.refNode), dom.position(tip.containerNode)];
        const distance = DISTANCE + margin;
        const side = sideWithRoom(position, at, size, distance);
        const [arrow, content] = STYLES[side]!;
        tip.set("left", side === LEFT ? -size.w - distance : side === RIGHT ? at.w + distance : 0);
        tip.set("top", side === TOP ? -size.h - distance : side === BOTTOM ? at.h + distance : 0);
        tip.set("cssClass", `qx-warning qx-tooltip-${arrow}`);
        tip.set("contentNodeCssClass", content);
        tip.paintTooltip();
      }

      /** The message as markup. */
      generateContentHTML(text: string): string {
        return string.toMarkup(text);
      }

      /** Shows the warnings that each source tells of with "validationChange", and hides them. */
      bindWarningHandler(...sources: any[]): void {
        this._warningSubs ??= new Map();
        for (const source of sources) {
          if (!source?.attachEventListener) continue;
          this._warningSubs.get(source.id)?.clear();
          const heard = source.attachEventListener("validationChange", this.id, this.getValidationEvtListener());
          this._warningSubs.set(source.id, heard);
        }
      }

      getValidationEvtListener(): (event: ObjEvent) => void {
        return ({ value }) => this.showWarning({ ...value, invalid: !!value?.invalid });
      }

      getCloseOnClickListener(): () => void {
        return () => {
          if (this.warningTip()?.closeOnClick) this.hideWarning();
        };
      }

      override unrender(keepDom?: boolean): void {
        this.hideWarning();
        this.warningTip()?.unrender();
        super.unrender(keepDom);
      }

      override destroy(keepDom?: boolean): void {
        this._stopWarningPress?.();
        super.destroy(keepDom);
      }

      private warningTip(): any {
        return (this as any)[this.warningSlotName];
      }

      private newWarningTip(): any {
        const tip = new Tooltip({
          cssClass: "qx-warning qx-tooltip-V",
          // It shows what it is told, not the widget's own tooltip.
          updatePopupConfig: undefined,
          _on_tooltip_change: emptyFn,
        });
        this._stopWarningPress = onPagePress(this, this.getCloseOnClickListener());
        (this as any)[this.warningSlotName] = this.addDisposable(tip);
        return tip;
      }

      private unmarkWarned({ highlight, refNode }: any): void {
        if (highlight) css.removeClass(refNode, "zorvquib-Warning");
      }
    },
);
