/** The filters of a visualization as entries of its menu: what each one says, and how it is taken back. */
import { type Class, defineMixin } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import type { Obj } from "../core/Obj";
import { array } from "../core/util/array";
import type { VisNode } from "./_IsVisBase";
import { EnumFilterClearActionType as Clear, EnumVisFilterType as Filter } from "./enums";
import { gridDataOf, xtabModelOf } from "./util/gridFacts";

/** An element, with the name of its attribute. */
export interface FilterItem {
  tn?: string;
  v?: string;
  [member: string]: any;
}

/** Elements that the visualization keeps, or else leaves out. An entry of `data` names one element or several together. */
export interface FilterEntry {
  keepOnly?: boolean;
  data: (FilterItem | FilterItem[])[];
}

type OneOrMore<T> = T | readonly T[] | null | undefined;

export interface ClearAction {
  /** See `EnumFilterClearActionType`. */
  type: number;
  /** The entry to clear, where one is. */
  idx?: number;
}

const frame = ({ keepOnly }: FilterEntry) => (keepOnly ? "##" : desc(13232, "Not ##"));
/** The text comes from data and may hold anything. */
const fill = (template: string, text: string) => template.replace("##", () => text);
const or = () => desc(5283, "OR");

/** The texts of each group. The attribute stands in front of them all when it is the same one. */
function describe({ data }: FilterEntry): { head?: string; groups: string[] } {
  const groups = data.map((group) => array.ensureArray(group));
  const items = groups.flat();
  const isOne = items.every(({ tn }) => tn === items[0]!.tn);
  const textOf = ({ tn, v }: FilterItem) => (isOne ? "" : `${tn} = `) + (v || desc(14323, "NULL"));
  return { head: isOne ? `${items[0]?.tn} = ` : undefined, groups: groups.map((group) => group.map(textOf).join(" ")) };
}

/** What a clear action takes back. */
const CLEARED = new Map<number, number[]>([
  [Clear.CLEAR_ALL, [Filter.ADV_QUALIFICATION, Filter.KEEP_ONLY, Filter.LINKING, Filter.DRILLING]],
  [Clear.CLEAR_ADV_QUALIFICATION, [Filter.ADV_QUALIFICATION]],
  [Clear.CLEAR_KEEP_ONLY_AND_LINKING, [Filter.KEEP_ONLY, Filter.LINKING]],
  [Clear.CLEAR_DRILLING, [Filter.DRILLING]],
]);

/** Indexes that name no entry. */
const ALL = -1;
const KEPT_ONLY = -2;

/** Whoever shows the visualization in a document brings the menu, and the members of model and controller used here. */
export const _SupportViewFilterInVizBox = defineMixin(
  "zorvquib.qx.ui.rw._SupportViewFilterInVizBox",
  <S extends Class<Obj & { model?: any; node?: VisNode; gridData?: any; controller?: any }>>(Super: S) =>
    class extends Super {
      getSelectorObjectsFromTemplateLimit(): OneOrMore<FilterEntry> {
        return this.getSelObjsFromTemlateLimitHandler();
      }
      getSelObjsFromTemlateLimitHandler(): OneOrMore<FilterEntry> {
        return xtabModelOf(this)?.getSelectorDataFromTemplateLimit(this.node?.data?.tpl);
      }
      getSelectorObjectsFromViewFilter(): OneOrMore<FilterEntry> {
        return this.getSelObjsFromVFHandler();
      }
      getSelObjsFromVFHandler(): OneOrMore<FilterEntry> {
        return xtabModelOf(this)?.getSelectorDataFromViewFilter(this.node?.data?.vfexpr);
      }

      getMenuStringForSelectorData(entry: FilterEntry): string | undefined {
        const { head = "", groups } = describe(entry);
        return groups.length ? fill(frame(entry), head + groups.join(` ${or()} `)) : undefined;
      }

      getMenuStringForLinkingSelectorData(entry: FilterEntry): string {
        const { head, groups } = describe(entry);
        if (head === undefined) return groups.join(" ");
        return groups.map((text, index) => `${index ? or() : fill(frame(entry), head)} ${text}`).join(" ");
      }

      getFilterMenuPairs(entries?: FilterEntry[]): { menuString: string; ctxt: number }[] {
        if (!Array.isArray(entries)) return [];
        const clear = desc(2827, "Clear");
        return entries.map((entry, ctxt) => {
          return { menuString: `${clear} "${this.getMenuStringForSelectorData(entry) ?? ""}"`, ctxt };
        });
      }

      /** `context` is handed on to the controller. */
      filterMenuHandler(action: ClearAction, context?: unknown): void {
        const { type, idx } = action;
        const filters = CLEARED.get(type);
        if (filters) this.controller.clearFiltersForVis(this, [...filters], context);
        else if (type === Clear.CLEAR_KEEP_ONLY) this.controller.applyKeepOnly(this, context, undefined, idx);
        else if (type === Clear.CLEAR_LINKING) this.controller.clearLinkingFilter(action, context);
      }

      hasKeepOnly(entries?: unknown[] | null): boolean {
        return !entries || entries.length > 0;
      }

      /** The entries after a change: one is taken out (-1: all, -2: those that keep elements), others are added. */
      getSelectorDataForKeepOnly(added: OneOrMore<FilterEntry>, index: number): FilterEntry[] {
        let entries: FilterEntry[] = [];
        if (index !== ALL) {
          const { tpl } = this.gridData ?? gridDataOf(this) ?? this.node?.data ?? {};
          entries = array.ensureArray(xtabModelOf(this)?.getSelectorDataFromTemplateLimit(tpl));
        }
        if (index === KEPT_ONLY) entries = entries.filter(({ keepOnly }) => keepOnly !== true);
        else if (index >= 0) entries.splice(index, 1);
        return [...entries, ...array.ensureArray(added)];
      }
    },
);
