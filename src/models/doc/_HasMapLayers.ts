import { type Class, defineMixin } from "../../core/classes";
import { page } from "../../host/page";
import type { DocModel, FormattedUnit } from "../DocModel";
import { type DataNode, EnumRWUnitType, type LayoutDefinition, type UnitNode } from "../document";
import type { ManipulationAction } from "./service";
import { own } from "./tree";

/** A map's widget, with the keys of the units that are its layers. */
export interface MapWidget extends FormattedUnit {
  getSdpKeyArr?(): string[];
}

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

      removeMapLayerActions(map: MapWidget, layerKey: string, actions: ManipulationAction[]): void {
        actions.push(
          ...this.getDeleteMapLayersActions([layerKey]),
          this.getFormatSDPAction(map, this.getMapLayerKeys(map)),
        );
      }
    },
);
