/**
 * A bar of page buttons for what the server delivers in blocks. It only asks for a page, by the event "fetch": its owner
 * fetches the block, stores `cp` and `np` and refreshes the bar.
 */

import { configure, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { giveKeys } from "../../ui/buttonKeys";
import { DropDownButton } from "../../ui/dropdowns/DropDownButton";
import { TextBox } from "../../ui/inputs/TextBox";
import { Button } from "../../widgets/Button";
import { VBox } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import { Popup } from "../../widgets/popup/Popup";
import { slot } from "../../widgets/slot";
import { WaitIcon } from "../../widgets/WaitIcon";

/** How many page numbers are in view. */
const MOST_PAGES = 5;

/** The bar's texts. "###" stands for the number of pages. */
export interface PageTexts {
  /** Titles of the buttons for the first, previous, next and last page. */
  f: string;
  p: string;
  n: string;
  l: string;
  /** How many pages there are. */
  pgs: string;
  /** Before the field for a page number, and the message for a wrong one. */
  gt: string;
  v: string;
  /** Titles of the current page's button and of the button behind the field. */
  a?: string;
  ap?: string;
}

@scriptClass("zorvquib.IncFetch")
export class IncFetch extends Container {
  /** The current page, from 1, and the number of pages. The owner writes them. */
  cp = 1;
  np = 1;
  ds: PageTexts = null!;
  _iWait?: WaitIcon;
  /** Page `v` is asked for. */
  onfetch?(event: ObjEvent & { v: number | string; iWait?: WaitIcon }): void;
  override markupString =
    `<div id="{@id}" class="zorvquib-IncFetch {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-IncFetch-content"></div><div class="zorvquib-clearMe"></div></div>`;
  override markupSlots = {
    containerNode: slot(0),
  };

  /** Asks for a page. It is the current one when the owner says so. */
  _set_cp(_name: string, value: number | string): boolean {
    const page = Number.parseInt(`${value}`, 10);
    if (page && page !== this.cp) this.raiseEvent({ name: "fetch", v: value, iWait: this._iWait });
    return false;
  }

  override preBuildRendering(): boolean | void {
    this.destroyChildren();
    this.addChildren(this.newParts());
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    giveKeys(this.domNode!);
    return result;
  }

  private newParts(): Props[] {
    const { cp, np, ds } = this;
    const arrow = (key: "f" | "p" | "n" | "l", page: number) =>
      this.newButton(`arrow ${key}`, page, { title: ds[key], enabled: page !== cp });
    const start = Math.max(Math.min(cp - 2, np - MOST_PAGES + 1), 1);
    const end = Math.min(start + MOST_PAGES - 1, np);
    const pages: Props[] = [];
    for (let page = start; page <= end; page++) {
      if (page !== cp) pages.push(this.newButton("pg", page));
      else if (np > MOST_PAGES) pages.push(this.newGoTo());
      else pages.push(configure(Button, { iconClass: "pg on", text: `${page}` }));
    }
    return [
      arrow("f", 1),
      arrow("p", Math.max(cp - 1, 1)),
      ...pages,
      configure(Label, { cssClass: "pages", text: ds.pgs.replace("###", `${np}`).replace("##", "") }),
      arrow("n", Math.min(cp + 1, np)),
      arrow("l", np),
      configure(WaitIcon, { alias: "_iWait" }),
    ];
  }

  private newButton(iconClass: string, page: number, more?: Props): Props {
    const onclick = function (this: Button) {
      this.parent.set("cp", this.text);
    };
    return configure(Button, { iconClass, text: `${page}`, onclick }, more);
  }

  /** The current page's button opens a field for the number of any other. */
  private newGoTo(): Props {
    const { cp, np, ds } = this;
    const goTo = () => this.goTo();
    const field = configure(TextBox, { alias: "field", size: 3, maxLength: `${np}`.length, onEnter: goTo });
    const apply = configure(Button, { iconClass: "apply", title: ds.ap ?? "", text: "", onclick: goTo });
    // A finger sees no hover text.
    const fault = configure(Label, { alias: "fault", cssClass: "fault", autoHide: true, visible: false });
    return configure(DropDownButton, {
      alias: "goToButton",
      cssClass: "pg on",
      text: `${cp}`,
      title: ds.a ?? "",
      height: "0.8125rem",
      direction: "up",
      popupRef: configure(Popup, {
        slot: "popupNode",
        contentNodeCssClass: "goto",
        autoCloses: false,
        locksHover: true,
        children: [
          configure(VBox, { alias: "box", children: [configure(Label, { text: ds.gt }), field, apply, fault] }),
        ],
        onOpen() {
          css.addClass(this.opener.domNode, "open");
          this.later(() => fieldOf(this).focus());
        },
        onClose() {
          css.removeClass(this.opener?.domNode, "open");
          fieldOf(this).cleanUp();
          (this as any).box.fault.set("text", "");
        },
      }),
    });
  }

  private goTo(): void {
    const { goToButton } = this as unknown as { goToButton: DropDownButton };
    const popup: Popup = goToButton.popupRef;
    const field = fieldOf(popup);
    const page = Number.parseInt(field.value ?? "", 10);
    if (field.value && !(page >= 1 && page <= this.np)) {
      const message = this.ds.v.replace("###", `${this.np}`).replace("##", "1").replace(" #", "");
      field.setInvalidState(message);
      (popup as any).box.fault.set("text", message);
      return;
    }
    popup.close();
    if (page) this.set("cp", page);
  }
}

const fieldOf = (popup: Popup): TextBox => (popup as any).box.field;
