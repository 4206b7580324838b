import { mobileApp } from "../core/bridges";
import { type AnyMap, publish } from "../core/root";
import { page } from "./page";

interface ScanCallbacks {
  /** Gets a code, or a JSON text for the lists that scan several. */
  success?(data: string): void;
  failure?(message: string): void;
}

/** The phone app's outcomes; every other code is a failure. */
const SCANNED = -1;
const CANCELLED = 0;

/** The number of the latest scan. */
let latest = 0;
/** Those of the latest scan while it is not answered. */
let waiting: ScanCallbacks | undefined;

/** Has the phone app scan barcodes. A new scan takes the place of one that still waits. */
export const BarcodeReader = publish("zorvquib.BarcodeReader", {
  /** `extra` and `keypadView` come back from a scan whose result the user reviews, to go on with it. */
  readBarcodes(
    parameters: AnyMap | null | undefined,
    callbacks: ScanCallbacks,
    title: string,
    extra?: unknown,
    keypadView?: unknown,
  ): void {
    latest++;
    waiting = callbacks;
    if (parameters) {
      const app = page.zorvApp;
      parameters.blockBegin = 0;
      parameters.blockCount = -1;
      parameters.serverUrl = app.getConfiguration().getTaskUrlByProject(app.getCurrentProjectId());
    }
    mobileApp()?.readBarcodes(
      String(latest),
      title,
      parameters ? JSON.stringify(parameters) : null,
      extra ? JSON.stringify(extra) : null,
      keypadView ?? null,
      "zorvquib.BarcodeReader.onBarcodeResult",
    );
  },

  /** Called by the phone app. */
  onBarcodeResult(requestId: string | number, code: string | number, data: string): void {
    if (Number(requestId) !== latest || !waiting) return;
    const { success, failure } = waiting;
    waiting = undefined;
    if (Number(code) === SCANNED) success?.(data);
    else if (Number(code) !== CANCELLED) failure?.(data || "Error reading bare code.");
  },
});
