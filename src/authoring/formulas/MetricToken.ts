/** Shows one token of a formula and changes it. The record belongs to the line's list. */
import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Widget } from "../../widgets/Widget";
import {
  argDelimiter,
  brackets,
  type FormulaObject,
  isAttribute,
  isDelimiter,
  isDelimiterText,
  isObject,
  mergeTokens,
  OBJECT,
  QUOTABLE_DATATYPES,
  quotes,
  setForm,
  setObject,
  spliceToken,
  splitToken,
  type Token,
  TYPE,
  textOf,
  unquotes,
} from "./tokens";

/** Blanks around an operator that is a word, and behind a comma, are only shown: the caret finds no character there. */
function spacingOf(token: Token): string {
  const text = textOf(token);
  if (text === ",") return "spaced-after";
  if (Number(token.tp) === TYPE.SORT_ORDER && text === "Desc") return "spaced-before";
  return Number(token.tp) === TYPE.OPERATOR && text.toUpperCase() === "IN" ? "spaced-before spaced-after" : "";
}

@scriptClass("zorvquib.ME.MetricToken")
export class MetricToken extends Widget {
  static isDelimiter = isDelimiterText;
  static brackets = brackets;
  static quotes = quotes;
  static unquotes = unquotes;
  static QUOTABLE_DATATYPES = QUOTABLE_DATATYPES;
  static argDelimiter = argDelimiter;

  data: Token = null!;
  /** Suggestions are open for it. */
  active = false;
  override markupString = `<span id="{@id}"></span>`;
  override markupMethods: MarkupMethods = {
    ondataChange(this: MetricToken) {
      const { data, domNode, cssClass } = this;
      domNode!.textContent = textOf(data);
      const classes = [
        "zorvquib-token",
        cssClass,
        spacingOf(data),
        this.isZorvO() && "zorv",
        !this.isFunction() && "nfn",
        data.sta === -1 && "invalid",
        this.active && "active",
      ];
      domNode!.className = classes.filter(Boolean).join(" ");
    },
    onactiveChange(this: MetricToken, isFirstPaint) {
      if (!isFirstPaint) this.domNode!.classList.toggle("active", this.active);
    },
  };

  isZorvO(): boolean {
    return isObject(this.data);
  }

  isFunction(): boolean {
    return this.isZorvO() && Number(this.data.oi?.t) === OBJECT.FUNCTION;
  }

  isAttributeToken(): boolean {
    return isAttribute(this.data.oi);
  }

  isDelimiter(): boolean {
    return isDelimiter(this.data);
  }

  brackets(name: string): string {
    return brackets(name);
  }

  length(): number {
    return textOf(this.data).length;
  }

  split2Tokens(offset: number): [Token, Token] {
    return splitToken(this.data, offset);
  }

  mergeTo(other: MetricToken): Token {
    return mergeTokens(this.data, other.data);
  }

  spliceContent(start: number, count?: number, text?: string): void {
    spliceToken(this.data, start, count, text);
    this.paint();
  }

  setItemInfo(object: FormulaObject): void {
    setObject(this.data, object);
    this.paint();
  }

  setFormInfo(form: FormulaObject): void {
    setForm(this.data, form);
    this.paint();
  }
}
