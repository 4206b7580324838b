/**
 * A small visualization for tests, over the classes of the bundle in the page: a bar for each row of the grid data. A tap
 * on a bar selects, a tap on a name drills.
 */
import type { GridReader } from "../src/models/grid/GridReader";
import { ACTION } from "../src/models/gridData";
import { el } from "./phone/el";

/**
 * Read once at load, so the bundle must have run in the page before this script.
 */
const { zorvquib, VIS_LIST } = globalThis as any;
const { AndroidVis, VisUtility, _TouchGestures, qx, nativeandroid, declare } = zorvquib;

VIS_LIST.BarListStyle = { s: "VisualizationDataStyle", c: "BarList", bn: "interactivegrid" };

zorvquib.NativeBarList = declare(
  AndroidVis,
  [_TouchGestures, qx.ui.rw._HasVisSelections, nativeandroid._VisSelectionAndLinkDrillHelper],
  {
    scriptClass: "zorvquib.NativeBarList",
    markupString: `<div id="{@id}" style="position:absolute;overflow:auto;height:{@height}px;width:{@width}px"></div>`,
    title: "",

    initFromVisProps(this: any, properties?: { title?: string }) {
      this.title = properties?.title ?? "";
      // Kept for touchTap, which sends it along with a selection.
      this.k = this.model.k;
    },

    postBuildRendering(this: any) {
      const { eg } = this.model;
      if (eg) this.renderErrorMessage(eg);
      else {
        const heading = this.domNode.appendChild(el("h3"));
        // The heading is already in domNode here, as browsers compute no style for an element
        // outside the document.
        const font = VisUtility.getComputedFontStyle(heading);
        heading.textContent = VisUtility.truncateTextToLineWithWordWrap(this.title, font, this.getWidth(), 1);
        this.domNode.append(...this.makeBars());
      }
      // Reached after an error message too, so the inherited step isn't skipped.
      return this._super();
    },

    /** The innermost header of each row, and a bar as long as its first value. */
    makeBars(this: any): HTMLElement[] {
      const parser: GridReader = this.getDataParser();
      const rows = Array.from({ length: parser.getTotalRows() }, (_, row) => {
        const headers = parser.getRowHeaders(row);
        return { header: headers.getHeader(headers.size() - 1)!, value: parser.getMetricValue(row, 0) };
      });
      // The largest value fills the width: with 50 and 200 the bars get 25% and 100%. Without rows
      // this is -Infinity, but then no bar uses it.
      const longest = Math.max(...rows.map(({ value }) => Number(value.getRawValue())));
      return rows.map(({ header, value }, row) => {
        const bar = el("i", {}, value.getValue() ?? "");
        bar.style.cssText = `display:block;background:#9cc3e4;width:${(100 * Number(value.getRawValue())) / longest}%`;
        // Asked anew at each rendering, which is why touchTap renders again after a change.
        const isSelected = this.isAttSelected(header.t!.id, header.getElementId());
        if (isSelected) bar.style.background = "#2768a2";
        const line = el("p", { className: isSelected ? "selected" : "" }, el("b", {}, header.getName()), bar);
        // The way back from an element to its data: touchTap turns this into the row number again.
        line.dataset.row = String(row);
        return line;
      });
    },

    touchTap(this: any, { target }: { target: HTMLElement }) {
      // A tap may hit the name, the bar or the line around them; the heading has no such ancestor
      // and is ignored.
      const line = target.closest<HTMLElement>("[data-row]");
      if (!line) return;
      const headers = (this.getDataParser() as GridReader).getRowHeaders(Number(line.dataset.row));
      const { h: node, t: title } = headers.getHeader(headers.size() - 1)!;
      const element = title!.es![node.idx]!;
      // The name is the one `b` in a line. Drilling returns early and leaves the selection alone.
      if (target.tagName === "B") {
        this.performAction([{ ...node, _e: element, axis: 1, at: ACTION.drill, node }]);
        return;
      }
      const selected = { sc: title!.sc, eid: element.id };
      // If the action isn't accepted, the old selection stays as it is.
      if (!this.performAction([{ k: this.k, at: ACTION.selector, anchor: line, scObjList: [selected] }])) return;
      // Clearing first keeps one bar selected at a time; a second tap on the same bar leaves it
      // selected.
      this.clearSelections();
      this.addAttributeSelection(title!.id, element.id, element.n);
      this.endSelections();
      this.reRender();
    },

    getModelK(this: any): string {
      return this.model.k;
    },
  },
);
