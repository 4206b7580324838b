/** What the dialog for an error holds: a sentence with a link that writes a mail about it, and the details on demand. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import { Widget } from "../../widgets/Widget";

/** The word in braces becomes the link. */
const CONTACT = "We are sorry for the inconvenience. Please {contact} your administrator for help.";

/** A text within a mail address. What separates the address's fields is encoded too, or a text could add some. */
const encodeForMail = (text: string) => encodeURI(text).replace(/[&#?=+;]/g, encodeURIComponent);

@scriptClass("zorvquib.ui.editors.ErrorDialogContent")
export class ErrorDialogContent extends mix(Widget, _HasScroller, _TapsClick) {
  shortDesc = "";
  longDesc = "";
  showDetails = false;
  contactNode?: HTMLElement;
  toggleDetailsNode?: HTMLElement;
  contactHtml = "";

  override markupString =
    `<div id="{@id}" class="zorvquib-error-content {@cssClass}" zorvAttach:click><div class="scroll-container">` +
    `<div>{@en@shortDesc}</div><div>{@contactHtml}</div><div class="toggle-details-link"></div>` +
    `<div class="error-details">{@en@longDesc}</div></div></div>`;
  override markupSlots = {
    scrollNode: slot(0),
    contactNode: slot(".dyn-link"),
    toggleDetailsNode: slot(".toggle-details-link"),
  };
  override markupMethods: MarkupMethods = {
    onshowDetailsChange(this: ErrorDialogContent, isFirstPaint) {
      const { showDetails } = this;
      this.toggleDetailsNode!.textContent = showDetails ? desc(14059, "Hide Details") : desc(14058, "Show Details");
      css.toggleClass(this.domNode!, "show-details", showDetails);
      this.updateScrollbars();
      // The dialog has another height now, and its buttons must stay on the page.
      if (!isFirstPaint) this.parent?.positionDialog?.();
    },
  };

  override init(props?: Props): void {
    super.init(props);
    this.shortDesc ||= desc(14061, "An error has occurred");
  }

  override preBuildRendering(): boolean | void {
    const sentence = string.toMarkup(desc(14060, CONTACT));
    this.contactHtml = sentence.replace("{", `<span class="dyn-link">`).replace("}", "</span>");
    return super.preBuildRendering();
  }

  _onclick(event: DomEvent): boolean | void {
    const target = event.getTarget();
    if (target === this.toggleDetailsNode) this.set("showDetails", !this.showDetails);
    else if (target === this.contactNode) this.writeMail();
  }

  override setupScrollNodes(): void {
    this.scrollNode = this.domNode!.firstChild as HTMLElement;
  }

  private writeMail(): void {
    let address = `mailto:?subject=${encodeForMail(`Issue: ${this.shortDesc}`)}`;
    if (this.longDesc) address += `&body=${encodeForMail(`Detail:\r\n${this.longDesc}`)}`;
    page.zorvApp.openPage?.(address, "_self");
  }
}
