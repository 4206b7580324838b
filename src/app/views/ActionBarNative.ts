/** Stands for the bar that the phone app draws: passes on what it is to show. */

import { type MobileApp, mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { toInteger } from "../../core/util/number";
import { _CanBeFullScreen } from "./_CanBeFullScreen";
import type { ToolbarConfig } from "./ToolbarConfig";

const host = (): MobileApp => mobileApp()!;
/** The phone app takes texts, not the lack of them. */
const toText = (value: unknown): string => `${value ?? ""}`;

@scriptClass("zorvquib.android.ui.ActionBarNative")
export class ActionBarNative extends mix(Obj, _CanBeFullScreen) {
  /** Whether the phone app offers the way up. */
  isActive = false;

  reset(): void {}

  setUpStatus(enabled: boolean): void {
    if (enabled === this.isActive) return;
    host().setUpStatus(enabled);
    this.isActive = enabled;
  }

  updateTitle(text: string): void {
    host().setTitle(text);
  }

  setLastOpened(list: AnyMap[]): void {
    const texts = (name: string) => list.map((entry) => toText(entry[name]));
    host().setLastOpened(
      list.map(({ renderIdx }) => toInteger(renderIdx) || 0),
      texts("did"),
      texts("n"),
      texts("projectID"),
      list.map(({ st }) => toInteger(st) || 0),
      texts("ttl"),
      texts("xId"),
      list.map(({ hsc }) => !!hsc),
    );
  }

  updateToolbar(controllerId: string, { groups, labels, actions, checked, icons, types }: ToolbarConfig): void {
    host().setSysMenu(controllerId, groups, labels, actions, checked, icons, types);
  }

  setActionToolbarStatus(active: boolean): void {
    host().setActionToolbarStatus(active);
  }

  setNavigation(items: AnyMap[], index: number): void {
    const names = items.map(({ n }) => toText(n));
    const actions = items.map(({ act }) => toInteger(act) || 0);
    host().setNavigation(
      names,
      actions,
      items.map(({ fromNav }) => !!fromNav),
      index,
    );
  }

  clearNavigation(): void {}

  restoreNavigation(): void {
    host().restoreNavigation();
  }

  selectNavigationItem({ act }: AnyMap): void {
    if (act) host().selectNavigationItem(act);
  }

  hasNavigationItems(): boolean {
    return host().hasNavigationItems();
  }

  /** The phone app is told in any case: it may have brought its bars back by itself. */
  override enterFullScreen(): void {
    super.enterFullScreen();
    host().enterFullScreen();
  }

  override exitFullScreen(animate?: boolean): void {
    super.exitFullScreen(animate);
    host().exitFullScreen();
  }
}
