/** Chooses how numbers are written: a kind, its details, and a sample of what comes out. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { date } from "../../core/locale/date";
import { desc } from "../../core/locale/descriptors";
import { locales } from "../../core/locale/locales";
import { num } from "../../core/locale/num";
import type { Obj, ObjEvent } from "../../core/Obj";
import { page } from "../../host/page";
import { ComboBox } from "../../ui/buttons/ComboBox";
import { CheckBox } from "../../ui/inputs/CheckBox";
import { TextBox } from "../../ui/inputs/TextBox";
import { Pulldown } from "../../ui/pulldowns/Pulldown";
import { Button } from "../../widgets/Button";
import { Box, VBox } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { Label } from "../../widgets/Label";
import { _FormatDefinition, NumberFormatCategory as KINDS, type Option } from "./FormatDefinition";
import { NumberFormatUtility } from "./NumberFormatUtility";
import { adjustNegative, CONDENSE, getScientific, shiftDecimals } from "./numberMasks";

export interface NumberFormat {
  category: number;
  decimalPlaces: number | string;
  /** -1 with a separator of thousands, 0 without. */
  thousandSeparator: number | string;
  currencySymbol: string;
  currencyPosition: number | string;
  /** The mask. */
  format: string;
  /** One of the forms that negative numbers may have. */
  negativeNumbers: number | string;
  /** The last mask of the user's own. */
  customText?: string;
}

const SAMPLE = 1234.12;
const SYMBOLS = ["$", "£", "€", "¥", "fr."];
const WITH_SEPARATOR = -1;

/** Kind → the panels that its details have. */
const PANELS: Record<number, string[]> = {
  [KINDS.Fixed]: ["fixed_hBox", "fixed_btn"],
  [KINDS.Currency]: ["currency_hBox1", "currency_hBox2"],
  [KINDS.Date]: ["date_ddl"],
  [KINDS.Time]: ["time_ddl"],
  [KINDS.Percentage]: ["percentage_hBox"],
  [KINDS.Fraction]: ["fraction_ddl"],
  [KINDS.Custom]: ["custom_condense", "custom_text"],
};

/** Kind → what its forms of negative numbers are made of, and where they are offered. */
const NEGATIVES: Record<number, [forms: "FixedNegative" | "CurrencyNegative" | "PercentNegative", panel: string]> = {
  [KINDS.Fixed]: ["FixedNegative", "fixed_hBox"],
  [KINDS.Currency]: ["CurrencyNegative", "currency_hBox2"],
  [KINDS.Percentage]: ["PercentNegative", "percentage_hBox"],
};

const ROW = "nf-MiddleRow nf-HasWidget";
const indexOf = (items: Option[], value: unknown): number => items.findIndex(({ v }) => String(v) === String(value));

