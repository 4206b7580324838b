import { expect, test, vi } from "vitest";
import { zorvquib } from "../root";
import { url } from "./url";

function onPage(href: string | undefined, zorvApp?: object) {
  zorvquib.global = { location: href && { href }, zorvApp };
}
const getConfiguration = () => ({ getCurrentProjectWebServerUrl: () => "http://project/" });

test.each([
  ["img/a.png", "http://s/app", "http://s/app/img/a.png"],
  ["img/a.png", "http://s/app/", "http://s/app/img/a.png"],
  ["img/a.png", undefined, "http://img/a.png"],
  ["HTTPS://x/a.png", "http://s", "HTTPS://x/a.png"],
  ["javascript://x", "http://s", "http://s/javascript://x"],
])("%s over %s is %s", (address, base, expected) => {
  expect(url.getAbsoluteURL(address, base)).toBe(expected);
});

test("the web server's address comes from the page or from the configuration", () => {
  for (const [href, expected] of [
    ["http://Host/App/Servlet/main?x=/asp/", "http://Host/App/"],
    ["http://host/asp/x/servlet/", "http://host/"],
    ["file:///app/loader.html", null],
    [undefined, null],
  ] as const) {
    onPage(href);
    expect(url.getWebServerUrl()).toBe(expected);
  }
  expect(url.getWebServerUrl(true)).toBe(null);
  onPage("http://host/", { getConfiguration });
  expect(url.getWebServerUrl(true)).toBe("http://project/");
});

test.each([
  ["http://h/app/servlet/x", { getConfiguration }, "../img/a.png", "http://h/app/img/a.png"],
  ["http://h/app/servlet/x", { getConfiguration }, "..\\./\\img", "http://h/app/img"],
  ["file:///loader.html", { getConfiguration }, "../../img", "../img"],
  ["file:///loader.html", { getConfiguration }, "C://img", "C://img"],
  ["file:///app/html/index.html?x", { getConfiguration, isSingleTier: true }, "/img", "file:///app/img"],
  ["http://h/app/servlet/x", {}, "img", ""],
])("on %s with %o, %s is loaded from %s", (href, app, path, expected) => {
  onPage(href, app);
  expect(url.getFullPath(path)).toBe(expected);
});

test("a single-tier page of another name is reported, and the path stays usable", () => {
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  onPage("file:///loader.html", { getConfiguration, isSingleTier: true });
  expect(url.getFullPath("./img")).toBe("img");
  expect(log).toHaveBeenCalledWith("error when get baseUrl: can't find html/index.html in href");
  log.mockRestore();
});
