import { expect, test, vi } from "vitest";
import type { Class } from "./core/classes";
import { loaded, walk } from "./core/root";
import { EditableLabel } from "./ui/inputs/EditableLabel";
import { RadioList } from "./ui/lists/InputLists";
import { ScrollableList } from "./ui/lists/ScrollableList";
import { Button } from "./widgets/Button";
import { HBox } from "./widgets/boxes";
import { Label } from "./widgets/Label";

(import.meta as any).glob("./bundles/*.ts", { eager: true });

/** Left out: drags, since a list may be configured with another way to drop, and what a scroll box tells its listeners. */
const isPageEvent = (name: string) =>
  /^on(?!drag|drop|scroll)/.test(name) && (name in HTMLElement.prototype || name.startsWith("ontouch"));

test("no widget has work of its own in a handler that a configuration replaces", () => {
  const isHandler = (name: string, template: object) => {
    if (/^on(Render|UnRender|Open|Close|selectionChange|childRenderingChange)$/.test(name)) return true;
    const property = /^on(\w+)Change$/.exec(name)?.[1];
    return property ? property in template : isPageEvent(name);
  };
  const isEmpty = (member: unknown) => typeof member !== "function" || /\)\s*\{\s*\}$/.test(`${member}`);
  const wrong: string[] = [];
  let count = 0;
  for (const className in loaded) {
    const template = walk(className)?.prototype;
    if (!template || !("markupMethods" in template || "markupString" in template)) continue;
    count++;
    for (const name in template) {
      if (isHandler(name, template) && !isEmpty(template[name])) wrong.push(`${className}.${name}`);
    }
  }
  expect(count).toBeGreaterThan(50);
  // What such a member does belongs into the one with an underscore before its name.
  expect(wrong).toEqual([]);
});

const items = [{ n: "One" }, { n: "Two" }];
const click = (selector: string) => (widget: any) => widget.domNode.querySelector(selector).click();

test.each<
  [Made: Class<any>, handler: string, props: object, act: (widget: any) => void, isDone: (widget: any) => unknown]
>([
  [Button, "oniconClassChange", {}, (it) => it.set("iconClass", "save"), (it) => it.domNode.matches(".save")],
  [
    HBox,
    "onchildRenderingChange",
    {},
    (it) => it.addChildren([new Label()]),
    (it) => it.domNode.querySelector("td div"),
  ],
  [
    ScrollableList,
    "onRender",
    { items, height: "10px" },
    () => {},
    (it) => it.domNode.querySelector(".zorvquib-scrollbar"),
  ],
  [ScrollableList, "onselectionChange", { items }, (it) => it.select(1), (it) => it.domNode.querySelector(".selected")],
  [ScrollableList, "onclick", { items }, click("[idx='1']"), (it) => it.selectedIndex === 1],
  [
    RadioList,
    "onenabledChange",
    { items },
    (it) => it.set("enabled", false),
    (it) => it.domNode.querySelector(":disabled"),
  ],
  [EditableLabel, "onclick", { text: "One" }, (it) => it.domNode.click(), (it) => it.isEditing],
])("%o does its work whatever %s a caller gives it", (Made, handler, props, act, isDone) => {
  const heard = vi.fn();
  const widget = new Made({ ...props, [handler]: heard });
  widget.placeholder = document.body.appendChild(document.createElement("i"));
  widget.render();
  act(widget);
  expect([!!isDone(widget), heard.mock.calls.length]).toEqual([true, 1]);
  widget.destroy();
});
