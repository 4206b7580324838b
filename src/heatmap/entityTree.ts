/** Builds the tree of entities from the rows of the grid data. */
import { localeText } from "../core/locale/descriptors";
import type { HeaderCell, TitleElement } from "../models/gridData";
import type { HeatMapData } from "./_HasHeatMapData";
import { isListed, unescapeMarkup } from "./deletedItems";
import { HeatMapEntity } from "./HeatMapEntity";
import { readAggregationSettings, selectMetrics } from "./metrics";

const NO_CELLS: HeaderCell[] = [];

/** The elements that a data row has for a row title, one for each of its forms; empty cells have none. */
export function titleElements(map: HeatMapData, row: number, title: number): TitleElement[] {
  const cells = map.model!.ghs!.rhs!.items![row]?.items ?? NO_CELLS;
  const elements = map.model!.gts!.row![title]?.es;
  const first = map.attSpan.slice(0, title).reduce((sum, span) => sum + span, 0);
  return cells.slice(first, first + map.attSpan[title]!).flatMap(({ idx }) => elements?.[idx] ?? []);
}

/** A group whose children are still being gathered: groups above the last level, leaves on it. */
class Branch<Child> {
  /** By the element that the first form shows: rows that agree in it belong together. */
  readonly children = new Map<number, Child>();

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

/** Whether the row is a subtotal, which the map works out itself. */
function isSubtotal(cells: HeaderCell[]): boolean {
  for (const { etk } of cells) if (etk === -1 || etk === "-1") return true;
  return false;
}

/** Finds the entity selected at first: that of the row with the most levels in the grid's selection. */
class SelectionFinder {
  entity?: HeatMapEntity = undefined;
  private most = 0;

  constructor(private readonly depth: number) {}

  look(cells: HeaderCell[], leaf: HeatMapEntity): void {
    let marked = 0;
    for (let level = 0; level < this.depth; level++) {
      if (cells[level]?.cet === undefined || ++marked <= this.most) continue;
      this.most = marked;
      this.entity = level === this.depth - 1 ? leaf : undefined;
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
  map.columns = [];
  map.levelAttributes = titles.map((_, index) => ({ index, order: index + 1, isInLOA: true }));
  map.attSpan = titles.map(({ fs }) => Math.max(fs?.length ?? 0, 1));
  map.root = new HeatMapEntity(0, undefined, 0, -1, "");

  const last = titles.length - 1;
  /** Where the cells of each title begin. */
  const starts = map.attSpan.map((_, title) => map.attSpan.slice(0, title).reduce((sum, span) => sum + span, 0));
  const nameOf = (row: number, cells: HeaderCell[], level: number): string =>
    map.attSpan[level] === 1
      ? (titles[level]!.es?.[cells[starts[level]!]?.idx ?? -1]?.n ?? "")
      : titleElements(map, row, level)
          .map(({ n }) => n)
          .join(" ");
  const root = new Branch<any>(map.root);
  const selection = new SelectionFinder(titles.length);
  const rows = data.ghs?.rhs?.items ?? [];
  const hasDeletions = Object.keys(map.props.deletedList).length > 0;

  for (let row = 0; row < rows.length; row++) {
    const cells = rows[row]!.items ?? NO_CELLS;
    if (isSubtotal(cells)) continue;
    let branch = root;
    for (let level = 0; level < last; level++) {
      const element = cells[starts[level]!]?.idx ?? -1;
      let child: Branch<any> | undefined = branch.children.get(element);
      if (!child) {
        child = new Branch(branch.append(level, row, nameOf(row, cells, level)));
        branch.children.set(element, child);
      }
      branch = child;
    }
    const element = cells[starts[last]!]?.idx ?? -1;
    let leaf: HeatMapEntity | undefined = branch.children.get(element);
    if (leaf) {
      leaf.mergedRows ??= [leaf.rowIndex];
      leaf.mergedRows.push(row);
      map.aggregated = true;
    } else {
      leaf = branch.append(last, row, nameOf(row, cells, last));
      branch.children.set(element, leaf);
      if (hasDeletions) {
        const names = titles.map((_, level) => unescapeMarkup(nameOf(row, cells, level)));
        if (isListed(map.props.deletedList, names)) {
          leaf.deleted = true;
          map.colorTheme.useDefault = false;
        }
      }
    }
    selection.look(cells, leaf);
  }
  map.previousSelected = selection.entity;
}
