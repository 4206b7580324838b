/** The classes that show each visualization style inside the app. The loader page has a table of its own. */
import { DynamicClassFactory } from "../core/classes";
import { publish, walk, zorvquib } from "../core/root";
import { page } from "../host/page";
import { EnumRWUnitType, type UnitDefinition } from "../models/document";

/** Class names are paths below the root. */
export interface VisEntry {
  /** The server's data style. */
  s: string;
  /** Widget class, and the one for documents where it differs. */
  c: string;
  dc?: string;
  /** Model class; the builder's own when absent. */
  m?: string;
  [member: string]: any;
}

/** Style name → its classes. */
const styles = new Map<string, VisEntry>([
  ["AndroidImageMapStyle", { s: "ImageMapVisualizationDataStyle", c: "AndroidVisMap" }],
  ["ImageViewerVisualizationStyle", { s: "VisualizationDataStyle", c: "ImageCarousel" }],
  ["AndroidPhotoUploaderStyle", { s: "VisualizationDataStyle", c: "PhotoUploader" }],
  ["MicroChartsVisualizationStyle", { s: "MicroChartVisualizationDataStyle", c: "VisMicroChart" }],
  ["HeatMapVisualizationStyle", { s: "HeatMapVisualizationDataStyle", c: "VisHeatMap" }],
  [
    "TimeSeriesAjaxVisualizationStyle",
    { s: "TimeSeriesVisualizationDataStyle", c: "AndroidVisTimeSeries", dc: "DocVisTimeSeries" },
  ],
  [
    "AndroidMapStyle",
    {
      s: "MapVisualizationDataStyle",
      c: "maps.AndroidRptMap",
      m: "maps.AndroidMapModel",
      dc: "maps.AndroidDocMap",
    },
  ],
  [
    "InteractiveGridAjaxVisualizationStyle",
    {
      s: "InteractiveGridDataStyle",
      c: "AndroidInteractiveGridXtab",
      m: "DocXtabModel",
      dc: "DocInteractiveGridXtab",
    },
  ],
]);

export const AndroidVisList = publish("zorvquib.AndroidVisList", {
  getVis(name: string): VisEntry | null {
    const plugins: Record<string, VisEntry> = page.zorvConfig?.pluginsVisList ?? {};
    return styles.get(name) ?? (Object.hasOwn(plugins, name) ? plugins[name]! : null);
  },

  /** The style that a widget class shows in a document or a report, or the empty text. */
  findVisName(className: string): string {
    const name = className.replace(/^zorvquib\./, "");
    const all = [...styles, ...Object.entries<VisEntry>(page.zorvConfig?.pluginsVisList ?? {})];
    return all.find(([, { c, dc }]) => c === name || dc === name)?.[0] ?? "";
  },

  /** The class itself, or for an editable grid the class that writes changes back. */
  getVisClass(WidgetClass: any, { txi, t }: UnitDefinition): any {
    if (!txi || t !== EnumRWUnitType.QUIBVISUALIZATION) return WidgetClass;
    const mixins = ["_CanSupportTransaction", "_IsEditableXtab"].map((name) => walk(name, zorvquib));
    return DynamicClassFactory.newComponent(WidgetClass, mixins);
  },
});
