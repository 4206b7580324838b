import { mobileApp } from "../core/bridges";
import { scriptClass } from "../core/classes";
import { type RequestCallbacks, type RequestConfig, wrapCallbacks } from "../host/request";
import { readManualColors } from "./doc/colors";
import type { DocumentAnswer } from "./document";
import { ViewerDocModel } from "./ViewerDocModel";

/** A document that the server executes: it comes with the first answer, after the prompts that it may ask. */
@scriptClass("zorvquib.ResultSetDocumentModel")
export class ResultSetDocumentModel extends ViewerDocModel {
  /** Group-by elements that a link brings along, while its answer is handed to the caller. */
  gbElements?: any;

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
    const set = this.newCallback({ ...wrapCallbacks<RequestCallbacks>(own, callbacks ?? {}), method: "execute" });
    this.needService().execute(request, set, config);
  }

  /** Shows a document that is here already. */
  open({ data }: { data?: DocumentAnswer }, callbacks?: RequestCallbacks | null): void {
    this.serverOrientation = mobileApp()?.getOrientation();
    if (data) this.takeDocument(data);
    callbacks?.success?.(this);
    callbacks?.complete?.(this as any);
  }

  answerPrompts(callbacks?: RequestCallbacks | null): void {
    const own = { success: (answer: DocumentAnswer) => this.takeDocument(answer) };
    this.needService().answerPrompts(this.prompts, wrapCallbacks<RequestCallbacks>(own, callbacks ?? {}));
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

  private renewPrompts(): void {
    this.setPrompts(this.needService().getPrompts());
  }

  /** The members of the answer become the model's. What was made of the former document ends. */
  private takeDocument(answer: DocumentAnswer): void {
    const { id, prompts } = this;
    if (answer.defn && answer.defn !== this.defn) this.clearDisposables();
    // A submit would replace the transaction that the former document was opened with.
    this.txrcd = undefined;
    Object.assign(this, answer, { id, prompts });
    if (answer.data) {
      this.beginRows();
      delete this.dataCache;
      delete this.infoWinByKey;
      delete this.infoWindows;
    }
    if (!answer.defn) return;
    this.ondefnChange();
    readManualColors(this.defn?.epm);
  }
}
