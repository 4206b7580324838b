/** Fills the page: the bar at the top, and below it the view of the current controller. */

import { mobileApp } from "../../core/bridges";
import { configure, mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { ObjEvent } from "../../core/Obj";
import type { Subscription } from "../../core/publisher";
import { all } from "../../core/registry";
import type { AnyMap } from "../../core/root";
import { EnumOrientationTypes } from "../../host/AndroidApp";
import { page } from "../../host/page";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import { _FillsBrowser } from "../../widgets/mixins/_FillsBrowser";
import { slot } from "../../widgets/slot";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { touchManager } from "../../widgets/touch/touchManager";
import { Widget } from "../../widgets/Widget";
import { ActionBarNative } from "./ActionBarNative";
import type { ToolbarConfig } from "./ToolbarConfig";
import type { ViewSwitcher } from "./ViewSwitcher";

/**
 * The message box waits here, and showHTMLProgress measures its label before bringing it back to
 * 0.
 */
const OFF_SCREEN = "-10000px";

@scriptClass("zorvquib.android.ui.RootView")
export class RootView extends mix(Container, _FillsBrowser, _HasLayout, _TouchGestures) {
  override layoutConfig: LayoutConfig | undefined = {
    h: { titleNode: "auto", containerNode: "100%" },
    w: { titleNode: "100%", containerNode: "100%" },
  };
  /** The root controller's. */
  controllerId = "";
  /** The bar in use: one in the page, or the phone app's. */
  actionBar: any = null;
  /**
   * Filled through the alias that makeParts gives it; preBuildRendering takes an empty one as the
   * sign that the parts are still to be made.
   */
  declare switcher: ViewSwitcher;
  msgBox?: any;
  titleNode?: HTMLElement;
  _menuState?: Subscription;

  override markupString =
    `<div id="{@id}" class="zorvquib-RootView {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-RootView-title"></div><div class="zorvquib-RootView-content"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    titleNode: slot(0),
    containerNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
  };

  override preBuildRendering(): boolean | void {
    // With a density of 240, the body gets the class "dpi240".
    css.addClass(document.body, `dpi${mobileApp()!.getDeviceDPI()}`);
    // Both guards let a later rendering keep the box and the parts of the first. Without them it
    // would add a second switcher and a second bar.
    if (!this.msgBox) this.renderMessageBox();
    if (!this.switcher) this.makeParts();
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    this.showOrientation();
    // The event comes back by widget id and method name, so renaming raiseTitle means changing
    // this string too.
    this._menuState ??= touchManager.attachEventListener("actionBarMenuStateChange", this.id, "raiseTitle");
    return super.postBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    this._menuState?.clear();
    // Clearing the field matters as much as ending the subscription: postBuildRendering subscribes
    // only while it is empty, so a leftover would keep the next rendering from hearing about the
    // menu.
    this._menuState = undefined;
    super.unrender(keepDom);
  }

  private makeParts(): void {
    const { zorvApp } = page;
    const { viewFactory } = zorvApp;
    this.addChildren(viewFactory.newView("Switcher", { slot: "containerNode", alias: "switcher" }));
    if (zorvApp.isActionBarNative()) {
      // The native bar is no child and puts nothing into titleNode, so it is assigned by hand and
      // registered for disposal. The other bar arrives through its alias.
      this.actionBar = this.addDisposable(new ActionBarNative());
      return;
    }
    // Looked up once, when the bar is made: controllerId must be set and its controller registered
    // before the first rendering, or the bar gets undefined.
    const controller = all[this.controllerId];
    this.addChildren(viewFactory.newView("ActionBar", { slot: "titleNode", alias: "actionBar", controller }));
  }

  // Size and orientation

  /** The phone app knows the screen before the window has turned. */
  override getBrowserDimensions(): any {
    const { h, w } = page.zorvApp.getScreenDimensions();
    return { h: `${h}px`, w: `${w}px` };
  }

  override getResizeDimensions(): { h: string; w: string } {
    return this.getBrowserDimensions();
  }

  /**
   * The wait screen goes in a deferred step, after the size, the style classes and the
   * controller's orientation have been dealt with.
   */
  override monitorWindow(): void {
    super.monitorWindow();
    this.showOrientation();
    const isUpright = mobileApp()!.getOrientation() === EnumOrientationTypes.PORTRAIT;
    // 1 stands for portrait and 0 for everything else; without a registered controller nothing is
    // told.
    all[this.controllerId]?.set("orientation", isUpright ? 1 : 0);
    this.later(() => mobileApp()!.setWaitScreenVisibility(false));
  }

  /**
   * The message box is a disposable and not a child, so its size is handed on here. It gets the
   * fields as super has left them, since either argument may be missing.
   */
  override setDimensions(height?: string, width?: string): boolean {
    const isChanged = super.setDimensions(height, width);
    this.msgBox?.set("height", this.height);
    this.msgBox?.set("width", this.width);
    return isChanged;
  }

  getTitleHeight(): number {
    return this.titleNode!.offsetHeight;
  }

  getContentDimensions(): { h: number; w: number } {
    const { clientHeight: h, clientWidth: w } = this.containerNode!;
    return { h, w };
  }

  private showOrientation(): void {
    const isLandscape = page.zorvApp.isLandscape();
    css.toggleClass(this.domNode, "rootLandscape", isLandscape);
    css.toggleClass(this.domNode, "rootPortrait", !isLandscape);
  }

  // Content and bar

  setContent(view: any, arg?: unknown): void {
    // Resetting after the switch would also hit whatever the switch had set on the bar.
    this.actionBar.reset();
    this.switcher.switchView(view, arg);
  }

  contentUpdated(): void {
    this.actionBar.reset();
  }

  reset(): void {
    this.actionBar.reset();
  }

  /**
   * Like its neighbours, this only passes the call on. The field is typed any, so the compiler
   * doesn't check that both kinds of bar have these methods, and before makeParts has run it is
   * null and the call throws.
   */
  setTitle(text: string): void {
    this.actionBar.updateTitle(text);
  }

  setActionToolbar(controllerId: string, config: ToolbarConfig): void {
    this.actionBar.updateToolbar(controllerId, config);
  }

  setActionToolbarStatus(active: boolean): void {
    this.actionBar.setActionToolbarStatus(active);
  }

  setUpStatus(enabled: boolean): void {
    this.actionBar.setUpStatus(enabled);
  }

  updateLastOpened(list: AnyMap[]): void {
    this.actionBar.setLastOpened(list);
  }

  setNavigation(items: AnyMap[], index: number): void {
    this.actionBar.setNavigation(items, index);
  }

  clearNavigation(): void {
    this.actionBar.clearNavigation();
  }

  restoreNavigation(): void {
    this.actionBar.restoreNavigation();
  }

  /**
   * The bar's answer is passed through; the tablet's bar says true if one of its tabs has the same
   * act as the item.
   */
  selectNavigationItem(item: AnyMap): boolean | void {
    return this.actionBar.selectNavigationItem(item);
  }

  hasNavigationItems(): boolean {
    return this.actionBar.hasNavigationItems();
  }

  enterFullScreen(): void {
    this.actionBar.enterFullScreen();
  }

  flashFullScreen(): void {
    this.actionBar.flashFullScreen();
  }

  exitFullScreen(animate?: boolean): void {
    this.actionBar.exitFullScreen(animate);
  }

  cancelFlashFullScreen(): boolean {
    return this.actionBar.cancelFlashFullScreen();
  }

  /** An open menu of the bar lies over the content. */
  raiseTitle({ value }: ObjEvent): void {
    css.toggleClass(this.titleNode, "top", value);
  }

  // Messages

  showMessage(text?: string): void {
    // An empty text gets the default as well, because of || instead of ??.
    mobileApp()!.showProgress([text || desc(8445, "Loading")], false);
  }

  hideMessage(): void {
    mobileApp()!.hideProgress();
  }

  /** Shows the message in the page, in the middle of it. */
  showHTMLProgress(text?: string): void {
    const { msgBox } = this;
    const { lbl, domNode } = msgBox;
    // The text has to be in place before the label is measured, or the message would be centred by
    // the size of the previous one.
    lbl.set("text", text || desc(2901, "Loading..."));
    const { offsetHeight, offsetWidth, style } = lbl.domNode;
    // parseInt drops the unit: a width of "800px" and a label of 200 give (800 - 200) / 2, so
    // "300px". A label larger than the page gets a negative offset.
    const middle = (whole: string | undefined, part: number) =>
      `${Math.round((Number.parseInt(whole!, 10) - part) / 2)}px`;
    Object.assign(style, { left: middle(this.width, offsetWidth), top: middle(this.height, offsetHeight) });
    Object.assign(domNode.style, { left: "0px", top: "0px", opacity: "1" });
    css.addClass(domNode, "active");
  }

  hideHTMLProgress(): void {
    const { domNode } = this.msgBox;
    // Opacity alone would leave the box lying over the page, so it is moved away as well.
    Object.assign(domNode.style, { left: OFF_SCREEN, opacity: "0" });
    css.removeClass(domNode, "active");
  }

  private renderMessageBox(): void {
    // The size at this moment is only a start; setDimensions keeps it up to date.
    const { height, width } = this;
    this.msgBox = this.addDisposable(
      new Box({
        placeholder: "mainAppMsg",
        cssClass: "zorvquib-RootViewMessage",
        cssText: `left:${OFF_SCREEN};`,
        height,
        width,
        children: [configure(Label, { alias: "lbl", text: desc(2901, "Loading...") })],
      }),
    );
    this.msgBox.render();
  }
}
