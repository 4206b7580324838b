/** The life of a visualization: it takes its data and formats, renders, follows its size and hands on what is touched. */
import { type Class, configure, defineMixin, type Mixed } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { func } from "../core/util/func";
import type { Action } from "../host/_VisSelectionAndLinkDrillHelper";
import type { RequestCallbacks } from "../host/request";
import type { UnitDefinition } from "../models/document";
import type { GridData, GridTitle, SelectorControl } from "../models/gridData";
import type { _HasLayout } from "../widgets/_HasLayout";
import type { MarkupMethods } from "../widgets/_HasMarkup";
import type { Container } from "../widgets/Container";
import { Label } from "../widgets/Label";
import type { _Formattable } from "../widgets/mixins/_Formattable";
import { Widget } from "../widgets/Widget";
import type { _IsDocumentTemplate } from "./_IsDocumentTemplate";

/** The unit that a visualization shows. */
export interface VisNode {
  data?: GridData;
  defn?: UnitDefinition;
}

/** Format → the member that takes it. */
export const SIZE_MEMBERS = { width: "width", height: "height" };
const FORMAT_MEMBERS = { ...SIZE_MEMBERS, top: "top", left: "left", "z-index": "zIndex" };

/** Control type of a selector that selects several elements. */
const MULTI_SELECTION = 6;
const JSON_RESULTS = "ServerJsonRWDStyle";

type Base = Container & Mixed<typeof _HasLayout> & Mixed<typeof _Formattable> & Mixed<typeof _IsDocumentTemplate>;

