/** The elements as joined buttons, of which the chosen ones look pressed. */
import { mix, scriptClass } from "../../core/classes";
import { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { _SupportsHoriz } from "./_SupportsHoriz";

/** A button's border, above and below its text. */
const BORDERS = "0.125rem";
const MARKUP = SimpleList.prototype.getItemMarkup({}, 0).replace("{@en@n}", "<div>{@en@n}</div>");

@scriptClass("zorvquib.android.selectors.ButtonBar")
export class ButtonBar extends mix(SimpleList, _SupportsHoriz) {
  override cssClass = "selector-btnbar";

  override getItemMarkup(): string {
    return MARKUP;
  }

  override getItemHeight(): string | undefined {
    const height = super.getItemHeight();
    return height && `calc(${height} - ${BORDERS})`;
  }

  /** Buttons that start an action keep no choice: the touch itself shows. */
  override touchBegin(touch: Touch): boolean | void {
    if (String(this.docSelector?.defn?.ct) === "4") css.addClass(this.domNode, "glow");
    return super.touchBegin(touch);
  }

  override touchEnd(touch: Touch): void {
    css.removeClass(this.domNode, "glow");
    super.touchEnd(touch);
  }

  /** The end of a swipe may be another widget's. */
  override bubbleTouchEvent(touch: Touch): boolean | void {
    css.removeClass(this.domNode, "glow");
    return super.bubbleTouchEvent(touch);
  }
}
