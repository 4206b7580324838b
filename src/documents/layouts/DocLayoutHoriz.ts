/** A layout in which sections can stand side by side. */
import { scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import type { UnitNode } from "../../models/document";
import { DocLayout } from "./DocLayout";
import { breaksRow, type Row } from "./rows";

/** Stands for the width of sections that are not there yet. */
const UNKNOWN_WIDTH = 10;

const subsectionsOf = ({ id }: UnitNode): any[] => all[id]?.children ?? [];

@scriptClass("zorvquib.DocLayoutHoriz")
export class DocLayoutHoriz extends DocLayout {
  override getHeight(): number {
    return this.containerNode?.offsetHeight ?? 0;
  }

  override getWidth(): number {
    return this.containerNode?.offsetWidth ?? 0;
  }

  /** A horizontal section gets a cell of its row. */
  override placeSection(section: any, row: Row): void {
    if (!row.isHorizontal) return;
    if (!row.element?.isConnected && row.element?.getRootNode() !== this.domNode!.getRootNode()) {
      row.element = newRow(this.containerNode!);
    }
    const cell = row.element!.insertCell();
    section.slot = `hi${this.rows.flatMap(({ sections }) => sections).findIndex(({ id }) => id === section.id)}`;
    this.addSlots({ [section.slot]: cell });
  }

  override resizeOrReposition(): void {
    super.resizeOrReposition();
    for (const { sections, isHorizontal } of this.rows)
      if (isHorizontal) equalizeHeights(sections.flatMap(subsectionsOf));
  }

  /** The widest row, up to the first section that is still to come. */
  override getLayoutMinWidth(): number {
    let widest = 0;
    let width = 0;
    for (const { sections, isHorizontal } of this.rows) {
      for (const section of sections) {
        if (!isHorizontal || section === sections[0] || breaksRow(section)) width = 0;
        const widths = subsectionsOf(section).map((one) => one.getWidth());
        if (!widths.length) return Math.max(widest, width + UNKNOWN_WIDTH);
        width += isHorizontal ? widths.reduce((sum, one) => sum + one, 0) : Math.max(...widths);
        widest = Math.max(widest, width);
      }
    }
    return widest;
  }
}

function newRow(container: HTMLElement): HTMLTableRowElement {
  const block = document.createElement("div");
  block.className = "zorvquib-DocLayout-HBox";
  const table = document.createElement("table");
  table.className = "zorvquib-DocLayout-HBox-HorizContainerTable";
  block.append(table);
  container.append(block);
  return table.insertRow();
}

/** The subsections of a row are as high as the highest one. */
function equalizeHeights(subsections: any[]): void {
  const height = Math.max(0, ...subsections.map(({ _fixedHeight }) => _fixedHeight ?? 0));
  if (!height) return;
  for (const subsection of subsections) {
    subsection._fixedHeight = height;
    if (subsection.domNode) subsection.domNode.style.height = `${height}px`;
  }
}
