import { expect, test } from "vitest";
import { dom } from "./dom";
import { readEngine, readOS } from "./engine";

const TABLET =
  "Mozilla/5.0 (Linux; Android 13; SM-X200) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/120.0.0.0 Safari/537.36";

test("the Android web view: touch events, flat transforms, prefixed names", () => {
  expect(readEngine({ userAgent: TABLET })).toMatchObject({
    isAndroid: true,
    isMobile: true,
    isWK: true,
    isSafari: false,
    isHWAccelerated: false,
    supportsTouches: true,
    TOUCHSTART: "touchstart",
    RESIZE: "orientationchange",
    CSS3_PREFIX: "-webkit-",
    CSS3_TRANSFORM: "webkitTransform",
    CSS3_TRANSITION_DURATION: "webkitTransitionDuration",
    CSS3_TRANSITION_END: "webkitTransitionEnd",
  });
});

test("a desktop browser without touch follows the mouse, although it has the classes of touch events", () => {
  expect(typeof TouchEvent).toBe("function");
  expect(dom).toMatchObject({ supportsTouches: false, TOUCHSTART: "mousedown", TOUCHCANCEL: "", RESIZE: "resize" });
  expect(dom.isLandscape()).toBe(true);
});

test("other engines: Firefox by its version, old ones by document mode when the page asks for edge mode", () => {
  const firefox = (version: string) => readEngine({ userAgent: `Gecko/20100101 Firefox/${version}` });
  const features = ["gd", "rc", "tr", "sh", "fr", "constructor"];
  expect(features.filter(firefox("3.5").supports)).toEqual(["rc", "tr", "sh", "fr"]);
  expect(firefox("121.0").supports("gd")).toBe(true);
  expect(firefox("121.0")).toMatchObject({ CSS3_TRANSFORM: "MozTransform", CSS3_TRANSITION_END: "transitionend" });
  const userAgent = "Mozilla/5.0 (compatible; MSIE 7.0; Trident/6.0)";
  expect(readEngine({ userAgent, isIE: true })).toMatchObject({ isIE7: true, isIE10: false, isDXIE: true });
  expect(readEngine({ userAgent, isIE: true, isEdgeMode: true, documentMode: 10 })).toMatchObject({
    isIE7: false,
    isIE10: true,
    isNSIE: false,
    CSS3_TRANSITION: "transition",
  });
});

test.each([
  [TABLET, "", "Android", "13"],
  ["(Windows NT 6.3; Win64)", "", "Windows", "8.1"],
  ["(Windows NT 5.2)", "", "Windows", "Server 2003"],
  ["(iPad; CPU OS 9_3 like Mac OS X)", "5.0 (iPad; CPU OS 9_3 like Mac OS X)", "iOS", "9.3.0"],
  ["(iPhone; CPU iPhone OS 16_1_2 like Mac OS X)", "(iPhone; CPU iPhone OS 16_1_2 like Mac OS X)", "iOS", "16.1.2"],
  ["(Macintosh; Intel Mac OS X 10_15_7)", "", "Mac OS X", "10_15_7"],
  ["(Linux; Android; rv)", "", "Android", "Unknown"],
  ["(X11; CrOS)", "", "Linux", "Unknown"],
  ["nothing known", "", "Unknown", "Unknown"],
])("the system of %s", (agent, appVersion, name, version) => {
  expect(readOS(agent, appVersion)).toEqual({ name, version });
});
