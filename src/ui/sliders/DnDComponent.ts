/** Tells what a press on a slider becomes: a drag once the pointer moves, a tap when it doesn't, or a long press. */
import { dom } from "../../widgets/dom";
import { isTouchCopy } from "../../widgets/popup/pageListener";

/** What the component follows for a widget. The hooks run as the widget's own methods. */
export interface DragTarget {
  later(work: () => void, options: { after: number; name: string }): () => void;
  /** A document selector has a menu that a long press opens. */
  docSelector?: { parent?: { captureDomEvent(name: string, hWin: Window, event: unknown): void } };
}
type Hook = (this: any, event: any) => void;

/** Milliseconds. */
const LONG_PRESS = 1000;

const MOUSE = { move: "mousemove", ends: ["mouseup"] };
const TAKEN_AWAY = "touchcancel";
const TOUCH = { move: "touchmove", ends: ["touchend", TAKEN_AWAY] };

/** The finger of a touch event, or the mouse event itself. */
const pointOf = (event: any) => event.changedTouches?.[0] ?? event;

export class DnDComponent {
  target!: DragTarget;
  /** Moves of the pointer that don't make a drag yet. */
  mousemoveBuffer = 1;
  /** The press: its mouse event or its finger. */
  startE: any;
  dragging = false;
  afterDragStart?: Hook;
  duringDrag?: Hook;
  afterDragEnd?: Hook;
  afterDragCancel?: Hook;
  private stopListening?: () => void;
  private stopLongPress?: () => void;

  constructor(config: Partial<DnDComponent>) {
    Object.assign(this, config);
  }

  /** The press on the area: the page is followed until it is clear what the press becomes. */
  press(event: any): void {
    if (this.dragging || isTouchCopy(event)) return;
    this.release();
    const point = pointOf(event);
    this.startE = point;
    let moves = 0;
    this.follow(
      event,
      (moved) => {
        if (++moves <= this.mousemoveBuffer) return;
        this.release();
        this.initDrag(moved);
      },
      (ended) => {
        this.release();
        if (ended.type !== TAKEN_AWAY) this.afterDragCancel?.call(this.target, pointOf(ended));
      },
    );
    if (event.changedTouches) {
      const work = () => {
        this.release();
        this.target.docSelector?.parent?.captureDomEvent("contextmenu", window, point);
      };
      this.stopLongPress = this.target.later(work, { after: LONG_PRESS, name: "longPress" });
    }
  }

  /** The drag runs until the button or finger is lifted, or the platform takes the touch away. */
  initDrag(event: any): void {
    this.dragging = true;
    this.follow(
      event,
      (moved) => this.duringDrag?.call(this.target, pointOf(moved)),
      (ended) => {
        this.release();
        // A finger that the platform takes away has moved nothing.
        if (ended.type === TAKEN_AWAY) this.duringDrag?.call(this.target, this.startE);
        this.afterDragEnd?.call(this.target, pointOf(ended));
      },
    );
    this.afterDragStart?.call(this.target, pointOf(event));
    this.duringDrag?.call(this.target, pointOf(event));
  }

  /** Ends whatever runs, without telling anyone. */
  release(): void {
    this.stopListening?.();
    this.stopLongPress?.();
    this.stopListening = this.stopLongPress = undefined;
    this.dragging = false;
  }

  private follow(event: any, onMove: (event: any) => void, onEnd: (event: any) => void): void {
    const { move, ends } = event.changedTouches ? TOUCH : MOUSE;
    const hearMove = (moved: Event) => {
      if (isTouchCopy(moved)) return;
      // The page must not scroll along; a finger's drag is the slider's.
      if (moved.cancelable) dom.preventDefault(window, moved);
      onMove(moved);
    };
    const hearEnd = (ended: Event) => {
      if (!isTouchCopy(ended)) onEnd(ended);
    };
    document.addEventListener(move, hearMove, { passive: false });
    for (const end of ends) document.addEventListener(end, hearEnd);
    this.stopListening = () => {
      document.removeEventListener(move, hearMove);
      for (const end of ends) document.removeEventListener(end, hearEnd);
    };
  }
}
