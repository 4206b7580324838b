/** The rows that say how a server or a project knows its users, and what follows from a change there. */
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import type { Credentials, ProjectEntry, ServerEntry } from "../../host/MobileConfiguration";
import { type Choice, editRow, follow, listRow, readPath, type SettingsItem, STYLES } from "./records";
import type { SettingsController } from "./SettingsController";

/** The credentials are those of the place above. */
export const DEFAULT = 0;
export const SERVER_MODES = { ANONYMOUS: 1, BASIC: 2, WINDOWS: 3, TRUSTED: 4 } as const;
export const PROJECT_MODES = { STANDARD: 1, WINDOWS: 2, LDAP: 16, DATABASE: 32, TRUSTED: 64 } as const;

const getDefault = (): Choice => ({ n: desc(8441, "Default"), v: DEFAULT });

const getServerModes = (): Choice[] => [
  { n: desc(7778, "Anonymous"), v: SERVER_MODES.ANONYMOUS },
  { n: desc(7227, "Basic"), v: SERVER_MODES.BASIC },
  { n: desc(7779, "Windows"), v: SERVER_MODES.WINDOWS },
  { n: desc(8027, "Trusted"), v: SERVER_MODES.TRUSTED },
];

const getProjectModes = (): Choice[] => [
  { n: desc(3157, "Standard"), v: PROJECT_MODES.STANDARD },
  { n: desc(7779, "Windows"), v: PROJECT_MODES.WINDOWS },
  { n: "LDAP", v: PROJECT_MODES.LDAP },
  { n: desc(1563, "Database"), v: PROJECT_MODES.DATABASE },
  { n: desc(8027, "Trusted"), v: PROJECT_MODES.TRUSTED },
];

export const newCredentials = (am: number): Credentials => ({ am, lo: "", ps: "" });

interface Section {
  forProject?: boolean;
  hasDefault?: boolean;
  /** The member of the node that holds the credentials; without it they are the node. */
  member?: string;
  /** The projects that people enter with them. */
  renews: () => ProjectEntry[];
}

export function credentialRows(
  controller: SettingsController,
  node: AnyMap,
  { forProject, hasDefault, member, renews }: Section,
): SettingsItem[] {
  const path = (name: string) => (member ? `${member}.${name}` : name);
  const modes = forProject ? getProjectModes() : getServerModes();
  const mode = listRow(
    controller,
    desc(2822, "Authentication"),
    node,
    path("am"),
    hasDefault ? [getDefault(), ...modes] : modes,
    { renews },
  );
  if (hasDefault) {
    mode.fn = (value) => {
      controller.editItem(mode, value);
      // The page is made anew before it is left: when one above it closes.
      node["udc"] = Number(value) === DEFAULT;
    };
  }
  if (controller.mobileConfigObj.getGeneralSettings().npc === true) return [mode];
  const name = editRow(controller, desc(17, "User Name"), STYLES.TEXT, node, path("lo"), { renews });
  const password = editRow(controller, desc(18, "Password"), STYLES.TEXT, node, path("ps"), { pwd: true });
  const withoutLogin: number[] = forProject
    ? [DEFAULT, PROJECT_MODES.WINDOWS, PROJECT_MODES.TRUSTED]
    : [DEFAULT, SERVER_MODES.ANONYMOUS];
  follow(mode, [name, password], () => withoutLogin.includes(Number(readPath(node, path("am")) ?? DEFAULT)));
  return [mode, name, password];
}

/** Brings `udc`, "uses the default credentials", in line with the mode: such a record has no login of its own. */
export function settleCredentials(record: { udc?: boolean }, credentials: Credentials): void {
  record.udc = Number(credentials.am) === DEFAULT;
  if (record.udc) Object.assign(credentials, { lo: "", ps: "" });
}

/** The projects that let people in by the login of their web server. */
export function withServerLogin({ pl = [], pdc }: ServerEntry): ProjectEntry[] {
  const { WINDOWS, TRUSTED } = PROJECT_MODES;
  const modeOf = ({ udc, pc }: ProjectEntry) => Number((udc ? pdc : pc)?.am);
  return pl.filter((project) => [WINDOWS, TRUSTED].some((mode) => mode === modeOf(project)));
}

/** The projects that share the login which their server has for them. */
export const withSharedLogin = ({ pl = [] }: ServerEntry): ProjectEntry[] => pl.filter(({ udc }) => udc);
