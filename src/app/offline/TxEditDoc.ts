/** The transactions that wait for one document: those to be sent, and those that the server refused. */

import { configure, mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { SimpleList } from "../../ui/lists/SimpleList";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import type { BoardModel, QueuedDocument } from "./OfflineTransactionModel";
import type { TxTypeList } from "./TxLists";

export const PENDING_TYPE = 0;
export const FAILED_TYPE = 1;

@scriptClass("zorvquib.android.ui.TxEditDoc")
export class TxEditDoc extends mix(Container, _HasLayout) {
  declare model: BoardModel;
  docID?: string;
  typeList?: TxTypeList;
  declare txList: SimpleList;
  override children: any[] | undefined = [
    configure(SimpleList, { alias: "txList", slot: "txNode", cssClass: "txList", highlightOnSelect: true }),
  ];
  typeNode?: HTMLElement;
  markerNode?: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-TxEditDoc {@cssClass}" style="{@cssText}">` +
    `<div class="types"></div><div class="records"></div><div class="marker"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    typeNode: slot(0),
    txNode(this: TxEditDoc) {
      return this.domNode!.childNodes[1];
    },
    markerNode: slot(-1),
  };
  override markupMethods = Box.prototype.markupMethods;

  /** A type was chosen. */
  typeSelected(_index: number): void {}

  override postCreateChildren(): void {
    super.postCreateChildren();
    const types = page.zorvApp.viewFactory.newView("TransactionsTypeList", {
      alias: "typeList",
      slot: "typeNode",
      cssClass: "txTypeList",
      selectionPolicy: "reselect",
    });
    this.addChildren(types, 0);
    types.attachEventListener("selectionChange", this.id, "typeChosen");
    this.txList.attachEventListener("selectionChange", this.id, "recordChosen");
  }

  _ondocIDChange(): void {
    this.generateTypeList(true);
  }

  private getRecords(): QueuedDocument | undefined {
    return this.docID ? this.model.getOfflineRecords(this.docID) : undefined;
  }

  generateTypeList(isFirst?: boolean): void {
    const records = this.getRecords();
    if (!this.docID) return;
    const counts = [records?.pending?.length ?? 0, records?.failed?.length ?? 0];
    const type = isFirst ? (counts[FAILED_TYPE] ? FAILED_TYPE : PENDING_TYPE) : Math.max(this.getType(), PENDING_TYPE);
    this.typeList!.set("items", [
      { n: desc(9250, "Pending"), v: counts[PENDING_TYPE] },
      { n: desc(9251, "Failed"), v: counts[FAILED_TYPE] },
    ]);
    this.setType(type);
  }

  getType(): number {
    return this.typeList!.selectedIndex;
  }

  setType(index: number): void {
    this.typeList!.singleSelect(index);
  }

  getSelectedTx(): any {
    return this.txList.getSelectedItems()[0];
  }

  typeChosen({ added }: SelectionEvent): void {
    if (!added?.length) return;
    const type = indexOf(added[0]!);
    const records = this.getRecords();
    const list = (type === PENDING_TYPE ? records?.pending : records?.failed) ?? [];
    this.txList.set(
      "items",
      list.map(({ n, timestamp: v }, idx) => ({ n, v, idx })),
    );
    // Nothing of the new list is chosen.
    this.parent?.enableButtons(false);
    this.typeSelected(type);
  }

  recordChosen({ added }: SelectionEvent): void {
    if (added?.length) this.parent?.enableButtons(true);
  }
}

/** The types stand beside the records, and a marker points at the chosen one. */
@scriptClass("zorvquib.android.large.ui.TxEditDoc")
export class TabletTxEditDoc extends TxEditDoc {
  override layoutConfig: LayoutConfig | undefined = {
    h: { typeNode: "100%", txNode: "100%" },
    w: { typeNode: "42%", txNode: "58%" },
  };

  override afterRender(): void {
    super.afterRender();
    this.typeSelected(this.getType());
  }

  override afterLayout(): void {
    super.afterLayout();
    this.typeSelected(this.getType());
  }

  override typeSelected(index: number): void {
    const { markerNode, typeNode } = this;
    const item = index >= 0 && this.typeList?.hasRendered ? this.typeList._getItemNode(index) : undefined;
    if (!markerNode || !item) return;
    const left = typeNode!.offsetWidth - markerNode.offsetWidth + 1;
    Object.assign(markerNode.style, { left: `${left}px`, top: `${item.offsetTop}px` });
  }
}
