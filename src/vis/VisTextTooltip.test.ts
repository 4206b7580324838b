import { expect, test } from "vitest";
import { VisTextTooltip } from "./VisTextTooltip";

test("a text that was cut short is shown whole beside its cell", () => {
  document.body.innerHTML =
    `<div style="position:absolute;left:50px;top:60px;width:400px;height:300px">` +
    `<b style="position:absolute;left:10px;top:100px;width:80px;height:20px">&lt;i&gt;Revenue</b><i></i></div>`;
  const boundary = document.body.firstChild as HTMLElement;
  const anchor = boundary.firstChild as HTMLElement;
  const tooltip = new VisTextTooltip({ placeholder: boundary.lastChild, boundary });
  tooltip.render();
  for (const node of [tooltip.infoNode!, tooltip.tipNode!]) node.style.position = "absolute";
  Object.assign(tooltip.infoNode!.style, { width: "100px", height: "40px" });
  tooltip.toggle(false);
  expect(tooltip.domNode!.style.display).toBe("none");
  tooltip.updateContent(anchor, "title");
  expect([tooltip.infoNode!.textContent, tooltip.touchAreaType]).toEqual(["<i>Revenue", "title"]);
  const cell = anchor.getBoundingClientRect();
  const box = tooltip.infoNode!.getBoundingClientRect();
  expect(box.left).toBeCloseTo(cell.right - tooltip.anchorOffset, 0);
  expect(box.top + box.height / 2).toBeCloseTo(cell.top + cell.height / 2, 0);
  anchor.style.left = "300px";
  tooltip.updateContent(anchor, "content", "Costs");
  expect(tooltip.infoNode!.textContent).toBe("Costs");
  expect(tooltip.infoNode!.getBoundingClientRect().right).toBeLessThanOrEqual(anchor.getBoundingClientRect().left + 1);
  tooltip.destroy();
  document.body.innerHTML = "";
});
