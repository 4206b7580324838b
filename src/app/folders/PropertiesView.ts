/** What is known of the item that the user chose in a folder, with a picture of what it looked like last. */

import { mobileApp } from "../../core/bridges";
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { pageDPI } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { Obj } from "../../core/Obj";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { type SizesByDPI, sizeFor } from "../../widgets/DPIManager";
import { Image } from "../../widgets/Image";
import { Label as PlainLabel } from "../../widgets/Label";
import { slot } from "../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { Button, Label } from "../../widgets/touch/controls";
import { FOLDER } from "../controllers/ViewController";
import type { FolderItem } from "./folderItems";

/** What the view shows. */
export interface ItemProperties {
  /** Absent when there is only a message. */
  item?: FolderItem;
  /**
   * Stands in the description's place when `desc` is empty, with or without an item.
   */
  defaultMsg?: string;
  /** Id of the controller that lists the item. */
  ctrlId?: string;
  /** The item can be opened. */
  avail?: boolean;
  desc?: string;
  ttl?: string;
  /** When the phone app has stored it. */
  cached?: string;
  /**
   * showPreview compares it with that of the last record to tell whether the same item is shown
   * again, and showNotice looks for no queue without it.
   */
  did?: string;
  st?: number | string;
}

interface Size {
  h: number;
  w: number;
}
type Sizes = [heights: SizesByDPI, widths: SizesByDPI];

/** Preview pictures in pixels, by density. */
const PHONE: Sizes[] = [
  [
    { 160: 150, 213: 150, 240: 225, 320: 300, 480: 300 },
    { 160: 200, 213: 200, 240: 300, 320: 400, 480: 400 },
  ],
];
/**
 * The first entry is for a tablet that lies, the last for one that stands. At 240 the picture is
 * 506 high and 930 wide when lying, 501 by 600 when standing.
 */
const TABLET: Sizes[] = [
  [
    { 160: 337, 213: 337, 240: 506, 320: 674 },
    { 160: 400, 213: 400, 240: 930, 320: 1240 },
  ],
  [
    { 160: 334, 213: 334, 240: 501, 320: 668 },
    { 160: 400, 213: 400, 240: 600, 320: 800 },
  ],
];
const PREVIEW = "zorvquib-Image prv";

/** The picture that the phone app keeps of an item. */
@scriptClass("zorvquib.android.ui.PreviewImage")
class PreviewImage extends Image {
  /** What was shown last. */
  params?: ItemProperties;

  /**
   * Ends the fade that onPreviewReady begins by setting the opacity to 0. An empty `src` means
   * that there is no picture to bring in.
   */
  _onload(): void {
    if (this.src) Object.assign(this.imgNode!.style, { transition: "opacity 300ms", opacity: "1" });
  }
}

/** Hears of the picture of one item: the phone's answer names none, and another one may be on show by then. */
@scriptClass("zorvquib.android.ui.PreviewListener")
class PreviewListener extends Obj {
  declare view: PropertiesView;

  onPreviewReady(address?: string): void {
    if (this.view.previewListener === this) this.view.onPreviewReady(address);
  }
}

/** The phone's id of the item's project. */
function projectIdOf({ projectID, pid }: FolderItem): string {
  // The item's own project counts first, then the current one. A project that the configuration
  // doesn't know gives an empty string.
  const app = page.zorvApp;
  return app.getConfiguration().findProject(projectID ?? pid ?? app.getCurrentProjectId())?.pid ?? "";
}

/** Tells of transactions that wait for the item. */
@scriptClass("zorvquib.android.ui.TransactionNotice")
class TransactionNotice extends Label {
  txData?: unknown;
  did?: string;
  projectId?: string;
  n?: string;

  _ontxDataChange(): void {
    if (!this.txData) this.set("visible", false);
  }

