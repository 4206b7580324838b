import { type Class, configure, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { Obj } from "../../core/Obj";
import { clone } from "../../core/util/clone";
import type { PageByUnit } from "../../models/reports/_ReportDataService";
import { Button } from "../../widgets/touch/controls";
import { _HasSelectBoxDialog, type ChoiceLevel } from "./_HasSelectBoxDialog";

/** The elements by which a report or document is divided into pages, as the server sends them. */
export interface PageByTree {
  /** Elements: name and id. */
  es: { en: string; ei: string }[];
  ph: PageByLevel;
}

interface PageByLevel {
  n: string;
  /** Id and type of the unit; it goes back with the choice. */
  id?: string;
  tp: number;
  h: PageByItem[];
}

interface PageByItem {
  /** Place in the list of elements. */
  ix: number;
  /** 1 on the current item. */
  cet?: number;
  /** What it is divided into. */
  ph?: PageByLevel;
}

type Step = { level: PageByLevel; item: PageByItem };

/**
 * Follows the wanted elements (places in the list, by level) down the tree, or the current ones, and marks them. An
 * element that is not there under the new choice above it is replaced: by the first one, or in a document by the second
 * one, since the first stands for all.
 */
function walkTree({ ph }: PageByTree, wanted: readonly number[] | undefined, isGroupBy: boolean): Step[] {
  const steps: Step[] = [];
  for (let level: PageByLevel | undefined = ph; level?.h?.length; ) {
    const items: PageByItem[] = level.h;
    const ix = wanted?.[steps.length];
    const found = items.find((item) => (wanted ? item.ix === ix : item.cet));
    const item: PageByItem = found ?? items[isGroupBy && ix !== undefined && items.length > 1 ? 1 : 0]!;
    for (const one of items) delete one.cet;
    item.cet = 1;
    steps.push({ level, item });
    level = item.ph;
  }
  return steps;
}

const describe = ({ es }: PageByTree, steps: Step[]): ChoiceLevel[] =>
  steps.map(({ level: { n, h }, item }) => ({
    n,
    items: h.map(({ ix, cet }) => ({ n: es[ix]!.en, v: ix, on: cet ?? 0 })),
    v: es[item.ix]!.en,
  }));

/** As the server is told of them. */
const toUnits = ({ es }: PageByTree, steps: Step[]): PageByUnit[] =>
  steps.map(({ level: { id = "m", tp }, item }) => ({ id, tp, v: es[item.ix]!.ei }));

/** The page of these elements, the current ones by default. */
export const pageOf = (tree: PageByTree, wanted?: readonly number[]): PageByUnit[] =>
  toUnits(tree, walkTree(tree, wanted, false));

/** Lets the user choose another page of what the controller shows. */
export const _HasPageBy = defineMixin(
  "zorvquib.android.controllers._HasPageBy",
  <S extends Class<Obj & { getPageByTree?(force?: boolean, next?: () => void): void }>>(Super: S) =>
    class extends _HasSelectBoxDialog(Super) {
      pageByData?: PageByTree;

      /** Shows the page of these elements. `restore` is to be called when that fails. */
      onPageBy(_selections: PageByUnit[], _restore: () => void): void {}

      showPageByDialog(): void {
        this.choosePage(desc(5136, "Page By"), false);
      }

      showGroupByDialog(): void {
        this.choosePage(desc(2941, "Grouping"), true);
      }

      /** The page on show, where a newer tree has it and isn't at it. */
      protected findPageIn(tree: PageByTree): PageByUnit[] | undefined {
        const former = this.pageByData ? pageOf(this.pageByData) : [];
        const current = pageOf(tree);
        const found = pageOf(
          tree,
          former.map(({ v }) => tree.es.findIndex(({ ei }) => ei === v)),
        );
        return found.some(({ v }, at) => v !== current[at]?.v) ? found : undefined;
      }

      private choosePage(title: string, isGroupBy: boolean): void {
        const tree = clone(this.pageByData);
        if (!tree) {
          this.getPageByTree?.(false, () => this.choosePage(title, isGroupBy));
          return;
        }
        let steps = walkTree(tree, undefined, isGroupBy);
        if (!steps.length) return;
        const apply = () => {
          const former = this.pageByData;
          this.set("pageByData", tree);
          this.onPageBy(toUnits(tree, steps), () => {
            // The choice that failed can be made again.
            if (this.pageByData === tree) this.set("pageByData", former);
          });
        };
        const isSingle = steps.length === 1;
        const show = this.showSelectBoxDialog(
          describe(tree, steps),
          (level, { v }) => {
            const wanted = steps.map(({ item }) => item.ix);
            wanted[level] = v;
            steps = walkTree(tree, wanted, isGroupBy);
            if (isSingle) apply();
            else show(describe(tree, steps));
            return !isSingle;
          },
          {
            title,
            buttons: [
              configure(Button, { text: desc(221, "Cancel") }),
              configure(Button, { text: desc(1442, "OK"), onclick: apply }),
            ],
          },
        );
      }
    },
);
