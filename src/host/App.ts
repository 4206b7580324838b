import type { Lacking } from "../core/root";
import type { AndroidApp } from "./AndroidApp";

/**
 * The application object as the widgets see it: `AndroidApp`, and what other hosts of the same widgets set: pages that
 * log in through the browser, editors of documents, pages that embed a report. No host has all of that, and the phone
 * app's pages have none of it, so each is optional.
 */
export interface App
  extends Lacking<
    AndroidApp,
    "coverMap" | "hasOpenMenu" | "isAsking" | "isLater" | "later" | "onProjectFound" | "openPage" | "stopLater"
  > {
  // Which host it is, and what it can do
  /** The desktop's authoring program, which has a light look and some texts of its own. */
  isQuendle?: boolean;
  isTavelle?: boolean;
  isSollern?: boolean;
  isQX?: boolean;
  /** A host without a server of its own behind it. */
  isSingleTier?: boolean;
  /** The page stands in another one, which hears of what is chosen. */
  isEmbedded?: boolean;
  ongraphicsSelected?(event: unknown): void;
  ongraphicsSelectionChange?(event: unknown): void;
  /** The page is the content of an information window of the host. */
  isInfoWindow?: boolean;
  /** Name → whether the server has switched it on. */
  features?: Record<string, boolean>;
  supportFeature?(feature: unknown): boolean;
  /** Conditions on metrics may have a level. */
  supportAdvFilter?: boolean;

  // Sessions of the browser
  sessionState?: string;
  /** The state of the page's controller on the server; it goes along under the application's name. */
  servletState?: string;
  httpSessionId?: string;
  /** Forms carry the session's id in their address. */
  addJSessionIdToURL?: boolean;
  onSessionExpired?(request: unknown): void;
  /** Counts the time until the session ends, from the last answer on. */
  sessionManager?: { restart(): void };
  getMsgID?(): string;

  // The document that is open
  projectName?: string;
  docModel?: any;
  docModelData?: { mid?: string; phIndex?: number };
  /** The folder in which a new document is saved. */
  saveFolderId?: string;
  rootCtrl?: any;

  // Editing
  /** People choose what a filter of the document applies to. */
  isInVFConfigMode?: boolean;
  /** 1: a menu of the host chooses all elements of a selector, or none. */
  showSelectAllMenuOptionForSelector?: number;
  appState?: unknown;
  isLayoutPreview?(state: unknown): boolean;
  isLayoutModePreview?(): boolean;
  isAppStatePresentation?(): boolean;
  /** False while something moves, so that no tooltip opens. */
  isInteractive?(): boolean;
  setInteractive?(isOn: boolean): void;
  modalEditorChange?(id: string, isOpen: boolean): void;
  /** The page leaves the Backspace key alone. */
  ignoreBackSpace?: boolean;

  // Searching and help
  /** How names are searched while they are typed; 0 when they aren't. */
  useQuickSearch?(): number;
  searchAutoComplete?(): boolean;
  /** Milliseconds from the last key to the search. */
  searchAutoCompleteDelay?(): number;
  /** How many elements a list asks for at a time. */
  elementsBlockCount?: number;
  /** How long a text must be before elements are searched, and how many are suggested. */
  SEARCH_REQUEST_THRESHOLD?: number;
  SEARCH_SUGGESTION_LENGTH?: number;
  showHelpTopic?(topic: unknown): void;
  helpUrl?: string;
  helpLocaleId?: string;
  userHelpPage?: string;

  // What the widgets themselves note here, once for the page
  /** The id of the phone's own map on show: it can draw one at a time. */
  renderingMap?: string;
  /** Map → the keys of its layers. */
  primaryScdpMap?: Record<string, string[]>;
}
