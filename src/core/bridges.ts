/** The two objects that the phone app puts into the page, with every method that the page calls. */

export interface MobileApp {
  getShortMonthName(month: number): string;
  getFullMonthName(month: number): string;
  /** Device pixels per page pixel; an app without the method lays the page out in device pixels. */
  getDeviceDensity?(): number;
  /** Dots per inch of the screen. */
  getDeviceDPI(): number;
}

/** The app bridge; absent when the page runs without the phone app. */
export const mobileApp = (): MobileApp | undefined => (globalThis as any).zorvMobileApp;
