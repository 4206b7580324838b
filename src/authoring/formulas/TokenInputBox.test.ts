import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import "../../ui/suggestions/LegacySuggestionList";
import { TokenInputBox } from "./TokenInputBox";
import { getTokenStreamXML } from "./tokenStream";
import { textOf } from "./tokens";

// A comma stands before decimals here, and a semicolon between arguments.
vi.hoisted(() => Object.assign(globalThis, { zorvConfig: { decimalSep: "," } }));

const serverRequest = vi.fn();
beforeEach(() => {
  page.zorvApp = { serverRequest };
  serverRequest.mockReset();
});

function show(props?: object): TokenInputBox {
  const line = new TokenInputBox({ placeholder: document.body.appendChild(document.createElement("i")), ...props });
  line.render();
  line.editNode!.focus();
  return line;
}
const tokens = (line: TokenInputBox) => line.items!.map(textOf);
const shown = (line: TokenInputBox) => line.editNode!.textContent;
/** The line as people see it and as it is saved; they must be the same. */
function read(line: TokenInputBox): string {
  expect(shown(line)).toBe(tokens(line).join(""));
  return tokens(line).join("|");
}

test.each([
  ["a+b", "a|+|b"],
  ["ab{ArrowLeft}c", "acb"],
  ["Cost{ArrowLeft}{ArrowLeft}(", "Co|(|st"],
  ["a+b{ArrowLeft}{Backspace}", "ab"],
  ["a+b{ArrowLeft}{Backspace}c", "acb"],
  ["a+b{ArrowLeft}{ArrowLeft}{Delete}c", "acb"],
  ["a,b{ArrowLeft}{ArrowLeft}c", "ac|,|b"],
  ["a,b{ArrowLeft}c", "a|,|cb"],
  ["a;b{ArrowLeft}c", "a|;|cb"],
  ["+{ArrowLeft}a", "a|+"],
  ["(){ArrowLeft}a b", "(|a b|)"],
  ["a+b{Control>}a{/Control}x", "x"],
  ["abc+def{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}x", "abx"],
  ["a{Backspace}{Backspace}b", "b"],
  ["a+{Control>}z{/Control}", "a"],
  ["a+{Control>}zy{/Control}b", "a|+|b"],
  ["a+{Control>}z{/Control}b{Control>}yy{/Control}", "ab"],
])("the keys %s make %s", async (keys, expected) => {
  const line = show();
  await userEvent.keyboard(keys);
  expect(read(line)).toBe(expected);
});

test("undo ends at the formula that was opened", async () => {
  const line = show();
  line.set("items", [{ v: "Cost" }]);
  await userEvent.keyboard("{End}+{Control>}zz{/Control}");
  expect(read(line)).toBe("Cost");
  await userEvent.keyboard("{Control>}y{/Control}");
  expect(read(line)).toBe("Cost|+");
});

/** Writes a word as an input method does, which shows each of the steps. */
async function compose(...steps: string[]): Promise<void> {
  const session = cdp() as any;
  for (const text of steps) {
    await session.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await session.send("Input.insertText", { text: steps.at(-1) });
}

test("words of an input method, and what a phone enters without keys, go where they are typed", async () => {
  const line = show();
  const session = cdp() as any;
  await compose("C", "Co", "Cost");
  await session.send("Input.insertText", { text: "+" });
  expect(read(line)).toBe("Cost|+");
  await compose("数", "数量");
  await session.send("Input.insertText", { text: "(" });
  await session.send("Input.insertText", { text: "1" });
  expect(read(line)).toBe("Cost|+|数量|(|1");
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}{ArrowLeft}");
  await compose("x");
  line.editNode!.blur();
  expect(read(line)).toBe("Cost|+|数x量|(|1");
  line.widgetHandleUndoRedo("undo");
  expect(read(line)).toBe("Cost|+|数量|(|1");
  // In place of what is selected, of which the page then keeps nothing.
  await vi.waitFor(() => expect(document.activeElement).toBe(line.editNode));
  getSelection()!.setBaseAndExtent(line.tokenAt(0)!.domNode!.firstChild!, 2, line.tokenAt(3)!.domNode!.firstChild!, 1);
  await compose("n", "ne");
  await userEvent.keyboard("/");
  expect(read(line)).toBe("Cone|/|1");
});

test("a paste is divided into tokens and takes the place of what is selected", async () => {
  const line = show();
  await userEvent.keyboard("a+bcd{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}");
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    line.editNode!.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  };
  paste("Sum(Unit\u00a0Cost ) * - 2 ");
  expect(read(line)).toBe("a|+|b|Sum|(|Unit Cost |)|*|-|   2 ");
  paste(" ");
  await userEvent.keyboard("x");
  expect(tokens(line).at(-1)).toBe("   2 x");
  line.widgetHandleUndoRedo("undo");
  line.widgetHandleUndoRedo("undo");
  expect(read(line)).toBe("a|+|bcd");
});

test("a cut and a correction, which come without keys, change the formula", async () => {
  const line = show();
  await userEvent.keyboard("abc+def{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}");
  await userEvent.keyboard("{Control>}x{/Control}");
  expect(read(line)).toBe("ab");
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(read(line)).toBe("abc|+|def");
  // Some ways to change the page don't ask before.
  getSelection()!.collapse(line.tokenAt(1)!.domNode!.firstChild, 1);
  document.execCommand("insertText", false, "ro");
  expect(read(line)).toBe("abc|+|rodef");
});

