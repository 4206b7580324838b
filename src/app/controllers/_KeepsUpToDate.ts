import { isOffline, mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { publisher, type Subscription } from "../../core/publisher";
import { type AnyMap, emptyFn, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { ResultCallbacks } from "../../models/reports/_ResultSetXt";
import type { DocDataServiceXt } from "../../models/reports/DocDataServiceXt";
import { whenFree } from "../whenFree";
import type { ViewController } from "./ViewController";

/** Why the device's copy is checked, besides the first look at it: its view came back, or its time has come. */
export const CAME_BACK = 1;
export const TIMER = 2;
/** The server has new data for certain: it isn't asked. */
export const SENT = 3;
/** The id of a copy that was never one. */
const NO_CACHE = "0".repeat(32);
const TOAST_TIME = 3000;

/** What a controller does about the device's copy of its results, which may be older than the server's. */
export const _KeepsUpToDate = defineMixin(
  "zorvquib.android.controllers._KeepsUpToDate",
  <S extends Class<ViewController>>(Super: S) =>
    class extends Super {
      /** To the news of the connection, when the last check had none. */
      private news?: Subscription;
      /** What has last asked people the questions of a newer version. */
      protected newerQuestions?: ViewController | undefined;

      /** There is a newer version for certain. It comes when nothing is open any more, and nothing waits to be sent. */
      get isBehind(): boolean {
        return false;
      }

      /** Remembers that, until newer results show. */
      protected stayBehind(): void {}

      /** The elements by which people have grouped a document. */
      getDesiredElements?(elements?: string[]): string;

      /** Shows new results. */
      setData(_data: any, _reload?: boolean): void {}

      getPageByTree(_force?: boolean): void {}

      /** Hands on newer results, or the part of them that people were at. */
      protected keepPage(answer: unknown, show: (data: unknown) => void): void {
        show(answer);
      }

      /** Asks the user again for what the object wants to know. */
      reprompt(): void {}

      /** What the device knows about its copy of the results. */
      getCacheInfo(): AnyMap | undefined {
        return this.model?.ci ?? this.model?.data?.ci;
      }

      /** The copy that is meant when `checkCache` is given none. */
      getCachedResult(): AnyMap | undefined {
        return undefined;
      }

      invalidClientCache(): void {
        const cid = this.getCacheInfo()?.cid;
        if (page.zorvApp.useBinaryFormat && cid) mobileApp()?.removeLiveCache(this.pid!, cid);
      }

      /** Has the server send the results again. */
      refresh(params?: AnyMap, callbacks?: RequestCallbacks): void {
        const success = (answer: unknown) => {
          if (answer) this.view?.refresh?.();
        };
        this.model.refresh(params, wrapCallbacks<RequestCallbacks>({ success }, callbacks ?? {}));
      }

      /** Runs the object anew, and begins it again. `source` is the widget that asks for it. */
      reExecute(source?: any): void {
        if (!page.zorvApp.useBinaryFormat) {
          source?.model.raiseEvent({ name: "refresh" });
          return;
        }
        this.invalidClientCache();
        const callbacks = { success: (answer: unknown) => this.takeData(answer), prompts: () => this.askNewer() };
        this.executeAgain({}, callbacks, { refresh: true });
      }

      /** Runs it once more for that service. The page stays at the run that it shows. */
      runBeside(service: DocDataServiceXt, callbacks: ResultCallbacks): void {
        this.invalidClientCache();
        service.execute({ tzlId: this.did, ...this.describeRun() }, callbacks, { refresh: true });
      }

      /** The newer version has questions. Who leaves them gets it later. */
      private askNewer(release: () => void = emptyFn): void {
        if (this.destroyed) {
          release();
          return;
        }
        this.stayBehind();
        zorvquib.alert(desc(8619, "New prompts were added to the document."), () => {
          release();
          if (this.destroyed) return;
          this.reprompt();
          this.newerQuestions = this.nextController;
        });
      }

      /** Replaces the results by newer ones, if there are any. `done` runs unless the user has to do something first. */
      override checkCache(
        resultSet: AnyMap | undefined = this.getCachedResult(),
        params: AnyMap = this.describeObject(),
        done: () => void = emptyFn,
        mode: number | false = false,
        options?: object,
      ): void {
        const app = page.zorvApp;
        // Where requests are addresses, the device has no copies to check. What it has sent is new all the same.
        const mayBeOld = app.useBinaryFormat || mode === SENT;
        // What a drill has led to can't be run again by itself.
        if (!mayBeOld || !resultSet?.ifc || !this.did) {
          done();
          return;
        }
        this.news?.clear();
        const isTimed = mode === TIMER;
        const tellsUser = !isTimed && !(mode === CAME_BACK && resultSet.ci?.cid === NO_CACHE);
        this.setToolbarsActive(false);
        const release = () => this.setToolbarsActive(true);
        const finish = () => {
          release();
          if (this.destroyed) return;
          this.getPageByTree(true);
          if (this.isCurrent()) {
            const text = "Your view has been updated with the latest version of the document.";
            if (tellsUser) app.showToastNotification(desc(8617, text), TOAST_TIME);
            this.generateActionToolbar();
          }
          done();
        };
        const update = (isRefreshed: boolean): ResultCallbacks => ({
          success: (answer) => {
            if (isRefreshed || this.destroyed) finish();
            else {
              this.keepPage(answer, (data) => {
                this.takeData(data);
                finish();
              });
            }
          },
          prompts: () => this.askNewer(release),
          failure: release,
          canceled: release,
        });
        const end = () => {
          release();
          done();
        };
        const execute = () => {
          // It may give way to what people enter, now or while it is made.
          this.stayBehind();
          this.finishInput();
          // A submission that the server has refused, and that people have opened again, is in this version alone.
          if (this.findEdited().length || this.model.txrcd?.pending === false) end();
          else {
            if (mode === SENT) this.invalidClientCache();
            this.executeAgain(
              { ...params, isAutoRefresh: isTimed },
              update(false),
              mode === SENT ? { refresh: true } : undefined,
              app.isTablet(),
            );
          }
        };
        const updateLater = (work: () => void) => {
          release();
          whenFree(this, "newerResults", () => {
            // Who comes back from another object has newer results looked for anew.
            if (!this.isCurrent()) return;
            // Without a network the phone would answer with its own copy.
            if (isOffline()) this.checkOnline(resultSet, params, mode);
            else {
              this.setToolbarsActive(false);
              work();
            }
          });
        };
        if (mode === SENT) {
          updateLater(execute);
          return;
        }
        const service = this.model.getDataService();
        service.checkCache(
          { ...resultSet.ci, isAutoRefresh: isTimed },
          {
            success: ({ needUpdate, refresh }: AnyMap) => {
              if (this.destroyed) release();
              else if (!needUpdate) end();
              else updateLater(isTimed && refresh ? () => this.refreshAgain(update(true), true) : execute);
            },
            failure: () => {
              if (this.destroyed || app.onMobileDevice()) {
                release();
                if (!this.destroyed && !mobileApp()?.isOnline()) this.checkOnline(resultSet, params, mode);
              } else updateLater(isTimed ? () => this.refreshAgain(update(true)) : execute);
            },
            canceled: release,
          },
          options,
        );
      }

      /** Makes up for a check when there is a network. Who comes back from another object has newer results looked for anyway. */
      private checkOnline(resultSet: AnyMap, params: AnyMap, mode: number | false): void {
        const { NO_SRC, CONNECTIVITY_CHANGED_EVENT } = publisher;
        const check = () => {
          if (this.isCurrent() && !this.isBehind) this.checkCache(resultSet, params, undefined, mode);
        };
        const checkLater = (isOnline: boolean) => {
          if (isOnline) whenFree(this, "checkOnline", check, true);
        };
        // Who drills meanwhile has it checked, too.
        this.news?.clear();
        this.news = publisher.subscribe(NO_SRC, CONNECTIVITY_CHANGED_EVENT, checkLater, this.id);
      }

      /** New data for an object that may have gone meanwhile. */
      private takeData(answer: unknown): void {
        if (!this.destroyed) this.setData(answer, true);
      }

      private describeObject(): AnyMap {
        const { did, n, st, t, sub_id } = this as AnyMap;
        return { did, n, st, t, sub_id };
      }

      private setToolbarsActive(active: boolean): void {
        this.getRoot().setActionToolbarStatus(active);
        if (!this.destroyed) this.frame?.setActionToolbarStatus(active);
      }

      private answerParams(): AnyMap {
        const { prompts } = this.model;
        return prompts ? { promptsAnswerXML: prompts.getAnswerXML() } : {};
      }

      private describeRun(): AnyMap {
        const desiredElements = this.getDesiredElements?.();
        return { ...(desiredElements && { desiredElements }), ...this.answerParams() };
      }

      private executeAgain(
        params: AnyMap,
        callbacks: ResultCallbacks,
        options?: object,
        useRefreshProgress = false,
      ): void {
        page.zorvApp.closeAllDialogs();
        // It may have come without a run.
        const request = { did: this.did, ...params, ...this.describeRun(), useRefreshProgress };
        this.model.execute(request, callbacks, options);
      }

      private refreshAgain(callbacks: ResultCallbacks, isAutoRefresh = false): void {
        const app = page.zorvApp;
        app.closeAllDialogs();
        const params = { fresh: false, useRefreshProgress: app.isTablet(), isAutoRefresh, ...this.answerParams() };
        this.refresh(params, callbacks);
      }
    },
);
