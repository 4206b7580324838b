/** On a tablet the first page of the settings stands beside all others. */
import { configure, mix, scriptClass } from "../../core/classes";
import { pageDPI } from "../../core/density";
import type { Obj } from "../../core/Obj";
import type { SelectionEvent } from "../../ui/lists/_ListSelections";
import { _HasLayout, type LayoutConfig, type SlotSizes } from "../../widgets/_HasLayout";
import { Container } from "../../widgets/Container";
import { type SizesByDPI, sizeFor } from "../../widgets/DPIManager";
import { Label } from "../../widgets/Label";
import { slot } from "../../widgets/slot";
import type { SettingsController } from "./SettingsController";
import { SettingsView } from "./SettingsView";

/** Pixels around the pages, by the density of the screen. */
const BORDERS: SizesByDPI = { 160: 12, 213: 12, 240: 18, 320: 24 };
const NAVIGATION = 0.33;
const UPRIGHT = 100;
const LYING = 85;

function getWidths(isLandscape: boolean): SlotSizes {
  const frame = isLandscape ? LYING : UPRIGHT;
  const nav = Math.round(frame * NAVIGATION);
  return { frameNode: `${frame}%`, navNode: `${nav}%`, detailsNode: `${frame - nav}%` };
}

const reduce = (size: string | undefined, by: number): string | undefined =>
  size?.endsWith("px") ? `${Number.parseFloat(size) - by}px` : size;

@scriptClass("zorvquib.android.large.ui.SettingsView")
export class TabletSettingsView extends mix(Container, _HasLayout) {
  controller!: SettingsController;
  nav!: SettingsView;
  details!: SettingsView;
  _borderWidth = BORDERS[160]!;
  override layoutConfig: LayoutConfig | undefined = {
    h: { frameNode: "100%", navNode: "100%", detailsNode: "100%" },
    w: getWidths(false),
  };
  override markupString =
    `<div id="{@id}" class="zorvquib-TabletSettings {@cssClass}" style="{@cssText}">` +
    `<div class="frame"><div class="nav"></div><div class="details"><div><div></div></div></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    frameNode: slot(0),
    navNode: slot(0, 0),
    detailsNode: slot(0, -1, 0, 0),
  };
  override children: any[] | undefined = [
    configure(SettingsView, {
      alias: "nav",
      slot: "navNode",
      cssClass: "navList",
      preselectionChange({ added }: SelectionEvent) {
        // The pages beside it belong to the row before.
        if (added?.length) this.controller.jumpTo(0);
        return true;
      },
    }),
    configure(SettingsView, {
      alias: "details",
      slot: "detailsNode",
      cssClass: "detailsList",
      setDimensions(height?: string, width?: string) {
        const border = this.parent._borderWidth;
        return SettingsView.prototype.setDimensions.call(this, reduce(height, border), reduce(width, border));
      },
    }),
    configure(Label, { slot: "frameNode" }),
  ];

  override postCreate(): void {
    super.postCreate?.();
    for (const child of this.children as (Obj & { controller?: unknown })[]) child.controller = this.controller;
  }

  getList(isHome: boolean): SettingsView {
    return isHome ? this.nav : this.details;
  }

  override postBuildRendering(): boolean | void {
    this._borderWidth = sizeFor(pageDPI(), BORDERS)!;
    this.layoutConfig!.w = getWidths(this.controller.orientation === 0);
    return super.postBuildRendering();
  }

  rootOrientationChange(isLandscape: boolean): void {
    this.layoutConfig!.w = getWidths(isLandscape);
    this.doLayout();
  }

  override setSlotDimensions(slot: string, height?: string, width?: string): void {
    const border = slot === "detailsNode" ? this._borderWidth : 0;
    super.setSlotDimensions(slot, reduce(height, border), reduce(width, border));
  }
}
