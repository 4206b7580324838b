/** Sizes a container's slots, and the children in them, from its layout configuration. */
import { type Class, defineMixin, type Props } from "../core/classes";
import type { AnyMap } from "../core/root";
import { clone } from "../core/util/clone";
import type { Widget } from "./Widget";

/**
 * Slot name → size: pixels ("56px"), a share of what the other slots leave ("67%"), the container's whole size ("all"),
 * or the child's own size (anything else).
 */
export type SlotSizes = Record<string, string>;

export interface LayoutConfig {
  h?: SlotSizes;
  w?: SlotSizes;
  /** Slots are sized one by one, with or without children; otherwise child by child. */
  xt?: boolean;
}

type Dimension = "height" | "width";

/** What one layout pass knows of a dimension; kept for the re-layout when a measured child has rendered. */
interface SizeInfo {
  sizes: SlotSizes;
  whole: number;
  /** What fixed and measured slots leave. */
  remaining: number;
  measured: Record<string, number>;
}

const outer = { height: "offsetHeight", width: "offsetWidth" } as const;
const slotOf = (child: any): string => child.slot || "containerNode";
const isFixed = (size?: string) => !!size?.endsWith("px");
const isShare = (size?: string) => !!size?.endsWith("%");
const isWhole = (size?: string) => !isFixed(size) && !isShare(size) && !!size?.includes("all");
const isAutomatic = (size: string) => !isFixed(size) && !isShare(size) && !isWhole(size);
/** A size that is to be left as it is. */
const isOpen = (size?: string) => !size || size === "auto" || size === "NaNpx";
const share = (info: SizeInfo, size: string) => `${(info.remaining * Number.parseInt(size, 10)) / 100}px`;

