/** What the settings pages consist of, and the makers of their rows. Texts in records are plain; the view encodes them. */
import type { Props } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import type { ProjectEntry } from "../../host/MobileConfiguration";
import type { SettingsController } from "./SettingsController";

/** How a row looks and what a tap on it does. */
export const STYLES = {
  HEADER: 1,
  /** `VIEW_BUTTON` opens another page. */
  BUTTON: 2,
  VIEW_BUTTON: 3,
  TEXT: 4,
  /** One of `items`. */
  LIST: 5,
  CHECK: 6,
  IMAGE: 7,
  TEXT_AREA: 8,
  /** A whole number within `limits`. */
  NUMBER: 9,
  TIME: 10,
} as const;

export const PAGES = {
  HOME: 1,
  SERVERS: 2,
  EDIT_SERVER: 3,
  EDIT_PROJECT: 5,
  GENERAL: 7,
  ABOUT: 8,
  LEGAL: 10,
  CERT: 12,
  CERT_AUTH: 12,
  TRUSTED_CERTS: 13,
} as const;

/** One of the values that a row offers. */
export interface Choice {
  n: string;
  v: unknown;
}

export interface SettingsItem {
  nm: string;
  v?: any;
  style: number;
  /** What a tap does; rows that are edited get the new value. */
  fn?(value?: unknown): void;
  /** What a held finger does. */
  fnPress?(this: SettingsController, item: SettingsItem): void;
  /** Where the value is in its node: "wsc.lo". */
  pt?: string;
  node?: AnyMap;
  items?: Choice[];
  /** Describes a check row, whose values are `on` and `off`. */
  desc?: string;
  on?: unknown;
  off?: unknown;
  limits?: { min: number; max: number };
  pwd?: boolean;
  /** The projects that get another login or server with the value. */
  renews?(): ProjectEntry[];
  /** An empty value is shown as not set. */
  showHint?: boolean;
  /** `nm` is markup. */
  isMarkup?: boolean;
  noclick?: boolean;
  cls?: string;
  disabled?: boolean;
  /** Rows whose state follows this row's value, and how to find the state out. */
  dependents?: SettingsItem[];
  fnDisabled?(): boolean;
  /** The row that has taken its place while a dialog for this one was open. */
  successor?: SettingsItem;
  /** The server or project that the row stands for. */
  record?: AnyMap;
}

/** What was edited on a page: the paths of its rows. */
export type Edits = ReadonlySet<string>;

export type PageBuilder = (controller: SettingsController, item: SettingsItem) => SettingsPage;

export interface SettingsPage {
  title: string;
  items: SettingsItem[];
  cfg: {
    type: number;
    /** On a tablet this page stands beside all others. */
    isHome?: boolean;
    /** Puts a new record into the configuration, before its first edit. */
    store?(): void;
    /** Brings the configuration in line with the edits when the page is left. */
    fnVal?(edits: Edits): void;
  };
}

/** A page that is open, with what it needs to come back. */
export interface OpenPage extends SettingsPage {
  /** The row that opened it. */
  item: SettingsItem;
  fnRedraw: PageBuilder;
  edits: Set<string>;
  /** How its list was left. */
  idx?: number;
  origin?: { x: number; y: number };
}

/** The phone app may hold numbers as texts, and flags in place of 0 and 1. */
export const isSameValue = (stored: unknown, value: unknown): boolean =>
  stored === value || (typeof value === "number" && stored != null && stored !== "" && Number(stored) === value);

const MINUTE = 60_000;

/** Milliseconds after midnight. The value is minutes; some phones give milliseconds. */
export function readTime(value: unknown): number {
  const time = Number(value) || 0;
  return time < MINUTE ? time * MINUTE : time;
}

export const readPath = (node: AnyMap, path: string): unknown =>
  path.split(".").reduce((at: any, name) => at?.[name], node);

type More = Partial<SettingsItem> & Props;

export const header = (nm: string, more?: More): SettingsItem => ({ nm, v: "", ...more, style: STYLES.HEADER });

export const button = (nm: string, v: string, fn?: () => void, more?: More): SettingsItem => ({
  ...more,
  ...{ nm, v, fn, style: STYLES.BUTTON },
});

export const textArea = (nm: string, more?: More): SettingsItem => ({ ...more, nm, style: STYLES.TEXT_AREA });

export function viewButton(
  controller: SettingsController,
  nm: string,
  builder: PageBuilder,
  more?: More,
): SettingsItem {
  const item: SettingsItem = { v: "", ...more, nm, style: STYLES.VIEW_BUTTON };
  item.fn = () => controller.openFrom(item, builder);
  return item;
}

/** A row that edits the value at a path of the node. */
export function editRow(
  controller: SettingsController,
  nm: string,
  style: number,
  node: AnyMap,
  pt: string,
  more?: More,
): SettingsItem {
  const item: SettingsItem = { v: readPath(node, pt), ...more, nm, style, node, pt };
  item.fn = (value) => controller.editItem(item, value);
  return item;
}

export const listRow = (
  controller: SettingsController,
  nm: string,
  node: AnyMap,
  pt: string,
  items: Choice[],
  more?: More,
): SettingsItem => editRow(controller, nm, STYLES.LIST, node, pt, { ...more, items });

export const checkRow = (
  controller: SettingsController,
  nm: string,
  node: AnyMap,
  pt: string,
  more?: More,
): SettingsItem => editRow(controller, nm, STYLES.CHECK, node, pt, { on: true, off: false, ...more });

/** Makes rows follow the row's value from now on. */
export function follow(item: SettingsItem, dependents: SettingsItem[], fnDisabled: () => boolean): void {
  item.dependents = [...(item.dependents ?? []), ...dependents];
  for (const one of dependents) Object.assign(one, { fnDisabled, disabled: fnDisabled() });
}