@scriptClass("zorvquib.qx.ui.NumberFormatter")
export class NumberFormatter extends VBox {
  /** How it was. */
  formatValue!: NumberFormat;
  /** Takes every choice. */
  myData!: Obj & NumberFormat;
  oldData?: NumberFormat;
  override cssClass = "NumberFormatter-content";
  declare categoryPicker: Pulldown;
  declare shortcutRow: any;
  declare border: Label;
  declare formatterContainer: any;
  declare borderBottom: Label;
  declare preview: any;
  /** Its size may be another one. */
  adjustAfterCategoryChange(): void {}

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [
      this.newPulldown("categoryPicker", "nf-category", this.getKinds(), ({ v }) => this.showKind(v)),
      configure(Box, {
        alias: "shortcutRow",
        cssClass: "nf-MiddleRow nf-shortcut",
        cssDisplay: "flex",
        children: this.getShortcuts(),
      }),
      configure(Label, { alias: "border", cssClass: "nf-border" }),
      configure(Box, { alias: "formatterContainer", cssClass: "nf-buttons", children: this.getPanels() }),
      configure(Label, { alias: "borderBottom", cssClass: "nf-border" }),
      configure(Box, {
        alias: "preview",
        cssClass: "nf-MiddleRow nf-PreviewRow",
        cssDisplay: "flex",
        children: [
          configure(Label, { cssClass: "preview_lable", text: desc(13892, "Preview:") }),
          configure(Label, { alias: "preview_label", cssClass: "align-right preview-info-label" }),
        ],
      }),
    ];
  }

  private getKinds(): Option[] {
    const { Category } = _FormatDefinition;
    return [
      { n: desc(4531, "Automatic"), v: KINDS.Automatic },
      ...Category.filter(({ v }) => KINDS.Fixed <= v && v < 9),
    ];
  }

  private newPulldown(alias: string, cssClass: string, items: Option[], choose: (item: Option) => void): Props {
    const onitemSelected = (item: Option) => {
      if (this.hasRendered) choose(item);
    };
    return configure(Pulldown, { alias, cssClass, items, isHostedWithin: false, allowHTML: false, onitemSelected });
  }

  private getShortcuts(): Props[] {
    const newButton = (alias: string, cssClass: string, text: string, onclick: () => void) =>
      configure(Button, {
        alias,
        cssClass,
        title: text,
        onclick,
      });
    const pick = (name: string, kind: number, text: string) =>
      newButton(`${name}Btn`, `nf-shortcut-${name}`, text, () => {
        this.pickKind(kind);
        if (kind === KINDS.Fixed) this.useSeparator(WITH_SEPARATOR);
      });
    const move = "nf-MoveDecimalPoint";
    return [
      pick("currency", KINDS.Currency, desc(2051, "Currency")),
      pick("percentage", KINDS.Percentage, desc(2053, "Percentage")),
      pick("fixed", KINDS.Fixed, desc(2050, "Fixed")),
      configure(Label, { alias: "border", cssClass: "shortcut-border" }),
      newButton("moveLeftBtn", `${move} left`, desc(2189, "Increase Decimal"), () => this.changeDecimals(1)),
      newButton("moveRightBtn", `${move} right`, desc(2188, "Decrease Decimal"), () => this.changeDecimals(-1)),
    ];
  }

  private getPanels(): Props[] {
    const { CurrencyPosition, Fraction } = _FormatDefinition;
    const row = (alias: string, children: Props[]) =>
      configure(Box, { alias, cssClass: ROW, cssDisplay: "flex", children });
    const negative = (alias: string) =>
      row(alias, [
        configure(Label, { cssClass: "negative-label", text: desc(13891, "Negative:") }),
        this.newPulldown("negativeDDL", "nf-NegativePullDown", [], (item) => this.takeNegative(alias, item)),
      ]);
    const masks = (alias: string, items: Option[]) =>
      this.newPulldown(alias, ROW, items, ({ n, v }) => {
        this.myData.set("format", v);
        this.showSample(n);
      });
    const separator = locales.number.THOUSANDSEPARATOR;
    const { myData } = this;
    const symbol = configure(ComboBox, {
      alias: "currency_symbol",
      cssClass: "nf-CurrencySymbol",
      items: SYMBOLS.map((n) => ({ n })),
      selectedValue: String(this.formatValue.currencySymbol || "$"),
      onselectedValueChange: ({ value }: ObjEvent) => {
        if (!this.hasRendered) return;
        myData.set("currencySymbol", value);
        this.offerNegatives(KINDS.Currency);
      },
    });
    const position = this.newPulldown("currency_position", "nf-CurrencyPosition", CurrencyPosition, ({ v }) => {
      myData.set("currencyPosition", v);
      this.offerNegatives(KINDS.Currency);
    });
    return [
      negative("fixed_hBox"),
      configure(CheckBox, {
        alias: "fixed_btn",
        cssClass: "nf-MiddleRow",
        label: desc(13898, "Use 1000 Separator(#)").replace("#", () => separator),
        checked: Number(this.formatValue.thousandSeparator) !== 0,
        onclick: () => this.useSeparator(this.formatterContainer.fixed_btn.checked ? WITH_SEPARATOR : 0),
      }),
      row("currency_hBox1", [symbol, position]),
      negative("currency_hBox2"),
      masks("date_ddl", this.getMoments("Date")),
      masks("time_ddl", this.getMoments("Time")),
      negative("percentage_hBox"),
      masks("fraction_ddl", Fraction),
      configure(Button, {
        alias: "custom_condense",
        cssClass: "nf-condense",
        text: desc(13893, "Condense (e.g.10M)"),
        onclick: () => this.formatterContainer.custom_text.set("value", CONDENSE),
      }),
      configure(TextBox, {
        alias: "custom_text",
        cssClass: "nf-custom",
        onvalueChange: ({ value }: ObjEvent) => this.takeCustom(value ?? ""),
      }),
    ];
  }

  /** The application on its own writes dates in the forms of the place where it runs. */
  private getMoments(kind: "Date" | "Time"): Option[] {
    if (!page.zorvApp?.isSingleTier || dom.isMac()) return _FormatDefinition[kind];
    const { DATEINPUTFORMATS, TIMEINPUTFORMATS } = locales.datetime;
    if (kind === "Date") {
      const day = { year: 1998, month: 4, day: 7 };
      return DATEINPUTFORMATS.map((v) => ({ n: date.formatDateInfo(day, v), v }));
    }
    const time = { hour: 9, min: 41, sec: 46 };
    return TIMEINPUTFORMATS.map((v) => ({ n: date.formatTimeInfo(time, v), v }));
  }

  override afterRender(): void {
    super.afterRender();
    this.pickKind(this.formatValue.category);
  }

  private pickKind(kind: number): void {
    const { categoryPicker } = this;
    categoryPicker.set("selectedIndex", Math.max(indexOf(categoryPicker.items, kind), 0));
  }

  private showKind(kind: number): void {
    const { myData, formatterContainer: panels, shortcutRow, formatValue } = this;
    const isAutomatic = kind === KINDS.Automatic;
    const shown = PANELS[kind] ?? [];
    for (const panel of panels.children) panel.set("visible", shown.includes(panel.alias));
    const details = [this.border, this.preview, shortcutRow.border, shortcutRow.moveLeftBtn, shortcutRow.moveRightBtn];
    for (const widget of details) widget.set("visible", !isAutomatic);
    this.borderBottom.set("visible", !!page.zorvApp?.isQuendle && !isAutomatic && kind !== KINDS.Scientific);
    myData.set("category", kind);
    if (kind !== KINDS.Fixed) myData.set("thousandSeparator", WITH_SEPARATOR);
    if (kind === KINDS.Fixed) this.useSeparator(formatValue.thousandSeparator);
    else if (kind === KINDS.Currency) {
      const { currency_position: positions } = panels.currency_hBox1;
      positions.set("selectedIndex", Math.max(indexOf(positions.items, myData.currencyPosition), 0));
    } else if (kind in NEGATIVES) this.offerNegatives(kind);
    else if (kind === KINDS.Scientific) this.showScientific();
    else if (kind === KINDS.Custom) {
      const mask = myData.customText || myData.format || "";
      myData.set("format", mask);
      panels.custom_text.set("value", mask);
      this.showMask(mask);
    } else if (shown.length) {
      const masks = panels[shown[0]!];
      masks.set("selectedIndex", Math.max(indexOf(masks.items, myData.format), 0));
    }
    this.adjustAfterCategoryChange();
  }

  // Details

  /** The records hold numbers as texts, too. */
  private getPlaces(): number {
    return Number(this.myData.decimalPlaces) || 0;
  }

  /** The box and the record say the same. */
  private useSeparator(separator: number | string): void {
    this.myData.set("thousandSeparator", separator);
    this.formatterContainer.fixed_btn.set("checked", Number(separator) !== 0);
    this.offerNegatives(KINDS.Fixed);
  }

  /** Offers the forms of negative numbers anew, since places, separators or the currency are other ones. */
  private offerNegatives(kind: number): void {
    const { myData, formatterContainer: panels } = this;
    const [forms, panel] = NEGATIVES[kind]!;
    const isCurrency = kind === KINDS.Currency;
    const wishes = {
      places: this.getPlaces(),
      isPlain: kind === KINDS.Fixed && Number(myData.thousandSeparator) === 0,
      ...(isCurrency && { position: Number(myData.currencyPosition), symbol: myData.currencySymbol }),
    };
    const { DECIMALSEPARATOR, THOUSANDSEPARATOR } = locales.number;
    const items = _FormatDefinition[forms].map((form) => {
      const item = adjustNegative(form, wishes);
      // A currency may have a point of its own.
      item.n = item.n.replace(/(?<=\d)[.,](?=\d)/g, (sign) => (sign === "." ? DECIMALSEPARATOR : THOUSANDSEPARATOR));
      return item.r ? { ...item, cls: "red" } : item;
    });
    const chosen = indexOf(items, myData.negativeNumbers);
    myData.set("format", items[chosen]?.f ?? "");
    const { negativeDDL } = panels[panel];
    negativeDDL.set("items", items);
    negativeDDL.set("selectedIndex", chosen);
    this.showMask(myData.format);
  }

  private takeNegative(panel: string, { f, v, r }: Option): void {
    this.myData.set("format", f);
    this.myData.set("negativeNumbers", v);
    css.toggleClass(this.formatterContainer[panel].negativeDDL.selectedNode, "red", !!r);
  }

  private showScientific(): void {
    const { n, f } = getScientific(this.getPlaces());
    this.myData.set("format", f);
    this.showSample(n);
  }

  private changeDecimals(step: number): void {
    const { myData, categoryPicker, formatterContainer: panels } = this;
    const kind: number = categoryPicker.getSelectedItem().v;
    if (kind === KINDS.Custom) {
      panels.custom_text.set("value", shiftDecimals(myData.format, step));
      return;
    }
    if (!(kind in NEGATIVES) && kind !== KINDS.Scientific) return;
    const most = _FormatDefinition.MaxNegativeDidigts;
    myData.set("decimalPlaces", Math.min(Math.max(this.getPlaces() + step, 0), most));
    if (kind === KINDS.Scientific) this.showScientific();
    else this.offerNegatives(kind);
  }

  private takeCustom(mask: string): void {
    const { myData } = this;
    // The box also shows the mask of another kind, until the user changes it.
    if (!this.hasRendered || mask === myData.format) return;
    myData.set("format", mask);
    myData.set("customText", mask);
    this.showMask(mask);
  }

  private showMask(mask: string): void {
    // The sample is a text in the form of the place.
    this.showSample(String(NumberFormatUtility.applyFormatToNumber(mask, num.toLocaleString(SAMPLE)) ?? ""));
  }

  private showSample(text: string): void {
    this.preview.preview_label.set("text", text.replace(/\s/g, "\u00a0"));
  }
}
