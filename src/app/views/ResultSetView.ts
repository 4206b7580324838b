import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { dom, type Rect } from "../../widgets/dom";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { Image } from "../../widgets/touch/controls";

/** The frame in which a report or document fills the app's page. */
@scriptClass("zorvquib.android.ui.ResultSetView")
export class ResultSetView extends mix(Box, _HasLayout, _TouchGestures) {
  override layoutConfig: LayoutConfig | undefined = { h: { containerNode: "100%" }, w: { containerNode: "100%" } };
  controller?: any;
  /** Brings the bars back for a moment. */
  declare btnFullScreen: Image;

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "zorvquib-ResultSetView");
    this.addChildren([
      configure(
        Image,
        {
          alias: "btnFullScreen",
          cssClass: "btnFullScreen",
          visible: false,
          touchTap: ({ evt }) => {
            // The click that follows a touch would press what comes up under the finger.
            dom.preventDefault(window, evt);
            this.controller.getRoot().flashFullScreen();
          },
        },
        { ignoreLayout: true },
      ),
    ]);
  }

  override touchTap(): void {
    this.controller?.viewTap();
  }

  /** The report or document itself. */
  getContentView(): any {
    return this.children?.find((child) => child !== this.btnFullScreen);
  }

  /** What stands behind the prompts while the user answers them. */
  getMaskNode(): HTMLElement | undefined {
    return undefined;
  }

  getPosition(): Rect | undefined {
    return this.domNode ? dom.position(this.domNode) : undefined;
  }

  /** Whether the view shows the toolbar itself. */
  delegateToolbar(_config: unknown): boolean {
    return false;
  }

  enterFullScreen(): void {
    this.btnFullScreen.set("visible", true);
  }

  exitFullScreen(): void {
    this.btnFullScreen.set("visible", false);
  }

  // Hooks for a frame with bars of its own.
  flashFullScreen(): void {}
  cancelFlashFullScreen(): void {}
  setActionToolbarStatus(_active: boolean): void {}
  rootOrientationChange(_isLandscape: boolean): void {}
}
