/**
 * What a selector is, what it can do and which styles it could have, by its definition. No menu of the bundles asks that: it
 * is for hosts in which documents are edited, and for whoever brings a menu for selectors.
 */
import type { Props } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { BFTP, DTP, STP, TP } from "../core/locale/exprCodes";
import type { AnyMap } from "../core/root";
import { page } from "../host/page";
import { SELECTOR_STYLES } from "../models/document";
import { datasetReader } from "../models/grid/datasets";
import { isAll, styleOf } from "./choice";
import { KeepsChoice } from "./KeepsChoice";

const { PULLDOWN, SCROLLER, LIST, RADIO, CHECKBOX, BUTTON, LINK } = SELECTOR_STYLES;
const { METRIC_SLIDER, METRIC_QUAL, SEARCH_BOX, ATTR_QUAL } = SELECTOR_STYLES;
const WITH_MENU: readonly number[] = [LIST, CHECKBOX, BUTTON, LINK];
/** These lie one way only. */
const FIXED: readonly number[] = [SEARCH_BOX, LIST, PULLDOWN, SCROLLER, METRIC_SLIDER, METRIC_QUAL];

/** Subtypes of attributes: those whose elements lie below each other, and those made of others. */
const [RECURSIVE, DERIVED] = [3076, 3077];
/** Data types of metrics with numbers. The last two are numbers with their format, and those of 64 bits. */
const NUMBERS: readonly number[] = [DTP.DOUBLE, DTP.INTEGER, 31, 34];

const NAMES: Record<number, readonly [id: number, text: string]> = {
  [CHECKBOX]: [4733, "Check Boxes"],
  [SCROLLER]: [4730, "Slider"],
  [SEARCH_BOX]: [8967, "Search Box"],
  [LINK]: [4735, "Link Bar"],
  [BUTTON]: [4734, "Button Bar"],
  [RADIO]: [4732, "Radio Buttons"],
  [PULLDOWN]: [4729, "Drop-down"],
  [LIST]: [6738, "List Box"],
  [ATTR_QUAL]: [5443, "Calendar"],
  [METRIC_SLIDER]: [4730, "Slider"],
  [METRIC_QUAL]: [5225, "Qualification"],
};

/** Members that answer whether the selector has one of these styles, or is made from an object of that type. */
const hasStyle = (...styles: number[]) =>
  function (this: KeepsChoice): boolean {
    return styles.includes(styleOf(this.node.defn!));
  };
const isFrom = (type: number, subtype?: number) =>
  function (this: KeepsChoice): boolean {
    const { srct, srcst } = this.node.defn!;
    return Number(srct) === type && (!subtype || Number(srcst) === subtype);
  };

export abstract class AnswersMenus extends KeepsChoice {
  /** It has elements that were made of others. */
  hasDE?: boolean;
  /** Its title has the button of a menu, which may set `selectAll`: to choose all elements, or none. */
  spm = false;
  selectAll?: boolean;

  isMetricSelector = isFrom(TP.METRIC);
  isAttributeSelector = isFrom(TP.ATTR);
  isDerivedAttributeSelector = isFrom(TP.ATTR, DERIVED);
  isRecursiveAttributeSelector = isFrom(TP.ATTR, RECURSIVE);
  isSearchBox = hasStyle(SEARCH_BOX);
  allowsTogglingMultiSelect = hasStyle(PULLDOWN, BUTTON, LINK, SEARCH_BOX, SCROLLER, LIST);
  allowsSameSizeItems = hasStyle(CHECKBOX, RADIO, BUTTON, LINK);
  supportSelectionColor = hasStyle(LIST, LINK);

  override init(props?: Props): void {
    super.init(props);
    const { defn = {} } = this.node ?? {};
    const isOffered = page.zorvApp?.showSelectAllMenuOptionForSelector === 1;
    this.spm = isOffered && !!defn.multi && WITH_MENU.includes(styleOf(defn));
  }

  isAttrQualSelector(): boolean {
    return this.isAttributeSelector() && styleOf(this.node.defn!) === ATTR_QUAL;
  }

