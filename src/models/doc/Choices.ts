/**
 * What people have chosen in a document. Which goods a row stands for depends on it: each supplier may have the same
 * articles. So the data of a unit keep the number of the choices under which they came, and an edit that of its rows.
 */
import { splitKeys } from "../elementIds";
import type { ManipulationAction } from "./service";
import { nodeKeyOf } from "./tree";

interface Choice {
  action: ManipulationAction;
  /** Says what was chosen: equal texts, equal rows. */
  text: string;
  /** Keys of the units that follow, or of what is around them; all follow without. */
  targets?: ReadonlySet<string>;
}

/** Answers the targets of a selector, by the key of its unit. */
type FindTargets = (unitKey: string) => string | undefined;

/** Each one replaces what the selector had chosen before. */
const SELECTIONS = "setSelectorElements setSelectorExpression setSelectorFromGM unsetSelector multiUnitSelection";
const KINDS: Record<string, "selection" | "sign" | "point" | "step" | "group"> = {
  ...Object.fromEntries(SELECTIONS.split(" ").map((act) => [act, "selection"])),
  setSelectorInclude: "sign",
  setSelectorShowAll: "sign",
  graphSelector: "point",
  changeDocGroupBy: "group",
  // Each one builds on those before it.
  updateTemplate: "step",
  gridDrillWithin: "step",
  undo: "step",
  redo: "step",
};

const controlOf = ({ ctlKey, keyContext }: ManipulationAction): string =>
  ctlKey || splitKeys(String(keyContext ?? "")).at(-1) || "";

export class Choices {
  /** Whether rows may be others after one of the changes. */
  static areIn(actions: readonly ManipulationAction[]): boolean {
    return actions.some(({ act, groupByIDs }) => act in KINDS || !!groupByIDs);
  }

  /** What chose → its last choice. The last one made is the last one here. */
  private readonly made = new Map<string, Choice>();
  /** What was chosen for a unit → its number. */
  private readonly numbers = new Map([["", 0]]);

  /** The server has made these changes. Those that leave all rows what they are don't count. */
  take(actions: readonly ManipulationAction[], findTargets: FindTargets): void {
    for (const action of actions) {
      const { act } = action;
      const kind = KINDS[act];
      if (kind === "selection") this.add(controlOf(action), action, closure(action, findTargets));
      else if (kind === "sign") this.add(`${act} ${controlOf(action)}`, action, closure(action, findTargets));
      else if (kind === "point") this.add(action.nodeKey, action, closure(action, findTargets));
      else if (kind === "step") this.addStep(action);
      else if (kind === "group") this.add(`${act} ${action.gbKey ?? ""}`, action);
      else if (action.groupByIDs) {
        this.add(`${act} ${action.unitKey}`, action, new Set([action.unitKey]));
      }
    }
  }

  /** Tells the choices for a unit from all others. `path` holds its key and those of what is around it. */
  of(path: readonly string[]): number {
    if (!this.made.size) return 0;
    const isMeant = ({ targets }: Choice) => !targets || path.some((key) => targets.has(key));
    const texts = [...this.made].filter(([, choice]) => isMeant(choice)).map(([key, { text }]) => `${key} ${text}`);
    const text = texts.sort().join("\n");
    if (!this.numbers.has(text)) this.numbers.set(text, this.numbers.size);
    return this.numbers.get(text)!;
  }

  /** Another document has taken the place of this one, in which nothing is chosen. */
  forget(): void {
    this.made.clear();
  }

  private add(key: string, action: ManipulationAction, targets?: ReadonlySet<string>): void {
    // What the answer should bring along is no part of the choice.
    const { partialRetrieval, partialUpdate, usePartialUpdate, disablePU, ...choice } = action;
    this.made.delete(key);
    this.made.set(key, { action: choice as ManipulationAction, text: JSON.stringify(choice), targets });
  }

  private addStep(action: ManipulationAction): void {
    const unit: string | undefined = action.nodeKey ?? action.keyContext;
    const key = `step ${unit ?? ""}`;
    const before = this.made.get(key)?.text ?? "";
    this.add(key, action, unit === undefined ? undefined : new Set([unit]));
    this.made.get(key)!.text += before;
  }
}

/** The units that follow, also those behind selectors that follow; nothing where nobody knows them. */
function closure({ tks, keyContext, nodeKey }: ManipulationAction, find: FindTargets): Set<string> | undefined {
  const given: string | undefined = tks ?? find(nodeKey ?? nodeKeyOf(keyContext));
  if (!given) return undefined;
  const targets = new Set(splitKeys(given));
  // The set grows meanwhile.
  for (const key of targets) for (const next of splitKeys(find(key))) targets.add(next);
  return targets;
}
