/** Turns the formats of a document's unit, which come as style properties, into the inline styles of its widget. */
import { type Class, defineMixin } from "../../core/classes";
import { css, type SideWidths } from "../css";
import { dom } from "../dom";
import { lightness, setGround } from "../ground";
import type { Widget } from "../Widget";

/** Style property → value as a style sheet takes it. Parts of the unit may have records of their own in it. */
export interface Formats {
  [name: string]: any;
  fx?: Effects;
}

interface Effects {
  /** Gradient: from top to bottom for type 0, else from left to right. */
  gd?: { t: number; sc: string; ec: string };
  /** Rotation of the text: 1 clockwise, 3 counter-clockwise. */
  rt?: number | string;
  /** Depth of the shadow in pixels. */
  ds?: number;
}

/** Names of style properties and of groups of them; with `src`, they are taken from that record of the formats. */
export type FormatHandler = readonly string[] | { src?: string; props: readonly string[] };

const GROUPS = new Map<string, readonly string[]>([
  ["T", ["top", "left"]],
  ["D", ["height", "width"]],
  ["B", ["border", "border-color", "border-style", "border-width"]],
  ["F", ["font", "color", "text-decoration"]],
  ["P", ["padding"]],
  ["BG", ["background-color", "fx"]],
  ["RW", ["z-index", "top", "left", "height", "width"]],
]);

type Declaration = [name: string, value: unknown];
/** Style property → the parts of its value. */
type EffectStyles = Map<string, string[]>;

const BACKGROUND = "background-color";

/** The colour, or both of a gradient. */
export const colorOf = ({ fx, [BACKGROUND]: flat }: Formats = {}): string | undefined =>
  fx?.gd ? `${fx.gd.sc} ${fx.gd.ec}` : flat;

/** Whether what has these formats is light. It has no colour of its own where most of what lies behind is seen. */
export const lightnessOf = (formats: Formats): boolean | undefined => lightness(colorOf(formats));

const add = (out: EffectStyles, name: string, value: string) => out.set(name, [...(out.get(name) ?? []), value]);
const turnOf = ({ rt }: Effects) => Number.parseInt(String(rt), 10);

