/** Callbacks built from callbacks. */
import { chain } from "../classes";
import { type AnyMap, emptyFn, publish } from "../root";

type Callback = (this: any, ...args: any[]) => any;
type Timer = ReturnType<typeof setTimeout>;

/** Holds the receiver and arguments of the latest call until the callback runs with them, and its result. */
function latestCall<F extends Callback>(callback: F) {
  let receiver: unknown;
  let args: Parameters<F> | undefined;
  return {
    result: undefined as ReturnType<F> | undefined,
    keep(self: unknown, given: Parameters<F>) {
      receiver = self;
      args = given;
    },
    run() {
      const [self, given] = [receiver, args!];
      // Let go before the call: the callback may call again, and that call's arguments must stay.
      receiver = args = undefined;
      this.result = callback.apply(self, given);
    },
  };
}

export const func = publish("zorvquib.func", {
  /** Runs every callback of the list, also those added to it later, and drops their results. */
  composite(list?: readonly unknown[] | null): Callback {
    if (!list?.length) return emptyFn;
    return function (...args) {
      for (const callback of list) if (typeof callback === "function") callback.apply(this, args);
    };
  },

  /**
   * Merges the sources into the last argument, the target. Where both hold a callback both will run, the first source's
   * first and the target's last.
   */
  wrapMethods(...maps: (AnyMap | null | undefined)[]): any {
    const target = (maps.length > 1 ? maps.pop() : null) ?? {};
    for (const source of maps.reverse()) {
      for (const name in source) {
        const given = source[name];
        const joins = typeof given === "function" && Object.hasOwn(target, name);
        target[name] = joins ? func.composite([given, target[name]]) : given;
      }
    }
    return target;
  },

  /** Replaces members of the target; each new one reaches the one it replaces as `this._super`. */
  override(source: Record<string, Callback>, target: any = {}): any {
    for (const name in source) target[name] = chain(source[name]!, target[name] ?? emptyFn);
    return target;
  },

  /** Copies the callbacks that the target doesn't hold itself. */
  addMethods(source?: AnyMap | null, target: any = {}): any {
    for (const name in source) {
      if (typeof source[name] === "function" && !Object.hasOwn(target, name)) target[name] = source[name];
    }
    return target;
  },

  /**
   * Runs the callback at most once in `wait` milliseconds: at the first call (unless `leading` is false) and, when more
   * calls came meanwhile, at the end of that time with the latest arguments (unless `trailing` is false). A call answers
   * the result of the latest run.
   */
  throttle<F extends Callback>(callback: F, wait: number, options?: { leading?: boolean; trailing?: boolean }) {
    const latest = latestCall(callback);
    let lastRun: number | undefined;
    let timer: Timer | undefined;
    const runLate = () => {
      lastRun = options?.leading === false ? undefined : performance.now();
      timer = undefined;
      latest.run();
    };
    return function (this: unknown, ...args: Parameters<F>): ReturnType<F> | undefined {
      const time = performance.now();
      if (lastRun === undefined && options?.leading === false) lastRun = time;
      const remaining = lastRun === undefined ? 0 : wait - (time - lastRun);
      latest.keep(this, args);
      if (remaining <= 0) {
        clearTimeout(timer);
        timer = undefined;
        lastRun = time;
        latest.run();
      } else if (!timer && options?.trailing !== false) timer = setTimeout(runLate, remaining);
      return latest.result;
    };
  },

  /**
   * Runs the callback once for a burst of calls: `wait` milliseconds after the last one with its arguments, or at the
   * first one when `immediate`. A call answers the result of the latest run.
   */
  debounce<F extends Callback>(callback: F, wait: number, immediate?: unknown) {
    const latest = latestCall(callback);
    let lastCall = 0;
    let timer: Timer | undefined;
    const check = () => {
      const remaining = wait - (performance.now() - lastCall);
      timer = remaining > 0 ? setTimeout(check, remaining) : undefined;
      if (!timer && !immediate) latest.run();
    };
    return function (this: unknown, ...args: Parameters<F>): ReturnType<F> | undefined {
      const isFirst = !timer;
      lastCall = performance.now();
      timer ??= setTimeout(check, wait);
      if (!immediate || isFirst) latest.keep(this, args);
      if (immediate && isFirst) latest.run();
      return latest.result;
    };
  },
});
