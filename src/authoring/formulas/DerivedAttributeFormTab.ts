/** The tab of one form of a derived attribute. Its name can be edited, and its button deletes the form. */
import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { Tab } from "../../ui/tabs/Tab";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";
import { Tooltip } from "../../widgets/Tooltip";

/** Milliseconds that a tooltip with an error stays. */
const READING_TIME = 2500;
const CLOSE = "closeErrTooltip";

@scriptClass("zorvquib.ME.DerivedAttributeFormTab")
export class DerivedAttributeFormTab extends Tab {
  /** The last name that was entered has only allowed characters. */
  valid = true;
  /** The name can be edited. */
  editable = true;
  _errTooltip?: Tooltip;

  override init(props?: Props): void {
    super.init(props);
    Object.assign(this.lbl, {
      editOnDoubleClick: this.editable,
      onTextEditComplete: (isChanged: boolean) => this.takeTitle(isChanged),
    });
  }

  override _onclick(event: DomEvent): void {
    if (this.menuBtnNode?.contains(event.getTarget())) this.tabDeleted();
    else if (!this.isSelected) this.tabSelected();
  }

  validate(text: string): boolean {
    return !/[[\]"\\]/.test(text);
  }

  _onvalidChange(): void {
    if (this.valid) this.hideErrTooltip();
    else this.showErrTooltip(desc(11569, "Input contains invalid character"), 95);
  }

  /** Shows the text below the tab. `offset` is how far its left edge lies from the tab's middle, in pixels. */
  showErrTooltip(text: string, offset: number): void {
    const refNode = this.domNode!;
    const { w, h } = dom.position(refNode);
    this.richTooltip = {
      refNode,
      posType: "TL",
      left: w / 2 - offset,
      top: h + 2,
      contentNodeCssClass: "me-tooltip-content up me-err",
      content: `<div class="content">${string.toMarkup(text)}</div>`,
    };
    this._errTooltip ??= this.addDisposable(new Tooltip());
    this._errTooltip.open(this);
    this.later("hideErrTooltip", { after: READING_TIME, name: CLOSE });
  }

  hideErrTooltip(): void {
    this.stopLater(CLOSE);
    if (this._errTooltip?.visible) this._errTooltip.close();
    this.richTooltip = null;
  }

  /** An edit of the name has ended. One with forbidden characters goes on, and Escape then brings the old name back. */
  private takeTitle(isChanged: boolean): void {
    const { lbl, title } = this;
    const text = `${lbl.text}`;
    const isValid = !isChanged || this.validate(text);
    // Told each time, also when the last name was wrong as well.
    this.valid = !isValid;
    this.set("valid", isValid);
    if (!isValid) {
      lbl.text = title;
      this.later(() => {
        lbl.domNode!.textContent = text;
        lbl.set("isEditing", true);
      });
    } else if (text !== title) {
      this.title = text;
      this.titleEdited(text, title);
    }
  }
}
