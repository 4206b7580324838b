/** The icons of the toolbar. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { _HasLingeringListSelections } from "../../ui/lists/_HasLingeringListSelections";
import type { ItemProps } from "../../ui/lists/_IsList";
import { _IsTouchList } from "../../ui/lists/_IsTouchList";
import type { SelectionEvent } from "../../ui/lists/_ListSelections";
import { ListBase } from "../../ui/lists/ListBase";
import { css } from "../../widgets/css";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";

const ITEM = `<div class="item {@cls}" idx="{@idx}" style="{@style}" title="{@title}"><i></i></div>`;

@scriptClass("zorvquib.android.ui.ActionToolbarButtons")
export class ActionToolbarButtons extends mix(ListBase, _TouchGestures, _IsTouchList, _HasLingeringListSelections) {
  override cssDisplay = "table";
  override icnCssText = "display:table-row";
  override listHooks = {
    select(this: ActionToolbarButtons, node: HTMLElement) {
      this.glow(node);
    },
    unselect(this: ActionToolbarButtons, node: HTMLElement) {
      this.fade(node);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "zorvquib-ActionToolbar-buttons");
  }

  override getItemMarkup(): string {
    return ITEM;
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.title = item.n;
    return props;
  }

  /** An inactive toolbar takes no new selection. */
  preselectionChange({ added }: SelectionEvent): boolean {
    return !added?.length || this.parent?.active !== false;
  }
}
