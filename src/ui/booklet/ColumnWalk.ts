import { configure, mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Box } from "../../widgets/boxes";
import { ColumnContainer } from "./ColumnContainer";

/** A row of columns, each of which depends on those before it. One of them is the current one. */
@scriptClass("zorvquib.ui.ColumnWalk")
export class ColumnWalk extends mix(Box, _HasLayout) {
  declare children?: ColumnContainer[];
  /** The index of the current column. */
  currentColumn = -1;
  override cssDisplay = "flex";
  override layoutConfig?: LayoutConfig = { xt: true, h: { containerNode: "100%" } };
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-ColumnWalk cf zorvquib-sb-show-default {@cssClass}" style="{@cssText}" zorvAttach:click></div>`;

  /** The configuration may name another class of columns. */
  addNextColumn(config?: Props): ColumnContainer | undefined {
    const before = this.children?.at(-1);
    const idx = this.children?.length ?? 0;
    const [column] = this.addChildren([configure(ColumnContainer, { idx }, config)]);
    if (column) before?.set("next", column);
    return column;
  }

  /** Ends every column after the one at the index; -1 ends all. */
  removeTrailingContainer(index: number): void {
    const { children = [] } = this;
    if (index >= children.length - 1) return;
    children[index]?.set("next", undefined);
    for (const column of children.slice(index + 1).reverse()) this.removeAndDestroyChild(column);
  }

  insertAndRemoveTrailing(index: number, config?: Props): ColumnContainer | undefined {
    this.removeTrailingContainer(index);
    return this.addNextColumn(config);
  }

  _onclick(event: DomEvent): boolean | void {
    const target = event.getTarget();
    const index = this.children?.findIndex(({ domNode }) => domNode?.contains(target)) ?? -1;
    if (index < 0) return;
    this.set("currentColumn", index);
    // Another column may have come in the place of the one that was current.
    this.children![index]!.set("active", true);
  }

  _oncurrentColumnChange({ value, valueWas }: ObjEvent): void {
    this.children?.[valueWas]?.set("active", false);
    this.children?.[value]?.set("active", true);
  }
}
