/*
 * Drives the link editor in a real browser page against a faked server and command manager.
 * Requests pile up in `requests` and stay open until a test answers or fails them, so a test
 * decides what happens between a question and its answer. Changes that the editor hands over land
 * in `submitted`. `open` has to come first, since it makes the editor and returns the helpers that
 * work on its rows; the rows exist once the first request is answered. The last test needs no
 * editor and checks the grouping of targets directly.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import "../../widgets/Tooltip";
import { AttributeLinkEditor } from "./AttributeLinkEditor";
import { getNewGroups, listTargets } from "./linkTargets";

const ID = { fid: "ID", fnm: "ID", obf: true, idf: true };
const DESC = { fid: "DESC", fnm: "Description", obf: true };
/**
 * The name falls back to the id, so "Region" serves as both, while "Other" is given the name
 * "Area" below.
 */
const attribute = (did: string, n = did, fs: object[] = [ID, DESC]) => ({ did, n, fs });

let before: unknown;
let requests: { params: any; answer(als: unknown[]): void; fail(): void }[];
let submitted: any[];
let editor: AttributeLinkEditor;

beforeEach(() => {
  before = page.zorvApp;
  requests = [];
  submitted = [];
  // Stands in for the application object that the editor sends its requests through.
  page.zorvApp = {
    serverRequest(params: any, { success, complete }: any) {
      // Completion follows success, and comes alone on failure. The editor relies on this to tell
      // an unanswered opening from an answered one.
      const end = (then?: () => void) => {
        then?.();
        complete?.();
      };
      requests.push({ params, answer: (als) => end(() => success({ als })), fail: () => end() });
    },
  };
});
afterEach(() => {
  if (!editor.destroyed) editor.destroy();
  page.zorvApp = before;
});

function open(links: Record<string, string[]> = {}) {
  // "Area" is held by Stock and Staff, and Staff's "Other" is also named "Area", so names have to
  // be told apart. "Code" lacks an ID form and has markup in its name.
  const docModel = {
    mid: "M",
    als: { links },
    datasets: {
      a: { did: "A", name: "Sales", att: [attribute("Region"), attribute("Own")] },
      b: { did: "B", name: "Stock", att: [attribute("Area"), attribute("Code", "Code <b>", [DESC])] },
      c: { did: "C", name: "Staff", att: [attribute("Area"), attribute("Other", "Area")] },
    },
    controller: {
      cmdMgr: {
        // Calls the command with a `this` that has `submit`, as the editor's command expects, and
        // keeps the first argument, the list of changes.
        execute: (command: any) => command.execute.call({ submit: (...all: any[]) => submitted.push(all[0]) }),
      },
    },
  };
  editor = AttributeLinkEditor.open({ attribute: attribute("Region"), docModel, datasetId: "A" } as any);
  const forms = (...ids: string[]) => ids.map((fm) => ({ fm }));
  // "Own" belongs to the dataset of the edited attribute, so it must not turn up among the
  // targets.
  const candidates = [
    { at: "Own", fms: forms("ID") },
    { at: "Area", fms: forms("ID", "DESC") },
    { at: "Code", fms: forms("DESC") },
    { at: "Other", fms: forms("ID") },
  ];
  const rows = () => editor.linksBox.children;
  // Takes the first entry with that id: for "Area" the one of Stock, though Staff has it too.
  const pick = (name: string, row = 0) => {
    const { linkToAtt } = rows()[row]!;
    linkToAtt.set(
      "selectedIndex",
      linkToAtt.items.findIndex(({ v }: any) => v?.did === name),
    );
  };
  // Calls the handler directly with a stub event, so no pointer is involved.
  const ok = () => (editor.btnHbox!.children![0] as any).onclick({ cancel() {} });
  const isOpen = () => editor.btnHbox!.children![0]!.enabled;
  return { candidates, rows, pick, ok, isOpen };
}

test("a new link is checked by the server, made once, and marked where it has objections", async () => {
  const alert = vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
  const { candidates, rows, pick, ok, isOpen } = open();
  // Without links the ID form alone is asked about, and nothing is rendered before the answer.
  expect([requests[0]!.params.attributeFormList, editor.hasRendered]).toEqual(["ID", false]);
  requests[0]!.answer([{ ats: candidates }]);
  const { linkToAtt, linkToForm } = rows()[0]!;
  expect([linkToAtt.items.map(({ tt }: any) => tt), isOpen()]).toEqual([
    ...[["Area (Stock,Staff)", "Code <b>", "Area (Stock,Staff)", "Area (Staff)"], false],
  ]);
  pick("Code");
  // "Code" fits by DESC alone, so that form is chosen and the form lists are shown.
  expect([linkToForm.getSelectedItem().v, editor.editorNode!.className, isOpen()]).toEqual([
    ...["DESC", expect.stringContaining("zorvquib-advanced"), true],
  ]);
  ok();
  // A choice made during the check must not enable OK again.
  pick("Code");
  expect(isOpen()).toBe(false);
  const link = { srcAttrId: "Region", srcFormId: "ID", tgtAttrId: "Code", tgtFormId: "DESC" };
  const change = { act: "applyAttributeLinking", unlink: false, ...link };
  expect(JSON.parse(requests[1]!.params.manipulationList)).toEqual({ ml: [change] });
  requests[1]!.answer([{ al: { alaid1: "Region", alaid2: "Code", alstmsg: "No <i>" } }]);
  // Runs the callback given to the alert, as closing the message would; the rows are marked only
  // then.
  (alert.mock.lastCall as any)[1]();
  const warning = document.querySelector<HTMLElement>(".qx-warning")!;
  expect([warning.textContent, linkToAtt.selectedNode!.className, submitted]).toEqual([
    ...["No <i>", expect.stringContaining("zorvquib-Warning"), []],
  ]);
  await userEvent.click(linkToAtt.selectedNode!);
  expect([warning.offsetHeight, linkToAtt.selectedNode!.className]).toEqual([
    ...[0, expect.not.stringContaining("zorvquib-Warning")],
  ]);
  ok();
  // A failed check submits nothing and gives OK back, so the same link can be tried again.
  requests[2]!.fail();
  expect(isOpen()).toBe(true);
  ok();
  // An empty list means no objections: the change is submitted and the editor goes.
  requests[3]!.answer([]);
  expect([submitted, editor.destroyed]).toEqual([[[change]], true]);
});

