/** The pictures that a grid names, one at a time: a swipe shows the next one, a tap the picture over the whole screen. */

import { configure, mix, scriptClass } from "../core/classes";
import { pictureLimit, pixelBeside } from "../core/density";
import { string } from "../core/util/string";
import { url } from "../core/util/url";
import { page } from "../host/page";
import { projectOf } from "../host/project";
import type { AndroidDialog } from "../ui/dialogs/AndroidDialog";
import { Vis } from "../vis/Vis";
import type { DomEvent } from "../widgets/_HasMarkup";
import { css } from "../widgets/css";
import { Image } from "../widgets/Image";
import { namedSlots } from "../widgets/namedSlots";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../widgets/touch/_TouchGestures";
import { isForMouse } from "../widgets/touch/mouseEvents";

/** Plain pixels below the pictures, beside them, and of a dot. */
const [BELOW, BESIDE, DOT] = [50, 30, 32];
/** Milliseconds from one picture to the next. */
const SLIDE_TIME = 500;

interface Picture {
  address: string;
  description: string;
}

const markupString =
  `<div id="{@id}" class="zorvquib-ImageCarousel {@cssClass}" style="{@domNodeCssText}overflow:hidden;{@cssText}" zorvAttach:click>` +
  `<div data-slot="viewerNode" class="imageViewer"></div><div data-slot="textNode" class="imageTitle"></div>` +
  `<div data-slot="statusBarNode" class="statusBar" style="overflow:hidden"><div></div></div></div>`;

/** Makes a picture as small as its room. */
const fitInto = ({ style }: HTMLImageElement, width: number, height: number) =>
  Object.assign(style, { maxWidth: pictureLimit(width), maxHeight: pictureLimit(height) });

@scriptClass("zorvquib.ImageCarousel")
export class ImageCarousel extends mix(Vis, _TouchGestures, _HasTouchScroller) {
  vp?: { bw?: string; bc?: string; bgc?: string };
  /** The picture on show; -1 before there is one. */
  selected = -1;
  selectedImage = "";
  noImageMsg = "";
  pictures: Picture[] = [];
  private dotWidth = 0;
  private dotsPerPage = 0;
  private lastSelected = -1;
  declare viewerNode: HTMLElement;
  declare textNode: HTMLElement;
  declare statusBarNode: HTMLElement;
  override scrollerConfig: ScrollerConfig = {
    friction: 0.0087,
    bounces: false,
    vScroll: false,
    hScroll: true,
    showIndicators: false,
  };
  override formatHandlers = { domNode: ["RW"] };
  override markupString = markupString;
  override markupSlots = namedSlots(markupString);

  override preBuildRendering(): boolean | void {
    this.vp ??= this.model?.vp;
    this.pictures = this.readPictures();
    this.selected = this.lastSelected = -1;
    this.selectedImage = "";
    const hasNone = !this.pictures.length;
    css[hasNone ? "addWidgetCssClass" : "removeWidgetCssClass"](this, "noImage");
    this.noImageMsg = hasNone ? "No Photo Found" : "";
    if (this.vp?.bgc) this.cssText = `background-color:#${this.vp.bgc};`;
    return super.preBuildRendering();
  }

  private readPictures(): Picture[] {
    const reader = this.getDataParser();
    const titles = reader.getRowTitles().size();
    if (!titles) return [];
    const server = page.zorvApp?.getConfiguration?.()?.getWebServerUrlByProject(projectOf(this));
    const nameAt = (row: number, position: number) =>
      titles > position ? string.decodeHtmlString(reader.getRowHeaders(row).getHeader(position)?.getName() ?? "") : "";
    return Array.from({ length: reader.getTotalRows() }, (_, row) => ({
      address: url.getAbsoluteURL(nameAt(row, 0), server),
      description: nameAt(row, 1),
    }));
  }

