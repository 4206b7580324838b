/** The parts of an object browser, from its title down to the bar of pages. */
import { configure, type Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { Booklet } from "../../ui/booklet/Booklet";
import { FishEyeContainer } from "../../ui/booklet/FishEyeContainer";
import { DropDownButton } from "../../ui/dropdowns/DropDownButton";
import { SearchBox2 } from "../../ui/search/SearchBox2";
import { Button } from "../../widgets/Button";
import { HBox } from "../../widgets/boxes";
import { Label } from "../../widgets/Label";
import { IncFetch, type PageTexts } from "./IncFetch";
import { findPath, newNavigator } from "./navigator";
import type { ObjectBrowser } from "./ObjectBrowser";

/** Members that follow the browser's, of a part and of what lies in it. */
const follow = (steps: string, members: Record<string, string>): AnyMap => ({
  bindings: Object.fromEntries(Object.entries(members).map(([name, own]) => [name, `this.${steps}.${own}`])),
});

/**
 * A function, so that the descriptors are asked for when the parts are made and not when the
 * module loads.
 */
const pageTexts = (): PageTexts => ({
  f: desc(4046, "First"),
  p: desc(1058, "Previous"),
  n: desc(1059, "Next"),
  l: desc(4049, "Last"),
  pgs: desc(5972, "## of ### pages"),
  gt: desc(5878, "Go to:"),
  v: desc(6079, "This field should be # between ## and ###."),
});

/**
 * The navigator gets functions instead of values, so each opening of the popup reads the browser's
 * folder and extra entries as they are then.
 */
function newTitleBar(browser: ObjectBrowser): Props {
  const navigator = newNavigator({
    getEntries() {
      const { currentFolder, extraDDItems = [], showCompletePath } = browser;
      // Before a folder is known there is no path, and the popup lists just the extra entries.
      const path = currentFolder ? findPath(currentFolder, showCompletePath) : [];
      // Works on copies, so the owner's entries stay unmarked. The `extra` mark keeps the
      // navigator's own mouse handler from opening them as folders; an entry's own `onmousedown`
      // takes the place of that handler.
      return [...path, ...extraDDItems.map((item) => ({ ...item, extra: true }))];
    },
    open: (folder) => browser.openFolder(folder as { did: string; n: string }),
    onOpen(popup) {
      if (!page.zorvApp?.isSingleTier) browser.getRecents?.(popup);
    },
  });
  const iconClass = "zorvquib-OBListItemIcon up";
  // The parts in this bar are two steps below the browser. `follow("parent.parent", { visible:
  // "closeable" })` becomes the binding `visible: "this.parent.parent.closeable"`, so putting a
  // part at another depth means changing its steps.
  return configure(HBox, {
    alias: "titleBar",
    cssClass: "zorvquib-OB-titleTable",
    children: [
      configure(
        Label,
        { alias: "saveLabel", text: desc(3178, "Save in:") },
        follow("parent.parent", { visible: "displaySaveLabel" }),
      ),
      configure(DropDownButton, { alias: "title", cssClass: "zorvquib-OB-title", popupRef: navigator }),
      configure(
        Button,
        { alias: "upButton", iconClass, text: "", title: desc(1152, "Up One Level"), onclick: () => browser.goUp() },
        follow("parent.parent", { visible: "upButtonVisible", enabled: "canGoUp" }),
      ),
      configure(
        Button,
        {
          alias: "closebtn",
          iconClass: "zorvquib-OBCloseButton",
          text: "",
          title: desc(2102, "Close"),
          onclick: () => browser.close(),
        },
        follow("parent.parent", { visible: "closeable" }),
      ),
    ],
  });
}

const newSearchBox = (browser: ObjectBrowser): Props =>
  configure(
    SearchBox2,
    {
      alias: "obSearchBox",
      taskId: "searchMetadata",
      enableMatchCase: false,
      forceResetCache: true,
      quickSearch: !!browser.quickSearch,
      serverRequest(params, callbacks) {
        // The provider is fetched for each request, so one that was exchanged in the meantime is
        // used from the next search on.
        browser.getDataProvider().serverRequest(params as any, callbacks);
      },
      preFetch() {
        // Without types of its own the browser leaves the box's `objectTypes` as they are.
        if (browser.browsableTypes) this.objectTypes = browser.browsableTypes;
        // Who has pressed Enter waits for an outcome.
        this.showTaskError = !this.autoSubmit;
        // Paired with `postFetch`, which ends the waiting state.
        browser.booklet.set("waiting", true);
      },
      postFetch() {
        // The browser may have been destroyed while the answer was under way, and then its booklet
        // is left alone.
        if (!browser.destroyed) browser.booklet.set("waiting", false);
      },
      onUpdateSearchParams(params) {
        if (browser.sId) params.sessionState = browser.sId;
        // Changes the given params in place. The old search overrides a `quickSearch` that is
        // already there with 0.
        if (browser.useOldSearch) Object.assign(params, { quickSearch: 0, nameWildcards: 1, sortKey: 6 });
      },
    },
    {
      // Results and their paging arrive as two separate changes, and each is handed to the browser
      // by itself. `follow` adds just a `bindings` member, so spreading it leaves these handlers
      // intact.
      onitemsChange: ({ value }: AnyMap) => browser.showFound(value),
      onifsChange: ({ value }: AnyMap) => browser.showFoundPages(value),
      ...follow("parent.parent", { minSearchLength: "minSearchLength" }),
    },
  );

/**
 * Parts listed here are direct children and follow the browser with "parent"; those inside a bar
 * need "parent.parent". Other code reaches them by alias, as the search box does with
 * `browser.booklet`, so an alias cannot be renamed here alone.
 */
export const newBrowserParts = (browser: ObjectBrowser): Props[] => [
  newTitleBar(browser),
  configure(
    FishEyeContainer,
    {
      alias: "fishEye",
      width: "100%",
      onselectedIndexChange: (event) => browser.onFishEyeChange(event),
    },
    follow("parent", { visible: "fishEyeVisible" }),
  ),
  configure(
    HBox,
    { alias: "searchUpBar", cssClass: "searchBox", children: [newSearchBox(browser)] },
    follow("parent", { visible: "searchVisible" }),
  ),
  configure(
    Booklet,
    { alias: "booklet", cssClass: "zorvquib-OB-booklet", hasAnimation: false },
    follow("parent", { scrollableIncFetch: "scrollableIncFetch" }),
  ),
  configure(IncFetch, {
    alias: "obIncFetch",
    visible: false,
    ds: pageTexts(),
    // `v` may be a number or text; both go through a string, so 3 and "3" ask for the same page.
    onfetch: ({ v }) => browser.fetchPage(Number.parseInt(`${v}`, 10)),
  }),
];