const region = { did: "R", n: "Region", t: 12 };
const attributeForms = [
  { did: "F1", n: "ID", t: 21, attid: "R" },
  { did: "F2", n: "Full name", t: 21, attid: "R" },
  { did: "F3", n: "Full name", t: 21, attid: "other" },
];
const objects = [region, { did: "S", n: "Sum", t: 11 }, { did: "U", n: "Unit Cost", t: 4 }, ...attributeForms];
const listed = () =>
  [...document.querySelectorAll<HTMLElement>(".zorvquib-suggest-list .item")]
    .filter((item) => item.offsetHeight)
    .map((item) => item.textContent);

test("a name becomes the object that is chosen for it; a function gets its parentheses, an attribute its form", async () => {
  const line = show({ candidates: { items: objects, isComplete: true }, browseItemVisible: false });
  await userEvent.keyboard("su");
  expect(listed()).toEqual(["Sum"]);
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(read(line)).toBe("Sum|(|)"));
  await userEvent.keyboard("cost{Enter}+ re{Enter}@");
  expect(listed()).toEqual(["ID", "Full name"]);
  await userEvent.keyboard("f{Tab}");
  expect(read(line)).toBe("Sum|(|[Unit Cost]|+|Region@[Full name]|)");
  expect(getTokenStreamXML({ items: line.items })).toBe(
    '<tknstrm ><items><tkn v="!" tp="33" lv="4"></tkn><tkn v="Sum"><oi did="S" n="Sum" t="11"></oi></tkn>' +
      '<tkn v="(" tp="2" lv="1"></tkn><tkn v="[Unit Cost]"><oi did="U" n="Unit Cost" t="4"></oi></tkn>' +
      '<tkn v="+" tp="2" lv="1"></tkn><tkn v="Region@[Full name]" exv="F2" extp="8"><oi did="R" n="Region" t="12"></oi></tkn>' +
      '<tkn v=")" tp="2" lv="1"></tkn><tkn v="" tp="-1" lv="4"></tkn></items></tknstrm>',
  );
  expect(serverRequest).not.toHaveBeenCalled();
  // What is changed by hand is text again.
  await userEvent.keyboard("{Backspace}");
  expect(line.items![4]).toMatchObject({ v: "Region@[Full name", ift: true, at: region });
  expect(line.items![4]!.oi).toBeUndefined();
});

test.each([
  ["cost{Enter} / 2", "[Unit Cost]| |/| 2"],
  ["cost{Enter}{Home} ", " |[Unit Cost]"],
  ["cost{Enter}{Home}0,5*", "0|,|5|*|[Unit Cost]"],
  ["cost{Enter};re", "[Unit Cost]|;|re"],
  ["cost{Enter}/2{ArrowLeft}{Backspace}*", "[Unit Cost]|*|2"],
])("the object that was chosen stays the same one with the keys %s", async (keys, expected) => {
  const line = show({ candidates: { items: objects, isComplete: true } });
  await userEvent.keyboard(keys);
  expect(read(line)).toBe(expected);
  expect(line.items!.find(({ oi }) => oi)?.oi?.did).toBe("U");
});

test("a name that goes on behind a chosen object is that of one object", async () => {
  const items = ["Cost", "Cost per Unit", "Perfect Orders"].map((n) => ({ n, did: n, t: 4 }));
  const line = show({ candidates: { items, isComplete: true }, browseItemVisible: false });
  await userEvent.keyboard("2*cost{Enter} per{Enter}");
  expect(read(line)).toBe("2|*|[Cost per Unit]");
  await userEvent.keyboard("{Control>}a{/Control}cost{Enter} perf{Enter}");
  expect(read(line)).toBe("Cost|[Perfect Orders]");
});

test.each([
  ["keys", (text: string) => userEvent.keyboard(text)],
  ["an input method", compose],
])("Enter takes no object that only a former text has found, when %s wrote on", async (_who, write) => {
  serverRequest.mockImplementationOnce((_params, { success }) =>
    success({ items: [{ did: "P", n: "Product", t: 12 }] }),
  );
  const line = show({ browseItemVisible: false });
  await userEvent.keyboard("P");
  await vi.waitFor(() => expect(listed()).toEqual(["Product"]));
  await write("e");
  await userEvent.keyboard("{Enter}");
  expect(read(line)).toBe("Pe");
  // What is marked and goes with the new text as well is meant, whatever will be found.
  await userEvent.keyboard("{Backspace}");
  await write("ro");
  await userEvent.keyboard("{Enter} * 2");
  expect(read(line)).toBe("Product| |*| 2");
});

test("after Escape a choice still goes to the name at the caret, and without one only closes the list", async () => {
  const line = show({ candidates: { items: objects, isComplete: true } });
  await userEvent.keyboard("uni{Escape}{Enter}");
  expect(read(line)).toBe("[Unit Cost]");
  line.clearTokens();
  line.onSuggestionItemSelect(region);
  expect(read(line)).toBe("");
});

test("without the server a formula can be written all the same", async () => {
  const alert = vi.spyOn(zorvquib, "alert");
  const error = { message: "Offline", handledError: false };
  serverRequest.mockImplementation((_params, { failure }) => failure(error));
  const line = show();
  await userEvent.keyboard("Cost");
  expect([read(line), error.handledError]).toEqual(["Cost", true]);
  expect(serverRequest).toHaveBeenCalled();
  expect(alert).not.toHaveBeenCalled();
});