export const _Formattable = defineMixin(
  "zorvquib._Formattable",
  <S extends Class<Widget & { update?(node?: any): boolean }>>(Super: S) =>
    class extends Super {
      /** Name of an element's member → what its style takes. The style text becomes the member name + "CssText". */
      formatHandlers?: Record<string, FormatHandler>;
      defn?: any;
      /** The threshold whose formats lie over those of the unit. */
      thresholdId?: string;
      fmts?: Formats;
      invisible = false;

      /** Takes the unit's node, when the widget is built and when its data has changed. */
      override update(node?: any): boolean {
        this.invisible = !!node?.data?.invisible;
        return super.update?.(node) ?? true;
      }

      /** For units whose data can name a threshold: before `update` goes on, the formats follow the new one. */
      takeThreshold(node?: any): void {
        const id = node?.data?.tid;
        if (this.thresholdId || id) this.clearFormats();
        this.thresholdId = id;
      }

      /** Changes made to them are made in the unit's definition, unless a threshold holds. */
      getFormats(): Formats | undefined {
        return (this.fmts ??= this.resolveFormats());
      }

      createEmptyFormats(): Formats {
        return (this.fmts ??= {});
      }

      clearFormats(): void {
        this.fmts = undefined;
      }

      /** The definition keeps the style texts under this name, for all widgets that are built from it. */
      getCacheKey(): string {
        return `css_cache${this.thresholdId ?? ""}`;
      }

      /** To be called before the next rendering when formats have changed. */
      clearCache(): void {
        if (this.defn) delete this.defn[this.getCacheKey()];
      }

      override preBuildRendering(): boolean | void {
        if (super.preBuildRendering() === false) return false;
        const formats = this.formatHandlers && this.getFormats();
        if (formats) Object.assign(this, this.styleTexts(formats));
        return true;
      }

      override postBuildDom(): void {
        super.postBuildDom?.();
        this.followGround();
      }

      /** What the system writes on the unit's colour can be read there, or on that of what lies below it. */
      followGround(): void {
        const formats = this.findColored() ? this.getFormats() : undefined;
        const own = this.getLightness();
        const card = own === undefined ? this.parent?.getCardBelow?.(this) : undefined;
        if (formats || card) setGround(this.domNode, own ?? card?.getLightness());
      }

      /** Whether the unit's own colour is light, where it has one. */
      getLightness(): boolean | undefined {
        return this.findColored() ? lightnessOf(this.getFormats() ?? {}) : undefined;
      }

      /** The element with the unit's own colour. */
      getColoredNode(): HTMLElement | undefined {
        return (this as any)[this.findColored() ?? ""];
      }

      private findColored(): string | undefined {
        return Object.entries(this.formatHandlers ?? {}).find(
          ([, handler]) => !("props" in handler) && handler.some((name) => name === BACKGROUND || name === "BG"),
        )?.[0];
      }

      override unrender(keepDom?: boolean): void {
        if (this.thresholdId) this.clearFormats();
        super.unrender(keepDom);
      }

      /** The style text of one element; undefined when the formats have nothing for it. */
      buildCSSFormatString(nodeName: string, formats?: Formats): string | undefined {
        const declarations = this.declarationsFor(nodeName, formats);
        if (!declarations) return undefined;
        const texts = declarations.map(([name, value]) => `${name}:${value}`);
        if (this.invisible) texts.push("visibility:hidden");
        return `${texts.join(";")};`;
      }

      applyCSSFormatToNode(nodeName: string, formats?: Formats): void {
        const node: HTMLElement | undefined = (this as any)[nodeName];
        if (!node) return;
        for (const [name, value] of this.declarationsFor(nodeName, formats) ?? []) {
          const [text, priority] = String(value).split(" !");
          node.style.setProperty(name, text!, priority);
        }
        if (this.invisible) node.style.visibility = "hidden";
      }

      clearSlotBackgroundCSS(nodeName: string): void {
        const node: HTMLElement | undefined = (this as any)[nodeName];
        if (node) Object.assign(node.style, { background: "transparent none 0 0 no-repeat", filter: "none" });
      }

      formatGradient({ t, sc, ec }: NonNullable<Effects["gd"]>, out: EffectStyles): void {
        const gradient = css.buildGradient(t, sc, ec);
        if (gradient) add(out, gradient.n, gradient.v);
      }

      formatTextRotation(turn: number, out: EffectStyles): void {
        if (!dom.supports(dom.cssFeatures.TEXT_ROTATION)) return;
        add(out, `${dom.CSS3_PREFIX}transform-origin`, "top left");
        add(out, `${dom.CSS3_PREFIX}transform`, `rotate(${turn === 1 ? 90 : -90}deg)`);
      }

      /** The shadow falls to the lower right also where the element is turned. */
      formatDropShadow(effects: Effects, out: EffectStyles): void {
        if (!dom.supports(dom.cssFeatures.DROP_SHADOW)) return;
        const depth = effects.ds!;
        const turn = turnOf(effects);
        const [x, y] = [turn === 3 ? -depth : depth, turn === 1 ? -depth : depth];
        add(out, `${dom.isWK ? "-webkit-" : ""}box-shadow`, `${x}px ${y}px 3px 0px #888`);
      }

      resolveFormats(): Formats | undefined {
        const { fmts, thresholds } = this.defn ?? {};
        const id = this.thresholdId;
        const over: Formats | undefined =
          id && thresholds && Object.hasOwn(thresholds, id) ? thresholds[id] : undefined;
        if (!over) return fmts;
        const resolved: Formats = { ...fmts };
        for (const name in over) {
          const value = over[name];
          resolved[name] = typeof value === "string" ? `${value} !important` : value;
        }
        return resolved;
      }

      /** Member name → style text. */
      styleTexts(formats: Formats): Record<string, string> {
        const defn = (this.defn ??= {});
        const key = this.getCacheKey();
        if (defn[key] && !this.invisible) return defn[key];
        const texts: Record<string, string> = {};
        for (const name in this.formatHandlers) {
          texts[`${name}CssText`] = this.buildCSSFormatString(name, formats) ?? "";
        }
        // Another instance of the unit may be visible.
        if (!this.invisible) defn[key] = texts;
        return texts;
      }

      /** Last properties first: where a property sets what another one sets too, the one named first holds. */
      declarationsFor(nodeName: string, formats?: Formats): Declaration[] | undefined {
        const handler = this.formatHandlers?.[nodeName];
        if (!handler) return undefined;
        const { src, props } = "props" in handler ? handler : { src: undefined, props: handler };
        const source = src ? formats?.[src] : formats;
        if (!source) return undefined;
        const names = props.flatMap((name) => GROUPS.get(name) ?? name).reverse();
        return names.flatMap((name): Declaration[] => {
          if (source[name] === undefined) return [];
          return name === "fx" ? this.effectDeclarations(source.fx) : [[name, source[name]]];
        });
      }

      effectDeclarations(effects?: Effects): Declaration[] {
        const out: EffectStyles = new Map();
        if (effects?.gd) this.formatGradient(effects.gd, out);
        const turn = effects && turnOf(effects);
        if (turn === 1 || turn === 3) this.formatTextRotation(turn, out);
        if (effects?.ds) this.formatDropShadow(effects, out);
        return [...out].map(([name, values]) => [name, values.join(" ")]);
      }
    },
  {
    getBorderWidths(widget: { getFormats(): Formats | undefined; model?: any }): SideWidths {
      const { border, "border-width": widths } = widget.getFormats() ?? {};
      const { model } = widget;
      const dpi = model?.docModel?.dpi ?? model?.dpi;
      const [, size, unit] = /(\d*\.?\d+)(pt|px)/.exec(border ?? "") ?? [];
      const text = border ? size && `${unit === "px" ? (Number(size) * 72) / dpi : size}pt` : widths;
      return css.getBorderWidths(text, dpi);
    },
  },
);
