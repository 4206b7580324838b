import { scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import type { AnyMap } from "../../core/root";
import { GeoLocation } from "../../filtering/prompts/GeoLocation";
import type { WebPrompts } from "../../filtering/prompts/WebPrompts";
import { page } from "../../host/page";
import { readError } from "../../host/request";
import { ViewController } from "../controllers/ViewController";

/** Asks for the answers of a report or document, and hands them back to its controller. */
@scriptClass("zorvquib.android.controllers.PromptsController")
export class PromptsController extends ViewController {
  /** What is below is not out of date because prompts were asked. */
  override doNotRefresh = true;
  prompts!: WebPrompts;
  /** Goes on with the valid answers. */
  callback!: () => void;
  ttl?: string;

  override start(params: AnyMap): void {
    super.start(params);
    const { callback, prompts, maskNode, supportedPrompts, n } = params;
    Object.assign(this, { callback, prompts });
    const config = { maskNode, prompts, supportedPrompts, controller: this };
    this.view = page.zorvApp.viewFactory.newView("Prompts", config);
    this.ttl = prompts.host?.n ?? n;
    this.getRoot().updatePrompts(this.view, this.ttl);
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.getRoot().updateContent(this.view, this.ttl, refresh);
  }

  override getDefaultMenus(): number {
    return 0;
  }

  override goUp(): boolean {
    if (!super.goUp()) this.getRoot().goBack();
    return true;
  }

  /** The run button was pressed. */
  answerPrompts(): void {
    const { id, prompts } = this;
    const fail = (error: unknown) => page.zorvApp.onerror(error);
    prompts.prepareAnswer({
      success() {
        const controller = all[id] as PromptsController | undefined;
        if (!controller) return;
        try {
          prompts.validate();
          // A place that comes from now on is none that the report runs with.
          GeoLocation.stopWaiting();
          controller.callback();
        } catch (error) {
          fail(error);
        }
      },
      failure: (error) => fail(readError(error)),
    });
  }
}
