import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks, RequestConfig, RequestRecord, ServerError } from "../../host/request";
import type { ResSetLink } from "../ResultSetLink";
import { requestResult, statusOf } from "./polling";

/** What the execution services need of the prompts model that the model factory makes. */
export interface Prompts {
  getAnswerXML(): string;
  buildAnswerObject(): unknown;
  /** Whether the app can ask some of them. */
  hasSupported(): boolean;
  /** The model that asks the prompts, and ends them. */
  host?: object;
  destroy(): void;
}

export interface ResultCallbacks extends RequestCallbacks {
  /** The execution asks for answers; it goes on with `answerPrompts`. */
  prompts?(definitions: any, record?: RequestRecord): void;
  /** The execution has ended; its results are fetched next. */
  execSuccess?(answer: any): void;
  /** Why the results can't take the place of those on show any more; nothing where they can. */
  refuse?(): ServerError | undefined;
  /** Runs before the results take that place, which they do when it goes on with `finish`. */
  prepare?(msgID: string | undefined, record: RequestRecord | undefined, finish: () => void): void;
}

export interface ResultOptions {
  /** The results are not wanted: `success` gets the execution's answer. */
  statusOnly?: boolean;
  [member: string]: any;
}

/** Parameters of an execution; the services add what the server needs. */
export interface ExecutionParams {
  /** Id of the report or document. */
  tzlId?: string;
  /** Answers to its prompts, from the cell whose link opened it. */
  link?: ResSetLink;
  useRefreshProgress?: boolean;
  [name: string]: any;
}

const DOCUMENT = 55;
/** The parameters in which an execution carries answers to its prompts. */
const ANSWER_PARAMS = ["promptsAnswerXML", "elementsPromptAnswers", "valuePromptAnswers", "objectsPromptAnswers"];

