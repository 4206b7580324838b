import { type Class, defineMixin } from "../../core/classes";
import { zorvquib } from "../../core/root";
import { array } from "../../core/util/array";
import { page } from "../../host/page";
import type { DocModel, FormattedUnit } from "../DocModel";
import { type DataNode, EnumRWUnitType, type LayoutDefinition, type UnitNode } from "../document";
import type { ManipulationAction } from "./service";
import { own } from "./tree";

/** A map's widget, with the keys of the units that are its layers. */
export interface MapWidget extends FormattedUnit {
  parent?: unknown;
  getSdpKeyArr?(): string[];
  /** Whether the key is that of the unit which the map itself shows. */
  isPrimaryKey?(key: string): boolean;
  /** The widget of a layer. */
  fnGetWidget?(key: string): unknown;
}

type Actions = ManipulationAction | ManipulationAction[];

/** What an authoring client's model knows besides: it makes new units and gives them another visualization. */
export interface MapAuthor {
  /** The panel on show. */
  getPanel(): { k: string };
  getCopyEmptyTemplateAction(key: string, panelKey: string): ManipulationAction;
  getUnitChangeVizAction(
    style: string,
    widgetName: string,
    unit: FormattedUnit,
    options: unknown,
    format: object,
  ): ManipulationAction;
  /** Takes a layer's filter off the other units; nothing when it has none. */
  clearVisAsFilterActionForMapLayer(host: unknown, layer: unknown, isRemoved: boolean): Actions | undefined;
}

const LAYER_STYLE = "GoogleMapVisualizationStyle";

/** Map unit → its layers. The application object keeps it for all documents. */
const layersByMap = (): Record<string, string[]> => (page.zorvApp.primaryScdpMap ??= {});

/** Keeps the units that a map shows as its layers: they have data and no widgets. */
export const _HasMapLayers = defineMixin(
  "zorvquib._HasMapLayers",
  <S extends Class<DocModel>>(Super: S) =>
    class extends Super {
      /** The first layout that holds the unit; a layer that is being removed doesn't count. */
      getLayoutKeyByUnitKey(key: string): string | undefined {
        const holds = ({ units }: LayoutDefinition) => own(units, key) && !units![key]!._isDeleted;
        return this.defn?.layouts?.find(holds)?.k;
      }

      getMapLayerKeys(map: MapWidget): string[] {
        return map.getSdpKeyArr?.() ?? [];
      }

      isMapLayerNode(key: string): boolean {
        return Object.values(page.zorvApp?.primaryScdpMap ?? {}).some((keys) => (keys as string[]).includes(key));
      }

      updatePrimaryScdpMap(mapKey: string, layerKey: string, isAdded: boolean): void {
        const layers = layersByMap();
        const others = (layers[mapKey] ?? []).filter((key) => key !== layerKey);
        if (isAdded) layers[mapKey] = layers[mapKey]?.includes(layerKey) ? layers[mapKey] : [...others, layerKey];
        else if (layers[mapKey]) layers[mapKey] = others;
      }

      syncLayerDefn(mapKey: string, layerKeys: string[], isDeleted: boolean): void {
        const { units } = this.findLayout(this.currlaykey) ?? {};
        for (const key of layerKeys) {
          const unit = own(units, key);
          if (isDeleted && unit) unit._isDeleted = true;
          else delete unit?._isDeleted;
        }
        layersByMap()[mapKey] = isDeleted ? [] : layerKeys;
      }

      /** The cached node of a unit that occurs once. */
      getNodeDataByKey(key: string): UnitNode | undefined {
        return this.getLayoutDataCache(this.currlaykey)?.[this.idOfProvider(key)];
      }

      getMapLayerDataByLayerKey(key: string): DataNode | undefined {
        return this.getNodeDataByKey(key)?.data;
      }

      getMapLayersDataByHostKey(mapKey: string): Record<string, DataNode | undefined> {
        const keys = page.zorvApp?.primaryScdpMap?.[mapKey] ?? [];
        const cache = this.getLayoutDataCache(this.currlaykey);
        const layoutKey = this.getLayoutKeyByUnitKey(mapKey);
        const dataOf = (k: string) => cache?.[this.getWidgetId({ k, wid: 1 }, layoutKey)]?.data;
        return Object.fromEntries(keys.map((key: string) => [key, dataOf(key)]));
      }

      // Changes

      getDeleteMapLayersActions(layerKeys: string[]): ManipulationAction[] {
        return layerKeys.map((unitKey) => {
          const unitType = this.getLayoutUnitDefn(unitKey)?.t ?? EnumRWUnitType.GRAPH;
          return { act: "removeUnit", unitKey, unitType };
        });
      }

      getFormatSDPAction(map: MapWidget, layerKeys: string[]): ManipulationAction {
        const FormattingWidget = { SecondaryDataProviders: layerKeys.join(",") };
        return this.getUnitFormatAction(map, 1, { FormattingWidget }, true);
      }

      /** Adds what makes a new layer of that name. Answers the layer's key; `options` go to the visualization's change. */
      addMapLayerActions(map: MapWidget, actions: ManipulationAction[], options: unknown, name: string): string {
        const author = this as unknown as MapAuthor;
        const key = this.getNextKey();
        const widgetName = zorvquib.AndroidVisList?.findWidgetName?.(LAYER_STYLE) ?? "";
        const unit = { k: key, defn: { t: EnumRWUnitType.GRID } };
        const zones = { nodeKey: key, treeType: map.defn?.["tt"], datasetType: 3, widgetType: "6" };
        const format = { FormattingAppearance: { Visible: 0, Name: name } };
        actions.push(
          author.getCopyEmptyTemplateAction(key, author.getPanel().k),
          { act: "updateTemplate", keyContext: key, actions: [{ act: "createDefaultDropZones", ...zones }] },
          author.getUnitChangeVizAction(LAYER_STYLE, widgetName, unit, options, format),
          { act: "changeGridDisplayMode", nodeKey: key, displayMode: 1 },
          this.getFormatSDPAction(map, [...this.getMapLayerKeys(map), key]),
        );
        return key;
      }

      /** Adds what takes the layers away when the map becomes another visualization. */
      getExtraActionsForChangeMapViz(
        map: MapWidget,
        layerKeys: string[],
        actions: ManipulationAction[],
      ): ManipulationAction[] {
        if (!layerKeys.length) return actions;
        const author = this as unknown as MapAuthor;
        for (const key of layerKeys) {
          if (map.isPrimaryKey?.(key)) continue;
          const cleared = author.clearVisAsFilterActionForMapLayer(map.parent, map.fnGetWidget?.(key), true);
          actions.push(...array.ensureArray(cleared));
        }
        actions.push(...this.getDeleteMapLayersActions(layerKeys), this.getFormatSDPAction(map, []));
        this.syncLayerDefn(map.k, layerKeys, true);
        return actions;
      }

      removeMapLayerActions(map: MapWidget, layerKey: string, actions: ManipulationAction[]): void {
        actions.push(
          ...this.getDeleteMapLayersActions([layerKey]),
          this.getFormatSDPAction(map, this.getMapLayerKeys(map)),
        );
      }
    },
);
