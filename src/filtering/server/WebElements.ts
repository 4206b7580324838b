/** Elements of an attribute, which the server browses and prompts take as their answers. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { zorvquib } from "../../core/root";
import type { XMLBuilder } from "../../core/util/xml";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import { type BrowsedElement, ElementDataService } from "../../models/service/ElementDataService";
import { _Fetchable, type FetchCallbacks } from "./_Fetchable";
import type { WebAttribute, WebOI } from "./WebOI";

export interface ElementBrowsing {
  /** Restricts the elements; as an object, or as its XML. */
  filter?: WebOI;
  shortFilterXML?: string;
  searchPattern?: string;
  matchCase?: boolean;
  /** XML. */
  dataSources?: string;
  /** The attribute in which the pattern is looked for, and its forms. */
  searchTarget?: WebOI;
  searchForms?: string;
  blockBegin?: number;
  blockCount?: number;
}

export interface WebElement {
  /** The id as the server writes it, the name, and the type. */
  v: string;
  n: string;
  t?: number;
}

const BLOCK = 15;

/** The server wants the number of the id's parts; a colon after an asterisk is part of a name. */
function countSeparators(id: string): number {
  const count = (id.match(/(?<!\*):/g) ?? []).length;
  if (!count) zorvquib.alert(`Unexpected format for element ID ${id}`);
  return count;
}

@scriptClass("zorvquib.zorv.WebElements")
export class WebElements extends mix(Obj, _Fetchable) {
  source?: WebAttribute;
  declare items?: WebElement[];
  browseConfig?: ElementBrowsing;
  /** The project that was asked for the first block. */
  private project?: string;

  override init(props?: Props): void {
    const browsing: ElementBrowsing | undefined = props?.["browseConfig"];
    if (browsing) {
      this.blockBegin = browsing.blockBegin || 1;
      this.blockCount = browsing.blockCount || BLOCK;
    }
    super.init(props);
  }

  /** The same question anew, without its answers. */
  duplicate(): WebElements {
    const { source, browseConfig } = this;
    const copy = source && Object.assign(Object.create(Object.getPrototypeOf(source)), source);
    return new WebElements({ source: copy, browseConfig: { ...browseConfig } });
  }

  getBrowseConfig(begin?: number): Props {
    const { filter, searchTarget, matchCase, ...texts } = this.browseConfig ?? {};
    return {
      attributeID: this.source?.did || 0,
      blockBegin: begin || 1,
      blockCount: this.blockCount || -1,
      filterXML: filter?.getXML() ?? "",
      shortFilterXML: texts.shortFilterXML || "",
      searchPattern: texts.searchPattern?.trim() ?? "",
      matchCase: !!matchCase,
      dataSourcesXML: texts.dataSources || "",
      targetAttributeID: searchTarget?.did || "",
      searchForms: texts.searchForms || "",
    };
  }

  override _retrieveItems(begin: number, { success, failure, complete }: FetchCallbacks): void {
    this.project ??= projectOf(null);
    const service = page.zorvApp?.modelFactory?.newDataService?.("Element") ?? ElementDataService;
    const take = ({ items, totalSize }: { items?: BrowsedElement[]; totalSize: number }) =>
      success?.({ items: this.convertElems(items), totalSize });
    service.getElements(this.getBrowseConfig(begin), { success: take, failure, complete }, this.project);
  }

  convertElems(elements: BrowsedElement[] = []): WebElement[] {
    return elements.map(({ tzlid: v, n, emt: t }) => ({ v, n, t }));
  }

  buildShortXML(builder: XMLBuilder): void {
    builder.addChild("mi").addChild("es");
    this.source?.buildShortObjectElt(builder);
    const byName = (a: WebElement, b: WebElement) => Number(a.n > b.n) - Number(a.n < b.n);
    for (const { v, n, t } of [...(this.items ?? [])].sort(byName)) {
      builder.addChild("e").addAttribute("ei", v).addAttribute("emt", t);
      builder.addAttribute("art", countSeparators(v)).addAttribute("disp_n", n).closeElement();
    }
    builder.closeElement().closeElement();
  }
}
