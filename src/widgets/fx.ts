/** Small animations of an element, stepped by a timer. */
import { type Props, scriptClass } from "../core/classes";
import { Base } from "../core/Obj";
import { ref } from "../core/registry";
import { publish, zorvquib } from "../core/root";

/** The value at a step between 0 and `lastStep`, where it is `start + change`. */
export type Easing = (step: number, start: number, change: number, lastStep: number) => number;

/** An effect of a single step shows its end. */
const progress = (step: number, lastStep: number) => (lastStep > 0 ? step / lastStep : 1);

export const ease = publish("zorvquib.ease", {
  /** Quick at first, slow towards the end. */
  sin: (step, start, change, lastStep) => start + change * Math.sin((progress(step, lastStep) * Math.PI) / 2),
  linear: (step, start, change, lastStep) => start + change * progress(step, lastStep),
} satisfies Record<string, Easing>);

zorvquib.fx.enabled = true;

/** Puts the callback in the place of its full name, and answers it. */
function easingOf(holder: { ease?: Easing | string | null }): Easing {
  if (typeof holder.ease === "string") holder.ease = ref(holder.ease, { dontInst: true }) as Easing;
  return holder.ease ?? ease.sin;
}

@scriptClass("zorvquib.fx._Effect")
export class _Effect extends Base {
  /** Milliseconds. */
  duration = 500;
  /** Milliseconds from step to step. */
  interval = 50;
  /** Milliseconds from `play` to the first step. */
  delay?: number | null;
  /** The element (or object) that is animated. */
  target?: any;
  /** The widget whose element is the target. */
  widget?: any;
  /** Which member of the widget is the element; "domNode" when empty. */
  slot?: string | null;
  parent?: any;
  ease?: Easing | string | null;
  /** A cancel shows the first step again. */
  revertOnCancel = true;
  /** From `play` to the end, a pause or a cancel. */
  isPlaying = false;
  /** From the first step to the end or a cancel. */
  started = false;
  steps?: number;
  /** The next step. */
  counter = 0;
  timer?: number;
  delayTimer?: number;

  /** Supplies the target at every start. */
  getTarget?(): any;
  /** Runs before the first step; false stops the effect there. */
  preStart?(): unknown;
  postStart?(): void;
  onCancel?(): void;
  onEnd?(): void;
  /** Shows the step that `counter` names; without a target it does nothing. */
  exec?(): void;

  play(): void {
    // An earlier play may still run or wait.
    this.stopTimers();
    this.isPlaying = true;
    this.started = false;
    if (this.delay) this.delayTimer = window.setTimeout(() => this._start(), this.delay);
    else this._start();
  }

  /** The next `play` begins anew. */
  pause(): void {
    this.stopTimers();
    this.isPlaying = false;
  }

  cancel(): void {
    this.pause();
    if (!this.started) return;
    if (this.revertOnCancel) {
      this.counter = 0;
      this.exec?.();
    }
    this.onCancel?.();
    this.started = false;
  }

  _start(): void {
    this.started = true;
    this.findTarget();
    const steps = Math.ceil(this.duration / this.interval);
    this.steps = steps > 1 && steps < Number.POSITIVE_INFINITY ? steps : 1;
    easingOf(this);
    if (this._preStart() === false) {
      this.started = this.isPlaying = false;
      return;
    }
    this.counter = 0;
    this.exec?.();
    this.counter = 1;
    this._postStart();
    if (this.counter >= this.steps) this._end();
    else this.timer = window.setInterval(() => this.step(), this.interval);
  }

  _preStart(): unknown {
    return this.preStart?.();
  }

  _postStart(): void {
    this.postStart?.();
  }

  _end(): void {
    this.pause();
    this.started = false;
    this.onEnd?.();
  }

  private step(): void {
    this.exec?.();
    this.counter++;
    if (this.counter >= this.steps!) this._end();
  }

  private findTarget(): void {
    const slot = this.slot || "domNode";
    if (this.getTarget) this.target = this.getTarget();
    else if (this.widget) this.target = this.widget[slot];
    else if (this.slot && this.target?.scriptClass && this.target[slot]) {
      this.widget = this.target;
      this.target = this.widget[slot];
    }
    for (let at = this.parent; at && !this.target; at = at.parent) {
      if (!at.domNode) continue;
      this.widget = at;
      this.target = at[slot];
      break;
    }
  }

  private stopTimers(): void {
    clearTimeout(this.delayTimer);
    clearInterval(this.timer);
  }
}

