import { mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import type { GraphTouch } from "../../models/document";
import { opensAgain } from "../../models/targets";
import { dom } from "../../widgets/dom";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { restoreDefaultTouches } from "../../widgets/touch/pagePanning";
import type { Touch } from "../../widgets/touch/touchRecord";
import { _MobileGraphAreaHelper } from "./_MobileGraphAreaHelper";
import type { TouchArea } from "./areas";
import { DocXtabGraph } from "./DocXtabGraph";
import { readNumbers } from "./display/numbers";
import { graphMarkup } from "./GraphBase";

/** What the server finds under a finger. */
interface TapAnswer {
  Areas?: TouchArea[];
  tks?: string;
  tty?: number;
  Selectable?: number;
}

/** A document's graph for a finger, which the server asks for every touch. */
@scriptClass("zorvquib.MobileDocXtabGraph")
export class MobileDocXtabGraph extends mix(DocXtabGraph, _TouchGestures, _MobileGraphAreaHelper) {
  override markupString = graphMarkup();
  selectionNode?: HTMLCanvasElement;
  /** What people have selected since the server drew the graph. */
  protected marked?: TouchArea[] | undefined;

  /** What it shows belongs to the data before: nobody should read it until the new picture comes, which may never do so. */
  override update(node?: any): boolean {
    this.invalidate();
    this.displayTooltips([]);
    this.clearHighlightArea(this.selectionNode);
    return super.update(node);
  }

  override retrieveGraphSrc(height: any, width: any): void {
    const [h, w] = [height, width].map((size) => Number.parseInt(size, 10)) as [number, number];
    if (!(h > 0 && w > 0)) return;
    const success = (address: string) => {
      if (all[this.id] !== this || !this.imgNode) return;
      this.showPicture(address);
      this.imgNode.style.transform = "translate3d(0, 0, 0)";
    };
    this.docModel.getDataService()!.getRWGraphImage({ w, h, k: this.k, sid: this.sliceId }, { success });
  }

  override invalidate(): void {
    if (this.imgNode) this.imgNode.src = "";
  }

  /** A finger doesn't hover. */
  override showTooltip(): void {}

  override touchSelectBegin(touch: Touch): void {
    this.showValues(touch);
  }

  override touchSelectMove(touch: Touch): void {
    this.showValues(touch);
  }

  /** Selects the data there, or takes the selection back. */
  override touchTap(touch: Touch): void {
    restoreDefaultTouches(false);
    this.displayTooltips([]);
    const graph = dom.position(this.domNode!, true);
    const point = { x: touch.pageX - graph.x, y: touch.pageY - graph.y };
    const anchor = this.anchorAt(touch.pageX, touch.pageY);
    this.askForAreas(point, true, (answer) => {
      const { Areas = [], tks, tty } = answer;
      const [first] = Areas;
      // The choice stays, and with it what the window shows.
      if (first?.Selectable === -1 && opensAgain(this.docModel.defn, tks)) {
        this.showInfoWin("", tks, anchor);
        return;
      }
      const { marked } = this;
      this.takeBackChoice = () => this.mark(marked);
      if (first?.Selectable === 1) this.mark(Areas);
      else if (!first || first.Selectable === -1) this.mark([]);
      const { Selectable } = first ?? answer;
      const showLoadingIcon = Selectable !== undefined;
      const touched = this.nameTouch(Selectable, Areas);
      // What is highlighted shows before the document begins to change.
      this.later(() => {
        mobileApp()?.forceRepaint();
        this.select({ tks, tty }, point, anchor, { showLoadingIcon, touched });
        // Until the answer has come they show nothing. Where the selection is taken back, they would show all data.
        if (first && first.Selectable !== -1 && tks) this.showInfoWin("", tks, anchor);
      });
    });
  }

  /** No finger meets the same point again: what is selected there tells a choice from others. */
  private nameTouch(selectable: number | undefined, areas: TouchArea[]): GraphTouch | undefined {
    if (selectable !== 1 && selectable !== -1) return undefined;
    const chosen = selectable === 1 ? JSON.stringify(areas.map(({ SID, GID, Text }) => [SID, GID, Text])) : "";
    return { chosen, isFromNone: !!chosen && !!this.graphData && !this.graphData.Selected?.length };
  }

  /** Marks the areas as selected; without any, those that were when the server drew the graph. */
  protected mark(areas?: TouchArea[]): void {
    this.marked = areas;
    if (areas) this.highlightArea(this.selectionNode, areas);
    else this.highlightAreaInInit(this.selectionNode, this.graphData?.Selected ?? []);
  }

  private showValues({ pageX, pageY }: Touch): void {
    restoreDefaultTouches(false);
    const { x, y } = dom.position(this.domNode!, true);
    this.askForAreas({ x: pageX - x, y: pageY - y }, false, ({ Areas = [] }) => this.displayTooltips(Areas, x, y));
  }

  private askForAreas({ x, y }: { x: number; y: number }, selectable: boolean, use: (answer: TapAnswer) => void): void {
    const { node } = this;
    const success = (answer?: TapAnswer) => {
      // Tooltips of a graph that has gone would stay on the page, and in other data something else lies there.
      if (all[this.id] !== this || !this.hasRendered || node !== this.node) return;
      use({ ...answer, Areas: readNumbers(answer?.Areas) });
    };
    this.docModel.getDataService()!.handleUserSingleTap(this.sliceId, this.k, x, y, selectable, { success });
  }
}
