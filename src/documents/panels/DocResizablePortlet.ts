/**
 * A frame whose unit can fill its section, shrink to its title, and come back. The server decides: the page changes when
 * it has accepted the new formats.
 */
import { findAncestor, type Props, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import type { ManipulationAction, UpdateExtras } from "../../models/doc/service";
import { typeOf } from "../../models/doc/tree";
import { type DocumentAnswer, EnumRWUnitType } from "../../models/document";
import { boxmodel } from "../../widgets/boxmodel";
import { dom } from "../../widgets/dom";
import { seenBackground } from "../../widgets/ground";
import { _Formattable, type Formats } from "../../widgets/mixins/_Formattable";
import { pixelsOf } from "../_ContainsDocObjects";
import { DocPortlet, ST_MAX, ST_MIN, ST_RESTORE } from "./DocPortlet";

const GRIDS: readonly number[] = [EnumRWUnitType.GRID, EnumRWUnitType.GRIDGRAPH];

/** The formats that a window state changes, and where the restored ones are kept. */
const NORMS = {
  height: "normHeight",
  width: "normWidth",
  top: "normTop",
  left: "normLeft",
  "z-index": "normZIndex",
} as const;
type Geometry = Partial<Record<keyof typeof NORMS, string | number>>;

const sizeOf = (value: unknown): number => pixelsOf(value) || 0;

@scriptClass("zorvquib.DocResizablePortlet")
export class DocResizablePortlet extends DocPortlet {
  /** What the unit shows was drawn in the closed frame, where nothing can be measured. */
  private isDrawnUnseen = false;
  /** Elements that lie under the frame while people are in it. */
  private covered?: HTMLElement[] | undefined;

  override init(props?: Props): void {
    super.init(props);
    const formats = this.getFormats() ?? {};
    const state = this.getState();
    if (state === ST_RESTORE) this.keepNorms(formats, ["height", "width", "z-index"]);
    if (state !== ST_MAX) this.keepNorms(formats, ["top", "left"]);
    this.limitToPage();
    this.defn?.attachEventListener?.("dsChange", this.id, "showState");
  }

  getState(): number {
    return Number(this.defn?.ds) || ST_RESTORE;
  }

  // What the buttons do

  onmaximize(): void {
    const { parent } = this;
    // A unit without a width may have given its own to the frame.
    const { width: own } = this.portletContainerNode!.style;
    if (own) this.getFormats()!["normWidth"] ??= own;
    const border = _Formattable.getBorderWidths(this);
    const inner = (size: number) => `${Math.max(size, 0)}px`;
    const { clientHeight = 0, clientWidth = 0 } = parent.domNode ?? {};
    const height = inner((parent.getHeight?.() ?? clientHeight) - border.h);
    const width = inner((parent.getWidth?.() ?? clientWidth) - border.w);
    const zIndex = (parent.getMaxZIndex?.() ?? 0) + 1;
    this.resize(ST_MAX, { height, width, top: "0px", left: "0px", "z-index": zIndex });
  }

  onminimize(): void {
    const { height: _height, ...place } = this.getNorms();
    this.resize(ST_MIN, { ...place, height: `${this.floatingTitle ? 0 : this.getTitleHeight()}px` }, "0px");
  }

  onrestore(): void {
    // A frame that is as high as its content has no height.
    this.resize(ST_RESTORE, { height: "", ...this.getNorms() });
  }

  /** In a filter panel: the panel lays out its frames anew. */
  oncollapse(): void {
    this.submit(ST_MIN);
  }

  onexpand(): void {
    this.submit(ST_RESTORE);
  }

  /** Shows the state, and answers the change that tells the server. */
  changeWindowState(state: number): ManipulationAction {
    this.setState(state);
    return this.model.getUnitFormatAction(this.content, 1, this.describe(state));
  }

  /** For selectors whose content has got another height. */
  adjustFP(): void {
    if (!this.isInFilterPanel()) return;
    this.content.set("visible", !this.isCollapsed());
    this.updateContentHeight();
    this.parent.refreshFP?.();
  }

  override preBuildRendering(): boolean | void {
    // By now it stands in its page.
    this.limitToPage();
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.hideBehindTitle();
    this.coverOthers();
    if (this.isCollapsed()) this.content.set("visible", false);
    if (this.isInFilterPanel()) this.updateContentHeight();
    const follow = ({ relatedTarget }: FocusEvent) => {
      if (!this.domNode?.contains(relatedTarget as Node | null)) this.keepFocus();
    };
    this.domNode!.addEventListener("focusin", follow);
    this.domNode!.addEventListener("focusout", follow);
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.releaseOthers();
    super.unrender(keepDom);
  }

  override _onchildRenderingChange(child: any): void {
    super._onchildRenderingChange(child);
    if (child === this.content) this.isDrawnUnseen = this.getState() === ST_MIN;
  }

  // State

  showState(): void {
    if (!this.hasRendered) return;
    this.hideBehindTitle();
    if (this.isInFilterPanel()) {
      showButtons(this.leftToolbar, this.getState());
      this.adjustFP();
      return;
    }
    this.limitToPage();
    const { height, width } = this.defn.fmts;
    const unit = this.contentNode!.firstElementChild as HTMLElement | null;
    if (unit) Object.assign(unit.style, { height, width });
    const { height: frameHeight, width: frameWidth, top, left, "z-index": zIndex } = this.getFormats() ?? {};
    this.setFrame({ height: frameHeight, width: frameWidth, top, left, ...(zIndex !== undefined && { zIndex }) });
    this.coverOthers();
    this.keepFocus();
    showButtons(this.rightToolbar, this.getState());
    if (height) {
      this.content.resize?.();
      // A grid may draw rows there that come late.
      if (this.getState() === ST_MIN) this.isDrawnUnseen ||= !!this.content.renderPortalState;
      else if (this.isDrawnUnseen) this.content.refresh();
    } else {
      // The unit finds its own height when it is drawn.
      this.content.set("visible", true).refresh();
      this.fc = true;
      this.updateContentHeight();
    }
  }

  override followGround(): void {
    super.followGround();
    if (this.hasRendered) this.coverOthers();
  }

  /** A title that stands alone has nothing over it, whatever its unit draws there. */
  private hideBehindTitle(): void {
    this.contentNode!.style.display = this.getState() === ST_MIN ? "none" : "";
  }

  /** Where a frame fills its section nothing is seen through it: it has the colour that is seen there by now. */
  private coverOthers(): void {
    const { style } = this.portletContainerNode!;
    style.backgroundColor = this.getFormats()?.["background-color"] ?? "";
    if (this.getState() !== ST_MAX || this.isInFilterPanel()) return;
    style.backgroundColor = seenBackground(this.portletContainerNode) ?? "var(--surface)";
  }

  /**
   * "Next" on the phone's keyboard leads from field to field, and mustn't lead into one that the frame covers. A field also loses
   * the focus when the frame goes.
   */
  private keepFocus(): void {
    this.releaseOthers();
    if (this.getState() !== ST_MAX || this.isInFilterPanel() || !this.domNode?.contains(document.activeElement)) return;
    // A frame's own element has no size.
    const boxOf = ({ portletContainerNode, domNode }: Partial<DocPortlet>) =>
      (portletContainerNode ?? domNode!).getBoundingClientRect();
    const frame = boxOf(this);
    const isCovered = (unit: DocPortlet) => {
      if (!unit.domNode || unit === (this as DocPortlet)) return false;
      const { left, right, top, bottom } = boxOf(unit);
      return left < frame.right && right > frame.left && top < frame.bottom && bottom > frame.top;
    };
    this.covered = this.parent.children.filter(isCovered).map(({ domNode }: DocPortlet) => domNode);
    for (const node of this.covered!) node.inert = true;
  }

  private releaseOthers(): void {
    for (const node of this.covered ?? []) node.inert = false;
    this.covered = undefined;
  }

  /** Not every definition tells of its changes. */
  private setState(state: number): void {
    const { defn } = this;
    const tells = defn.set && defn.isAudible?.("ds") && this.getState() !== state;
    if (defn.set) defn.set("ds", state);
    else defn.ds = state;
    if (!tells) this.showState();
  }

  /** A unit fills its section so that people see all of it, and sections may be higher than the page. */
  private limitToPage(): void {
    const frame = this.getFormats();
    if (!frame || this.getState() !== ST_MAX || this.isInFilterPanel()) return;
    const viewer = findAncestor(this, "fixedHeaderNode");
    const fixed = (viewer && this.model.getFixedHeight?.(viewer.node)) ?? 0;
    const whole = page.zorvApp?.getContentDimensions?.().h - _Formattable.getBorderWidths(this).h;
    // Between a high header and footer it would be smaller than before.
    const room = Math.max(whole - fixed, Math.min(whole, sizeOf(this.getNorms().height)));
    if (!(sizeOf(frame["height"]) > room)) return;
    frame["height"] = `${room}px`;
    this.defn.fmts.height = this.getContentHeight(frame["height"]);
    this.forgetStyles();
  }

  private keepNorms(formats: Formats, names: readonly (keyof Geometry)[]): void {
    for (const name of names) if (formats[name] !== undefined) formats[NORMS[name]] ??= formats[name];
  }

  /** The geometry of the restored frame. */
  getNorms(): Geometry {
    const formats = this.getFormats() ?? {};
    const names = Object.keys(NORMS) as (keyof Geometry)[];
    return Object.fromEntries(names.flatMap((name) => (NORMS[name] in formats ? [[name, formats[NORMS[name]]]] : [])));
  }

  // The request

  /** Takes the new geometry into the formats and asks the server. If it refuses, the former one is put back. */
  private resize(state: number, geometry: Geometry, contentHeight?: string): void {
    const frame = this.getFormats()!;
    const unit = this.defn.fmts as Formats;
    const before = { frame: { ...frame }, unit: { ...unit } };
    const oldHeight = sizeOf(frame["height"]) || this.content.domNode?.offsetHeight || 0;
    if (this.getState() === ST_MAX) {
      // For a frame that had no width before. A grid is as wide as its content; other units need one.
      frame["width"] = GRIDS.includes(typeOf(this.defn)) ? "" : this.widthOf({ left: geometry.left });
    }
    Object.assign(frame, geometry);
    unit["height"] = contentHeight ?? this.getContentHeight(frame["height"]);
    unit["width"] = frame["width"];
    this.forgetStyles();
    const size = {
      OldHeight: this.toInches(oldHeight),
      OldWidth: this.toInches(this.widthOf(before.frame)),
      Height: this.toInches(frame["height"]),
      Width: this.toInches(this.widthOf(frame)),
    };
    this.submit(state, size, () => {
      restore(frame, before.frame);
      restore(unit, before.unit);
      this.forgetStyles();
    });
  }

  private submit(state: number, size?: object, undo?: () => void): void {
    const { content, model } = this;
    const format = { ...this.describe(state), ...(size && { FormattingSize: size }) };
    const suppressData = typeOf(this.defn) !== EnumRWUnitType.GRAPH;
    const extras: UpdateExtras = { preserveUndo: true, params: { suppressData } };
    if (!size) extras.config = { silent: true };
    const callbacks = {
      success: ({ data }: DocumentAnswer = {}) => {
        if (this.destroyed) return;
        if (data) model.loadPartialData(data, content.k);
        this.setState(state);
        if (!size) return;
        this.parent?.adjustSectionSize?.();
        this.scrollToTitle();
      },
      failure: undo,
      canceled: undo,
    };
    model.updateUnitFormat(content, 1, format, callbacks, extras);
  }

  /**
   * A frame that fills its section begins above what a scrolled page shows, and its title has the way back. Restored it may
   * stand below.
   */
  private scrollToTitle(): void {
    for (let around = findAncestor(this, "_scroller"); around; around = findAncestor(around, "_scroller")) {
      const view = dom.position(around.scrollboxNode ?? around.domNode);
      const title = dom.position(this.titleNode);
      const way = title.y - view.y;
      const { x, y } = around.getScrollPos();
      if (way < 0 || way + title.h > view.h) around._scroller.scrollTo(x, y + way);
    }
  }

  /** A frame without a width ends with its part. */
  private widthOf({ width, left }: Formats): string {
    return width || `${this.parent.getRoomFor?.(this, left) ?? 0}px`;
  }

  private describe(state: number): Record<string, object> {
    return {
      FormattingOrder: { ZIndex: this.getFormats()?.["z-index"] },
      FormattingView: { WindowState: state },
    };
  }

  private toInches(size: unknown): string {
    return boxmodel.px2Inches(this.model.getZoomProps(), sizeOf(size));
  }

  private forgetStyles(): void {
    this.clearCache();
    this.content?.clearCache?.();
  }
}

function restore(formats: Formats, before: Formats): void {
  for (const name in formats) if (!(name in before)) delete formats[name];
  Object.assign(formats, before);
}

/** A button that would lead to the present state is of no use. */
function showButtons(toolbar: any, state: number): void {
  for (const button of toolbar?.children ?? []) if (button.ds !== undefined) button.set("visible", button.ds !== state);
}