  isAttrElemListSelector(): boolean {
    return this.isAttributeSelector() && !this.isAttrQualSelector();
  }

  allowsOrientationChange(): boolean {
    return !this.isAttrQualSelector() && !FIXED.includes(styleOf(this.node.defn!));
  }

  supportsSetTarget(): boolean {
    const { srct, srcst } = this.node.defn!;
    return this.isAttrElemListSelector() || Number(srct) === TP.CONS || Number(srcst) === STP.CUSTOMGROUP;
  }

  /** Whether it can leave out what is chosen. */
  supportsInclude(): boolean {
    const style = styleOf(this.node.defn!);
    const canExclude = this.isMetricSelector() ? style === METRIC_SLIDER : this.isAttributeSelector() && !this.hasDE;
    const isTree = style === CHECKBOX && this.isRecursiveAttributeSelector() && this.isInFilterPanel();
    return canExclude && !isTree && !this.isSolrSelector() && !page.zorvApp?.isInVFConfigMode;
  }

  isSelectionExcluded(): boolean {
    return this.isRecursiveAttributeSelector() && this.node.defn!.include === false;
  }

  isSolrSelector(): boolean {
    return !!(this.model as { isFromSolrCube?(id: string): unknown } & object).isFromSolrCube?.(this.node.defn!.srcid);
  }

  isRankMetricSelector(): boolean {
    return /^rank/i.test(this.findMetric()?.["f"]);
  }

  isNumericMetricSelector(): boolean {
    return this.isMetricSelector() && NUMBERS.includes(Number(this.findMetric()?.["dt"] ?? DTP.DOUBLE));
  }

  private findMetric(): AnyMap | undefined {
    const { srcid } = this.node.defn!;
    return this.model.getDatasetUnits(["mx"], ({ did }) => did === srcid)[0];
  }

  /** The styles that it may switch to, with their names. */
  getSelectorStyleList(): { n: string; v: number }[] {
    return this.findStyles().map((v) => ({ n: desc(...NAMES[v]!), v }));
  }

  private findStyles(): number[] {
    if (this.isMetricSelector()) return [METRIC_SLIDER, METRIC_QUAL];
    if (this.isRecursiveAttributeSelector()) return [CHECKBOX, SEARCH_BOX];
    const isAttribute = this.isAttributeSelector();
    const { srct, srcid } = this.node.defn!;
    if (!isAttribute && Number(srct) !== TP.FILTER && Number(srct) !== TP.CONS) return [];
    const { de, fs = [] } = datasetReader.getUnitFromDataset(this.model.datasets, srcid, TP.ATTR) ?? {};
    const hasDates = !de && fs.some(({ idf, bftp }) => idf && (bftp === BFTP.DATE || bftp === BFTP.DATETIME));
    const isFree = !this.isInFilterPanel();
    return [
      ...[CHECKBOX, SCROLLER],
      ...(isAttribute ? [SEARCH_BOX] : []),
      ...(isFree ? [LINK, BUTTON] : []),
      ...[RADIO, PULLDOWN],
      ...(isFree ? [LIST] : []),
      ...(hasDates ? [ATTR_QUAL] : []),
    ];
  }

  /** People may have chosen something else since a menu has set it to the same. */
  _set_selectAll(_name: string, isOn: boolean): boolean {
    this.selectAll = isOn;
    return true;
  }

  _onselectAllChange({ value }: { value: boolean }): void {
    const elements = this.node.data.elms ?? [];
    this.content?.select?.(value ? [...elements.keys()].filter((index) => !isAll(elements[index]!)) : []);
  }

  // Where it stands

  isInFilterPanel(): boolean {
    return !!this.parent?.isInFilterPanel?.();
  }

  isHorizFP(): boolean {
    return !!this.parent?.isHorizFP?.();
  }

  /** Filters below each other are as wide as their panel. */
  protected fillsPanel(): boolean {
    return this.isInFilterPanel() && !this.isHorizFP();
  }
}
