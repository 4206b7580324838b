/** What is on show, the device and its language. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { translate } from "../texts";
import { nothing } from "./nothing";

/**
 * Answers the page's questions about the phone from its settings and measures. Most answers are
 * read at the time of the call, so a changed setting shows in the next one, but isProxy and a
 * month formatter keep what they were made with. Locking the orientation also turns the phone,
 * while releasing it only forgets the lock.
 */
const PORTRAIT = 1;
const LANDSCAPE = 2;

export function device(phone: Phone) {
  const { settings } = phone;
  /** The page asks for all of them when it starts, and a formatter takes milliseconds to make. */
  const formats: Partial<Record<"short" | "long", Intl.DateTimeFormat>> = {};
  // Months count from 0, so 0 gives January. Year and day don't show, as only the month is
  // formatted.
  const monthName = (month: number, style: "short" | "long") =>
    (formats[style] ??= new Intl.DateTimeFormat(settings.locale, { month: style })).format(new Date(2026, month, 15));
  // 0 means that nothing is locked.
  let lockedOrientation = 0;

  return {
    getVisualizationStyle: () => phone.style,
    getCurrentProjectId: () => phone.projectId,
    initInterface: nothing,
    getWidgetConfiguration: () => phone.getConfiguration(),
    getLocaleString: (_key, defaultText) => translate(settings.locale, defaultText),

    getShortMonthName: (month) => monthName(month, "short"),
    getFullMonthName: (month) => monthName(month, "long"),
    getDeviceDensity: () => phone.density,
    getDeviceDPI: () => Number(settings.dpi),
    getDeviceDPIX: () => Number(settings.dpi),
    getOrientation: () => (settings.orientation === "landscape" ? LANDSCAPE : PORTRAIT),
    getLockedOrientation: () => lockedOrientation,
    lockOrientation(orientation) {
      lockedOrientation = orientation;
      // Any number but 2 turns the phone upright, while lockedOrientation keeps the number as it
      // came.
      phone.change({ orientation: orientation === LANDSCAPE ? "landscape" : "portrait" });
    },
    releaseOrientation() {
      lockedOrientation = 0;
    },
    isTablet: () => settings.device === "tablet",
    isOnline: () => settings.network === "online",
    // Height comes first: 800 dots high and 480 wide give "800|480".
    getScreenDimensions: () => `${phone.dots.height}|${phone.dots.width}`,
    isProxy: settings.host === "proxy",
    getSDKVersion: () => 19,
  } satisfies Partial<MobileApp>;
}
