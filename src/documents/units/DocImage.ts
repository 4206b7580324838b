/** Shows a picture in a document. */

import { mix, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { pixelsOf } from "../_ContainsDocObjects";
import { _FollowsData } from "./_FollowsData";
import { findDocImage } from "./images";

/** Kind of a picture that is part of the document: its data holds an object id and no address. */
const EMBEDDED = 4;

@scriptClass("zorvquib.DocImage")
export class DocImage extends mix(Container, _Formattable, _FollowsData) {
  /** The address that the picture is loaded from. */
  v = "";
  /** What the data says. */
  origV = "";
  /** It couldn't be loaded. */
  private isMissing = false;
  oid?: string;
  imgNode?: HTMLElement;
  domNodeCssText?: string;
  shadowNodeCssText?: string;
  imgNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["left", "top", "z-index"],
    shadowNode: ["width", "height", "B", "fx"],
    imgNode: ["height", "width"],
  };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocImage {@cssClass}" title="{@tooltip}" style="{@domNodeCssText}">` +
    `<div style="{@shadowNodeCssText}"><img src="{@en@v}" alt="" style="{@imgNodeCssText}" zorvAttach:click></div></div>`;
  override markupSlots = {
    imgNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override update(node?: any): boolean {
    const { data = {}, defn = {} } = node ?? {};
    const wasSeen = this.isSeen();
    this.origV = data.v ?? "";
    this.v = Number(data.ut) === EMBEDDED ? "" : findDocImage(this.model, this.origV);
    this.oid = defn.oid;
    const [item] = data.dl?.items ?? defn.dl?.items ?? [];
    if (item) this.tooltip = item.n;
    const result = super.update(node);
    if (wasSeen !== this.isSeen()) this.parent?.followCard?.(this);
    return result;
  }

  /** Whether there is a picture: otherwise people see what lies below. */
  isSeen(): boolean {
    return !!this.origV && !this.isMissing;
  }

  /** A picture that is drawn anew may come this time. */
  override postBuildRendering(): boolean | void {
    this.setMissing(false);
    // It doesn't bubble.
    this.domNode!.addEventListener("error", () => this.setMissing(true), true);
    return super.postBuildRendering();
  }

  private setMissing(isMissing: boolean): void {
    if (isMissing === this.isMissing) return;
    this.isMissing = isMissing;
    this.parent?.followCard?.(this);
  }

  override preBuildRendering(): boolean | void {
    if (super.preBuildRendering() === false) return false;
    if (Number(this.node?.data?.ut) === EMBEDDED) this.v = this.findEmbedded();
    this.updateDimensionsFromFormats();
    return true;
  }

  /** The unit is as large as the picture with its border and its shadow. */
  updateDimensionsFromFormats(): void {
    const formats = this.getFormats() ?? {};
    const border = _Formattable.getBorderWidths(this);
    const shadow = Number(formats.fx?.ds) || 0;
    const width = (pixelsOf(formats["width"]) || 0) + shadow + border.w;
    const height = (pixelsOf(formats["height"]) || 0) + shadow + border.h;
    this.domNodeCssText = `${this.domNodeCssText ?? ""}width:${width}px;height:${height}px;`;
  }

  /** Where information windows point to. */
  getAnchor(): HTMLElement | undefined {
    return this.imgNode;
  }

  private findEmbedded(): string {
    const app = page.zorvApp;
    let address: string = page.zorvConfig?.["taskURL"] ?? "";
    let session = "";
    const configuration = address.includes("://") ? undefined : app?.getConfiguration?.();
    if (configuration) {
      // The phone's page doesn't come from the server.
      const project = projectOf(this);
      address = configuration.getTaskUrlByProject(project);
      session = `&sessionState=${encodeURIComponent(app.getSessionState?.(project) ?? "")}`;
    }
    const id = string.decodeHtmlString(this.origV, true);
    return `${address}?taskId=getRWEmbeddedImage&msgID=${this.model?.mid ?? ""}&oid=${id}${session}`;
  }
}
