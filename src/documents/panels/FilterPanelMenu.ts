/** The menu of a filter panel. Each opening makes a new one, which ends when it closes. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { ManipulationAction, UpdateExtras } from "../../models/doc/service";
import { MenuItem } from "../../ui/menus/MenuItem";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { dom, type Point } from "../../widgets/dom";
import { Popup } from "../../widgets/popup/Popup";
import { ST_MIN, ST_RESTORE } from "./DocPortlet";

type Action = (menu: FilterPanelMenu) => void;

const withoutData = (): UpdateExtras => ({ preserveUndo: true, params: { suppressData: true } });

function newItem(text: string, action: Action, members?: object, bindings?: Record<string, string>): Props {
  const onclick = function (this: any) {
    action(this.parent.parent);
  };
  return configure(MenuItem, { cssClass: "zorvquib-InteractiveButton", text, onclick, ...members }, { bindings });
}

@scriptClass("zorvquib.FilterPanelMenu")
export class FilterPanelMenu extends Popup {
  override slot = "popupNode";
  override cssClass = "zorvquib-Menu";
  override shadowNodeCssClass = "zorvquib-Menu-shadow";
  override contentNodeCssClass = "zorvquib-Menu-content";
  override locksHover = true;
  /** The panel stack applies each selection at once. */
  autoSubmit = true;
  /** What the opener passes: its button, the panel stack, and where a context menu was asked for. */
  openerButton?: any;
  fps?: any;
  cmPos?: Point;

  override init(props?: Props): void {
    super.init(props);
    const groups = [
      [
        newItem(desc(8974, "Clear all filters"), (menu) => menu.clearAll()),
        newItem(
          desc(14820, "Apply Now"),
          (menu) => menu.applyNow(),
          {},
          { visible: "!this.parent.parent.autoSubmit", enabled: "this.parent.parent.fps.applyEnabled" },
        ),
      ],
      [
        newItem(desc(8970, "Expand all"), (menu) => menu.changeAll(ST_RESTORE)),
        newItem(desc(8971, "Collapse all"), (menu) => menu.changeAll(ST_MIN)),
      ],
      [newItem(desc(1996, "Auto-Apply changes"), (menu) => menu.switchAutoApply(), { alias: "toggle" })],
    ];
    this.addChildren(groups.map((children) => configure(Box, { cssClass: "zorvquib-Menu-Box", children })));
  }

  override open(opener: any, settings?: Props): void {
    const autoSubmit = !!settings?.["fps"]?.isAutoApply();
    if (autoSubmit) css.addWidgetCssClass(this.children!.at(-1).toggle, "pressed");
    super.open(opener, { ...settings, autoSubmit });
  }

  override close(arg?: any): void {
    super.close(arg);
    this.later(() => {
      if (this.parent?.children?.includes(this)) this.parent.removeAndDestroyChild(this);
      else this.destroy();
    });
  }

  /** Below its button or where the finger was, and inside the window. */
  override nudge(): void {
    const node = this.domNode!;
    const origin = dom.position(node.offsetParent, true);
    const button = dom.position(this.openerButton?.domNode, true);
    const { x, y } = this.cmPos ?? { x: button.x, y: button.y + button.h };
    const right = window.innerWidth + window.scrollX - node.offsetWidth;
    const bottom = window.innerHeight + window.scrollY - node.offsetHeight;
    this.set("left", `${Math.max(Math.min(x, right), 0) - origin.x}px`);
    this.set("top", `${Math.max(Math.min(y, bottom), 0) - origin.y}px`);
  }

  // Entries

  clearAll(): void {
    this.fps.clearAllFilter();
    this.fps.applyBufferedSlices();
    this.close();
  }

  applyNow(): void {
    this.fps.applyBufferedSlices?.();
    this.close();
  }

  /** Opens or closes all filters of the selected panel, with one request. */
  changeAll(state: number): void {
    const { fps } = this;
    const filters = (fps.children ?? [])
      .filter((panel: any) => panel.selected)
      .flatMap((panel: any) => panel.children ?? [])
      .filter((one: any) => one.defn?.ttl !== undefined && one.changeWindowState);
    const actions: ManipulationAction[] = filters.map((one: any) => one.changeWindowState(state));
    if (actions.length) fps.model.getDataService().submitUpdates(actions, {}, withoutData());
    this.close();
  }

  /** The page follows when the server has accepted it. */
  switchAutoApply(): void {
    const { fps } = this;
    const isAutomatic = !this.autoSubmit;
    fps.applyBufferedSlices();
    const format = { FormattingLayout: { CtlAutoSubmit: isAutomatic ? 1 : 0 } };
    fps.model.updateUnitFormat(fps, 1, format, { success: () => showAutoApply(fps, isAutomatic) }, withoutData());
    this.close();
  }
}

function showAutoApply(stack: any, isAutomatic: boolean): void {
  if (stack.destroyed) return;
  stack.defn.cas = isAutomatic;
  const portlet = stack.parent;
  for (const button of portlet?.buttonbar?.children ?? []) button.set("visible", !isAutomatic);
  css.toggleClass(portlet?.buttonbarNode, "hide", isAutomatic);
  css.toggleClass(portlet?.toolbarNode, "cas", !isAutomatic);
  portlet?.adjustFPHeight2Fit?.();
}
