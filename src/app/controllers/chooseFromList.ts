import { configure } from "../../core/classes";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { MobileCheckList } from "../../ui/lists/MobileCheckList";
import { SimpleList } from "../../ui/lists/SimpleList";

export interface ListQuestion<T extends { n?: string }> {
  title?: string;
  items: readonly T[];
  /** The one in force; picking it again closes the list and changes nothing. Without one the items are things to do. */
  selectedIndex?: number;
  /** Answers false to keep the list open. One that offers things to do is closed by then. */
  onChoose(item: T, index: number): unknown;
  onClose?(): void;
  /** What the phone app draws, below "zorvquib.android.nativedialog". */
  nativeClass?: "ListDialog" | "LayoutDialog";
  /** The page draws the list in any case. */
  isOwn?: boolean;
}

/** What the phone app's list shows beside its items. */
const WITHOUT_MARKS = { choiceMode: 0 };

export interface OpenList<T> {
  /** Replaces what the list shows. */
  update(items: readonly T[], selectedIndex: number): void;
  close(): void;
}

/** Lets the user choose one item, from a list in the page or one that the phone app draws. */
export function chooseFromList<T extends { n?: string }>(question: ListQuestion<T>): OpenList<T> {
  const { title, onChoose, onClose, nativeClass = "ListDialog", isOwn } = question;
  let { items, selectedIndex } = question;
  const hasMarks = selectedIndex !== undefined;
  const isNative = !isOwn && !!page.zorvApp.useBinaryFormat;
  const pick = (index: number) => {
    const item = items[index];
    if (!hasMarks) {
      dialog.close();
      if (item) onChoose(item, index);
    } else if (item && (index === selectedIndex || onChoose(item, index) !== false)) dialog.close();
  };
  const dialog = page.zorvApp.showDialog({
    title,
    onClose,
    ...(!hasMarks && { cssClass: "zorvquib-SimpleOptions" }),
    ...(isNative
      ? {
          isNative,
          scriptClass: `zorvquib.android.nativedialog.${nativeClass}`,
          ...(!hasMarks && WITHOUT_MARKS),
          children: [{ items, selectedIndex }],
          onSelectionChange: (index: number | string) => pick(Number(index)),
        }
      : {
          children: [
            configure(
              (hasMarks ? MobileCheckList : SimpleList) as typeof SimpleList,
              {
                items: items as T[],
                ...(hasMarks && { multiSelect: false, selectedIndex }),
                selectionPolicy: "reselect",
                postselectionChange({ added: [chosen] = [] }: SelectionEvent) {
                  if (chosen !== undefined) pick(indexOf(chosen));
                },
              },
              { isElastic: true },
            ),
          ],
        }),
  });
  return {
    update(newItems, newIndex) {
      if (dialog.destroyed) return;
      items = newItems;
      selectedIndex = newIndex;
      if (isNative) {
        dialog.update(items, selectedIndex);
        return;
      }
      const [list] = dialog.children;
      list.set("items", items);
      list.singleSelect(selectedIndex, true);
      dialog.resizeDialog();
    },
    close() {
      if (!dialog.destroyed) dialog.close();
    },
  };
}
