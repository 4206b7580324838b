/** The touch calendar in a dialog. On a tablet a second dialog beside it lists the chosen dates. */

import { mobileApp } from "../../../core/bridges";
import { configure, type Props, scriptClass } from "../../../core/classes";
import { plainPixel } from "../../../core/density";
import { desc } from "../../../core/locale/descriptors";
import { page } from "../../../host/page";
import type { DomEvent } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import { EDGE_GAP } from "../../../widgets/popup/placing";
import { Button } from "../../../widgets/touch/controls";
import { AndroidDialog } from "../../dialogs/AndroidDialog";
import type { ButtonConfig } from "../../dialogs/Dialog";
import { MobileCheckList } from "../../lists/MobileCheckList";
import { type CalendarMarkupBuilder, LargeCalendarMarkupBuilder } from "./CalendarMarkupBuilder";
import { TouchCalendar } from "./TouchCalendar";

/** The most that the dialog takes of the screen, the width in pixels too. */
const SHARE = { w: 0.85, h: 0.9 };
const WIDEST = 720 * plainPixel();
/** The height of the strip of years. */
const YEARS = 100 * plainPixel();

interface CalendarRoom {
  markupBuilder: CalendarMarkupBuilder;
  cssClass: string;
  width: number;
  height: number;
}

@scriptClass("zorvquib.android.ui.CalendarDialog")
export class CalendarDialog extends AndroidDialog {
  markupBuilder: CalendarMarkupBuilder = null!;
  /** The orientation that the dialog needs; 0 for any. */
  requiredOrientation = 0;
  calendar!: TouchCalendar;
  /** The orientation lock as it was before the dialog changed it. */
  _lockWas?: number;

  /** One of the children is the calendar, under that alias; the dialog completes its configuration. */
  override init(props: Props = {}): void {
    const { width, height } = this.getPopupDimensions();
    const markupBuilder = props.markupBuilder ?? this.markupBuilder ?? new LargeCalendarMarkupBuilder();
    const cssClass = `${props.cssClass ?? ""} zorvquib-CalDialog`.trim();
    const children = (props.children ?? []).map((child: Props) =>
      child.alias === "calendar" ? this.completeCalendar(child, { markupBuilder, cssClass, width, height }) : child,
    );
    super.init({ ...props, markupBuilder, cssClass, children, popDimensions: { w: width, h: height } });
    const host = mobileApp();
    const locked = host?.getLockedOrientation() ?? 0;
    if (this.requiredOrientation && this.requiredOrientation !== locked) {
      this._lockWas = locked;
      host?.lockOrientation(this.requiredOrientation);
    }
  }

  completeCalendar(child: Props, { markupBuilder, cssClass, width, height }: CalendarRoom): Props {
    return {
      scriptClass: TouchCalendar.prototype.scriptClass,
      ...child,
      markupBuilder,
      defaultCSS: cssClass,
      width: `${width}px`,
      height: `${height}px`,
      // Title and buttons leave the months what they can.
      isElastic: true,
      elasticHeight: height,
      layoutConfig: { xt: true, h: { yearNode: `${YEARS}px`, monthNode: "100%" }, w: { yearNode: "100%" } },
      target: new MobileCheckList({ alias: "contentList", multiSelect: true }),
    };
  }

  /** A device that is turned has other room for the months. */
  override resizeDialog(): void {
    const { width: w, height: h } = this.getPopupDimensions();
    this.popDimensions = { w, h };
    this.calendar.set("width", `${w}px`);
    Object.assign(this.calendar, { elasticHeight: h });
    super.resizeDialog();
  }

  getPopupDimensions(): { width: number; height: number } {
    const { w, h } = page.zorvApp.getScreenDimensions();
    return { width: Math.min(w * SHARE.w, WIDEST), height: h * SHARE.h };
  }

  /** What the first button does: empties the list, or closes its dialog when there is nothing to empty. */
  getCancelBtnFn(): boolean {
    const { target } = this.calendar;
    if (!target.getSelectedItems().length) {
      target.parent?.close?.();
      return true;
    }
    target.clearSelect();
    this.calendar.syncListItemsWithSelections([]);
    return false;
  }

  override close(): void {
    if (this.destroyed) return;
    const lock = this._lockWas;
    this._lockWas = undefined;
    if (lock === 0) mobileApp()?.releaseOrientation();
    else if (lock) mobileApp()?.lockOrientation(lock);
    super.close();
  }
}

