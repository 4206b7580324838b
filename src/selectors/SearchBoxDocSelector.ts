/** The selector of elements that the user searches. */
import { type Class, type Props, scriptClass } from "../core/classes";
import { TP } from "../core/locale/exprCodes";
import { string } from "../core/util/string";
import { page } from "../host/page";
import type { SelectionEvent } from "../models/document";
import { elementHelper, type SelectorElement } from "../models/elementIds";
import { datasetReader } from "../models/grid/datasets";
import type { Widget } from "../widgets/Widget";
import { isAll } from "./choice";
import type { ControlStep, DocSelector } from "./DocSelector";
import { SearchBoxSelector } from "./inputs/SearchBoxSelector";
import { TextBoxDocSelector } from "./TextBoxDocSelector";

const { ELEM_ALL_ID, ELEM_SEPARATOR } = elementHelper;
/** Matches among the known elements, and how many of them show. */
const MOST_MATCHES = 55;
const SHOWN = 50;
const SHOWN_IN_MEMORY = 100;
/** Attributes with more elements are searched only when the user presses Enter. */
const SLOW_FROM = 500_000;
/** The type of an element that stands for others. */
const GROUP = 3;

@scriptClass("zorvquib.SearchBoxDocSelector")
export class SearchBoxDocSelector extends TextBoxDocSelector {
  override getWidgetClass(): Class<Widget> | undefined {
    return SearchBoxSelector;
  }

  override getWidgetConfig(...step: ControlStep): Props {
    const { srcid, dsid } = this.node.defn!;
    const { datasets } = this.model ?? {};
    const dataset = datasets?.[dsid];
    const attribute = dataset && datasetReader.getUnitFromDataset([dataset], srcid, TP.ATTR);
    const { SEARCH_REQUEST_THRESHOLD, SEARCH_SUGGESTION_LENGTH } = page.zorvApp ?? {};
    const tellChange = this.newChangeHandler();
    const selector = this;
    return {
      ...super.getWidgetConfig(...step),
      REQUEST_THRESHOLD: SEARCH_REQUEST_THRESHOLD || MOST_MATCHES,
      suggestCount: SEARCH_SUGGESTION_LENGTH || (dataset?.idd ? SHOWN_IN_MEMORY : SHOWN),
      hitEnterToTest: !!dataset?.idd || Number(attribute?.card) > SLOW_FROM,
      onitemsChange(this: any) {
        if (!selector._inSyncPhase) selector.showInfoWin();
        tellChange.call(this);
      },
      ...this.getSource(),
    };
  }

  private isOnServer(): boolean {
    const { defn, data } = this.node;
    return !!defn!.sos || !data.elms;
  }

  /** Where the control searches. */
  private getSource(): Props {
    const isOnServer = this.isOnServer();
    return { useKeyDelay: isOnServer, noCache: isOnServer, candidates: isOnServer ? null : this.setupCandidates() };
  }

  /** All that can be found. */
  setupCandidates(): { isComplete: true; items: SelectorElement[] } {
    const { defn, data } = this.node;
    return { isComplete: true, items: defn!.srcid ? (data.elms ?? []) : [] };
  }

  override getItems(): SelectorElement[] {
    const { defn, data } = this.node;
    if (!defn!.srcid) return super.getItems();
    const known = this.isOnServer() ? undefined : new Set(data.elms!.map(({ v }) => v));
    const isShown = (one: SelectorElement & { t?: number }) =>
      !isAll(one) && (!known || known.has(one.v)) && !(Number(defn!.dfm) === 1 && Number(one.t) === GROUP);
    return (data.ces ?? []).filter(isShown);
  }

  override updateWidget(selector: DocSelector): any {
    return Object.assign(super.updateWidget(selector), this.getSource());
  }

  /** Windows open for the choice: they wait for its answer. */
  override newEvent(): SelectionEvent {
    return { ...super.newEvent(), ifw: this.node.defn!.ifw, anchor: this.contentNode };
  }

  /** An empty box leaves nothing out. */
  override _buildEvent(event: SelectionEvent, { items }: { items: SelectorElement[] }): void {
    this.node.data.ces = this._choice = items;
    const pairs = items.map(({ v, n }) => `${v};${string.decodeHtmlString(n)}`);
    event.eid = pairs.length ? pairs.join(ELEM_SEPARATOR) : ELEM_ALL_ID;
    this.showCount();
  }
}
