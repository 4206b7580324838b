/** Shows what was scanned, so that the user can take out what doesn't belong there. */
import { desc } from "../../core/locale/descriptors";
import type { WebElement } from "../../filtering/server/WebElements";
import { page } from "../../host/page";
import type { BrowsedElement } from "../../models/service/ElementDataService";
import type { AndroidDialog } from "../../ui/dialogs/AndroidDialog";
import { MobileReviewList } from "../../ui/lists/MobileReviewList";
import { css } from "../../widgets/css";
import { Button } from "../../widgets/touch/controls";
import { answer, merge } from "./answering";
import type { Editing } from "./elementEditor";

const TITLE_BUTTON = "zorvquib-Editor-titlebar-button";

type Mode = "done" | "delete";

/** The dialog, with what its list asks of it. */
type ReviewDialog = AndroidDialog & {
  btnHbox: { children: Button[] };
  selectionHidden: boolean;
  deleteAction: boolean;
  setDeleteActions(mode: Mode): void;
};

/** What was scanned joins the answer, or takes its place where there is one choice. */
export const answerScanned = ({ list, prompt, index, isMulti }: Editing, scanned: WebElement[]): boolean =>
  answer(list, prompt, index, merge((isMulti && prompt.answer.items) || [], scanned));

/** `goOn` scans further with what is left. */
export function reviewScannedValues(
  editing: Editing,
  scanned: BrowsedElement[],
  goOn: (left: BrowsedElement[]) => void,
): void {
  const review = new MobileReviewList({
    isElastic: true,
    multiSelect: true,
    itemIdField: "v",
    items: editing.available.convertElems(scanned),
  });
  const cancel = () => {
    const left = new Set(review.items.map(({ v }) => v));
    goOn(scanned.filter(({ tzlid }) => left.has(tzlid)));
  };
  const removeSelected = () => {
    const left = review.items.filter((_, at) => !review.selectedIndices[at]);
    review.set("items", left);
    review.set("height", "auto");
    dialog.resizeDialog();
    dialog.setDeleteActions("done");
    return false;
  };
  let selectAll: HTMLElement | undefined;
  const dialog: ReviewDialog = page.zorvApp.showDialog({
    title: desc(9755, "Prompt Values"),
    useMenu: false,
    selectionHidden: true,
    deleteAction: false,
    children: [review],
    buttons: [
      Button.newButton(desc(221, "Cancel"), cancel),
      Button.newButton(
        desc(8473, "Done"),
        () => (dialog.deleteAction ? removeSelected() : answerScanned(editing, review.items)),
        {
          alias: "deleteBtn",
        },
      ),
    ],
    updateTitleBarButtonClass(cssClass: string) {
      if (selectAll) selectAll.className = `${TITLE_BUTTON} ${cssClass}`;
    },
    setDeleteActions(this: ReviewDialog, mode: Mode) {
      const isDeleting = mode === "delete";
      this.selectionHidden = !isDeleting;
      this.deleteAction = isDeleting;
      selectAll!.style.display = isDeleting ? "" : "none";
      const text = isDeleting ? desc(629, "Delete") : desc(8473, "Done");
      this.btnHbox.children[1]!.set("text", text);
      css.toggleClass(review.domNode, "hidden", !isDeleting);
    },
  });
  selectAll = dialog.createTitleBarButton(`${TITLE_BUTTON} btnCheckSemi`, () => review.selectAll());
  dialog.setDeleteActions("done");
}