test("a name tells its dataset, and itself where it is cut off", async () => {
  const { candidates, rows, pick } = open();
  requests[0]!.answer([{ ats: candidates }]);
  pick("Code");
  const { domNode, linkToAtt } = rows()[0]!;
  const source = domNode!.querySelector(".zorvquib-attName") as HTMLElement;
  // The width decides whether the name fits. At 20rem the tooltip gives just the dataset, at 1rem
  // the cut-off name as well.
  const tell = async (node: HTMLElement, width: string, text: string) => {
    Object.assign(node.style, { width, overflow: "hidden", whiteSpace: "nowrap" });
    await userEvent.hover(node);
    await expect.poll(() => document.querySelector(".zorvquib-Tooltip")?.textContent).toBe(text);
    await userEvent.unhover(node);
  };
  await tell(source, "20rem", "[From Sales]");
  await tell(linkToAtt.selectedNode!, "20rem", "[From Stock]");
  await tell(linkToAtt.selectedNode!, "1rem", "[Code <b> from Stock]");
});

test("an editor without an answer goes, and taking away an empty row gives nothing to confirm", () => {
  open();
  requests[0]!.fail();
  expect(editor.destroyed).toBe(true);
  const { candidates, rows, isOpen } = open();
  // Index 1, because the failed request of the first editor is still in the list.
  requests[1]!.answer([{ ats: candidates }]);
  editor.removeRow(rows()[0]!);
  expect([rows().length, isOpen()]).toEqual([0, false]);
});

test("links that are there stay as they are, change, or go", () => {
  // "Gone" is in no dataset, and "Other ID" begins at another attribute, so it gets no row.
  const links = { "Region DESC": ["Area ID"], "Region ID": ["Gone ID", "Area DESC"], "Other ID": ["Area ID"] };
  const { candidates, rows, pick, ok } = open(links);
  expect(requests[0]!.params.attributeFormList).toBe("DESC\u001FID");
  // One answer for each form asked about, in the order of the request: DESC, then ID.
  requests[0]!.answer([{ ats: candidates }, { ats: candidates }]);
  expect(rows().map((row) => [row.getMeta().tgtAttrId, row.getMeta().tgtFormId])).toEqual([
    ...[
      ["Area", "ID"],
      [undefined, undefined],
      ["Area", "DESC"],
    ],
  ]);
  pick("Other", 2);
  editor.removeRow(rows()[0]!);
  ok();
  const { ml } = JSON.parse(requests[1]!.params.manipulationList);
  // The removed link comes first, then the changed one as an unlink and a new link. The untouched
  // row of "Gone" yields nothing, so that link stays.
  expect(ml.map(({ unlink, srcFormId, tgtAttrId }: any) => [unlink, srcFormId, tgtAttrId])).toEqual([
    [true, "DESC", "Area"],
    [true, "ID", "Area"],
    [false, "ID", "Other"],
  ]);
});

test("one side of a link is an ID", () => {
  const { candidates, rows, pick } = open();
  requests[0]!.answer([{ ats: candidates }]);
  pick("Area");
  const { linkFromForm, linkToForm, linkToAtt } = rows()[0]!;
  linkToForm.set("selectedIndex", 1);
  expect([linkFromForm.getSelectedItem().v, linkToAtt.getTarget()?.did]).toEqual(["ID", "Area"]);
  // DESC on this side turns the other side to ID and asks for new targets. Their arrival clears
  // the chosen one.
  linkFromForm.set("selectedIndex", 1);
  requests[1]!.answer([{ ats: [{ at: "Area", fms: [{ fm: "ID" }] }] }]);
  expect([linkToAtt.getTarget(), linkToAtt.selectedNode!.textContent]).toEqual([
    ...[undefined, expect.stringContaining("Select an attribute")],
  ]);
});

test("targets stand under the parts of their datasets that begin with them", () => {
  const hierarchy = (did: string, ...ids: string[]) => ({ did, n: did, att: ids.map((id) => attribute(id)) });
  const dimension = { did: "D", n: "D", hierarchies: [hierarchy("H1", "a", "b"), hierarchy("H2", "c")] };
  const targets = listTargets({ x: { did: "X", tables: [{ did: "T", n: "T", dimensions: [dimension] }] } });
  const entries = targets.map((v) => ({ n: v.did, v, tt: v.did }));
  // "a" opens T, D and H1, "b" opens nothing, and "c" opens H2 alone, as T and D are already known
  // from "b".
  const heads = entries.map((entry, index) => getNewGroups(entry, entries[index - 1]).map(({ n }) => n));
  expect([heads, targets[0]!.dsId]).toEqual([[["T", "D", "H1"], [], ["H2"]], "T"]);
});
