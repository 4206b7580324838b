import type { RequestCallbacks } from "../../host/request";

/** A grid or a chart that chooses for other units, and marks its choice at once. */
export interface Chooser {
  /** Marks what was chosen before the last choice. */
  takeBackChoice?(): void;
}

/** A choice that the server hasn't answered, and the way back to the marks before it. */
interface Choice {
  takeBack?: (() => void) | undefined;
}

/** In the order in which people made them. */
const underWay = new WeakMap<Chooser, Choice[]>();

/**
 * For the request of a choice: what is marked must be what the units show. A choice that fails, or that people stop, is
 * taken back. Where they have chosen on meanwhile, the next choice leads back to the marks before both.
 */
export function takesBack(chooser: Chooser): RequestCallbacks {
  const choice: Choice = {};
  const choices = underWay.get(chooser) ?? [];
  underWay.set(chooser, choices);
  choices.push(choice);
  // Some mark the choice only when it has been sent.
  queueMicrotask(() => {
    choice.takeBack = chooser.takeBackChoice;
  });
  const refuse = () => {
    const next = choices[choices.indexOf(choice) + 1];
    if (next) next.takeBack = choice.takeBack;
    else choice.takeBack?.call(chooser);
  };
  const end = () => void choices.splice(choices.indexOf(choice), 1);
  return { failure: refuse, canceled: refuse, complete: end };
}
