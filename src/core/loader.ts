/**
 * The class loader. Inside a bundle everything is declared already and nothing is fetched; a class that is missing is
 * fetched by its full name, synchronously, and run. Also here: synchronous task requests and the request token.
 */
import { type AnyMap, loaded, publish, requested, walk, zorvquib } from "./root";

/** How far an object is with loading its data. Wait overlays follow it. */
export const EnumReadystate = publish("zorvquib.EnumReadystate", {
  IDLE: 1,
  WAITING: 3,
  ERROR: 4,
  SUCCESS: 5,
  CANCELLED: 6,
  TIMEOUT: 7,
} as const);

// All three may come later than this module, or never.
const app = (): AnyMap => zorvquib.global.zorvApp ?? {};
const config = (): AnyMap => zorvquib.global.zorvConfig ?? {};
const webClient = (): AnyMap => zorvquib.global.calvorn ?? {};

const SCRIPT_FOLDER = "js/";
const EXTENSION = ".js";
const PLUGINS = "zorvquib.plugins.";

/** The folder of the bundles and of classes outside `zorvquib`. */
const getJsRoot = (): string => app().jsRoot ?? `../${SCRIPT_FOLDER}`;
const getStyleRoot = (): string => config().styleRoot ?? "../style";
const getSourceRoot = (): string => app().jsQuibRoot ?? `../${SCRIPT_FOLDER}quib/js/source/`;

/** The application's setting for a feature, by its name. */
export const resolveFeature = (name: string): any => app().features?.[name];

/** Names that could not be loaded; they are not tried again. */
const missing = new Set<string>();
/** Names whose class file is running now. Two files that need each other would fetch each other without end. */
const underWay = new Set<string>();

function runFile(address: string): boolean {
  const text = loadFileSync(address);
  if (!text) return false;
  try {
    new Function(`${text}\n//# sourceURL=${address}`)();
    return true;
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    zorvquib.alert(`The class file failed to compile.\n\nFile: ${address}\n\nError: ${reason}`);
    return false;
  }
}

export const loader = Object.assign(zorvquib.loader as { loaded: Record<string, boolean> }, {
  /** Whether the name stands for something, in the global scope or below. */
  isLoaded(name: string): boolean {
    if (!walk(name)) return false;
    loaded[name] = true;
    return true;
  },

  /** Makes sure that the name stands for something. A name that failed once fails from then on. */
  load(name: string): boolean {
    if (missing.has(name) || underWay.has(name)) return false;
    if (loaded[name] || loader.isLoaded(name)) return true;
    underWay.add(name);
    try {
      if (runFile(loader.fqcnToFile(name)) && loader.isLoaded(name)) return true;
    } finally {
      underWay.delete(name);
    }
    missing.add(name);
    return false;
  },

  /** The address of the class file of a full name. */
  fqcnToFile(name: string): string {
    const toPath = (part: string) => part.replaceAll(".", "/") + EXTENSION;
    if (name.startsWith(PLUGINS)) {
      const [plugin, ...rest] = name.slice(PLUGINS.length).split(".");
      const folder = `${app().pluginRoot ?? "../plugins/"}${plugin}/${SCRIPT_FOLDER}`;
      return folder + (app().pluginQuibRoot ?? getSourceRoot()) + toPath(rest.join("."));
    }
    if (name.startsWith("zorvquib.")) return getSourceRoot() + toPath(name.slice("zorvquib.".length));
    return getJsRoot() + toPath(name);
  },
});

/** Loads names in order. The first that fails ends the list: those behind it may build on it. */
function loadAll(names: string[]): void {
  for (const name of names) {
    if (loader.load(name)) continue;
    zorvquib.alert(`Warning: class not found.\n${name}`);
    return;
  }
}

/** Whether nothing is left to do for a name. Names come from configurations too: other texts must not become paths. */
const isSettled = (name: string): boolean =>
  !name || loaded[name] || missing.has(name) || underWay.has(name) || !/^[\w$-]+(\.[\w$-]+)*$/.test(name);

/** Puts the packages that a name lies in on the list, outermost first. */
function listPackages(name: string, list: string[]): void {
  for (let dot = name.indexOf("."); dot > 0; dot = name.indexOf(".", dot + 1)) listOnce(name.slice(0, dot), list);
}

function listOnce(name: string, list: string[]): void {
  if (requested[name]) return;
  requested[name] = true;
  list.push(name);
}

/** Loads a name at once that stands on a list which has not come to it: one that failed, or one still under way. */
function loadIfRequested(name: string): boolean {
  if (!requested[name]) return false;
  loadAll([name]);
  requested[name] = false;
  return true;
}

