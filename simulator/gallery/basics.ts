/** Labels, buttons, images, boxes and the signs that something is under way. */
import { pictures, plainSize, type Section, withMixins, zorvquib } from "./section";

const { Button } = zorvquib;
const label = (text: string, more?: object) => ({ scriptClass: "zorvquib.Label", text, ...more });
const touch = (text: string, more?: object) => zorvquib.android.ui.Button.newButton(text, undefined, more);
const icon = (more?: object) =>
  Button.newIconButton("Edit", "", undefined, undefined, {
    cssText: `width:2.5rem;background-image:url("${pictures.pencil}");background-size:1.5rem`,
    ...more,
  });
const FRAME = "border:0.0625rem dashed #8fa2b3;";
const cells = (count: number) => Array.from({ length: count }, (_, index) => label(`Cell ${index + 1}`));

export const basics: Section[] = [
  {
    title: "Labels",
    samples: {
      "Any characters": label(`Profit < 5 % & "falling"\nin two lines`),
      Markup: label("Sales <b>up 12 %</b>", { allowHTML: true }),
      Disabled: label("Region: West", { enabled: false }),
      "Long word": label("Umsatzsteueridentifikationsnummernverzeichnis", { cssText: "width:8rem" }),
      Shortened: {
        scriptClass: withMixins("Label", "_SupportsEllipsisText"),
        text: "Quarterly revenue by region and category",
        cssText: "width:9rem;white-space:nowrap;overflow:hidden",
        onRender(this: any) {
          this.ellipsize("label", this.domNode);
        },
      },
      "Shortened, with its end": {
        scriptClass: withMixins("Label", "_CanTruncateInMid"),
        text: "Quarterly revenue by region 2019",
        cssClass: "mid-truncate",
        cssText: "width:9rem",
        onRender(this: any) {
          this.widgetResized();
        },
      },
    },
  },
  {
    title: "Touch buttons",
    width: 100,
    samples: {
      Plain: touch("Cancel"),
      Touched: touch("Cancel", { cssClass: "glow" }),
      Selected: touch("Filter", { selected: true }),
      Disabled: touch("Cancel", { enabled: false }),
    },
  },
  {
    title: "Web buttons",
    width: 100,
    samples: {
      Plain: Button.newWebButton("Close"),
      Hot: Button.newWebButton("Apply", undefined, true),
      Action: Button.newActionButton("Dismiss"),
      Interactive: Button.newInteractiveButton("Refresh", undefined, "#2768a2"),
      Selected: Button.newWebButton("Week", undefined, false, { selected: true }),
      Disabled: Button.newWebButton("Close", undefined, false, { enabled: false }),
      "Hot, disabled": Button.newWebButton("Apply", undefined, true, { enabled: false }),
      "Without text": Button.newWebButton("&nbsp;"),
      "Long text": Button.newWebButton("Submit all changes of this report"),
    },
  },
  {
    title: "Icon buttons",
    width: 70,
    samples: { Plain: icon(), Selected: icon({ selected: true }), Disabled: icon({ enabled: false }) },
  },
  {
    title: "Images",
    width: 100,
    samples: {
      Picture: { scriptClass: "zorvquib.Image", src: pictures.chart, cssText: "width:4rem" },
      "None yet": { scriptClass: "zorvquib.Image", cssText: `${FRAME}width:4rem;height:4rem` },
      Touch: { scriptClass: "zorvquib.android.ui.Image", src: pictures.chart, cssText: "width:4rem" },
    },
  },
  {
    title: "Boxes",
    samples: {
      Box: { scriptClass: "zorvquib.Box", cssText: FRAME, children: cells(3) },
      "One column": { scriptClass: "zorvquib.VBox", cssText: FRAME, children: cells(3) },
      "One row": { scriptClass: "zorvquib.HBox", cssText: FRAME, cellPadding: 4, children: cells(3) },
      "Rows and columns": {
        scriptClass: "zorvquib.Table",
        cssText: FRAME,
        cellPadding: 4,
        rows: 2,
        cols: 2,
        children: cells(4).map((cell, index) => ({ ...cell, slot: `${index >> 1},${index % 2}` })),
      },
      "Buttons in a row": {
        scriptClass: "zorvquib.HBox",
        cellPadding: 2,
        children: [
          Button.newWebButton("Cancel", undefined, false, { cssText: "min-width:0" }),
          Button.newWebButton("OK", undefined, true, { cssText: "min-width:0" }),
        ],
      },
      "Disabled with its children": {
        scriptClass: "zorvquib.Box",
        cssText: FRAME,
        shouldPropagateEnabled: true,
        enabled: false,
        markupMethods: {
          ...zorvquib.Box.prototype.markupMethods,
          onenabledChange: zorvquib.Container.enabledMarkupMethod,
        },
        children: [label("Region"), Button.newWebButton("Choose")],
      },
      Overlay: {
        scriptClass: "zorvquib.Overlay",
        height: plainSize(80),
        width: plainSize(160),
        cssText: FRAME,
        children: [{ scriptClass: "zorvquib.Overlay", cssText: "background:var(--accent-soft);" }],
      },
    },
  },
  {
    title: "Under way",
    width: 240,
    samples: {
      "Wait icon": { scriptClass: "zorvquib.WaitIcon", visible: true },
      "Waits for the server": {
        scriptClass: withMixins("Box", "_HasWaitIcon"),
        cssText: `${FRAME}position:relative;height:6rem`,
        defn: new zorvquib.Obj(),
        children: [label("The veil comes after 1.2 seconds.", { cssText: "padding:0.5rem" })],
        onRender(this: any) {
          this.defn.set("readyState", zorvquib.EnumReadystate.WAITING);
        },
      },
      Status: {
        scriptClass: withMixins("Widget", "_ShowsStatus"),
        markupString: `<div id="{@id}" style="${FRAME}position:relative;height:7rem"><div class="zorvquib-progress"><div class="zorvquib-progress-barbg"><div class="zorvquib-progress-bar"></div></div><div class="zorvquib-progress-text"></div></div></div>`,
        markupSlots: Object.fromEntries(
          Object.entries({ _STATUS: "", _STATUS_BAR: "-bar", _STATUS_TXT: "-text" }).map(([slot, part]) => [
            slot,
            function (this: any) {
              return this.domNode.querySelector(`.zorvquib-progress${part}`);
            },
          ]),
        ),
        onRender(this: any) {
          this.showStatus(true, "Retrieving Data ...", 60);
        },
      },
    },
  },
  {
    title: "Section titles of a list",
    samples: {
      "In place": { scriptClass: "zorvquib.StickySections", currentSectionTitle: "Furniture" },
      "Pushed out by the next": {
        scriptClass: "zorvquib.StickySections",
        currentSectionTitle: "Furniture",
        onRender(this: any) {
          this.onMove({ position: 0, rowStart: this.domNode.offsetHeight / 2, isNextRowNewSection: true });
        },
      },
    },
  },
];
