/** Texts for the list of calls: what the page and the phone exchange, without passwords. */

const SECRET = /^(ps|pwd|npwd|wspwd|pass|.*password.*)$/i;
export const HIDDEN = "•••";
/** Longer texts are only measured: to read a large report's data twice would slow its start down. */
const LONGEST = 100_000;

/** Whether what the user enters into a dialog of the phone app is a password. */
export const asksForPassword = (dialog: Record<string, any>): boolean => dialog.textType === "password";

function hide(value: unknown): unknown {
  if (typeof value === "string") return hideInText(value);
  if (Array.isArray(value)) return value.map(hide);
  if (value && typeof value === "object") {
    // A dialog for a password holds it as its text.
    const isSecret = (name: string) => SECRET.test(name) || (name === "textValue" && asksForPassword(value));
    return Object.fromEntries(
      Object.entries(value).map(([name, held]) => [name, isSecret(name) && held ? HIDDEN : hide(held)]),
    );
  }
  return value;
}

/** A text may be JSON, which may hold further JSON, or an address with a query. */
function hideInText(text: string): string {
  if (text.length > LONGEST) return `${Math.round(text.length / 1000)} kB`;
  if (/^\s*[[{]/.test(text)) {
    try {
      return JSON.stringify(hide(JSON.parse(text)));
    } catch {
      // not JSON after all
    }
  }
  return text.replace(/([?&]|^)([^?&=\s]+)=([^&\s]*)/g, (whole, before, name) =>
    SECRET.test(name) ? `${before}${name}=${HIDDEN}` : whole,
  );
}

/** One argument or answer as text. */
export function describe(value: unknown): string {
  const hidden = hide(value);
  return typeof hidden === "string" ? hidden : (JSON.stringify(hidden) ?? "");
}
