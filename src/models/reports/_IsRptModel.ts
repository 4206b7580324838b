import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import type { RequestCallbacks, RequestRecord } from "../../host/request";
import type { PageByUnit } from "./_ReportDataService";
import type { Prompts, ResultCallbacks } from "./_ResultSetXt";

/** An operation of the data service whose answer is the report's new data. */
type Operation =
  "execute" | "sort" | "pivot" | "drillGrid" | "drill2Grid" | "linkToObject" | "pageBy" | "addQuickGroup";

/** Makes a model hold the data and the prompts of a report, which its data service fetches. */
export const _IsRptModel = defineMixin(
  "zorvquib._IsRptModel",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** Made for this model, and ends with it. */
      dataService?: any;
      /** The last results. */
      data?: any;
      prompts?: Prompts;
      /** Set when another page failed or people stopped waiting for it: the server may be there all the same. */
      pageOnShow?: PageByUnit[];

      override destroy(owner?: boolean): void {
        this.setPrompts();
        this.dataService?.destroy();
        super.destroy(owner);
      }

      getDataService(): any {
        return this.dataService;
      }

      /** The former ones end. */
      setPrompts(prompts?: Prompts): void {
        if (prompts !== this.prompts) this.prompts?.destroy();
        this.prompts = prompts;
        if (prompts) prompts.host = this;
      }

      setData(data: any): void {
        this.set("data", data);
        if (!this.prompts) this.setPrompts(this.dataService.getPrompts());
      }

      /** Runs the report that the record names by its `did`; `forceExec` passes by all caches. */
      execute(record: Record<string, any>, callbacks?: ResultCallbacks, options?: object): void {
        const fresh = record.forceExec && { execFlags: 1, doNotUpdateCaches: true };
        const params = { tzlId: record.did, ...record, ...fresh };
        this.dataService.execute(params, this.keepResults(callbacks, true), options);
      }

      /** Fetches the results of the last execution again. */
      refresh(_params?: unknown, callbacks?: ResultCallbacks): void {
        this.askAtPage(callbacks, () => this.dataService.getResults({}, this.keepResults(callbacks, true)));
      }

      /** Goes on with the execution that asked for the prompts, which the user has answered. */
      answerPrompts(callbacks?: ResultCallbacks): void {
        this.dataService.answerPrompts(this.prompts, this.keepResults(callbacks));
      }

      getPageByTree(callbacks?: RequestCallbacks): void {
        this.askAtPage(callbacks, () => this.dataService.getPageByTree(callbacks));
      }

      sort(...args: unknown[]): void {
        this.change("sort", args);
      }
      pivot(...args: unknown[]): void {
        this.change("pivot", args);
      }
      drillGrid(...args: unknown[]): void {
        this.change("drillGrid", args);
      }
      drill2Grid(...args: unknown[]): void {
        this.change("drill2Grid", args);
      }
      linkToObject(...args: unknown[]): void {
        this.change("linkToObject", args);
      }
      pageBy(...args: unknown[]): void {
        this.change("pageBy", args);
      }
      addQuickGroup(...args: unknown[]): void {
        this.change("addQuickGroup", args);
      }

      /** Hands an operation to the service; its last argument are the callbacks. A graph can do less than a grid. */
      change(operation: Operation, args: unknown[]): void {
        const [callbacks] = args.slice(-1) as [ResultCallbacks?];
        const ask = () => this.dataService[operation](...args.slice(0, -1), this.keepResults(callbacks));
        if (!this.dataService[operation]) callbacks?.failure?.({ message: "This report doesn't offer that." });
        else if (operation === "pageBy") ask();
        else this.askAtPage(callbacks, ask);
      }

      /** Asks for more of what is on show once the server is at that page. */
      askAtPage(callbacks: RequestCallbacks = {}, ask: () => void): void {
        const { failure, canceled } = callbacks;
        const success = () => {
          this.pageOnShow = undefined;
          ask();
        };
        if (this.pageOnShow) this.dataService.pageBy(this.pageOnShow, { success, failure, canceled });
        else ask();
      }

      /** Keeps the answers in the model before the caller hears of them. */
      keepResults(callbacks: ResultCallbacks = {}, renewsPrompts = false): ResultCallbacks {
        const { success, prompts } = callbacks;
        const renewPrompts = () => this.setPrompts(this.dataService.getPrompts());
        return {
          ...callbacks,
          success: (data, record) => {
            this.pageOnShow = undefined;
            this.setData(data);
            if (renewsPrompts) renewPrompts();
            success?.(data, record);
          },
          // A caller that can't ask for answers must hear of a failure.
          ...(prompts && {
            prompts: (definitions: any, record?: RequestRecord) => {
              renewPrompts();
              prompts(definitions, record);
            },
          }),
        };
      }
    },
);
