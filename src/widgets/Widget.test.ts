import { afterEach, expect, test } from "vitest";
import { declare, scriptClass } from "../core/classes";
import { all } from "../core/registry";
import { addMarkupMethods, type DomEvent, type MarkupMethods } from "./_HasMarkup";
import { Container } from "./Container";
import { Widget } from "./Widget";

@scriptClass("test.Note")
class Note extends Widget {
  text: any = "";
  override markupString =
    `<p id="{@id}" class="Note {@cssClass}" title="{@tooltip}" zorvAttach:click,dblclick zorvAttach:mouseover><b>{@head.text}:</b> {@en@text}</p>`;
  override markupSlots = { headNode: (): any => undefined };
  override markupMethods: MarkupMethods = { onvisibleChange: Widget.visibleMarkupMethod };
}

@scriptClass("test.Panel")
class Panel extends Container {
  override markupString = `<div id="{@id}"><div></div><footer></footer></div>`;
  override markupSlots = {
    containerNode: function (this: Panel) {
      return this.domNode!.firstChild;
    },
    footNode: function (this: Panel) {
      return this.domNode!.lastChild;
    },
  };
}

const shown = (props: object, Made: new (props: object) => any = Note) => {
  document.body.innerHTML = `<div id="here"></div>`;
  const widget = new Made({ placeholder: "here", ...props });
  widget.render();
  return widget;
};

afterEach(() => {
  for (const id in all) all[id]?.destroy();
  expect(document.body.querySelectorAll("p")).toHaveLength(0);
});

test("a template takes its values as text, markup and attribute values", () => {
  const note = shown({
    id: "n",
    text: "1 < 2 & 3\nnew",
    head: { text: "<i>A</i>&amp;B" },
    tooltip: `say "hi" &lt;b&gt;`,
  });
  expect(note.domNode.innerHTML).toBe("<b><i>A</i>&amp;B:</b> 1 &lt; 2 &amp; 3<br>new");
  expect([note.domNode.title, note.domNode.id, note.domNode.className.trim()]).toEqual([`say "hi" <b>`, "n", "Note"]);
  const plain = shown({ text: 0, head: { text: false } });
  expect([plain.domNode.textContent, plain.domNode.childNodes.length]).toEqual(["false: 0", 2]);
  expect(shown({ markupString: "<p>{@none}</p>" }).domNode.childNodes).toHaveLength(0);
  const row = shown({ markupString: "<tr {@attributes}><td>{@text}</td></tr>", attributes: "data-a='1'", text: "x" });
  expect([row.domNode.dataset.a, row.domNode.cells[0].textContent]).toEqual(["1", "x"]);
});

test("page events reach the widget whose markup asked for them, unless it is disabled or gone", () => {
  const heard: string[] = [];
  const hear = (event: DomEvent) => void heard.push(event.name);
  const note = shown({ id: `it's "1"`, onclick: hear, onmouseover: hear });
  const { domNode } = note;
  domNode.firstChild.click();
  domNode.dispatchEvent(new MouseEvent("mouseover"));
  note.set("enabled", false);
  domNode.click();
  note.set("enabled", true);
  note.destroy(true);
  domNode.click();
  expect(heard).toEqual(["click", "mouseover"]);
  domNode.remove();
});

test("set repaints, refresh rebuilds in place, a failing method says where", () => {
  const note = shown({ id: "n" });
  const old = note.domNode;
  note.set("visible", false);
  expect(old.style.display).toBe("none");
  const seen: unknown[] = [];
  note.refresh(() => seen.push(note.hasRendered, old.isConnected));
  expect([seen, old.isConnected, note.domNode.isConnected]).toEqual([[false, true], false, true]);
  const Torn = declare(Note);
  addMarkupMethods(Torn, {
    ontextChange() {
      throw new Error("no ink");
    },
  });
  note.markupMethods = Torn.prototype.markupMethods;
  expect(() => note.refresh()).toThrow("Method name: ontextChange\n\nErr: no ink");
});

test("children keep their order in their slots, whenever they render", () => {
  const child = (text: string, more?: object) => ({ scriptClass: "test.Note", text, head: { text: "" }, ...more });
  const panel = shown(
    { children: [child("a", { alias: "first" }), child("b"), child("c", { slot: "footNode" })] },
    Panel,
  );
  const text = () => panel.domNode.textContent.replaceAll(": ", "");
  expect(text()).toBe("abc");
  const [late] = panel.addChildren([child("d")], 1);
  expect(text()).toBe("adbc");
  late.unrender();
  expect(text()).toBe("abc");
  late.render();
  panel.render();
  expect([text(), panel.first.text]).toEqual(["adbc", "a"]);
  expect(shown({}, Panel).addChildren([])).toEqual([]);
  const single = panel.addChildren(child("e"));
  expect([single.hasRendered, text()]).toEqual([false, "adbc"]);
  panel.removeAndDestroyChild(panel.first);
  expect([text(), "first" in panel]).toEqual(["dbc", false]);
  expect(() => panel.removeAndDestroyChild(panel)).toThrow("not in the children collection");
  const [kept] = panel.children;
  panel.set("children", [child("new")]);
  expect([text(), kept.destroyed]).toEqual(["new", undefined]);
  const ids = panel.children.map(({ id }: Widget) => id);
  panel.destroy();
  expect(ids.some((id: string) => id in all)).toBe(false);
});

test("a disabled container disables its children and enables only those again", () => {
  const panel: any = new Panel({
    shouldPropagateEnabled: true,
    children: [new Note({ enabled: false }), new Note()],
    markupMethods: { onenabledChange: Container.enabledMarkupMethod },
  });
  panel.render();
  const states = () => panel.children.map(({ enabled }: Widget) => enabled);
  panel.set("enabled", false);
  panel.addChildren([new Note()]);
  expect(states()).toEqual([false, false, false]);
  panel.set("enabled", true);
  expect(states()).toEqual([false, true, true]);
});
