/** Bars and menus around the page. */
import type { MobileApp } from "../../../src/core/bridges";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

/**
 * Hands most calls about the bars straight to the screen's bar and keeps no state of its own. The
 * system menu loses its fifth argument on the way, and the parallel lists of what was last opened
 * become one record for each item. Full screen goes to the phone instead.
 */
export function bars(phone: Phone) {
  const { bar } = phone.screen;

  return {
    setTitle: (text) => bar.setTitle(text),
    setUpStatus: (enabled) => bar.setWayUp(enabled),
    setSysMenu: (controllerId, groups, labels, actions, _checked, icons, types) =>
      bar.setTools(controllerId, groups, labels, actions, icons, types),
    setActionToolbarStatus: (active) => bar.setActive(active),
    setNavigation: (names, actions, fromNavigation, selected) =>
      bar.setPlaces(names, actions, fromNavigation, selected),
    restoreNavigation: () => bar.showPlaces(),
    selectNavigationItem: (action) => bar.selectPlace(action),
    hasNavigationItems: () => bar.hasPlaces(),
    setLastOpened: (renderIdx, did, n, projectID, st, ttl, xId, hsc) =>
      bar.setLastOpened(
        did.map((_, at) => {
          // The lists share their order, and did sets the number of records: did ["a","b"] with n
          // ["X","Y"] makes a second record of did "b" and n "Y".
          const entry = { renderIdx, did, n, projectID, st, ttl, xId, hsc };
          return Object.fromEntries(Object.entries(entry).map(([name, list]) => [name, String(list[at])]));
        }),
      ),
    getTitleBarHeight: nothing,
    enterFullScreen: () => phone.setFullScreen(true),
    exitFullScreen: () => phone.setFullScreen(false),
  } satisfies Partial<MobileApp>;
}
