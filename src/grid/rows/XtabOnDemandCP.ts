/** Stands for a block of rows that is still on the server, and asks for it once. */
import { scriptClass } from "../../core/classes";
import { XtabCP } from "./XtabCP";

export interface BlockListener {
  onDemandDataReady?(provider: XtabOnDemandCP): void;
}

@scriptClass("zorvquib.XtabOnDemandCP")
export class XtabOnDemandCP extends XtabCP {
  /** 1 for the first block after the one that came with the grid. */
  blockNum = 0;
  listeners?: BlockListener[];

  override initContent(start?: number): void {
    if (start !== undefined) this.startIndexInContainer = start;
    this.isDownloaded = !!this.base;
    this.isDownloading = false;
    if (!this.base) return;
    super.initContent(this.startIndexInContainer);
    this.notifyListeners();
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

  addCPListener(listener: BlockListener): void {
    if (!this.listeners?.includes(listener)) this.listeners = [...(this.listeners ?? []), listener];
  }

  notifyListeners(): void {
    for (const listener of this.listeners ?? []) listener.onDemandDataReady?.(this);
  }
}
