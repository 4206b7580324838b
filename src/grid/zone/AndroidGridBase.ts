/** The table of the grids that the phone app shows: its pictures come by way of the app. */

import { scriptClass } from "../../core/classes";
import { pictureLimit, plainPixel } from "../../core/density";
import { page } from "../../host/page";
import type { Cell } from "../rows/cell";
import { ROW } from "../rows/rowTypes";
import { findPicture, type PictureSource, pictureAddress } from "./cellText";
import { type CellParts, GridTable } from "./GridTable";

/** Pixels beside a picture in its column. */
const BESIDE_PICTURE = 30 * plainPixel();

@scriptClass("zorvquib.AndroidGridBase")
export class AndroidGridBase extends GridTable {
  /** The data service, when the model has one already. */
  protected get pictures(): PictureSource | undefined {
    return this.parent?.controller?.model?.dataService;
  }

  override buildContent(cell: Cell): CellParts {
    const parts = super.buildContent(cell);
    const background = cell.css?.includes("iggroup") && this.parent?.gridData?.vp?.gb;
    // The group's own colour goes before that of the theme.
    if (/^[\da-f]{3,8}$/i.test(background || "")) {
      parts.style = `background-color:#${background} !important;${parts.style}`;
    }
    return parts;
  }

  protected override buildText(cell: Cell): string {
    // An edited cell may hold a number.
    const v = String(cell.v ?? "");
    if (v.includes("img") && page.zorvApp?.useBinaryFormat && this.pictures?.getImage) {
      cell.v = v.replace(/src="([^"]*)"/, (_, address) => `src="${this.pictures!.getImage!(address)}"`);
    }
    return super.buildText(cell);
  }

  protected override buildPicture(cell: Cell): CellParts {
    const address = pictureAddress(findPicture(cell.v ?? "", this.pictures));
    if (cell.rowType) return { style: "", content: this.buildStackedPicture(cell, address) };
    if (this.parent?.gridData?.lhv === 0) return { style: "", content: `<img src="${address}">` };
    const place = (cell.rs ?? 1) > 1 ? "top" : "center";
    // As large as the pictures that are elements.
    const picture = `-webkit-image-set(url('${address}') ${1 / plainPixel()}x)`;
    const style = `background-image:${picture};background-repeat:no-repeat;background-position:center ${place};`;
    return { style, content: "&nbsp;" };
  }

  /** A picture that keeps within its row and its column. */
  private buildStackedPicture({ rowType, colIdx }: Cell, address: string): string {
    const { cp, tdWidths } = this;
    const height = cp.getRowHeight(rowType);
    const isEdge = rowType === ROW.stackTop || rowType === ROW.stackBottomLast;
    const isKnown = isEdge || rowType === ROW.stackMiddle || rowType === ROW.stackBottom || rowType === ROW.single;
    const around = isEdge ? cp.getPadding(1) + cp.getPadding(3) : 2 * cp.getPadding(3);
    const room = isKnown ? Math.max(height - around, 0) : 0;
    const column = Number.parseInt(tdWidths[colIdx!]?.w ?? "", 10);
    const width = column > BESIDE_PICTURE ? column - BESIDE_PICTURE : 0;
    const line = height - 1;
    return (
      `<div class="hung"><div style="top:${-Math.trunc(height / 2)}px;height:${line}px;line-height:${line}px !important;">&nbsp;` +
      `<img style="max-height:${pictureLimit(room)};max-width:${pictureLimit(width)}" src="${address}"></div></div>`
    );
  }
}
