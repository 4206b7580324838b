/** Builds the tree of entities from the rows of the grid data. */
import { localeText } from "../../core/locale/descriptors";
import { isMetricsTitle } from "../../models/grid/cells";
import { completeRows, findTitlePlaces, isSubtotal } from "../../models/grid/headerRows";
import type { GridData, GridTitle, HeaderCell, SelectorControl, TitleElement } from "../../models/gridData";
import type { HeatMapData } from "./_HasHeatMapData";
import { isListed, unescapeMarkup } from "./deletedItems";
import { HeatMapEntity } from "./HeatMapEntity";
import { readAggregationSettings, selectMetrics } from "./metrics";

/** The elements that a data row has for a row title, one for each of its forms; empty cells have none. */
export function titleElements(map: HeatMapData, row: number, title: number): TitleElement[] {
  const elements = map.model!.gts!.row![title]?.es;
  const { first, cells } = map.titlePlaces[title]!;
  return map.headerRows[row]!.slice(first, first + cells).flatMap(({ idx }) => elements?.[idx] ?? []);
}

/** What a row title selects with. */
export const selectorOf = (title: GridTitle): SelectorControl | undefined =>
  isMetricsTitle(title) ? undefined : title.sc;

/** The deepest row title with a selector. Without any it is the last one. */
function selectingLevel({ gts }: GridData): number {
  const titles = gts?.row ?? [];
  const level = titles.findLastIndex((title) => selectorOf(title));
  return level < 0 ? titles.length - 1 : level;
}

/** What a touch on the entity chooses: itself or the group around it that has a selector. A group above that has none. */
export function chosenBy(map: HeatMapData, entity?: HeatMapEntity): HeatMapEntity | undefined {
  const level = selectingLevel(map.model!);
  let at = entity;
  while (at && at.level > level) at = at.parentEntity;
  return at?.level === level ? at : undefined;
}

/**
 * A group whose children are still being gathered: other groups, or leaves. They are found by the element that the first
 * form shows, since rows that agree in it belong together.
 */
class Branch {
  groups?: Map<number, Branch> = undefined;
  leaves?: Map<number, HeatMapEntity> = undefined;

  constructor(readonly entity: HeatMapEntity) {
    entity.entityChildren = [];
  }

  /** Makes an entity for the row as the last child. */
  append(level: number, row: number, name: string): HeatMapEntity {
    const { entity } = this;
    const siblings = entity.entityChildren!;
    const made = new HeatMapEntity(level, entity, siblings.length, row, name);
    siblings.push(made);
    return made;
  }
}

/** Takes the rows in one after the other and finds each its place in the tree. */
class TreeBuilder {
  private readonly titles: GridTitle[];
  private readonly last: number;
  private readonly root: Branch;
  private readonly hasDeletions: boolean;
  /** The most levels of a row that are in the grid's selection. */
  private mostSelected = 0;

  constructor(private readonly map: HeatMapData) {
    this.titles = map.model!.gts!.row!;
    this.last = this.titles.length - 1;
    this.root = new Branch(map.root!);
    this.hasDeletions = Object.keys(map.props.deletedList).length > 0;
  }

  add(row: number, cells: readonly HeaderCell[]): void {
    const { map, last } = this;
    let branch = this.root;
    for (let level = 0; level < last; level++) {
      const element = this.elementOf(cells, level);
      branch.groups ??= new Map();
      let child = branch.groups.get(element);
      if (!child) {
        child = new Branch(branch.append(level, row, this.nameOf(row, cells, level)));
        branch.groups.set(element, child);
      }
      branch = child;
    }
    const element = this.elementOf(cells, last);
    branch.leaves ??= new Map();
    let leaf = branch.leaves.get(element);
    if (leaf) {
      leaf.mergedRows ??= [leaf.rowIndex];
      leaf.mergedRows.push(row);
      map.aggregated = true;
    } else {
      leaf = branch.append(last, row, this.nameOf(row, cells, last));
      branch.leaves.set(element, leaf);
      if (this.hasDeletions && this.isDeleted(row, cells)) {
        leaf.deleted = true;
        for (let at = leaf.parentEntity; at; at = at.parentEntity) at.hasChildDeleted = true;
        map.colorTheme.useDefault = false;
      }
    }
    this.selectAtFirst(cells, leaf);
  }

  private elementOf(cells: readonly HeaderCell[], level: number): number {
    return cells[this.map.titlePlaces[level]!.first]?.idx ?? -1;
  }

  private nameOf(row: number, cells: readonly HeaderCell[], level: number): string {
    if (this.map.attSpan[level] === 1) return this.titles[level]!.es?.[this.elementOf(cells, level)]?.n ?? "";
    const names = titleElements(this.map, row, level).map(({ n }) => n);
    return names.join(" ");
  }

  private isDeleted(row: number, cells: readonly HeaderCell[]): boolean {
    const names = this.titles.map((_, level) => unescapeMarkup(this.nameOf(row, cells, level)));
    return isListed(this.map.props.deletedList, names);
  }

  /** The row with the most selected levels tells what is selected; one that is selected in part selects nothing. */
  private selectAtFirst(cells: readonly HeaderCell[], leaf: HeatMapEntity): void {
    let selected = 0;
    for (let level = 0; level <= this.last; level++) {
      if (cells[this.map.titlePlaces[level]!.first]?.cet === undefined || ++selected <= this.mostSelected) continue;
      this.mostSelected = selected;
      const chosen = chosenBy(this.map, leaf)!;
      this.map.previousSelected = level < chosen.level ? undefined : chosen;
    }
  }
}

/** Chooses the metrics and makes a new tree, in which nothing is aggregated yet. Without a row title there is none. */
export function buildEntityTree(map: HeatMapData): void {
  const data = map.model!;
  selectMetrics(map);
  readAggregationSettings(map);
  const titles = data.gts?.row ?? [];
  if (!titles.length) {
    data.err = localeText(
      "HEATMAP_VALIDATION",
      11147,
      "The Heat Map requires at least one attribute on row axis to render properly; it is recommended that two metrics be placed on the column axis as well.",
    );
    return;
  }
  map.hasNegativeSizeValue = false;
  map.aggregated = false;
  map.previousSelected = undefined;
  map.columns = [];
  map.levelAttributes = titles.map((_, index) => ({ index, order: index + 1, isInLOA: true }));
  map.titlePlaces = findTitlePlaces(data);
  map.attSpan = map.titlePlaces.map(({ cells }) => cells);
  map.headerRows = completeRows(data, map.titlePlaces);
  map.root = new HeatMapEntity(0, undefined, 0, -1, "");
  const builder = new TreeBuilder(map);
  map.headerRows.forEach((cells, row) => {
    // The map works subtotals out itself.
    if (!cells.some(isSubtotal)) builder.add(row, cells);
  });
}
