/** Popups and tooltips. A tap opens them; the next touch elsewhere closes them. */
import { type Section, zorvquib } from "./section";

const { ui } = zorvquib;
/**
 * Adds the ability to open a popup to the touch button; `openPopup` in the samples relies on it.
 */
const Host = zorvquib.DynamicClassFactory.newComponent(zorvquib.android.ui.Button, [zorvquib._HasPopup]);

/**
 * One padded label for each text, as the children of a popup.
 */
const lines = (...texts: string[]) =>
  texts.map((text) => ({ scriptClass: "zorvquib.Label", text, cssText: "padding:0.5rem 0.75rem" }));
/**
 * The popup is copied because `plain` serves two samples and a click stores a `popupConfig` on the
 * popup. With one shared object, the settings of the first opener could stay in force for the
 * second. The copy is shallow: the children are still the same array.
 */
const opener = (popup: object, config?: object) => ({
  scriptClass: Host,
  text: "Open",
  popup: { ...popup },
  onclick(this: any) {
    // Made at the first click, when the button has its element to serve as the anchor, and kept
    // for later ones. Without a config, as in the sample with a title, nothing is set here.
    if (config) this.popup.popupConfig ??= new ui.PopupConfig({ hostElement: this.domNode, ...config });
    // Names the member that holds the popup, so it must match the `popup` above.
    this.openPopup("popup");
  },
});
const plain = {
  scriptClass: "zorvquib.ui.PopupWidget",
  children: lines("Revenue by region", "Profit margin", "Units"),
};

export const popups: Section[] = [
  {
    title: "Popups",
    samples: {
      "Below its opener, or where there is room": opener(plain, { isHostedWithin: false }),
      "Beside its opener": opener(plain, {
        isHostedWithin: false,
        alignWithAnchor: true,
        alignment: { host: 2, popup: 1 },
      }),
      "With a title": opener({
        scriptClass: "zorvquib.Popup",
        title: "Profit < 5 %",
        locksHover: true,
        children: lines("West", "South"),
        // This sample gives no config and so no element to align with; the popup is centred
        // instead.
        nudge(this: any) {
          zorvquib.dom.center(this.domNode);
        },
      }),
    },
  },
  {
    title: "Tooltips",
    samples: Object.fromEntries(
      Object.entries({
        Plain: { tooltip: "Revenue less returns & discounts, in thousands" },
        Rich: { richTooltip: { content: "<b>Revenue</b><br>West: 1,204", posType: "BL", top: -4 } },
      }).map(([caption, own]) => [
        caption,
        {
          ...zorvquib.android.ui.Button.newButton("Show"),
          ...own,
          // Stands after the spread of the new button and of the tooltip's members, so this
          // handler is the one that counts.
          onclick(this: any, { e }: any) {
            // The element to point at exists only once the button is rendered, so it cannot stand
            // in the configuration and is filled in at each tap. The plain sample has no
            // `richTooltip` and skips this.
            if (this.richTooltip) this.richTooltip.refNode = this.domNode;
            const isOpen = this.tooltip?.opener === this;
            if (isOpen) zorvquib.tooltip.close();
            else zorvquib.tooltip.open(this, zorvquib.dom.firstChangedTouch(window, e), window);
          },
        },
      ]),
    ),
  },
];
