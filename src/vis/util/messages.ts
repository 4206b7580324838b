/** What takes the place of a visualization that has no data or has failed. */
import { configure } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { Container } from "../../widgets/Container";
import { Label } from "../../widgets/Label";
import { EnumFeatures } from "../enums";
import { GhostImageContainer } from "../GhostImageContainer";
import { EnumVizStyles } from "../styles";
import { VisEnum } from "../VisEnum";
import { getVisStyle, type StyledVis } from "./gridFacts";

const { EMPTY_DATA, NO_DATASET, AE_ERROR, NO_TEMPLATE_UNIT } = VisEnum.SERVER_JSON_ERROR_TYPE;

/** A visualization that keeps its error. */
export interface FailedVis extends StyledVis {
  error?: string;
  /** One of `SERVER_JSON_ERROR_TYPE`. */
  errorType?: number;
  hasError(): boolean;
}

const noData = () => desc(12093, "Filter excludes all data");
const noObjects = () => desc(11668, "Drag objects here.");

const block = (markup: string, cssClass = "") => `<div${cssClass && ` class="${cssClass}"`}>${markup}</div>`;
const textBlock = (text: string) => block(string.encodeHtmlString(text, true));

/** In the middle of the visualization. */
const centred = (markup: string) =>
  ["gm-vis-msg-hcenter", "gm-vis-msg-vcenter", "gm-vis-msg-container"].reduce(block, markup);

/** Markup. Called on a visualization, for its `errorMsg`. */
export function getVisEmptyMsg(this: any, kind?: string): string {
  if (kind === "AE_ERROR") {
    const lines = [
      desc(14436, "Unable to load visualization."),
      desc(14437, "Use a filter to reduce the data and try again."),
    ];
    return centred(block(block("", "gm-warning-icon") + lines.map(textBlock).join("")));
  }
  if (kind === "NODATA_OTHERERROR") return centred(textBlock(this?.errorMsg || noData()));
  return `<div class="zorvquib-Label dropMsg" style="display:block">${string.encodeHtmlString(noObjects(), true)}</div>`;
}

/** The picture for a style, and its name. */
const ghosts = new Map<string | undefined, [type: string, id: number, name: string]>([
  [EnumVizStyles.HEAT_MAP, ["heatmap", 11819, "Heat Map"]],
  [EnumVizStyles.NETWORK, ["network", 11827, "Network"]],
]);

function ghostFor(style?: string): object {
  const found = ghosts.get(style);
  if (!found) return configure(GhostImageContainer, { cssClass: "", visName: "", visDesc: "" });
  const [cssClass, id, name] = found;
  const visDesc = GhostImageContainer.getVisDesc(cssClass);
  return configure(GhostImageContainer, { cssClass, visName: desc(id, name), visDesc });
}

const errorBox = (markupString: string, members?: object) =>
  configure(
    Container,
    {
      cssClass: "error-msg",
      markupString,
      markupSlots: {
        containerNode() {
          return this.domNode;
        },
      },
    },
    members,
  );

/** Called on a visualization: the widgets that show its error, as configurations. */
export function getVisEmptyMsgControls(this: FailedVis): object[] | undefined {
  if (!this.hasError()) return undefined;
  const { error = "", errorType } = this;
  if (errorType === NO_DATASET || errorType === NO_TEMPLATE_UNIT) {
    if (page.zorvApp?.supportFeature?.(EnumFeatures.SUPPORT_GHOST_IMG)) return [ghostFor(getVisStyle.call(this))];
    return [configure(Label, { cssClass: "dropMsg", text: error })];
  }
  if (errorType === AE_ERROR) return [errorBox(getVisEmptyMsg("AE_ERROR"))];
  return [
    errorBox(`<div id="{@id}" class="{@cssClass}"><div class="error-content">{@en@error}</div></div>`, { error }),
  ];
}

/** The message to show for an error that came in place of grid data. */
export function translateGridError(message?: string | null, type: number = AE_ERROR): { msg: string; type: number } {
  let msg = message;
  if (type === EMPTY_DATA) msg = noData();
  else if (type === NO_DATASET || type === NO_TEMPLATE_UNIT) msg = noObjects();
  return { msg: msg || desc(13687, "Unknown error"), type };
}

/** A box with the message takes the place of what the widget shows, and the events named do nothing any more. */
export function renderWidgetErrorRSD(
  widget: { domNode?: HTMLElement; parent?: any; width?: number | string; height?: number | string },
  message: string,
  events: readonly string[] = [],
): void {
  const box = document.createElement("div");
  box.style.cssText =
    "box-sizing:border-box;width:100%;height:100%;border:0.0625rem solid var(--line,#cfd7de);font-size:1.333em;" +
    "display:flex;align-items:center;justify-content:center;text-align:center";
  for (const name of ["width", "height"] as const) {
    const length = widget[name];
    if (length) box.style[name] = `${Number.parseInt(String(length), 10)}px`;
  }
  box.appendChild(document.createElement("div")).textContent = message;
  const node = widget.domNode;
  if (!node) {
    widget.parent?.domNode?.append(box);
    return;
  }
  for (const name of events) (node as any)[`on${name}`] = null;
  node.replaceChildren(box);
}
