/** The time series of reports and of documents, as their pages name them. */
import { scriptClass } from "../core/classes";
import type { Touch } from "../widgets/touch/touchRecord";
import { VisTimeSeries } from "./VisTimeSeries";

@scriptClass("zorvquib.AndroidVisTimeSeries")
export class AndroidVisTimeSeries extends VisTimeSeries {}

@scriptClass("zorvquib.DocVisTimeSeries")
export class DocVisTimeSeries extends VisTimeSeries {
  /** The document scrolls under a finger that moves up or down: the chart may fill the screen. */
  override shouldTouchBubble({ isVertical }: Touch): boolean {
    return !!isVertical;
  }
}
