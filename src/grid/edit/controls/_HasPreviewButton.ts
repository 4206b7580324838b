/** Shows in the cell what its control holds, with a look that invites a tap. */
import { type Class, defineMixin } from "../../../core/classes";
import { css } from "../../../widgets/css";
import { listenFor } from "../../../widgets/popup/pageListener";
import type { Widget } from "../../../widgets/Widget";
import { safeMarkup } from "../../zone/cellText";
import { type ControlConfig, TYPES } from "./DICConfig";
import { FIELD } from "./DICFactory";

/** Milliseconds that a touched preview shows it. */
const GLOW = 100;

const NO_ARROW = new Set<number>([TYPES.SWITCH, TYPES.TOGGLE, TYPES.RATING, TYPES.STEPPER, TYPES.LIKERTSCALE]);
const hasArrow = ({ t, dm }: ControlConfig): boolean =>
  t === TYPES.SLIDER || t === TYPES.TEXTAREA ? !dm : !NO_ARROW.has(t);

interface Control {
  dic: ControlConfig;
  openerNode: HTMLElement | null;
  openerType?: number;
  group?: any;
  dv: any;
  dicChanged: boolean;
  inlineExtraCssText?: string;
}

export const _HasPreviewButton = defineMixin(
  "zorvquib.android._HasPreviewButton",
  <S extends Class<Widget & Control>>(Super: S) =>
    class extends Super {
      previewNode?: HTMLElement;

      /** What the control shows when it has no text of its own; the cell's markup otherwise. */
      renderPreview(): void {
        const { openerNode, dic, dicChanged, dv } = this;
        const isField = (this.group?.openerType ?? this.openerType) === FIELD;
        const ownText = isField || dic.dm || dicChanged;
        this.renderPreviewButton(openerNode!, ownText ? dv : (this.contentOfOpener() ?? dv));
      }

      /** Holds the cell's text in its preview. That of a password shows none. */
      get previewText(): Element | null | undefined {
        return this.dic.psw ? undefined : this.openerNode?.querySelector(".zorvquib-dicPreview > div > div");
      }

      /** Drawn again, the preview must not hold itself. */
      private contentOfOpener(): string | undefined {
        return (this.previewText ?? this.openerNode)?.innerHTML;
      }

      /** Writes the preview with the markup into the element. */
      renderPreviewButton(node: HTMLElement, markup: any): void {
        const { dic, id } = this;
        const shown = safeMarkup(`${markup ?? ""}`) || "&nbsp;";
        const arrow = hasArrow(dic);
        const isField = (this.group?.openerType ?? this.openerType) === FIELD;
        const classes = ["zorvquib-dicPreview", `dicx${dic.t}`, arrow && "arw", arrow && isField && "prv"];
        if (arrow) node.style.border = node.style.padding = "";
        node.innerHTML = `<div class="${classes.filter(Boolean).join(" ")}"><div><div>${shown}</div></div></div>`;
        const preview = (this.previewNode = node.firstElementChild as HTMLElement);
        preview.style.cssText += this.inlineExtraCssText ?? "";
        listenFor({ id }, preview, "touchstart", "previewTouchStart");
      }

      /** Shows that the value has been changed. */
      setDirtyFlag(_node: Element, fallback?: Element): void {
        css.addClass(this.previewNode?.firstElementChild ?? fallback, "tx-active");
      }

      previewTouchStart(): void {
        css.addClass(this.previewNode, "tx-touch");
        const end = () => css.removeClass(this.previewNode, "tx-touch");
        this.later(end, { after: GLOW, name: "previewTouch", survivesUnrender: true });
      }
    },
);
