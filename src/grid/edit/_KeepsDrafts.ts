/**
 * What people have begun in a control of an editable grid, and is no edit yet: a number that is half typed, taps on a counter, an
 * editor over the page. It goes on in the next control of the same cell, wherever its row stands by then.
 */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { all } from "../../core/registry";
import { nameRows, numberRows } from "../../models/grid/rowNames";
import type { GridData } from "../../models/gridData";
import type { GridSession } from "../base/session";
import { type EditedCell, FLAG_DELAY, writePlace } from "./_HasCellControls";
import type { _KnowsFingers } from "./_KnowsFingers";
import { AndroidDICPopup } from "./controls/AndroidDICPopup";
import type { Draft } from "./controls/DICFactory";
import type { KeyContext } from "./gridUpdates";

/** What was begun in a cell of that grid, and the choices for its rows. */
type CellDraft = Draft & {
  k?: string;
  context: KeyContext;
  choice?: number;
  /** Takes the keys, unseen, until the row that people are in has come. */
  field?: HTMLInputElement;
};

/** Milliseconds without a focus. */
const KEYBOARD_STAYS = 100;

/** A field like the one that people are in, for the same keyboard. */
function newField(input: HTMLInputElement): HTMLInputElement {
  const field = input.cloneNode() as HTMLInputElement;
  field.removeAttribute("id");
  field.defaultValue = field.value;
  // No key leads there.
  field.tabIndex = -1;
  field.style.cssText = "position:fixed;top:0;left:0;width:1px;opacity:0;pointer-events:none";
  return field;
}

/** What people have typed there belongs to what they have begun. */
function readField(draft: CellDraft): void {
  const { field } = draft;
  if (!field?.isConnected) return;
  const isThere = document.activeElement === field;
  draft.selected = isThere ? [field.selectionStart ?? 0, field.selectionEnd ?? 0] : undefined;
  const { value } = field;
  // They may also have taken back what was read before.
  if (value === field.defaultValue) return;
  field.defaultValue = value;
  Object.assign(draft, { value, text: value });
}

