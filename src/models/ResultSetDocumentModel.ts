import { mobileApp } from "../core/bridges";
import { scriptClass } from "../core/classes";
import { type RequestCallbacks, type RequestConfig, type ServerError, wrapCallbacks } from "../host/request";
import type { Choices } from "./doc/Choices";
import { readManualColors } from "./doc/colors";
import type { DocumentAnswer } from "./document";
import { ViewerDocModel } from "./ViewerDocModel";

/** A document that the server executes: it comes with the first answer, after the prompts that it may ask. */
@scriptClass("zorvquib.ResultSetDocumentModel")
export class ResultSetDocumentModel extends ViewerDocModel {
  /** Seconds between looks for newer data. */
  rf?: number | string;
  /** Group-by elements that a link brings along, while its answer is handed to the caller. */
  gbElements?: any;
  /** What was chosen in the version before this one. */
  private formerChoices?: Choices | undefined;

  override destroy(owner?: boolean): void {
    this.setPrompts();
    super.destroy(owner);
  }

  /** The former ones end. */
  setPrompts(prompts?: any): void {
    if (prompts !== this.prompts) this.prompts?.destroy();
    this.prompts = prompts;
    if (prompts) prompts.host = this;
  }

  execute(params: Record<string, any>, callbacks?: RequestCallbacks | null, config?: RequestConfig): void {
    const { did, t, objType = t, forceExec } = params;
    const request = { ...params, tzlId: did, objType, ...(forceExec && { freshExec: true, doNotUpdateCaches: true }) };
    const own = {
      success: (answer: DocumentAnswer) => {
        this.takeDocument(answer);
        this.renewPrompts();
      },
      prompts: () => this.renewPrompts(),
    };
    const set = this.awaitVersion(wrapCallbacks<RequestCallbacks>(own, callbacks ?? {}));
    this.needService().execute(request, this.newCallback({ ...set, method: "execute" }), config);
  }

  /** Shows a document that is here already. */
  open({ data }: { data?: DocumentAnswer }, callbacks?: RequestCallbacks | null): void {
    this.serverOrientation = mobileApp()?.getOrientation();
    if (data) this.takeDocument(data);
    callbacks?.success?.(this);
    callbacks?.complete?.(this as any);
  }

  /** Chooses what was chosen in the version before. `tell` hears when something of it can't be had, and `end` runs last. */
  chooseAgain(tell: (error?: ServerError) => void, end: () => void): void {
    const { formerChoices: former } = this;
    this.formerChoices = undefined;
    const success = () => {
      for (const [stack, panel] of former?.panels ?? []) this.choices.panels.set(stack, panel);
      if (former?.haveNameless) tell();
    };
    const selections = former?.getSelections() ?? [];
    const callbacks = { success, failure: tell, canceled: () => tell(), complete: end };
    if (selections.length) this.fetchWhole(selections, callbacks);
    else {
      success();
      end();
    }
  }

  answerPrompts(callbacks?: RequestCallbacks | null): void {
    const own = { success: (answer: DocumentAnswer) => this.takeDocument(answer) };
    const set = this.awaitVersion(wrapCallbacks<RequestCallbacks>(own, callbacks ?? {}));
    this.needService().answerPrompts(this.prompts, set);
  }

  linkToObject(params: Record<string, any>, callbacks?: RequestCallbacks | null): void {
    const set = wrapCallbacks<RequestCallbacks>({ prompts: () => this.renewPrompts() }, callbacks ?? {});
    set.success = (answer: DocumentAnswer) => {
      this.takeDocument(answer);
      this.renewPrompts();
      this.gbElements = params.groupByElements;
      try {
        callbacks?.success?.(answer);
      } finally {
        delete this.gbElements;
      }
    };
    this.needService().linkToObject(params, set);
  }

  getPageByTree(callbacks?: RequestCallbacks | null): void {
    this.needService().getPageByTree(callbacks);
  }

  /** People may be answering the former ones. */
  private renewPrompts(): void {
    if (!this.controller?.repromptFlag) this.setPrompts(this.needService().getPrompts());
  }

  /** The members of the answer become the model's. What was made of the former document ends. */
  private takeDocument(answer: DocumentAnswer): void {
    const { id, prompts } = this;
    if (answer.defn && answer.defn !== this.defn) this.clearDisposables();
    // A submit would replace the transaction that the former document was opened with.
    this.txrcd = undefined;
    Object.assign(this, answer, { id, prompts });
    if (answer.data) {
      this.formerChoices = this.choices;
      this.beginRows();
      this.takeChosen(answer);
      delete this.dataCache;
      delete this.infoWinByKey;
      delete this.infoWindows;
    }
    if (!answer.defn) return;
    this.ondefnChange();
    readManualColors(this.defn?.epm);
  }
}
