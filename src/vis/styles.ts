/** The kinds of visualization. */
import { publish } from "../core/root";

publish("zorvquib.qx.viz.EnumWidgetTypes", {
  GRID: 0,
  GRAPH_MATRIX: 1,
  HEATMAP: 2,
  NETWORK: 3,
  IMAGELAYOUT: 4,
  ESRIMAP: 5,
  GOOGLEMAP: 6,
  CUSTOM: 7,
} as const);

/** A visualization's name in the server's data. */
export const EnumVizStyles = publish("zorvquib.qx.viz.EnumVizStyles", {
  GRAPH_MATRIX: "GraphMatrixVisualizationStyle",
  NETWORK: "NetworkVisualizationStyle",
  HEAT_MAP: "QXHeatMapVisualizationStyle",
  GOOGLE_MAP: "GoogleMapVisualizationStyle",
  ESRI_MAP: "ESRIMapVisualizationStyle",
  IMAGE_LAYOUT: "ImageLayoutVisualizationStyle",
  NEW_GRAPH_MATRIX: "NewGraphMatrixVisualizationStyle",
} as const);
