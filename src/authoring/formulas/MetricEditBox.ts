/** A formula with what the server says about it. The host asks the server and hands its answer over. */
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { ObjEvent } from "../../core/Obj";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Button } from "../../widgets/Button";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { slot } from "../../widgets/slot";
import { type Ambiguity, newAmbiguityDialog } from "./ambiguityDialog";
import { TokenInputBox } from "./TokenInputBox";
import { getTokenStreamXML, preprocessTokenStream, type TokenList } from "./tokenStream";
import { type FormulaObject, textOf } from "./tokens";

export const VALIDATION_STATUS = { VALID: 0, UNKNOWN: 1, VALIDATING: 2, ERROR: 3, AMBIGUITY: 4 } as const;
const { VALID, UNKNOWN, ERROR, AMBIGUITY } = VALIDATION_STATUS;

/** By state: its style class and its text. */
const STATES: [cssClass: string, id: number, text: string][] = [
  ["valid", 9565, "Valid Metric Formula."],
  ["unknown", 9106, "Require Validation?"],
  ["validating", 9566, "Validation in Progress..."],
  ["error", 9567, "Validation Failed with Syntax Error!"],
  ["ambiguity", 9568, "Validation Failed with Object Ambiguity!"],
];

/** Object type → style class. */
const OBJECT_CLASSES: Record<number, string> = { 4: "m", 7: "am", 11: "fx", 12: "a", 13: "fc", 43: "tr", 47: "cs" };

/** What the server says about a formula. */
export interface Validation extends TokenList {
  /** Why it refuses the formula; nothing when it is valid. */
  rjec?: number | string;
  rjed?: string;
  /** The objects that an ambiguous name may mean. */
  srfd?: { items?: FormulaObject[] };
  /** The state that follows from it. */
  vs?: number;
  tokenXML?: string;
}

export interface Candidates {
  items: FormulaObject[];
  isComplete?: boolean;
}

export function mapErrorCode(code?: number | string | null): number {
  if (Number(code ?? 0) === 0) return VALID;
  return Number(code) === -2147214846 ? AMBIGUITY : ERROR;
}

@scriptClass("zorvquib.ME.MetricEditBox")
export class MetricEditBox extends mix(Container, _HasPopup) {
  static VALIDATION_STATUS = VALIDATION_STATUS;

