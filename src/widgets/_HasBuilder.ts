/** Makes a container's children from the nodes of a data model, when the container renders first. */
import { type Class, defineMixin } from "../core/classes";
import type { Container } from "./Container";

/** Makes the children (objects or configurations) for the nodes that it can represent. */
export interface Builder {
  build(nodes: any[], model: any, config: BuildConfig): any[];
}

export interface BuildConfig {
  /** The container's key. */
  pk?: string;
  /** The filter group key of the container's definition. */
  fgk?: any;
  [member: string]: any;
}

/** Knows the nodes of the children. A class with a builder says what its own model and node are. */
interface NodeSource {
  getChildren(node: object | null | undefined, skipsCache: boolean): object[];
  getChildrenByKey(node: object | null | undefined, skipsCache: boolean, keys: string[]): object[];
}

export const _HasBuilder = defineMixin(
  "zorvquib._HasBuilder",
  <S extends Class<Container & { k?: string; defn?: any }>>(Super: S) =>
    class extends Super {
      builder?: Builder;
      model?: NodeSource;
      node?: object;
      buildConfig?: BuildConfig;
      builtChildren?: boolean;

      override postBuildRendering(): boolean | void {
        if (!this.builtChildren) this.buildChildren();
        return super.postBuildRendering();
      }

      getChildren(): any[] {
        return this.model!.getChildren(this.node, false);
      }

      /** Replaces the children without destroying the old ones. With `returnOnly` the new ones are not added. */
      buildChildren(returnOnly?: boolean): any {
        if (!this.builder || !this.model) return false;
        if (this.children?.length) this.set("children", []);
        const built = this.buildNodes(this.getChildren());
        if (!returnOnly) this.addChildren(built);
        this.builtChildren = true;
        return returnOnly ? built : true;
      }

      /** Destroys these children, or all, and builds them anew at the end of the list. */
      rebuildChildren(children?: any[]): any[] {
        const current = [...(this.children ?? [])];
        const keys: string[] = [];
        for (const child of children ?? current) {
          if (!current.includes(child)) {
            throw new Error("Invalid child requested rebuild in zorvquib._HasBuilder::rebuildChild.");
          }
          this.removeChildren(child);
          child.destroy();
          keys.push(child.k);
        }
        return this.addChildren(this.buildNodes(this.model!.getChildrenByKey(this.node, false, keys)));
      }

      rebuildChild(child: any): any {
        return this.rebuildChildren([child])[0];
      }

      buildNodes(nodes: any[]): any[] {
        const config = (this.buildConfig ??= {});
        config.pk = this.k;
        config.fgk = this.defn?.fgk;
        return this.builder!.build(nodes, this.model, config);
      }
    },
);
