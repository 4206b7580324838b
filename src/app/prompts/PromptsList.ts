/** The prompts of a report or document with their answers, one in each row. A tap opens what the answer is given with. */
import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { beginningOf, string } from "../../core/util/string";
import type { WebConstantPrompt } from "../../filtering/prompts/WebConstantPrompt";
import type { WebElementsPrompt } from "../../filtering/prompts/WebElementsPrompt";
import type { WebGeoConstantPrompt } from "../../filtering/prompts/WebGeoConstantPrompt";
import { PromptTypes, STYLES, type WebPrompt } from "../../filtering/prompts/WebPrompt";
import { _HasLingeringListSelections } from "../../ui/lists/_HasLingeringListSelections";
import { type ItemProps, SELECTED_CLS } from "../../ui/lists/_IsList";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import { _SupportsEllipsisText } from "../../widgets/mixins/_SupportsEllipsisText";
import { takeTap } from "../../widgets/touch/taps";
import type { Touch } from "../../widgets/touch/touchRecord";
import { openEditor } from "./editors";
import { isBarcode, isLocation } from "./promptKinds";

const MARK = "*";

const isTitle = (item: any): boolean => !!item?.isTtl;
/** What people see of an answer; some prompts write it as markup. */
const shownText = (text: unknown): string => string.toMarkup(text ?? "");

const STEPS = `<div class="steps"><div class="step down">−</div><div class="value">{@value}</div><div class="step up">+</div></div>`;
const ICON = `<div class="item-icon"><div></div></div>`;

@scriptClass("zorvquib.android.ui.PromptsList")
export class PromptsList extends mix(SimpleList, _SupportsEllipsisText, _HasLingeringListSelections) {
  override allowTouchBubble = false;
  /** What the last tap hit. */
  _clkTarget?: Element;
  override listHooks = {
    select(this: PromptsList, node: HTMLElement, item: WebPrompt): boolean {
      const hasIcon = isBarcode(item) || isLocation(item);
      css.addClass(node, hasIcon && this.isIconTap() ? "item-btn" : "main-btn");
      this.glow(node);
      return true;
    },
    unselect(this: PromptsList, node: HTMLElement): boolean {
      this.fade(node);
      // A row that was drawn anew while it was chosen has the general mark.
      css.removeClass(node, ["main-btn", "item-btn", SELECTED_CLS]);
      return true;
    },
  };

  /** Whether the last tap hit the row's sign. */
  isIconTap(): boolean {
    return this._clkTarget?.className === "item-icon";
  }

  // Rows

  override getItemMarkup(item: any, index: number): string {
    if (isTitle(item)) return super.getItemMarkup(item, index);
    const style = item.getStyle();
    const hasIcon = style === STYLES.SWITCH || isBarcode(item) || isLocation(item);
    const more = style === STYLES.STEPPER ? STEPS : hasIcon ? ICON : "";
    return `<{@tag} class="item {@cls}" idx="{@idx}"><div class="texts"><h3>{@n}</h3><h4>{@answer}</h4></div>${more}</{@tag}>`;
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    if (isTitle(item)) {
      props.n = item.title;
      props.title = "";
      props.addCls("ttl");
      return props;
    }
    const prompt: WebPrompt = item;
    const style = prompt.getStyle();
    const isStepper = style === STYLES.STEPPER;
    const isSwitch = style === STYLES.SWITCH;
    const fills = isStepper || isSwitch;
    const value = prompt.getDisplayValue(fills, fills);
    const answer = fills ? prompt.mn : value;
    props.title = "";
    props.n = shownText(prompt.title);
    props["answer"] = shownText(answer);
    props["value"] = shownText(value);
    if (isBarcode(prompt)) props.addCls("bar");
    else if (isLocation(prompt)) props.addCls("geo");
    props.addCls(`st${style}`);
    if (prompt.req) props.addCls("req");
    if (answer) props.addCls("has-ans");
    if (isSwitch && value) props.addCls("on");
    if (isStepper) {
      if (!(prompt as WebConstantPrompt).canStepUp()) props.addCls("max");
      if (!(prompt as WebConstantPrompt).canStepDown()) props.addCls("min");
    }
    if (style === STYLES.GEO && !(prompt as WebGeoConstantPrompt).displayLoc) {
      (prompt as WebGeoConstantPrompt).getDisplayLocation(this);
    }
    return props;
  }

  override updateItem(index: number, done?: Set<number>): HTMLElement | null {
    const node = super.updateItem(index, done);
    if (node) this.fitTexts(index);
    return node;
  }

  override afterRender(): void {
    super.afterRender();
    this.items.forEach((_, index) => {
      this.fitTexts(index);
    });
  }

  rootOrientationChange(): void {
    this.refresh();
  }

  /** Shortens what doesn't fit. A required prompt keeps its mark, and several answers tell how many they are. */
  private fitTexts(index: number): void {
    const prompt = this.items[index];
    const node = this._getItemNode(index);
    const [title, answer] = [node?.querySelector("h3"), node?.querySelector("h4")];
    if (!title || !answer || isTitle(prompt)) return;
    // With the mark in front the title is cut where there is room for both.
    if (prompt.req) title.textContent = MARK + title.textContent;
    const isCut = this.ellipsize("h3", title);
    if (prompt.req) {
      const shown = title.textContent!.slice(MARK.length);
      const mark = Object.assign(document.createElement("em"), { textContent: MARK });
      const end = isCut ? this.ellipsisText : "";
      title.replaceChildren(shown.slice(0, shown.length - end.length), mark, end);
    }
    if (!this.ellipsize("h4", answer, true) || Math.trunc(prompt.promptType) !== PromptTypes.ELEMENTS_PROMPT) return;
    const count = ` (${(prompt as WebElementsPrompt).getAnswersCount()})`;
    const shown = answer.textContent!;
    const begins = beginningOf(shown, Math.max(shown.length - count.length - 3, 0)).trim();
    answer.textContent = begins + this.ellipsisText + count;
  }

  // Taps

  override touchTap(touch: Touch): any {
    const target: Element = touch.target;
    const index = this.getItemIdxTouch(touch);
    if (isTitle(this.items[index])) return;
    const step = target.closest?.(".step");
    if (step) {
      this.clickStepper(index, step.classList.contains("up"));
      return;
    }
    this._clkTarget = target;
    // The browser's own click would take the focus from the field that opens.
    takeTap(touch.evt);
    super.touchTap(touch);
  }

  clickStepper(index: number, up: boolean): void {
    const prompt: WebConstantPrompt = this.items[index];
    if (up) prompt.stepUp();
    else prompt.stepDown();
    this.updateItem(index);
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const { added } = event;
    if (!added?.length) return;
    const index = indexOf(added[0]!);
    openEditor(this, this.items[index], index);
  }

  /** A held finger shows the prompt's details. */
  override touchSelectBegin(touch: Touch): any {
    const prompt = this.items[this.getItemIdxTouch(touch)];
    if (!prompt) return true;
    if (!isTitle(prompt)) this.showDetails(prompt);
    return false;
  }

  private showDetails(prompt: WebPrompt): void {
    const style = prompt.getStyle();
    const isInRow = style === STYLES.SWITCH || style === STYLES.STEPPER;
    const texts = [
      // The row may have cut it.
      prompt.title,
      prompt.mn,
      !isInRow && prompt.getDisplayValue(false, false),
      prompt.req && desc(475, "This prompt is required and must be answered."),
    ].filter(Boolean);
    if (texts.length) zorvquib.alert(texts.map(shownText).join("<br /><br />"), null, desc(189, "Details"));
  }
}
