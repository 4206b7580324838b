/** Edit a value with what the phone captures: a code, or a signature. */
import { mobileApp } from "../../../core/bridges";
import { mix, scriptClass } from "../../../core/classes";
import { zorvquib } from "../../../core/root";
import { string } from "../../../core/util/string";
import { BarcodeReader } from "../../../host/BarcodeReader";
import { page } from "../../../host/page";
import { _TouchGestures } from "../../../widgets/touch/_TouchGestures";
import { Widget } from "../../../widgets/Widget";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl } from "./_IsInputControl";

const EMPTY = `<div id="{@id}" class="{@cssClass}" style="{@cssText}"></div>`;

@scriptClass("zorvquib.android.inputControls.BarcodeDIC")
export class BarcodeDIC extends mix(Widget, _IsAndroidInputControl, _HasPreviewButton) {
  declare value: any;
  popupTitle = "";
  override markupString = EMPTY;

  /**
   * With em set, the phone gets one label for each entry of vls, m or else v, and take() later
   * reads its answer as a position in that same list. For vls [{m: "Red", v: "r"}, {v: "g"}] it
   * gets ["Red", "g"], and the answer "1" stores "g".
   */
  override showInPopup(): void {
    const { em, vls = [] } = this.dic;
    const parameters = { barcodeDIC: true, ...(em && { vls: vls.map(({ m, v }) => m || v) }) };
    BarcodeReader.readBarcodes(parameters, { success: (text) => this.take(text) }, this.popupTitle);
  }

  /** With a list, the phone answers which of its values the code stands for. */
  private take(text: string): void {
    // The answer comes after showInPopup() has returned, so the widget may be destroyed by then.
    // An empty text leaves the value as it was.
    if (this.destroyed || !text) return;
    const { em, vls } = this.dic;
    // Text that is no number parses to NaN and finds no entry, just as a position past the end
    // does, so the value stays unchanged.
    const chosen = em ? vls?.[Number.parseInt(text, 10)] : { v: text };
    if (!chosen) return;
    this.set("value", chosen.v);
    this.applyChanges();
  }

  /** Whoever prints a code must not write into the page. */
  override getDisplayValue(value: any = this.value): string {
    // Null and undefined show as nothing, while 0 and false keep their text.
    return string.encodeHtmlString(`${value ?? ""}`, true);
  }
}

/** Marks a picture that lies on the phone so far. */
const LOCAL = "##zorv_signature_image_path##";
/** Pixels beside the picture. */
const ROOM = 30;

@scriptClass("zorvquib.android.inputControls.SignatureDIC")
export class SignatureDIC extends mix(Widget, _IsAndroidInputControl, _TouchGestures, _HasPreviewButton) {
  declare value: any;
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
    // The app is handed the callback as text, not as a function, so this widget must still be
    // found in zorvquib.all under its id when the answer comes.
    mobileApp()?.captureSignature(JSON.stringify(parameters), `zorvquib.all["${this.id}"].signatureCaptured`);
  }

  /** Called by the phone app. */
  signatureCaptured(address: string): void {
    // The value has to be set before the redraw below, since pictureMarkup() reads it from the
    // widget.
    this.set("value", address);
    this.applyChanges();
    if (this.showByDefault && this.domNode) this.domNode.innerHTML = this.pictureMarkup();
  }

  override getDisplayValue(value: any = this.value): string {
    return string.encodeHtmlString(`${value ?? ""}`, true);
  }

  /**
   * Also refreshes hasSignature on each call. Without a picture it returns before openerNode is
   * touched; with one, openerNode must be set.
   */
  private pictureMarkup(): string {
    const { value, openerNode } = this;
    const cell = this.ownerCell ?? this.owner;
    // The ending is matched in lower case only: "a.png" counts, "a.PNG" doesn't.
    this.hasSignature = !!cell?.mdf && /(png|jpg)$/.test(`${value ?? ""}`);
    if (!this.hasSignature) return "";
    const { clientHeight, clientWidth } = openerNode!;
    // Only the markup loses the marker; the stored value keeps it.
    const address = string.encodeXMLAttribute(`${value}`.replace(LOCAL, ""));
    // An opener 200 pixels wide leaves 170 for the picture. One of 20 gives 0, as CSS would drop a
    // negative max-width and with it the limit.
    const style = `max-height:${clientHeight}px;max-width:${Math.max(clientWidth - ROOM, 0)}px`;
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

  showInPopup(): void {
    zorvquib.alert("The control style has not been supported yet.");
  }
}
