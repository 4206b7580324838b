import { mix, scriptClass } from "../core/classes";
import { _IsAnchorable } from "../widgets/popup/_IsAnchorable";
import { slot } from "../widgets/slot";
import { Widget } from "../widgets/Widget";

const PLACE = "position:absolute;top:{@top}px;left:{@left}px;z-index:{@zIndex}";

/** Shows the whole text of a title or cell that had to be cut short, beside it. */
@scriptClass("zorvquib.VisTextTooltip")
export class VisTextTooltip extends mix(Widget, _IsAnchorable) {
  /** Place of the owner's boundary, in pixels. */
  override left: any = 0;
  override top: any = 0;
  zIndex = 10;
  override boundaryNodeName = "boundary";
  override popupNodeName = "infoNode";
  override baseTipClass = "zorvquib-vis-tip";
  override anchorOffset = 1;
  override anchorOrientation = "h";
  override tipNodeColor = "#ffffff";
  /** The element of the owner that holds the tooltip. */
  boundary?: HTMLElement;
  /** What was touched last: "title" or "content". */
  touchAreaType = "content";
  infoNode?: HTMLElement;
  tipNode?: HTMLElement;

  override markupString =
    `<div id="{@id}" class="{@cssClass}" style="${PLACE};{@cssText}">` +
    `<div class="zorvquib-vis-text-tooltip"></div><div class="zorvquib-vis-tip"></div></div>`;
  override markupSlots = {
    infoNode: slot(0),
    tipNode: slot(-1),
  };

  toggle(isShown: boolean): void {
    this.domNode!.style.display = isShown ? "block" : "none";
  }

  /** Shows the text, or that of the anchor, beside the anchor. */
  updateContent(anchor: HTMLElement, areaType: string, text?: string): void {
    this.fillContent(anchor, areaType, text);
    this.positionDialog();
  }

  fillContent(anchor: HTMLElement, areaType: string, text?: string): void {
    this.anchor = anchor;
    this.touchAreaType = areaType;
    this.infoNode!.textContent = text ?? anchor.textContent;
    this.toggle(true);
  }
}
