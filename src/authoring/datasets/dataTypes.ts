/** Makes the forms of an attribute texts, dates or numbers. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import type { DatasetAttribute, DatasetForm } from "../../models/gridData";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import { ScrollableContainer } from "../../ui/menus/ScrollableContainer";
import { SearchablePulldown } from "../../ui/pulldowns/SearchablePulldown";
import { Button } from "../../widgets/Button";
import { HBox } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { isCutOff } from "../../widgets/cutOff";
import { Label } from "../../widgets/Label";
import type { Widget } from "../../widgets/Widget";
import type { Token } from "../formulas/tokens";
import {
  type Conversion,
  DEFAULT_PATTERN,
  fetchFormTokens,
  getConversions,
  KEEP,
  readConversion,
  takesPattern,
  writeConversion,
} from "./conversions";
import { getOfferedForms } from "./lookups";
import { newValuePulldown } from "./valuePulldown";

/** More forms scroll. */
const MOST_FORMS = 5;
/**
 * Names and patterns share it. explainPatterns lowers the delay to 0 for a single call and then
 * has to put this value back.
 */
const TOOLTIP_DELAY = 500;
/** Pixels that the help for patterns needs beside them. */
const HELP_WIDTH = 240 * plainPixel();

/**
 * answer sets n when it hands over a new attribute and did when it hands over changes, never both.
 */
export interface FormDefinition {
  /** The name of a new form, or the id of one that changes. */
  n?: string;
  did?: string;
  formula: string;
  bft?: number;
}

interface LinkedDocument {
  mid?: string;
  /** The links between datasets, by the ids of attribute and form. */
  als?: { links?: Record<string, unknown> };
}

/** A form in the editor. The choices for it are members of the editor's data that begin with its name. */
interface Choice {
  form: DatasetForm;
  /**
   * What the form had when the editor opened. It must stay untouched while the user chooses, since
   * isChanged and showConversion both go back to it.
   */
  before: Conversion;
  patterns?: SearchablePulldown;
  /** What shows together with the patterns. */
  row?: Widget;
}

/**
 * A pattern counts only while the chosen function takes one. A pattern left in the data under a
 * function without patterns therefore doesn't enable the button.
 */
const isChanged = (before: Conversion, now: Conversion): boolean =>
  now.func !== before.func || (takesPattern(now.func) && now.pattern !== before.pattern);

const getPatterns = (func: string) =>
  [
    ...(func === "ToDateTime" ? ["MM-DD-Year", "MM/DD/Year", "DD-MM-Year", "DD/mm/Year"] : []),
    // Also the server's word for it.
    DEFAULT_PATTERN,
  ].map((n) => ({ n }));

const patternHelp = () =>
  desc(
    14114,
    "Pattern determines the formatting for the resulting string of characters. You can use the custom numeric, date, and " +
      'time formatting symbols. <br/> Example: if pattern is defined as "0,000.00" for "1001", it returns the string "1,001.00"',
  );

/** The name of a form, which a tooltip shows when it is cut. */
const newNameLabel = (text?: string): Props =>
  configure(Label, {
    cssClass: "form-name",
    text,
    useRichTooltip: true,
    tooltipOpenDelay: TOOLTIP_DELAY,
    // The offset follows the label's height: a label of 20 pixels gets a top of -30. A name that
    // fits gets null, and so no tooltip.
    updateTooltipConfig() {
      const node = this.domNode!;
      const place = { refNode: node, posType: "TL", left: -10, top: -(node.offsetHeight + 10) };
      const content = string.toMarkup(text);
      this.richTooltip = isCutOff(node) ? { cssClass: "qx-regular qx-tooltip-V", content, ...place } : null;
    },
  });

/** The editor, which keeps its widgets in line with what is chosen. */
@scriptClass("zorvquib.qx.ui.DataTypeEditorConfig")
export class DataTypeEditorConfig extends EditorConfig {
  declare attribute: DatasetAttribute;
  declare docModel: LinkedDocument;
  /** Hears whether a new attribute is to be made, and the forms that it gets or that change. */
  declare callback: (isNew: boolean, forms: FormDefinition[]) => unknown;
  declare choices: Choice[];
  override cssClass = "ConfDataType-MenuEditor";
  override bindings = { okEnabled: "this.data.okEnabled" };
  isAdvanced = false;
  advanced?: Button;
  list?: ScrollableContainer;

  /**
   * The order matters: the data is built from the choices, and the contents from both. Keys begin
   * with the form's name, so a form "ID" owns ID_func, ID_pattern, onID_funcChange and
   * onID_patternChange; two forms of the same name would overwrite each other's members.
   */
  override postApplyProperties(): void {
    super.postApplyProperties?.();
    const { da } = this.attribute;
    this.choices = getOfferedForms(this.attribute).map((form) => ({
      form,
      before: readConversion(da ? form.f : undefined),
    }));
    // Nothing differs from its beginning yet; update works this out again after each choice.
    this.data = { okEnabled: false };
    for (const choice of this.choices) {
      const { form, before } = choice;
      Object.assign(this.data, {
        [`${form.fnm}_func`]: before.func,
        [`${form.fnm}_pattern`]: before.pattern,
        [`on${form.fnm}_funcChange`]: () => this.showConversion(choice),
        [`on${form.fnm}_patternChange`]: () => this.update(),
      });
    }
    this.contents = this.getContents();
    this.fnOk = () => this.answer();
  }

