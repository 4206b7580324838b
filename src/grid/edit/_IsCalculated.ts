/**
 * The server calculates with the edits of a grid (`txar`). For that the grid asks for its rows again, and they may come in
 * another order, or be others. Its rows come in blocks, and `state` of a block's data says what the server has in their place:
 *
 * - nothing: the same rows. An edit names its row by the number.
 * - "awaited": a calculation has begun, and the rows were asked for anew. Edits wait until they come. When none come, since the
 *   network has gone for one, the page keeps the rows, with sums that lack the edits. Should the server have gone on all the same,
 *   `DocChoices` leads it back before it gets another edit.
 * - "moved": others may stand there by now. Edits and marks wait for rows with their goods.
 *
 * When other rows have come for one block, all that have a state leave `dataBlocks`, and come anew when people scroll there. (The
 * first ones stay in `gridData`: the next rendering begins with them, and with a calculation.)
 *
 * While people are in a field, or go from one control to the next, the rows stay as they are: others that have come wait. A finger
 * that was on its way when they come meets none of them.
 */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { ServerError } from "../../host/request";
import { ACTION, type GridData } from "../../models/gridData";
import { css } from "../../widgets/css";
import type { XtabNode } from "../base/Xtab";
import type { BlockMemo } from "../base/XtabRows";
import { type Cell, CONTENT, styleOf } from "../rows/cell";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { highlight } from "../zone/cellLook";
import { writePlace } from "./_HasCellControls";
import type { _KeepsDrafts } from "./_KeepsDrafts";
import { describe, findNewValues, holdsSame, type NewValue, orderOf, VALUE } from "./sameRows";

/** Milliseconds until the grid looks again whether people are done with a control. */
const PAUSE = 50;

