/** Tells the page of every touch that starts on a widget, and of the app entering or leaving full screen. */
import { Obj, type ObjEvent } from "../../core/Obj";
import { publish } from "../../core/root";
import type { Touch } from "./touchRecord";

export interface TouchesBeginEvent extends ObjEvent {
  /** The widget's id. */
  srcId: any;
  touch?: Touch;
  /** A listener sets it to keep the touch from every widget. */
  ignore?: boolean;
}

/** Raises "touchesBegin"; the app shell raises "fullScreenStateChange" on it. */
export const touchManager = publish(
  "zorvquib.touchManager",
  Object.assign(new Obj(), {
    /** Answers the event when every listener has heard it. */
    notify(this: Obj, srcId?: any, touch?: Touch): TouchesBeginEvent {
      return this.raiseEvent({ name: "touchesBegin", srcId, touch }) as TouchesBeginEvent;
    },
  }),
);