@scriptClass("zorvquib.android.large.ui.CalendarDialog")
export class LargeCalendarDialog extends CalendarDialog {
  /** The size of the list of dates, in pixels. */
  targetListWidth = 0;
  targetListHeight = 0;
  /** Where the calendar stands while the list is aside. */
  initialLeftPos = 0;
  targetDialog?: AndroidDialog;
  /** What OK does; the list's dialog has the button. */
  _okButton?: ButtonConfig;
  _calendarTitle = "";

  override init(props?: Props): void {
    const { title = "", buttons, ...own } = props ?? {};
    this._calendarTitle = title;
    this._okButton = buttons?.[1];
    super.init(own);
    css.addWidgetCssClass(this, "animates");
  }

  override getPopupDimensions(): { width: number; height: number } {
    const { width, height } = super.getPopupDimensions();
    const isLandscape = page.zorvApp.isLandscape();
    return { width, height: isLandscape ? page.zorvApp.getContentDimensions().h * SHARE.h : height };
  }

  override afterRender(): void {
    super.afterRender();
    this.later("openList");
  }

  /** In portrait there is no room beside the row: the calendar leaves an edge of the list in sight. */
  override positionDialog(force?: boolean): void {
    super.positionDialog(force);
    const { style, offsetWidth, offsetHeight } = this.editorNode!;
    if (!page.zorvApp.isLandscape()) {
      const { w, h } = page.zorvApp.getScreenDimensions();
      style.left = `${w - offsetWidth - EDGE_GAP}px`;
      style.top = `${Math.max(h - offsetHeight, 0) / 2}px`;
      this.tipNode!.className = `${this.baseTipClass} hidden`;
    }
    // Not measured: it may still be on its way there.
    this.initialLeftPos = Number.parseFloat(style.left);
    const list = this.targetDialog;
    if (!list) return;
    const { left, top, popDimensions } = this.findListPlace();
    list.popDimensions = popDimensions;
    list.set("left", left).set("top", top);
    this.markList(!page.zorvApp.isLandscape());
  }

  /** While it stands aside, the touch that brings it in front does nothing else. */
  private markList(isAside: boolean): void {
    css.toggleClass(this.targetDialog?.editorNode, "aside", isAside);
  }

  private findListPlace() {
    const { initialLeftPos, targetListWidth, targetListHeight, editorNode } = this;
    const content = page.zorvApp.getContentDimensions();
    const h = Math.min(targetListHeight, content.h);
    const w = targetListWidth * 0.95;
    if (page.zorvApp.isLandscape()) {
      return { left: "0px", top: `${page.zorvApp.getScreenDimensions().h - content.h}px`, popDimensions: { w, h } };
    }
    return {
      left: `${initialLeftPos - targetListWidth}px`,
      top: editorNode!.style.top,
      popDimensions: { w, h: h * 0.95 },
    };
  }

  /** Opens the list of dates beside the calendar; both close together. */
  openList(): void {
    const { calendar } = this;
    const { target } = calendar;
    const hasDates = target.getSelectedItems().length > 0;
    const dialog = this;
    this.targetDialog = page.zorvApp.showDialog(
      configure(AndroidDialog, {
        title: this._calendarTitle,
        manualClose: true,
        // The calendar below stays in reach.
        modal: false,
        cssClass: `${this.cssClass} zorvquib-CalListDialog animates`,
        ...this.findListPlace(),
        children: [target],
        buttons: [
          configure(Button, {
            alias: "cancelBtn",
            text: hasDates ? desc(2827, "Clear") : desc(221, "Cancel"),
            onclick: () => dialog.getCancelBtnFn(),
          }),
          { ...configure(Button, { text: desc(1442, "OK") }), ...this._okButton },
        ],
        onClose: () => {
          this.targetDialog = undefined;
          this.close();
        },
        ontouchend(event: DomEvent) {
          dialog.slide(event.getTarget());
        },
      }),
    );
    this.markList(!page.zorvApp.isLandscape());
  }

  override _ontouchend(event: DomEvent): boolean | void {
    this.slide(event.getTarget());
    return super._ontouchend(event);
  }

  /** In portrait one of the two dialogs covers the other's edge: a touch brings the touched one in front. */
  slide(target: Element): void {
    const list = this.targetDialog?.editorNode;
    if (!list || page.zorvApp.isLandscape()) return;
    const { targetListWidth: width, initialLeftPos: left } = this;
    const isList = list.contains(target);
    if (!isList && !this.editorNode!.contains(target)) return;
    this.markList(!isList);
    list.style.left = `${isList ? 0 : left - width}px`;
    this.editorNode!.style.left = `${isList ? width : left}px`;
  }

  override close(): void {
    if (this.destroyed) return;
    const list = this.targetDialog;
    this.targetDialog = undefined;
    list?.close();
    super.close();
  }
}