export const _IsCalculated = defineMixin(
  "zorvquib._IsCalculated",
  <S extends Class<Mixed<typeof _KeepsDrafts>>>(Super: S) =>
    class extends Super {
      txar = false;
      /** It has asked for its rows anew, and waits for the first of them. */
      recalculating = false;
      /** The number of the last calculation. Answers to an earlier one come too late. */
      calculation = 0;
      /** What the server has calculated lacks edits, and nobody knows when it will have them. */
      hasOldSums = false;
      /** It has once got its rows in another order. */
      private movesRows = false;
      /** Rows that have come, and wait until people have left the control that they are in. */
      private waitingRows?: [node: { data: GridData }, memo: BlockMemo][] | undefined;

      // For who keeps something by the numbers of rows

      /** These rows have come. */
      protected rowsCame(_data: GridData): void {}

      // Life

      override update(node: XtabNode): boolean {
        if (this.recalculating && this.hasRendered) {
          // They have come with the answer for another unit, and don't wait.
          const rows = node.data as GridData;
          super.finishMovedRows(rows);
          this.txModel?.checkRows?.(this, rows);
        }
        const result = super.update(node);
        const { gridData: data } = this;
        if (!data || data.eg != null) return result;
        // As it came: the grid writes into it.
        if (this.defn?.txi?.txar) describe(data);
        // A list without blocks is one.
        const rows = data.gvs?.items?.length ?? 0;
        data.rw ??= { row: { bb: 1, bc: rows, tc: rows }, col: { bb: -1, bc: -1, tc: 0 } };
        return result;
      }

      /** Its rows come, go and move with what people enter. What they have chosen stays the same. */
      protected override nameContent(data: GridData): void {
        super.nameContent(data);
        const { choices } = this.txModel ?? {};
        if (this.txar && choices) this.listing = JSON.stringify([data.k, data.choice, choices.sorts.get(this.k)]);
      }

      override preBuildRendering(): boolean | void {
        this.txar = !!this.defn?.txi?.txar;
        const blocks = (this.dataBlocks ?? []).map((block) => (block?.state === "moved" ? undefined : block));
        // The first rows show, whatever has become of them.
        if (this.gridData) blocks[0] = this.gridData;
        this.dataBlocks = blocks;
        if (this.recalculating || blocks.some((block) => block?.state)) {
          // Those in view may have been the only ones to come.
          this.recalculating = false;
          this.later("autoRefresh", { name: "calculateAgain" });
        }
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        this.markOutdated(this.hasOldSums);
        return super.postBuildRendering();
      }

      override unrender(keepDom?: boolean): void {
        super.unrender(keepDom);
        // The rows that are on their way belong to this rendering.
        if (this.recalculating) this.calculation++;
        if (this.waitingRows) this.loseAwaited();
        this.waitingRows = undefined;
      }

      private forBodyZones(act: (zone: AndroidXtabZone) => void): void {
        for (const name of ["_BL", "_BR"] as const) if (this.zones?.[name]) act(this.zones[name]);
      }

      // Blocks of rows

      protected blockAt(row: number): number {
        return Math.floor(row / (this.rw?.row?.bc || Number.POSITIVE_INFINITY));
      }

      /** Whether the server has the same rows there. */
      private hasBlock(blockNum: number): boolean {
        const block = this.dataBlocks?.[blockNum];
        return !!block && block.state !== "moved" && !(block.state === "awaited" && this.recalculating);
      }

      /** Whether an edit of the row with that number has to wait for rows. */
      awaitsRow(row?: number): boolean {
        return this.txar && !!this.rw?.row?.bc && !Number.isNaN(Number(row)) && !this.hasBlock(this.blockAt(row!));
      }

      /** Rows of a calculation wait for people, and so does what they have begun there. */
      override finishMovedRows(data: GridData, isFurther?: boolean): void {
        if (!this.recalculating || !this.isInUse()) super.finishMovedRows(data, isFurther);
      }

      /** Has those goods looked for in the nearest block that isn't there. When they aren't in that, the next one follows. */
      fetchAwaited(): void {
        const { bc = 0, tc = 0 } = this.rw?.row ?? {};
        if (!bc || this.recalculating) return;
        const missing = Array.from({ length: Math.ceil(tc / bc) }, (_, at) => at).filter((at) => !this.hasBlock(at));
        const row = missing.length ? this.txModel?.findAwaited?.(this) : undefined;
        if (row === undefined) return;
        const distance = (at: number) => Math.abs(at + 0.5 - row / bc);
        const [nearest] = missing.sort((a, b) => distance(a) - distance(b));
        if (nearest !== undefined) this.valuesCPList?.[nearest]?.download();
      }

      /**
       * The rows stay while people are in one of them, and the server would have them in another order. When it has to be led back to
       * them first, the page would be covered, which nobody has asked for.
       */
      get keepsRows(): boolean {
        return (this.movesRows || this.txModel?.isAtRows === false) && this.isInUse();
      }

      // The beginning

      /** Fetches the rows again. The request brings the edits to the server. */
      autoRefresh(): void {
        this.calculation++;
        this.recalculating = true;
        for (const block of this.dataBlocks ?? []) if (block) block.state ??= "awaited";
        this.forBodyZones((zone) => zone.invalidAllPages(true));
        this.rhsCP?.invalid();
        this.valuesCP?.invalid();
        this.freeZones();
        css.addClass(this._STATUS, "recalculate");
        this.scrollAfterRefresh();
        // At once: the next edit of these rows would have to wait for the answer.
        this.forBodyZones((zone) => zone.renderStep());
      }

      protected scrollAfterRefresh(): void {
        this.zones?._BR?.onscroll(true);
      }

      override closeDownloadStatus(): void {
        super.closeDownloadStatus();
        css.removeClass(this._STATUS, "recalculate");
      }

      /** A calculation is one request: its answer tells whether it has failed. Further blocks are asked for after that. */
      override download(blockNum: number): void {
        if (!this.recalculating || !this.awaitsBlock(blockNum)) super.download(blockNum);
        else for (const provider of this.providersOf(blockNum)) provider.isDownloading = false;
      }

      protected override newMemo(blockNum: number): BlockMemo {
        return { ...super.newMemo(blockNum), calculation: this.calculation };
      }

      /** Rows that were asked for before the last calculation don't know of the edits. */
      private isLate(memo?: BlockMemo): boolean {
        return memo?.calculation < this.calculation;
      }

      // Its rows

      override dataDownloaded(node: { data: GridData }, memo: BlockMemo): void {
        if (this.isLate(memo)) {
          this.loseAwaited();
          // A later calculation has failed meanwhile: nobody would ask for the rows.
          const isLost = !this.recalculating && this.dataBlocks?.some((block) => block?.state);
          if (isLost) this.later("autoRefresh", { name: "calculateAgain" });
        } else if (!this.txar) this.takeRows(node, memo);
        else if (!this.takeValues(node.data, memo)) {
          // The block was here before: the controls in its rows end.
          memo.recalculating = this.recalculating || !!this.dataBlocks?.[memo.blockNum ?? 0];
          // A tap on a control that goes would mean nothing, and so would a key.
          if (memo.recalculating && this.isInUse()) this.hold(node, memo);
          else this.takeOtherRows(node, memo);
        }
        this.fetchAwaited();
      }

      private hold(node: { data: GridData }, memo: BlockMemo): void {
        this.waitingRows = [...(this.waitingRows ?? []), [node, memo]];
        // The server is ready, and people may take their time.
        this.closeDownloadStatus();
        css.removeClass(this.maskNode, "wait");
        const take = () => {
          if (this.isInUse()) this.later(take, { after: PAUSE, name: "takeRows" });
          else this.finishInput();
        };
        take();
      }

      /** Then the rows that have waited take their place. */
      override finishInput(): void {
        super.finishInput();
        const { waitingRows } = this;
        if (!waitingRows) return;
        this.waitingRows = undefined;
        for (const [node, memo] of waitingRows) {
          if (this.isLate(memo)) {
            this.loseAwaited();
            continue;
          }
          this.txModel?.checkRows?.(this, node.data);
          this.takeOtherRows(node, memo);
        }
        // What was entered meanwhile had to wait. A request that is about to go takes it along.
        this.fetchAwaited();
        this.later(() => this.txModel?.calculate?.());
      }

      private takeRows(node: { data: GridData }, memo: BlockMemo): void {
        super.dataDownloaded(node, memo);
        this.rowsCame(node.data);
      }

      /** The server has calculated: what was asked for anew, and isn't in these data, may be in another order by now. */
      private loseAwaited(): void {
        for (const block of this.dataBlocks ?? []) if (block?.state) block.state = "moved";
      }

      /** Writes only what the server has calculated, and leaves the controls, where the rows are those on the page. */
      private takeValues(data: GridData, memo: BlockMemo): boolean {
        describe(data);
        const { blockNum = 0 } = memo;
        const held = this.dataBlocks?.[blockNum];
        const values = held && findNewValues(held, data);
        const isEdited = ({ at }: Cell) => !!(Number(at) & ACTION.input);
        const isUnderWay = ({ _ei }: Cell, { rv, v }: Cell) =>
          !!this.txModel?.getEditUnderWay?.(this, writePlace(this.kc[_ei as number]), rv ?? v);
        const isKnown = (one: NewValue) => !isEdited(one.cell) || holdsSame(one) || isUnderWay(one.cell, one.next);
        if (!values?.every(isKnown)) return false;

        memo.recalculating = this.recalculating;
        this.loseAwaited();
        held!.state = undefined;
        for (const provider of this.providersOf(blockNum)) provider.revalidate();
        const changed: HTMLElement[] = [];
        for (const one of values) {
          const { cell, next } = one;
          // What people have entered since stays, though it may be the same number, as "07" is after "7".
          if (isEdited(cell) && isUnderWay(cell, next)) continue;
          const hadOther = !isEdited(cell) && !!cell.v && cell.v !== next.v;
          const td = this.writeValue(cell, next, styleOf(held!, cell), styleOf(data, next));
          if (td && hadOther) changed.push(td);
        }
        this.rowsCame(data);
        this.recalculating = false;
        this.markOutdated(false);
        this.showRows();
        highlight(changed);
        return true;
      }

      private writeValue(cell: Cell, next: Cell, before: string, style: string): HTMLElement | undefined {
        const index = cell._ei as number;
        const zone = this.zoneOf(index);
        const td = zone?.getNodeByPosition(zone.posMap[index]!);
        // Providers add classes to those of the data.
        const css = cell.css?.replace(before, style);
        const value = Object.fromEntries(VALUE.map((name) => [name, (next as Record<string, unknown>)[name]]));
        // Rows that nobody has seen so far have no cells on the page.
        for (const one of [cell, this.interactiveCellsArray![index] ?? cell]) Object.assign(one, value, { css });
        if (!td) return undefined;
        td.className = td.className.replace(before, style);
        // A control that stands in its cell stays, and so does a preview, which may be under a finger.
        const control = this.controlOf(index);
        const place: Element | null | undefined = control ? control.previewText : td;
        if (place) place.innerHTML = zone!.buildContent(cell).content;
        return td;
      }

      /** The zones show the rows that they hold, which may have got their controls or other heights only now. */
      private showRows(): void {
        this.forBodyZones((zone) => {
          zone._needsCleanup = true;
          zone.dataDownloaded();
        });
        this.zones?._BR?.pageStatus?.forEach(({ filled }, page) => {
          if (filled) this.levelPage(page);
        });
      }

      /** Rows that the page hasn't had, or others than it had there. */
      private takeOtherRows(node: { data: GridData }, memo: BlockMemo): void {
        const { data } = node;
        const { recalculating: isCalculated, blockNum = 0 } = memo;
        const held = isCalculated ? this.dataBlocks?.[blockNum] : undefined;
        const isMoved = !!held && orderOf(held) !== orderOf(data);
        this.movesRows ||= isMoved;
        // Further rows may come into view with those that have moved.
        const places = isMoved || this.isLater("takeTouches") ? this.findPlaces() : undefined;
        if (isCalculated) this.endRows();
        keepColumns(this.gridData!, data);
        if (!blockNum) this.takeFirstRows(data);
        if (data.eg) {
          this.refresh();
          return;
        }
        const { tc } = data.rw?.row ?? {};
        if (tc !== undefined && tc !== this.rw?.row?.tc) this.changeLength(tc);
        if (isCalculated) this.pointHeadersAt(data);
        this.takeRows(node, memo);
        // At once: the controls in the old rows have ended, and the next calculation may ask for all rows anew.
        this.forBodyZones((zone) => zone.renderStep());
        if (places) this.refuseTouches(places);
      }

      /** The server filters by what was entered: the list has other blocks by now. */
      private changeLength(tc: number): void {
        const { gridData } = this;
        gridData!.rw!.row!.tc = tc;
        this.refresh();
        this.goToPlace();
        if (gridData!.state !== "moved") return;
        // It was drawn with the first rows from before. Those in view are about to come, and others when people scroll there.
        this.stopLater("calculateAgain");
        for (const provider of this.providersOf(0)) provider.invalid();
        this.endRows();
      }

      /** The rows on the page end, with their controls, and so do the blocks that are in another order by now. */
      private endRows(): void {
        this.forBodyZones((zone) => zone.invalidAllPages());
        this.keepDrafts();
        const cells = (this.interactiveCellsArray = this.newCellList());
        // Blocks whose rows were the same are written from the cells that they have.
        for (const provider of [...this.rhsCPList!, ...this.valuesCPList!]) provider.interactiveCellsArray = cells;
        this.kc = {};
        this.startAfresh();
        this.dataBlocks = (this.dataBlocks ?? []).map((block) => (block?.state ? undefined : block));
        // Another grid may be made of them.
        if (!this.dataBlocks[0]) this.gridData!.state = "moved";
        this.recalculating = false;
        this.markOutdated(false);
      }

      private takeFirstRows(data: GridData): void {
        const { dataBlocks } = this;
        this.set("gridData", data);
        // For other data, the first ones would be all.
        this.dataBlocks = dataBlocks;
        this.choice = data.choice;
        // People keep their place although the first rows are others.
        this.nameContent(data);
        // The layout may be built anew from what the document holds.
        if (this.node) this.node.data = data;
      }

      private pointHeadersAt(data: GridData): void {
        const cells = this.interactiveCellsArray!;
        const { titlesCP, chsCP, zones } = this;
        // A list with other blocks has been drawn anew, and the box that marks all has its control.
        if (titlesCP?.interactiveCellsArray === cells) return;
        if (titlesCP) this.initCP(data, cells, CONTENT.titles, undefined, undefined, undefined, titlesCP).initContent();
        if (chsCP) this.getColumnHeadersCP(data, chsCP).initContent();
        for (const name of ["_TR", "_TL"] as const) zones?.[name]?.refresh();
      }

      // Its failure

      /** The cells keep their values, and the edits go with the next request. */
      override dataDownloadErr(failure?: ServerError | null, memo?: BlockMemo): void {
        if (this.isLate(memo)) return;
        super.dataDownloadErr(failure, memo);
        if (!this.txar || !this.recalculating) return;
        this.recalculating = false;
        const blocks = this.dataBlocks ?? [];
        blocks.forEach((block, at) => {
          if (block && block.state !== "moved") for (const provider of this.providersOf(at)) provider.revalidate();
        });
        css.removeClass(this._STATUS, "recalculate");
        this.showRows();
        // What has failed is asked for again when people do something.
        this.freeZones(false);
        for (const block of blocks) if (block && block.state !== "moved") this.txModel?.checkRows?.(this, block);
        this.markOutdated();
      }

      /** Whether what the server has calculated doesn't match the edits beside it. */
      markOutdated(isOutdated = true): void {
        this.hasOldSums = isOutdated;
        const isOld = isOutdated || (this.txar && !!this.txModel?.showsSubmitted?.(this));
        css.toggleClass(this.domNode, "outdated", isOld);
      }
    },
);

/** Other texts may ask for other columns, but those on the page stay, and the titles must stand above them. */
function keepColumns(before: GridData, data: GridData): void {
  const blocksOf = ({ gts, ghs, gvs }: GridData) => [gts, ghs?.rhs, ghs?.chs, gvs];
  const old = blocksOf(before);
  data.vp = before.vp;
  for (const [at, block] of blocksOf(data).entries()) {
    const { show, cws } = old[at] ?? {};
    if (block && old[at]) block.show = show;
    if (block?.cws && block.cws.length === cws?.length) block.cws = cws;
  }
}
