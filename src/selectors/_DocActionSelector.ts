/** A selector of one item, which submits the edits of its targets, discards them or has the server calculate with them. */
import { type Class, defineMixin } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { base64 } from "../core/util/base64";
import { ask } from "../host/ask";
import { page } from "../host/page";
import type { ServerError } from "../host/request";
import { codeOf, NOTHING_TO_SUBMIT } from "../models/doc/answerStatus";
import type { DocumentAnswer } from "../models/document";
import { splitKeys, unionKeys } from "../models/elementIds";
import type { AnyDocModel } from "../models/ViewerDocModel";
import { css } from "../widgets/css";
import { setInfoWindowLock } from "../widgets/popup/infoWindowLock";
import type { Widget } from "../widgets/Widget";
import type { SelectorNode } from "./KeepsChoice";

/** The selector of documents. */
interface Selector extends Widget {
  node: SelectorNode;
  ck: string;
  tks?: string;
  model: AnyDocModel;
  controller?: any;
  initControlInfo(): void;
}

const ACTION = { discard: 4, submit: 8 } as const;
const RECALCULATE = 16;
/** What follows a submit. */
const AFTER = {
  message: 1,
  again: 8,
  open: 16,
  force: 0x10000000,
  dropCache: 0x20000000,
  linkAnswers: 0x40000000,
} as const;
const REQUIRED_MISSING = 0x800424e3;
const TOAST_TIME = 3500;
/** Milliseconds until the toast with the message shows. */
const MESSAGE_TIME = 100;

const STAYS =
  "There is no network, and what you entered for earlier choices can't wait for one. It stays here: submit it when you " +
  "are online again.";

const isBinary = (): boolean => !!page.zorvApp?.useBinaryFormat;
const toast = (text: string): void => zorvquib.toast(text, TOAST_TIME);

