import type { Obj } from "../core/Obj";

/** The history of a document's commands, as far as selectors use it. */
interface History {
  state: number;
  execute(command: object): void;
}

const IDLE = 1;
/** Milliseconds. */
const RETRY = 1000;

/**
 * Does the work when no command of the document runs: one that comes in between would end its history. Of several works of
 * a unit that wait, the last one is done.
 */
export function whenIdle(
  unit: Obj,
  controller: { cmdMgr?: History } | undefined,
  work: (history?: History) => void,
): void {
  const name = "whenIdle";
  unit.stopLater(name);
  const history = controller?.cmdMgr;
  if (!history || history.state === IDLE) {
    work(history);
    return;
  }
  const retry = () => {
    if (history.state !== IDLE) return;
    unit.stopLater(name);
    work(history);
  };
  unit.later(retry, { after: RETRY, repeats: true, name, survivesUnrender: true });
}
