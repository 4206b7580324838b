/** What maps have in common, whoever draws them: they take their grid data, formats and properties. */

import { type Class, defineMixin } from "../../core/classes";
import type { GridData } from "../../models/gridData";
import type { VisNode } from "../../vis/_IsVisBase";
import { Vis } from "../../vis/Vis";
import type { MarkupMethods } from "../../widgets/_HasMarkup";

const PLACE = ["width", "height", "top", "left"] as const;

export const _IsMap = defineMixin(
  "zorvquib.maps._IsMap",
  <S extends Class<Vis>>(Super: S) =>
    class extends Super {
      override cssClass = "zorv-googleMapView";
      override reRenderOnDimensionChg = false;
      override gridData?: any;
      override markupMethods: MarkupMethods = {
        ...Vis.prototype.markupMethods,
        onheightChange(this: Vis) {
          this.domNode!.style.height = `${this.getHeight()}px`;
        },
        onwidthChange(this: Vis) {
          this.domNode!.style.width = `${this.getWidth()}px`;
        },
      };

      override setModel(model: any): void {
        this.set("model", model);
        this.xtabModel = model;
        if (model?.data) this.set("gridData", model.data);
      }

      override getData(): GridData | undefined {
        return this.gridData;
      }

      override update(node: VisNode | undefined = this.node): boolean {
        if (node?.data) {
          this.set("gridData", node.data);
          const { layoutModel, layoutNode } = node.data;
          if (layoutModel) this.layoutModel = layoutModel;
          if (layoutNode) this.layoutNode = layoutNode;
        }
        if (node) {
          this.fmts = this.findFormats(node.defn);
          for (const name of PLACE) {
            const size = Number.parseInt(this.fmts?.[name], 10);
            if (!Number.isNaN(size)) this[name] = size;
          }
        }
        if (this.xtabModel) this.initFromVisProps(this.gridData?.vp);
        this.updated = true;
        return true;
      }

      rebuildLayout(): void {}
      resetLayout(): void {}
    },
);