  vStatus: number = VALID;
  /** The server's message. */
  iStatus = "";
  showStatus = true;
  browseItemVisible = true;
  /** The objects that a name may mean become candidates of the parent. */
  absorbAmbiguity = true;
  /** What the button does; without it there is none. */
  validateFunc?(): void;
  /** In the list of what a name may mean. */
  showDesc = true;
  showPath = true;
  candidates: Candidates | null = null;
  /** The text of a state, in place of the usual one. */
  getStatusDesc?(state: number): string | undefined;
  /** A person has changed the formula. */
  ontokensModify?(event?: ObjEvent): void;
  postHandleValidation?(answer: Validation): void;
  /** An ambiguous name has become an object. */
  continueValidataion?(): void;
  /** The dialog, or its configuration until it opens first. */
  abiguityDialog: any = null;
  validateBtn?: Button;
  inputBox!: TokenInputBox;
  editNode?: HTMLElement;
  statusNode?: HTMLElement;
  vStatusNode?: HTMLElement;
  iStatusNode?: HTMLElement;
  override defaultChildSlot = "editNode";
  override markupString =
    `<div id="{@id}" class="zorvquib-MEBox {@cssClass}" style="{@cssText}"><div class="zorvquib-MEBox-edit"></div>` +
    `<div class="zorvquib-MEBox-status"><span class="zorvquib-MEBox-vStatus"></span>` +
    `<span class="zorvquib-MEBox-iStatus"></span></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    editNode: slot(".zorvquib-MEBox-edit"),
    statusNode: slot(".zorvquib-MEBox-status"),
    vStatusNode: slot(".zorvquib-MEBox-vStatus"),
    iStatusNode: slot(".zorvquib-MEBox-iStatus"),
  };
  override markupMethods: MarkupMethods = {
    onshowStatusChange(this: MetricEditBox) {
      css.toggleClass(this.statusNode, "hidden", !this.showStatus);
    },
    onvStatusChange(this: MetricEditBox) {
      const [cssClass, id, text] = STATES[this.vStatus]!;
      this.vStatusNode!.className = `zorvquib-MEBox-vStatus ${cssClass}`;
      this.vStatusNode!.textContent = this.getStatusDesc?.(this.vStatus) || desc(id, text);
    },
    oniStatusChange(this: MetricEditBox) {
      this.iStatusNode!.textContent = this.iStatusNode!.title = this.iStatus;
    },
  };

  isObjectVisible(_object: FormulaObject): boolean {
    return true;
  }

  override init(props?: Props): void {
    super.init(props);
    this.abiguityDialog ??= newAmbiguityDialog();
    this.addChildren(this.newParts());
    this.inputBox.attachEventListener("tokensModify", this.id, "handleTokensModify");
  }

  /** The configurations of the children. */
  newParts(): Props[] {
    const line = configure(TokenInputBox, {
      alias: "inputBox",
      bindings: { browseItemVisible: "this.parent.browseItemVisible", candidates: "this.parent.candidates" },
      onquietChange() {
        this.parent.defaultOnTokensModify();
      },
    });
    if (!this.validateFunc) return [line];
    const button = configure(Button, {
      alias: "validateBtn",
      slot: "statusNode",
      text: desc(11897, "Validate"),
      cssClass: "zorvquib-WebHoverButton right hoverLink",
      onclick() {
        const box: MetricEditBox = this.parent;
        box.inputBox.settle();
        box.validateFunc!();
      },
    });
    return [button, line];
  }

  handleTokensModify(event: ObjEvent): void {
    this.defaultOnTokensModify();
    this.ontokensModify?.(event);
  }

  defaultOnTokensModify(): void {
    this.set("vStatus", UNKNOWN);
    this.set("iStatus", "");
  }

  updateInputBoxItems({ items }: TokenList): void {
    this.inputBox.set("items", items ?? []);
  }

  replaceErrorToken(object: FormulaObject): boolean {
    return this.inputBox.replaceErrorToken(object);
  }

  /** Whether the line still holds the formula that was sent, with nothing typed since. */
  isFormula(sent: string): boolean {
    const { inputBox } = this;
    return !inputBox.isWriting() && getTokenStreamXML({ items: inputBox.items }) === sent;
  }

  /**
   * Shows what the server says about the formula, and asks for the object that an ambiguous name means. With the token
   * stream that was `sent`, an answer that comes after further changes is dropped.
   */
  handleValidation(answer?: Validation | null, sent?: string): void {
    if (sent !== undefined && !this.isFormula(sent)) {
      this.defaultOnTokensModify();
      return;
    }
    if (!answer) {
      this.set("vStatus", ERROR);
      return;
    }
    answer.vs = mapErrorCode(answer.rjec);
    this.set("vStatus", answer.vs);
    this.set("iStatus", answer.rjed ?? "");
    // An answer may tell only what is wrong. The formula stays then.
    if (preprocessTokenStream(answer).items?.length) this.updateInputBoxItems(answer);
    this.inputBox.focus();
    if (answer.vs !== AMBIGUITY) {
      this.postHandleValidation?.(answer);
      return;
    }
    const wrong = answer.items?.find(({ sta }) => sta === -1);
    const objects = (answer.srfd?.items ?? []).filter((object) => this.isObjectVisible(object));
    this.compareWithKnown(objects);
    const resolve = (object: FormulaObject) => this.resolveAmbiguity(object);
    if (objects.length === 1) resolve(objects[0]!);
    else {
      const ambiguity: Ambiguity = { ambiguousName: wrong ? textOf(wrong) : "", objects, resolve };
      this.openPopup("abiguityDialog", { zIndex: 100, ...ambiguity });
    }
  }

  /** An object was chosen in the dialog. */
  handleSuggestionItemSelect(object: FormulaObject): void {
    const { resolve } = this.abiguityDialog as Partial<Ambiguity>;
    // First, since the answer may be the next question.
    this.abiguityDialog.close();
    resolve?.(object);
  }

  // What the list in the dialog asks.

  getSearchPattern(): string {
    return this.inputBox.getSearchPattern();
  }
  getHighlightedText(pattern: string, text: string): string {
    return this.inputBox.getHighlightedText(pattern, text);
  }
  item2textCss({ t }: FormulaObject): string {
    return OBJECT_CLASSES[Number(t)] ?? "";
  }

  private resolveAmbiguity(object: FormulaObject): void {
    const isReplaced = this.replaceErrorToken(object);
    this.set("iStatus", "");
    this.set("vStatus", UNKNOWN);
    // Otherwise the server would say the same again, and so on without end.
    if (isReplaced) this.continueValidataion?.();
  }

  /** The parent knows where its objects lie. It gets to know the others. */
  private compareWithKnown(objects: FormulaObject[]): void {
    const known: FormulaObject[] | undefined = this.parent?.candidates?.items;
    if (!known) return;
    for (const object of objects) {
      const same = known.find(({ did }) => did === object.did);
      if (same) object["path"] = same["path"];
      else if (this.absorbAmbiguity) known.push(object);
    }
  }
}
