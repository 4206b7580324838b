/** Puts the style class of the widget's theme on its root element. */
import { type Class, defineMixin } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { css } from "../css";
import type { Widget } from "../Widget";

export const _HasUITheme = defineMixin(
  "zorvquib.ui._HasUITheme",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** One of `EnumThemeNames`, or empty. */
      themeClassName = "";

      override postBuildRendering(): boolean | void {
        css.addClass(this.domNode, this.themeClassName);
        return super.postBuildRendering();
      }

      _onthemeClassNameChange({ value, valueWas }: ObjEvent): void {
        css.removeClass(this.domNode, valueWas);
        css.addClass(this.domNode, value);
      }
    },
  { EnumThemeNames: { LIGHT_THEME: "quib-theme-light", DARK_THEME: "quib-theme-dark" } },
);
