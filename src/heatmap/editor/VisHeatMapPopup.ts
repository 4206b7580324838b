import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { workLit } from "../touch/VisHeatMapAnimation";

/** A page that is less wide or high is that of a phone, on which everything is smaller. */
const SMALL = { width: 580 * plainPixel(), height: 574 * plainPixel() };

/** A page of the editor. */
@scriptClass("zorvquib.VisHeatMapPopupPanel")
export class VisHeatMapPopupPanel extends Container {
  /** On its tab. */
  title = "";
  /** Runs each time the panel is shown. */
  naviAction?(): void;
  override markupString = `<div id="{@id}" class="heatmap-popup-panel" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onwidthChange: Widget.widthMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onvisibleChange: Widget.visibleMarkupMethod,
  };
}

/** Lies over the whole page and shows one of its panels, each of which has a tab. A tap beside them closes it. */
@scriptClass("zorvquib.VisHeatMapPopup")
export class VisHeatMapPopup extends mix(Container, _TapsClick) {
  /** Who opened it. Its `props` learn which panel is shown. */
  owner?: { props?: { navigatingIndex?: number } };
  /** Configurations. A panel is made when it is first shown, and then keeps what was done in it. */
  panels: Props[] = [];
  /** Index of the panel to begin with. */
  defaultIndex?: number;
  /** Index of the panel on show. */
  panelStack = 0;
  /** Pixels that the panels have. */
  contentMaxHeight = 0;
  declare _made: VisHeatMapPopupPanel[];
  contentNode!: HTMLElement;
  titleNode!: HTMLElement;
  curtainNode!: HTMLElement;
  onClose?(): void;

  override markupString = `<div id="{@id}" class="heatmap-popup" zorvAttach:mouseup,touchend>
<div class="heatmap-popup-content" style="width:{@width}"
  ><div class="heatmap-popup-panel-title"></div><div class="heatmap-popup-panels" style="height:{@contentMaxHeight}px"></div></div>
<div class="heatmap-popup-curtain"></div>
</div>`;
  override markupSlots = {
    contentNode: slot(0),
    titleNode: slot(".heatmap-popup-panel-title"),
    containerNode: slot(".heatmap-popup-panels"),
    curtainNode: slot(-1),
  };

  override init(props?: Props): void {
    this._made = [];
    super.init(props);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.onClose?.();
    super.destroy(keepDom);
  }

  /** The phone's back key. */
  goBack(): boolean {
    return this.close();
  }

  close(): boolean {
    this.destroy();
    return true;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.titleNode.append(...this.panels.map(makeTab));
    const { clientWidth, clientHeight } = document.body;
    this.domNode!.classList.toggle("small", clientWidth < SMALL.width || clientHeight < SMALL.height);
    document.body.append(this.domNode!);
    this.navigateTo(this.defaultIndex || 0);
    this.center();
    return result;
  }

  /** In the middle of the page's height, as far as there is room. */
  center(): void {
    const free = document.body.clientHeight - this.contentMaxHeight - this.titleNode.offsetHeight;
    this.contentNode.style.marginTop = `${Math.max(Math.trunc(free / 2), 0)}px`;
  }

  _onmouseup(event: DomEvent): void {
    const hit = findHit(event);
    if (hit === this.curtainNode) this.close();
    else if (hit) {
      workLit(this, hit, (done) => {
        this.navigateTo(Number(hit.getAttribute("panel")));
        done();
      });
    }
  }

  _onclick(event: DomEvent): void {
    this._onmouseup(event);
  }

  /** The widgets in the panels hear their taps by themselves. */
  override _ontouchend(event: DomEvent): boolean | void {
    if (findHit(event)) return super._ontouchend(event);
  }

  navigateTo(index: number): void {
    if (this.owner?.props) this.owner.props.navigatingIndex = index;
    this.highlightTitle(index);
    if (index !== this.panelStack) this._made[this.panelStack]?.set("visible", false);
    this.panelStack = index;
    if (this._made[index]) this._made[index].set("visible", true);
    else this.makePanel(index);
    this._made[index]!.naviAction?.();
  }

  highlightTitle(index: number): void {
    for (const tab of this.titleNode.children) {
      tab.classList.toggle("selected", tab.getAttribute("panel") === String(index));
    }
  }

  private makePanel(index: number): void {
    this._made[index] = this.addChildren(configure(VisHeatMapPopupPanel, {}, this.panels[index]));
    this._made[index]!.render();
  }
}

/** The tab or the curtain that the event came to. */
const findHit = (event: DomEvent): HTMLElement | null =>
  event.getTarget().closest(".heatmap-popup-tab, .heatmap-popup-curtain");

function makeTab({ title }: Props, index: number): HTMLElement {
  const tab = document.createElement("div");
  tab.className = "heatmap-popup-tab";
  tab.setAttribute("panel", String(index));
  tab.textContent = title;
  return tab;
}
