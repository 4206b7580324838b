/**
 * Shows a visualization that the server brings along: markup, and a script that draws into it. The script runs on this
 * object and calls its operations to tell what the user selects.
 */
import { mix, scriptClass } from "../../core/classes";
import { emptyFn } from "../../core/root";
import { string } from "../../core/util/string";
import { elementHelper } from "../../models/elementIds";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../../widgets/mixins/_IsSelectorTarget";
import { Widget } from "../../widgets/Widget";
import { runScript } from "./serverMarkup";

/** The elements chosen of an attribute. */
interface Selection {
  attId: string;
  values: string[];
}

interface SelectionData {
  /** Attribute id → its elements, with the chosen ones and whether that is all of them. */
  attl?: Record<string, { sel?: string[]; ias?: boolean; [member: string]: any }>;
}

/** What an attribute's selections change. */
interface ControlLink {
  /** Control context and control key. */
  ctxt?: string;
  ck?: string;
  /** Keys of the target units. Those of group-bys are looked up at the first selection. */
  targets?: string[];
  gbTargets?: string[];
}

/** Between the attributes of a selection, and between the values of one. */
const [ATTRIBUTES, VALUES] = ["\u001F", "\u001E"];
const SIZES = ["height", "width"] as const;

@scriptClass("zorvquib.DocVisualization")
export class DocVisualization extends mix(Widget, _Formattable, _IsSelectorTarget) {
  declare k: string;
  declare model: AnyDocModel;
  htmlText = "";
  jsText = "";
  selData?: SelectionData;
  /** By attribute id. */
  ctrLink?: Record<string, ControlLink>;
  /** The visualization's own properties. */
  vp?: any;
  /** Shown in place of the visualization. */
  eg?: string;
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["RW", "T", "B", "fx"] };
  override markupString =
    `<div id="{@id}" class="zorvquib-docvisualization" title="{@tooltip}" style="{@domNodeCssText}">{@htmlText}</div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override update(node?: any): boolean {
    const result = super.update(node);
    const { htmlText, jsText, selData, ctrLink, vp, eg } = node?.data ?? {};
    Object.assign(this, { htmlText: htmlText ?? "", jsText: jsText ?? "", selData, ctrLink, vp, eg });
    // The message may name what people have called their data.
    if (eg != null) Object.assign(this, { htmlText: string.toMarkup(eg), jsText: "" });
    return result;
  }

  /** The script draws at the size that it finds among its arguments. */
  override preBuildRendering(): boolean | void {
    if (super.preBuildRendering() === false) return false;
    for (const name of SIZES) {
      const size = this.sizeOf(name);
      if (size === undefined) continue;
      const pair = new RegExp(`((["'])${name}\\2, )(["'])[\\d.]+\\3`, "g");
      this.jsText = this.jsText.replace(pair, (_, before, _quote, quote) => before + quote + size + quote);
    }
    return true;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (this.jsText) runScript(this.jsText, this);
    return result;
  }

  /** Brings the object that the script has embedded to the unit's size. */
  resize(): void {
    const embedded = this.domNode?.firstElementChild?.firstElementChild?.firstElementChild;
    if (this.eg || !embedded) return;
    for (const name of SIZES) {
      const size = this.sizeOf(name);
      if (size === undefined) continue;
      for (const node of [embedded, ...embedded.querySelectorAll(`[${name}]`)]) {
        if (/^[\d.]+$/.test(node.getAttribute(name) ?? "")) node.setAttribute(name, size);
      }
    }
  }

  // For the script

  makeSelections(selections: readonly Selection[]): void {
    const chosen = new Map<string, string[]>();
    for (const { attId, values } of selections) chosen.set(attId, [...(chosen.get(attId) ?? []), ...values]);
    const made = {
      contexts: [] as unknown[],
      elements: [] as string[],
      keys: [] as unknown[],
      targets: [] as string[],
    };
    for (const [attId, values] of chosen) {
      const data = this.getSelectionData(attId);
      const link = this.ctrLink?.[attId];
      if (!data || !link) continue;
      if (values.length) {
        data.sel = values;
        data.ias = values.includes(elementHelper.ELEM_ALL_ID);
      }
      made.contexts.push(link.ctxt);
      made.elements.push(values.join(VALUES));
      made.keys.push(link.ck);
      made.targets.push(...this.findTargets(link));
    }
    if (!made.targets.length) return;
    this.model.slice({
      ck: made.contexts.join(ATTRIBUTES),
      eid: made.elements.join(ATTRIBUTES),
      src: this.k,
      tks: made.targets.join(VALUES),
      type: this.defn?.t,
      ctlKey: made.keys.join(ATTRIBUTES),
      include: true,
      isDocVis: true,
    });
  }

  getAllSelectionData(): SelectionData | undefined {
    return this.selData;
  }

  /** The data of an attribute, the first one by default. */
  getSelectionData(attId?: string): NonNullable<SelectionData["attl"]>[string] | undefined {
    const attributes = this.selData?.attl;
    return attributes?.[attId ?? Object.keys(attributes)[0]!];
  }

  saveVisProps(widgetPropsXml: string): void {
    const format = { FormattingWidget: { WidgetProps: widgetPropsXml } };
    this.model.updateUnitFormat(this, 1, format, { success: emptyFn });
  }

  private findTargets(link: ControlLink): string[] {
    if (link.gbTargets) {
      const keys = this.model.getCGBMap() ?? {};
      link.targets = link.gbTargets.flatMap((key) => keys[key] ?? []);
      delete link.gbTargets;
    }
    return link.targets ?? [];
  }

  /** In pixels, without the unit. */
  private sizeOf(name: (typeof SIZES)[number]): string | undefined {
    return this.getFormats()?.[name]?.replace("px", "");
  }
}
