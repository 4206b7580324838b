/** Stands for a visualization that has no objects yet: a picture, its name and what to add. */

import { scriptClass } from "../core/classes";
import { desc, fillPlaces } from "../core/locale/descriptors";
import { Container } from "../widgets/Container";
import { slot } from "../widgets/slot";

const span = (name: string) => `<div class="ghost-vis-txt-${name}">`;
const ATTRIBUTES = span("attr");
const TIME = span("attr-time");
const METRICS = span("metric");
const END = "</div>";

/** The n-th place of a text is n marks long. */
const EITHER = [15187, "Add # or more ##attributes### and/or #### or more #####metrics######"] as const;
const BOTH = [15188, "Add # or more ##attributes### and #### or more #####metrics######"] as const;
const WITH_TIME = [
  15189,
  "Add # or more ##attributes### (including #### #####time attribute######) and ####### or more ########metrics#########",
] as const;
const METRICS_FIRST = [15190, "Add # or more ##metrics### and #### or more #####attributes######"] as const;

type Instruction = [text: readonly [id: number, text: string], ...values: (string | number)[]];
const needs = (attributes: number, metrics: number) => [attributes, ATTRIBUTES, END, metrics, METRICS, END];
const overTime: Instruction = [WITH_TIME, 1, ATTRIBUTES, END, 1, TIME, END, 1, METRICS, END];

const instructions = new Map<string, Instruction>([
  ["grid", [EITHER, ...needs(1, 1)]],
  ["heatmap", [EITHER, ...needs(1, 1)]],
  ["barchart", [BOTH, ...needs(1, 1)]],
  ["linechart", overTime],
  ["areachart", overTime],
  ["bubblechart", [METRICS_FIRST, 2, METRICS, END, 1, ATTRIBUTES, END]],
  ["piechart", [EITHER, ...needs(1, 1)]],
  ["combochart", [BOTH, ...needs(1, 2)]],
  ["network", [BOTH, ...needs(2, 1)]],
]);

@scriptClass("zorvquib.qx.ui.rw.GhostImageContainer")
export class GhostImageContainer extends Container {
  visName = "";
  /** Markup, see `getVisDesc`. */
  visDesc = "";
  override markupString =
    `<div id="{@id}" class="zorvquib-qx-ui-rw-GhostImageContainer {@cssClass}"><div class="zorvquib-ghostImgTableCell">` +
    `<div class="zorvquib-ghostImgDiv"><div class="ghost-vis-img"></div><div class="ghost-vis-name">{@en@visName}</div>` +
    `<div class="ghost-vis-desc">{@visDesc}</div></div></div></div>`;
  override markupSlots = {
    containerNode: slot(),
  };

  /** Says as markup what a visualization of that type needs. */
  static getVisDesc(type: string): string {
    const instruction = instructions.get(type);
    if (!instruction) return desc(11668, "Drag objects here.");
    const [[id, text], ...values] = instruction;
    return fillPlaces(desc(id, text), ...values);
  }
}
