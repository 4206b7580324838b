/** The buttons that portlets get, by what their units can do. Their actions find the portlet when they run. */
import { configure, type Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Button } from "../../widgets/Button";
import { isTouchApp } from "../../widgets/template";
import type { DocPortlet } from "./DocPortlet";
import { ST_MAX, ST_MIN, ST_RESTORE } from "./DocPortlet";

const SPRITE = "zorvquib-oivmSprite";
const [GRID_MODE, GRAPH_MODE] = [1, 2];

type Action = (portlet: DocPortlet & Props, button: any) => void;

function newIcon(title: string, cssClass: string, action: Action, more?: Props): Props {
  const onclick = function (this: any) {
    // The button's bar stands in between.
    action(this.parent.parent, this);
  };
  const touched = isTouchApp() && { scriptClass: "zorvquib.android.ui.Button" };
  return Button.newIconButton(title, cssClass, onclick, undefined, { ...touched, endsTyping: true, ...more });
}

const follows = (name: string) => ({ bindings: { enabled: `this.parent.parent.${name}` } });

export const quickSwitchButtons = (mode: unknown): Props[] =>
  [
    [GRID_MODE, desc(3547, "View: Grid"), "tbGrid"] as const,
    [GRAPH_MODE, desc(3548, "View: Graph"), "tbGraph"] as const,
  ].map(([own, title, cssClass]) =>
    newIcon(title, `${SPRITE} ${cssClass}`, ({ content }) => content.quickSwitch(), {
      visible: Number(mode) !== own,
      bindings: { visible: `this.parent.parent.defn.qsm != ${own}` },
    }),
  );

/** Collapse and expand. A tap on them is one on the title bar. */
export const collapseButtons = (state: number): Props[] =>
  [[ST_MIN, desc(8973, "Collapse"), "co"] as const, [ST_RESTORE, desc(8972, "Expand"), "ex"] as const].map(
    ([ds, title, cssClass]) => configure(Button, { title, cssClass, text: "", visible: state !== ds }, { ds }),
  );

export const stateButtons = (state: number): Props[] =>
  [
    [ST_MIN, desc(4539, "Minimize"), "mn", "onminimize"] as const,
    [ST_RESTORE, desc(4540, "Restore"), "rs", "onrestore"] as const,
    [ST_MAX, desc(4541, "Maximize"), "mx", "onmaximize"] as const,
  ].map(([ds, title, cssClass, method]) =>
    newIcon(title, cssClass, (portlet) => portlet[method](), { ds, visible: state !== ds }),
  );

export const previousButton = (): Props =>
  newIcon(
    desc(1058, "Previous"),
    `${SPRITE} tbPrev`,
    ({ content }) => content.switchToPanel(-1),
    follows("prevEnabled"),
  );

export const nextButton = (): Props =>
  newIcon(desc(2917, "Next"), `${SPRITE} tbNext`, ({ content }) => content.switchToPanel(1), follows("nextEnabled"));

/** Closes the information window around the portlet. */
export const closeButton = (): Props =>
  newIcon(desc(2102, "Close"), `${SPRITE} zorvquib-DocInfoWindow-close`, ({ parent }) => parent.close());

/** Opens a menu through the nearest widget around that can. `describe` says what it is for. */
export const menuButton = (menu: string, describe: (content: any) => Props): Props =>
  newIcon(
    "",
    `${SPRITE} tbDown`,
    (portlet, button) => {
      let at: any = portlet;
      while (at && !at.openPopupMenu) at = at.parent;
      at?.openPopupMenu(menu, { openerButton: button, cmPos: button.cmPos, ...describe(portlet.content) });
    },
    { alias: "btnMenu" },
  );

export function applyButtons(isAutomatic: unknown): Props[] {
  const newButton = (alias: string, text: string, enabled: string, action: (stack: any) => void) =>
    newIcon("", "zorvquib-FilterPanel-Btn apply", ({ content }) => action(content), {
      alias,
      text,
      visible: !isAutomatic,
      ...follows(enabled),
    });
  return [
    newButton("resetBtn", desc(2827, "Clear"), "clearEnabled", (stack) => {
      stack.clearBuffSlices();
      stack.clearAllFilter();
      stack.applyBufferedSlices();
    }),
    newButton("applyNow", desc(2164, "Apply"), "applyEnabled", (stack) => stack.applyBufferedSlices()),
  ];
}
