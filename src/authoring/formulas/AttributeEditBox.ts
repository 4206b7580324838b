/** The formulas of a derived attribute: one for each of its forms, on tabs. The first one gives the elements their ids. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { dropItems } from "../../ui/mapped/itemDrags";
import { type TabObject, TabStrip } from "../../ui/tabs/TabStrip";
import { Button } from "../../widgets/Button";
import type { DragContext } from "../../widgets/dnd/dnd";
import { slot } from "../../widgets/slot";
import { DerivedAttributeFormTab } from "./DerivedAttributeFormTab";
import { MetricEditBox, mapErrorCode, VALIDATION_STATUS, type Validation } from "./MetricEditBox";
import { checkSyntax } from "./syntax";
import {
  getTokenStreamXML,
  postprocessTokenStream,
  prepareInsertToken,
  preprocessTokenStream,
  type TokenList,
} from "./tokenStream";
import { type FormulaObject, isAttribute, OBJECT, type Token } from "./tokens";

const { VALID, UNKNOWN, VALIDATING, ERROR } = VALIDATION_STATUS;
const WAIT = "zorvquib-InlineWaitIcon";

export interface AttributeForm extends TabObject {
  n: string;
  /** Its formula. While the form is shown, the list is that of the line. */
  ftk: Token[];
  /** State and message of its validation. */
  vs: number;
  is: string;
  /** The id of a saved form. */
  did?: string;
  /** The formula as the server has understood it, from the last validation of all forms. */
  tokenXML?: string;
}

/** Gets nothing and false when there is no valid answer for what is there now. */
type Done<T> = (valid: T | undefined, isValid: boolean) => void;

const newForm = (name: string): AttributeForm => ({ n: name, k: name, ftk: [], vs: UNKNOWN, is: "" });

@scriptClass("zorvquib.ME.AttributeEditBox")
export class AttributeEditBox extends MetricEditBox {
  static getTokenStreamXML = getTokenStreamXML;
  static postprocessTokenStream = postprocessTokenStream;
  static preprocessTokenStream = preprocessTokenStream;
  static prepareInsertToken = prepareInsertToken;
  static mapErrorCode = mapErrorCode;

  static validateSyntax(
    attributeId: string | undefined,
    tokens: TokenList,
    isIDForm: boolean,
    done: (answer: Validation) => void,
  ): void {
    checkSyntax(attributeId, tokens, isIDForm, { done });
  }

