/** Stands for a block of rows that is still on the server, and asks for it once. */
import { scriptClass } from "../../core/classes";
import { XtabCP } from "./XtabCP";

@scriptClass("zorvquib.XtabOnDemandCP")
export class XtabOnDemandCP extends XtabCP {
  /** 1 for the first block after the one that came with the grid. */
  blockNum = 0;

  override initContent(start?: number): void {
    if (start !== undefined) this.startIndexInContainer = start;
    this.isDownloaded = !!this.base;
    this.isDownloading = false;
    if (!this.base) return;
    super.initContent(this.startIndexInContainer);
  }

  override isDataAvailable(): boolean {
    return this.isDownloaded;
  }

  override download(): void {
    if (this.isDownloaded || this.isDownloading) return;
    this.isDownloading = true;
    this.dataSource?.download(this.blockNum);
  }

  override getAvailableRowsCount(): number {
    return this.isDownloaded ? this.rc : 0;
  }
}
