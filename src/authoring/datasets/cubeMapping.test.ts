/*
 * Checks the menu entries and editors that change how a cube's columns map to attributes, down to
 * the XML of each action. A fake `zorvApp` answers requests at once, so the tests run without
 * waiting, and `sent` records the tasks. The tests set `definition` before they open an editor or
 * confirm a mapping, because the fake hands it out as the server's answer. Expected actions are
 * compared whole, so their order and the order of the XML attributes count.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { MenuConfig } from "../../ui/menus/MenuConfig";
import { DatasetUnitMenuUtils as utils } from "./DatasetUnitMenuUtils";
import { confirmWarning, openEditor } from "./editor.fixture";

const form = (more?: object) => ({ fid: "F", fnm: "ID", idf: true, bftp: 3, ...more });
/**
 * Without forms of its own an attribute gets one plain form "F", which matches the `fmid` that
 * `fed` uses by default.
 */
const attribute = (did: string, ...fs: any[]) => ({ did, n: did, t: 12, fs: fs.length ? fs : [form()] });
/** A column of the table that feeds a form of the attribute. */
const fed = (atid: string, did: string, { geo = 0, time = 0, der = 0 } = {}, fmid = "F") => ({
  aimp: { atid },
  afmps: [{ fmid, geo, col: { oi: { did, def: { dicl: { time, der } } } } }],
});

let definition: object;
let sent: string[];
// Assigned anew for each test, so that requests of one don't count in the next.
beforeEach(() => {
  sent = [];
  (globalThis as any).zorvApp = {
    serverRequest({ taskId }: any, { success }: any) {
      sent.push(taskId);
      success(taskId === "duplicateReportInstance" ? { msgid: "C" } : definition);
    },
  };
});

/** The menu's entries, and the candidates that the first one offers. */
function openMenu(dataset: object, unit: any, others = 1, callback = vi.fn()) {
  // Succeeds at once, so the follow-up actions reach `callback` within the same click.
  const submitUpdates = vi.fn((_actions: any[], { success }: any) => success());
  // The spread array gives the further datasets the keys "0", "1" and so on; with `others` 0 only
  // "D" is left and linking has no target.
  const datasets = { D: { did: "D", ...dataset }, ...Array.from({ length: others }, () => ({})) };
  const menu = new MenuConfig();
  utils.getAttributeLinkMenu(menu, unit, "D", { datasets, getDataService: () => ({ submitUpdates }) }, callback);
  const entries = menu.menus.map(({ n }) => n);
  // A function, because the first entry isn't the mapping one in every case and opening it builds
  // the editor.
  const list = () => openEditor(menu.menus[0]!.fn()).contents[0].children[0];
  return { entries, list, submitUpdates, callback };
}

const holding = (did: string, ...ids: string[]) => ({ did, attRefs: ids.map((id) => ({ did: id })) });
const tables = [holding("T1", "A"), holding("T2", "B", "C", "E")];
/**
 * The labels come out as the default texts in brackets.
 */
const [join, link] = ["[Map Attributes]", "[Link to Other Dataset...]"];

test("attributes of a cube's tables can be mapped onto each other where their roles allow it", () => {
  // Time role 1 fits B, which has none, but not C with role 2. E is hidden, and G has the role -1,
  // which rules it out.
  const a = attribute("A", form({ ftr: 1 }));
  const att = [
    a,
    attribute("B"),
    attribute("C", form({ ftr: 2 })),
    { ...attribute("E"), hide: true },
    attribute("G", form({ fgr: -1 })),
  ];
  const cube = { st: 779, tables, att };
  // In order: both entries; no second dataset; `hcs` set; another subtype; and a single table with
  // `art` 2, which loses both entries.
  expect([
    openMenu(cube, a).entries,
    openMenu(cube, a, 0).entries,
    openMenu({ ...cube, hcs: true }, a).entries,
    openMenu({ ...cube, st: 768 }, a).entries,
    openMenu({ ...cube, tables: [tables[0]] }, { ...a, art: 2 }).entries,
  ]).toEqual([[join, link], [join], [link], [link], []]);
  expect(
    openMenu(cube, a)
      .list()
      .items.map(({ did }: any) => did),
  ).toEqual(["B"]);
});

