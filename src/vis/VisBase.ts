import { mix, scriptClass } from "../core/classes";
import { all } from "../core/registry";
import { hash } from "../core/util/hash";
import type { Action } from "../host/_VisSelectionAndLinkDrillHelper";
import { page } from "../host/page";
import type { RequestCallbacks } from "../host/request";
import type { DocumentAnswer } from "../models/document";
import { _HasLayout } from "../widgets/_HasLayout";
import { Container } from "../widgets/Container";
import { _Formattable, type Formats } from "../widgets/mixins/_Formattable";
import { _IsDocumentTemplate } from "./_IsDocumentTemplate";
import { _IsVisBase, SIZE_MEMBERS, type VisNode } from "./_IsVisBase";
import { _SupportViewFilterInVizBox } from "./_SupportViewFilterInVizBox";
import { EnumVizStyles } from "./styles";

const BACKGROUND = "BG";

@scriptClass("zorvquib.VisBase")
export class VisBase extends mix(
  Container,
  _HasLayout,
  _Formattable,
  _IsDocumentTemplate,
  _SupportViewFilterInVizBox,
  _IsVisBase,
) {
  /** Those of the unit's formats that paint its background. */
  bgFormats: Formats = {};
  /** What has made the widget for its document. */
  builder?: { isPortlet?(defn: VisNode["defn"]): boolean };

  override postBuildRendering(): boolean | void {
    const goesOn = super.postBuildRendering();
    this.applyBackground();
    return goesOn;
  }

  applyBackground(): void {
    const { bgFormats } = this;
    if (!page.zorvApp?.isSollern || Object.values(bgFormats).every((value) => value == null)) return;
    const held = (this.formatHandlers?.domNode ?? []) as readonly string[];
    if (!held.includes(BACKGROUND)) {
      this.formatHandlers = { ...this.formatHandlers, domNode: [...held, BACKGROUND] };
    }
    this.applyCSSFormatToNode("domNode", bgFormats);
  }

  /** Takes the background over from the answer that brings the unit's data. */
  parseBgFormats(): RequestCallbacks {
    const { id } = this;
    return {
      success({ defn }: DocumentAnswer) {
        const widget: VisBase | undefined = all[id];
        const key = widget?.getDocModel()?.currlaykey;
        const formats = defn?.layouts?.find(({ k }) => k === key)?.units?.[widget?.k ?? ""]?.fmts;
        if (widget && formats) widget.bgFormats = hash.copyProps(["background-color", "fx"], formats);
      },
    };
  }

  /** In a portlet the widget keeps its place. */
  override updateContentFormats(node?: VisNode): void {
    super.updateContentFormats(node, this.builder?.isPortlet?.(node?.defn) ? SIZE_MEMBERS : undefined);
  }

  override getDataCallbacks(): RequestCallbacks[] {
    const docModel = this.getDocModel();
    return [
      this.parseBgFormats(),
      docModel.getUpdateColorMapCallback(),
      docModel.getUpdateThemePaletteCallback(true),
      // The widget keeps its definition.
      this.controller._getXtabCallback(this, false),
    ];
  }

  /** The innermost rectangles of a heat map have an action of their own. */
  override findAction(cells: any[]): Action | undefined {
    const { model } = this;
    const { modelData, levelAttributes } = model?.xtab ?? {};
    const level = cells[0]?.selections?.[0]?.at(-1)?.level;
    const isInnermost = modelData?.vis?.vn === EnumVizStyles.HEAT_MAP && level === levelAttributes?.length - 1;
    return isInnermost && model.getHMAction ? model.getHMAction(cells) : super.findAction(cells);
  }

  displayVizBoxVisFilterIndicator(isShown?: unknown, target?: any): void {
    if (isShown) target?.displayVisFilterIndicator?.(target);
  }
}
