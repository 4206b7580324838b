/** A form in which every question needs an answer: the server refuses it otherwise. */
import "../../../css/android/all.css";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import "../../grid/NativeDocInteractiveGridXtab";
import "../../grid/zone/cleanMarkup";
import "../../selectors/DocSelectorViewFactory";
import { expect, it } from "vitest";
import { all } from "../../core/registry";
import { PROJECT, startApp } from "../app.fixture";

it("shows what is missing when it was refused, and no longer when people have discarded what they entered", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "accident", st: 14081, pid: PROJECT } });
  const find = (isMeant: (widget: any) => unknown) =>
    Object.values<any>(all).find((one) => one.hasRendered && isMeant(one));
  const press = async (action: number) => {
    find(({ aa }) => aa === action).executeAction();
    await phone.settle();
    return document.querySelectorAll(".required").length;
  };
  await phone.settle();
  const { dicWidget: control } = find(({ k }) => k === "told-0");
  control.set("value", "Ada");
  control.applyChanges();
  expect(await press(8)).toBeGreaterThan(3);
  expect(await press(4)).toBe(0);
});
