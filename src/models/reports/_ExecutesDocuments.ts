import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { _ResultSetXt, ExecutionParams, Prompts, ResultCallbacks, ResultOptions } from "./_ResultSetXt";

/** What the mixin needs of the document's data service. */
interface DocumentService {
  model?: { controller?: { getContentDimensions(): { w: number; h: number } }; serverOrientation?: number };
  /** Has the service read the answers first: each may bring a new state of the document. */
  wrapCallback(callbacks?: RequestCallbacks): RequestCallbacks;
}

/** Makes the execution service one for documents. */
export const _ExecutesDocuments = defineMixin(
  "zorvquib._ExecutesDocuments",
  <S extends Class<Mixed<typeof _ResultSetXt> & DocumentService>>(Super: S) =>
    class extends Super {
      override objectType = 55;

      override execute(params: ExecutionParams, callbacks?: ResultCallbacks, options?: ResultOptions): void {
        this.tzlId = params.objectID || params.tzlId || this.tzlId;
        super.execute({ ...params, taskId: "RWExecute", objectID: this.tzlId }, callbacks, options);
      }

      override getResults(params?: Record<string, any>, callbacks?: RequestCallbacks): void {
        const { w: availableWidth, h: availableHeight } = this.model!.controller!.getContentDimensions();
        const executionOrientation = mobileApp()?.getOrientation();
        // The device may be turned before the answer is here.
        const success = () => {
          this.model!.serverOrientation = executionOrientation;
        };
        super.getResults(
          {
            taskId: "androidRWExecute",
            styleName: "RWDocumentMobileStyle",
            useTerseElementId: 1,
            ...params,
            availableWidth,
            availableHeight,
            executionOrientation,
          },
          wrapCallbacks<RequestCallbacks>({ success }, this.wrapCallback(callbacks)),
        );
      }

      override answerPrompts(prompts: Prompts, callbacks?: ResultCallbacks, params?: Record<string, any>): void {
        super.answerPrompts(prompts, this.wrapCallback(callbacks), params);
      }

      override loadPrompts(callbacks: RequestCallbacks, params?: Record<string, any>): void {
        super.loadPrompts(this.wrapCallback(callbacks), params);
      }
    },
);
