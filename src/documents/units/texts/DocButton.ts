/** A text of a document that looks like a button: a caption, an icon, or both. */

import { scriptClass } from "../../../core/classes";
import type { MarkupMethods } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import type { FormatHandler } from "../../../widgets/mixins/_Formattable";
import { slot } from "../../../widgets/slot";
import { pixelsOf } from "../../_ContainsDocObjects";
import { zoomFactorOf } from "../../graphs/zoomFactor";
import { findDocImage } from "../images";
import { ButtonStyle, divideButton, STYLE_CLASSES } from "./buttonLayout";
import { DocTextfield } from "./DocTextfield";

const GLOSSY = 1;
/** A format's value without the mark that lets a threshold's win. */
const plain = (value: unknown): string => String(value ?? "").replace(/ !important$/, "");
/** The colours of a pressed button may come without their "#". */
export const colorOf = (text?: string): string => (text ?? "").replace(/^(?=[\da-f]{6}$)/i, "#");

@scriptClass("zorvquib.DocButton")
export class DocButton extends DocTextfield {
  pressed = false;
  buttonContainerNode?: HTMLElement;
  iconNode?: HTMLElement;
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["T", "z-index", "D", "B", "P", "background-color"],
    valueNode: ["font", "fx", "color", "white-space", "overflow"],
  };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocButton {@cssClass}" title="{@tooltip}" style="{@domNodeCssText}">` +
    `<div class="zorvquib-DocButton-Container" style="{@buttonContainerNodeCssText}" zorvAttach:click,mousedown>` +
    `<div class="zorvquib-DocButton-IconNode"></div>` +
    `<div class="zorvquib-DocButton-ValueNode" style="{@valueNodeCssText}">{@v}</div></div>` +
    `<div class="zorvquib-DocButton-EffectOverlay"></div></div>`;
  override markupSlots = {
    buttonContainerNode: slot(0),
    iconNode: slot(0, 0),
    valueNode: slot(0, -1),
  };
  override markupMethods: MarkupMethods = {
    ...DocTextfield.prototype.markupMethods,
    onpressedChange(this: DocButton, isFirstPaint) {
      if (isFirstPaint && !this.pressed) return;
      const { pressed, defn } = this;
      css.toggleClass(this.domNode, "pressed", pressed);
      this.setBackgroundColor();
      this.valueNode!.style.color = (pressed && colorOf(defn?.fhlc)) || plain(this.getFormats()?.["color"]);
    },
  };

  override buildRendering(): boolean {
    if (super.buildRendering() === false) return false;
    this.layOut();
    this.addIcon();
    return true;
  }

  override getAnchor(): HTMLElement | undefined {
    return this.domNode;
  }

  getDPI(): number {
    return this.model?.dpi;
  }

  /** Shows whether the button is pressed. */
  setBackgroundColor(): void {
    this.domNode!.style.backgroundColor = this.getStateColor();
  }

  getStateColor(): string {
    return (this.pressed && colorOf(this.defn?.bhlc)) || plain(this.getFormats()?.["background-color"]);
  }

  /** A button is not turned, and its text is no markup of an author. */
  override handleRotatedText(): void {}

  /** From the formats alone: reading the page here would hold up the layout with every button. */
  private layOut(): void {
    const { defn, iconNode: icon, valueNode: caption } = this;
    const formats = this.getFormats() ?? {};
    const style = Number(defn?.dpst) || ButtonStyle.CAPTION_ONLY;
    css.addClass(this.domNode, [STYLE_CLASSES[style] ?? "", Number(defn?.fe) === GLOSSY ? "gloss" : ""]);
    const border = this.getContainerBorder();
    const [width, height] = [pixelsOf(formats["width"]) - border, pixelsOf(formats["height"]) - border];
    const parts = divideButton(style, width, height, this.getVerticalEdges(), zoomFactorOf(this.model));
    if (!parts || Number.isNaN(width + height)) return;
    Object.assign(icon!.style, { width: `${parts.icon.width}px`, height: `${parts.icon.height}px` });
    const side = style === ButtonStyle.ICON_TOP ? "Top" : style === ButtonStyle.ICON_LEFT ? "Left" : "Right";
    caption!.style[`margin${side}`] = `${parts.caption}px`;
  }

  /** What the border takes of the button's size. */
  getContainerBorder(): number {
    return 0;
  }

  /** What borders and paddings add to the height. */
  private getVerticalEdges(): number {
    const formats = this.getFormats() ?? {};
    const border = /\d*\.?\d+pt/.exec(formats["border"] ?? "")?.[0] ?? formats["border-width"];
    const dpi = this.getDPI();
    return css.getBorderWidths(border, dpi).h + css.getPaddings(formats["padding"], dpi).h;
  }

  /** Both pictures are there from the start: the one for the pressed button must not come late. */
  private addIcon(): void {
    const { nmurl, hlurl } = this.defn ?? {};
    const icon = this.iconNode!;
    for (const [cssClass, address] of [
      ["normal", nmurl],
      ["hilight", hlurl || nmurl],
    ]) {
      if (!address) continue;
      const image = document.createElement("img");
      image.className = cssClass;
      image.alt = "";
      image.draggable = false;
      image.src = findDocImage(this.model, address);
      icon.append(image);
    }
    const mask = document.createElement("div");
    mask.className = "zorvquib-DocButton-IconMaskNode";
    icon.append(mask);
  }
}
