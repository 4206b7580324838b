/** The calendar for a finger: days, months and years, chosen with taps. */
import { mix, scriptClass } from "../../core/classes";
import { locales } from "../../core/locale/locales";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../widgets/touch/mouseEvents";
import { Calendar } from "./Calendar";

@scriptClass("zorvquib.MobileCalendar")
export class MobileCalendar extends mix(Calendar, _TouchGestures) {
  override cssPrefix = "mobile-calendar";
  override supportedViews = { day: true, month: true, year: true };

  override monthNames(index: number): string {
    return locales.datetime.MONTHNAME_FULL![index] ?? "";
  }

  override _onmousedown(event: DomEvent): boolean | void {
    if (isForMouse(event)) return super._onmousedown(event);
  }

  override _onmouseup(event: DomEvent): boolean | void {
    if (isForMouse(event)) return super._onmouseup(event);
  }

  /** The gestures hear the taps. */
  override _ontouchend(): void {}

  override touchTap({ clientX, clientY, target }: Touch): void {
    const at = document.elementFromPoint(clientX, clientY) ?? target;
    if (this.isArrow(at)) this.pressArrow(at);
    else this.processEvent(at);
  }
}
