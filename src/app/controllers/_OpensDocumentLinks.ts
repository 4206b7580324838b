import { type Class, defineMixin } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { string } from "../../core/util/string";
import { decodePart } from "../../core/util/url";
import { page } from "../../host/page";
import type { RequestCallbacks, RequestConfig } from "../../host/request";
import { groupsOf } from "../../models/doc/tree";
import type { GroupBy, LayoutData } from "../../models/document";
import type { _IsDocController, DocumentWidget } from "./_IsDocController";
import { chooseFromList } from "./chooseFromList";
import { isInApp } from "./linkParams";
import type { ResultSetController } from "./ResultSetController";
import { DOCUMENT_LINKS, REPORT_LINK } from "./ViewController";

/** A link of a unit: an address, or the parameters of a grid's action. */
interface DocumentLink extends AnyMap {
  url?: string;
  target?: string;
  /** The widget that it is in. */
  src?: DocumentWidget;
}

const SEPARATOR = "\u001F";
const DOCUMENT_TYPE = 55;

/** Units with their elements as one text. */
const join = (units: Record<string, string> = {}): string => Object.entries(units).flat().join(SEPARATOR);

/** Opens the links of a document, and takes along what the document is grouped by. */
export const _OpensDocumentLinks = defineMixin(
  "zorvquib.android.controllers._OpensDocumentLinks",
  <S extends Class<ResultSetController & InstanceType<ReturnType<typeof _IsDocController>>>>(Super: S) =>
    class extends Super {
      /** Changes what the document is grouped by. */
      onGroupBy(_groupBy: AnyMap, _callbacks?: RequestCallbacks, _options?: RequestConfig): void {}

      /** The request that following a link would send; nothing for one that leaves the app. */
      getLinkRequest(action: DocumentLink): AnyMap | undefined {
        const request = action.url ? this.getAddressRequest(action) : this.getActionRequest(action);
        if (!request?.link) return request;
        const { link, ...others } = request;
        return { ...others, linkAnswers: link.toXml() };
      }

      private getActionRequest(action: DocumentLink): AnyMap {
        const leadsToDocument = DOCUMENT_LINKS.includes(Number.parseInt(action["evt"], 10));
        const desiredElements = leadsToDocument && join(this.getGroupsAt(action.src));
        return this.buildLinkParams({ ...(desiredElements && { desiredElements }), ...action });
      }

      private getAddressRequest({ url, src }: DocumentLink): AnyMap | undefined {
        const uri = string.parseUri(url!);
        if (!isInApp(uri)) return undefined;
        const request = this.buildLinkParams(this.getInAppParams(uri, src));
        const event = Number.parseInt(uri.queryKey.evt, 10);
        if (event === REPORT_LINK)
          return { ...request, taskID: "reportExecute", styleName: "AndroidMessageResultStyle" };
        if (!DOCUMENT_LINKS.includes(event)) return request;
        const { desiredUnits, ...others } = request;
        const desiredElements = join(desiredUnits);
        return { ...others, ...(desiredElements && { desiredElements }), taskID: "RWExecute", objType: DOCUMENT_TYPE };
      }

      /** The document adds its groups, unless the address names some itself. */
      override getInAppParams(uri: AnyMap, source?: DocumentWidget): AnyMap {
        return { desiredUnits: this.getGroupsAt(source), ...super.getInAppParams(uri, source) };
      }

      // What the layout is grouped by

      private getLayoutData(): LayoutData | undefined {
        const { data, currlaykey } = this.model ?? {};
        return data?.layouts?.find(({ k }: LayoutData) => String(k) === String(currlaykey));
      }

      private getGroupBys(): GroupBy[] {
        return this.getLayoutData()?.gbys?.groupbys ?? [];
      }

      override getGroupsAt(source?: DocumentWidget): Record<string, string> {
        return this.nameGroups(this.getGroupByElements(source));
      }

      /** Unit → its group: the one among these elements, or the one on show. */
      private nameGroups(elements: string[]): Record<string, string> {
        const units = { ...this.getChosenUnits(), ...groupsOf(this.getLayoutData()) };
        this.getGroupBys().forEach(({ unit }, index) => {
          if (unit?.target && elements[index] !== undefined) units[unit.target.did] = elements[index];
        });
        return units;
      }

      /**
       * Unit → the group that people are at. A layout that has no groups, or lacks this one, changes nothing of that, nor does a
       * newer version that begins with such a layout.
       */
      private getChosenUnits(): Record<string, string> {
        return { ...this.desiredUnits, ...groupsOf(this.getLayoutData()), ...this.model?.choices?.places };
      }

      /** Shows these groups where they are still there, one level after the other: each group may have others below it. */
      protected chooseGroups(units: Record<string, string>, level = 0): void {
        if (this.destroyed) return;
        const groupbys = this.getGroupBys();
        const wanted = groupbys.map(({ unit }) => units[unit?.target?.did ?? ""]);
        const at = groupbys.findIndex(({ unit: { elms = [], idx = -1 } = {} }, index) => {
          const isThere = elms.some(({ v }) => v === wanted[index]);
          return index >= level && isThere && elms[idx]?.v !== wanted[index];
        });
        if (at < 0) return;
        const success = () => this.chooseGroups(units, at + 1);
        this.onGroupBy({ groupbyKey: groupbys[at]!.k, elementId: wanted[at] }, { success });
      }

      /** The elements for which a layout is to be fetched, as one text. */
      override getDesiredElements(elements?: string[]): string {
        const { gbElements } = this.model;
        if (!gbElements) return join(elements ? this.nameGroups(elements) : this.getChosenUnits());
        const fields = String(gbElements).split(";");
        return fields.filter((_, index) => index % 3 !== 1).join(SEPARATOR);
      }

      /** The way from the document to the widget, for a drill. */
      getGroupByPath(widget: DocumentWidget): string {
        const elements = this.getGroupByElements(widget);
        return this.getGroupBys()
          .slice(0, elements.length)
          .flatMap(({ unit }, index) => [unit?.target?.did, unit?.target?.t, elements[index]])
          .join(SEPARATOR);
      }

      // Links that ask the app for something. A plus sign is one there.

      override handleSpecialLink(uri: AnyMap, link: DocumentLink = {}): void {
        const { queryKey, authority } = uri;
        const read = (name: string) => decodePart(queryKey[name] ?? "");
        switch (queryKey.evt) {
          case "2048500": {
            const { model } = this;
            const named = model.getInfoWindow(read("panelName"));
            const found = named && model.findInfoWindow ? model.findInfoWindow(named.k, link.src) : named;
            if (found) this.view?.showInfoWindow(found.id, found.k, link.src?.domNode);
            break;
          }
          case "2048030":
            this.refresh({ fresh: queryKey.useCache === "0", useRefreshProgress: page.zorvApp.isTablet() });
            break;
          case "2048258":
            this.fillIn(queryKey.txData ?? "");
            break;
          case "3037":
            this.share(read("emailSubject"), true);
            break;
          case "3175":
            this.startAnnotate();
            break;
          default:
            if (authority === "gb") this.followGroupByLink(read("a"), read("e"));
            else super.handleSpecialLink(uri, link);
        }
      }

      /** Writes values into fields: "name,value" pairs joined by ";". */
      private fillIn(pairs: string): void {
        const { view, model } = this;
        for (const pair of pairs.split(";")) {
          const [name = "", text = ""] = pair.split(",").map(decodePart);
          const write = (unit: any) => unit?.dataChanged?.(0, unit.v, { dv: text, v: text }, unit.valueNode);
          if (view?.withUnit) view.withUnit(name, write);
          else write(model.getFirstUnitInstanceByName(name));
        }
      }

      /** Shows another group, or lets the user choose one where the link names none that there is. */
      private followGroupByLink(target: string, element: string): void {
        const { groupbys = [] }: { groupbys?: GroupBy[] } = this.view?.getSelectedLayoutWidget()?.gb ?? {};
        const found = groupbys.find(({ unit }) => unit?.target?.did === target);
        if (!found) return;
        const { k: groupbyKey, unit } = found;
        const choose = () =>
          chooseFromList({
            title: unit!.target!.n,
            items: unit!.elms ?? [],
            selectedIndex: unit!.idx ?? -1,
            onChoose: ({ v: elementId }) => this.onGroupBy({ groupbyKey, elementId }),
          });
        if (!element || Number(element) === 0) choose();
        else this.onGroupBy({ groupbyKey, elementId: element }, { failure: choose }, { noErrorMessage: true });
      }
    },
);
