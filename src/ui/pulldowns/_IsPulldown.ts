/** The look of pulldowns, and their items, which the list in the popup shows. */

import { type Class, defineMixin } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import type { ItemProps } from "../lists/_IsList";
import type { PopupButton } from "./PopupButton";

const { enabledMarkupMethod, heightMarkupMethod, visibleMarkupMethod, widthMarkupMethod } = Widget;

export const _IsPulldown = defineMixin(
  "zorvquib.ui._IsPulldown",
  <S extends Class<PopupButton>>(Super: S) =>
    class extends Super {
      items: any[] = null!;
      /** Markup: what the button shows as long as nothing is chosen. */
      value = "";
      title = "";
      /** Style class and inline style of the text, and the inline style of every item. */
      cssTextClass = "";
      labelCssText = "";
      itemCssText = "";
      selectedNode?: HTMLElement;
      override anchorSlot = "selectedNode";
      override markupString =
        `<div id="{@id}" class="zorvquib-ui-Pulldown {@cssClass}" style="{@cssText}" zorvAttach:mousedown,click>` +
        `<div class="zorvquib-ui-Pulldown-text {@cssTextClass}" style="{@labelCssText}" title="{@title}"></div>` +
        `<div class="container"></div></div>`;
      override markupSlots: Record<string, (this: any) => any> = {
        selectedNode: slot(0),
        containerNode: slot(-1),
      };
      override markupMethods: MarkupMethods = {
        onvisibleChange: visibleMarkupMethod,
        onheightChange: heightMarkupMethod,
        onwidthChange: widthMarkupMethod,
        onenabledChange: enabledMarkupMethod,
        onvalueChange() {
          this.selectedNode.innerHTML = this.getValueMarkup();
        },
      };

      override postApplyProperties(): void {
        super.postApplyProperties?.();
        this.items ??= [];
      }

      /** The list that shows the items. */
      getPopupList(): any {}

      getValueMarkup(): string {
        return this.value ?? "";
      }

      /** For the configuration of the list: its items have the style that the pulldown gives them. */
      styleItem(props: ItemProps): ItemProps {
        props.addStyle(this.itemCssText);
        return props;
      }

      _set_items(_name: string, items: any[] | null): boolean {
        if (items === this.items) return false;
        this.items = items ?? [];
        this.getPopupList().set("items", this.items);
        return true;
      }
    },
);
