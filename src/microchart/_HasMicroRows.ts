/** From grid data to columns and rows. */

import { rawValue } from "../charts/values";
import { type Class, defineMixin } from "../core/classes";
import { plainPixel } from "../core/density";
import { localeText } from "../core/locale/descriptors";
import { measureTextHeight, measureTextWidthWithCanvas } from "../vis/util/textSize";
import { css } from "../widgets/css";
import { nameIn, valueIn } from "./model/cellContent";
import { findColumnOrder, type Layout } from "./model/columnOrder";
import { buildColumnInfos, COLUMN, type ColumnInfo, numberColumns, plainColumn, rebindColumns } from "./model/columns";
import { divideColumns, fitColumns, type MeasuredRow, measureColumns } from "./model/columnWidths";
import { buildKpiRowModels, GroupRows, matrixOf, type RowModels, type Source, VALUE } from "./model/rowModels";
import { flattenVisibleTree, MicroRow } from "./model/rows";
import { countCategoryTitles, drivesSelector, HeaderGroups, type RowTitle, readTitles } from "./model/titles";
import { buildTree, findMarked, newRoot, type TreeNode } from "./model/tree";
import type { MicroChartStatus } from "./status";
import { isFixed } from "./theme";
import type { VisMicroChartBase } from "./VisMicroChartBase";

/** A tree has at least an outer and an inner attribute besides the one of the points. */
const LEAST_TREE = 3;
/** So many rows decide the widths of the columns. */
const MEASURED_ROWS = 50;
/** Pixels that a bullet with a label below it needs. */
const LABELLED_ROW = 36 * plainPixel();

/** A node that is selected. Of one that a filter has taken from the tree only the id is known. */
export type SelectedNode = Pick<TreeNode, "id" | "n"> & Partial<Pick<TreeNode, "treePath" | "attrElemIdx">>;
/** The selected node of each level, outermost first; a level may have none. */
export type SelectedNodes = (SelectedNode | undefined)[];

