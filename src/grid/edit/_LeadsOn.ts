/** Tab leads from one control to the next, row after row, also to rows that are still to be written or to come. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { GridSession } from "../base/session";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { keepTab, typeAhead } from "../zone/waitingField";
import type { EditedCell } from "./_HasCellControls";
import type { _MarksRows } from "./_MarksRows";
import { DICConfig } from "./controls/DICConfig";

export const _LeadsOn = defineMixin(
  "zorvquib._LeadsOn",
  <S extends Class<Mixed<typeof _MarksRows>>>(Super: S) =>
    class extends Super {
      /** Tab has led there. Otherwise the keyboard's "Next" did, which goes from field to field in the page. */
      private tabbedTo?: HTMLInputElement;

      override postBuildRendering(): boolean | void {
        this.domNode!.addEventListener("keydown", keepTab);
        return super.postBuildRendering();
      }

      /** To the next control that Tab reaches. The first one follows the last row, and not the last one that is here. */
      editNext(key: number): boolean {
        return this.leadOn(this.pageOf(key), key, true);
      }

      private pageOf(index: number): number {
        return this.zoneOf(index)?.posMap[index]?.page ?? 0;
      }

      /** Its pages hold all rows, also those of a list that has names alone. */
      private get rowZone(): AndroidXtabZone {
        return this.zones![this.hasRowsIn("_BR") ? "_BR" : "_BL"]!;
      }

      /** To the first control behind that cell of the page. */
      private leadOn(from: number, key: number, isTab: boolean): boolean {
        const cells: EditedCell[] = this.interactiveCellsArray ?? [];
        const zone = this.rowZone;
        const { length } = zone.pageStatus!;
        for (let step = 0; step <= length; step++) {
          const page = (from + step) % length;
          if (!zone.pageStatus![page]!.filled) {
            const field = zone.enterPage(page);
            if (isTab) this.tabbedTo = field;
            return true;
          }
          const end = step < length ? cells.length : key;
          for (let index = step ? 0 : key + 1; index < end; index++) {
            if (this.pageOf(index) === page && this.enter(index, isTab)) return true;
          }
        }
        return false;
      }

      private enter(index: number, isTab: boolean): boolean {
        const cell: EditedCell = this.interactiveCellsArray![index];
        const group = this.dicGroupMap[this.groupKeyOf(cell)];
        // Of the columns that share a place one is on show.
        if (!group?.groupMembers[index] || !this.nm[index]?.offsetWidth || !this.canOpen(cell, group)) return false;
        if (!(isTab ? DICConfig.isKeyNavigable(group.dic) : group.showByDefault)) return false;
        // Without a focus whatever is typed would be lost.
        if (group.showByDefault && !group.widgetsMap[index]?.focus) return false;
        if (group.showByDefault) group.widgetsMap[index].focus();
        else {
          group.showPopupDIC(index);
          this.showEdited?.(this.nm[index]!, group.widgetsMap[index]?.popup?.editorNode);
        }
        const input: HTMLInputElement | undefined = group.widgetsMap[index]?.inputNode;
        // As browsers do: the first key replaces the text.
        input?.focus();
        input?.select();
        return true;
      }

      // Rows that are still to come

      /** Those for which people have waited in that field are here. */
      leadInto(page: number, field: HTMLInputElement): void {
        this.leadOn(page, -1, field === this.tabbedTo);
        typeAhead(field.value);
      }

      private get waiting(): GridSession["waiting"] {
        const field = document.activeElement as HTMLInputElement;
        const body = this.domNode!.contains(field) && field.closest(".xtab-to-come")?.closest("tbody");
        if (!body) return undefined;
        const row = this.rowZone.pages!.firstRow(Number(body.getAttribute("n")));
        return { row, keys: field.value, isTab: field === this.tabbedTo };
      }

      private waitOn({ row, keys, isTab }: NonNullable<GridSession["waiting"]>): void {
        this.leadOn(Math.floor(row / this.rowZone.pages!.rowsPerPage), -1, isTab);
        typeAhead(keys);
      }

      /** All rows come anew. */
      protected override keepDrafts(): void {
        const { waiting } = this;
        super.keepDrafts();
        if (waiting) this.waitOn(waiting);
      }

      override getSession(): GridSession {
        const { waiting } = this;
        return { ...super.getSession(), waiting };
      }

      override afterRender(): void {
        super.afterRender();
        const { waiting } = this.session ?? {};
        if (!waiting) return;
        this.session!.waiting = undefined;
        const go = () => this.waitOn(waiting);
        if (this.domNode!.isConnected) go();
        else this.later(go);
      }
    },
);
