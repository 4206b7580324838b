/** Shows the control of a cell or field over the page. OK applies the value, Cancel leaves it as it was. */
import { configure, type Props, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import { all } from "../../../core/registry";
import { page } from "../../../host/page";
import { AndroidDialog } from "../../../ui/dialogs/AndroidDialog";
import { Button } from "../../../widgets/touch/controls";
import { showNativeDialog } from "./DICDialogFactory";

const NAME = "zorvquib.android.AndroidDICPopup";

/**
 * Tab goes on from the cell, wherever it stands by then: the browser would begin with the first field of the page. Who presses or
 * types something else first has gone on already.
 */
function goOnFrom({ owner, k }: any): void {
  const place = owner?.placeOf?.(k);
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  const onKey = (event: KeyboardEvent) => {
    if (event.key === "Shift") return;
    ended.abort();
    // The phone may have been turned, or show another layout.
    const now = all[owner?.id];
    if (event.key !== "Tab" || document.activeElement !== document.body || !now?.domNode?.offsetWidth) return;
    const key = Object.keys(now.nm ?? {}).find((one) => now.placeOf(one) === place) ?? k;
    if (!event.shiftKey && now.editNext?.(Number(key))) event.preventDefault();
    else startFrom(now.nm?.[key] ?? now.domNode);
  };
  addEventListener("keydown", onKey, options);
  addEventListener("pointerdown", () => ended.abort(), options);
}

/** The browser's own Tab begins there. */
function startFrom(node: HTMLElement): void {
  node.tabIndex = -1;
  node.focus({ preventScroll: true });
  node.removeAttribute("tabindex");
}

@scriptClass(NAME)
export class AndroidDICPopup extends AndroidDialog {
  /** The control. Its group owns it: it outlives the popup. */
  declare widget: any;
  override cssClass = "zorvquib-AndroidDICPopup";
  override autoClose = false;
  override fadeOnClose = false;

  /** Opens the control. Answers the popup, or nothing when the phone app draws it. */
  static getInstance(owner: any, widget: any): AndroidDICPopup | undefined {
    let popup: AndroidDICPopup | undefined;
    const button = (text: string, onclick: () => any) => configure(Button, { text, onclick });
    const config: Props = {
      scriptClass: NAME,
      widget,
      title: widget.popupTitle ?? owner?.parent?.title ?? "",
      buttons: [button(desc(221, "Cancel"), () => popup?.onCancel()), button(desc(1442, "OK"), () => popup?.onApply())],
    };
    const { zorvApp } = page;
    if (!zorvApp.isNativeAndroid && zorvApp.useBinaryFormat) {
      showNativeDialog(config);
      return undefined;
    }
    popup = zorvApp.showPopup(config);
    return popup;
  }

  /** Closes the popup that is open for a control, and leaves the value as it was. */
  static cancel(): void {
    AndroidDICPopup.findOpen()?.close();
  }

  /** What was entered in the open popup holds, as with its OK. False when the control has refused it and goes on. */
  static accept(): boolean {
    const open = AndroidDICPopup.findOpen();
    if (open?.widget.hasInput() && open.onApply() === false) return false;
    open?.close();
    return true;
  }

  private static findOpen(): AndroidDICPopup | undefined {
    return page.zorvApp?.openDialogs?.findLast((dialog: unknown) => dialog instanceof AndroidDICPopup);
  }

  override init(props?: Props): void {
    super.init(props);
    this.addChildren([this.widget]);
    this.attachEventListener("popupResized", this.id, (event) => this.widget?.onpopupResized?.(event));
  }

  /** False keeps the popup open: the control has refused its value. */
  onApply(): unknown {
    return this.widget.applyChanges();
  }

  onCancel(): void {
    this.widget.cancelChanges();
  }

  override close(): void {
    if (this.destroyed) return;
    const { widget } = this;
    this.set("visible", false);
    if (widget && !widget.destroyed) {
      // However people leave it: the control outlives its popup, and would offer what they gave up.
      this.onCancel();
      if (widget.hasRendered) widget.unrender();
      if (widget.parent === this) this.removeChildren(widget);
      // Where its control ends, or Tab leads on already, nobody comes back to the cell.
      if (widget.popup === this && !this.isTabbing) goOnFrom(widget);
      if (widget.popup === this) widget.popup = undefined;
      widget.lockPopup?.();
    }
    super.close();
  }
}

// What it tells of its kind is another name than the one that it is found by.
AndroidDICPopup.prototype.scriptClass = "zorvquib.AndroidDICPopup";
