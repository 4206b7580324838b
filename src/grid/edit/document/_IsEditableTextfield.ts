/** A text field of a document that people edit, with one control. */
import { type Class, defineMixin } from "../../../core/classes";
import { all } from "../../../core/registry";
import { string } from "../../../core/util/string";
import { page } from "../../../host/page";
import type { DocModel } from "../../../models/DocModel";
import type { Change, Edit, EditPlace, EditRecord, Edits } from "../../../models/doc/edits";
import { css } from "../../../widgets/css";
import type { FormatHandler } from "../../../widgets/mixins/_Formattable";
import { DISABLED, HIDDEN } from "../../../widgets/mixins/_IsThresholdConditionTarget";
import { showInScrollers } from "../../../widgets/touch/fieldInView";
import { isTouched } from "../../../widgets/touch/gestures";
import { followTaps, takeTap } from "../../../widgets/touch/taps";
import type { Widget } from "../../../widgets/Widget";
import { insertChangedMark, isChangedMark } from "../controls/changedMark";
import { type ControlConfig, DICConfig } from "../controls/DICConfig";
import { DICFactory, type Draft, FIELD } from "../controls/DICFactory";
import { MASK } from "../controls/TextFieldDIC";
import { element, findInList, type ListValue, toAttributeValue } from "../records";

/** The text field of documents with what `_CanSupportTransaction` brings. */
interface TextField extends Widget {
  node?: any;
  valueNode?: HTMLElement;
  defn?: any;
  model?: any;
  k?: string;
  required?: boolean;
  formatHandlers?: Record<string, FormatHandler>;
  updatedCellsMap: Edits | null;
  update(node: any): boolean;
  dataChanged(key: number, before: any, change: Change, opener?: Element, controlKey?: string): void;
  updateValue(key: number, change: Change): boolean;
  placeOf(key?: number): string;
  placeEdits(edits?: readonly Edit[]): Edit[];
  getUpdates(edits?: readonly Edit[]): string | undefined;
  clear(): void;
  txModel?: Partial<DocModel>;
  registerTxWidget(): void;
}

/** A field that Tab reaches, with its place among the others. */
interface Stop {
  x: number;
  y: number;
  h: number;
  refField: any;
}

/** Where the field's value belongs, and the list from which it was chosen with the list's key. */
interface FieldContext extends EditPlace {
  dt: number;
  k?: string;
  key: string;
  columns: string;
  vls?: ListValue[];
}

/** The field holds one value. */
const KEY = 0;
const DYNAMIC_LIST = 2;
const [VALUE_RECORD, EMPTY_RECORD] = [3, 8];
/** All formats of a field whose control takes the place of the value. */
const CONTROL_FORMATS = [
  ["T", "z-index", "D", "B", "F", "P"],
  ["text-align", "background-color", "fx", "white-space", "overflow"],
].flat();
/** Milliseconds until it looks again whether people have left the field. */
const PAUSE = 50;
/** Pixels from the field's right edge to the mark of a change. */
const MARK_PLACE = "right:0.625rem";

/** Names may be given to its entries here. */
const nameList = (list?: readonly ListValue[] | null): string =>
  JSON.stringify(list?.map(({ v, eid }) => [v, eid]) ?? []);

/** From left to right in each line of fields. */
function inReadingOrder(stops: Stop[]): Stop[] {
  const height = stops.reduce((sum, { h }) => sum + h, 0) / stops.length || 1;
  const line = ({ y }: Stop) => Math.trunc(y / height);
  return stops.sort((a, b) => line(a) - line(b) || a.x - b.x || a.y - b.y);
}

