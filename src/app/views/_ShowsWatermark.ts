/** The picture that a document's author has put behind all of its layouts. */
import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { zoomFactorOf } from "../../documents/graphs/zoomFactor";
import { findDocImage } from "../../documents/units/images";
import type { Container } from "../../widgets/Container";

/** Kind of a watermark that is a picture. */
const PICTURE = 3;

export const _ShowsWatermark = defineMixin(
  "zorvquib.android.ui._ShowsWatermark",
  <S extends Class<Container & { model?: any }>>(Super: S) =>
    class extends Super {
      watermarkNode?: HTMLImageElement;

      override postBuildDom(): void {
        super.postBuildDom?.();
        this.watermarkNode = undefined;
        const { tp, imgSrc } = this.model?.wm ?? {};
        if (Number(tp) !== PICTURE || !imgSrc) return;
        const image = document.createElement("img");
        image.className = "zorvquib-DocumentView-watermark";
        image.style.visibility = "hidden";
        image.onload = () => {
          this.fitWatermark();
          image.style.visibility = "visible";
        };
        image.src = findDocImage(this.model, imgSrc);
        this.watermarkNode = image;
        // Behind everything, and out of the way of those who count the children from the start.
        this.domNode!.append(image);
      }

      /** A picture with a scale keeps its own size; others fill the view, also when that has changed. */
      fitWatermark(): void {
        const { watermarkNode: image, domNode } = this;
        // The picture may come when people have left the document.
        if (!image || !domNode) return;
        // On dense screens and in enlarged documents its own size grows with the texts.
        const zoom = Math.max(zoomFactorOf(this.model), plainPixel());
        const scale = (zoom * (Number(this.model.wm.imgScale) || 0)) / 100;
        const { clientWidth, clientHeight } = domNode;
        image.style.width = `${scale > 0 ? image.naturalWidth * scale : clientWidth}px`;
        image.style.height = `${scale > 0 ? image.naturalHeight * scale : clientHeight}px`;
      }
    },
);
