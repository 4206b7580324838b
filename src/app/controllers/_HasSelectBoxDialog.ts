import { type Class, configure, defineMixin, type Props } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import { emptyFn } from "../../core/root";
import { page } from "../../host/page";
import { type Choice, SelectBoxList } from "../../ui/lists/SelectBoxList";
import { chooseFromList } from "./chooseFromList";

/** A list of choices with its name and the name of the current choice. */
export interface ChoiceLevel {
  n: string;
  v: string;
  items: Choice[];
}

/** Lets the user choose one item in each of several lists. */
export const _HasSelectBoxDialog = defineMixin(
  "zorvquib.android.controllers._HasSelectBoxDialog",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /**
       * `choose` is told every pick and answers whether the dialog stays open; a single list closes anyway. Answers an
       * operation that shows other levels in the dialog.
       */
      showSelectBoxDialog(
        levels: ChoiceLevel[],
        choose: (level: number, item: Choice) => boolean,
        dialogConfig: Props = {},
      ): (levels: ChoiceLevel[]) => void {
        if (levels.length === 1) {
          const [{ n, items }] = levels as [ChoiceLevel];
          const selectedIndex = items.findIndex(({ on }) => on);
          chooseFromList({ title: n, items, selectedIndex, onChoose: (item) => void choose(0, item) });
          return emptyFn;
        }
        let shown = levels;
        const pick = (level: number, item?: Choice) => {
          if (item && !choose(level, item)) dialog.close();
        };
        const isNative = !!page.zorvApp.useBinaryFormat;
        const dialog = page.zorvApp.showDialog({
          ...dialogConfig,
          ...(isNative
            ? {
                isNative,
                scriptClass: "zorvquib.android.nativedialog.TwoLevelPageByDialog",
                children: [{ items: levels }],
                onSelectionChange: (level: number, index: number) => pick(level, shown[level]?.items[index]),
              }
            : {
                children: [configure(SelectBoxList, { items: levels, selectListChange: pick }, { isElastic: true })],
              }),
        });
        return (changed) => {
          shown = changed;
          if (isNative) dialog.update(changed);
          else {
            dialog.children[0].set("items", changed);
            dialog.resizeDialog();
          }
        };
      }
    },
);