/** Plays its children together; each ends by itself. */
@scriptClass("zorvquib.fx.Parallel")
export class Parallel extends _Effect {
  /** Effects, or configurations that become effects. */
  children: _Effect[] = [];

  override init(props?: Props): void {
    super.init(props);
    this.children = this.children.map((child) => ref(child));
    for (const child of this.children) child.parent = this;
  }

  override _start(): void {
    this.started = true;
    this._preStart();
    for (const child of this.children) child.play();
    this._postStart();
  }

  override pause(): void {
    super.pause();
    for (const child of this.children) child.pause();
  }

  override cancel(): void {
    super.cancel();
    for (const child of this.children) child.cancel();
  }
}

export interface AnimatedProp {
  start: number;
  stop: number;
  ease?: Easing | string | null;
  /** Makes the value to set of the eased number. */
  fn?: ((value: number) => unknown) | null;
  /** Follows the value, such as "px". */
  suffix?: string | null;
  /** False for a member of the target itself, such as `scrollTop`. */
  isStyle?: boolean;
}

/** Takes style properties or members of the target from one value to another. */
@scriptClass("zorvquib.fx.AnimateProp")
export class AnimateProp extends _Effect {
  props?: Record<string, AnimatedProp>;

  override exec(): void {
    const { target, props, counter } = this;
    if (!target) return;
    for (const name in props) {
      const prop = props[name]!;
      let value: any = easingOf(prop)(counter, prop.start, prop.stop - prop.start, this.steps! - 1);
      if (prop.fn) value = prop.fn(value);
      if (prop.suffix) value += prop.suffix;
      (prop.isStyle === false ? target : target.style)[name] = value;
    }
  }
}

/** Types the text of its source into the target. */
@scriptClass("zorvquib.fx.Typewriter")
export class Typewriter extends _Effect {
  /** How many characters a step adds. */
  charGroupSize = 1;
  /** The member of the widget (or parent) that holds the text, when `stop` doesn't. */
  srcProp = "text";
  stop?: string | null;
  targetTextNode?: Text;
  /** The text of the current play. */
  private fullText = "";

  /** A typewriter always starts, whatever `preStart` answers. */
  override _preStart(): void {
    super._preStart();
    this.fullText = `${this.stop ?? (this.widget ?? this.parent)?.[this.srcProp] ?? ""}`;
    this.targetTextNode = this.target ? document.createTextNode("") : undefined;
    this.target?.replaceChildren(this.targetTextNode);
    this.charGroupSize = this.target ? Math.max(1, Math.floor(this.fullText.length / this.steps!)) : 1;
  }

  override exec(): void {
    const { counter, fullText, targetTextNode } = this;
    if (!targetTextNode) return;
    if (counter >= this.steps! - 1) targetTextNode.data = fullText;
    else targetTextNode.data = counter ? `${fullText.slice(0, this.charGroupSize * counter)}_` : "";
  }
}

/** Takes the target's opacity, from 0 to 1, from `start` to `stop`. */
@scriptClass("zorvquib.fx.Fade")
export class Fade extends _Effect {
  start = 0;
  stop = 0;

  override exec(value?: number): void {
    const { counter, start, stop } = this;
    if (!this.target) return;
    this.target.style.opacity = value ?? easingOf(this)(counter, start, stop - start, this.steps! - 1);
  }

  protected display(value: string): void {
    if (this.target) this.target.style.display = value;
  }
}

/** Fades the target out and hides it. */
@scriptClass("zorvquib.fx.FadeOut")
export class FadeOut extends Fade {
  override start = 1;
  override stop = 0;
  /** The target's display style while it is shown; when empty, the effect leaves that style alone. */
  cssDisplay = "block";

  override _end(): void {
    if (this.cssDisplay) {
      this.display("none");
      // Whoever shows the element again must see it.
      this.exec(this.start);
    }
    super._end();
  }

  override cancel(): void {
    if (this.started && this.cssDisplay) this.display(this.cssDisplay);
    super.cancel();
  }
}

/** Shows the target and fades it in. */
@scriptClass("zorvquib.fx.FadeIn")
export class FadeIn extends Fade {
  override start = 0;
  override stop = 1;
  /** The target's display style while it is shown; when empty, the effect leaves that style alone. */
  cssDisplay = "block";

  override _postStart(): void {
    if (this.cssDisplay) this.display(this.cssDisplay);
    super._postStart();
  }

  override cancel(): void {
    if (this.started && this.revertOnCancel && this.cssDisplay) this.display("none");
    super.cancel();
  }
}
