/** The prompts that a report or document asks, over the button that runs it. */

import { isOffline } from "../../core/bridges";
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { publisher } from "../../core/publisher";
import type { WebPrompt } from "../../filtering/prompts/WebPrompt";
import { STYLES } from "../../filtering/prompts/WebPrompt";
import type { WebPrompts } from "../../filtering/prompts/WebPrompts";
import { page } from "../../host/page";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { Container } from "../../widgets/Container";
import { DPIManager } from "../../widgets/DPIManager";
import { slot } from "../../widgets/slot";
import { Button } from "../../widgets/touch/controls";
import { PromptsList } from "./PromptsList";

const DOCUMENT = 14081;

@scriptClass("zorvquib.android.ui.PromptsView")
export class PromptsView extends mix(Container, _HasLayout) {
  override layoutConfig: LayoutConfig | undefined = {
    h: { summaryNode: "100%", cmdNode: "90px" },
    w: { summaryNode: "100%", cmdNode: "100%" },
  };
  controller?: any;
  prompts?: WebPrompts;
  supportedPrompts?: WebPrompt[];
  promptList!: PromptsList;
  cmdButton!: Button;
  override markupString =
    `<div id="{@id}" class="zorvquib-Prompts {@cssClass}" style="{@cssText}">` +
    `<div class="summary"></div><div class="command"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    summaryNode: slot(0),
    cmdNode: slot(-1),
  };

  override init(props?: Props): void {
    super.init(props);
    const { prompts, supportedPrompts } = this;
    if (!prompts || !supportedPrompts) return;
    const isTablet = page.zorvApp.isTablet();
    const title = { title: desc(2550, "FILTERS"), isTtl: true };
    const isDocument = Number(prompts.host?.st) === DOCUMENT;
    this.addChildren([
      configure(PromptsList, {
        alias: "promptList",
        slot: "summaryNode",
        items: isTablet ? [title, ...supportedPrompts] : supportedPrompts,
        // On a tablet the row stays chosen beside its editor.
        canItemLinger: (item: any) => !isTablet || item.getStyle?.() === STYLES.SWITCH,
      }),
      configure(Button, {
        alias: "cmdButton",
        slot: "cmdNode",
        cssClass: "zorvquib-GlowButton",
        text: isDocument ? desc(3650, "Run Document") : desc(3649, "Run Report"),
        enabled: !isOffline(),
        onclick: () => this.controller.answerPrompts(),
      }),
    ]);
    publisher.subscribe(
      publisher.NO_SRC,
      publisher.CONNECTIVITY_CHANGED_EVENT,
      (isOnline: unknown) => {
        if (!this.destroyed) this.cmdButton.set("enabled", !!isOnline);
      },
      this.id,
    );
  }

  openPrompt(open: () => void): void {
    const { controller, parent } = this;
    // The report has gone on without its prompts.
    if (!controller.prevController && !controller.nextController) return;
    if (parent?.openPrompt) parent.openPrompt(open);
    else open();
  }

  closePrompt(): void {
    this.parent?.closePrompt?.();
  }

  /** An editor stays open over the list, with what was entered. */
  rootOrientationChange(): void {
    this.promptList.rootOrientationChange();
  }
}

DPIManager.registerClass(PromptsView, "h", "cmdNode", { 160: 60, 213: 60, 240: 90, 320: 120 });