export const _HasLayout = defineMixin(
  "zorvquib._HasLayout",
  <S extends Class<Widget & { children?: any[] }>>(Super: S) =>
    class extends Super {
      /** "auto", or pixels as "100px". */
      override height?: string = "auto";
      override width?: string = "auto";
      /** Each instance has a copy of its class's own. */
      layoutConfig?: LayoutConfig;
      /** The parent's layout leaves this widget alone. */
      ignoreLayout = false;
      /** Sizes are applied even when they equal the current ones. */
      forceLayout = false;
      _pendingLayoutOnVisible?: boolean;
      _layoutWidgets?: { height?: SizeInfo; width?: SizeInfo };
      /** The sizes that the last rendering appended to `cssText`. */
      _sizeCssText = "";
      beforeLayout(): void {}
      afterLayout(): void {}
      /** Pixels by which this widget is smaller than its slot. */
      getLayoutOffsets(): { h: number; w: number } | void {}
      /** True leaves that slot and its children alone; only when slots are sized one by one. */
      skipsSlotLayout(_slot: string): boolean {
        return false;
      }

      override init(props?: Props): void {
        super.init(props);
        this.layoutConfig = clone(this.layoutConfig) ?? undefined;
      }

      override preBuildRendering(): boolean | void {
        let text = this.cssText ?? "";
        if (this._sizeCssText && text.endsWith(this._sizeCssText)) text = text.slice(0, -this._sizeCssText.length);
        this._sizeCssText = "";
        for (const name of ["height", "width"] as const) {
          const size = this[name];
          if (!size || size === "auto") continue;
          // Visualizations keep their size as a number.
          this._sizeCssText += `${name}:${size}${Number.isNaN(Number(size)) ? "" : "px"};`;
        }
        if (this._sizeCssText && /[^;\s]\s*$/.test(text)) this._sizeCssText = `;${this._sizeCssText}`;
        this.cssText = text + this._sizeCssText;
        return super.preBuildRendering() ?? true;
      }

      /** The layout runs before the children render. */
      override postBuildRendering(): boolean | void {
        this.doLayout();
        return super.postBuildRendering();
      }

      override set(name: string, value?: any, ...more: any[]): this {
        super.set(name, value, ...more);
        if (name === "visible" && this.visible && this._pendingLayoutOnVisible) {
          this._pendingLayoutOnVisible = false;
          this.doLayout();
        }
        return this;
      }

      _onheightChange(): void {
        this.resized("height");
      }

      _onwidthChange(): void {
        this.resized("width");
      }

      doLayout(): void {
        const { layoutConfig: config, height, width } = this;
        if (!config || (height === "auto" && width === "auto")) return;
        if (config.xt && !this.visible) {
          this._pendingLayoutOnVisible = true;
          return;
        }
        this.beforeLayout();
        this._layoutWidgets = { height: this.sizeInfo("height", config.h), width: this.sizeInfo("width", config.w) };
        this.layoutSlots(false);
        this.widgetResized();
      }

      /** True when the sizes were applied: they differ from the current ones, or `forceLayout` asks for it. */
      setDimensions(height?: string, width?: string): boolean {
        const differs = (now?: string, next?: string) =>
          !isOpen(next) && Number.parseInt(next!, 10) !== Number.parseInt(now!, 10);
        if (!this.forceLayout && !differs(this.height, height) && !differs(this.width, width)) return false;
        if (!isOpen(height)) this.height = height;
        if (!isOpen(width)) this.width = width;
        if (this.domNode) {
          if (!isOpen(height)) this.domNode.style.height = height!;
          if (!isOpen(width)) this.domNode.style.width = width!;
          this.doLayout();
        }
        return true;
      }

      setSlotDimensions(slot: string, height?: string, width?: string): void {
        const node = (this as AnyMap)[slot] as HTMLElement | undefined;
        if (!node) return;
        setSize(node, "height", height);
        setSize(node, "width", width);
      }

      modifyLayoutConfig(heights?: SlotSizes, widths?: SlotSizes): void {
        const config = (this.layoutConfig ??= {});
        if (heights) config.h = { ...config.h, ...heights };
        if (widths) config.w = { ...config.w, ...widths };
        this.doLayout();
      }

      /** The answer tells the caller that the resize is done. */
      browserResized({ h, w }: { h: string; w: string }): boolean {
        this.setDimensions(h, w);
        return true;
      }

      /** Tells the parent's layout the current size of this widget's slot, without a new layout. */
      adjustParentDimensions(): void {
        this.parent?.measureSlotOf?.(this);
      }

      resized(name: Dimension): void {
        if (!this.domNode || !this.layoutConfig) return;
        this.domNode.style[name] = this[name] ?? "";
        this.doLayout();
      }

      sizeInfo(name: Dimension, sizes?: SlotSizes): SizeInfo | undefined {
        if (!sizes) return undefined;
        const whole = Number.parseInt(this[name] ?? "", 10);
        const info: SizeInfo = { sizes, whole, remaining: whole, measured: {} };
        let hasShares = false;
        let hasAutomatic = false;
        for (const slot in sizes) {
          const size = sizes[slot]!;
          if (isFixed(size)) info.remaining -= Number.parseInt(size, 10);
          hasShares ||= isShare(size);
          hasAutomatic ||= isAutomatic(size);
        }
        if (!hasShares || !hasAutomatic) return info;
        for (const child of this.children ?? []) {
          const slot = slotOf(child);
          if (child.ignoreLayout || sizes[slot] === undefined || !isAutomatic(sizes[slot])) continue;
          if (!info.measured[slot]) {
            info.measured[slot] = child.hasRendered ? ((this as AnyMap)[slot]?.[outer[name]] ?? 0) : 0;
            info.remaining -= info.measured[slot]!;
          }
          // By method name, so that layouts before the child renders don't pile up calls. A toolbar may be filled later.
          for (const event of ["renderComplete", "childrenRendered"]) {
            child.attachEventListener?.(event, this.id, "measuredChildRendered");
          }
        }
        return info;
      }

      /** A child whose size counts has rendered: the shares of the others are made anew. */
      measuredChildRendered({ src }: { src: any }): void {
        if (!this.domNode || !this._layoutWidgets) return;
        this.beforeLayout();
        this.measureSlotOf(src);
        this.layoutSlots(true);
      }

      measureSlotOf(child: any): void {
        const slot = slotOf(child);
        for (const name of ["height", "width"] as const) {
          const info = this._layoutWidgets?.[name];
          const known = info?.measured[slot];
          if (!info || known === undefined) continue;
          const size = (this as AnyMap)[slot]?.[outer[name]] ?? 0;
          info.remaining -= size - known;
          info.measured[slot] = size;
        }
      }

      layoutSlots(isAgain: boolean): void {
        if (this.layoutConfig!.xt) this.layoutEachSlot();
        else this.layoutEachChild(isAgain);
        this.afterLayout();
      }

      layoutEachChild(isAgain: boolean): void {
        const sizeOf = (child: any, name: Dimension): string | undefined => {
          const info = this._layoutWidgets![name];
          const size = info?.sizes[slotOf(child)];
          if (isShare(size)) return share(info!, size!);
          return isFixed(size) && !isAgain ? size : child[name];
        };
        for (const child of this.children ?? []) {
          const slot = slotOf(child);
          const height = sizeOf(child, "height");
          const width = sizeOf(child, "width");
          this.setSlotDimensions(slot, height, width);
          sizeChild(child, height, width);
          // The child may have chosen another size for itself.
          const heightNow = sizeOf(child, "height");
          const widthNow = sizeOf(child, "width");
          if (heightNow !== height || widthNow !== width) sizeChild(child, heightNow, widthNow);
          this.setSlotDimensions(slot, heightNow, widthNow);
        }
      }

      layoutEachSlot(): void {
        const { height, width } = this._layoutWidgets!;
        for (const slot of Object.keys(this.slotNames ?? {})) {
          if (this.skipsSlotLayout(slot)) continue;
          const [childHeight, slotHeight] = slotSize(height, slot);
          const [childWidth, slotWidth] = slotSize(width, slot);
          if (height?.sizes[slot] || width?.sizes[slot]) {
            for (const child of this.children ?? [])
              if (slotOf(child) === slot) sizeChild(child, childHeight, childWidth);
          }
          this.setSlotDimensions(slot, slotHeight, slotWidth);
        }
      }
    },
  {
    /** What a class's own configuration says of a slot. */
    getSlotSize(Target: { prototype: { layoutConfig?: LayoutConfig } }, slot: string) {
      const config = Target.prototype.layoutConfig;
      return config ? { h: config.h?.[slot], w: config.w?.[slot] } : undefined;
    },
  },
);

