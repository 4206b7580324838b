/** Short changes of an element's style: what was tapped lights up and fades. */
import type { Obj } from "../../core/Obj";
import { publish } from "../../core/root";

/** A colour, with the members `r`, `g`, `b` and `a`, or a length in `px`. */
export type StyleValue = Record<string, number>;

interface Tween {
  node: HTMLElement;
  property: string;
  finish(): void;
}

/** Milliseconds between two steps. */
const INTERVAL = 20;
const LIGHT: StyleValue = { r: 51, g: 181, b: 229, a: 0.6 };
const FADED: StyleValue = { r: 255, g: 255, b: 255, a: 0 };

/** At most one for each property of an element. */
const running = new Set<Tween>();

const write = ({ px, r, g, b, a }: StyleValue): string =>
  px === undefined ? `rgba(${r}, ${g}, ${b}, ${a})` : `${px}px`;

export const VisHeatMapAnimation = publish("zorvquib.VisHeatMapAnimation", {
  /** Takes a style property from one value to another. A colour gives way to the style sheet's in the end. */
  animate(
    node: HTMLElement,
    property: string,
    from: StyleValue,
    to: StyleValue,
    duration = 500,
    callback?: () => void,
  ): void {
    [...running].find((tween) => tween.node === node && tween.property === property)?.finish();
    const start = Date.now();
    const step = () => {
      const share = (Date.now() - start) / duration;
      if (share >= 1) {
        tween.finish();
        return;
      }
      const value: StyleValue = {};
      for (const name in from) {
        const at = from[name]! + (to[name]! - from[name]!) * share;
        value[name] = name === "a" ? at : Math.round(at);
      }
      node.style.setProperty(property, write(value));
    };
    const timer = setInterval(step, INTERVAL);
    const tween = {
      node,
      property,
      finish() {
        clearInterval(timer);
        running.delete(tween);
        node.style.setProperty(property, "px" in to ? write(to) : "");
        callback?.();
      },
    };
    running.add(tween);
  },
});

/** Shows that an element was tapped. */
export function flash(element: HTMLElement): void {
  VisHeatMapAnimation.animate(element, "background", LIGHT, FADED);
}

/**
 * Lights up what was tapped and then does the work, which may keep the page busy: the light is seen before. It fades
 * when the work calls `done`. Nothing happens when the owner goes away meanwhile.
 */
export function workLit(owner: Obj, element: HTMLElement, work: (done: () => void) => void): void {
  element.style.background = write(LIGHT);
  owner.later(() => owner.later(() => work(() => flash(element))));
}