/** The members that `AndroidVisBase` and `VisBase` have in common. */
export const _IsVisBase = defineMixin(
  "zorvquib._IsVisBase",
  <S extends Class<Base>>(Super: S) =>
    class extends Super {
      /** Texts with a unit until the widget renders, whole pixels from then on. */
      declare height?: any;
      declare width?: any;
      declare top?: any;
      declare left?: any;
      zIndex?: number | string;
      /** The first rendering updates the widget unless someone has done it before; later ones don't. */
      updated = false;
      /** The server has been asked for the data. */
      waitingForData = false;
      node?: VisNode;
      /** Key of the unit. */
      k?: string;
      model?: any;
      /** Has a handler for each kind of action. */
      controller?: any;
      /** A new size does not render the widget anew. */
      skipReRender = false;
      /** It was hidden while it rendered, and could measure nothing. */
      renderedHidden = false;
      /** `update` takes over size and place from the unit's formats. */
      updateFormatsOnUpdate = true;
      selectorControl?: SelectorControl;
      isMultiSelect?: boolean;
      override markupMethods: MarkupMethods = {
        onvisibleChange: Widget.visibleMarkupMethod,
      };

      override destroy(keepDom?: boolean): void {
        if (this.model?.destroy) {
          this.model.destroy();
          this.model = undefined;
        }
        super.destroy(keepDom);
      }

      // Data

      setModel(model: any): void {
        this.set("model", model);
      }

      /** Answers false when the data is still to come; the widget is updated again then. */
      override update(node: VisNode | undefined = this.node): boolean {
        const data = node?.data;
        if (data) this.model?.set("data", data);
        this.waitingForData = !!data?.nsj;
        this.updated = true;
        if (this.waitingForData) {
          this.requestData(data!);
          return false;
        }
        this.updateContentFormats(node);
        if (this.model) this.initFromVisProps(this.model.vp);
        return super.update(node);
      }

      /** Reads the visualization properties of the grid data. */
      initFromVisProps(_properties?: Record<string, any>): void {}

      updateContentFormats(node?: VisNode, members: Record<string, string> = FORMAT_MEMBERS): void {
        if (this.updateFormatsOnUpdate) this.copyFormats(this.findFormats(node?.defn), members);
      }

      findFormats(defn?: UnitDefinition): Record<string, any> | undefined {
        return defn?.fmts ?? defn?.units?.[this.model?.k]?.fmts;
      }

      copyFormats(formats?: Record<string, any>, members: Record<string, string> = FORMAT_MEMBERS): void {
        for (const name in members) {
          if (formats && Object.hasOwn(formats, name)) (this as any)[members[name]!] = formats[name];
        }
      }

      requestData({ wid }: GridData): void {
        const request = { host: this, nodes: [this.k], ...(wid != null && { slices: [wid] }) };
        this.model.getDataService().retrieveServerJson(request, func.wrapMethods(...this.getDataCallbacks(), {}), {
          preserveUndo: true,
          style: { name: JSON_RESULTS, params: { treesToRender: 3 } },
          params: { styleName: JSON_RESULTS },
        });
      }

      /** They run in this order when the requested data arrives; the last one updates the widget. */
      getDataCallbacks(): RequestCallbacks[] {
        const docModel = this.getDocModel();
        return [
          docModel.getUpdateColorMapCallback(),
          docModel.getUpdateThemePaletteCallback(),
          this.controller._getXtabCallback(this),
        ];
      }

      getModel(): any {
        return this.model;
      }

      getData(): GridData | undefined {
        return this.model?.data;
      }

      /** The titles of both axes. */
      getRowsAndCols(): GridTitle[] {
        const { row = [], col = [] } = this.getData()?.gts ?? {};
        return [...row, ...col];
      }

      /** The filter that the visualization's selector stands for. */
      getExp(): any {
        return this.getData()?.sc?.exp;
      }

      getDocModel(): any {
        return this.model?.docModel;
      }

      getMessageID(): string | undefined {
        return this.getDocModel()?.mid ?? this.model?.mid;
      }

      findSelectorControl(): SelectorControl | undefined {
        const control = this.getData()?.sc;
        if (Number.parseInt(String(control?.ct), 10) === MULTI_SELECTION) {
          this.selectorControl = control;
          this.isMultiSelect = true;
        } else this.selectorControl = undefined;
        return this.selectorControl;
      }

      // Rendering

      override buildRendering(): boolean {
        if (!this.updated) this.update();
        for (const name of ["height", "width", "left", "top"] as const) this[name] = Number.parseInt(this[name], 10);
        return super.buildRendering();
      }

      /** Some widgets run it again on what is rendered, for new data. */
      override postBuildRendering(): boolean | void {
        this.renderedHidden = !this.visible;
        const isEmpty = this.isEmpty();
        super.postBuildRendering();
        this.raiseEvent({ name: "toggleCtrlOverlay", visible: isEmpty, controls: this.getVisEmptyMsgControls() });
        return !isEmpty;
      }

      _onvisibleChange(): void {
        if (this.visible && this.renderedHidden && this.hasRendered) this.reRender();
      }

      /** Renders anew in the same place. */
      reRender(): void {
        if (this.domNode) this.renderInPlace(() => this.unrender(true));
        else this.render();
      }

      isEmpty(): boolean {
        return false;
      }

      /** Shown over a visualization without objects. */
      getVisEmptyMsgControls(): object[] {
        return [configure(Label, { cssClass: "dropMsg", text: desc(11668, "Drag objects here.") })];
      }

      renderErrorMessage(message: string): void {
        const box = document.createElement("div");
        box.className = "zorvquib-message";
        box.textContent = message;
        this.domNode!.replaceChildren(box);
      }

      // Size

      getWidth(): number {
        return Number.parseInt(this.width, 10);
      }
      getHeight(): number {
        return Number.parseInt(this.height, 10);
      }
      getLeft(): number {
        return Number.parseInt(this.left, 10);
      }
      getTop(): number {
        return Number.parseInt(this.top, 10);
      }

      /** Takes the size that its formats have now. */
      resize(): void {
        const { height, width } = this.getFormats() ?? {};
        const isHidden = [height, width].some((size) => Number.parseInt(size, 10) === 0);
        if (!isHidden) this.setDimensions(height, width);
        if (this.domNode) this.domNode.style.display = isHidden || !this.visible ? "none" : "";
      }

      override setDimensions(height?: string, width?: string): boolean {
        const isNew = super.setDimensions(height, width);
        if (isNew && this.hasRendered && !this.skipReRender) this.reRender();
        return isNew;
      }

      // Touch

      /** The user touched cells. Answers whether the controller did something about it. */
      performAction(cells: any[]): boolean {
        const action = this.findAction(cells);
        if (!action || !this.controller?.[action.h]) return false;
        this.controller[action.h](this, action.a);
        return true;
      }

      findAction(cells: any[]): Action | undefined {
        return this.model?.getAction(cells);
      }

      getTitleRMCPopup(): void {}

      getMenuHandler(): () => void {
        return () => {};
      }
    },
);
