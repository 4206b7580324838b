import { beforeEach, expect, test } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Box } from "../boxes";
import { Label } from "../Label";
import { _HasEllipsis } from "./_HasEllipsis";
import { _SupportsEllipsisText } from "./_SupportsEllipsisText";

@scriptClass("test.Ellipsized")
class Ellipsized extends mix(Box, _SupportsEllipsisText, _HasEllipsis) {
  override doEllipsize(): void {
    if (this.shouldEllipsize) this.ellipsize("b", this.line);
    super.doEllipsize();
  }
  get line(): HTMLElement {
    return this.domNode!.firstElementChild as HTMLElement;
  }
}

/** Every character is 10 pixels wide and every line 10 pixels high. */
function show(markup: string, props?: object): Ellipsized {
  const widget = new Ellipsized({ ...props, placeholder: document.body.appendChild(document.createElement("i")) });
  widget.render();
  widget.domNode!.innerHTML = markup;
  return widget;
}
const line = (text: string, style = "width:40px") => `<b style="display:block;white-space:nowrap;${style}">${text}</b>`;

beforeEach(() => {
  // No font of this kind is on every machine: letter spacing makes up for the letters' own width.
  document.body.textContent = "";
  const probe = document.body.appendChild(document.createElement("span"));
  probe.style.font = "10px monospace";
  probe.textContent = "m".repeat(100);
  const spacing = 10 - probe.getBoundingClientRect().width / 100;
  document.body.innerHTML = `<style>body { font: 10px/10px monospace; letter-spacing: ${spacing}px }</style>`;
});

test.each([
  ["the end is cut", "abcdefghijk", {}, "abc…"],
  ["the middle is cut", "abcdefghijk", { ellipsisPosition: "middle" }, "a…k"],
  ["what fits stays", "abcd", {}, "abcd"],
  ["a long text", "x".repeat(500), {}, "xxx…"],
  ["text is no markup", "R&amp;D&lt;br&gt; of all", {}, "R&D…"],
])("%s", (_, text, props, expected) => {
  const widget = show(line(text), props);
  const isCut = widget.line.textContent !== expected;
  expect(widget.ellipsize("b", widget.line)).toBe(isCut);
  expect(widget.line.textContent).toBe(expected);
});

test("one kind of element shares a copy; each is measured by its own size, and not before it has one", () => {
  const widget = show(line("abcdefg") + line("abcdefg", "width:60px") + line("abcdefg", "width:40px;display:none"));
  const lines = [...widget.domNode!.children] as HTMLElement[];
  const answers = lines.map((element) => widget.ellipsize("b", element));
  expect(answers).toEqual([true, true, false]);
  lines[2]!.style.display = "block";
  widget.ellipsize("b", lines[2]!);
  expect(lines.map((element) => element.textContent)).toEqual(["abc…", "abcde…", "abc…"]);
  expect(widget.domNode!.children.length).toBe(4);
});

test("a text is cut to the height of its element", () => {
  const widget = show(
    `<b style="display:block;width:60px;max-height:20px;overflow:hidden">abcde fghij klmno pqrst</b>`,
  );
  expect(widget.ellipsize("b", widget.line, true)).toBe(true);
  expect(widget.line.textContent).toBe("abcde fghij…");
});

test("a shortened copy takes the place of texts and elements, until they fit", () => {
  const parts = ["aaaaa", "bbbbb", "ccccc", "ddddd"].map((text) => `<div>${text}</div>`).join("");
  const widget = show(`<section style="width:60px;max-height:20px">${parts}</section><p></p>`);
  const section = widget.line;
  const lines = () =>
    [...widget.domNode!.children].filter((child) => child.checkVisibility()).map((child) => child.textContent);
  for (let time = 0; time < 2; time++) {
    expect(widget.ellipsizeElements("div", section, true)).toBe(true);
    expect(lines()).toEqual(["aaaaabbbbb…", ""]);
  }
  expect(section.textContent).toBe("aaaaabbbbbcccccddddd");
  expect(widget.domNode!.children[1]!.getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
  section.textContent = "short";
  expect(widget.ellipsizeElements("div", section, true)).toBe(false);
  expect(lines()).toEqual(["short", ""]);
});

test("a widget is shortened again when a widget around it is shown", () => {
  const inner = show(line("abcdefghijk"));
  const outer: any = new Box({
    children: [inner],
    placeholder: document.body.appendChild(document.createElement("i")),
  });
  outer.render();
  outer.set("visible", false);
  inner.set("shouldEllipsize", true);
  inner.line.textContent = "zyxwvu";
  outer.set("visible", true);
  expect([outer.shouldEllipsizeChildren, inner.line.textContent]).toEqual([true, "zyx…"]);
  expect((new Label() as any).shouldEllipsizeChildren).toBeUndefined();
});
