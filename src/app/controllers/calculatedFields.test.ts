/** A form in which the server calculates with some of the answers, and brings other fields anew while people go on. */
import "../../../css/android/all.css";
import { beforeEach, expect, it } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import { all } from "../../core/registry";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";

let phone: StartedApp;
const find = (k: string) => Object.values<any>(all).find((one) => one.hasRendered && one.k === k);
const control = (k: string) => find(k).dicWidget;

function enter(k: string, value: string): void {
  control(k).set("value", value);
  control(k).applyChanges();
}

beforeEach(async () => {
  phone = await startApp({ tp: 3, rs: { did: "machineCheck", st: 14081, pid: PROJECT } });
  await phone.settle();
});

it("an open editor stays while an answer comes for its field, which shows that when people have left it", async () => {
  const colorOfDegrees = () => getComputedStyle(find("degrees").domNode).color;
  enter("degrees", "90");
  const editor = control("degrees");
  editor.showInPopup();
  editor.set("value", "95");
  const color = colorOfDegrees();
  await phone.settle();
  expect([editor.popup?.visible, editor.value, colorOfDegrees()]).toEqual([true, "95", color]);
  editor.applyChanges();
  editor.popup.close();
  await phone.settle();
  expect(find("degrees").domNode.textContent.trim()).toBe("95");
  expect(colorOfDegrees()).not.toBe(color);
});

it("an open list has its new entries, and what people have ticked there", async () => {
  enter("machine", "Saw");
  control("part").showInPopup();
  control("part").chooseItem({ v: "Motor" });
  await phone.settle();
  const { items, value, popup } = control("part");
  expect([items.map(({ n }: any) => n), value, popup.visible]).toEqual([["Belt", "Blade", "Motor"], "Motor", true]);
});

it.each([{ edb: true }, { tta: 1 }, { hidden: true }, { key: "B" }])(
  "an open editor closes when an answer has %o for its field",
  async (data) => {
    const field = find("degrees");
    control("degrees").showInPopup();
    const { popup } = control("degrees");
    field.updateForPU({ ...field.node, data: { ...field.node.data, ...data } });
    field.refreshForPU();
    await phone.settle();
    expect([popup.visible, !!control("degrees").popup]).toEqual([false, false]);
  },
);

it("Tab leads past what the server has hidden", async () => {
  const tabFrom = (k: string) => {
    find(k).editNext();
    return ["degrees", "fault", "remark"].find((one) => control(one).popup || control(one).selected);
  };
  enter("works", "No");
  await phone.settle();
  const shown = tabFrom("degrees");
  enter("works", "Yes");
  await phone.settle();
  expect([shown, tabFrom("remark")]).toEqual(["fault", "degrees"]);
});