  private getConversion({ form }: Choice): Conversion {
    // Read from the data each time, so that callers see the present choice and not the one in
    // before.
    return { func: this.data[`${form.fnm}_func`], pattern: this.data[`${form.fnm}_pattern`] };
  }

  private getContents(): Props[] {
    const { choices } = this;
    // With two or more forms each one yields two rows, its name with the types and its pattern.
    // Six forms make twelve rows in the scrolling list, while five still stand directly in the
    // editor.
    const rows = choices.flatMap((choice) => this.getWidgets(choice, choices.length > 1));
    const editor = this;
    return [
      configure(Label, { cssClass: "menu-info-text", text: desc(13773, "Select Data Type for New Attribute:") }),
      ...(choices.length > MOST_FORMS
        ? [
            configure(ScrollableContainer, {
              cssClass: "formList",
              children: rows,
              // Here this is the widget, which is why the editor is held in a variable. The list
              // stays undefined when nothing scrolls, and toggleAdvanced and update rely on that.
              postCreate() {
                editor.list = this;
              },
            }),
          ]
        : rows),
      configure(Button, {
        cssClass: "advancedLabel",
        text: desc(702, "Advanced"),
        visible: choices.some(({ before }) => takesPattern(before.func)),
        postCreate() {
          editor.advanced = this;
        },
        onclick: () => this.toggleAdvanced(),
      }),
    ];
  }

  private getWidgets(choice: Choice, isRow: boolean): Props[] {
    const { form, before } = choice;
    // KEEP is offered only to a form that begins with it. Such a form can return to it after
    // another choice, and for the others it can't be picked at all.
    const conversions = getConversions().filter(({ v }) => v !== KEEP || before.func === KEEP);
    const cssClass = `ConfDataTypePullDown MeContentPullDown${isRow ? " HBOXPullDown" : ""}`;
    const index = conversions.findIndex(({ v }) => v === before.func);
    const types = newValuePulldown(conversions, index, `${form.fnm}_func`, cssClass);
    const patterns = this.newPatternPulldown(choice, cssClass);
    // A single form needs no name beside it. Its pattern pulldown is hidden by itself, without a
    // box around it.
    if (!isRow) return [types, { ...patterns, visible: false }];
    const label = configure(Label, { cssClass: "menu-info-text", text: desc(12078, "Pattern") });
    return [
      configure(HBox, { cssClass: "func-input", children: [newNameLabel(form.fnm), types] }),
      configure(HBox, {
        cssClass: "pattern-input",
        visible: false,
        children: [label, patterns],
        // The box has to win over the pulldown as the row, in whichever order the two are created:
        // this assignment overwrites, while the one in the pulldown only fills a gap. With a
        // single form there is no box, and the pulldown is its own row.
        postCreate() {
          choice.row = this;
        },
      }),
    ];
  }

  private newPatternPulldown(choice: Choice, cssClass: string): Props {
    const { form, before } = choice;
    const take = (text: string) => this.data?.set(`${form.fnm}_pattern`, text);
    return configure(SearchablePulldown, {
      cssClass,
      items: getPatterns(before.func),
      text: before.pattern,
      isHostedWithin: false,
      allowCustomText: true,
      allowEmptyText: true,
      useRichTooltip: true,
      tooltipOpenDelay: TOOLTIP_DELAY,
      postCreate() {
        choice.patterns = this;
        choice.row ??= this;
      },
      updateTooltipConfig() {
        const { domNode } = this;
        const place = { refNode: domNode, posType: "TL", left: domNode!.offsetWidth + 10, top: -2 };
        this.richTooltip = { cssClass: "qx-regular qx-tooltip-C", content: patternHelp(), ...place };
      },
      // The default can be picked whatever has been typed, even if the search doesn't match it.
      customizeSearchResult(found) {
        if (!found.some(({ n }) => n === DEFAULT_PATTERN)) found.push({ n: DEFAULT_PATTERN });
      },
      // Without an item the custom text counts, and an emptied field gives an empty pattern.
      onitemSelected(item) {
        take(item?.n ?? this.text ?? "");
      },
      // Takes the text while it is being typed, so that the button follows each keystroke.
      // Editable elements may hold no-break spaces where the user typed plain ones, and these
      // would make the pattern differ.
      oninput() {
        take(this.selectedNode!.textContent!.replaceAll("\u00A0", " "));
      },
    });
  }

