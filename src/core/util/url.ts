/** Absolute and relative addresses of images, links and the document's resources. */
import { publish, zorvquib } from "../root";

/** What is asked of the application object here. */
interface Application {
  isSingleTier?: boolean;
  getConfiguration?(): { getCurrentProjectWebServerUrl(): string };
}

const application = (): Application | undefined => zorvquib.global.zorvApp;
const pageAddress = (): string => zorvquib.global.location?.href ?? "";
/** Ends the path of a page that a single-tier application shows. */
const START_PAGE = "html/index.html";

/** Whether the address runs as a script in the page, which holds the host's bridges. */
export function isScript(address: string): boolean {
  try {
    return new URL(address, location.href).protocol === "javascript:";
  } catch {
    return false;
  }
}

/** A part of an address as plain text. */
export function decodePart(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    // A lone percent sign: it was never encoded.
    return part;
  }
}

/** A value of an address's query as plain text. */
export const decodeQueryValue = (value: string): string => decodePart(value.replaceAll("+", " "));

export const url = publish("zorvquib.url", {
  isAbsoluteURL: (address: string): boolean => /^(https?|ftp|file):\/\//i.test(address),

  getAbsoluteURL(address: string, base?: string | null): string {
    if (url.isAbsoluteURL(address)) return address;
    if (!base) return `http://${address}`;
    return base.endsWith("/") ? base + address : `${base}/${address}`;
  },

  /** The web server's address with a "/" at its end: that of the current project, or the one the page came from. */
  getWebServerUrl(fromConfiguration?: unknown): string | null {
    if (fromConfiguration) return application()?.getConfiguration?.().getCurrentProjectWebServerUrl() ?? null;
    const address = pageAddress();
    const end = address.search(/\/(servlet|asp)\//i);
    return end < 0 ? null : address.slice(0, end + 1);
  },

  /** The address from which a resource of the document is loaded; empty before there is a configuration. */
  getFullPath(path: string): string {
    if (/^[A-z]:\/\//.test(path)) return path;
    const stripped = path
      .replace(/^\.\.[/\\]/, "")
      .replace(/^\.[/\\]/, "")
      .replace(/^[/\\]/, "");
    const app = application();
    if (!app?.getConfiguration) return "";
    if (!app.isSingleTier) {
      const server = url.getWebServerUrl();
      return server === null ? stripped : url.getAbsoluteURL(stripped, server);
    }
    const address = pageAddress();
    const end = address.indexOf(START_PAGE);
    if (end >= 0) return address.slice(0, end) + stripped;
    console.log(`error when get baseUrl: can't find ${START_PAGE} in href`);
    return stripped;
  },
});
