/** Descriptions of menus. The menus themselves are reached by name: a page that shows none does not carry them. */
import type { Props } from "../../core/classes";
import { ref } from "../../core/registry";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { dom } from "../../widgets/dom";

/** One of several to choose from. */
export interface Choice<V = unknown> {
  text: string;
  value: V;
}

/** Class of the entries of a context menu. */
export const ENTRY = "xt";

export const newMenuConfig = (props?: Props): MenuConfig =>
  ref({ scriptClass: "zorvquib.ui.menus.MenuConfig", ...props });

/** A menu of choices of which one may be checked. Answers nothing to the menu, which closes then. */
export function addChoices<C extends Choice>(
  config: MenuConfig,
  choices: readonly C[],
  choose: (choice: C) => void,
  selected?: C["value"],
): MenuConfig {
  config.addRadioMenuGroup(
    selected,
    (_value, _before, choice) => choose(choice),
    choices,
    "checkMark",
    undefined,
    true,
  );
  return config;
}

/** Moves the entries of the source to the end of the target, which destroys the source with itself. */
export function absorbMenuItems(target: MenuConfig, source: MenuConfig, separatorAfter?: unknown): void {
  const hasItems = source.hasMenuItems();
  target.addDisposable(source);
  target.absorbMenuItems(source);
  if (separatorAfter && hasItems) target.addSeparator();
}

/** One menu of the named ones, in that order, with separators between them. */
export function mergeMenuConfigs(
  configs: Record<string, MenuConfig | undefined>,
  order: readonly { name: string; noSeparator?: boolean }[],
): MenuConfig {
  if (!order.length) return newMenuConfig();
  const merged = newMenuConfig({
    supportsScroll: true,
    alignWithAnchor: true,
    isHostedWithin: false,
    maxHeight: dom.getMaxScrollHeight(),
  });
  for (const { name, noSeparator } of order) {
    const config = configs[name];
    if (!config) continue;
    if (!noSeparator && merged.hasMenuItems() && config.hasMenuItems()) merged.addSeparator();
    absorbMenuItems(merged, config);
  }
  return merged;
}
