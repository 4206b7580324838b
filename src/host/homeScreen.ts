/** The app's home screen as the device configuration describes it, and as the screen's view wants it. */
import { desc } from "../core/locale/descriptors";
import { type AnyMap, publish } from "../core/root";
import { color } from "../core/util/color";

export const EnumHSButtonType = publish("zorvquib.EnumHSButtonType", {
  FOLDER: 1,
  RESULTSET: 2,
  REPORTS: 3,
  SETTINGS: 4,
  SHAREDLIBRARY: 5,
  HELP: 6,
  SUBSCRIPTIONS: 8,
} as const);

/** `tp` of a home screen. */
export const HomeScreenType = { DEFAULT: 1, CUSTOM: 2, RESULTSET: 3, FOLDER: 4 } as const;

/** A folder or report that a button or the whole screen opens. */
export interface ObjectInfo {
  did: string;
  /** Type and subtype. */
  t: number;
  st: number;
  /** Project id. */
  pid: string;
  ab?: unknown;
}

interface ObjectTarget {
  fd?: { oi: ObjectInfo; csp?: boolean };
  rs?: { oi?: ObjectInfo } & Partial<ObjectInfo>;
}

interface ButtonEntry {
  act: number | ObjectTarget;
  cap?: string;
  dsc?: string;
  icn?: number | { img: string };
}

/** The server's colour number, alone or in a record that can say "transparent". */
type FormatColor = number | { tp?: unknown; clr?: number };

interface ScreenFormat {
  bkg?: { tp?: number; fll?: { clr?: FormatColor }; img?: string };
  btn?: { brd?: FormatColor; fll?: FormatColor; fnt?: FormatColor; stl?: unknown };
  ttl?: { cap?: string };
  /** Whether the screen offers reports, settings and help. */
  vw?: { rpt?: boolean; stg?: boolean; hlp?: boolean };
}

/** A custom screen; one without buttons is the format itself. */
type CustomScreen = ScreenFormat & { btns?: ButtonEntry[]; fmt?: ScreenFormat };

export interface HomeScreenEntry extends ObjectTarget {
  tp: number;
  cst?: CustomScreen;
}

export interface HomeScreen {
  btns: AnyMap[];
  fmt: AnyMap;
  ttl: string;
  hlp?: boolean;
}

/** What the standard buttons are called; a caption that somebody chose stays. */
const STANDARD_BUTTONS = [
  { act: EnumHSButtonType.SHAREDLIBRARY, id: 7832, caption: "Shared Library", about: 7859, text: "Shared reports" },
  { act: EnumHSButtonType.SETTINGS, id: 7831, caption: "Settings", about: 7861, text: "Settings of the app" },
  { act: EnumHSButtonType.HELP, id: 1143, caption: "Help", about: 7862, text: "How to use the app" },
  { act: EnumHSButtonType.REPORTS, id: 7830, caption: "Reports", about: 7860, text: "Your reports" },
  { act: EnumHSButtonType.SUBSCRIPTIONS, id: 1089, caption: "Subscriptions", about: 7860, text: "Your reports" },
];

const getTargetInfo = ({ fd, rs }: ObjectTarget): Partial<ObjectInfo> | undefined => fd?.oi ?? rs?.oi ?? rs;

export function getFormat(screen: HomeScreenEntry | number | undefined): ScreenFormat | undefined {
  const custom = typeof screen === "object" ? screen.cst : undefined;
  return custom?.btns ? custom.fmt : custom;
}

function readColor(given?: FormatColor): string {
  if (typeof given !== "object") return color.decodeColor(given ?? 0);
  return given.tp ? "transparent" : color.decodeColor(given.clr ?? 0);
}

function makeButton({ act, cap, dsc, icn }: ButtonEntry, asFolder: unknown): AnyMap {
  const standard = STANDARD_BUTTONS.find((one) => one.act === act);
  const caption = standard && cap === standard.caption ? desc(standard.id, standard.caption) : cap;
  const about = standard ? desc(standard.about, standard.text) : dsc;
  const button: AnyMap = asFolder ? { n: caption, desc: about } : { txt: caption, dsc: about };
  button.icn = typeof icn === "object" ? icn.img : icn;
  if (typeof act !== "object") return Object.assign(button, { act });
  const { did, t, st, pid, ab } = getTargetInfo(act) ?? {};
  Object.assign(button, { did, t, st, pid, ab });
  if (act.fd?.csp) button.csp = true;
  return button;
}

function makeFormat({ bkg, btn }: ScreenFormat): AnyMap {
  const isFilled = bkg?.tp === 1;
  return {
    bg: { tp: bkg?.tp, v: isFilled ? readColor(bkg.fll?.clr) : bkg?.img },
    btn: { bc: readColor(btn?.brd), bg: readColor(btn?.fll), c: readColor(btn?.fnt), sty: btn?.stl },
  };
}

/** The screen of buttons. `asFolder` gives the buttons the members that a folder's items have. */
export function makeButtonScreen(
  screen: HomeScreenEntry | number | undefined,
  { asFolder, withSubscriptions, withSettings }: Record<"asFolder" | "withSubscriptions" | "withSettings", unknown>,
): HomeScreen {
  const { REPORTS, SETTINGS, SUBSCRIPTIONS } = EnumHSButtonType;
  const entries = (typeof screen === "object" && screen.cst?.btns) || [];
  const btns = entries
    .filter(({ act }) => act !== SETTINGS || withSettings === true)
    .map((entry) => makeButton(entry, asFolder));
  if (withSubscriptions && !entries.some(({ act }) => act === SUBSCRIPTIONS || act === REPORTS)) {
    const caption = desc(1089, "Subscriptions");
    btns.unshift({ act: SUBSCRIPTIONS, ...(asFolder ? { n: caption, desc: "" } : { txt: caption, dsc: "" }) });
  }
  const format = getFormat(screen);
  return { btns, fmt: format ? makeFormat(format) : {}, ttl: format?.ttl?.cap ?? "" };
}

/** Takes off what belongs to projects that are gone. */
export function removeLostTargets(screen: HomeScreenEntry, hasProject: (id?: string) => boolean): void {
  const { CUSTOM, DEFAULT, FOLDER, RESULTSET } = HomeScreenType;
  if (screen.tp === CUSTOM && screen.cst?.btns) {
    const left = screen.cst.btns.filter(({ act }) => typeof act !== "object" || hasProject(getTargetInfo(act)?.pid));
    const library = { act: EnumHSButtonType.SHAREDLIBRARY, cap: desc(7832, "Shared Library"), icn: 1 };
    screen.cst.btns = left.length ? left : [library];
  } else if (screen.tp === RESULTSET || screen.tp === FOLDER) {
    const member = screen.tp === FOLDER ? "fd" : "rs";
    const id = getTargetInfo({ [member]: screen[member] })?.pid;
    if (!id || hasProject(id)) return;
    screen.tp = DEFAULT;
    delete screen[member];
  }
}

/** Lets the screen and its buttons lead to a project under its new id. */
export function replaceProjectId(screen: HomeScreenEntry, from: string, to: string): void {
  const actions = (screen.cst?.btns ?? []).map(({ act }) => act);
  for (const target of [screen, ...actions]) {
    const info = typeof target === "object" ? getTargetInfo(target) : undefined;
    if (info?.pid === from) info.pid = to;
  }
}