export const _IsEditableTextfield = defineMixin(
  "zorvquib._IsEditableTextfield",
  <S extends Class<TextField>>(Super: S) =>
    class extends Super {
      /** The list that the value is chosen from. */
      vls?: ListValue[];
      /** What the field shows, as markup, and the raw value. */
      value: any = "";
      v: any;
      rv: any;
      /** Id of the entry that people have chosen from a list. */
      eid?: string | undefined;
      dt?: number;
      key = "";
      cls = "";
      wid?: string;
      /** These data can't be edited. */
      edb = false;
      mdf: any;
      sci = false;
      req = false;
      tt?: number;
      declare fgk: string;
      txar = false;
      dicWidget?: any;
      /** The value comes from a list, with that key. */
      ddic = false;
      dk?: string;
      psw = false;
      /** What was begun in the field that stood here before. */
      session?: Draft & { place: string };
      /** The node has come while people were in the field, which still shows the one before. */
      private isBehind = false;

      override update(node: any): boolean {
        const result = super.update(node);
        const { data, defn } = node;
        const txi = defn.txi ?? {};
        this.vls = data.vls;
        this.value = data.v ?? "";
        this.rv = data.rv ?? this.value;
        this.eid = data.eid;
        this.dt = data.dt;
        this.key = data.key ?? "";
        this.cls = data.cls ?? "";
        this.wid = data.wid;
        this.edb = !!data.edb;
        this.mdf = data.mdf;
        this.sci = !!txi.sci;
        this.req = !!(this.required || (data.dic ?? txi.dic)?.req);
        this.tt = defn.tt;
        this.fgk = defn.fgk;
        this.txar = !!txi.txar;
        return result;
      }

      /**
       * The server has calculated, and people have gone on meanwhile. As long as they are in the field, its data wait with its drawing,
       * unless it is locked or hidden by now, or has another list or the value of another element.
       */
      updateForPU(node: any): void {
        const { edb, hidden, invisible, tta, key = "", vls } = node.data;
        const ends = edb || hidden || invisible || tta & (DISABLED | HIDDEN) || key !== this.key;
        this.isBehind = !ends && nameList(vls) === nameList(this.vls) && this.isInUse();
        if (!this.isBehind) this.finishInput();
        if (ends) this.dicWidget?.popup?.close();
        this.node = node;
        if (!this.isBehind) this.update(node);
        const edit = this.editUnderWay;
        if (edit && !edit.hasArrived) this.holdValue(edit.v);
      }

      refreshForPU(): void {
        if (this.isBehind && this.isInUse()) {
          this.later("refreshForPU", { after: PAUSE, name: "refreshForPU" });
          return;
        }
        const { dicWidget: former, isOpen } = this;
        const chosen = isOpen && former.hasInput() && findInList(this.vls, former.value, former.eid);
        this.refresh();
        if (!isOpen) return;
        if (chosen) this.dicWidget.chooseItem(chosen);
        this.dicWidget.showInPopup();
      }

      /** People are in its editor over the page. */
      private get isOpen(): boolean {
        const { popup } = this.dicWidget ?? {};
        return !!popup && !popup.destroyed;
      }

      private isInUse(): boolean {
        return this.isOpen || !!this.dicWidget?.selected || isTouched(this.domNode);
      }

      // Rendering

      override preBuildRendering(): boolean | void {
        if (this.isBehind) this.update(this.node);
        this.isBehind = false;
        if (!this.edb) this.buildControl();
        css[this.edb ? "removeWidgetCssClass" : "addWidgetCssClass"](this, "editable-field");
        return super.preBuildRendering();
      }

      private buildControl(): void {
        const given: ControlConfig = this.node?.data?.dic ?? this.defn?.txi?.dic;
        const dic = { req: this.req, ...given };
        if (dic.psw) this.applyPasswordMask();
        if (Number(dic.ipt) === DYNAMIC_LIST) {
          dic.vls = this.vls ?? [];
          this.dk = dic.k;
          this.ddic = true;
        }
        this.dt = dic.dt;
        this.dicWidget?.destroy();
        // What people have emptied shows as a blank, which is no text of theirs.
        const raw = this.rv === "" && !this.mdf ? this.value : this.rv;
        const held: Change = { dv: this.value, v: raw, eid: this.eid };
        const edit = this.editUnderWay;
        const { dv, v, eid } = edit?.v ?? held;
        this.dicWidget = DICFactory.createDIC({
          dic,
          enabled: !!this.enabled,
          owner: this,
          k: KEY,
          dv: this.psw ? MASK : dv,
          value: dic.psw ? "" : v,
          eid,
          dicChanged: !!edit,
          openerType: FIELD,
          popupTitle: this.defn?.n,
        });
        if (!this.shouldReplaceValueNode()) return;
        // The field's own table: those of the other fields stay as they are.
        this.formatHandlers = { domNode: CONTROL_FORMATS };
      }

      /** New data may lack an edit that the server has not got yet. */
      private get editUnderWay(): Edit | undefined {
        return (this.txModel ?? this.model)?.getEditUnderWay?.(this, this.placeOf());
      }

      /** The control takes the place of the value's text. */
      shouldReplaceValueNode(): boolean {
        const { dicWidget: control } = this;
        return !!control && (control.showByDefault || control.hasPreview);
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const { dicWidget: control, valueNode, domNode } = this;
        if (this.edb || !control) return result;
        if (valueNode && !valueNode.textContent) this.keepLineHeight(valueNode);
        if (!this.enabled) {
          css.addClass(domNode, "disabled");
          if (control.showByDefault) control.render();
          else if (valueNode) {
            const text = document.createElement("div");
            text.className = "whole-lines";
            text.append(...valueNode.childNodes);
            valueNode.append(text);
          }
          return result;
        }
        if (control.showByDefault) control.render();
        else {
          control.openerNode = control.hasPreview ? domNode : valueNode;
          control.renderPreview?.();
          const { openerNode } = control;
          const isTap = page.zorvApp?.isTouchApp?.() ? followTaps(openerNode) : undefined;
          openerNode.addEventListener(isTap ? "touchend" : "click", (event: Event) => {
            if (isTap && !isTap(event as TouchEvent)) return;
            control.showInPopup();
            // The browser's own click would be for the editor that has opened there.
            if (isTap) takeTap(event as TouchEvent);
          });
        }
        this.registerTxWidget();
        this.addToTraversalList();
        if (this.mdf && this.sci) this.showChanged(true);
        const edit = this.editUnderWay;
        if (edit) this.showValue(edit.v);
        if (edit?.hasArrived) {
          this.mdf = 0;
          this.showChanged(false);
        }
        if (this.session) this.later("continueDraft");
        return result;
      }

      /** What is being typed, for the field that takes this one's place. */
      leaveSession(): (Draft & { place: string }) | undefined {
        const control = this.dicWidget;
        const draft = this.hasRendered ? control?.getDraft?.() : undefined;
        if (draft) control!.isHandedOver = true;
        return draft && { ...draft, place: this.placeOf() };
      }

      finishInput(): void {
        this.dicWidget?.finishInput();
      }

      continueDraft(): void {
        const { session, dicWidget: control } = this;
        this.session = undefined;
        if (session && session.place === this.placeOf()) control?.continueDraft(session);
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        this.dicWidget?.destroy();
        super.destroy(keepDom);
      }

      /** An empty field is as high as one with a text. */
      private keepLineHeight(node: HTMLElement): void {
        node.textContent = "0";
        const { offsetHeight } = node;
        node.textContent = "";
        node.style.height = `${offsetHeight}px`;
      }

      /** The control of a password asks for it: the field shows nothing of it. */
      applyPasswordMask(): void {
        this.psw = true;
        this.v = MASK;
        this.rv = "";
      }

      // A change

      /** Others may enter a text, too, such as a link of the document: the control begins anew with that. */
      override dataChanged(key: number, before: any, change: Change, opener?: Element, controlKey?: string): void {
        const isOwn = `${this.dicWidget?.lv}` === `${change.v}`;
        const shown = isOwn ? change : { ...change, dv: string.toMarkup(change.dv) };
        super.dataChanged(key, before, shown, opener, controlKey);
        if (!isOwn) this.refresh();
      }

      override updateValue(key: number, change: Change): boolean {
        super.updateValue(key, change);
        this.holdValue(change);
        return this.txar;
      }

      /** The field may be built anew from what the document holds. */
      private holdValue(change: Change): void {
        this.showValue(change);
        const { value: v, rv, eid, mdf, psw } = this;
        const data = this.node?.data;
        if (!data || psw) return;
        data.before ??= { v: data.v, rv: data.rv, eid: data.eid, mdf: data.mdf };
        Object.assign(data, { v, rv, eid, mdf });
      }

      /** What was discarded before anybody has heard of it comes with no answer. */
      transactionEnded(isSubmitted?: boolean): void {
        const data = this.node?.data;
        if (!data?.before) return;
        if (!isSubmitted) Object.assign(data, data.before);
        delete data.before;
        // Another one may have taken this one's place.
        const shown = all[this.id] as this | undefined;
        if (isSubmitted || !shown?.hasRendered) return;
        shown.update(shown.node);
        shown.refresh();
      }

      private showValue(change: Change): void {
        const { dicWidget: control } = this;
        this.eid = change.eid;
        if (`${change.v}` === `${this.rv}` && !this.domNode?.classList.contains("required")) return;
        const isListed = !this.ddic || !!findInList(this.vls, change.v);
        css.removeClass(this.domNode, "required");
        this.rv = change.v;
        this.v = this.value = change.dv;
        this.mdf = isListed ? 1 : 0;
        if (this.domNode && control && !control.showByDefault) {
          if (control.hasPreview && control.renderPreview) control.renderPreview();
          else if (this.valueNode) this.valueNode.textContent = this.textOf(change.dv);
        }
        this.showChanged(this.sci && isListed);
      }

      private textOf(shown: any): string {
        if (this.psw) return MASK;
        return shown ? string.decodeHtmlString(`${shown}`) : "\u00a0";
      }

      private showChanged(isChanged: boolean): void {
        const { domNode, dicWidget: control } = this;
        if (!domNode) return;
        const first = domNode.firstElementChild;
        if (!isChanged) {
          if (isChangedMark(first)) first!.remove();
          for (const node of [domNode, ...domNode.querySelectorAll(".tx-active")]) css.removeClass(node, "tx-active");
        } else if (control?.setDirtyFlag) control.setDirtyFlag(first, domNode);
        else if (!isChangedMark(first)) insertChangedMark(domNode, first, 0).style.cssText = MARK_PLACE;
      }

      checkRequiredObjects(): boolean {
        const isMissing = this.req && !this.mdf && !this.edb;
        if (isMissing) css.addClass(this.domNode, "required");
        return !isMissing;
      }

      forgetMissing(): void {
        css.removeClass(this.domNode, "required");
      }

      autoRefresh(event?: any): void {
        this.model?.sendTransactionUpdates(event);
      }

      // What the server is told

      getKeyContext(): FieldContext {
        return { dt: this.dt ?? 0, k: this.dk, key: this.key, columns: this.cls, vls: this.vls };
      }

      override placeOf(): string {
        return `${this.key} ${this.cls}`.trim();
      }

      getUpdateObject(): EditRecord {
        const { dk, vls, rv, eid } = this;
        const listed = dk !== undefined && { controlKey: dk, elementId: findInList(vls, rv, eid)?.eid ?? "" };
        const cell = { fieldKey: this.k, wid: this.wid, newValue: toAttributeValue(rv), dataType: this.dt, ...listed };
        return { nodeKey: this.fgk, cells: [cell], retrieveData: false, autoRefresh: false };
      }

      override getUpdates(edits?: readonly Edit[]): string {
        return this.placeEdits(edits)
          .map((edit) => this.writeEdit(edit))
          .join("");
      }

      private writeEdit({ v: { v, eid }, context }: Edit): string {
        const { dt, k: control, key, columns, vls } = context as FieldContext;
        const listed = findInList(vls, v, eid);
        const isUnlisted = this.ddic && !listed;
        const place = {
          rw_tree_type: this.tt,
          rw_node_key: this.fgk,
          rw_field_key: this.k,
          key,
          columns,
        };
        const chosen = control !== undefined && { rw_control_key: control, element_id: listed?.eid ?? "" };
        const empty = element("rwf", { ...place, types: EMPTY_RECORD, dt });
        const value = element("rwf", { ...place, types: VALUE_RECORD, ...chosen, value: v ?? null, dt });
        return (isUnlisted || this.dicWidget?.canSlice ? empty : "") + (isUnlisted ? "" : value);
      }

      // Tab

      addToTraversalList(): void {
        const { domNode, parent, dicWidget } = this;
        if (!parent || !domNode || !DICConfig.isKeyNavigable(dicWidget.dic)) return;
        const { offsetLeft: x, offsetTop: y, offsetHeight: h } = domNode;
        const others = ((parent.traversalList ?? []) as Stop[]).filter(
          ({ refField }) => refField !== this && !refField.destroyed,
        );
        parent.traversalList = [...others, { x, y, h, refField: this }];
      }

      editNext(): boolean {
        this.parent?.renderRest?.();
        // The server may have locked or hidden some.
        const isOpen = ({ refField: { destroyed, edb, enabled, visible, invisible } }: Stop) =>
          !destroyed && !edb && enabled && visible && !invisible;
        const stops = inReadingOrder(
          ((this.parent?.traversalList ?? []) as Stop[]).filter((stop) => stop.refField === this || isOpen(stop)),
        );
        const own = stops.findIndex(({ refField }) => refField === this);
        for (let step = 1; own >= 0 && step < stops.length; step++) {
          const { refField: field } = stops[(own + step) % stops.length]!;
          const control = field.dicWidget;
          if (!control || (control.showByDefault && !control.focus)) continue;
          if (control.showByDefault) control.focus();
          else control.showInPopup();
          showInScrollers(this.parent, field.domNode);
          // As browsers do: the first key replaces the text.
          control.inputNode?.focus();
          control.inputNode?.select();
          return true;
        }
        return false;
      }
    },
);