  /** Another conversion begins with the pattern that the form had for it. */
  private showConversion(choice: Choice): void {
    // A form that began with ToDateTime and "MM/DD/Year" gets DEFAULT_PATTERN under another
    // function. Going back restores "MM/DD/Year", so that the form counts as unchanged again; a
    // pattern typed in between is dropped.
    const { before, form, patterns } = choice;
    const { func } = this.getConversion(choice);
    const pattern = func === before.func ? before.pattern : DEFAULT_PATTERN;
    patterns?.set("items", getPatterns(func));
    patterns?.set("text", pattern);
    this.data.set(`${form.fnm}_pattern`, pattern);
    this.update();
  }

  private toggleAdvanced(): void {
    this.isAdvanced = !this.isAdvanced;
    css.toggleClass(this.advanced!.domNode, "expanded", this.isAdvanced);
    // Has to come before the help, because explainPatterns looks for a row that is already
    // visible.
    this.update();
    if (this.isAdvanced && !this.list) this.explainPatterns();
  }

  /** Shows the help at once where it has room: on a phone it would cover what it explains. */
  private explainPatterns(): void {
    const patterns = this.choices.find(({ row }) => row?.visible)?.patterns;
    // With a HELP_WIDTH of 240 and a window 900 wide, patterns that end at 700 get no help, since
    // 940 is too much; those that end at 660 just do.
    if (!patterns || patterns.domNode!.getBoundingClientRect().right + HELP_WIDTH > window.innerWidth) return;
    patterns.tooltipOpenDelay = 0;
    patterns.showTooltip(null, window);
    patterns.tooltipOpenDelay = TOOLTIP_DELAY;
  }

  /**
   * Brings everything that depends on the choices up to date: the button, the pattern rows, their
   * tooltips and the Advanced label. Sizes come last, because showing or hiding rows changes the
   * height.
   */
  private update(): void {
    const { advanced, choices, isAdvanced, list } = this;
    this.data.set(
      "okEnabled",
      choices.some((choice) => isChanged(choice.before, this.getConversion(choice))),
    );
    const withPattern = choices.filter((choice) => takesPattern(this.getConversion(choice).func));
    for (const choice of choices) {
      const isShown = isAdvanced && withPattern.includes(choice);
      // The tooltip belongs to a widget that is about to disappear, so it is closed first.
      if (!isShown && choice.patterns?.hasOpenTooltip) choice.patterns.hideTooltip();
      choice.row?.set("visible", isShown);
    }
    advanced?.set("visible", withPattern.length > 0);
    list?.updateScrollbars();
    this.refit();
  }

  /**
   * There are two outcomes. A linked form, or one that leaves KEEP, leads to a new attribute with
   * all of its forms, the unchanged ones included. Otherwise the attribute itself changes, and
   * only the forms that differ are sent, after their tokens have been fetched.
   */
  private answer(): void {
    const { attribute, callback, docModel } = this;
    const { did, da, fs = [] } = attribute;
    // The editor and its data have gone when the server answers.
    const chosen = this.choices.map((choice) => ({ ...choice, now: this.getConversion(choice) }));
    // Tokens are passed only for changes of existing forms. The base type comes from the
    // conversion, and from the form itself where the conversion names none.
    const define = ({ form, now }: (typeof chosen)[number], tokens?: Token[]) => ({
      formula: writeConversion(attribute, form, now, tokens),
      bft: getConversions().find(({ v }) => v === now.func)?.bft ?? form.bftp,
    });
    // What is linked to other datasets stays as it is.
    const isLinked = fs.some(({ fid }) => docModel.als?.links?.[`${did} ${fid}`]);
    // One linked form is enough to leave the whole attribute alone.
    if (isLinked || chosen.some(({ before, now }) => before.func === KEEP && now.func !== KEEP)) {
      const forms = chosen.map((choice) => ({ n: choice.form.fnm, ...define(choice) }));
      callback(true, forms);
      return;
    }
    // Only with da were the earlier conversions read from the forms' own formulas, so only then
    // can these be changed in place.
    if (!da) return;
    const changed = chosen.filter(({ before, now }) => isChanged(before, now));
    const changedForms = changed.map(({ form }) => form);
    fetchFormTokens(docModel.mid, did, changedForms, (fetched) => {
      const forms = changed.flatMap((choice) => {
        const { fid } = choice.form;
        // Matched by id, not by position. A form that the answer lacks is left out.
        const known = fetched.find((form) => form.fid === fid);
        return known ? [{ did: fid, ...define(choice, known.ftk) }] : [];
      });
      callback(false, forms);
    });
  }
}

/**
 * The third parameter only keeps the callback in fourth place for callers.
 */
export const dataTypes = {
  getConfDataTypeMenuCfg: (
    docModel: LinkedDocument,
    attribute: DatasetAttribute,
    _unused: unknown,
    callback: DataTypeEditorConfig["callback"],
  ): EditorConfig => new DataTypeEditorConfig({ docModel, attribute, callback }),
};
