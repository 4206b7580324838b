/** Editable grids of whole documents: the server may lock single cells, and tells of values that lists lack. */
import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { Change } from "../../models/doc/edits";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { _IsAndroidEditableXtab } from "./_IsAndroidEditableXtab";
import type { ControlConfig } from "./controls/DICConfig";
import { DICConfig } from "./controls/DICConfig";
import { type AndroidDICFactory, CELL, DICFactory, type DICGroup, type Member } from "./controls/DICFactory";
import type { KeyContext } from "./gridUpdates";

type Base = Parameters<typeof _IsAndroidEditableXtab>[0];
type Cell = Record<string, any>;

/** What the host grid may add. */
interface GridHooks {
  /** Further tables in which the headers show. */
  getStickedTableNodes?(): HTMLTableElement[];
  onCellUpdated?(cell: Cell, td?: HTMLElement): void;
}

/** Bits of a column's and a cell's state. */
const LOCKED = 1;
const REQUIRED = 4;

const isLocked = ({ tav }: Cell): boolean => !!(Number(tav) & LOCKED);
const SIDES = ["Left", "Right", "Top", "Bottom"] as const;

/** Lays the content of a cell that can only be read into an element that covers the whole cell. */
function cover(td: HTMLElement): void {
  const style = getComputedStyle(td);
  const content = td.firstChild;
  const box = document.createElement("div");
  box.className = "xtab-dic-disabled";
  for (const side of SIDES) {
    const padding = style[`padding${side}`];
    box.style[`padding${side}`] = padding;
    box.style[`margin${side}`] = `-${padding}`;
  }
  const text = document.createElement("span");
  if (content) text.append(content);
  box.append(text);
  td.append(box);
}

export const _IsEditableXtab = defineMixin(
  "zorvquib._IsEditableXtab",
  <S extends Base>(Super: S) =>
    class extends (_IsAndroidEditableXtab(Super) as ReturnType<typeof _IsAndroidEditableXtab<Base>> &
      Class<GridHooks>) {
      protected override updateOptions = { tellsUnlisted: true, sortsAsText: true };
      protected override tellsControlKey = true;

      override get factory(): typeof AndroidDICFactory {
        return DICFactory;
      }

      protected override markRowsText(): string {
        return desc(8324, "Mark rows");
      }

      /** The zone of the values. */
      getTargetZone(): AndroidXtabZone | undefined {
        return this.zones?._BR;
      }

      /** Each cell has its own copy: single ones may be locked. */
      protected override prepareConfig(config: ControlConfig): ControlConfig {
        const copy = { ...config };
        const state = Number((this.gridData as any).tcs?.[copy.k!]);
        if (state & LOCKED) copy.disabled = true;
        if (state & REQUIRED) copy.req = 1;
        return copy;
      }

      protected override newContext(cell: any, config: ControlConfig, title: any, metric: any): KeyContext {
        const { t: _controlType, ...context } = super.newContext(cell, config, title, metric);
        return context;
      }

      protected override completeMember(member: Member, cell: Cell, config: ControlConfig, td: HTMLElement): void {
        member.enabled = !config.disabled && !isLocked(cell);
        if (!member.enabled && !DICConfig.showDICByDefault(config, CELL)) cover(td);
      }

      protected override canOpen(cell: Cell, { dic }: DICGroup): boolean {
        return !dic.disabled && !isLocked(cell);
      }

      destroyDICGroup(keys: readonly string[]): void {
        for (const key of keys) {
          this.dicGroupMap[key]?.destroy();
          delete this.dicGroupMap[key];
        }
      }

      protected override tablesOf(zone: AndroidXtabZone): (HTMLTableElement | undefined)[] {
        return [...super.tablesOf(zone), ...(this.getStickedTableNodes?.() ?? [])];
      }

      override updateValue(key: number, change: Change): boolean {
        const result = super.updateValue(key, change);
        this.updateDirtyUnits();
        this.onCellUpdated?.(this.interactiveCellsArray![key], this.nm[key]);
        return result;
      }

      /** An empty cell keeps its height. */
      protected override textOf(value: any): string {
        return `${value || "\u00a0"}`;
      }

      /** The marks of changed cells follow their cells. */
      updateDirtyUnits(): void {
        for (const mark of this.domNode?.querySelectorAll<HTMLElement>(".dirty-cell") ?? []) {
          const container = mark.parentElement!;
          this.placeChangedMark(container, container.parentElement!);
        }
      }

      protected override scrollAfterRefresh(): void {
        this.delegateGridAction((zone) => zone.onscroll(true), "scrollOnAutoRefresh");
      }
    },
);
