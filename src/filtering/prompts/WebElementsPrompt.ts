import { scriptClass } from "../../core/classes";
import { date } from "../../core/locale/date";
import type { DateInfo } from "../../core/locale/dateFormats";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { DTP, FN } from "../../core/locale/exprCodes";
import { zorvquib } from "../../core/root";
import { toInteger } from "../../core/util/number";
import type { XMLBuilder } from "../../core/util/xml";
import { WebExpression } from "../server/expressions";
import { type ElementBrowsing, type WebElement, WebElements } from "../server/WebElements";
import { WebAttribute, WebAttributeForm, WebFilter, WebOI } from "../server/WebOI";
import { type AddressResult, GeoLocation } from "./GeoLocation";
import {
  type PromptCallbacks,
  type PromptRecord,
  type PromptStyle,
  PromptTypes,
  type SavedAnswer,
  STYLES,
  WebPrompt,
} from "./WebPrompt";

/** `GeographicMapping` → the part of an address that it stands for. */
const ADDRESS_PARTS = ["country", "administrative_area_level_1", "locality", "postal_code"];

const copyOf = (elements: WebElement[] = []): WebElement[] => elements.map((element) => ({ ...element }));

/** Asks for elements of an attribute. Where the attribute has a date form they can be chosen on a calendar. */
@scriptClass("zorvquib.prompt.WebElementsPrompt")
export class WebElementsPrompt extends WebPrompt {
  override promptType: number = PromptTypes.ELEMENTS_PROMPT;
  declare answer: WebElements;
  /** The attribute whose elements are offered. */
  origin?: WebAttribute;
  suggestion?: WebElements;
  filter?: WebOI;
  /** The attribute in which a search looks. */
  searchTarget?: WebAttribute;
  /** Chosen dates whose elements have not been looked up yet. */
  dateAnswer?: string[];
  private style?: PromptStyle;
  /** What was asked for last. */
  private asked?: WebElements;

  override destroy(owner?: boolean): void {
    this.asked?.destroy();
    super.destroy(owner);
  }

  override populate(record: PromptRecord): void {
    super.populate(record);
    const items = record.ans?.elms ?? [];
    this.answer = this.addDisposable(
      new WebElements({ items, totalSize: items.length, blockBegin: 1, blockCount: -1 }),
    );
    if (record.orgn) this.setOrigin(this.addDisposable(new WebAttribute(record.orgn)));
    if (record.suggest) this.suggestion = this.addDisposable(new WebElements({ items: record.suggest }));
    if (record.fres) {
      this.filter = this.addDisposable(new WebOI(record.fres));
      if (this.origin) this.origin.browseConfig.filter = this.filter;
    }
  }

  private setOrigin(origin: WebAttribute): void {
    this.origin = this.answer.source = origin;
    if (this.dataSourcesXML) origin.browseConfig.dataSources = this.dataSourcesXML;
    const { DisplayStyle, LookupForm } = this.prs!;
    if (DisplayStyle !== "GeoLocation" || !LookupForm) return;
    const [did, t, n, st] = LookupForm.split("~");
    this.searchTarget = this.addDisposable(new WebAttribute({ did, t: Number(t), n, st: Number(st) }));
  }

  override getStyle(): PromptStyle {
    const isCalendar = this.prs?.["DisplayStyle"] === "Calendar" && this.origin?.dateFormID;
    return (this.style ??= isCalendar ? STYLES.CALENDAR : STYLES.LIST);
  }

  // Answers

  override validate(choices: readonly unknown[] | undefined = this.answer.items): void {
    super.validate(choices);
    const count = choices?.length ?? 0;
    const fewer =
      "You have made (#) selections, which is fewer selections than the required (##) for this prompt. Please make more selections.";
    const more =
      "You have made (#) selections, which is more selections than are allowed (##) for this prompt. Please remove some selections.";
    const [min, max] = [toInteger(this.min), toInteger(this.max)];
    if (count < min) throw new Error(fillPlaces(desc(8407, fewer), count, min));
    if (count > max) throw new Error(fillPlaces(desc(8408, more), count, max));
  }

  override isAnswerEmpty(choices: readonly unknown[] | undefined = this.answer.items): boolean {
    return !choices?.length;
  }

