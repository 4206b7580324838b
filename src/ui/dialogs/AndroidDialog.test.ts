import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { page } from "../../host/page";
import { Button } from "../../widgets/touch/controls";
import { wait } from "../../widgets/touch/fingers.fixture";
import { AndroidDialog } from "./AndroidDialog";
import { AndroidPopup } from "./AndroidPopup";
import "./AndroidTextArea";

const device = { h: 1000, w: 400, isTablet: false, isLandscape: false };
let style: HTMLStyleElement;

beforeEach(() => {
  Object.assign(device, { h: 1000, w: 400, isTablet: false, isLandscape: false });
  page.zorvApp = {
    getScreenDimensions: () => ({ h: device.h, w: device.w }),
    isTablet: () => device.isTablet,
    isLandscape: () => device.isLandscape,
    isTouchApp: () => false,
  };
  style = document.createElement("style");
  style.textContent = `
    body { margin: 0 }
    .zorvquib-Editor { position: absolute }
    .zorvquib-Editor-curtain { position: absolute; top: 0; left: 0; display: none }
    .zorvquib-Editor-titlebar { height: 60px; overflow: hidden }
    .zorvquib-Editor-buttons { height: 50px; overflow: hidden }`;
  document.head.append(style);
});

/** A dialog on show, and what it last told of its size. */
function open(props: object, Class: typeof AndroidPopup = AndroidDialog) {
  const heard: any = {};
  const dialog: any = new Class({
    onpopupResized: ({ maxheight, height, width }: any) => Object.assign(heard, { maxheight, height, width }),
    ...props,
  });
  dialog.render();
  return { dialog, heard };
}
const content = (height: number, more?: object) => ({
  scriptClass: "zorvquib.Box",
  cssText: `height:${height}px`,
  ...more,
});

test.each<[screen: object, props: object, size: object]>([
  [{ h: 1920, w: 1080 }, {}, { maxheight: 1728, width: 918 }],
  [{ h: 731, w: 411 }, {}, { maxheight: 658, width: 349 }],
  [{ isTablet: true, isLandscape: true, h: 1200, w: 1920 }, {}, { maxheight: 720, width: 826 }],
  [{ isTablet: true, h: 1920, w: 1200 }, {}, { maxheight: 1152, width: 780 }],
  [{ isTablet: true, h: 1920, w: 1200 }, { popDimensions: { w: 500, h: 400 } }, { maxheight: 400, width: 500 }],
  // Content that can't shrink keeps its height.
  [{ h: 1111 }, { children: [content(1500)] }, { maxheight: 1610, height: 1500 }],
  [{ h: 1111 }, { children: [content(20, { isElastic: true, elasticHeight: 300 })] }, { height: 300 }],
  [{ h: 1111 }, { children: [content(20, { isElastic: true, elasticHeight: 950 })] }, { height: 890 }],
  [{ h: 1111 }, { children: [content(40), content(20, { isElastic: true, elasticHeight: 950 })] }, { height: 850 }],
])("the size on a screen of %o with %o", (screen, props, size) => {
  Object.assign(device, screen);
  const { dialog, heard } = open({ title: "Title", ...props });
  expect(heard).toMatchObject(size);
  expect(dialog.editorNode.style.maxHeight).toBe(`${heard.maxheight}px`);
  const elastic = dialog.children?.find(({ isElastic }: any) => isElastic);
  if (elastic) expect(elastic.height).toBe(`${heard.height}px`);
});

test("a long text scrolls inside the screen, a short one doesn't", () => {
  const text = (lines: number) => ({
    scriptClass: "zorvquib.android.TextArea",
    isElastic: true,
    text: "line<br>".repeat(lines),
    cssText: "line-height:20px;overflow:hidden",
  });
  const { dialog } = open({ children: [text(100)] });
  const [area] = dialog.children;
  expect([area.height, area.scrollerConfig.vScroll, area.scrollerConfig.offset.y.end]).toEqual(["790px", true, 1210]);
  expect(dialog.editorNode.offsetHeight).toBe(900);
  area.set("text", "line<br>".repeat(5));
  dialog.resizeDialog();
  expect([area.height, area.scrollerConfig.vScroll]).toEqual(["100px", false]);
});

