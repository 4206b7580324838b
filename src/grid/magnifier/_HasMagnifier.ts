import { type Class, defineMixin, type Props } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { page } from "../../host/page";
import { css } from "../../widgets/css";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import type { Xtab } from "../base/Xtab";
import { Magnifier } from "./Magnifier";
import { XtabMagnifierHelper } from "./XtabMagnifierHelper";

const MAGNIFIED = "xtab-selected-cell";

/** Shows the cell under a held finger in a magnifier, which follows the finger from cell to cell. */
export const _HasMagnifier = defineMixin(
  "zorvquib._HasMagnifier",
  <S extends Class<Xtab>>(Super: S) =>
    class extends Super {
      magnifiedNode: Element | null = null;
      magnifier: Magnifier | null = null;
      declare magnifierHelper: XtabMagnifierHelper;

      override init(props?: Props): void {
        super.init(props);
        this.magnifierHelper = this.addDisposable(new XtabMagnifierHelper({ xtab: this }));
      }

      override unrender(keepDom?: boolean): void {
        this.magnifier?.close();
        super.unrender(keepDom);
      }

      premagnifiedNodeChange({ value, valueWas }: ObjEvent): void {
        css.removeClass(valueWas, MAGNIFIED);
        css.addClass(value, MAGNIFIED);
      }

      /** `config` goes into the magnifier when it opens. */
      displayMagnifier(touch: Touch, config?: Props): void {
        const { magnifierHelper: helper } = this;
        const touched = helper.resolveTouchEvent(touch);
        if (!touched) return;
        if (touched.cell === this.magnifiedNode) {
          this.magnifier?.moveTo(touched.pos);
          return;
        }
        if (!helper.resolveInfoToDisplay(touched)) {
          this.magnifier?.close();
          return;
        }
        this.set("magnifiedNode", touched.cell);
        this.magnifier ??= this.openMagnifier(touched.cell, config);
        this.magnifier.updateContent();
        this.magnifier.resizeAndPosition(touched.pos);
      }

      private openMagnifier(anchor: Element, config?: Props): Magnifier {
        const onClose = () => {
          this.magnifier = null;
          this.set("magnifiedNode", null);
        };
        const scriptClass = Magnifier.prototype.scriptClass;
        return page.zorvApp.showPopup({ ...config, scriptClass, helper: this.magnifierHelper, onClose }, anchor);
      }
    },
);
