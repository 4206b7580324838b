import "../../../css/dials.css";
import { expect, test } from "vitest";
import type { Props } from "../../core/classes";
import { Label } from "../../widgets/Label";
import { Booklet } from "./Booklet";

let booklet: Booklet;
function show(props: Props = {}): Booklet {
  booklet = new Booklet({ height: "100px", width: "200px", ...props });
  booklet.placeholder = document.body.appendChild(document.createElement("div"));
  booklet.render();
  return booklet;
}
const widget = (text: string) => new Label({ text });

/** What can be seen at the left and at the right edge. */
function inView(): (string | null)[] {
  const { left, right, top } = booklet.domNode!.getBoundingClientRect();
  const textAt = (x: number) => {
    const page = document.elementFromPoint(x, top + 50)?.closest(".zorvquib-BookletPage, .zorvquib-BookletLoader");
    return page ? page.textContent : "nothing";
  };
  return [textAt(left + 1), textAt(right - 1)];
}
const settled = (text: string) => expect.poll(inView).toEqual([text, text]);

test("pages slide in from the side of the turn, and each holds its widget only", async () => {
  const [a, b, c] = ["a", "b", "c"].map(widget) as [Label, Label, Label];
  show().turnFwd(a);
  expect(inView()).toEqual(["a", "a"]);
  booklet.turnFwd(b);
  await expect.poll(inView).toEqual(["a", "b"]);
  await settled("b");
  booklet.turnFwd(c);
  await settled("c");
  booklet.turnBack(a);
  await expect.poll(inView).toEqual(["a", "c"]);
  await settled("a");
  // Again to the same one: it comes on the other page.
  const page = booklet.currentPage;
  booklet.turnFwd(a);
  expect(booklet.currentPage).not.toBe(page);
  await settled("a");
  expect(booklet.domNode!.textContent).toBe("a");
  expect([b.destroyed, b.hasRendered]).toEqual([undefined, true]);
});

test("a turn during a slide ends with its own widget", async () => {
  const [a, b, c] = ["a", "b", "c"].map(widget);
  show({ next: a });
  booklet.turnFwd(b);
  await new Promise((resolve) => setTimeout(resolve, 200));
  booklet.turnFwd(c);
  await settled("c");
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(inView()).toEqual(["c", "c"]);
});

test("each widget begins at its top, and comes back where it was", () => {
  show({ hasAnimation: false });
  const widgets = ["a", "b", "c"].map((text) => new Label({ text, cssText: "display:block;height:900px" }));
  for (const one of widgets) {
    booklet.turnFwd(one);
    expect(booklet.currentPage!.scrollTop).toBe(0);
    booklet.currentPage!.scrollTop = 300;
  }
  booklet.turnBack(widgets[1]);
  expect(booklet.currentPage!.scrollTop).toBe(300);
});

test("without animation the next widget is there at once, with room to measure itself", () => {
  const widths: number[] = [];
  const next = (text: string) => ({
    scriptClass: "zorvquib.Label",
    text,
    postBuildRendering(this: Label) {
      widths.push(this.domNode!.offsetWidth);
    },
  });
  show({ hasAnimation: false, next: next("a"), waiting: true });
  for (const text of ["b", "c", "d"]) {
    booklet.set("waiting", true);
    expect(inView()).toEqual(["", ""]);
    booklet.turn(next(text), false);
    expect(inView()).toEqual([text, text]);
  }
  expect(widths).toEqual([200, 200, 200, 200]);
  booklet.refresh();
  expect(inView()).toEqual(["d", "d"]);
});
