/**
 * Lets a unit light up in others what is selected in it, and keeps what is lit up from one rendering to the next. No class
 * of the bundles has it: it is for hosts in which documents are edited.
 */
import { type Class, defineMixin } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { page } from "../../host/page";
import type { SelectionMap } from "../../vis/selections";
import type { SelectingUnit } from "./_IsMultiUnitControl";

/** A unit in its document → the arguments of its last highlight. */
const highlights = new Map<string, any[]>();

const keyOf = ({ k }: SelectingUnit) => `${k}-${page.zorvApp?.docModelData?.mid ?? ""}`;

interface BrushingEvent {
  src: any;
  /** Keys of the units that follow, or of those that are left alone. */
  keys?: string[];
  excludeKeys?: string[];
}

export const _BrushesAndHighlights = defineMixin(
  "zorvquib.qx.ui.rw.selectors._BrushesAndHighlights",
  <S extends Class<SelectingUnit & { endSelections?(): void; isLinkedFilter?(): boolean; getExp?(): unknown }>>(
    Super: S,
  ) =>
    class extends Super {
      /** A selection ends what others have lit up. */
      clearsBrushingOnHighlight = true;
      brushSub: Subscription | null = null;
      clearSub: Subscription | null = null;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        this.setup();
        // A filter lights up its selections itself.
        if (!this.getExp?.()) {
          const last = highlights.get(keyOf(this));
          this.highlight(...(last ?? [this.getSelectionType(), this.getSelectionHash(), true]));
        }
        return result;
      }

      getDocModelForEvent(): any {
        return this.model?.docModel;
      }

      setup(): void {
        const document = this.getDocModelForEvent();
        if (!document) return;
        this.brushSub?.clear();
        this.clearSub?.clear();
        this.brushSub = document.attachEventListener("brushing", this.id, "onBrushing");
        this.clearSub = document.attachEventListener("clearBrush", this.id, "onClearBrushing");
      }

      getAssociatedNodes(): { k: string[] | string }[] {
        return this.defn?.an ?? [];
      }

      hasAssociatedNodes(): boolean {
        return this.getAssociatedNodes().length > 0;
      }

      getHighlightKeys(): string[] {
        return this.getAssociatedNodes().flatMap(({ k }) => k);
      }

      override handlesMultiSelection(): boolean {
        return !!super.handlesMultiSelection?.() || this.hasAssociatedNodes();
      }

      override onSelectionChange(selections: SelectionMap): boolean | void {
        const isHandled = super.onSelectionChange?.(selections);
        if (this.clearsBrushingOnHighlight) this.tell("clearBrush");
        if (!this.handlesMultiSelection() || isHandled) return isHandled;
        this.tell("brushing", { keys: this.getHighlightKeys() });
        return true;
      }

      /** Another unit's selections show here too. */
      onBrushing({ src, keys = [] }: BrushingEvent): void {
        if (!keys.includes(this.k!)) return;
        this.highlight(src.getSelectionType(), src.getSelectionHash());
        this.tell("clearBrush", { excludeKeys: [...keys, src.k] });
      }

      override onClearBrushing(event: BrushingEvent): boolean {
        const { src, excludeKeys = [] } = event;
        if (excludeKeys.includes(this.k!) || super.onClearBrushing?.(event)) return true;
        if (this.getHighlightKeys().includes(src.k)) this.clearSelections(true);
        return true;
      }

      override highlight(...args: any[]): void {
        if (!super.highlight) throw new Error(`${this.scriptClass} must implement highlight method.`);
        highlights.set(keyOf(this), args);
        super.highlight(...args);
      }

      override clearSelections(...args: any[]): void {
        this.clearHighlightsCache();
        super.clearSelections(...args);
      }

      clearHighlightsCache(): void {
        highlights.delete(keyOf(this));
      }

      /** The unit stands elsewhere now, beside other units. */
      updateAssociatedNodesOnMove(): void {
        this.clearSelections(true);
        this.endSelections?.();
        if (!this.isLinkedFilter?.()) delete this.defn.an;
      }

      private tell(name: string, more: object = {}): void {
        const document = this.getDocModelForEvent();
        // The document's subscribers ask the unit for its selections.
        if (document) publisher.publish(document.id, name, { name, src: this, ...more });
      }
    },
);
