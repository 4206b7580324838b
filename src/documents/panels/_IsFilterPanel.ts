/** A panel stack whose selectors can wait with their selections until the user applies all of them. */
import { type Class, defineMixin } from "../../core/classes";
import type { SelectionEvent, WaitingFilters } from "../../models/document";
import { elementHelper } from "../../models/elementIds";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import type { Container } from "../../widgets/Container";
import { contentOf } from "./contentOf";

const { ELEM_SEPARATOR: SEPARATOR } = elementHelper;

export const _IsFilterPanel = defineMixin(
  "zorvquib._IsFilterPanel",
  <S extends Class<Container & { k: string; defn?: any; model: AnyDocModel }>>(Super: S) =>
    class extends Super {
      /** The selections that wait. */
      _bufferedSlices?: SelectionEvent[];
      applyEnabled = false;
      clearEnabled = true;
      /** Those that waited in the panel before this one. */
      session?: WaitingFilters | undefined;
      /** The number of the choices for the panel, such as the group that it shows, under which these were made. */
      private choice?: number | undefined;

      override afterRender(): void {
        super.afterRender();
        const { session } = this;
        this.session = undefined;
        if (!session?.events.length || this.model.choiceFor?.(this.k) !== session.choice) return;
        this.choice = session.choice;
        this.restoreBuffer(session.events);
      }

      leaveSession(): WaitingFilters | undefined {
        const { k: panel, choice, _bufferedSlices: events, session } = this;
        // A panel that nobody has seen hands on what it was to take up.
        return events ? { events, panel, choice } : session;
      }

      /** Whether every unit has a valid choice. */
      canApply(): boolean {
        return this.getFilters().every((unit) => unit?.canApply?.() !== false);
      }

      bufferSlice(event: SelectionEvent): void {
        this._bufferedSlices = [...(this._bufferedSlices ?? []), event];
        this.choice = this.model.choiceFor?.(this.k);
        this.set("applyEnabled", this.canApply());
      }

      /** Sends all of them in one request. Those that don't get through wait again. */
      applyBufferedSlices(): void {
        const events = this._bufferedSlices;
        if (!events?.length) return;
        const { model } = this;
        const service = model.getDataService()!;
        const update = service.newUpdateWithoutCmd();
        const keys = events.flatMap(({ tks }) => (typeof tks === "string" ? tks.split(SEPARATOR) : (tks ?? [])));
        model.sliceDeferred(update, { bufferedSlices: true, tks: keys.join(SEPARATOR), events });
        this.clearBuffSlices();
        if (!update.actions.length) return;
        const restore = () => this.restoreBuffer(events);
        const filters = this.getFilters();
        const success = () => {
          for (const filter of filters) filter?.handOver?.();
        };
        update.add([], { success, failure: restore, canceled: restore });
        service.addSuppressData(update.extras);
        update.submit();
      }

      /** What was chosen in that selector doesn't count any more. */
      endWaiting(controlKey?: string): void {
        const isLeft = ({ ctlKey }: SelectionEvent) => ctlKey !== controlKey;
        if (this.session) this.session.events = this.session.events.filter(isLeft);
        const left = this._bufferedSlices?.filter(isLeft);
        this._bufferedSlices = left?.length ? left : undefined;
        this.set("applyEnabled", !!left?.length && this.canApply());
      }

      clearBuffSlices(): void {
        this._bufferedSlices = undefined;
        this.set("applyEnabled", false);
      }

      /** Takes back what was chosen in every filter; `applyBufferedSlices` tells the server. */
      clearAllFilter(): void {
        if (!this.defn?.ifp) return;
        for (const unit of this.getFilters()) {
          // Texts and shapes between the filters have nothing to take back.
          if (!unit?.model || !unit.ckey) continue;
          const { tks, ck, ckey, type, node, defn } = unit;
          this.bufferSlice({ tks, ck, ctlKey: ckey, ckey, type, unset: true, isUConDS: !!defn.dsTks });
          unit.emptyData?.();
          delete defn.cek;
          unit.update(node);
          unit.refresh();
        }
      }

      /** They were chosen before what the user has chosen since. */
      private restoreBuffer(events: SelectionEvent[]): void {
        if (this.destroyed) return;
        this._bufferedSlices = [...events, ...(this._bufferedSlices ?? [])];
        this.set("applyEnabled", this.canApply());
      }

      private getFilters(): any[] {
        return (this.children ?? []).flatMap((panel) => (panel.children ?? []).map(contentOf));
      }
    },
);
