/** Native dialogs and other signs over the page. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

/**
 * Passes dialogs, progress, waiting and short messages on to the phone's screen. Dialogs arrive as
 * JSON text, and phone.answerDialog takes what the user answers. Going back and asking for help
 * only show a message.
 */
export function dialogs(phone: Phone) {
  const { screen } = phone;

  return {
    showDialog: (dialog) => screen.showDialog(JSON.parse(dialog), phone.answerDialog),
    // An update hands over the whole dialog again, just as showDialog does.
    updateDialog: (dialog) => screen.showDialog(JSON.parse(dialog), phone.answerDialog),
    showPopupDialog: nothing,
    closePopupDialog: nothing,
    // Only the first text is shown, and an empty list gives an empty text.
    showProgress: (texts) => screen.showProgress(String(texts[0] ?? "")),
    hideProgress: () => screen.hideProgress(),
    setWaitScreenVisibility: (visible) => (visible ? screen.showWaitScreen() : screen.hideWaitScreen()),
    toast: (text, milliseconds) => screen.toast(text, milliseconds),
    forceRepaint: nothing,
    goBack() {
      screen.toast("The phone app goes back to the list of reports.", 2000);
      return true;
    },
    displayHelp() {
      screen.tellOfApp("its help");
      return "";
    },
    displayLearnMore: () => screen.tellOfApp("more about itself"),
  } satisfies Partial<MobileApp>;
}
