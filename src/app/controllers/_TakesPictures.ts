import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { walk, zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { dom } from "../../widgets/dom";
import type { ViewController } from "./ViewController";

/** Milliseconds until the page shows what it should, without menu or dialog, before the phone app takes a picture. */
const SETTLE_TIME = 100;

/** Has the phone app take pictures of what is on show: to preview it, to send it and to write on it. */
export const _TakesPictures = defineMixin(
  "zorvquib.android.controllers._TakesPictures",
  <S extends Class<ViewController>>(Super: S) =>
    class extends Super {
      ttl?: string;
      isFullScreen = false;
      /** The user is writing on a picture. */
      ignoreAnnotationMenuItem = false;

      /** The bars went away again if they were there for a moment. */
      cancelFlashFullScreen(): unknown {
        this.frame?.cancelFlashFullScreen();
        return this.getRoot().cancelFlashFullScreen();
      }

      /** Keeps the pictures by which the object is previewed before it is opened. */
      takeScreenShot(): void {
        const { view, pid } = this;
        const sizes: { w: number; h: number }[] = walk("android.ui.PropertiesView", zorvquib)?.getPreviewSizes() ?? [];
        if (!view?.domNode) return;
        const { x, y, w, h } = view.getCaptureDimensions?.() ?? dom.position(view.domNode);
        const { w: ww, h: wh } = dom.windowDim();
        for (const { w: pw, h: ph } of sizes) {
          const size = { w: Math.max(w, pw), h: Math.max(h, ph), pw, ph, ww, wh };
          mobileApp()?.takeScreenShot(JSON.stringify({ pid, tzlId: this.did || this.getDepth(), x, y, ...size }));
        }
      }

      /** Sends a picture by mail. */
      share(subject: string, useDefault: boolean): void {
        this.later(
          () => {
            const mail = { attachmentName: this.getPlainTitle(), subject, useDefault };
            mobileApp()?.takeScreenShotAndSend(this.getFrameArea(), JSON.stringify(mail));
          },
          { after: SETTLE_TIME },
        );
      }

      startAnnotate(): void {
        if (this.ignoreAnnotationMenuItem) return;
        this.ignoreAnnotationMenuItem = true;
        mobileApp()?.showProgress([desc(8445, "Loading")], false);
        const address = `javascript:zorvquib.all["${this.id}"].onAnnotationFinished()`;
        this.later(() => mobileApp()?.startAnnotate(this.getFrameArea(), this.getPlainTitle(), address), {
          after: SETTLE_TIME,
        });
      }

      /** Called by the phone app. */
      onAnnotationFinished(): void {
        this.ignoreAnnotationMenuItem = false;
      }

      private getFrameArea(): string {
        if (this.isFullScreen) this.cancelFlashFullScreen();
        const { w: ww, h: wh } = dom.windowDim();
        return JSON.stringify({ ...this.frame?.getPosition(), ww, wh });
      }

      getPlainTitle(): string {
        return string.decodeHtmlString(this.ttl);
      }
    },
);
