/** Entries of the menus of datasets' objects, and the small editors behind them. */

import { reads } from "../../core/bindings";
import { configure, type Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { all, ref } from "../../core/registry";
import type { AnyMap } from "../../core/root";
import type { DatasetAttribute } from "../../models/gridData";
import { EditableLabel } from "../../ui/inputs/EditableLabel";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { _FormatDefinition, NumberFormatCategory } from "../formats/FormatDefinition";
import { type NumberFormat, NumberFormatter } from "../formats/NumberFormatter";
import { QXComponentMap } from "./QXComponentMap";

const SELECTOR = 111;
const FOLDER = 8;
const PICKER = "object_picker";

/** Whether a selector of the layout is built on the same recursive attribute. */
function hasSelectorOn(unit: DatasetAttribute, { panels = {} }: AnyMap): boolean {
  // Panels may lack children, and children may lack a definition or content. parseInt then gives
  // NaN, or the missing method gives undefined, and neither counts as a match.
  return Object.values(panels).some((panel: any) =>
    (panel.children ?? []).some(
      ({ defn, boxContent }: AnyMap) =>
        Number.parseInt(defn?.t, 10) === SELECTOR && boxContent?.isBasedOnSameRecursiveAttribute?.(unit) === true,
    ),
  );
}

interface RenameOptions {
  allowEmptyText?: boolean;
  allowTrimming?: boolean;
  cssClass?: string;
}

export const menuItems = {
  insertAddUnitToFilterMenu(menu: MenuConfig, docModel: any, units: DatasetAttribute | DatasetAttribute[]): void {
    const text = desc(2022, "Add to Filter");
    // Takes one unit or a list. Units that fail the check are dropped, and the entry is disabled
    // when none is left, so the action never runs with an empty list.
    const valid = [units].flat().filter((unit) => menuItems.isValidAddToFP(docModel, unit));
    if (valid.length) menu.addMenuItem(text, "", () => docModel.addFilterStackSelectors(valid));
    else menu.addDisabledMenuItem(text, "");
  },

  /** Whether the filter panel of the current layout can take the unit. Without an authoring host there is none. */
  isValidAddToFP(docModel: any, unit: DatasetAttribute, skipFilterCheck?: boolean): boolean {
    const layouts = docModel.controller?.view?.builder;
    // Each step may be missing, in which case `components` is undefined and the next line answers
    // false.
    const components: QXComponentMap | undefined = layouts?.getLayoutQXMap?.(docModel.getCurrentLayoutKey?.());
    if (!components || !docModel.addFilterStackSelectors) return false;
    const { FILTER_STACK, VIZ_CONTENT } = QXComponentMap.TYPES;
    const filters: { srcid?: string }[] = components.getComponent(FILTER_STACK)?.getFilterDefinitions?.() ?? [];
    // `skipFilterCheck` lifts just this test for a filter with the same source. The tests for a
    // selector and for a lock below still apply.
    if (!skipFilterCheck && filters.some(({ srcid }) => srcid === unit.did)) return false;
    if (hasSelectorOn(unit, components.getComponent(VIZ_CONTENT) ?? {})) return false;
    // A locked unit can still be added if at least one of its forms has a truthy `iidx`.
    return !unit.lock || !!unit.fs?.some(({ iidx }) => iidx);
  },

  /** Lets the user change the unit's name where it stands. Answers the label that takes the place of the node. */
  renameItem(
    node: HTMLElement,
    unit: DatasetAttribute,
    onComplete: (label: EditableLabel) => unknown,
    { allowEmptyText, allowTrimming = false, cssClass = "" }: RenameOptions = {},
  ): EditableLabel {
    // If the node's id leads to a registered label, that label goes back into editing with the
    // options and callback it was made with. The arguments of the present call shape a new label
    // only.
    let label: EditableLabel = all[(node as AnyMap)["zorvquibId"]];
    if (!label) {
      const owner = dom.findWidget(node);
      label = new EditableLabel({
        editOnClick: false,
        editOnTwoClicks: true,
        text: unit.n,
        title: unit.dsc ?? "",
        allowEmptyText: !!allowEmptyText,
        allowTrimming,
        cssClass,
        placeholder: node,
        // The closure reads `label` when editing ends, by which time the assignment is complete.
        // An edit that changed nothing does not reach `onComplete`.
        onTextEditComplete: (isChanged: boolean) => (isChanged ? onComplete(label) : undefined),
        // A press into the text is no drag.
        onmousedown(this: EditableLabel, event: any) {
          if (this.isEditing) event.cancel();
        },
      });
      if (owner?.draggable) label.parent = owner;
      label.render();
    }
    // New and reused labels both pass here, and a new one has been rendered by now.
    label.set("isEditing", true);
    return label;
  },

  // The arguments are fixed when the handler is made, so opening and closing need two handlers,
  // one made with true and one with false.
  getHighlightElementHandler:
    (isOn: boolean, node: HTMLElement, cssClass = "open") =>
    (): void =>
      css.toggleClass(node, cssClass, isOn),

  /** What opens the picker of objects. Without types it offers those of its last opening. */
  showObjectPicker: (OKFn: (item: any) => unknown, types?: readonly number[]) => (): void => {
    // Looked up before ref makes the picker, because afterwards a first opening could not be told
    // from a later one, and the call to browse below depends on that difference.
    const known = all[PICKER];
    const picker = known ?? ref({ scriptClass: "zorvquib.qx.ui.editors.ObjectPicker", id: PICKER });
    // Set at each opening, so a choice goes to the latest caller and not to an earlier one.
    picker.OKFn = OKFn;
    if (types) {
      picker.supportedTypes = new Set(types);
      // With types [4, 12] this becomes "8,4,12" while supportedTypes holds 4 and 12: folders can
      // be browsed without being added to the supported types.
      picker.ob.browsableTypes = [FOLDER, ...types].join();
    }
    // The first opening renders it, and browses by that.
    if (known) picker.browse();
    picker.open(null);
  },

  // Turns a record of short keys into the editor's format. For null the result has category -3, 2
  // decimal places, thousandSeparator 0, symbol "$" and an empty mask. An `ndp` of 0 is kept,
  // whereas an empty currency symbol falls back to the default.
  generateNumberFormat(format?: AnyMap | null): NumberFormat {
    const { nct, nfs, ndp, nth, ncs, ncp, nnn } = format ?? {};
    const { General, Automatic } = NumberFormatCategory;
    const { CurrencySymbol, CurrencyPosition, NegativeNumbers } = _FormatDefinition.DefaultFormat["FormattingNumber"]!;
    // The General category counts as Automatic only together with the mask "General". With another
    // mask it stays General.
    const isAutomatic = nct == null || (Number(nct) === General && nfs === "General");
    return {
      category: isAutomatic ? Automatic : nct,
      decimalPlaces: ndp ?? 2,
      thousandSeparator: Number(nth ?? 0) ? -1 : 0,
      currencySymbol: ncs || CurrencySymbol,
      currencyPosition: ncp || CurrencyPosition,
      format: nfs ?? "",
      negativeNumbers: nnn || NegativeNumbers,
    };
  },

  getNumberFormatEditor(
    _unit: unknown,
    format: AnyMap | null | undefined,
    onChange: (changed: NumberFormat, old: NumberFormat) => unknown,
  ): EditorConfig {
    // The baseline for both comparisons and for `onChange`. The config's data starts as a copy, so
    // writing to that data leaves this object as it was.
    const old = menuItems.generateNumberFormat(format);
    // Categories are compared as text because one side may hold "2" and the other 2. Other fields,
    // such as the decimal places, count only as far as they show in `format`.
    const isChanged = (data: NumberFormat) =>
      String(data.category) !== String(old.category) || data.format !== old.format;
    const config: EditorConfig = new EditorConfig({
      cssClass: "NumberFormat-MenuEditor",
      data: { ...old },
      bindings: {
        okEnabled: reads("this.data.category this.data.format", function (this: EditorConfig) {
          return isChanged(this.data);
        }),
      },
      fnOk(data: NumberFormat) {
        // The same test that enables OK runs again here, so an unchanged format never reaches
        // `onChange`.
        if (isChanged(data)) onChange(data, old);
      },
    });
    // The config has to exist first, because `myData` hands its data to the formatter. That is
    // also why the contents are attached after both are built.
    const formatter: Props = configure(NumberFormatter, {
      formatValue: old,
      myData: config.data,
      oldData: { ...old },
      adjustAfterCategoryChange() {
        this.parent?.adjustCornersForPopupOverflow?.();
      },
    });
    config.contents = [formatter];
    return config;
  },
};