test("a mapping makes the columns alike and says so to the server", () => {
  const country = 1 << 28;
  const state = 1 << 29;
  // Each side has a role and a derived flag that the other lacks, so both columns have to change.
  // The "<" in the id shows that the XML is escaped.
  definition = {
    datap: [
      { tbid: "T1", maps: { amps: [fed("A", "a<", { geo: 2, der: country })] } },
      { tbid: "T2", maps: { amps: [fed("B", "b", { time: 4, der: state })] } },
    ],
  };
  const att = [attribute("A"), attribute("B")];
  const { callback, list, submitUpdates } = openMenu({ st: 779, tables, att }, att[0]);
  list().domNode.querySelector(".item").click();
  // The click alone sends nothing; the requests wait for the warning to be confirmed.
  expect(sent).toEqual([]);
  confirmWarning();
  const action = (tbid: string, entry: string) => ({
    act: "changeOLVAMapping",
    tbid,
    dsid: "D",
    mapping: `<mpcs><mpc ${entry} /></mpcs>`,
  });
  // A is in one table, so there is one update, and it carries `fg`.
  expect(submitUpdates.mock.lastCall![0]).toEqual([action("T1", 'did="a&lt;" oid="B" fg="1"')]);
  // The source gets timerole 4 and the target georole 2; both get the two flags joined, 268435456
  // + 536870912 = 805306368. The plain mapping comes last.
  expect(callback.mock.calls).toEqual([
    [
      [
        action("T1", `did="a&lt;" timerole="4" drvflg="${country | state}"`),
        action("T2", `did="b" georole="2" drvflg="${country | state}"`),
        action("T1", 'did="a&lt;" oid="B"'),
      ],
    ],
  ]);
});

test("a form gets the role of a place, and attributes for the places around it", () => {
  const callback = vi.fn();
  const open = (unit: any, skipWarning = true) =>
    openEditor(utils.getMarkGeoRoleEditorCfg({}, unit, "D", skipWarning, [{ did: "T1" }, { did: "T2" }], callback));
  // Visibility of the first eight parts as digits: "00011000" means that only the fourth and fifth
  // show.
  const shown = (contents: any[]) =>
    contents
      .slice(0, 8)
      .map(({ visible }) => Number(visible))
      .join("");
  // Only T1 maps the attribute, so no action is expected for T2 although it is passed along. The
  // second form "N" has its own column, "name".
  definition = {
    datap: [
      {
        tbid: "T1",
        maps: { amps: [{ ...fed("A", "id"), afmps: [...fed("A", "id").afmps, ...fed("A", "name", {}, "N").afmps] }] },
      },
    ],
  };

  const plain = open(attribute("A"));
  expect([plain.contents[4].items.length, shown(plain.contents)]).toEqual([11, "00011000"]);
  // Pressing OK without a new role reports nothing.
  plain.press();
  expect([sent.length, callback.mock.calls.length]).toEqual([2, 0]);

  const zip = open(attribute("A"), false);
  // Role 8 brings up the list of places around it, with three to choose from.
  zip.contents[4].selectItemByField("v", 8);
  expect([zip.contents[7].items.map(({ n }: any) => n), shown(zip.contents)]).toEqual([
    ["[Country]", "[State]", "[City]"],
    "00011111",
  ]);
  // Country and City, which become bits 28 and 30 in `drvflg`.
  zip.contents[7].addSelect([0, 2]);
  zip.press();
  expect(callback).not.toHaveBeenCalled();
  confirmWarning();
  const mapping = (tbid: string, xml: string) => ({ act: "changeOLVAMapping", tbid, dsid: "D", mapping: xml });
  const flags = (1 << 28) | (1 << 30);
  expect(callback.mock.lastCall).toEqual([
    [mapping("T1", `<mpcs><mpc did="id" n="ID" georole="8" drvflg="${flags}" /></mpcs>`)],
    false,
  ]);

  // The role moves to another form, and the attributes derived from the first one go.
  const two = open(attribute("A", form({ fgr: 2, der: 1 << 28 }), form({ fid: "N", fnm: "Name", idf: false })));
  // The existing flag, bit 28, preselects the first place. The first three parts, hidden for a
  // single form, show now that there are two.
  expect([two.contents[7].selectedIndices, shown(two.contents)]).toEqual([{ 0: true }, "11111111"]);
  two.contents[1].set("selectedIndex", 1);
  // The second form is offered 9 roles, where the plain ID form had 11.
  expect(two.contents[4].items.length).toBe(9);
  two.contents[4].selectItemByField("v", 3);
  two.press();
  // Both columns go into one mapping: the old form is reset to role 0 without flags, and the new
  // one gets role 3.
  expect(callback.mock.lastCall).toEqual([
    [
      mapping(
        "T1",
        '<mpcs><mpc did="id" n="ID" georole="0" drvflg="0" /><mpc did="name" n="Name" georole="3" drvflg="0" /></mpcs>',
      ),
    ],
    true,
  ]);
  // A form with the role -1 gets no editor at all.
  expect(utils.getMarkGeoRoleEditorCfg({}, attribute("A", form({ fgr: -1 })), "D", true, [], callback)).toBeNull();
});
