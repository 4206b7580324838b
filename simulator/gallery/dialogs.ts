/** Dialogs and messages, each behind a button that opens it. */
import { type Section, zorvquib } from "./section";

/**
 * Describes widgets that appear only once an Open button is pressed: dialogs made from plain
 * descriptions, a popup, an editor and short messages. The helpers turn a callback into such a
 * button and a text into a label's description, so a sample holds little more than the call it
 * shows. The only state shared here is a flag of the app, which the in-page alerts change while
 * they run.
 */
const { Button } = zorvquib.android.ui;
const app = (globalThis as any).zorvApp;

const opener = (open: (this: any) => void) => Button.newButton("Open", open);
const label = (text: string) => ({ scriptClass: "zorvquib.Label", text });
const longText = Array.from({ length: 60 }, (_, index) => `Row ${index + 1} can't be saved.`).join("\n");
/** A message as pages show it whose alerts the phone app doesn't draw. */
const inPage = (show: () => void) =>
  opener(() => {
    // The flag belongs to the whole app, so it is false only while show runs, and it ends as true
    // whatever it was before.
    app.useBinaryFormat = false;
    show();
    app.useBinaryFormat = true;
  });

export const dialogs: Section[] = [
  {
    title: "Dialogs",
    width: 120,
    samples: {
      "With buttons": opener(() =>
        app.showDialog({
          title: "Share the report",
          children: [label("The report goes to everybody in the region.")],
          buttons: [Button.newButton("Cancel"), Button.newButton("Preview"), Button.newButton("Share")],
        }),
      ),
      "With a field": opener(() =>
        app.showDialog({
          title: "Amount",
          children: [{ scriptClass: "zorvquib.android.ui.TextInput", labelTxt: "Pieces", textType: "number" }],
          buttons: [Button.newButton("Cancel"), Button.newButton("OK")],
        }),
      ),
      "At its opener": opener(function (this: any) {
        // The opener is a plain function, not an arrow, because it needs the pressed button as
        // this to pass its node along with the popup.
        app.showPopup({ children: [label("Region: West"), label("Sales: 1,204")] }, this.domNode);
      }),
      Movable: opener(() => {
        const { Editor } = zorvquib;
        const editor = new Editor({
          title: "Filter < 5 %",
          help: "filters.htm",
          openEffect: Editor.openEffect_fadeIn,
          closeEffect: Editor.closeEffect_fadeOut,
          cssText: "width:20rem",
          children: [{ scriptClass: "zorvquib.Label", text: "Region: West", cssClass: "alert-content" }],
          buttons: [zorvquib.Button.newWebButton("Apply", () => editor.close(), true)],
          // Destroying waits after closing, so that the fade-out still has the editor's nodes to
          // work on. Each press builds a new editor, so the old one isn't needed again.
          onClose() {
            this.later("destroy", { after: 1000 });
          },
        });
        editor.open(null);
      }),
    },
  },
  {
    title: "Messages",
    width: 120,
    samples: {
      Alert: inPage(() => zorvquib.alert(`Profit < 5 % & "falling"`)),
      "Long alert": inPage(() => zorvquib.alert(longText, null, "Errors")),
      "Alert of the phone app": opener(() => zorvquib.alert("Saved.")),
      Toast: opener(() => zorvquib.toast("Saved.")),
      Warning: opener(() =>
        zorvquib.warn("Delete all filters?", { confirmBtn: { t: "Delete" } }, { title: "Filters" }),
      ),
      Error: opener(() => zorvquib.error({ longDesc: longText })),
      Notification: opener(() => zorvquib.notify("The report has new data.")),
      "To be dismissed": opener(() => zorvquib.notify("The report has new data.", {}, { forceClose: true })),
    },
  },
];