export const _HasMicroRows = defineMixin(
  "zorvquib._HasMicroRows",
  <S extends Class<VisMicroChartBase>>(Super: S) =>
    class extends Super {
      /** See `rowOf`: a list has only those that were asked for. */
      rows: MicroRow[] = [];
      /** The list of rows does not show the tree as it is now. */
      rowsNeedRebuild = true;
      rowModels: RowModels = [];
      rowTitles: RowTitle[] = [];
      _source?: Source;

      tree: TreeNode = newRoot();
      /** The level of the innermost nodes. */
      maxTreeLevel = -1;
      /** The level down to which the whole tree is open; -1 when people have opened nodes one by one. */
      expandToLevel = -1;
      /** What is selected in the tree, and what was with the last selection that was handed over. */
      currSelectedObj: SelectedNodes = [];
      lastSelectedObj: SelectedNodes = [];

      /** Every attribute drives a selector: taps select whole rows. */
      isAllAttrSelectable = false;
      linkColumnCount = 0;
      mainFormAttrColumnCount = 0;
      /** Columns of the part that stays. */
      attrColumnCount = 0;
      /** What the last widget of this unit has left, until this one stands. */
      mcStatus?: MicroChartStatus;

      /** How many metrics a key figure has, 0 in other charts. */
      get kpiSize(): number {
        return this.isKPI ? this.otherProps.mnMetricsPerKPI : 0;
      }

      initModel(): void {
        this.initTree();
        this.rowsNeedRebuild = true;
        this.rows = [];
        this.rowModels = [];
        this.isKPI = this.showMinLabel = false;
        this.hideErrorMessage();
      }

      initTree(): void {
        this.tree = newRoot();
        this.currSelectedObj = [];
        this.lastSelectedObj = [];
      }

      /** Works out what is to be shown, or answers why nothing can be. New data may keep the columns as they are. */
      processModel(keepsColumns = false): string | undefined {
        const data = this.model!;
        this.initModel();
        const metrics = data.gts?.col?.[0];
        if (!data.gts?.row?.length || data.gts.col?.length !== 1 || !metrics?.es?.length) {
          return localeText(
            "MICROCHART_TEMPLATE_REQUIREMENT",
            8424,
            "The widget requires at least two attributes on row axis and one metrics in column axis OR exactly one attribute on row axis and at least one metric on column axis for KPI List mode.",
          );
        }
        const titles = (this.rowTitles = readTitles(data));
        const firstCategory = titles.length - countCategoryTitles(titles);
        this.isKPI = !firstCategory;
        if (titles.length < LEAST_TREE || this.isKPI) this.isTreeMode = false;
        this.inheritStyles();
        if (keepsColumns) rebindColumns(this.colInfos, titles, metrics);
        else this.buildColumns({ titles, firstCategory, metrics });
        const size = this.otherProps.mnMetricsPerKPI;
        if (this.isKPI && !(size >= 1 && size <= metrics.es.length)) {
          return "Metric per KPI should be at least 1 or less than or equal to the total number of Metrics in the widget";
        }
        this.buildRowModels({ titles, firstCategory, metrics });
        if (!this.rowModels.length) {
          return "No data returned for this view, this might be because the applied filter excludes all data";
        }
        this.showMinLabel = this.needsBulletMinLabel();
        this.buildRows();
        data.processed = true;
        return undefined;
      }

      private buildColumns(parts: Pick<Layout, "titles" | "firstCategory" | "metrics">): void {
        const { isTreeMode: isTree, isKPI, enableSmoothScroll: isSplit, model } = this;
        const { sparklineProps, barProps, bulletProps, otherProps } = this;
        const props = { sparklineProps, barProps, bulletProps, otherProps };
        const layout: Layout = { ...parts, isTree, isKPI, isSplit, props };
        const chartPadding = Math.round(3 * plainPixel());
        const order = findColumnOrder(layout, model!.vp);
        const source = { ...layout, data: model!, styles: this, inheritsStyles: this.inheritsStyles, chartPadding };
        Object.assign(this, buildColumnInfos({ ...source, ...order }));
      }

      /** The grid's letters can't be read on the colours of a fixed theme. */
      private get inheritsStyles(): boolean {
        return this.otherProps.mbInheritFromGridGraph && !isFixed(this.theme);
      }

      /** Takes over the classes of the grid's headers and values. */
      private inheritStyles(): void {
        this.headerCssClass = this.valueCssClass = "";
        if (!this.inheritsStyles) return;
        const { css: classes = [], headercni, valuecni } = this.model!;
        this.headerCssClass = classes[headercni || 0]?.n ?? "";
        this.valueCssClass = classes[valuecni || classes.length - 1]?.n ?? "";
        if (!this.valueCssClass) return;
        const font = this.fonts.of(this.valueCssClass, true);
        this.fontSize = String(font.fontSize);
        const height = measureTextHeight("a", font);
        this.otherProps.mRowHeight = Math.max(this.otherProps.mRowHeight, height);
      }

      // Rows

      private buildRowModels(parts: Pick<Source, "titles" | "firstCategory" | "metrics">): void {
        const { model, isKPI, isTreeMode } = this;
        const data = model!;
        const { titles, firstCategory } = parts;
        const headers = new HeaderGroups(data, titles, titles[firstCategory]?.first ?? 0);
        const source: Source = { ...parts, data, headers };
        if (this.otherProps.mbInheritFromGridGraph) source.colorOf = this.newColorReader();
        this._source = source;
        if (isKPI) {
          this.rowModels = buildKpiRowModels(source, this.otherProps.mnMetricsPerKPI);
          return;
        }
        if (!headers.rowCount) return;
        const rows = new GroupRows(source, isTreeMode);
        this.rowModels = rows;
        for (const title of titles.slice(0, firstCategory + 1)) {
          title.ctlMatrix = drivesSelector(title) ? matrixOf(rows, source, title) : undefined;
        }
        if (titles.some(({ ctlMatrix }) => ctlMatrix)) {
          const owners = titles.flatMap((title) =>
            Array.from({ length: Math.max(title.forms.length, 1) }, () => title),
          );
          for (const [place, element] of headers.selected()) owners[place]?.ctlMatrix?.selectedIdx.add(element);
        }
        if (!isTreeMode) return;
        this.maxTreeLevel = firstCategory - 1;
        const expansion = this.findExpansion();
        this.expandToLevel = expansion.expandToLevel;
        buildTree(this.tree, rows, headers, titles.slice(0, firstCategory), expansion);
        const kept = this.mcStatus?.currSelectedObj;
        const isSelected = titles.some(({ ctlMatrix }) => ctlMatrix?.selectedIdx.size);
        // Data that mark something say what is selected of all that they have. What they lack is selected as before.
        const isSaid = (node: SelectedNodes[number]) => isSelected && !!node?.treePath;
        if (kept) this.currSelectedObj = this.findNodes(kept).map((node) => (isSaid(node) ? undefined : node));
      }

      /** What people had opened, or what the report opens by itself. */
      private findExpansion() {
        const { mcStatus, maxTreeLevel } = this;
        if (mcStatus?.expandToLevel !== undefined) {
          return { expandToLevel: mcStatus.expandToLevel, expandedEntry: mcStatus.expandedEntryArray };
        }
        const { allExpanded, expandedEntry } = this.model!.vp?.exps?.tree ?? {};
        return { expandToLevel: String(allExpanded) === "true" ? maxTreeLevel - 1 : -1, expandedEntry };
      }

      /** The nodes of these ids, each below the one before. Those that the tree doesn't have are selected all the same. */
      findNodes(ids: readonly (string | null | undefined)[]): SelectedNodes {
        const found = findMarked(this.tree, (level) => {
          const wanted = ids[level];
          if (level >= ids.length) return () => false;
          return wanted == null ? undefined : ({ id }) => id === wanted;
        });
        return ids.map((id, level) => found[level] ?? (id == null ? undefined : { id }));
      }

      /** The background colour of a style class; each is asked for once. */
      private newColorReader(): (cssClass: string) => string | undefined {
        const colors = new Map<string, string | undefined>();
        return (cssClass) => {
          if (!colors.has(cssClass)) {
            const { backgroundColor } = css.getComputedStyle(this.fonts.show(cssClass));
            colors.set(cssClass, backgroundColor === "rgba(0, 0, 0, 0)" ? undefined : backgroundColor);
          }
          return colors.get(cssClass);
        };
      }

      /** Whether some bullet begins below its axis. */
      private needsBulletMinLabel(): boolean {
        if (!this.showGauge) return false;
        const { mfMinValue } = this.bulletProps;
        let isBelow = false;
        for (let row = 0; row < this.rowModels.length && !isBelow; row++) {
          isBelow = rawValue(this.rowModels.at(row)!.refv[VALUE.bullet]) < mfMinValue;
        }
        if (isBelow) this.otherProps.mRowHeight = Math.max(this.otherProps.mRowHeight, LABELLED_ROW);
        return isBelow;
      }

      /** Brings the list of rows in line with the tree. */
      buildRows(): void {
        if (!this.rowsNeedRebuild) return;
        this.rows = this.isTreeMode ? flattenVisibleTree(this.tree) : new Array(this.rowModels.length);
        this.rowsNeedRebuild = false;
      }

      rowOf(rowIdx: number): MicroRow {
        return (this.rows[rowIdx] ??= new MicroRow(this.rowModels.at(rowIdx), rowIdx));
      }

      // Widths

      /** Sizes the columns, and finds out whether the charts have to scroll beside the names. */
      computeColumnWidths(): void {
        const { colInfos, sizes } = this;
        const width = this.getWidth();
        if (!this.enableSmoothScroll) {
          fitColumns(colInfos, width, sizes);
          return;
        }
        measureColumns(colInfos, {
          sizes,
          spacing: this.metricColumnsSpacing,
          // The first rows of a whole tree lie deep in it, where totals are small.
          rows: this.isTreeMode
            ? [...this.rows.slice(0, MEASURED_ROWS), ...flattenVisibleTree(this.tree, true, MEASURED_ROWS)]
            : Array.from({ length: Math.min(this.rows.length, MEASURED_ROWS) }, (_, row) => this.rowOf(row)),
          textIn: (column, row) => this.textIn(column, row),
          widthOf: (text, { cssClass, isBold }) => {
            const font = this.fonts.of(cssClass, isBold);
            return measureTextWidthWithCanvas(text, font, font.bonus);
          },
        });
        const { left, right, scrolls } = divideColumns(colInfos, this.attrColumnCount, width, sizes);
        this.leftWidth = left;
        this.rightWidth = right;
        this.enableSmoothScroll = this.scrollerConfig.hScroll = scrolls;
        if (scrolls) {
          const shadow = plainColumn(COLUMN.shadow, "", this);
          shadow.colWidth = sizes.dropShadow;
          colInfos.splice(this.attrColumnCount, 0, shadow);
          numberColumns(colInfos);
        }
        this.dropShadowDiv.style.display = scrolls ? "block" : "none";
        this.leftBox.style.width = `${left}px`;
        Object.assign(this.itemsContainerNode.style, { left: `${left}px`, width: `${width - left}px` });
        this.rightBox.style.width = `${right}px`;
      }

      /** The text that decides how wide a cell has to be. */
      private textIn(column: ColumnInfo, { model, treeNode }: MeasuredRow) {
        const isBold = treeNode?.level === 0;
        const own = treeNode ? `quib-branch ${column.valueCssClass}` : column.valueCssClass;
        if (column.type !== COLUMN.value) {
          return { text: nameIn(column, model, treeNode), font: { cssClass: own, isBold } };
        }
        const { text = "", thresholdClass } = (model && valueIn(column, model, this.model!, this.kpiSize)) ?? {};
        const cssClass = `${own} ${thresholdClass ?? this.valueCssClass}`;
        return { text, font: { cssClass, isBold } };
      }
    },
);
