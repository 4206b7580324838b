/**
 * The frame around a unit that has a title: a title bar with buttons at both ends, a bar for more buttons, and the unit.
 * Frame and unit share a definition. Its formats place and draw the frame; those of the unit itself are what is left.
 */

import { mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { AnyMap } from "../../core/root";
import { color } from "../../core/util/color";
import { string } from "../../core/util/string";
import { typeOf } from "../../models/doc/tree";
import { EnumRWUnitType } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { setGround } from "../../widgets/ground";
import { _Formattable, type FormatHandler, type Formats, lightnessOf } from "../../widgets/mixins/_Formattable";
import { slot } from "../../widgets/slot";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import type { Touch } from "../../widgets/touch/touchRecord";
import { Widget } from "../../widgets/Widget";
import { pixelsOf } from "../_ContainsDocObjects";

/** What of a unit's formats is the frame's. */
const FRAME_FORMATS =
  "background-color border border-color border-left border-style border-top border-width filter top left z-index fx normWidth normHeight normZIndex normTop normLeft tbborder lrborder ttl".split(
    " ",
  );
const TITLE_FORMATS: Record<string, FormatHandler> = {
  buttonbarNode: { src: "ttl", props: ["background-color"] },
  titlebarNode: { src: "ttl", props: ["F", "B", "background-color", "height", "fx", "text-align", "vertical-align"] },
  titleNode: { src: "ttl", props: ["vertical-align", "P", "text-decoration"] },
};
/** In a filter panel the frames stand one below the other, as wide as the panel. */
const FILTER_FORMATS: Record<string, FormatHandler> = {
  portletContainerNode: ["z-index", "height", "B", "background-color"],
  shadowNode: ["z-index", "height", "B", "fx", "background-color"],
  ...TITLE_FORMATS,
};
/** As wide as the panel, whatever borders they have. */
const FILTER_PLACE = { left: "0.125rem", right: "0.125rem", width: "auto" };
const HORIZONTAL = 2;
/** Pixels between filters that stand side by side. */
const BESIDE = 8 * plainPixel();
const HIDDEN = "display:none;";

/** Window states, as `ds` of the definition. */
export const [ST_RESTORE, ST_MIN, ST_MAX] = [0, 1, 2];

@scriptClass("zorvquib.DocPortlet")
export class DocPortlet extends mix(Container, _Formattable, _TouchGestures) {
  static ST_RESTORE = ST_RESTORE;
  static ST_MIN = ST_MIN;
  static ST_MAX = ST_MAX;

  k = "";
  /** That of the document. */
  declare model: AnyDocModel;
  /** The unit, and the bars around it. */
  declare content: any;
  declare leftToolbar?: any;
  declare rightToolbar?: any;
  declare buttonbar?: any;
  title = "";
  /** Stands behind the title in parentheses. */
  count?: string;
  /** The title bar lies over the unit, for a unit without a title under a pointer. */
  floatingTitle = false;
  leftToolbarNodeClass = "";
  toolbarNodeClass = "";
  buttonbarNodeClass = "";
  titlebarNodeClass = "";
  loadDataOnResize = false;
  attachContextMenuEvent = false;
  /** For the buttons: whether there are panels before and after the selected one, and whether filters wait. */
  prevEnabled = false;
  nextEnabled = false;
  applyEnabled = false;
  clearEnabled = false;
  /** The unit's name. */
  n = "";
  borderCss = "no-border";
  /** The frame is as high as its content. */
  fc = false;

  shadowNode?: HTMLElement;
  portletContainerNode?: HTMLElement;
  dimNode?: HTMLElement;
  titleNode?: HTMLElement;
  toolbarTitleTextNode?: HTMLElement;
  leftToolbarNode?: HTMLElement;
  toolbarNode?: HTMLElement;
  buttonbarNode?: HTMLElement;
  contentNode?: HTMLElement;
  leftToolbarNodeCssText = "";
  toolbarNodeCssText = "";
  /** Runs for a tap on the title bar. */
  onclicktitle?(): void;

  override formatHandlers: Record<string, FormatHandler> = {
    portletContainerNode: ["RW", "B", "fx", "background-color"],
    shadowNode: ["RW", "B", "fx", "background-color"],
    ...TITLE_FORMATS,
  };
  override markupString =
    `<div id="{@id}" class="zorvquib-portlet {@borderCss} {@cssClass}" nm="{@en@n}">` +
    `<div class="zorvquib-portlet-slot-shadow" style="{@shadowNodeCssText}"></div>` +
    `<div class="zorvquib-portlet-container" style="{@portletContainerNodeCssText}">` +
    `<div class="zorvquib-portlet-titlebar {@titlebarNodeClass}" style="{@titlebarNodeCssText}">` +
    `<table class="zorvquib-portlet-titlebar-table" cellspacing="0" cellpadding="0"><tbody><tr>` +
    `<td class="zorvquib-portlet-slot-toolbar-left {@leftToolbarNodeClass}" style="{@leftToolbarNodeCssText}"></td>` +
    `<td class="zorvquib-portlet-title" style="{@titleNodeCssText}"><div></div></td>` +
    `<td class="zorvquib-portlet-slot-toolbar {@toolbarNodeClass}" style="{@toolbarNodeCssText}"></td>` +
    `</tr></tbody></table></div>` +
    `<div class="zorvquib-portlet-buttonbar {@buttonbarNodeClass}" style="{@buttonbarNodeCssText}"></div>` +
    `<div class="zorvquib-portlet-slot-content"></div></div></div>`;
  override markupSlots = {
    shadowNode: slot(".zorvquib-portlet-slot-shadow"),
    containerNode: slot(".zorvquib-portlet-container"),
    portletContainerNode: slot(".zorvquib-portlet-container"),
    dimNode: slot(".zorvquib-portlet-container"),
    titleNode: slot(".zorvquib-portlet-titlebar"),
    leftToolbarNode: slot(".zorvquib-portlet-slot-toolbar-left"),
    toolbarTitleTextNode: slot(".zorvquib-portlet-title > div"),
    toolbarNode: slot(".zorvquib-portlet-slot-toolbar"),
    buttonbarNode: slot(".zorvquib-portlet-buttonbar"),
    contentNode: slot(".zorvquib-portlet-slot-content"),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    ontitleChange: showTitle,
    oncountChange: showTitle,
  };

  override init(props?: Props): void {
    super.init(props);
    this.n = this.defn?.n ?? "";
    this.takeFormats();
  }

  /** Once for all frames of the unit: they share the definition. */
  private takeFormats(): void {
    const formats: Formats | undefined = this.defn?.fmts;
    if (formats && !formats["p_fmts"]) {
      const own: Formats = {};
      for (const name of FRAME_FORMATS) {
        if (name in formats) own[name] = formats[name];
        delete formats[name];
      }
      for (const name of ["width", "height"]) if (name in formats) own[name] = formats[name];
      formats["p_fmts"] = own;
      formats["height"] = this.getContentHeight(own["height"]);
      // The unit may have looked at them before.
      this.content?.clearFormats?.();
    }
    const background = this.getFormats()?.["ttl"]?.["background-color"];
    if (background) this.titlebarNodeClass = color.getContrastingColor(background, "light", "dark");
  }

  override getFormats(): Formats | undefined {
    return this.defn?.fmts?.p_fmts;
  }

  /** What lies on the unit lies on its frame. */
  followCard(): void {
    this.parent?.followCard?.(this);
  }

  /** What the unit has is what its frame has. */
  getRoomFor(): number {
    return this.parent?.getRoomFor?.(this) ?? 0;
  }

  override getCacheKey(): string {
    return `${this.content?.getCacheKey?.() ?? super.getCacheKey()}-portlet`;
  }

  // Heights

  /** What the title bar takes of the frame. */
  getTitleHeight(): number {
    if (this.floatingTitle) return 0;
    return pixelsOf(this.getFormats()?.["ttl"]?.height) || this.titleNode?.offsetHeight || 0;
  }

  /** The content's format for a frame of that height. A title without a height has one only in the page. */
  getContentHeight(height?: string): string {
    if (this.floatingTitle) return height ?? "";
    const title = pixelsOf(this.getFormats()?.["ttl"]?.height || this.titleNode?.offsetHeight || undefined);
    const frame = pixelsOf(height);
    return Number.isNaN(frame) || Number.isNaN(title) ? "" : `${Math.max(frame - title, 0)}px`;
  }

  /** Fits the frame to its title and its content, or to the title alone. */
  updateContentHeight(isCollapsed = this.isCollapsed()): void {
    if (!this.domNode) return;
    const { content } = this;
    const isMeasured = this.fc || this.isInFilterPanel();
    const height = isMeasured ? content?.domNode?.offsetHeight : pixelsOf(this.defn?.fmts?.height);
    this.setFrame({ height: `${this.getTitleHeight() + (isCollapsed ? 0 : height || 0)}px` });
    // The shadow follows when the unit is refreshed, the frame itself at once.
    if (this.fc && !isCollapsed) this.portletContainerNode!.style.height = "auto";
  }

  /** The buttons below the title take their room from the panels. */
  adjustFPHeight2Fit(): void {
    const height = pixelsOf(this.defn?.fmts?.height);
    if (Number.isNaN(height) || !this.contentNode) return;
    const gap = dom.position(this.contentNode).y - dom.position(this.titleNode).y - this.titleNode!.offsetHeight;
    const rest = Math.max(height - Math.round(gap), 0);
    this.contentNode.style.height = `${rest}px`;
    this.content?.resizePanels?.(rest);
  }

  getContainerHeight(): number {
    return this.portletContainerNode?.offsetHeight ?? 0;
  }

  /** A unit that has found its size by itself. The title comes on top, unless the frame has a height of its own. */
  updateStyle(height: string, width: string): void {
    this.setFrame({ height, width });
    this.updateContentHeight();
  }

  /** Filter panel: the place below the frames above it, or where its author has put it beside those before it. */
  relocate(top: number): void {
    if (!this.isInFilterPanel()) return;
    if (!this.isHorizFP()) {
      this.setFrame({ top: `${top}px` });
      return;
    }
    const { left, width } = this.getFormats() ?? {};
    const before = this.parent.children.indexOf(this);
    this.setFrame({ left: `${(pixelsOf(left) || 0) + before * BESIDE}px`, width });
  }

  /** Fills an information window of that size. What the title leaves stands in `size` afterwards. */
  setInfoWindowDimensions(size: { h: number; w: number }): void {
    const border = _Formattable.getBorderWidths(this);
    const frame = { height: `${size.h - border.h}px`, width: `${size.w - border.w}px` };
    Object.assign(this.domNode!.style, frame);
    this.setFrame(frame);
    size.h -= border.h + this.titleNode!.offsetHeight;
    size.w -= border.w;
    this.toolbarNode!.style.display = "none";
  }

  /** Becomes no higher than that: title and buttons stay, the content gives way. */
  limitHeight(height: number): void {
    const frame = this.portletContainerNode!;
    const excess = Math.max(frame.offsetHeight - height, 0);
    if (excess) this.setFrame({ height: `${pixelsOf(getComputedStyle(frame).height) - excess}px` });
    this.content?.limitHeight?.(this.content.domNode.offsetHeight - excess);
  }

  protected setFrame(styles: AnyMap): void {
    for (const node of [this.portletContainerNode, this.shadowNode]) if (node) Object.assign(node.style, styles);
  }

  // Filter panels

  isInFilterPanel(): boolean {
    return !!this.getFilterPanel();
  }

  /** The panel stack around, when it is one. */
  getFilterPanel(): any {
    const panel = this.parent;
    const stack = typeOf(panel?.defn ?? panel?.node?.defn) === EnumRWUnitType.PANEL ? panel.parent : undefined;
    return stack?.defn?.ifp ? stack : undefined;
  }

  /** A filter that shows its title alone. */
  isCollapsed(): boolean {
    return this.isInFilterPanel() && (Number(this.defn?.ds) || ST_RESTORE) !== ST_RESTORE;
  }

  isHorizFP(): boolean {
    return Number(this.getFilterPanel()?.defn.fds) === HORIZONTAL;
  }

  // Rendering

  override preBuildRendering(): boolean | void {
    if (this.isInFilterPanel()) this.formatHandlers = FILTER_FORMATS;
    if (super.preBuildRendering() === false) return false;
    this.leftToolbarNodeCssText = this.leftToolbar ? "" : HIDDEN;
    this.toolbarNodeCssText = this.rightToolbar ? "" : HIDDEN;
    const { l, t, r } = _Formattable.getBorderWidths(this);
    this.borderCss = l || t || r ? "has-border" : "no-border";
    return true;
  }

  /** The title bar comes first with its buttons: the unit gets the height that it leaves. */
  override renderChildren(): void {
    const { content, children = [] } = this;
    this.renderInOrder(children.filter((child) => child !== content));
    const formats: Formats | undefined = this.defn?.fmts;
    if (formats && !formats["height"]) formats["height"] = this.getContentHeight(this.getFormats()?.["height"]);
    if (content) this.renderInOrder([content]);
  }

  override postBuildRendering(): boolean | void {
    if (this.floatingTitle) this.floatTitle();
    if (this.onclicktitle) css.addClass(this.titleNode, "taps");
    setGround(this.titleNode, lightnessOf(this.getFormats()?.["ttl"] ?? {}));
    const isInFilter = this.isInFilterPanel();
    // The unit measures its room when it renders.
    if (isInFilter && !this.isHorizFP()) this.setFrame(FILTER_PLACE);
    const result = super.postBuildRendering();
    this.set("fc", !this.getFormats()?.["height"]);
    if (isInFilter) {
      this.relocate(this.parent.topStart);
    } else if (this.defn?.ifp) this.adjustFPHeight2Fit();
    if (this.attachContextMenuEvent) {
      this.titleNode!.addEventListener("contextmenu", (event) => this.openContextMenu(event));
    }
    return result;
  }

  override unrender(keepDom?: boolean): void {
    // It may lie on the page's body.
    if (this.floatingTitle) this.titleNode?.remove();
    super.unrender(keepDom);
  }

  override refresh(): void {
    if (!this.hasRendered) return;
    for (const child of [...(this.children ?? [])].reverse()) child.refresh?.();
  }

  _onfcChange({ value }: { value: boolean }): void {
    if (value && this.content) this.updateContentHeight();
  }

  /** Touches on the title bar are the frame's when it does something with them. */
  override touchBegin({ target }: Touch): boolean {
    return !!this.onclicktitle && !!this.titleNode?.contains(target);
  }

  override touchTap(): void {
    this.onclicktitle?.();
  }

  /** A context menu of the title bar is that of its menu button. */
  private openContextMenu(event: MouseEvent): void {
    const btnMenu = this.rightToolbar?.btnMenu;
    if (!btnMenu) return;
    event.preventDefault();
    btnMenu.cmPos = { x: event.pageX, y: event.pageY };
    btnMenu.runHandlers("click", { e: event });
    btnMenu.cmPos = undefined;
  }

  /** The bar shows while the pointer is over the unit. */
  private floatTitle(): void {
    const { titleNode: bar, contentNode: content } = this;
    css.addClass(bar, "floating");
    document.body.append(bar!);
    const show = () => {
      const { x, y } = dom.position(content, true);
      css.addClass(bar, "visible");
      Object.assign(bar!.style, { top: `${y - bar!.clientHeight + 2}px`, left: `${x}px` });
    };
    const hide = () => css.removeClass(bar, "visible");
    for (const [node, type, work] of [
      [content, "mouseenter", show],
      [content, "mouseleave", hide],
      [bar, "mouseenter", show],
      [bar, "mouseleave", hide],
    ] as const) {
      node!.addEventListener(type, work);
    }
  }

  // Data that is out of date

  addDirtyKey(key: string): void {
    this.parent?.addDirtyKey?.(key);
  }

  removeDirtyKey(key: string): void {
    this.parent?.removeDirtyKey?.(key);
  }

  setDirtyChildren(...given: unknown[]): void {
    this.content?.setDirtyChildren?.(...given);
  }
}

function showTitle(this: DocPortlet): void {
  const { title, count } = this;
  this.toolbarTitleTextNode!.innerHTML = string.toMarkup(count ? `${title} (${count})` : title);
}
