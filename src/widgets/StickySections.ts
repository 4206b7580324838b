/** The title of the section at the top of a scrolling list; the next section's first row pushes it out. */
import { scriptClass } from "../core/classes";
import { dom } from "./dom";
import { Widget } from "./Widget";

export interface SectionMove {
  /** Scroll offset along the list. */
  position: number;
  /** Offset at which the first row of the next section begins. */
  rowStart: number;
  isNextRowNewSection?: boolean;
  sectionName?: string;
}

@scriptClass("zorvquib.StickySections")
export class StickySections extends Widget {
  /** Markup. */
  declare currentSectionTitle: string;
  override markupString =
    `<div id="{@id}" style="{@cssText};overflow:hidden"><div class="zorvquib-StickySections {@cssClass}">{@currentSectionTitle}</div></div>`;

  get titleNode(): HTMLElement {
    return this.domNode!.firstChild as HTMLElement;
  }

  _oncurrentSectionTitleChange(): void {
    if (this.domNode) this.titleNode.innerHTML = this.currentSectionTitle;
  }

  /** The list calls it at every step of its scrolling. */
  onMove({ position, rowStart, isNextRowNewSection, sectionName }: SectionMove): void {
    const left = rowStart - position;
    const offset = isNextRowNewSection ? left - (left > 0 ? this.domNode!.offsetHeight + 1 : 0) : 0;
    dom.translate(this.titleNode, 0, offset, 0, "", true);
    if (sectionName && sectionName !== this.currentSectionTitle) this.set("currentSectionTitle", sectionName);
  }
}
