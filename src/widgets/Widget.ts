/** The base class of everything that shows in the page. */
import { _LoadsScript } from "../core/_LoadsScript";
import { _HasBindings } from "../core/bindings";
import { mix, type Props, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { _HasMarkup } from "./_HasMarkup";
import { css } from "./css";
import { _HasTooltip } from "./mixins/_HasTooltip";

/** Writes a size or place that is set; an empty one leaves the style alone. */
function styleMethod(name: "top" | "left" | "height" | "width", resizes: boolean) {
  return function (this: Widget) {
    const value = this[name];
    if (value != null && value !== "") this.domNode!.style[name] = value;
    if (resizes) this.widgetResized();
  };
}

@scriptClass("zorvquib.Widget")
export class Widget extends mix(Obj, _LoadsScript, _HasBindings, _HasMarkup, _HasTooltip) {
  visible = true;
  /** False stops the widget's page events. */
  override enabled = true;
  /** Extra style classes and inline style of the root element, by way of the template. */
  cssClass = "";
  cssText = "";
  /** The display value while `visible` is true. */
  cssDisplay = "block";
  /** The parent's slot that takes this widget's element; empty for the parent's default one. */
  slot = "";
  /** The parent's member that holds this widget. */
  alias = "";
  top?: string;
  left?: string;
  height?: string;
  width?: string;
  // Markup methods for the common properties, for the `markupMethods` of the classes.
  static cssTextMarkupMethod(this: any): void {
    this.domNode.style.cssText = this.cssText ?? "";
  }
  static visibleMarkupMethod(this: any): void {
    this.domNode.style.display = this.visible ? this.cssDisplay : "none";
  }
  static enabledMarkupMethod(this: any, isFirstPaint?: boolean): void {
    if (isFirstPaint && this.enabled) return;
    css.toggleClass(this.domNode, "disabled", !this.enabled);
  }
  static topMarkupMethod = styleMethod("top", false);
  static leftMarkupMethod = styleMethod("left", false);
  static heightMarkupMethod = styleMethod("height", true);
  static widthMarkupMethod = styleMethod("width", true);

  override init(props?: Props): void {
    super.init(props);
    // A child made while its parent is being built is reached by the parent's own start of the bindings.
    if (!this.parent || this.parent.hasInitBindings) this.initBindings();
  }

  invalidate(): void {}

  /** Runs when the height or width was painted and after each layout. */
  widgetResized(): void {}

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    // A rendering that failed half-way has left its element in the page.
    if (this.hasRendered || this.domNode) this.unrender(keepDom);
    if (this.bindings) this.destroyBindings();
    super.destroy();
  }
}
