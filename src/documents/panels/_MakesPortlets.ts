/** The part of the document builder that puts a unit with a title into a portlet, with the buttons that the unit needs. */
import { type Class, configure, defineMixin, type Props } from "../../core/classes";
import { page } from "../../host/page";
import { EnumRWUnitType, SELECTOR_STYLES, type UnitNode } from "../../models/document";
import { elementHelper } from "../../models/elementIds";
import { ToolBar } from "../../ui/menus/ToolBar";
import { docModelOf } from "../../vis/util/gridFacts";
import type { BuildConfig } from "../../widgets/_HasBuilder";
import { Box } from "../../widgets/boxes";
import { isTouchApp } from "../../widgets/template";
import { TTL_SRC_PANEL } from "./_IsPanelStack";
import { DocPortlet } from "./DocPortlet";
import { DocResizablePortlet } from "./DocResizablePortlet";
import {
  applyButtons,
  closeButton,
  collapseButtons,
  menuButton,
  nextButton,
  previousButton,
  quickSwitchButtons,
  stateButtons,
} from "./portletButtons";

const { PANELSTACK, SELECTOR, VISUALIZATION, QUIBVISUALIZATION, GRID, GRAPH, GRIDGRAPH } = EnumRWUnitType;
const DATA_UNITS: readonly number[] = [VISUALIZATION, QUIBVISUALIZATION, GRID, GRAPH, GRIDGRAPH];
const WITHOUT_EXPORT = 2;

/** Buttons and style classes at the ends of the title bar. */
interface Ends {
  left: Props[];
  right: Props[];
  leftClass: string;
  rightClass: string;
}

const newToolbar = (slot: string, alias: string, children: Props[], cssClass = ""): Props =>
  configure(ToolBar, { slot, alias, children, cssClass });

/** How many elements of a selector are chosen, for its title. */
function countChosen({ defn = {}, data }: UnitNode): string | undefined {
  if (!defn["sec"]) return undefined;
  const all = data["elms"] ?? [];
  const chosen = (data["ces"] ?? []).filter((one: Props) => !one["_did_"]);
  const isSlider = Number(defn["style"]) === SELECTOR_STYLES.SCROLLER;
  if (chosen.length && all.length && !isSlider) {
    const isChoice = defn["multi"] && !data["unset"];
    return elementHelper.buildElemsCountStr(isChoice ? chosen : all, all, isChoice && defn["include"] === false);
  }
  if (defn["sos"]) return elementHelper.buildElemsCountStrByNum(chosen.length, all.length);
  // An empty text keeps a place for what people choose later.
  return isSlider ? undefined : "";
}

/** A panel stack goes on and back, closes its information window, and applies its filters. */
function endsOfStack({ defn = {}, sw }: UnitNode): Ends {
  const { ifw, ifp, cas } = defn;
  const marks = `${ifw ? "ifw " : ""}${ifp ? "ifp " : ""}${ifp && !cas ? "cas " : ""}`;
  const left = sw ? [previousButton()] : [];
  const right = sw ? [nextButton()] : [];
  if (ifw) right.push(closeButton());
  if (ifp) right.push(menuButton("zorvquib.FilterPanelMenu", (fps) => ({ fps, lockIW: fps })));
  // As wide as the other end, so that the title stands in the middle.
  if (ifw || ifp) left.push(configure(Box, { cssClass: `${sw ? "pst-l " : ""}${ifp ? "ifp" : ""}`.trim() }));
  return { left, right, leftClass: `${sw ? "pst-l " : ""}${marks}`, rightClass: `${sw ? "pst-r " : ""}${marks}` };
}