/** The size of the children in a slot, and that of the slot itself. */
function slotSize(info: SizeInfo | undefined, slot: string): [child: string, slot: string] {
  const size = info?.sizes[slot];
  if (!info || !size) return ["auto", "auto"];
  if (isFixed(size)) return [size, size];
  if (isShare(size)) return [share(info, size), share(info, size)];
  if (isWhole(size)) return info.whole ? [`${info.whole}px`, `${info.whole}px`] : ["0px", "0px"];
  return [info.measured[slot] ? `${info.measured[slot]}px` : "auto", "auto"];
}

function sizeChild(child: any, height?: string, width?: string): void {
  if (child.ignoreLayout) return;
  const less = child.getLayoutOffsets?.();
  const reduce = (size?: string, offset = 0) =>
    isOpen(size) ? undefined : less ? `${Number.parseInt(size!, 10) - offset}px` : size;
  const h = reduce(height, less?.h);
  const w = reduce(width, less?.w);
  if (child.setDimensions) child.setDimensions(h, w);
  else {
    if (h) child.set("height", h);
    if (w) child.set("width", w);
  }
}

/** Writes a size that says something and differs from the one that is there. */
function setSize(node: HTMLElement, name: Dimension, size?: string): void {
  if (isOpen(size) || node.style[name] === size || !(Number.parseInt(size!, 10) >= 0)) return;
  node.style[name] = size!;
}
