/** The popup of a pulldown for several choices: a list with check marks, which count when the user presses OK. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Button } from "../../widgets/Button";
import { dom } from "../../widgets/dom";
import { PopupWidget } from "../../widgets/popup/PopupWidget";
import { WebCheckList } from "../lists/WebCheckList";

@scriptClass("zorvquib.ui.PulldownCheckList")
export class PulldownCheckList extends PopupWidget {
  list!: WebCheckList;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [
      { ...this.getListConfig(), alias: "list" },
      Button.newWebButton(desc(1442, "Ok"), () => this.submit(), true),
      Button.newWebButton(desc(2140, "Cancel"), () => this.cancel()),
    ];
  }

  getListConfig(): Props {
    const pulldown = this.parent;
    return configure(WebCheckList, {
      items: pulldown?.items,
      renderOnScroll: true,
      // The item that stands for all is ticked with all others, and unticked with any.
      allIdx: pulldown?.allIdx ?? -1,
      getItemProps(item, index) {
        const props = WebCheckList.prototype.getItemProps.call(this, item, index);
        return pulldown?.styleItem(props) ?? props;
      },
    });
  }

  submit(): void {
    this.parent.submitSelections();
    this.parent.closePopup();
  }

  cancel(): void {
    this.parent.closePopup();
  }

  _onOpen(): void {
    this.list.updateScrollbars();
  }

  /** Ticks that nobody has confirmed are gone, however the list was closed. */
  _onClose(): void {
    this.list.set("selectedIndices", { ...this.parent.selectedIndices });
    this.list.renderIndex = 0;
    this.list.refresh();
  }

  /** The buttons stay in reach: a long list scrolls above them. */
  override adjustCornersForPopupOverflow(): boolean {
    const result = super.adjustCornersForPopupOverflow();
    const scrollNode = this.list.scrollNode;
    if (scrollNode && dom.position(this.domNode).y + this.domNode!.offsetHeight > dom.position(document.body).h) {
      const rest = this.domNode!.offsetHeight - scrollNode.offsetHeight;
      scrollNode.style.maxHeight = `${dom.getMaxScrollHeight() - rest}px`;
      this.list.updateScrollbars();
    }
    return result;
  }
}
