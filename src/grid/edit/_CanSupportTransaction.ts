/**
 * For widgets whose data people edit. Each edit goes to the document controller at once. It is also kept here, and rides as
 * XML on the requests of the document until one of them has succeeded: the document model then takes it out again.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { DocModel } from "../../models/DocModel";
import type { Change, Edit, EditRecord, Edits } from "../../models/doc/edits";
import type { Widget } from "../../widgets/Widget";

/** What the widget's own mixin supplies. */
interface TransactionHooks {
  model?: any;
  controller?: any;
  node?: any;
  gridData?: any;
  update?(node?: any): boolean | void;
  finishInput?(): void;
  getUpdateObject?(): EditRecord;
  getKeyContext?(key: number): Record<string, any> | undefined;
  autoRefresh?(): void;
  editNext?(key: number): boolean;
}

/** The number of the choices under which the data came. */
export const choiceIn = (node?: { data?: any }): number | undefined =>
  (Array.isArray(node?.data) ? node.data[0] : node?.data)?.choice;

export const _CanSupportTransaction = defineMixin(
  "zorvquib._CanSupportTransaction",
  <S extends Class<Widget & TransactionHooks>>(Super: S) =>
    class extends Super {
      /** Key of the edited value → its edit. */
      updatedCellsMap: Edits | null = null;
      txModel?: Partial<DocModel>;

      /** The number of the choices from which the rows come that it shows. */
      choice?: number;

      /** What was begun in rows that go is an edit of these. */
      override update(node?: any): boolean | void {
        if (this.hasRendered && choiceIn(node) !== this.choice) this.finishInput?.();
        return super.update?.(node);
      }

      override preBuildRendering(): boolean | void {
        this.choice = choiceIn({ data: this.gridData ?? this.node?.data });
        this.txModel ??= this.model?.docModel ?? this.model;
        this.updatedCellsMap ??= {};
        return super.preBuildRendering();
      }

      override afterRender(): void {
        super.afterRender();
        this.txModel?.markMissing?.(this);
      }

      /** A control reports a new value. */
      dataChanged(key: number, oldValue: any, change: Change, _openerNode?: Element, controlKey?: string): void {
        const needsRefresh = this.updateValue(key, change);
        const context = this.getKeyContext?.(key);
        const edit: Edit = { key, r: oldValue, v: change, context: context && { ...context } };
        (this.updatedCellsMap ??= {})[key] = edit;
        edit.update = this.getUpdateObject?.();
        this.txModel?.noteEdit?.(this, this.placeOf(key), edit);
        this.controller?.onTransactionUpdates(this, edit.update, needsRefresh, controlKey);
      }

      /** Shows the new value. Answers whether the server has to calculate with it. */
      updateValue(_key: number, _change: Change): boolean {
        this.txModel?.deltaUpdate?.(this);
        return false;
      }

      /** The same for all widgets that show the unit, one after the other. */
      placeOf(key: number): string {
        return `${key}`;
      }

      /** Every edited value with where it belongs. */
      getUpdatedValues(edits?: readonly Edit[]): (Record<string, any> & Pick<Change, "v" | "eid">)[] {
        return this.placeEdits(edits).map(({ v: { v, eid }, context }) => ({ ...context, v, eid }));
      }

      /** All edits, or these, with their places: an entry of the map may have its values alone. */
      placeEdits(edits?: readonly Edit[]): Edit[] {
        const held = Object.entries(this.updatedCellsMap ?? {});
        const placeFor = (edit: Edit) => this.getKeyContext?.(Number(held.find(([, one]) => one === edit)?.[0]));
        return (edits ?? held.map(([, edit]) => edit)).map((edit) =>
          edit.context ? edit : { ...edit, context: placeFor(edit) },
        );
      }

      /** As XML. The widget's own mixin writes it. */
      getUpdates(_edits?: readonly Edit[], _repeats?: boolean, _isElsewhere?: boolean): string | undefined {
        return undefined;
      }

      clear(): void {
        this.updatedCellsMap = {};
      }

      /** Panel stacks ask for required values, and submit and discard, for all that lies in them. */
      registerTxWidget(): void {
        for (let at = this.parent; at; at = at.parent) {
          if (at.isPanelStack) (at.txWidgets ??= {})[this.node?.data?.k ?? this.id] = this;
        }
      }
    },
);
