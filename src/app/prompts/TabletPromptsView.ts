/** The prompts in a panel at the side of a tablet. Upright it moves aside for the editors. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { _HasLayout } from "../../widgets/_HasLayout";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { afterTransition } from "../../widgets/afterTransition";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { PromptsView } from "./PromptsView";

/** The panel's share of the longer side of the screen, and the share of the panel that leaves the screen. */
const WIDTH = 0.33;
const ASIDE = 0.47;
const UPRIGHT = 1;

@scriptClass("zorvquib.android.large.ui.PromptsView")
export class TabletPromptsView extends mix(Container, _HasLayout) {
  controller?: any;
  /** A copy of the results, which shows behind the panel. */
  maskNode?: HTMLElement;
  promptsNode!: HTMLElement;
  /** Pixels. */
  private panelWidth = 0;
  /** The device has been turned: the next move is no animation. */
  _noAnimation = false;
  private hasEditor = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-TabletPrompts {@cssClass}" style="{@cssText}">` +
    `<div class="curtain" zorvAttach:click></div><div class="prompts"></div></div>`;
  override markupSlots = {
    promptsNode: slot(1),
  };

  override init(props: Props = {}): void {
    const { w, h } = page.zorvApp.getScreenDimensions();
    this.panelWidth = Math.round(Math.max(w, h) * WIDTH);
    this.layoutConfig = { h: { promptsNode: "100%" }, w: { promptsNode: `${this.panelWidth}px` } };
    super.init(props);
    const { controller, prompts, supportedPrompts } = props;
    this.addChildren([configure(PromptsView, { slot: "promptsNode", controller, prompts, supportedPrompts })]);
  }

  override postBuildRendering(): boolean | void {
    if (this.maskNode) {
      this.maskNode.className = "mask";
      css.addClass(this.domNode, "has-mask");
      this.domNode!.append(this.maskNode);
    }
    return super.postBuildRendering();
  }

  openPrompt(open: () => void): void {
    // One is about to open: people have tapped twice meanwhile.
    if (this.hasEditor) return;
    this.hasEditor = true;
    if (this.controller.orientation !== UPRIGHT) {
      open();
      return;
    }
    this._noAnimation = false;
    this.slide();
    afterTransition(this, this.promptsNode, open);
  }

  closePrompt(): void {
    this.hasEditor = false;
    this.slide();
  }

  /** An editor stays open, with what was entered, and finds its row where that is by then. */
  rootOrientationChange(): void {
    this._noAnimation = true;
    this.slide();
  }

  /** A click beside the panel goes back to the results. */
  _onclick(event: DomEvent): void {
    if (!this.maskNode) return;
    event.cancel();
    page.zorvApp.goBack();
  }

  _ontouchend(event: DomEvent): void {
    this._onclick(event);
  }

  /** To where the panel belongs. */
  private slide(): void {
    const { style } = this.promptsNode;
    const isAside = this.hasEditor && this.controller.orientation === UPRIGHT;
    style.transitionDuration = this._noAnimation ? "0s" : "";
    style.left = isAside ? `${-Math.floor(this.panelWidth * ASIDE)}px` : "0px";
  }
}
