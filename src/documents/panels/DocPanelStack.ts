/** A panel stack for a mouse: buttons go on to the next panel and back. */

import { mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../../widgets/mixins/_IsSelectorTarget";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _IsFilterPanel } from "./_IsFilterPanel";
import { _IsPanelStack } from "./_IsPanelStack";

@scriptClass("zorvquib.DocPanelStack")
export class DocPanelStack extends mix(
  mix(Container, _Formattable, _IsSelectorTarget, _HasBuilder),
  _IsPanelStack,
  _IsFilterPanel,
) {
  hasNextPanel = false;
  hasPreviousPanel = false;
  /** The stack's name. */
  n = "";
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["RW", "B", "overflow"] };
  override markupString =
    `<div id="{@id}" k="{@k}" title="{@tooltip}" nm="{@en@n}" class="zorvquib-DocPanelStack {@cssClass}"` +
    ` style="{@domNodeCssText}"><div></div></div>`;
  override markupSlots = {
    containerNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override init(props?: Props): void {
    super.init(props);
    const { defn, node } = this;
    if (node) node.sw = !!defn.sw && (node.data.panels?.length ?? 0) > 1;
    this.n = defn.n ?? "";
    this._onselectedIdxChange();
  }

  override update(node?: any): boolean {
    const result = super.update(node);
    const { selKey, panels = [] } = node?.data ?? {};
    if (selKey && selKey !== this.selectedKey) this.defn.newSelKey = selKey;
    if (this.builtChildren && panels.length !== this.children?.length) this.rebuildPanels();
    return result;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (this.defn.itb) css.addClass(this.domNode, "tableControl");
    return result;
  }

  override updateSelectedIdx(delta = 0): void {
    const index = this.getPanels().findIndex(({ k }) => k === this.selectedKey);
    this.set("selectedIdx", index + delta);
  }

  rebuildPanels(): void {
    this.destroyChildren();
    this.buildChildren();
  }

  _onselectedIdxChange(_event?: ObjEvent): void {
    const count = this.node?.data.panels?.length ?? 0;
    this.set("hasNextPanel", this.selectedIdx < count - 1);
    this.set("hasPreviousPanel", this.selectedIdx > 0);
  }
}