/** Executes a report or a document on the server, answers its prompts and fetches its results. */
export const _ResultSetXt = defineMixin(
  "zorvquib._ResultSetXt",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** Message id of the execution whose results are on show. */
      msgId?: string;
      /** That of a newer one, while it has only asked questions: people may give these up. */
      askingId?: string;
      visName?: string;
      /** The last prompt definitions and answers, from which `getPrompts` makes a model. */
      prompts?: any;
      answers?: unknown;
      /** Id of the object that was executed. */
      tzlId?: string;
      /** Its type, a report's here. */
      objectType = 3;

      execute(params: ExecutionParams, callbacks: ResultCallbacks = {}, options?: ResultOptions): void {
        const { link, ...task } = params;
        if (link) task.linkAnswers = link.toXml();
        const { prompts, success } = callbacks;
        const isAnswered = !!task.linkAnswers || ANSWER_PARAMS.some((name) => task[name]);
        const needsPrompts = this.prompts ? !!task.promptsAnswerXML : isAnswered;
        const load = this.prompts ? {} : { includeClosed: true };
        let questions: any;
        this.runExecution(
          task,
          {
            ...callbacks,
            ...(prompts && {
              prompts: (definitions: any, record?: RequestRecord) => {
                this.prompts = definitions;
                prompts(definitions, record);
              },
            }),
            success: (results, record) => {
              if (results?.prompt || needsPrompts) this.prompts = results?.prompt;
              if (needsPrompts) this.takePrompts(questions);
              success?.(results, record);
            },
            // The page didn't ask for these answers: it needs their prompts to ask again.
            ...(needsPrompts && {
              prepare: (msgID: string, record: RequestRecord, finish: () => void) => {
                const keep = (definitions?: any) => {
                  questions = definitions;
                  finish();
                };
                const { complete, canceled } = callbacks;
                // The wait display stays until the prompts are here too.
                if (record) Object.assign(record.config, { hideWait: false, hideProgress: false });
                // The results are worth showing without them.
                this.loadPrompts({ success: keep, failure: () => keep(), complete, canceled }, { ...load, msgID });
              },
            }),
          },
          options,
        );
      }

      answerPrompts(prompts: Prompts, callbacks: ResultCallbacks = {}, params: Record<string, any> = {}): void {
        const { msgId: msgID = this.askingId ?? this.msgId, ...task } = params;
        this.runExecution(
          {
            ...task,
            objectType: page.zorvApp.useBinaryFormat ? DOCUMENT : this.objectType,
            taskId: "answerPrompts",
            msgID,
            promptAnswerXML: prompts.getAnswerXML(),
          },
          {
            ...callbacks,
            success: (results, record) => {
              this.answers = prompts.buildAnswerObject();
              callbacks.success?.(results, record);
            },
          },
        );
      }

      /** The results of an execution, by default those on show again. The services name the task. */
      getResults(params: Record<string, any> = {}, callbacks: ResultCallbacks = {}): void {
        const { msgId: messageID = this.msgId, ...task } = params;
        // They may be refused or stopped, fail or get lost: the former ones stay on show then, and requests go on naming these.
        const take = (results: any, record?: RequestRecord) => {
          const refusal = callbacks.refuse?.();
          if (refusal) {
            callbacks.failure?.(refusal, record);
            return;
          }
          if (messageID !== this.msgId) this.askingId = undefined;
          this.msgId = messageID;
          callbacks.success?.(results, record);
        };
        const success = (results: any, record?: RequestRecord) => {
          if (callbacks.prepare) callbacks.prepare(messageID, record, () => take(results, record));
          else take(results, record);
        };
        this.pollForResult({ ...task, ...this.describeExtent(), messageID }, false, { ...callbacks, success });
      }

      /** A visualization takes all rows and columns at once: it can't fetch further ones. */
      describeExtent(): object {
        return this.visName ? { colsPerPage: -1, rowsPerPage: -1 } : {};
      }

      loadPrompts(callbacks: RequestCallbacks, params: Record<string, any> = {}): void {
        const { msgID = this.askingId ?? this.msgId } = params;
        this.pollForResult({ objectType: this.objectType, ...params, taskId: "getPrompts", msgID }, false, callbacks);
      }

      linkToObject(params: ExecutionParams, callbacks?: ResultCallbacks): void {
        this.execute(params, callbacks);
      }

      /** A new model of the last prompts with their answers; nothing while no prompts are known. */
      getPrompts(): Prompts | undefined {
        if (!this.prompts) return undefined;
        const { modelFactory, viewFactory } = page.zorvApp;
        if (modelFactory) return modelFactory.newPromptsModel(this.prompts, this.answers);
        return viewFactory?.newPrompts?.(this.prompts, this.answers);
      }

      /** Whether the device's copy of the results is out of date. */
      checkCache(params: object, callbacks?: RequestCallbacks, config?: RequestConfig): void {
        const ownConfig = { src: "checkCache", override: false, silent: true, ...config, projectId: projectOf(this) };
        page.zorvApp.serverRequest({ ...params, taskId: "checkCache" }, callbacks, ownConfig);
      }

      /** For each link request, whether its target can be opened offline. */
      checkCachedLinkTargets(items: object[], callbacks?: RequestCallbacks): void {
        const config = { src: "checkCachedLinkTargets", override: false, silent: true, projectId: projectOf(this) };
        page.zorvApp.serverRequest({ taskId: "checkCachedLinkTargets", items }, callbacks, config);
      }

      urlLinkParams(): string[] {
        return [...ANSWER_PARAMS];
      }

      pollForResult(params: Record<string, any>, isExecution: boolean, callbacks: RequestCallbacks): void {
        requestResult(this, params as any, isExecution, callbacks);
      }

      /** Sends an execution, or answers for one, and goes on with what the server then wants. */
      runExecution(params: Record<string, any>, callbacks: ResultCallbacks, options: ResultOptions = {}): void {
        const { success, failure, complete, canceled, prompts, execSuccess, refuse, prepare } = callbacks;
        const end = (report?: () => void) => {
          mobileApp()?.hideProgress();
          report?.();
        };
        const hear = (answer: any, record?: RequestRecord) => {
          const msgId = answer?.id ?? this.msgId;
          this.visName = answer?.visName || this.visName;
          if (statusOf(answer) === "prompts") {
            this.askingId = msgId;
            if (prompts) this.loadPrompts({ success: prompts, failure, complete, canceled });
            else {
              const error: ServerError = { message: "Wrong status. Received Prompts while expected Result." };
              end(() => failure?.(error, record));
            }
            return;
          }
          execSuccess?.(answer);
          if (options.statusOnly) {
            this.msgId = msgId;
            end(() => success?.(answer, record));
          } else {
            this.getResults({ ...options, msgId }, { success, failure, complete, canceled, refuse, prepare });
          }
        };
        this.pollForResult(params, true, { success: hear, failure, complete, canceled });
      }

      private takePrompts(definitions?: any): void {
        this.answers = undefined;
        if (!definitions?.prompts?.length) return;
        this.prompts = definitions;
        const prompts = this.getPrompts();
        this.answers = prompts?.buildAnswerObject();
        prompts?.destroy();
      }
    },
);