  override postBuildRendering(): boolean | void {
    const { viewerNode, statusBarNode, pictures, noImageMsg, vp } = this;
    const { clientWidth: width, clientHeight } = this.domNode!;
    const pixel = pixelBeside(this.domNode!);
    const height = clientHeight - BELOW * pixel;
    viewerNode.style.width = pictures.length ? `${width * pictures.length}px` : "";
    viewerNode.textContent = noImageMsg;
    for (const { address } of pictures) {
      const cell = document.createElement("div");
      cell.style.cssText = `display:inline-flex;vertical-align:top;align-items:center;justify-content:center;width:${width}px;height:${height}px`;
      const image = document.createElement("img");
      if (Number(vp?.bw)) image.style.border = `${Number(vp!.bw)}px solid #${vp!.bc || "FFF"}`;
      image.alt = "";
      fitInto(image, width - BESIDE * pixel, height);
      image.src = address;
      cell.append(image);
      viewerNode.append(cell);
    }
    const dots = statusBarNode.firstElementChild!;
    // They stand for the descriptions.
    const described = this.getDataParser().getRowTitles().size() > 1 ? pictures : [];
    dots.replaceChildren(...described.map(() => Object.assign(document.createElement("span"), { className: "dot" })));
    this.dotWidth = DOT * pixel;
    this.dotsPerPage = Math.max(Math.floor(width / this.dotWidth), 1);
    css.toggleClass(dots, "center", pictures.length < this.dotsPerPage);
    const result = super.postBuildRendering();
    this.set("selected", 0);
    return result;
  }

  override updateScrollerConfig(): ScrollerConfig {
    const { scrollerConfig: config, pictures } = this;
    const end = Math.max(pictures.length - 1, 0) * this.domNode!.clientWidth;
    return Object.assign(config, {
      scrollEl: this.viewerNode,
      origin: { x: 0, y: 0 },
      offset: { x: { start: 0, end } },
    });
  }

  _onselectedChange(): void {
    const picture = this.pictures[this.selected];
    if (!picture || !this.domNode) return;
    this._scroller?.scrollTo(this.selected * this.domNode.clientWidth, 0, SLIDE_TIME);
    this.selectedImage = picture.address;
    this.textNode.textContent = picture.description;
    this.showDot(this.selected);
  }

  private showDot(index: number): void {
    const dots = this.statusBarNode.firstElementChild as HTMLElement;
    css.removeClass(dots.children[this.lastSelected], "selected");
    css.addClass(dots.children[index], "selected");
    this.lastSelected = index;
    const first = Math.floor(index / this.dotsPerPage) * this.dotsPerPage;
    dots.style.transition = `transform ${SLIDE_TIME}ms`;
    dots.style.transform = `translateX(${-first * this.dotWidth}px)`;
  }

  /** A swipe never coasts beyond the next picture. */
  override touchSwipeEnd(touch: Touch): any {
    const { x } = touch.delta;
    touch.evt.handled = true;
    this._scroller!.scrollEnd({ ...touch, velocity: { x: 0, y: 0 } });
    const by = touch.isTakenAway ? 0 : -Math.sign(x);
    const next = Math.min(Math.max(this.selected + by, 0), this.pictures.length - 1);
    if (next === this.selected) this._onselectedChange();
    else this.set("selected", next);
  }

  /** Fingers come as taps. */
  _onclick(event: DomEvent): void {
    if (isForMouse(event)) this.touchTap();
  }

  override touchTap(): void {
    const { selectedImage: src } = this;
    const app = page.zorvApp;
    if (!src || !app?.getScreenDimensions) return;
    const dialog: any = app.showDialog({
      cssClass: "image-FullScreen",
      btnVisible: false,
      left: "0",
      top: "0",
      onclick(this: AndroidDialog, event: DomEvent) {
        // What lies below must not get the mouse events that follow a touch.
        event.preventDefault();
        this.close();
      },
      /** Over the whole screen, also of a phone that is turned. */
      onpopupResized(this: AndroidDialog) {
        const { w, h } = app.getScreenDimensions();
        Object.assign(this.editorNode!.style, { width: `${w}px`, height: `${h}px`, maxHeight: "none" });
        const image = this.editorNode!.querySelector("img");
        if (image) fitInto(image, w, h);
      },
      children: [
        configure(Image, {
          src,
          onload: () => dialog?.resizeDialog?.(),
        }),
      ],
    });
  }
}
