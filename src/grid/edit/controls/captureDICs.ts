/** Edit a value with what the phone captures: a code, or a signature. */
import { mobileApp } from "../../../core/bridges";
import { type Class, defineMixin, mix, scriptClass } from "../../../core/classes";
import { pictureLimit, plainPixel } from "../../../core/density";
import { all } from "../../../core/registry";
import { zorvquib } from "../../../core/root";
import { string } from "../../../core/util/string";
import { BarcodeReader } from "../../../host/BarcodeReader";
import { page } from "../../../host/page";
import { _TouchGestures } from "../../../widgets/touch/_TouchGestures";
import { Widget } from "../../../widgets/Widget";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl } from "./_IsInputControl";
import type { Draft } from "./DICFactory";

const EMPTY = `<div id="{@id}" class="{@cssClass}" style="{@cssText}"></div>`;

interface CaptureControl extends Widget {
  owner: any;
  isHandedOver: boolean;
  ownerCell?: any;
  k: number;
  applyChanges(): boolean;
}

/** People turn the phone to sign: the answer goes to the control that stands in the cell by then. */
const _TakesCapture = defineMixin(
  "zorvquib._TakesCapture",
  <S extends Class<Widget>>(Super: S) =>
    class extends (Super as unknown as Class<CaptureControl>) {
      declare value: any;
      isCapturing = false;
      successor?: { take(value: any): void };
      /** Came when this control had ended and the next one was not there yet. */
      captured?: any;

      take(value: any): void {
        this.isCapturing = false;
        // Another layout may show since the phone was turned: then the grid still has its cells.
        const isGone = this.destroyed && this.owner?.interactiveCellsArray?.[this.k] !== this.ownerCell;
        if (this.successor) {
          this.successor.take(value);
          return;
        }
        // A field has no row to look for: it is an edit at once, though the page may draw its field later.
        if (!this.owner?.enterUnseen) this.isHandedOver = false;
        if (!this.isHandedOver && !isGone) {
          this.set("value", value);
          this.applyChanges();
        } else if (!this.owner?.enterUnseen?.(this, value)) {
          this.captured = value;
          return;
        }
        // The grid or field that opened the phone's view may have a successor, which shows the edit when it is drawn anew.
        const shown = all[this.owner?.id];
        if (shown !== this.owner && shown?.hasRendered) shown.refresh();
      }

      getDraft(): Draft | undefined {
        return this.isCapturing ? { from: this } : undefined;
      }

      continueDraft({ from }: Draft): void {
        from.successor = this;
        this.isCapturing = from.isCapturing;
        if (from.captured !== undefined) this.take(from.captured);
      }
    },
);

@scriptClass("zorvquib.android.inputControls.BarcodeDIC")
export class BarcodeDIC extends mix(Widget, _IsAndroidInputControl, _HasPreviewButton, _TakesCapture) {
  popupTitle = "";
  override markupString = EMPTY;

  override showInPopup(): void {
    const { em, vls = [] } = this.dic;
    const parameters = { barcodeDIC: true, ...(em && { vls: vls.map(({ m, v }) => m || v) }) };
    this.isCapturing = true;
    BarcodeReader.readBarcodes(parameters, { success: (text) => this.takeCode(text) }, this.popupTitle);
  }

  /** With a list, the phone answers which of its values the code stands for. */
  private takeCode(text: string): void {
    const { em, vls } = this.dic;
    const chosen = em ? vls?.[Number.parseInt(text, 10)] : { v: text };
    if (text && chosen) this.take(chosen.v);
  }

  /** Whoever prints a code must not write into the page. */
  override getDisplayValue(value: any = this.value): string {
    return string.encodeHtmlString(`${value ?? ""}`, true);
  }
}

/** Marks a picture that lies on the phone so far. */
const LOCAL = "##zorv_signature_image_path##";
/** Pixels beside the picture. */
const ROOM = 30 * plainPixel();

/** The control whose id the phone app answers to. */
let signed: SignatureDIC | undefined;

@scriptClass("zorvquib.android.inputControls.SignatureDIC")
export class SignatureDIC extends mix(
  Widget,
  _IsAndroidInputControl,
  _TouchGestures,
  _HasPreviewButton,
  _TakesCapture,
) {
  hasSignature = false;
  override markupString = EMPTY;

  /** In its cell the control shows what the preview of others shows. */
  override afterRender(): void {
    super.afterRender();
    if (!this.showByDefault) return;
    this.domNode!.style.cssText += ";width:100%;height:100%;min-height:1.5rem";
    this.domNode!.innerHTML = this.pictureMarkup();
  }

  override touchTap(): void {
    if (this.enabled) this.captureSignature();
  }

  override showInPopup(): void {
    this.captureSignature();
  }

  captureSignature(): void {
    const { zorvApp } = page;
    const project = zorvApp.getCurrentProjectId();
    const parameters = {
      serverURL: zorvApp.getConfiguration().getTaskUrlByProject(project),
      sessionState: zorvApp.getSessionState(project),
      showGuideLine: this.dic.sgl,
    };
    if (signed?.destroyed) delete all[signed.id];
    signed = this;
    this.isCapturing = true;
    mobileApp()?.captureSignature(JSON.stringify(parameters), `zorvquib.all["${this.id}"].signatureCaptured`);
  }

  /** Called by the phone app. */
  signatureCaptured(address: string): void {
    if (this.destroyed) delete all[this.id];
    signed = undefined;
    this.take(address);
  }

  override destroy(keepDom?: boolean): void {
    super.destroy(keepDom);
    // Still to be found for the answer.
    if (signed === this) all[this.id] = this;
  }

  override take(address: string): void {
    super.take(address);
    if (this.showByDefault && this.domNode) this.domNode.innerHTML = this.pictureMarkup();
  }

  override getDisplayValue(value: any = this.value): string {
    return string.encodeHtmlString(`${value ?? ""}`, true);
  }

  private pictureMarkup(): string {
    const { value, openerNode } = this;
    const cell = this.ownerCell ?? this.owner;
    this.hasSignature = !!cell?.mdf && /(png|jpg)$/.test(`${value ?? ""}`);
    if (!this.hasSignature) return "";
    const address = string.encodeXMLAttribute(`${value}`.replace(LOCAL, ""));
    const width = Math.max(this.getOpenerWidth() - ROOM, 0);
    const style = `max-height:${pictureLimit(openerNode!.clientHeight)};max-width:${pictureLimit(width)}`;
    return `<img src="${address}" style="${style}">&nbsp;`;
  }

  override renderPreview(): void {
    this.renderPreviewButton(this.openerNode!, this.pictureMarkup());
  }
}

/** Stands for the styles that phones don't offer. */
@scriptClass("zorvquib.DefaultDIC")
export class DefaultDIC extends Widget {
  isDummy = true;
  override markupString = EMPTY;

  /** Nothing can be entered here. */
  finishInput(): void {}

  showInPopup(): void {
    zorvquib.alert("The control style has not been supported yet.");
  }
}
