/** What the page runs on: facts read from the browser's agent text when the bundle loads, and names that follow from them. */

export interface EngineSource {
  userAgent: string;
  /** Whether the page has the all-elements collection, which every engine since hides. */
  isIE?: boolean;
  documentMode?: number;
  isEdgeMode?: boolean;
  /** Whether touches reach the page as touch events. */
  hasTouchEvents?: boolean;
}

export const cssFeatures = { GRADIENTS: "gd", ROUND_CORNERS: "rc", TEXT_ROTATION: "tr", DROP_SHADOW: "sh" };
export const htmlFeatures = { FILE_READER: "fr" };

export function readEngine(source: EngineSource) {
  const { userAgent, isIE = false, documentMode = 0, isEdgeMode = false, hasTouchEvents = false } = source;
  const has = (text: string) => userAgent.includes(text);
  const isVersion = (version: number) => isIE && (isEdgeMode ? documentMode === version : has(`MSIE ${version}`));

  const isIE10 = isVersion(10);
  const isNSIE = isIE && (isEdgeMode ? documentMode <= 9 : !isIE10);
  const isIEW3C = !isIE && /Trident.*rv/.test(userAgent);
  const isFF = !isIE && has("Firefox");
  const isWK = has("AppleWebKit");
  const isAndroid = has("Android");
  const isIPad = has("iPad");
  const isWinPhone = has("Windows Phone");
  const supportsTouches = hasTouchEvents || isAndroid;

  const isUnprefixed = isIE10 || isIEW3C;
  const prefix = isFF ? "Moz" : isUnprefixed ? "" : isIE ? "ms" : "webkit";
  const transition = isUnprefixed ? "transition" : `${prefix}Transition`;

  const firefox = isFF ? Number.parseFloat(/Firefox\/([\d.]+)/.exec(userAgent)?.[1] ?? "0") : 0;
  const hasEffects = isIE || isWK || firefox >= 3.5 || isWinPhone || isIEW3C;
  const features = new Map([
    [cssFeatures.GRADIENTS, isIE || isIEW3C || isWK || firefox >= 3.6 || isWinPhone],
    [cssFeatures.ROUND_CORNERS, isWK || isFF || isWinPhone || isIE10],
    [cssFeatures.TEXT_ROTATION, hasEffects],
    [cssFeatures.DROP_SHADOW, hasEffects],
    [htmlFeatures.FILE_READER, "FileReader" in globalThis],
  ]);

  return {
    userAgent,
    isIE,
    isIE6: isIE && has("MSIE 6"),
    isIE7: isVersion(7) || (isIE && !documentMode && has("MSIE 7")),
    isIE8: isVersion(8),
    isIE9: isVersion(9),
    isIE10,
    isNSIE,
    isDXIE: isNSIE,
    isIEW3C,
    isFF,
    isWK,
    isSafari: has("Safari") && !has("Chrome"),
    isChrome: isWK && has("Chrome"),
    isEdge: has("Edge"),
    isAndroid,
    isHWAccelerated: !isAndroid,
    isIPad,
    isPlayBook: has("PlayBook"),
    isWinPhone,
    isMobile: isIPad || has("iPhone") || isWinPhone || isAndroid,
    supportsTouches,

    TOUCHSTART: supportsTouches ? "touchstart" : "mousedown",
    TOUCHMOVE: supportsTouches ? "touchmove" : "mousemove",
    TOUCHEND: supportsTouches ? "touchend" : "mouseup",
    /** Empty where there is no such event. */
    TOUCHCANCEL: supportsTouches ? "touchcancel" : "",
    RESIZE: supportsTouches ? "orientationchange" : "resize",

    CSS3_PREFIX: isFF ? "-moz-" : isIE || isIEW3C ? "" : "-webkit-",
    CSS3_TRANSITION: transition,
    CSS3_TRANSFORM: isUnprefixed ? "transform" : `${prefix}Transform`,
    CSS3_TRANSITION_PROPERTY: `${transition}Property`,
    CSS3_TRANSITION_DURATION: `${transition}Duration`,
    CSS3_TRANSITION_END: isIE10 || isFF ? "transitionend" : "webkitTransitionEnd",
    CSS3_BOXSHADOW: `${prefix}BoxShadow`,

    /** Whether the engine has a feature of `cssFeatures` or `htmlFeatures`. */
    supports: (feature: string): boolean => features.get(feature) === true,
  };
}

/** System → texts, any of which in the agent names it. The first match wins: an Android agent names Linux too. */
const SYSTEMS: readonly (readonly [name: string, ...texts: string[]])[] = [
  ["Windows 3.11", "Win16"],
  ["Windows 95", "Windows 95", "Win95", "Windows_95"],
  ["Windows ME", "Win 9x 4.90", "Windows ME"],
  ["Windows 98", "Windows 98", "Win98"],
  ["Windows CE", "Windows CE"],
  ["Windows 2000", "Windows NT 5.0", "Windows 2000"],
  ["Windows XP", "Windows NT 5.1", "Windows XP"],
  ["Windows Server 2003", "Windows NT 5.2"],
  ["Windows Vista", "Windows NT 6.0"],
  ["Windows 7", "Windows 7", "Windows NT 6.1"],
  ["Windows 8.1", "Windows 8.1", "Windows NT 6.3"],
  ["Windows 8", "Windows 8", "Windows NT 6.2"],
  ["Windows NT 4.0", "Windows NT 4.0", "WinNT4.0", "WinNT", "Windows NT"],
  ["Android", "Android"],
  ["Open BSD", "OpenBSD"],
  ["Sun OS", "SunOS"],
  ["Linux", "Linux", "X11"],
  ["iOS", "iPhone", "iPad", "iPod"],
  ["Mac OS X", "Mac OS X"],
  ["Mac OS", "MacPPC", "MacIntel", "Mac_PowerPC", "Macintosh"],
  ["QNX", "QNX"],
  ["UNIX", "UNIX"],
  ["BeOS", "BeOS"],
  ["OS/2", "OS/2"],
  ["Search Bot", "nuhk", "Googlebot", "Yammybot", "Openbot", "Slurp", "MSNBot", "Ask Jeeves/Teoma", "ia_archiver"],
];

const UNKNOWN = "Unknown";

/** The operating system that a browser names in its agent text; iOS tells its version in the application version. */
export function readOS(userAgent: string, appVersion: string): { name: string; version: string } {
  const system = SYSTEMS.find(([, ...texts]) => texts.some((text) => userAgent.includes(text)));
  const name = system?.[0] ?? UNKNOWN;
  if (name.startsWith("Windows ")) return { name: "Windows", version: name.slice("Windows ".length) };
  let version: string | undefined;
  if (name === "Mac OS X") version = /Mac OS X (10[\d._]*)/.exec(userAgent)?.[1];
  else if (name === "Android") version = /Android ([\d._]+)/.exec(userAgent)?.[1];
  else if (name === "iOS") {
    const [, major, minor, patch = "0"] = /OS (\d+)_(\d+)(?:_(\d+))?/.exec(appVersion) ?? [];
    if (major) version = `${major}.${minor}.${patch}`;
  }
  return { name, version: version ?? UNKNOWN };
}