export const _MakesPortlets = defineMixin(
  "zorvquib.rw._MakesPortlets",
  <S extends Class<{ createPortlet(type: number, node: UnitNode, widget: any, config?: BuildConfig): any }>>(
    Super: S,
  ) =>
    class extends Super {
      /** A toolbar for the export of a unit's data: its style class and its configuration. */
      getPortletExportGridToolbar(_widget: any): { css: string; node: Props } | undefined {
        return undefined;
      }

      override createPortlet(type: number, node: UnitNode, widget: any, config?: BuildConfig): any {
        const { defn = {} } = node;
        if (type === PANELSTACK && defn.ifw) {
          const title = this.titleOf(node, widget);
          // On a phone the window fills the screen and shows the title itself, unless it belongs to a map's marker.
          if (!page.zorvApp?.isTablet?.() && !config?.["isAtMarker"]) return Object.assign(widget, { title });
          defn["ttl"] = title;
        }
        return this.wrap(type, node, widget);
      }

      private titleOf({ defn, data }: UnitNode, { titleSrc, model }: any): string {
        const panel = Number(titleSrc) === TTL_SRC_PANEL && data.selKey && model.getLayoutUnitDefn(data.selKey);
        return (panel ? panel.ttl : defn?.["ttl"]) ?? "";
      }

      private wrap(type: number, node: UnitNode, widget: any): any {
        const { defn = {} } = node;
        const { iifp, qsm, ttl } = defn as Props;
        const isFloating = !!qsm && ttl === undefined;
        const isStack = type === PANELSTACK;
        const isResizable = !!iifp || !(isStack || type === SELECTOR || isFloating);
        const { left, right, leftClass, rightClass } = this.findEnds(type, node, widget, isResizable);
        const hasMenu = right.some(({ alias }) => alias === "btnMenu");
        const count = countChosen(node);
        if (count !== undefined && defn["sos"]) widget.cssClass = `${widget.cssClass ?? ""} fpsb`.trim();
        Object.assign(widget, { slot: "contentNode", alias: "content", title: ttl ?? "" });
        const children: any[] = [];
        if (left.length) {
          children.push(newToolbar("leftToolbarNode", "leftToolbar", left, qsm && !isResizable ? "grouped" : ""));
        }
        if (right.length) children.push(newToolbar("toolbarNode", "rightToolbar", right));
        const isFilterPanel = isStack && defn["ifp"];
        if (isFilterPanel) {
          const buttons = applyButtons(defn["cas"]);
          children.push(
            configure(Box, {
              slot: "buttonbarNode",
              alias: "buttonbar",
              cssClass: "buttonBox",
              cssDisplay: "flex",
              children: buttons,
            }),
          );
        }
        children.push(widget);
        const Portlet = isResizable ? DocResizablePortlet : DocPortlet;
        const portlet = new Portlet({
          k: widget.k,
          defn: widget.defn ?? defn,
          model: docModelOf(widget) ?? widget.model,
          children,
          title: ttl ?? "",
          count,
          // A finger doesn't hover.
          floatingTitle: isFloating && !isTouchApp(),
          leftToolbarNodeClass: leftClass,
          toolbarNodeClass: rightClass,
          buttonbarNodeClass: isFilterPanel ? "ifp" : "",
          loadDataOnResize: type === GRAPH || type === GRIDGRAPH,
          attachContextMenuEvent: hasMenu,
          ...(iifp && { onclicktitle: switchCollapsed }),
        });
        // They read the content, which is there only now.
        if (isStack) portlet.set("bindings", stackBindings(node));
        return portlet;
      }

      private findEnds(type: number, node: UnitNode, widget: any, isResizable: boolean): Ends {
        const { defn = {} } = node;
        const state = Number(defn["ds"]) || 0;
        const ends: Ends = { left: [], right: [], leftClass: "", rightClass: "" };
        if (type === PANELSTACK) Object.assign(ends, endsOfStack(node));
        if (type === SELECTOR && widget.spm) {
          ends.right = [menuButton("zorvquib.SelectorMenu", (selector) => ({ selector }))];
          ends.rightClass = "spm";
        }
        if (defn["qsm"]) {
          ends.left.push(...quickSwitchButtons(defn["qsm"]));
          ends.leftClass = "qks";
        }
        const exports = DATA_UNITS.includes(type) && Number.parseInt(defn["eo"], 10) !== WITHOUT_EXPORT;
        const toolbar = exports ? this.getPortletExportGridToolbar(widget) : undefined;
        if (toolbar) {
          ends.right.push(toolbar.node);
          ends.rightClass = toolbar.css;
        }
        if (defn["iifp"]) {
          ends.left.push(...collapseButtons(state));
          ends.leftClass = "wrap";
        } else if (isResizable && (!exports || toolbar)) {
          ends.right.push(...stateButtons(state));
          ends.rightClass ||= "resize";
        }
        return ends;
      }
    },
);

/** What the portlet takes over from its panel stack. */
function stackBindings({ defn = {}, sw }: UnitNode): Record<string, string> {
  return {
    title: "this.content.title",
    ...(sw && {
      prevEnabled: "this.content.hasPreviousPanel",
      nextEnabled: "this.content.hasNextPanel",
    }),
    ...(defn["ifp"] && { applyEnabled: "this.content.applyEnabled", clearEnabled: "this.content.clearEnabled" }),
  };
}

function switchCollapsed(this: DocResizablePortlet): void {
  if (this.getState() === DocPortlet.ST_MIN) this.onexpand();
  else this.oncollapse();
}