export const _DocActionSelector = defineMixin(
  "zorvquib._DocActionSelector",
  <S extends Class<Selector>>(Super: S) =>
    class extends Super {
      extCls = "zorvquib-ActionSelector";
      type: any = 8;
      targets: any = null;
      /** The action, its caption, and whether it is asked about first. */
      aa = 0;
      dpTxt = "";
      dpCfm = false;
      /** What follows a submit: bits, message, and the object to open with its type. */
      sac = 0;
      msg?: string;
      rsid?: string;
      rst?: number;
      /** People know that the device is offline. */
      networkToastShowed = false;

      override initControlInfo(): void {
        const { defn = {}, data } = this.node;
        this.aa = Number.parseInt(defn.aa, 10) || 0;
        this.dpTxt = defn.dpTxt ?? this.defaultCaption();
        this.dpCfm = !!defn.dpCfm;
        this.sac = Number.parseInt(defn.sac, 10) || 0;
        Object.assign(this, { msg: defn.msg, rsid: defn.rsid, rst: defn.rst });
        data.elms = [{ n: this.dpTxt, v: this.dpTxt }];
        super.initControlInfo();
      }

      private defaultCaption(): string {
        if (this.aa === ACTION.submit) return desc(5369, "Submit");
        if (this.aa === ACTION.discard) return desc(8233, "Discard changes");
        return this.aa === RECALCULATE ? desc(8232, "Recalculate") : "";
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        this.domNode?.addEventListener("touchstart", ({ target }) => css.addClass(target as Element, "glow"), {
          passive: true,
        });
        this.domNode?.addEventListener("touchend", ({ target }) => css.removeClass(target as Element, "glow"), {
          passive: true,
        });
        return result;
      }

      /** The item can be chosen again. */
      selectorControlChange(widget: any): void {
        if (widget.selectedIndex !== 0) return;
        this.executeAction();
        widget.select?.([]);
      }

      executeAction(): void {
        this.lock(true);
        this.model.finishInput?.();
        if (this.aa === ACTION.submit) {
          this.confirmed(desc(8313, "Do you want to submit your changes?"), () => this.onCommit());
        } else if (this.aa === ACTION.discard) {
          this.confirmed(desc(8322, "Do you want to discard your changes?"), () => this.onDiscard());
        } else this.onRecalculate();
      }

      private lock(isOn: boolean): void {
        setInfoWindowLock(this.parent, this, isOn);
      }

      /** It locks this document alone: people may have gone on to another one, which has waits of its own. */
      private setEnding(isOn: boolean): void {
        const { model, controller } = this;
        model.isEnding = isOn;
        controller?.view?.lock?.();
        if (isOn) zorvquib.mask.show("Running");
        else if (model.isOnShow?.() !== false) zorvquib.mask.hide();
      }

      private confirmed(text: string, act: () => void): void {
        if (!this.dpCfm) {
          act();
          return;
        }
        ask({
          name: "transaction",
          title: this.dpTxt,
          text,
          confirmText: desc(1442, "OK"),
          onConfirm: act,
          onClose: () => this.lock(false),
        });
      }

      // Submit

      onCommit(): void {
        this.lock(false);
        // The server checks it otherwise, and for a button without targets.
        if (!isBinary() && this.tks && !this.validateRequiredObjects()) {
          this.tellMissing();
          return;
        }
        const { model } = this;
        // All or nothing: a part that goes alone would be stored without what belongs to it.
        if (model.leavesEdits?.(this.ck)) {
          zorvquib.alert(STAYS);
          return;
        }
        this.setEnding(true);
        const callbacks = {
          success: (result: DocumentAnswer) => this.onSubmitted(result),
          failure: (error: ServerError) => this.onSubmitFailed(error),
          canceled: () => this.setEnding(false),
        };
        model.sendTransactionActions(this.ck, ACTION.submit, model.newCallback(callbacks));
      }

      private onSubmitted(result: DocumentAnswer): void {
        const { model, controller, msg } = this;
        this.setEnding(false);
        if (model.txrcd || result["offln"]) controller?.offlineTransactionsSubmitted?.(this.ck);
        if (model.isPartOfSubmit?.(result)) {
          this.onCommit();
          return;
        }
        if (result["offln"]) {
          this.tellOffline();
          // The phone has the first rows of a grid alone. Longer ones stay as people have edited them.
          const isWhole = (key: string) => {
            const { bc = 0, tc = 0 } = model.getUnitInstance(key, 1)?.rw?.row ?? {};
            return bc >= tc;
          };
          model.transactionUpdate({ ...result, pukeys: unionKeys(...splitKeys(result.pukeys).filter(isWhole)) });
          return;
        }
        // Whatever follows, people may come back to this page, and the server may have sorted its rows anew.
        if (page.zorvApp?.isMobile) controller?.generateActionToolbar?.();
        model.transactionUpdate(result);
        const follow = () => this.followSubmit();
        if (!(this.sac & AFTER.message) || !msg) follow();
        else if (isBinary()) {
          toast(msg);
          this.later(follow, { after: MESSAGE_TIME, survivesUnrender: true });
        } else zorvquib.alert(msg, follow);
      }

      private tellOffline(): void {
        if (!isBinary() || this.networkToastShowed) return;
        this.networkToastShowed = true;
        const promise = desc(9259, "Transaction will be submitted when connectivity is resumed.");
        toast(`${desc(9258, "No Network Connectivity")}. ${promise}`);
      }

      private followSubmit(): void {
        const { sac, controller, model } = this;
        if (sac & AFTER.dropCache) controller.invalidClientCache();
        if (sac & AFTER.open) {
          const linkAnswers = `<hl mid="${model.mid}" srct="2" aopam="1"><prms></prms></hl>`;
          controller.onExecuteNewObject(this, {
            did: this.rsid,
            objType: this.rst,
            forceExec: !!(sac & AFTER.force),
            ...(sac & AFTER.linkAnswers && { linkAnswers }),
          });
        } else if (sac & AFTER.again) controller.onReExecute(this);
        else controller?.queueChanged?.();
      }

      private tellMissing(): void {
        this.model.refuseSubmit?.(this.ck);
        zorvquib.alert(desc(9200, "You have some required inputs that are not modified."));
      }

      private onSubmitFailed(error: ServerError): void {
        const { message, requireDeviceCertificate } = error;
        all.quibAlertx9?.destroy();
        this.setEnding(false);
        if (this.model.isPartOfSubmit?.(error)) {
          this.onCommit();
          return;
        }
        if (this.model.txrcd && this.controller) {
          this.controller.offlineTransactionsSubmitted?.(this.ck);
          // The edits are still here: a transaction that is opened next must not take their place.
          this.controller.hasTxChanges = true;
        }
        const code = codeOf(error);
        if (requireDeviceCertificate) page.zorvApp.handleError(error);
        else if (code === REQUIRED_MISSING) {
          if (isBinary()) this.validateRequiredObjects();
          this.tellMissing();
        } else if (code === NOTHING_TO_SUBMIT) {
          const text = desc(9201, "You haven't made any changes to submit.");
          if (isBinary()) toast(text);
          else zorvquib.alert(text);
        } else {
          const again = isBinary() ? undefined : () => this.controller.onReExecute(this, true);
          zorvquib.alert(base64.decodeHttpHeader(message ?? ""), again);
        }
      }

      // Discard and recalculate

      onDiscard(): void {
        this.lock(false);
        const { model, controller } = this;
        model.txDiscardTargets = this.getTxTargets();
        this.setEnding(true);
        model.sendTransactionActions(this.ck, ACTION.discard, {
          success: (result: DocumentAnswer) => {
            model.transactionUpdate(result);
            controller?.transactionDiscarded?.(this.ck);
          },
          failure: (error: ServerError) => page.zorvApp.handleError(error),
          complete: () => {
            this.setEnding(false);
            delete model.txDiscardTargets;
            if (page.zorvApp?.isMobile) controller?.generateActionToolbar?.();
          },
        });
      }

      onRecalculate(): void {
        this.lock(false);
        this.model.sendTransactionActions(this.ck, RECALCULATE);
      }

      // Targets

      /** Id → 1 of every widget whose edits the selector submits or discards. */
      getTxTargets(): Record<string, 1> {
        const keys = splitKeys(this.tks ?? "");
        const ids: Record<string, 1> = {};
        const addEdited = (key?: string) => {
          for (const id of this.model.findEdited?.(key) ?? []) ids[id] = 1;
        };
        // A button without targets acts on all.
        if (!keys.length) addEdited();
        for (const key of keys) {
          addEdited(key);
          for (let n = 1; ; n++) {
            const unit = this.model.getUnitInstance(key, n);
            if (!unit?.checkRequiredObjects) break;
            for (const widget of unit.isPanelStack ? editedIn(unit) : [unit]) ids[widget.id] = 1;
          }
        }
        return ids;
      }

      /** Marks all that is missing. Answers whether nothing is. */
      validateRequiredObjects(): boolean {
        const widgets = Object.keys(this.getTxTargets()).map((id) => all[id]);
        return widgets.map((widget) => widget?.checkRequiredObjects?.() ?? true).every(Boolean);
      }
    },
);

/** The widgets of a panel stack that can be edited; those that are gone leave its list. */
function editedIn(stack: { txWidgets?: Record<string, any> }): any[] {
  const widgets = stack.txWidgets ?? {};
  for (const key in widgets) if (widgets[key].destroyed) delete widgets[key];
  return Object.values(widgets);
}
