import { beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../../core/classes";
import { page } from "../../../host/page";
import { Container } from "../../../widgets/Container";
import { _HasDocLink } from "./_HasDocLink";
import { _HasDrillLinks } from "./_HasDrillLinks";
import { _HasRelativeUrls } from "./_HasRelativeUrls";

@scriptClass("test.Linked")
class Linked extends mix(Container, _HasDocLink, _HasDrillLinks) {
  override markupString = `<div id="{@id}" zorvAttach:click>text</div>`;
}

const model = { executeLink: vi.fn(), showInfoWin: vi.fn() };

function newLink(data: object, defn: object = {}, more: object = {}): Linked {
  const node = { data, defn };
  const unit = new Linked({ node, defn, model, placeholder: document.body.appendChild(document.createElement("i")) });
  Object.assign(unit, more);
  unit.update(node);
  unit.render();
  return unit;
}

beforeEach(() => {
  vi.useFakeTimers();
  page.zorvApp = { name: "zorvWeb" } as any;
  model.executeLink = vi.fn();
  model.showInfoWin = vi.fn();
});

const follow = (unit: Linked) => {
  unit.domNode!.click();
  vi.advanceTimersByTime(200);
};

test.each<[string, object, object, string | undefined]>([
  ["its address before its items", { url: "a" }, { url: "b", dl: { items: [{ url: "c" }] } }, "a"],
  [
    "its first item",
    {},
    {
      dl: {
        items: [
          { index: 2, url: "two" },
          { index: 1, url: "one" },
        ],
      },
    },
    "one",
  ],
  ["a report", { tid: "R", ttp: 3, tstp: 774 }, {}, "zorvWeb?evt=4001&reportID=R&reportViewMode=3&"],
  ["a plain document", { tid: "D", ttp: 55, tstp: "14080", tvmd: 8192 }, {}, "zorvWeb?evt=32001&documentID=D&"],
  ["a dashboard", { tid: "D", ttp: 55, tvmd: 2048 }, {}, "zorvWeb?evt=3140&documentID=D&"],
  ["another document", { tid: "D", ttp: 55, tvmd: 1 }, {}, "zorvWeb?evt=2048001&objectID=D&visMode=0&"],
  ["nothing: that is the id of a threshold", { tid: "T1" }, {}, undefined],
])("a link leads to %s", (_, data, defn, address) => {
  const unit = newLink(data, { ...defn, target: "_blank" });
  follow(unit);
  expect(model.executeLink.mock.calls).toEqual(address ? [[address, "_blank", unit]] : []);
  expect(unit.hasActiveLink()).toBe(!!address);
});

test("one link of the page is followed at a time, and one that fails or goes keeps no other from working", () => {
  const [first, second] = [newLink({ url: "1" }), newLink({ url: "2" })];
  first.domNode!.click();
  follow(second);
  expect(model.executeLink.mock.calls.map(([address]) => address)).toEqual(["1"]);
  first.domNode!.click();
  first.destroy();
  vi.advanceTimersByTime(200);
  model.executeLink.mockImplementationOnce(() => {
    throw new Error("offline");
  });
  expect(() => follow(second)).toThrow("offline");
  follow(second);
  expect(model.executeLink.mock.calls.map(([address]) => address)).toEqual(["1", "2", "2"]);
});

test("an address in the text of a link is followed alone", () => {
  const unit = newLink({ url: "a" });
  const address = unit.domNode!.appendChild(document.createElement("a"));
  address.href = "#b";
  address.click();
  follow(unit);
  address.click();
  vi.advanceTimersByTime(200);
  expect(model.executeLink.mock.calls.map(([url]) => url)).toEqual(["a"]);
});

test("a link that is off has one mask over it, also when it renders again, and goes nowhere", () => {
  const unit = newLink({}, { ifw: "stack" });
  const masks = () => unit.domNode!.querySelectorAll(".zorvquib-DocLinkMask").length;
  unit.setLinkEnabled(false);
  unit.setLinkEnabled(false);
  unit.refresh();
  follow(unit);
  expect([masks(), model.showInfoWin.mock.calls]).toEqual([1, []]);
  unit.setLinkEnabled(true);
  follow(unit);
  expect([masks(), model.showInfoWin.mock.calls]).toEqual([0, [["stack", unit.domNode, "v", true]]]);
});

test("links tell the layout that they are there", () => {
  const addLinkInfo = vi.fn();
  const unit = newLink({ url: "a" }, {}, { controller: { view: { getCurrentLayout: () => ({ addLinkInfo }) } } });
  expect(addLinkInfo).toHaveBeenCalledWith(unit.id, { url: "a", target: "", src: unit });
  expect(unit.domNode!.className).toBe("hasLink");
});

test("of items with one index that of the definition remains, with the target of all", () => {
  const dl = (...indexes: number[]) => ({ items: indexes.map((index) => ({ index, url: `${index}` })) });
  const unit = newLink({ dl: dl(2, 1) }, { dl: { ...dl(2), target: "w" } });
  expect(unit.drillLinkItems).toEqual([
    { index: 1, url: "1", target: "w" },
    { index: 2, url: "2", target: "w" },
  ]);
});

test("relative addresses become those of the project's server", () => {
  page.zorvApp = {
    getCurrentProjectId: () => "P",
    getConfiguration: () => ({ getHostUrlByProject: (project: string) => `https://${project}/` }),
  } as any;
  @scriptClass("test.Addressed")
  class Addressed extends _HasRelativeUrls(Container) {
    v = "";
    override relativeUrls = ["v"];
  }
  for (const [given, full] of [
    ["a.png", "https://P/a.png"],
    ["file://a.png", "file://a.png"],
    ["data:x", "data:x"],
    ["", ""],
  ]) {
    const unit = new Addressed({ v: given });
    unit.update();
    expect(unit.v).toBe(full);
  }
});
