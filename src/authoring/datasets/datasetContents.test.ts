/*
 * Drives the menus and editors through DatasetUnitMenuUtils and checks the actions or models that
 * come out, not the widgets. Editors are opened and pressed by the fixture's openEditor, with a
 * mock as the receiver. The filter test replaces Editor's open method, so what reaches the editor
 * can be read from the mock's last call. The attribute region serves all three kinds of contents
 * and must not be changed by a test.
 */
import { expect, test, vi } from "vitest";
import { publish } from "../../core/root";
import { Editor } from "../../ui/dialogs/Editor";
import { DatasetUnitMenuUtils as utils } from "./DatasetUnitMenuUtils";
import { confirmWarning, openEditor } from "./editor.fixture";

const form = (fid: string) => ({ fid, fnm: fid, obf: true });
const region = { did: "R", n: "Region", t: 12, fs: [form("ID"), form("DESC")] };

test("the forms of an attribute in a grid change by one action", () => {
  const callback = vi.fn();
  const open = (...shown: string[]) => {
    // The title X belongs to another attribute and has no forms, so it must add nothing to those
    // on show.
    const titles = [{ id: "X" }, { id: "R", fs: shown.map((id) => ({ id })) }];
    const grid = { k: "G", model: { data: { gts: { row: titles }, lnm: 3 } } };
    return openEditor(utils.getDisplayFormsMenu(region, grid, { D: { att: [region] } }, callback));
  };
  const names = (v: string) => ({ act: "putProperties", prs: "Template Formatting", pr: "LongNames", v });
  // Pressed without a change, the menu still sends the style of names, as the text "3" although
  // the grid holds a number.
  open("ID").press();
  const partialRetrieval = { nodes: ["G"] };
  expect(callback.mock.lastCall).toEqual([
    [{ act: "updateTemplate", keyContext: "G", partialRetrieval, actions: [names("3")] }],
  ]);
  // One of them no longer exists.
  const { contents, press } = open("ID", "OLD");
  // DESC is selected before ID goes, because one form has to remain. The third call tries to
  // remove DESC too and has no effect: the expected actions still add it.
  contents[0].addSelect(1);
  contents[0].removeSelect(0);
  contents[0].removeSelect(1);
  contents[2].set("selectedIndex", 0);
  press();
  // OLD is not in the list, so the user can't deselect it; it is removed all the same. Removals
  // come before additions.
  expect(callback.mock.lastCall![0][0].actions).toEqual([
    { act: "removeForm", unitId: "R", attFormId: "ID" },
    { act: "removeForm", unitId: "R", attFormId: "OLD" },
    { act: "addForm", unitId: "R", attFormId: "DESC", unitPos: 0 },
    names("0"),
  ]);
});

test("objects go into the document's own dataset, which may have to be made", () => {
  const units = [region, { did: "M", t: 4 }];
  const actsFor = (datasets: any) => {
    const { actions, dsid } = utils.getCfgForAddUnitFromAllObject(units, datasets);
    // Joining turns missing members into empty texts, and trim removes what they leave behind
    // createDataset.
    return [dsid, ...actions.map(({ act, dsid: into, unitId }) => [act, into, unitId].join(" ").trim())];
  };
  const own = { did: "B", idd: true, att: [region] };
  // The id is the key in a record and did in an array. In the third case A holds R but lacks idd,
  // so both objects go into a new dataset.
  expect([{ A: {}, B: own }, [{ did: "A" }, own], { A: { att: [region] } }].map(actsFor)).toEqual([
    ["B", "addUnitToDataset B M"],
    ["B", "addUnitToDataset B M"],
    ["$GUID_141", "createDataset", "addUnitToDataset $GUID_141 R", "addUnitToDataset $GUID_141 M"],
  ]);

  const ran: string[] = [];
  const docModel = {
    getDatasetsUpdateCallback: () => ({ success: () => ran.push("shown"), failure: () => ran.push("failed") }),
    controller: { datasetsPanel: { set: (name: string, value: unknown) => ran.push(`${name} ${value}`) } },
  };
  const callbacks = utils.RefreshAndCloseAllObjectBrowserCallback([{ act: "createDataset" }], docModel);
  callbacks.success!({});
  callbacks.failure!({});
  utils.RefreshAndCloseAllObjectBrowserCallback([{ act: "addUnitToDataset" }], docModel).success!({});
  expect(ran).toEqual(["shown", "allObjectBrowserOpened false", "failed", "shown"]);
});

test("the filter of a dataset is edited as a copy, and only when the editor knows all of it", () => {
  const open = vi.fn();
  // The class has to be published before the first edit, which asks for it by this name.
  publish("zorvquib.fe.ReportFilterEditor", class extends Editor {} as any);
  vi.spyOn(Editor.prototype, "open").mockImplementation(function (this: any) {
    open(this.title, this.model.expr, this.model.targets.map(({ did }: any) => did).join());
  });
  const edit = (datasetFilter?: any) =>
    utils.getFilterEditor({
      datasetFilter,
      att: [region, { did: "D", t: 12, da: true }],
      mx: [
        { did: "M", t: 4 },
        { did: "U", t: 4, um: true },
      ],
      datasetName: "Sales $&",
      fnOk: vi.fn(),
    });
  // U is no target by itself because of um, but this filter uses it, so it stays on offer. D is
  // left out because of da.
  const filter = { et: 14, fn: 19, nds: [{ et: 10, m: { did: "U" } }] };
  const before = structuredClone(filter);
  edit(filter);
  // "$&" in the name must survive: as a plain replacement text it would turn into the "#" that it
  // replaces.
  expect(open.mock.lastCall).toEqual(["[Dataset Filter Sales $&]", expect.objectContaining({ et: 14 }), "R,M,U"]);
  expect(filter).toEqual(before);
  open.mockClear();
  // Each node sits below a plain parent, so the check has to descend. They fail by their type, by
  // having none, by a prompted value and by a prompt of their own.
  for (const node of [{ et: 15 }, { fn: 6 }, { et: 2, cs: [{ p: {} }] }, { et: 2, p: {} }]) {
    edit({ et: 14, nds: [node] });
    expect(open).not.toHaveBeenCalled();
  }
  // Confirming opens the editor without the old filter, so U is no longer a target.
  confirmWarning();
  expect(open.mock.lastCall).toEqual(["[Dataset Filter Sales $&]", undefined, "R,M"]);
});
