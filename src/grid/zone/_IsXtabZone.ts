/** The element of a zone: a corner of the crosstab's layout. */
import { type Class, defineMixin } from "../../core/classes";
import type { GridTable } from "./GridTable";

export const _IsXtabZone = defineMixin(
  "zorvquib._IsXtabZone",
  <S extends Class<GridTable>>(Super: S) =>
    class extends Super {
      override markupString = `<div id="{@id}" class="zorvquib-XtabZone" style="position:relative;{@cssText}"></div>`;
    },
);