export const _KeepsDrafts = defineMixin(
  "zorvquib._KeepsDrafts",
  <S extends Class<Mixed<typeof _KnowsFingers>>>(Super: S) =>
    class extends Super {
      override preBuildRendering(): boolean | void {
        const drafts = this.session?.drafts;
        const result = super.preBuildRendering();
        // What was begun follows its goods, also when other rows come first by now.
        if (drafts?.length) this.session = { ...this.session, listing: this.listing, drafts };
        return result;
      }

      /** The next key may be waiting already, and means the field that people were in. */
      override afterRender(): void {
        super.afterRender();
        const isAwaited = this.session?.drafts?.some(({ selected }: CellDraft) => selected);
        if (!isAwaited || !this.domNode!.isConnected) return;
        this.goToPlace();
        this.takeKeys();
      }

      /** At once: nobody is to see the first rows before. */
      protected goToPlace(): void {
        if (!this.isLater("startScrolling")) return;
        // It depends on how high the rows are.
        for (const zone of [this.zones!._BL, this.zones!._BR]) zone?.fitRows();
        this.startScrolling?.();
      }

      /** The row that people are in may still have to come, with the next block. */
      private takeKeys(): void {
        const draft: CellDraft | undefined = this.session?.drafts?.find(
          ({ field, selected }: CellDraft) => field && selected,
        );
        if (!draft) return;
        this.domNode!.append(draft.field!);
        draft.field!.focus({ preventScroll: true });
        draft.field!.setSelectionRange(...draft.selected!);
      }

      override configureCellsAction(): void {
        super.configureCellsAction();
        this.continueDrafts();
      }

      override getSession(): GridSession {
        return { ...super.getSession(), drafts: this.takeDrafts() };
      }

      /** The controls end: what happens to them from now on is no edit any more. */
      private takeDrafts(): CellDraft[] {
        const drafts: CellDraft[] = [...(this.session?.drafts ?? [])];
        for (const draft of drafts) readField(draft);
        for (const { widgetsMap } of Object.values(this.dicGroupMap)) {
          for (const key in widgetsMap) {
            const draft: Draft | undefined = widgetsMap[key]?.getDraft?.();
            const context = this.kc[key];
            const field = draft?.selected && newField(widgetsMap[key].inputNode);
            if (draft && context) drafts.push({ ...draft, k: this.gridData?.k, context, choice: this.choice, field });
            if (widgetsMap[key]) Object.assign(widgetsMap[key], { isHandedOver: true, context });
          }
        }
        // Where nothing takes the keys until the row comes, the keyboard has gone, and people have to tap again: half a number
        // would be wrong. An editor over the page keeps the whole text.
        const forget = () => {
          for (const draft of drafts) if (!draft.isOpen) draft.selected = undefined;
        };
        // A slow phone may still be drawing.
        setTimeout(() => setTimeout(forget, KEYBOARD_STAYS));
        return drafts;
      }

      /**
       * The phone has brought a value for a cell that has no control any more, and hasn't got the next one. It is an edit at
       * once: people may submit before they see its row, which may be in a block that is still to come. Answers whether it is.
       */
      enterUnseen({ ownerCell, context }: { ownerCell: EditedCell; context?: KeyContext }, value: unknown): boolean {
        const { txModel, k, defn, choice } = this;
        const node = txModel?.inLayout?.(defn?._lkz, () => txModel.findUnitNode?.(k, this.id));
        const data = node?.data as GridData | undefined;
        if (!data || data.choice !== choice || !context?.row) return false;
        const { id } = context.row;
        const blocks: (GridData | undefined)[] = [data, ...(all[this.id]?.dataBlocks ?? [])];
        const block = blocks.find((one) => one && one.state !== "moved" && numberRows(one).has(id));
        const o = block ? numberRows(block).get(id) : context.o;
        if (!block && this.destroyed) {
          // It has the rows looked for, and knows only those of its time.
          Object.assign(this, { dataBlocks: [data], rw: data.rw });
          this.valuesCP?.invalid();
        }
        // Its former place may be that of another cell by now.
        const key = this.interactiveCellsArray!.push({ ...ownerCell, o }) - 1;
        this.kc[key] = { ...context, o, isFormer: !block };
        this.dataChanged(key, ownerCell.rv, { v: value, dv: value });
        if (block) txModel?.checkRows?.(this, block);
        return true;
      }

      /** For controls that end while the grid stays. */
      protected keepDrafts(): void {
        this.session = { ...this.session, listing: this.listing, drafts: this.takeDrafts() };
        // Keys would be lost there until the new rows come.
        const field = document.activeElement as HTMLElement | null;
        if (this.domNode?.contains(field)) field!.blur();
      }

      /** The phone was turned, or the server has calculated, in the middle of an edit: it goes on in the new cell. */
      private continueDrafts(stands?: boolean): void {
        const drafts: CellDraft[] | undefined = this.session?.drafts;
        if (!drafts?.length) return;
        this.session!.drafts = drafts.filter((draft) => {
          readField(draft);
          const { isOpen, selected, value, from } = draft;
          // It has become an edit, and the same row is another one by now; or it was begun in another grid.
          const isElsewhere = draft.choice !== this.choice || draft.k !== this.gridData?.k;
          // People were in the field, and have gone on.
          const isLeft = !selected && !isOpen && value === undefined && !from;
          if (isElsewhere || isLeft) {
            draft.field?.remove();
            return false;
          }
          for (const key in this.kc) {
            if (writePlace(this.kc[key]) !== writePlace(draft.context)) continue;
            const group = this.dicGroupMap[this.groupKeyOf(this.interactiveCellsArray?.[key])];
            if (!group?.groupMembers[key]) continue;
            // A counter is tapped again at once. The focus waits until the page has the field, what opens over it until it stands:
            // it may be drawn once more before.
            if ((draft.isOpen || draft.from) && !stands) {
              const name = "continueDrafts";
              if (!this.isLater(name)) this.later(() => this.continueDrafts(true), { after: FLAG_DELAY, name });
              return true;
            }
            draft.field?.remove();
            const go = () => group.continueDraft(Number(key), draft);
            if (draft.selected && !this.domNode!.isConnected) this.later(go);
            else go();
            return false;
          }
          return true;
        });
      }

      /** Nobody knows whether such rows will be written again: what was begun there is an edit. `isFurther`: all others stay. */
      finishMovedRows(data: GridData, isFurther?: boolean): void {
        const names = nameRows(data);
        const { bc = 0, tc = 0 } = data.rw?.row ?? {};
        for (const key in this.kc) {
          const { row, o = -1, co = -1 } = this.kc[key]!;
          const name = names.get(o);
          if (isFurther && !name) continue;
          // Without headers there is one row, or none.
          const isInPlace = row ? name?.id === row.id && name.columns[co] === row.columns[co] : data.eg == null;
          if (isInPlace) continue;
          const control = this.controlOf(Number(key));
          control?.finishInput();
          // An editor over the page goes on in the next place of its row, as long as there may be one.
          if (control?.popup && bc >= tc && !numberRows(data).has(row?.id ?? "")) AndroidDICPopup.accept();
        }
      }
    },
);