test("the buttons share the width of their bar", () => {
  Object.assign(device, { w: 900 / 0.85 });
  const cssText = "box-sizing:content-box;padding:0 8px;border:1px solid";
  const buttons = ["A", "B", "C"].map((text) => Button.newButton(text, undefined, { cssText }));
  style.textContent += ".zorvquib-Editor-buttons { padding: 0 10px }";
  const { dialog } = open({ buttons, btnVisible: false });
  expect(dialog.btnHbox.children.map(({ width }: any) => width)).toEqual(["275px", "275px", "275px"]);
  expect(dialog.buttonNode.style.display).toBe("none");
  expect(buttons[0]).toEqual({ scriptClass: "zorvquib.android.ui.Button", text: "A", cssText });
});

test("a button closes the dialog once, unless its handler says false", async () => {
  vi.useFakeTimers();
  const onClose = vi.fn();
  const onclick = vi.fn((): unknown => false);
  const press = (dialog: any) => dialog.btnHbox.children[0].onclick({});
  const { dialog } = open({ buttons: [{ ...Button.newButton("OK"), onclick }], onClose, fadeOnClose: true });
  press(dialog);
  await wait(80);
  expect(onClose).not.toHaveBeenCalled();
  onclick.mockReturnValue(undefined);
  press(dialog);
  await wait(30);
  press(dialog);
  expect([onclick.mock.calls.length, onClose.mock.calls.length]).toEqual([3, 0]);
  await wait(50);
  dialog.close();
  expect([onClose.mock.calls.length, dialog.domNode.style.opacity]).toEqual([1, "0"]);
  await wait(450);
  expect([onClose.mock.calls.length, dialog.destroyed]).toEqual([1, true]);

  const manual = open({ buttons: [Button.newButton("OK")], manualClose: true }).dialog;
  press(manual);
  await wait(80);
  expect(manual.destroyed).toBeUndefined();
});

test("only a popup closes when its curtain is clicked, and only there", () => {
  for (const [Class, closes] of [
    [AndroidPopup, true],
    [AndroidDialog, undefined],
  ] as const) {
    const { dialog } = open({ children: [content(20)] }, Class as typeof AndroidPopup);
    dialog.editorNode.click();
    expect(dialog.destroyed).toBeUndefined();
    dialog.curtainNode.click();
    expect(dialog.destroyed).toBe(closes);
  }
});

test("the dialog lies in the middle of the window, over a curtain that covers it, whatever size the window gets", () => {
  const { dialog } = open({ children: [content(100)] });
  const { body } = document;
  const places = () => {
    const { left, right, top, bottom } = dialog.editorNode.getBoundingClientRect();
    return [left + right, top + bottom].map(Math.round);
  };
  expect(places()).toEqual([innerWidth, innerHeight]);
  const curtainAfter = (cssText: string) => {
    body.style.cssText = cssText;
    window.dispatchEvent(new Event("resize"));
    return dialog.curtainNode.offsetWidth;
  };
  expect([curtainAfter("width:1500px"), curtainAfter("width:1000px")]).toEqual([1500, 1000]);
  dialog.dialogRefresh = vi.fn();
  expect([curtainAfter(""), dialog.dialogRefresh.mock.calls.length]).toEqual([1000, 1]);
});

test("a title is a text, unless it is said to be markup", () => {
  const title = "Profit <em>< 5 %</em>";
  const titleOf = (props: object) => open({ title, ...props }).dialog.titleNode.querySelector("em");
  expect(titleOf({})).toBeNull();
  const onTitleClick = vi.fn();
  titleOf({ allowHTMLTitle: true, onTitleClick }).click();
  expect(onTitleClick).toHaveBeenCalledOnce();
});

test("a field that takes the focus while the dialog renders keeps it", () => {
  const field = {
    scriptClass: "zorvquib.Widget",
    markupString: `<input id="{@id}">`,
    onRender(this: any) {
      this.domNode.focus();
    },
  };
  const { dialog } = open({ children: [field] });
  expect(document.activeElement).toBe(dialog.children[0].domNode);
  const other = open({}).dialog;
  expect(document.activeElement).toBe(other.domNode);
});

test("after Tab, no key changes what lies below the dialog; where a button leads, each key counts", async () => {
  const field = document.createElement("input");
  document.body.prepend(field);
  const { dialog } = open({ buttons: [Button.newButton("OK", () => field.focus())], manualClose: true });
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  expect(document.activeElement).toBe(field);
  await userEvent.keyboard("77");
  expect([field.value, document.activeElement]).toEqual(["", dialog.domNode]);
  await userEvent.keyboard("{Tab}{Enter}12");
  dialog.domNode.focus();
  await userEvent.keyboard("{Tab}");
  await userEvent.click(dialog.btnHbox.children[0].domNode);
  await userEvent.keyboard("34");
  expect(field.value).toBe("1234");
  field.remove();
});
