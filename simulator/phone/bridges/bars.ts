/** Bars and menus around the page. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

export function bars(phone: Phone) {
  const { screen } = phone;

  return {
    setTitle: (text) => screen.setTitle(text),
    setUpStatus: nothing,
    setSysMenu: nothing,
    setActionToolbarStatus: nothing,
    setNavigation: nothing,
    restoreNavigation: nothing,
    selectNavigationItem: nothing,
    hasNavigationItems: () => false,
    setLastOpened: nothing,
    getTitleBarHeight: nothing,
    enterFullScreen: nothing,
    exitFullScreen: nothing,
  } satisfies Partial<MobileApp>;
}
