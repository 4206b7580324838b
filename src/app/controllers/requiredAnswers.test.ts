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

it("shows what is missing when it was refused, and no longer when people begin anew", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "accident", st: 14081, pid: PROJECT } });
  const find = (isMeant: (widget: any) => unknown) =>
    Object.values<any>(all).find((one) => one.hasRendered && isMeant(one));
  const countMissing = async () => {
    await phone.settle();
    return document.querySelectorAll(".required").length;
  };
  const press = (action: number) => {
    find(({ aa }) => aa === action).executeAction();
    return countMissing();
  };
  await phone.settle();
  const isRefused = async () => {
    const { dicWidget: control } = find(({ k }) => k === "told-0");
    control.set("value", "Ada");
    control.applyChanges();
    return (await press(8)) > 3;
  };
  expect([await isRefused(), await press(4), await isRefused()]).toEqual([true, 0, true]);
  (phone.app.rootController as any).getCurrent().onReExecute();
  // It asks whether the answers may go.
  const [, confirm] = document.querySelectorAll(".zorvquib-CredentialsDialog .zorvquib-Button");
  (all[confirm!.id] as any).onclick({});
  expect(await countMissing()).toBe(0);
});