  /**
   * The board is given a controller: the current one if it is a folder, else the folder that the
   * current one finds, else the root.
   */
  override touchTap(): void {
    const app = page.zorvApp;
    const root = app.rootController!;
    const current = root.getCurrent();
    const from = current.ctrlType === FOLDER ? current : (current.getController("ctrlType", FOLDER) ?? root);
    app.getTransactionNotificationController()?.showNotificationBoard(from, this.did, this.n, this.projectId);
  }
}

@scriptClass("zorvquib.android.ui.PropertiesView")
export class PropertiesView extends mix(Container, _TouchGestures, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  /**
   * The labels name no slot and so land in the part that scrolls; the picture and the buttons name
   * `staticNode` and stay put.
   */
  override defaultChildSlot = "scrollNode";
  override cssDisplay = "flex";
  controller?: any;
  declare imgPreview: PreviewImage;
  declare btns: any;
  declare lblName: PlainLabel;
  declare lblDesc: PlainLabel;
  declare lblCachedOn: PlainLabel;
  staticNode?: HTMLElement;
  scrollNode?: HTMLElement;
  /** Hears of the picture of the item on show. */
  previewListener?: PreviewListener;

  /** Runs before the item opens. */
  onOpenItem(): void {}

  override markupString =
    `<div id="{@id}" class="zorvquib-PropertiesView {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-PropertiesViewStatic"></div>` +
    `<div class="zorvquib-PropertiesViewScroll"><div><div></div></div></div></div>`;
  /**
   * `scrollNode` is the innermost div: the last child, then its first child, then that one's first
   * child. updateScrollerConfig relies on this nesting, as it takes the parent of `scrollNode` for
   * the frame.
   */
  override markupSlots = {
    staticNode: slot(0),
    scrollNode: slot(-1, 0, 0),
  };
  override markupMethods = Box.prototype.markupMethods;

  /** The sizes of preview pictures on this device. */
  static getPreviewSizes(): Size[] {
    const dpi = pageDPI();
    const sizes = page.zorvApp.isTablet() ? TABLET : PHONE;
    return sizes.map(([heights, widths]) => ({ h: sizeFor(dpi, heights)!, w: sizeFor(dpi, widths)! }));
  }

  override init(props?: Props): void {
    super.init(props);
    this.addChildren([
      configure(PreviewImage, { alias: "imgPreview", slot: "staticNode", cssClass: PREVIEW, visible: false }),
      configure(Box, {
        alias: "btns",
        slot: "staticNode",
        cssClass: "btns",
        children: [
          configure(Button, {
            alias: "btnView",
            text: desc(1900, "View"),
            cssClass: "zorvquib-GlowButton",
            visible: false,
            onclick: () => this.openItem(),
          }),
          configure(TransactionNotice, {
            alias: "txView",
            cssClass: "txOffline",
            text: desc(9262, "Transactions Queue"),
            visible: false,
          }),
        ],
      }),
      configure(PlainLabel, { alias: "lblName", cssClass: "nm", visible: false }),
      configure(PlainLabel, { alias: "lblDesc", cssClass: "ds" }),
      configure(PlainLabel, { alias: "lblCachedOn", cssClass: "ch" }),
    ]);
  }

  /**
   * The name and the date are shown only with an item, so a mere message leaves just the
   * description. The layout comes last, since the length of the texts decides whether they scroll.
   */
  updateView(record: ItemProperties): void {
    const { item, ttl = "", cached = "", avail } = record;
    this.showText(this.lblDesc, record.desc || record.defaultMsg);
    this.showText(this.lblName, item && ttl);
    this.showText(this.lblCachedOn, item && cached);
    this.showPreview(record);
    const { btnView, txView } = this.btns;
    btnView.set("visible", !!(item && avail));
    this.showNotice(txView, record);
    this.layOut();
  }

  private showText(label: PlainLabel, text = ""): void {
    label.set("text", text);
    label.set("visible", !!text);
  }

  private showPreview(record: ItemProperties): void {
    const { imgPreview } = this;
    const { item, did, st } = record;
    imgPreview.set("visible", !!item);
    // Each call with an item makes a new listener, even for the same item. A late answer to an
    // earlier request reaches its own listener and is dropped there.
    this.previewListener = item && this.addDisposable(new PreviewListener({ view: this }));
    if (!item) {
      // Forgetting the record makes the next item start without the old picture, and leaves
      // openItem with nothing to open.
      imgPreview.params = undefined;
      return;
    }
    // Buttons of a home screen have no id.
    if (!imgPreview.params || imgPreview.params.did !== did) {
      // A class made from the subtype, such as `i768` for 768, takes the picture's place until the
      // phone answers. Without a subtype the number of a folder is used. The same item shown
      // again, as after a turn of the device, keeps its picture.
      imgPreview.set("cssClass", `${PREVIEW} i${st ?? FOLDER}`);
      imgPreview.set("src", "");
    }
    imgPreview.params = record;
    const { isTablet, isLandscape } = page.zorvApp;
    const sizes = PropertiesView.getPreviewSizes();
    // The methods were taken off their object, so `call` gives them back their `this`. A phone has
    // a single entry, which index 0 finds whichever way it is held.
    const isUpright = isTablet.call(page.zorvApp) && !isLandscape.call(page.zorvApp);
    const { h, w } = sizes.at(isUpright ? -1 : 0)!;
    mobileApp()!.getScreenShot(this.previewListener!.id, projectIdOf(item), item.did ?? "", h, w);
  }

  private showNotice(notice: TransactionNotice, { item, avail, did, ttl }: ItemProperties): void {
    // Without an item that can be opened and has an id there is no board; `waiting` is then
    // undefined and the notice gets hidden.
    const board = item && avail && did ? page.zorvApp.getTransactionNotificationController() : undefined;
    const projectId = item && projectIdOf(item);
    const waiting = board?.hasTransactionQueue(did, projectId);
    if (waiting) {
      Object.assign(notice, { did, projectId, n: ttl, txData: waiting });
      board.addWidgetListener(did, notice, projectId);
    }
    notice.set("visible", !!waiting);
  }

  /** The phone app has the picture. */
  onPreviewReady(address?: string): void {
    const { imgPreview } = this;
    // The same address is left alone: the opacity would go to 0, and it takes a load event to
    // bring it back.
    if (!address || address === imgPreview.src || !imgPreview.imgNode) return;
    // With the transition off the old picture vanishes at once. This comes before the new `src`,
    // so that the new picture stays unseen until _onload fades it in.
    Object.assign(imgPreview.imgNode.style, { transition: "none", opacity: "0" });
    imgPreview.set("cssClass", PREVIEW);
    imgPreview.set("src", address);
  }

  private openItem(): void {
    // Read before the hook runs, so that whatever the hook changes in the view can't change what
    // is opened. If the controller is no longer in the registry, nothing opens.
    const { item, ctrlId } = this.imgPreview.params ?? {};
    this.onOpenItem();
    if (item) all[ctrlId!]?.executeItem(item);
  }

  // Layout

  afterViewVisible(): void {
    this.layOut();
  }

  rootOrientationChange(): void {
    this.layOut();
  }

  private layOut(): void {
    if (this.hasRendered) this.updateScroller();
  }

  override updateScrollerConfig(): ScrollerConfig {
    const config = super.updateScrollerConfig();
    const { zorvApp } = page;
    css.toggleClass(this.domNode, "is-low", !zorvApp.isTablet() && zorvApp.isLandscape());
    const text = this.scrollNode!;
    const frame = text.parentElement!;
    // What the frame can't show is how far the text may scroll: 500 pixels of text in a frame of
    // 320 give 180, while 200 give 0 and no scrolling. `is-low` is toggled earlier, so the heights
    // are read with that class in force.
    const hidden = Math.max(text.offsetHeight - frame.clientHeight, 0);
    css.toggleClass(this.domNode, "can-scroll", hidden);
    return Object.assign(config, {
      scrollEl: text,
      hScroll: false,
      vScroll: hidden > 0,
      offset: { y: { start: 0, end: hidden } },
      origin: { x: 0, y: 0 },
    });
  }
}
