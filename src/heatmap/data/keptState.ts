/** What outlives a rendering: it is kept on the model of the view that the widget's controller holds. */
import type { HeatMapData } from "./_HasHeatMapData";
import { type DeletedList, mergeDeletedLists } from "./deletedItems";
import { displayPath, type HeatMapEntity } from "./HeatMapEntity";

/** An entity of the editor's tree that was expanded or ticked. */
interface EntityState {
  /** The display names, its own first. */
  pathName: string[];
  isExpanded?: boolean;
  isSelected?: boolean;
}

export interface KeptState {
  /** The info box offers to delete. */
  db?: boolean;
  dl?: DeletedList;
  /** The editor's page shown last, and how far its tree was scrolled. */
  navigatingIndex?: number;
  isEditing?: boolean;
  dialogScrollerPosition?: number;
  /** By the names of the editor's lists. */
  entitiesWithStates?: Record<string, EntityState[]>;
}

/** Unit key → what the last rendering of the unit has left: the maps of a document share a controller. */
function keptStates(map: HeatMapData): Record<string, KeptState> | undefined {
  const model = map.controller?.view?.model;
  if (model) model.session ??= {};
  return model?.session;
}

const unitOf = ({ model }: HeatMapData): string => model?.k ?? "";

export function saveKeptState(map: HeatMapData): void {
  const kept = keptStates(map);
  if (!kept || !map.props) return;
  const { delButtonEnabled, deletedList, navigatingIndex, isEditing } = map.props;
  const lists = Object.entries(map.entitiesWithStates ?? {});
  kept[unitOf(map)] = {
    db: delButtonEnabled,
    dl: deletedList,
    ...(typeof navigatingIndex === "number" && { navigatingIndex }),
    ...(isEditing && { isEditing }),
    ...(map.dialogScrollerPosition && { dialogScrollerPosition: map.dialogScrollerPosition }),
    entitiesWithStates: Object.fromEntries(
      lists.map(([name, entities]) => [
        name,
        entities.map((entity) => ({
          pathName: displayPath(entity).reverse(),
          isExpanded: entity.isExpanded,
          isSelected: entity.isSelected,
        })),
      ]),
    ),
  };
}

/** To be called when the visualization properties have been read, before the tree is built. */
export function restoreKeptState(map: HeatMapData): void {
  const kept = keptStates(map)?.[unitOf(map)];
  if (!kept) return;
  const { props } = map;
  if (kept.db !== undefined) props.delButtonEnabled = kept.db;
  if (kept.dl) props.deletedList = mergeDeletedLists(props.deletedList, kept.dl);
  if (typeof kept.navigatingIndex === "number") props.navigatingIndex = kept.navigatingIndex;
  props.isEditing = kept.isEditing;
  if (kept.dialogScrollerPosition) map.dialogScrollerPosition = kept.dialogScrollerPosition;
}

/** Hands the editor's states over to the entities of a new tree; what is gone from the data is forgotten. */
export function carryOverStates(map: HeatMapData): void {
  const kept = keptStates(map)?.[unitOf(map)]?.entitiesWithStates;
  if (!kept || !map.root) return;
  const find = entityFinder(map.root);
  map.entitiesWithStates = {};
  for (const [name, states] of Object.entries(kept)) {
    map.entitiesWithStates[name] = states.flatMap(({ pathName, isExpanded, isSelected }) => {
      const entity = find(pathName);
      return entity ? Object.assign(entity, { isExpanded, isSelected }) : [];
    });
  }
}

/** Finds entities by display names, their own first. Each group's children are gone through once. */
function entityFinder(root: HeatMapEntity) {
  const known = new Map<HeatMapEntity, Map<string, HeatMapEntity>>();
  const childOf = (entity: HeatMapEntity | undefined, name: string) => {
    if (!entity?.entityChildren) return undefined;
    let children = known.get(entity);
    if (!children) {
      children = new Map(entity.entityChildren.map((child) => [child.label, child]));
      known.set(entity, children);
    }
    return children.get(name);
  };
  return (names: string[]) => names.reduceRight(childOf, root as HeatMapEntity | undefined);
}
