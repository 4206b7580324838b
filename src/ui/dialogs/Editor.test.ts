import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { mix, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { wait } from "../../widgets/touch/fingers.fixture";
import { Editor } from "./Editor";

@scriptClass("test.Opener")
class Opener extends mix(Box, _HasPopup) {}

let style: HTMLStyleElement;
beforeEach(() => {
  page.zorvApp = { localeId: "1033", modalEditorChange: vi.fn() };
  style = document.createElement("style");
  style.textContent = `
    .zorvquib-Editor { position: absolute; width: 300px }
    .zorvquib-Editor-curtain { position: absolute; top: 0; left: 0; display: none }
    .zorvquib-Editor-title, .edt-title-btn { height: 20px }`;
  document.head.append(style);
});

const editorWith = (props: object): any =>
  new Editor({ title: "Filter", children: [{ scriptClass: "zorvquib.Label", text: "Region" }], ...props });
const isShown = ({ editorNode, curtainNode }: any) =>
  [editorNode, curtainNode].map((node) => getComputedStyle(node).display === "block");

test("a widget opens an editor, in the middle and over the page, and it can be opened again", () => {
  const opener = new Opener();
  opener.render();
  const editor = editorWith({ onClose: vi.fn() });
  for (const time of [1, 2]) {
    opener.openPopup(editor);
    const { left, right } = editor.editorNode.getBoundingClientRect();
    expect([isShown(editor), Math.round(left + right)]).toEqual([[true, true], innerWidth]);
    editor.close();
    expect([isShown(editor), editor.onClose.mock.calls.length]).toEqual([[false, false], time]);
  }
  const told = vi.mocked(page.zorvApp.modalEditorChange!).mock.calls;
  expect(told.at(-1)).toEqual([editor.id, false]);
  expect(told.filter(([, isOpening]: any[]) => isOpening).length).toBeGreaterThan(0);
});

test("an editor that closes by itself stays for presses on it", async () => {
  const outside = document.body.appendChild(document.createElement("button"));
  outside.style.cssText = "position:absolute;top:0;left:0";
  outside.textContent = "Outside";
  const editor = editorWith({ autoClose: true, modal: false });
  editor.open(new Opener());
  await userEvent.click(editor.children[0].domNode);
  expect(editor.visible).toBe(true);
  await userEvent.click(outside);
  expect(editor.visible).toBe(false);
  outside.remove();
});

test("the tab key reaches the buttons, and keys press them", async () => {
  const pressed: string[] = [];
  const button = (text: string) => Button.newWebButton(text, () => void pressed.push(text));
  const editor = editorWith({ buttons: [button("OK"), button("Cancel")] });
  editor.open(new Opener());
  await userEvent.keyboard("{Tab}{Enter}{Tab} ");
  expect(pressed).toEqual(["OK", "Cancel"]);
  editor.destroy();
});

test("the effects end in what they are for, also when one breaks the other off", async () => {
  const timing = { duration: 60, interval: 10 };
  const editor = editorWith({
    openEffect: { ...Editor.openEffect_fadeIn, ...timing },
    closeEffect: { ...Editor.closeEffect_fadeOut, ...timing },
  });
  editor.open(new Opener());
  const looks = () => [isShown(editor), editor.curtainNode.style.backgroundColor];
  await expect.poll(looks).toEqual([[true, true], "rgb(0, 0, 0)"]);
  editor.close();
  await expect.poll(() => isShown(editor)).toEqual([false, false]);
  editor.open(new Opener());
  editor.close();
  editor.open(new Opener());
  await wait(100);
  expect(isShown(editor)).toEqual([true, true]);
});

test("the title is dragged, and its buttons help and close", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const editor = editorWith({ help: "filters.htm" });
  editor.open(new Opener());
  const place = () => editor.editorNode.getBoundingClientRect();
  const { left, top } = place();
  await mouse.drag([left + 10, top + 10], [left + 60, top + 30], 5);
  expect([place().left - left, place().top - top]).toEqual([50, 20]);
  await userEvent.click(editor.helpNode);
  expect(open).toHaveBeenCalledWith("../help/WebUser/WebHelp/Lang_1033/Calvorn_Web_Help.htm#filters.htm", "_blank");
  expect(editor.visible).toBe(true);
  await userEvent.click(editor.closeNode);
  expect(editor.visible).toBe(false);
});