/** Makes sure that classes and singletons are there. What can't be loaded is told in an alert; the caller goes on. */
export function requiresCls(...names: string[]): true {
  const list: string[] = [];
  for (const name of names) {
    if (isSettled(name) || loadIfRequested(name)) continue;
    if (!name.startsWith(PLUGINS)) listPackages(name, list);
    listOnce(name, list);
  }
  loadAll(list);
  return true;
}

/** `requiresCls` for several names of one package. Plug-in classes are not loaded this way. */
export function requiresClsP(from: string, ...shortNames: string[]): true {
  const list: string[] = [];
  if (!from.startsWith(PLUGINS)) listPackages(from, list);
  for (const shortName of shortNames) {
    const name = `${from}.${shortName}`;
    if (!isSettled(name) && !name.startsWith(PLUGINS) && !loadIfRequested(name)) listOnce(name, list);
  }
  loadAll(list);
  return true;
}

/** Fetches a file of the bundles' folder and runs it. */
export const requiresBundle = (file: string): boolean => runFile(`${getJsRoot()}bundles/${file}`);

function openSync(method: string, address: string): XMLHttpRequest {
  const request = new XMLHttpRequest();
  request.open(method, address, false);
  request.setRequestHeader("X-Requested-With", "XMLHttpRequest");
  return request;
}

/** The text of a file, undefined after any failure. */
export function loadFileSync(address: string): string | undefined {
  const { webVersion } = config();
  try {
    const request = openSync("GET", webVersion ? `${address}?v=${webVersion}` : address);
    request.send();
    // Files on the device have status 0. An error page must not pass for a file.
    const isFound = request.status === 0 || (request.status >= 200 && request.status < 300);
    return (isFound && request.responseText) || undefined;
  } catch {
    return undefined;
  }
}

/** Parameters that the page adds to every task. */
export const getPersistedParams = (): AnyMap | undefined => app().persistTaskParams ?? webClient().persistParams;

/** Sends a task to the server and waits for the answer's text, whatever its status; undefined after a failure. */
export function requestTaskSync(method: string, address: string, given: AnyMap = {}): string | undefined {
  const verb = method.toUpperCase();
  const params = { ...given, taskContentType: given.taskContentType ?? "json", taskEnv: "xhr", xts: Date.now() };
  Object.assign(addCSRFTokenToTaskParams(params), getPersistedParams());
  const encoded = Object.entries(params)
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`)
    .join("&");
  try {
    const request = openSync(verb, verb === "GET" ? `${address}?${encoded}` : address);
    if (verb === "POST") request.setRequestHeader("Content-type", "application/x-www-form-urlencoded");
    request.send(verb === "POST" ? encoded : null);
    return request.responseText || undefined;
  } catch (error) {
    console.error(error);
    return undefined;
  }
}

/** Adds style sheets to the page. */
function insertCSSLinks(addresses?: string[] | null): void {
  for (const address of addresses ?? []) {
    const link = document.createElement("link");
    link.id = address.replace(/[^a-z\d]/gi, "");
    link.rel = "stylesheet";
    link.type = "text/css";
    link.href = address;
    document.head.append(link);
  }
}

/** Whether a link leaves the web application. */
export function isUrlExternal(url: string): boolean {
  const { href } = location;
  const { name } = app();
  const { taskURL } = config();
  const own = ["?", name, name && `./${name}`, taskURL, taskURL && `./${taskURL}`, href, href.split("?")[0]];
  return !own.some((start) => start && url.startsWith(start));
}

/** The token that tells the server that a request comes from its own page; none for an address that must not get it. */
function getCSRFToken(url?: string): string | undefined {
  if (url && (url.includes("validateRandNum=") || isUrlExternal(url))) return undefined;
  return app().validateRandNum ?? config().validateRandNum ?? webClient().validateRandNum;
}

export function addCSRFTokenToURL(url?: string | null): string {
  if (!url) return "";
  const token = getCSRFToken(url);
  return token ? `${url}${url.includes("?") ? "&" : "?"}validateRandNum=${token}` : url;
}

export function addCSRFTokenToTaskParams<T extends AnyMap | null | undefined>(params: T): T {
  const token = params && getCSRFToken();
  if (token) params.validateRandNum = token;
  return params;
}

Object.assign(zorvquib, {
  getJsRoot,
  getStyleRoot,
  resolveFeature,
  requiresCls,
  requiresClsP,
  requiresBundle,
  loadFileSync,
  insertCSSLinks,
  isUrlExternal,
  getCSRFToken,
  addCSRFTokenToURL,
  addCSRFTokenToTaskParams,
});