  /** Takes elements, or dates on a calendar. */
  override setAnswerValue(choices: any[]): void {
    this.validate(choices);
    if (this.getStyle() === STYLES.CALENDAR) this.set("dateAnswer", choices);
    else this.answer.set("items", choices);
  }

  getAnswersCount(): number {
    return (this.dateAnswer ?? this.answer.items)?.length ?? 0;
  }

  override getDisplayValue(): string {
    if (this.getStyle() === STYLES.CALENDAR && this.dateAnswer) return this.dateAnswer.join(",");
    return (this.answer.items ?? []).map(({ n }) => n).join(", ");
  }

  /** The dates for the calendar, each with the text that it was read from. */
  getAnswerAsDateArray(): (DateInfo & { n: string })[] {
    if (this.getStyle() !== STYLES.CALENDAR) return [];
    const texts = this.dateAnswer ?? (this.answer.items ?? []).map(({ n }) => n);
    return texts.flatMap((text) => {
      const parsed = date.parseDate(text);
      // All callers of the parser share the record.
      return parsed ? { ...parsed, n: parsed.match ?? text } : [];
    });
  }

  override populateAnswer({ ans }: SavedAnswer): void {
    if (ans?.elms) this.answer.items = copyOf(ans.elms);
  }

  override buildAnswerObject(): SavedAnswer {
    return { ans: { elms: copyOf(this.answer.items) } };
  }

  override buildShortAnswerXML(builder: XMLBuilder): void {
    if (this.dateAnswer) zorvquib.alert("need to sync date answers first.");
    else this.answer.buildShortXML(builder);
  }

  // What is offered

  getAvailable(): WebElements {
    return this.suggestion?.size() ? this.suggestion : this.ask();
  }

  private ask(browsing?: ElementBrowsing): WebElements {
    this.asked?.destroy();
    return (this.asked = this.origin!.getElements(browsing));
  }

  canSearch(): boolean {
    return !this.suggestion?.size();
  }

  getSearch(searchPattern: string, matchCase?: boolean, usesTarget?: boolean): WebElements {
    return this.ask({
      searchPattern,
      matchCase,
      ...(usesTarget && { searchTarget: this.searchTarget }),
    });
  }

  /** What to search for where the device is: the country, region, town or postal code. */
  getGeoTargetValue({ success, failure }: { success?(value: string): void; failure?(error: unknown): void }): void {
    const wanted = ADDRESS_PARTS[Number(this.prs?.["GeographicMapping"] ?? 0)];
    const find = (results: AddressResult[]) => {
      const parts = results.flatMap(({ address_components = [] }) => address_components);
      success?.((wanted && parts.find(({ types }) => types.includes(wanted))?.short_name) || "");
    };
    GeoLocation.getCurrentAddress({ success: find, failure: (error) => failure?.(error) });
  }

  // Dates

  override prepareAnswer(callbacks?: PromptCallbacks): void {
    this.syncDateAnswer(callbacks);
  }

  /** Looks up the elements of the chosen dates. They stay chosen when there are none, or when that fails. */
  syncDateAnswer({ success, failure }: PromptCallbacks = {}): void {
    const { dateAnswer: dates } = this;
    if (!dates?.length) {
      if (dates) this.takeElements([]);
      success?.();
      return;
    }
    const shortFilterXML = this.writeDateFilter(dates);
    this.ask({ shortFilterXML, blockBegin: 1, blockCount: -1 }).getItems(1, {
      success: ({ items }) => {
        // Other dates were chosen meanwhile.
        if (this.dateAnswer !== dates) this.syncDateAnswer({ success, failure });
        else if (items.length) {
          this.takeElements(items);
          success?.();
        } else failure?.(new Error(desc(8759, "No data found for the selected date(s).")));
      },
      failure,
    });
  }

  private takeElements(items: WebElement[]): void {
    this.dateAnswer = undefined;
    this.answer.set("items", items);
  }

  private writeDateFilter([first, ...others]: string[]): string {
    const origin = this.origin!;
    const expression = new WebExpression();
    const form = new WebAttributeForm({ did: origin.dateFormID });
    const condition = expression.newAQSubExpression(origin, form, FN.IN_LIST, DTP.DATE, first!);
    for (const day of others) expression.createTimeNode(day, condition);
    const filter = new WebFilter({ expression });
    filter.addDisposable([expression, form]);
    const xml = filter.getXML();
    filter.destroy();
    return xml;
  }
}
