import { type Class, defineMixin } from "../../core/classes";
import type { ServerError } from "../../host/request";
import type { GridData } from "../../models/gridData";
import type { ZoneName } from "../base/XtabLayout";
import type { BlockMemo, XtabRows } from "../base/XtabRows";
import type { XtabCP } from "../rows/XtabCP";
import { XtabVACP } from "../rows/XtabVACP";

interface FetchingWidget extends XtabRows {
  isDocXtab?: boolean;
  useSeamlessIncFetch?: boolean;
  endFetching?: boolean;
  _isDownloading?: boolean;
  setOffsets?(): void;
}

/**
 * Appends the next block of rows whenever a scroll ends on the last one. No class of the bundles has it: their grids fetch
 * the rows that come into view.
 */
export const _XtabSeamlessIncrementalFetch = defineMixin(
  "zorvquib._XtabSeamlessIncrementalFetch",
  <S extends Class<FetchingWidget>>(Super: S) =>
    class extends Super {
      override useSeamlessIncFetch = true;
      /** These rows come in another way. */
      override onDemandIF = false;
      /** Blocks appended so far, and the block asked for last. */
      currentPageNum = 0;
      loadingPageNum = 0;

      override preBuildRendering(): boolean | void {
        const result = super.preBuildRendering();
        if (this.useSeamlessIncFetch) {
          this.currentPageNum = this.loadingPageNum = 0;
          this._isDownloading = false;
          this.endFetching = !this.hasMoreRows(this.gridData);
        }
        return result;
      }

      hasMoreRows(data?: GridData): boolean {
        const { row, wsr = 0, wmr = 0, tr = 0 } = data?.rw ?? {};
        if (!this.isDocXtab) return wsr + wmr < tr;
        return !!row && row.bb + row.bc < row.tc;
      }

      onScrolledToLastRow(): void {
        if (!this.useSeamlessIncFetch || this.endFetching || this.loadingPageNum > this.currentPageNum) return;
        this.loadingPageNum = this.currentPageNum + 1;
        this.download(this.loadingPageNum);
      }

      override download(blockNum: number): void {
        this._isDownloading = true;
        for (const provider of [this.rhsCP, this.valuesCP]) if (provider) provider.isDownloading = true;
        super.download(blockNum);
      }

      override dataDownloaded(node: { data: GridData }, memo: BlockMemo): void {
        const { data } = node;
        const headers = this.initRowHeaders(data);
        this.rhsCP = this.aggregateCP(this.rhsCP!, headers, "_BL");
        this.valuesCP = this.aggregateCP(this.valuesCP!, this.initValues(data), "_BR");
        (this.dataBlocks ??= [])[memo.blockNum!] = data;
        const start = headers.startIndexInContainer;
        this.later(() => {
          for (const zone of [this.zones!._BL, this.zones!._BR]) {
            zone?.renderGrid(true, start, start + headers.rc - 1);
          }
          this.endFetching = !this.hasMoreRows(data);
          this.setOffsets?.();
          this.currentPageNum++;
          this._isDownloading = false;
        });
      }

      /** The next scroll to the last row asks again. */
      override dataDownloadErr(failure?: ServerError | null, memo?: BlockMemo): void {
        this.loadingPageNum = this.currentPageNum;
        this._isDownloading = false;
        super.dataDownloadErr(failure, memo);
      }

      /** Puts the rows below those that the zone has, and answers the provider of all. */
      aggregateCP(held: XtabCP, added: XtabCP, zoneName: ZoneName): XtabCP {
        const isStack = held instanceof XtabVACP;
        const all = isStack ? held : new XtabVACP({ cps: [held] });
        all.cps.push(added);
        const zone = this.zones![zoneName] ?? this.zones!._BR!;
        if (!isStack) replaceIn(zone, held, all);
        zone.cp.initContent();
        return all;
      }
    },
);

/** The zone's provider may be the changed one itself or hold it. */
function replaceIn(zone: { cp: any }, held: XtabCP, all: XtabCP): void {
  if (zone.cp === held) zone.cp = all;
  else zone.cp.cps = zone.cp.cps.map((cp: XtabCP) => (cp === held ? all : cp));
}
