import { type Class, defineMixin } from "../../core/classes";
import { all } from "../../core/registry";
import { dom } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/touchRecord";
import { chosenBy } from "../data/entityTree";
import type { VisHeatMapBase } from "../VisHeatMapBase";
import type { HeatMapFrames } from "./_HasHeatMapFrames";
import type { HeatMapInfoBox } from "./_HasHeatMapInfoBox";
import type { HeatMapSelection } from "./_HasHeatMapSelection";
import type { HeatMapZoom } from "./_HasHeatMapZoom";
import { workLit } from "./VisHeatMapAnimation";

type Touchable = VisHeatMapBase & HeatMapFrames & HeatMapSelection & HeatMapInfoBox & HeatMapZoom;

/**
 * What taps and held fingers do. With selectors among the row titles they select, else they follow links, and without
 * either they tell about the entity.
 */
export const _HasHeatMapTaps = defineMixin(
  "zorvquib._HasHeatMapTaps",
  <S extends Class<Touchable>>(Super: S) =>
    class extends Super {
      override multiTap = true;
      /** An information window was open when the latest touch began. */
      infoWindowMode = false;
      /** Opens the editor. */
      popupEditor?(button: HTMLElement): void;

      override postBuildRendering(): boolean | void {
        // Before the gestures hear of the touch, which may close the window.
        if (!this.error) dom.attachEvent(this.domNode!, dom.TOUCHSTART, () => this.noteInfoWindow(), true);
        return super.postBuildRendering();
      }

      noteInfoWindow(): void {
        this.infoWindowMode = this.isInfoWindowDisplayed();
      }

      isInfoWindowDisplayed(): boolean {
        return this.getFirstInfowindow()?.domNode?.style.display === "block";
      }

      /** The information window that the first row title's selector opens, while the page holds it. */
      getFirstInfowindow(): { domNode?: HTMLElement } | undefined {
        const docModel = this.xtabModel?.docModel;
        const [key] = docModel?.getTargetInfoWin?.(this.model?.gts?.row?.[0]?.sc?.tks) ?? [];
        const window = key && docModel?.findInfoWindow?.(key, this);
        return window && all[`${window.id}_ifw`];
      }

      override touchTap(tap: Touch): void {
        // Taps arrive when they are counted: the map may be gone.
        if (!this.hasRendered || this.error) return;
        if (tap.count! > 1) {
          if (this.scaleFactor > 1) this.resetZoom();
          return;
        }
        const target = this.findTarget(tap);
        if (this.waitIcon.contains(target)) return;
        if (this.touchLegendTooltipValid(tap)) this.showLegendTooltip(tap);
        else this.hideLegendTooltip();

        const { hasSelector, hasLinkDrill, previousHighlighted } = this;
        if (target === this.editorButton) this.openEditor();
        else if (target === this.deleteButton) this.deleteNode(this.previousTooltip);
        else if (target === this.highlightBox) {
          this.hideInfoBox();
          if (hasSelector) this.doSelection(previousHighlighted);
          else if (hasLinkDrill) this.doLinkDrill(previousHighlighted);
        } else if (target === this.selectionHighlightBox || this.isRectangle(target)) this.tapMap(tap, target);
        else {
          this.hideInfoBox();
          // Beside the map and outside the info box
          if (target?.parentNode !== this.infoBox && !this.selectAll) this.doSelection(this.previousSelected, true);
        }
      }

      /** What was tapped. The map may have been drawn anew since: then what lies there now. */
      findTarget({ target, pageX, pageY }: Touch): Element | null {
        if (target !== this.infoBoxPuppet && target.isConnected) return target;
        return document.elementFromPoint(pageX - window.scrollX, pageY - window.scrollY);
      }

      tapMap(tap: Touch, target: Element | null): void {
        if (this.hasSelector) {
          this.hideInfoBox();
          const isFrame = target === this.selectionHighlightBox;
          this.doSelection(isFrame ? this.previousSelected : this.getEntityByTouch(tap, true));
        } else if (this.hasLinkDrill) this.doLinkDrill(this.getEntityByTouch(tap));
        else this.showInfoBox(this.getEntityByTouch(tap));
      }

      /** The button is seen to light up before the editor keeps the page busy. */
      openEditor(): void {
        const button = this.editorButton;
        workLit(this, button, (done) => {
          try {
            this.popupEditor?.(button);
          } catch (error) {
            console.error(error);
          } finally {
            done();
          }
        });
      }

      // A held finger takes the info box, or the selection, along

      override touchSelectBegin(touch: Touch): void {
        if (dom.ctrlKey(window, touch.evt)) this.touchMultiBegin(touch);
        else this.scrub(touch);
      }

      override touchSelectMove(touch: Touch): void {
        if (dom.ctrlKey(window, touch.evt)) this.touchMultiMove(touch);
        else this.scrub(touch, true);
      }

      override touchSelectEnd(touch: Touch): void {
        if (dom.ctrlKey(window, touch.evt)) this.touchMultiEnd(touch);
      }

      scrub(touch: Touch, isMove?: boolean): void {
        if (!touch.target) return;
        if (this.touchLegendTooltipValid(touch)) {
          this.showLegendTooltip(touch);
          this.hideInfoBox();
          return;
        }
        this.hideLegendTooltip();
        const entity = this.getEntityByTouch(touch, this.infoWindowMode);
        if (!this.infoWindowMode) this.showInfoBox(entity);
        else if (!isMove || chosenBy(this, entity) !== this.previousSelected) this.doSelection(entity);
      }
    },
);
