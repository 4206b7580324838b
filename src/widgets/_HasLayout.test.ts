import { expect, test } from "vitest";
import { mix, scriptClass } from "../core/classes";
import { _HasLayout, type LayoutConfig } from "./_HasLayout";
import { Box, HBox, Table } from "./boxes";
import { Label } from "./Label";

@scriptClass("test.Frame")
class Frame extends mix(Box, _HasLayout) {
  override markupString = `<div id="{@id}" style="{@cssText}"><div></div><div></div><div></div></div>`;
  override markupSlots: any = {
    titleNode: (): any => undefined,
    containerNode: (): any => undefined,
    sideNode: (): any => undefined,
  };
  override postBuildDom() {
    const [first, second, third] = this.domNode!.children as unknown as HTMLElement[];
    this.markupSlots = { titleNode: () => first, containerNode: () => second, sideNode: () => third };
  }
}

const show = <T extends { render(): unknown }>(widget: T): T => {
  document.body.innerHTML = `<div id="here"></div>`;
  (widget as any).placeholder = "here";
  widget.render();
  return widget;
};
const frame = (layoutConfig: LayoutConfig, children: object[], more?: object): any =>
  show(new Frame({ height: "400px", width: "500px", layoutConfig, children, ...more }));
const heights = (widget: any) => ["titleNode", "containerNode", "sideNode"].map((slot) => widget[slot].style.height);

test("the measured title leaves the rest to the body, slot by slot and child by child", () => {
  for (const xt of [true, false]) {
    const unseen = new Label({ slot: "titleNode", preBuildRendering: () => false });
    const title = new Label({ slot: "titleNode", text: "T", cssText: "height:30px" });
    const body = new Frame();
    const widget = frame({ xt, h: { titleNode: "auto", containerNode: "100%" }, w: { containerNode: "100%" } }, [
      unseen,
      title,
      body,
    ]);
    expect([body.height, body.width, heights(widget)[1]]).toEqual(["370px", "500px", "370px"]);
    title.domNode!.style.height = "50px";
    title.refresh();
    expect(body.height).toBe("370px");
    widget.setDimensions("300px");
    expect(body.height).toBe("270px");
    widget.destroy();
  }
});

test.each<[string, (bar: any) => void]>([
  ["by its owner", (bar) => bar.addChildren([new Label({ text: "T", cssText: "height:30px" })])],
  [
    "by itself",
    (bar) => {
      bar.domNode.innerHTML = `<p style="height:30px;margin:0"></p>`;
      bar.raiseEvent({ name: "renderComplete" });
    },
  ],
])("a toolbar that is filled later, %s, takes its height from the body", (_name, fill) => {
  const bar = new Box({ slot: "titleNode" });
  const body = new Frame();
  frame({ xt: true, h: { titleNode: "auto", containerNode: "100%" } }, [bar, body]);
  fill(bar);
  expect(body.height).toBe("370px");
});

test("fixed sizes come off before shares are taken, and a child may be smaller than its slot", () => {
  const inset = new Frame({ slot: "titleNode", getLayoutOffsets: () => ({ h: 2, w: 2 }) });
  const widget = frame(
    {
      xt: true,
      h: { titleNode: "56px", containerNode: "all" },
      w: { titleNode: "100px", containerNode: "33.9%", sideNode: "67%" },
    },
    [inset],
  );
  expect([inset.height, inset.width, heights(widget)[1]]).toEqual(["54px", "98px", "400px"]);
  expect([widget.containerNode.style.width, widget.sideNode.style.width]).toEqual(["132px", "268px"]);
  expect([widget.setDimensions("400.6px", "auto"), widget.setDimensions("300px", "auto")]).toEqual([false, true]);
  expect(heights(widget)[1]).toBe("300px");
});

test("a hidden widget is laid out when it shows, and its size text does not grow with each rendering", () => {
  const widget = frame({ xt: true, h: { containerNode: "100%" } }, [], { visible: false, cssText: "color:red;" });
  expect(heights(widget)[1]).toBe("");
  widget.set("visible", true);
  expect(heights(widget)[1]).toBe("400px");
  widget.refresh();
  expect(widget.cssText).toBe("color:red;height:400px;width:500px;");
  widget.cssText = "color:red";
  widget.refresh();
  expect(widget.cssText).toBe("color:red;height:400px;width:500px;");
});

test("rows and tables make the cells that their children need", () => {
  const row: any = show(new HBox({ cellCssClass: "c", children: [1, 2, 3].map((text) => new Label({ text })) }));
  row.removeAndDestroyChild(row.children[1]);
  row.addChildren([new Label({ text: 4 })]);
  const cells = [...row.domNode.rows[0].cells];
  expect(cells.map((cell: any) => cell.textContent)).toEqual(["1", "", "3", "4"]);
  expect(cells[0].className).toBe("zorvquib-HBox-cell c");

  const table: any = show(new Table({ rows: 2, cols: 2, children: [new Label({ slot: "1,0", text: "x" })] }));
  table.addChildren([new Label({ slot: "3,2", text: "y" })]);
  expect([...table.domNode.rows].map((r: any) => r.cells.length)).toEqual([2, 2, 0, 3]);
  expect([table["1,0"].textContent, table["3,2"].textContent]).toEqual(["x", "y"]);
});
