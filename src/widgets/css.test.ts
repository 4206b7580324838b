import { expect, test, vi } from "vitest";
import { css } from "./css";

const made = (html: string) => {
  document.body.innerHTML = html;
  return document.body.firstElementChild as HTMLElement;
};

test("classes are whole words; what is there already is not written again", () => {
  const node = made(`<p class="ab"></p>`);
  css.addClass(node, "a");
  expect(node.className).toBe("ab a");
  node.className = " b  a c ";
  css.addClass(node, ["a", "b"]);
  css.removeClass(node, "x");
  expect(node.className).toBe(" b  a c ");
  css.removeClass(node, "a");
  expect(node.className).toBe("b c");
  css.toggleClass(node, "on", 1);
  css.toggleClass(node, "b", 0);
  expect(node.className).toBe("c on");
  expect(css.addClass(null, "a")).toBeNull();
});

test("a widget's class text", () => {
  const widget: { cssClass?: string } = {};
  css.addWidgetCssClass(widget, ["a", "b"]);
  css.addWidgetCssClass(widget, "a");
  expect(widget.cssClass).toBe("a b");
  css.removeWidgetCssClass(widget, "a");
  expect(widget.cssClass).toBe("b");
});

test("sizes in points become whole pixels for every side", () => {
  const sides = (text: string) => {
    const { t, r, b, l, h, w } = css.getBorderWidths(text, 96);
    return [t, r, b, l, h, w];
  };
  expect(sides("1pt")).toEqual([1, 1, 1, 1, 2, 2]);
  expect(sides("2pt 4pt")).toEqual([3, 5, 3, 5, 6, 10]);
  expect(sides("3pt 6pt 9pt")).toEqual([4, 8, 12, 8, 16, 16]);
  expect(sides("3pt 6pt 9pt 0")).toEqual([4, 8, 12, 0, 16, 8]);
  expect(sides("")).toEqual([0, 0, 0, 0, 0, 0]);
});

test("the engine understands the style texts made for it", () => {
  const node = made("<p></p>");
  const gradient = css.buildGradient(1, "#FF0000", "#0000FF")!;
  node.style.cssText = `${css.getCssTextFromObj({ [gradient.n]: gradient.v })}${css.buildRoundCorners(5, true)}`;
  const seen = css.getComputedStyle(node);
  expect(seen.backgroundImage).toContain("gradient(linear, 0% 0%, 100% 0%, from(rgb(255, 0, 0))");
  expect([seen.borderTopRightRadius, seen.borderBottomRightRadius]).toEqual(["5px", "0px"]);
  node.style.cssText = css.buildRoundCorners(5);
  css.applyShadow(node, 1, 2, 3, "rgb(1, 2, 3)");
  expect([css.getStyleValue(node, "borderBottomLeftRadius"), css.getStyleValue(node, "boxShadow")]).toEqual([
    "5px",
    "rgb(1, 2, 3) 1px 2px 3px 0px",
  ]);
  css.removeShadow(node);
  node.style.float = "left";
  expect(["boxShadow", "float", "noSuch"].map((name) => css.getStyleValue(node, name))).toEqual(["none", "left", null]);
  expect(css.convertCssToCamelCase("border-top-width")).toBe("borderTopWidth");
});

test("an invisible element is put aside, ready to be shown again", () => {
  vi.useFakeTimers();
  const node = made("<p></p>");
  expect(css.parkAfterFade({ target: node })).toBe(false);
  css.setOpacity(node, 0);
  expect(css.parkAfterFade({ target: node })).toBe(true);
  vi.runAllTimers();
  expect([node.style.left, node.style.opacity]).toEqual(["-10000px", "0.99"]);
  css.flashClass(node, "hot", 100);
  expect(node.className).toBe("hot");
  vi.runAllTimers();
  expect(node.className).toBe("");
});

test("the end of the element's own transition is told once, not those inside it", async () => {
  const node = made(
    `<p style="opacity:1;transition:opacity 20ms"><b style="opacity:1;transition:opacity 1ms">x</b></p>`,
  );
  const ends: Element[] = [];
  css.onTransitionEnd(node, (event) => ends.push(event.target));
  for (const opacity of ["0.5", "1"]) {
    const ended = new Promise((done) => node.addEventListener("transitionend", (e) => e.target === node && done(e)));
    css.getStyleValue(node, "opacity");
    for (const one of [node, node.firstElementChild as HTMLElement]) one.style.opacity = opacity;
    await ended;
  }
  expect(ends).toEqual([node]);
});
