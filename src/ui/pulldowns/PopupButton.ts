/** A control that opens a popup at itself: a press on it opens the popup, the next one closes it. */
import { mix, type Props, scriptClass } from "../../core/classes";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { dom } from "../../widgets/dom";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { PopupConfig } from "../../widgets/popup/PopupConfig";

@scriptClass("zorvquib.ui.PopupButton")
export class PopupButton extends mix(Container, _HasPopup, _TapsClick) {
  /** The member that holds the element to press. The popup lies at it. */
  anchorSlot = "domNode";
  /** False: the popup lies on the page's body, where nothing cuts it off. */
  isHostedWithin = true;
  /** A style class for what holds the popup then. */
  hostedCSSClass = "";
  onPopupWidgetOpened(): void {}
  onPopupWidgetClosed(): void {}

  /** The popup, one of the children. */
  getPopupWidget(): any {}

  getPopupHostNode(): HTMLElement | undefined {
    return this.containerNode;
  }

  override init(props?: Props): void {
    super.init(props);
    const popup = this.getPopupWidget();
    if (!popup) return;
    popup.preOpen = () => void this.runHandlers("PopupWidgetOpened");
    popup.preClose = () => void this.runHandlers("PopupWidgetClosed");
  }

  override postBuildRendering(): boolean | void {
    const popup = this.getPopupWidget();
    if (popup) {
      const { popupConfig: former } = popup;
      former?.destroy();
      // It would hold the elements of the former rendering.
      popup.disposables = popup.disposables.filter((one: unknown) => one !== former);
      popup.popupConfig = popup.addDisposable(this.getPopupConfig());
    }
    return super.postBuildRendering();
  }

  /** The popup renders when it opens. */
  override childRenderCheck(child: any): boolean {
    return child !== this.getPopupWidget() && super.childRenderCheck(child);
  }

  override unrender(keepDom?: boolean): void {
    if (this.isPopupOpen()) this.getPopupWidget().close();
    super.unrender(keepDom);
  }

  getPopupConfig(): PopupConfig {
    const { isHostedWithin } = this;
    const classes = ["zorvquib-popup-widget-hosted", this.hostedCSSClass];
    // Out there the popup still looks as it would in here.
    if (!isHostedWithin) classes.push(this.domNode!.className, this.findThemeClass());
    return new PopupConfig({
      hostId: this.id,
      hostElement: this.getPopupHostNode(),
      anchorElement: this.anchorNode(),
      isHostedWithin,
      hostProxyCssClass: classes.filter(Boolean).join(" "),
    });
  }

  /** A popup that was never rendered counts as visible by its own account. */
  isPopupOpen(): boolean {
    const popup = this.getPopupWidget();
    return !!(popup?.hasRendered && popup.visible);
  }

  _onclick(event: DomEvent): boolean | void {
    if (this.isOnAnchor(event.getTarget())) this.togglePopup(event);
  }

  togglePopup(_event?: DomEvent): void {
    if (this.isPopupOpen()) this.closePopup();
    else this.openPopup(this.getPopupWidget());
  }

  /** A press on the anchor closes the popup by its click: closed before, it would open again. */
  onPopupAutoClosed(event: Event, hWin: Window = window): boolean {
    return !this.isOnAnchor(dom.eventTarget(hWin, event));
  }

  anchorNode(): HTMLElement | undefined {
    return (this as any)[this.anchorSlot];
  }

  isOnAnchor(target: any): boolean {
    return !!this.anchorNode()?.contains(target) && !this.getPopupHostNode()?.contains(target);
  }

  private findThemeClass(): string {
    for (let at: any = this; at; at = at.parent ?? at.opener) if (at.themeClassName) return at.themeClassName;
    return "";
  }
}
