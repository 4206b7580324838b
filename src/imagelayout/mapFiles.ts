/** Fetches map files, and says when there is none. */
import { localeText } from "../core/locale/descriptors";
import { url } from "../core/util/url";
import { page } from "../host/page";
import { projectOf } from "../host/project";
import type { RequestCallbacks, RequestConfig } from "../host/request";
import type { MapFile } from "./geometry";

/** The widgets say themselves what is wrong. */
const SILENT: RequestConfig = { src: "postBuildRendering", noErrorMessage: true, silent: true };

export const canFetchMapFiles = (): boolean => !!page.zorvApp?.serverRequest;

export function fetchMapFile(
  layout: object,
  path: string | undefined,
  callbacks: RequestCallbacks,
  config: RequestConfig,
): void {
  const params = { taskId: "getMapCoordinates", ...(path && { coordinatesFile: path }) };
  page.zorvApp.serverRequest(params, callbacks, { ...SILENT, ...config, projectId: projectOf(layout) });
}

/** Names in map files are texts, those in grid data markup. */
export function prepareCoordsName(file: MapFile): MapFile {
  for (const name of Object.keys(file)) {
    if (!/[&<>]/.test(name)) continue;
    const rings = file[name]!;
    delete file[name];
    file[name.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;")] = rings;
  }
  return file;
}

export const withSlash = (path: string): string => (path && !path.startsWith("/") ? `/${path}` : path);

/** Where a picture of the report lies: on the project's web server. */
export function getFullPath(path: string): string {
  if (/^[a-z]:\/\//i.test(path) || url.isAbsoluteURL(path)) return path;
  const stripped = path
    .replace(/^\.\.[/\\]/, "")
    .replace(/^\.[/\\]/, "")
    .replace(/^[/\\]/, "");
  return page.zorvApp ? url.getAbsoluteURL(stripped, url.getWebServerUrl(true)) : "";
}

export const notFoundText = (isPicture = false): string =>
  localeText(
    "IMAGELAYOUT_HTML_FILE_NOT_FOUNDED",
    9854,
    isPicture ? "The backgrond Image cannot be found." : "The Image Map / Shape file cannot be found.",
  );

/** Shows an error over a map or the whole layout: a line for each point that it makes. */
export function showError(node: HTMLElement, text: string, width: number, fontSize: number, color: string): void {
  node.textContent = text.replace(/\n?-/g, "\n-");
  node.style.cssText += `;display:block;visibility:visible;white-space:pre-line;width:${width}px;font:${fontSize}px Tahoma,sans-serif;background:RGBA(0,0,0,0);color:${color}`;
}
