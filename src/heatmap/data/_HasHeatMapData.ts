import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { TitlePlace } from "../../models/grid/headerRows";
import type { GridData, HeaderCell, ValueCell } from "../../models/gridData";
import { intToHexColor, NO_THRESHOLD_COLOR } from "../colors/colors";
import { hasUserThreshold, thresholdClass } from "../colors/thresholds";
import type { ColorTheme } from "../colors/VisHeatMapColorTheme";
import { layOutTree, levelGaps } from "../layout/layouts";
import type { Rect } from "../layout/rectangles";
import { calculateValuesInTree, getColorValue } from "./aggregation";
import { type DeletedEntry, loadDeleteStatus } from "./deletedItems";
import { canHoldLabel, type HeatMapEntity } from "./HeatMapEntity";
import type { KeptState } from "./keptState";
import { countMetrics, getFormatString, getMetricName } from "./metrics";
import type { HeatMapProps } from "./properties";

/** What the widget's controller brings along. */
export interface HeatMapController {
  view?: { model?: { session?: Record<string, KeptState> } };
  /** The phone was turned. */
  onorientationChange?(event: ObjEvent): void;
}

/** The data side of a heat map: what it knows of its grid data, without any element of the page. */
export const _HasHeatMapData = defineMixin(
  "zorvquib._HasHeatMapData",
  <S extends Class>(Super: S) =>
    class extends Super {
      /** The grid data. */
      declare model?: GridData;
      declare controller?: HeatMapController;
      props!: HeatMapProps;
      colorTheme!: ColorTheme;

      /** The tree of entities; each rendering builds a new one. */
      root?: HeatMapEntity;
      /** One record for each row title, which makes a level of the tree. */
      levelAttributes: { index: number; order: number; isInLOA: boolean }[] = [];
      /** For each level the number of its cells in a row. */
      attSpan: number[] = [];
      /** Where they stand, and the cells of all rows. */
      titlePlaces: readonly TitlePlace[] = [];
      headerRows: readonly (readonly HeaderCell[])[] = [];
      /** The ids of the metrics by column, and "--" for none. */
      metricArray: string[] = [];
      /** Columns of the metrics that give size and colour. The one after the last stands for no metric. */
      sizeMetricIndex = 0;
      colorMetricIndex = 0;
      sizeByMetricMissing = false;
      colorByMetricMissing = false;
      /** By column, see `Aggregation`. */
      aggFunctions: number[] = [];
      /** By column the numbers of all data rows; read when first needed. */
      columns: Float64Array[] = [];
      /** Saved limits of the colour range; not-a-number without. */
      mlmax = Number.NaN;
      mlmin = Number.NaN;
      /** Ranges of the leaves' sizes and of the colour metric; not-a-number when there are no values. */
      smin = Number.NaN;
      smax = Number.NaN;
      cmin = Number.NaN;
      cmax = Number.NaN;
      /** A size was negative: rectangles show absolute values. */
      hasNegativeSizeValue = false;
      /** A leaf stands for several rows: leaves show aggregated values. */
      aggregated = false;
      previousSelected?: HeatMapEntity;

      /** Colours come from the grid's thresholds, from the visualization properties, or from one of the two. */
      userDefinedThresholdForNonFlashMode = false;
      userDefinedThresholdForFlashMode = false;
      userDefinedThreshold = false;
      /** Metric of the colours that stand at fixed values. */
      absoluteColorID?: string;

      /** What the editor's tree has expanded and ticked, and how far it was scrolled. */
      entitiesWithStates?: Record<string, HeatMapEntity[]>;
      dialogScrollerPosition?: number;

      // What the widget provides
      heatMapSize!: Rect;
      scaleFactor!: number;
      /** Dots per inch of the device. */
      DPI!: number;
      /** Intervals between the ticks of the colour legend. */
      legendTickCount!: number;
      /** Label of an entity, with metric values where they are wanted. */
      getLabelForEntity?(entity: HeatMapEntity): string;
      /** The background colour that the page has for a style class. */
      getStyleColor?(className: string): string;

      /** The elements of a path from the root; nothing for an empty path. */
      getObjectByIdx(path: string): HeatMapEntity | undefined {
        if (!path) return undefined;
        return path
          .split(":")
          .reduce<HeatMapEntity | undefined>((at, position) => at?.entityChildren?.[Number(position)], this.root);
      }

      getEntityDisplayName(entity: HeatMapEntity): string {
        return entity.label;
      }

      /** The names of a value column's elements. */
      getMetricName(column: number): string {
        return getMetricName(this.model!, column);
      }

      checkMetricValid(column: number): boolean {
        return column >= 0 && column < countMetrics(this.model!);
      }

      getFormatString(column: number): string {
        return getFormatString(this.model!, column);
      }

      /** Works out the values of all entities from the leaves up. */
      calculateValuesInTree(): void {
        calculateValuesInTree(this);
      }

      /** Gives every entity that takes room on the zoomed map its `size`. */
      layoutEntities(): void {
        const { w, h } = this.heatMapSize;
        const map = { x: 0, y: 0, w: w * this.scaleFactor, h: h * this.scaleFactor };
        layOutTree(this.root!, this.props.layout, map, levelGaps(this.levelAttributes.length, this.DPI));
      }

      /** Visits the entity and what is below it, leaving out what is deleted; with a path, each gets its own. */
      dfs(entity: HeatMapEntity, visit: (entity: HeatMapEntity, path?: string) => void, path?: string): void {
        if (entity.deleted) return;
        visit(entity, path);
        const { entityChildren } = entity;
        if (!entityChildren) return;
        for (let at = 0; at < entityChildren.length; at++) {
          this.dfs(entityChildren[at]!, visit, path === undefined ? path : path ? `${path}:${at}` : String(at));
        }
      }

      /** The grid's thresholds take the place of the saved colours, where it has some for the metric that gives the colour. */
      isColoredByThresholds(): boolean {
        return !this.colorTheme.useDefault && !!this.model!.th?.[this.colorMetricIndex];
      }

      /** Gives the leaves their `color`: groups are never filled. */
      refreshColorInTree(): void {
        const { colorTheme, colorMetricIndex } = this;
        const hasThresholds = this.isColoredByThresholds();
        colorTheme.isWhite = colorTheme.hasNoColorMetric && !hasThresholds;
        const rows = this.model!.gvs?.items;
        const styles = new Map<string, string>();
        this.dfs(this.root!, (entity) => {
          if (entity.entityChildren) return;
          entity.color = hasThresholds
            ? this.thresholdColor(rows?.[entity.rowIndex]?.items?.[colorMetricIndex], colorMetricIndex, styles)
            : intToHexColor(colorTheme.getColor(getColorValue(this, entity)));
        });
      }

      /** Gives the entities that can show one the `text` of their label. */
      refreshLabelInTree(): void {
        // Without metric values a label is the name, which each entity has from the start.
        if (!this.props.showMetricValues) return;
        this.dfs(this.root!, (entity) => {
          if (canHoldLabel(entity)) entity.text = this.getLabelForEntity!(entity);
        });
      }

      /** The colour of the threshold that a cell meets. `known` keeps the colours of styles for further cells. */
      thresholdColor(cell: ValueCell | undefined, metric: number, known?: Map<string, string>): string {
        const style = thresholdClass(this.model!, cell, metric);
        if (style === undefined) return NO_THRESHOLD_COLOR;
        let color = known?.get(style);
        if (color === undefined) {
          color = this.getStyleColor!(style);
          known?.set(style, color);
        }
        return color;
      }

      /** Whether the colours were chosen: in the visualization properties, or by thresholds of the grid. */
      hasUserThreshold(inProperties: boolean): boolean {
        return hasUserThreshold(this, inProperties);
      }

      loadDeleteStatus(entity: HeatMapEntity, entry?: DeletedEntry): void {
        loadDeleteStatus(entity, entry);
      }
    },
);

export type HeatMapData = Mixed<typeof _HasHeatMapData>;
