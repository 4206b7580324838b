import { mobileApp } from "../core/bridges";
import { type Class, defineMixin, type Props } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import type { Obj } from "../core/Obj";
import { zorvquib } from "../core/root";
import { askForCertificate } from "./certificate";
import type { ServerError } from "./request";

/** How long a toast with an error stays, in milliseconds. */
const TOAST_TIME = 3000;

/** What is known of an error, a line each. An empty member counts as known. */
function describe(error: ServerError): string {
  const lines: unknown[] = [];
  if (error.title !== undefined) lines.push(error.title, "");
  if (error.message !== undefined) lines.push(`${desc(6828, "Error:")} ${error.message}`);
  if (error.sourceURL !== undefined) lines.push(`Source URL: ${error.sourceURL}`);
  if (error.fileName !== undefined) lines.push(`File: ${error.fileName}`);
  if (error.lineNumber !== undefined) lines.push(`Line: ${error.lineNumber}`);
  if (error.line !== undefined) lines.push(`Line: ${error.line}`);
  if (error.getResponseHeader) lines.push(`XHR: ${error.getResponseHeader("X-ZORV-TaskFailureMsg")}`);
  return lines.join("\n");
}

/** Shows the errors of the whole page, each of them once, whatever number of layers reports it. */
export const _ShowsErrors = defineMixin(
  "zorvquib.android._ShowsErrors",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      override init(props?: Props): void {
        super.init(props);
        const kept = window.onerror;
        // Answers nothing: the platform's own report goes on.
        window.onerror = (...report) => {
          this.handlePageError(...report);
          kept?.apply(window, report);
        };
      }

      /**
       * Shows an error in an alert, or as a toast where it says `useToast`. The callback runs when the user has closed the
       * alert or the toast is gone. `owner` takes its wait message down first.
       */
      handleError(error?: ServerError | null, owner?: { hideMessage(): void } | null, callback?: () => void): void {
        if (!error || error.handledError) return;
        owner?.hideMessage();
        if (error.requireDeviceCertificate) {
          error.handledError = true;
          // The question takes the place of the message.
          askForCertificate(this, error.method);
          return;
        }
        const text = describe(error);
        if (!text) return;
        error.handledError = true;
        if (error.stack) console.error(error.stack);
        if (error.useToast) {
          this.showToastNotification(text, TOAST_TIME);
          if (callback) this.later(callback, { after: TOAST_TIME });
        } else zorvquib.alert(text, callback);
      }

      /** An error that nobody caught. */
      handlePageError(message: unknown, fileName?: string, lineNumber?: number, _column?: number, error?: any): void {
        if (typeof message !== "string" || error?.handledError) return;
        this.handleError({ message, fileName, lineNumber });
      }

      showToastNotification(text: string, milliseconds: number): void {
        mobileApp()?.toast(text, milliseconds);
      }
    },
);