  forms: AttributeForm[] | null = null;
  /** The saved forms that were deleted. */
  delForms: { n: string; did: string }[] = [];
  curFormIdx = 0;
  /** The attribute's id; empty for a new one. */
  attrid = "";
  override absorbAmbiguity = false;
  /** Forms were added, renamed or deleted. */
  dirty?: boolean;
  /** For the names of new forms. */
  _nextName = 0;
  /** How many answers the button waits for. */
  _waiting = 0;
  tabstrip!: TabStrip;
  clearBtn!: Button;
  tabStripNode?: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-MEBox {@cssClass}" style="{@cssText}"><div class="zorvquib-AEB-TabStrip"></div>` +
    `<div class="zorvquib-MEBox-edit zorvquib-AEB-edit"></div>` +
    `<div class="zorvquib-MEBox-status"><span class="zorvquib-MEBox-vStatus"></span>` +
    `<span class="zorvquib-MEBox-iStatus"></span></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    ...MetricEditBox.prototype.markupSlots,
    tabStripNode: slot(0),
  };

  override validateFunc(): void {
    this.validateCurrentForm();
  }

  override getStatusDesc(state: number): string | undefined {
    return state === VALID ? desc(11655, "Valid Formula.") : undefined;
  }

  override item2textCss(object: FormulaObject): string {
    return Number(object.t) === OBJECT.FORM ? "afm" : super.item2textCss(object);
  }

  override newParts(): Props[] {
    const parts = super.newParts();
    const line = parts.pop()!;
    line["ondrop"] = function (this: any, ctxt: DragContext) {
      this.parent.dropObject(ctxt);
    };
    const strip = configure(TabStrip, {
      alias: "tabstrip",
      slot: "tabStripNode",
      position: "top",
      isAlignRight: false,
      addTab() {
        (this.parent as AttributeEditBox).addForm();
      },
      getTabCfg(forms, form, config) {
        return (this.parent as AttributeEditBox).tabConfig(forms.indexOf(form), form as AttributeForm, config);
      },
    });
    const clear = configure(Button, {
      alias: "clearBtn",
      slot: "tabStripNode",
      text: desc(2827, "Clear"),
      cssClass: "zorvquib-WebHoverButton zorvquib-AEB-clearAll hoverLink",
      onclick() {
        const { inputBox } = this.parent as AttributeEditBox;
        inputBox.clearTokens();
        inputBox.raiseChangeEvent({ type: "clear" });
      },
    });
    return [...parts, strip, clear, line];
  }

  override afterRender(): void {
    super.afterRender();
    // A box that is rendered once more still has its tabs.
    if (this.tabstrip.tabObjects) return;
    if (this.forms) this.set("forms", this.forms);
    else this.clear();
  }

  /** Begins a new attribute. */
  clear(): void {
    this.curFormIdx = 0;
    this.delForms = [];
    this.attrid = "";
    this._nextName = 0;
    this.set("forms", [newForm("ID")]);
  }

  /** The setter of `forms`. The form at the current index shows, unless the editor itself has changed the list. */
  _set_forms(_name: string, forms: AttributeForm[], keepsLine = false): boolean {
    const before = this.forms;
    for (const form of forms) {
      form.ftk = preprocessTokenStream({ items: form.ftk ?? [] }).items;
      form.k ??= form.n;
    }
    this.forms = forms;
    if (!forms[this.curFormIdx]) this.curFormIdx = 0;
    this._nextName = Math.max(this._nextName, forms.length - 1);
    this.tabstrip.setTabs(forms, forms[this.curFormIdx]?.k);
    if (!keepsLine && forms.length) this.showForm(this.curFormIdx);
    return forms !== before;
  }

  selectFormTab(index: number): void {
    this.switchForm(this.curFormIdx, index);
  }

  override continueValidataion(): void {
    this.validateCurrentForm();
  }

  /** The button's work. The callback gets the tokens as the server has understood them. */
  validateCurrentForm(callback?: Done<Token[]>): void {
    this.keepForm();
    const form = this.forms![this.curFormIdx]!;
    this.set("vStatus", VALIDATING);
    this.wait(true);
    this.validateForm(form, (answer) => {
      this.wait(false);
      if (answer && this.isShown(form)) {
        this.set("showStatus", true);
        this.handleValidation(answer);
      }
      // The list itself goes on with the line.
      callback?.(answer && [...answer.items!], answer?.vs === VALID);
    });
  }

  /** Has the server check one form after the other, up to the first that is wrong. That one is shown then. */
  validateAllForms(callback: Done<AttributeForm[]>): void {
    this.keepForm();
    const forms = this.forms!;
    const next = (index: number) => {
      const form = forms[index];
      if (!form) {
        // Forms that were checked first may have changed while the others were.
        const isValid = this.forms === forms && !this.inputBox.isWriting() && forms.every((one) => this.isValid(one));
        callback(isValid ? forms : undefined, isValid);
        return;
      }
      this.validateForm(form, (answer) => {
        if (answer) form.tokenXML = getTokenStreamXML({ items: answer.items });
        if (answer?.vs === VALID) {
          next(index + 1);
          return;
        }
        const at = this.forms?.indexOf(form) ?? -1;
        if (at >= 0 && form.vs !== UNKNOWN) {
          this.selectFormTab(at);
          if (answer) this.handleValidation(answer);
        }
        callback(undefined, false);
      });
    };
    next(0);
  }

  /** Puts an object that the host offers into the formula. An attribute with several forms waits for one. */
  onObjectInsert(object: FormulaObject): void {
    const { inputBox } = this;
    const token = prepareInsertToken(object);
    const index = inputBox.insertTokens([token]);
    if (isAttribute(object) && !token.exv) inputBox.startTokenSuggestion(inputBox.tokenAt(index));
  }

  /** An object was dropped on the line. */
  dropObject(ctxt: DragContext): void {
    const { inputBox } = this;
    const { data } = ctxt.src;
    if (data) {
      const { did, n, t, fs } = data;
      const token = prepareInsertToken({ did, n, t, fs });
      dropItems(inputBox, { ...ctxt, src: { ...ctxt.src, data: token } });
      inputBox.noteQuietChange();
      this.ontokensModify?.();
      const [index] = inputBox.sortSelectedIndices();
      inputBox.clearSelect();
      if (isAttribute(token.oi) && !token.exv) inputBox.startTokenSuggestion(inputBox.tokenAt(index ?? -1));
    }
    inputBox.endDrop();
  }

  /** What the strip needs to know about a form's tab. */
  tabConfig(index: number, form: AttributeForm, config: Props): Props {
    const box = this;
    const own = configure(DerivedAttributeFormTab, {
      title: form.n,
      draggable: false,
      editable: index > 0,
      cssClass: `zorvquib-AEB-Tab ${index ? "" : "zorvquib-AEB-IDTab"}`,
      tabSelected: () => box.selectFormTab(index),
      titleEdited(title) {
        if (!box.renameForm(form, title)) this.showErrTooltip(desc(7209, "Name already exists"), 69);
      },
      tabDeleted: () => box.deleteForm(form),
    });
    return { ...config, ...own };
  }

  addForm(): void {
    const forms = this.forms!;
    const nameOf = (number: number) => (number ? `DESC ${number}` : "DESC");
    // A form that was renamed still has its first name as its key.
    const isTaken = (name: string) => forms.some(({ n, k }) => n === name || k === name);
    while (isTaken(nameOf(this._nextName))) this._nextName++;
    this.set("forms", [...forms, newForm(nameOf(this._nextName++))], true);
    this.switchForm(this.curFormIdx, forms.length, true);
    this.set("dirty", true);
  }

  /** Answers whether the name was free. */
  renameForm(form: AttributeForm, name: string): boolean {
    if (name === form.n) return true;
    if (this.forms!.some(({ n }) => n === name)) return false;
    form.n = name;
    this.set("dirty", true);
    return true;
  }

  /** The form on show stays. In place of a deleted one comes the next, or the first. */
  deleteForm(form: AttributeForm): void {
    const forms = this.forms!;
    if (forms.length < 2) return;
    this.keepForm();
    if (form.did) this.delForms = [...this.delForms, { n: form.n, did: form.did }];
    const shown = forms[this.curFormIdx]!;
    const left = forms.filter((one) => one !== form);
    const index = shown === form ? this.curFormIdx : left.indexOf(shown);
    this.curFormIdx = left[index] ? index : 0;
    this.set("forms", left, true);
    this.switchForm(-1, this.curFormIdx);
    this.set("dirty", true);
  }

  private switchForm(from: number, to: number, toNewTab = false): void {
    if (from >= 0) this.keepForm();
    this.curFormIdx = to;
    const { k, ftk: tks, vs, is } = this.forms![to]!;
    this.tabstrip.setSelectedTab(k);
    this.tabstrip.updateTabTable();
    this.showForm(to);
    this.raiseEvent({ name: "tabSwitch", tks, vs, is, oidx: from, nidx: to, toNewTab });
  }

  private showForm(index: number): void {
    const { ftk, vs, is } = this.forms![index]!;
    const { inputBox } = this;
    this.set("vStatus", vs);
    this.set("iStatus", is);
    if (inputBox.items === ftk) return;
    inputBox.endTokenSuggestion(true);
    // Undo must not bring back the formula of another form.
    inputBox.resetTokensCache();
    inputBox._saveRangeInfo = null;
    inputBox.set("items", ftk);
  }

  /** Saves what is on show in its form, with the word that an input method is still writing. */
  private keepForm(): void {
    const { inputBox } = this;
    const form = this.forms?.[this.curFormIdx];
    if (!form) return;
    inputBox.settle();
    Object.assign(form, { ftk: inputBox.items ?? [], vs: this.vStatus, is: this.iStatus });
  }

  private isShown(form: AttributeForm): boolean {
    return this.forms?.[this.curFormIdx] === form;
  }

  private isValid(form: AttributeForm): boolean {
    return (this.isShown(form) ? this.vStatus : form.vs) === VALID;
  }

  /** Has the server check a form and puts its answer there, unless the formula is another one by then. */
  private validateForm(form: AttributeForm, done: (answer?: Validation) => void): void {
    const tokensNow = () => ({ items: this.isShown(form) ? this.inputBox.items : form.ftk });
    const sent = getTokenStreamXML(tokensNow());
    const finish = (state: Partial<AttributeForm>, answer?: Validation) => {
      if (this.destroyed) return;
      const isShown = this.isShown(form);
      const isWriting = isShown && this.inputBox.isWriting();
      const isSame = this.forms?.includes(form) && !isWriting && getTokenStreamXML(tokensNow()) === sent;
      Object.assign(form, isSame ? state : { vs: UNKNOWN, is: "" });
      if (isShown) {
        if (isSame && answer) this.updateInputBoxItems(answer);
        this.set("vStatus", form.vs);
        this.set("iStatus", form.is);
      }
      done(isSame ? answer : undefined);
    };
    checkSyntax(this.attrid, { items: form.ftk }, form === this.forms![0], {
      done: (answer) => finish({ ftk: answer.items ?? [], vs: answer.vs!, is: answer.rjed ?? "" }, answer),
      failed: (message) => finish(message === undefined ? { vs: UNKNOWN, is: "" } : { vs: ERROR, is: message }),
    });
  }

  /** The button shows that an answer is on its way. */
  private wait(begins: boolean): void {
    const { validateBtn } = this;
    this._waiting += begins ? 1 : -1;
    validateBtn?.set("enabled", !this._waiting);
    validateBtn?.set("iconClass", this._waiting ? WAIT : "");
  }
}
