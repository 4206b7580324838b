/** Stands in a page while its layout is fetched. When the fetch has failed, a swipe leads away from it and a tap tries again. */
import { mix, scriptClass } from "../../core/classes";
import { Label } from "../../widgets/Label";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";

@scriptClass("zorvquib.android.ui.LayoutPlaceholder")
export class LayoutPlaceholder extends mix(Label, _TouchGestures) {
  override cssClass = "pre-loader";
  isPreloader = true;
  /** Key and name of the layout. */
  k = "";
  n = "";

  override preBuildRendering(): boolean | void {
    this.text = this.n;
    return super.preBuildRendering();
  }

  override touchBegin(): boolean {
    return !this.parent?.isAnimating();
  }

  override touchSwipeBegin(touch: Touch): boolean {
    if (!this.parent.canScroll(touch)) return false;
    this.parent.beginScroll(touch);
    return true;
  }

  override touchSwipeMove(touch: Touch): void {
    this.parent?.scroll(touch);
  }

  override touchSwipeEnd(touch: Touch): void {
    this.parent?.endScroll(touch);
  }

  override touchTap(): void {
    this.parent?.reloadLayout();
  }
}
