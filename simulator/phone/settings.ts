/** What can be changed about the phone, its network and its server. The names are those of the page's address. */
export const DEFAULTS = {
  /** Id of the sample report on show. */
  report: "",
  /** The section of "All widgets" on show, by its title; all of them when empty. */
  section: "",
  /** Takes the place of the report's own visualization style. */
  style: "",
  device: "phone" as "phone" | "tablet",
  orientation: "portrait" as "portrait" | "landscape",
  /** Dots per inch. */
  dpi: "160",
  /** Whether the web view lets a page be laid out in the dots of the screen, or in plain pixels alone. */
  viewport: "wide" as "wide" | "plain",
  /** What the page hears: touches, also from a mouse, or the mouse itself, as in a browser on a computer. */
  pointer: "finger" as "finger" | "mouse",
  locale: "en-US",
  network: "online" as "online" | "offline",
  /** Whether the copy of the sample project stands on a server of its own, where numbers are written in another way. */
  servers: "one" as "one" | "two",
  /** Who draws the maps of reports and documents. */
  maps: "page" as "page" | "app",
  /** How the page writes its requests. Where they are addresses alone, it also draws messages and lists itself. */
  requests: "json" as "json" | "address",
  /** In a browser behind a proxy, where the page draws the login dialogs itself. */
  host: "app" as "app" | "proxy",
  login: "accepted" as "accepted" | "rejected" | "unauthorized" | "uncertified" | "expired",
  server: "normal" as "normal" | "slow" | "failing" | "silent" | "twice" | "garbled" | "empty",
  /** Whether the phone's copies of reports and documents are out of date when the page asks: now and then, or always. */
  version: "varying" as "varying" | "current" | "newer",
  /** The user's account, typed in whenever the phone app asks for a login; an empty name cancels. */
  user: "ada",
  password: "lovelace",
};

export type Settings = typeof DEFAULTS;

/** Settings that the page reads only while it starts. */
export const NEED_RESTART: (keyof Settings)[] = [
  "report",
  "section",
  "style",
  "device",
  "dpi",
  "viewport",
  "pointer",
  "locale",
  "host",
  "servers",
  "maps",
  "requests",
];
