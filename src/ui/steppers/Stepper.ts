/** Shows one value between a "+" and a "-" that move it by one step, once or for as long as they are held. */

import { mix, scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _RepeatsSteps } from "./_RepeatsSteps";
import type { StepperContentProvider } from "./StepperContentProvider";

@scriptClass("zorvquib.Stepper")
export class Stepper extends mix(Container, _RepeatsSteps) {
  /** Not destroyed together with the stepper. */
  declare provider: StepperContentProvider;
  /** Stands over the value. */
  title = "";
  override cssDisplay = "inline-grid";
  orientation: "vertical" | "horizontal" = "vertical";
  /** The text before the first paint. */
  text: string | number | undefined = "";
  titleNode!: HTMLElement;
  nextNode!: HTMLElement;
  textNode!: HTMLElement;
  prevNode!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-Stepper {@orientation} {@cssClass}" style="{@cssText}" zorvAttach:click,mousedown,selectstart>` +
    `<div class="title">{@en@title}</div><div class="next">+</div><div class="text">{@en@text}</div><div class="prev">-</div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    titleNode: slot(0),
    nextNode: slot(1),
    textNode: slot(2),
    prevNode: slot(3),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
  };

  override preBuildRendering(): boolean | void {
    this.text = this.provider.renderItemAt();
    return super.preBuildRendering();
  }

  _onclick(event: DomEvent): boolean | void {
    this.processEvent(event.getTarget());
  }

  _onmousedown(event: DomEvent): boolean | void {
    this.holdStepper(event, "_onclick");
  }

  /** A press never selects the text. */
  _onselectstart(): boolean | void {
    return false;
  }

  /** One step for a press on that element: forward on "+", back anywhere else but on the texts. */
  processEvent(target: Node): void {
    if (this.textNode.contains(target) || target === this.titleNode) return;
    const { provider } = this;
    const isForward = this.nextNode.contains(target);
    if (!(isForward ? provider.hasNext() : provider.hasPrev())) return;
    if (isForward) provider.next();
    else provider.prev();
    this.updateDisplayText();
  }

  /** To be called when the provider was changed by others. */
  updateDisplayText(): void {
    if (this.textNode) this.textNode.textContent = `${this.provider.renderItemAt() ?? ""}`;
  }
}
