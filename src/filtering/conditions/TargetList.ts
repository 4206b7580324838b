import { type Props, scriptClass } from "../../core/classes";
import { expr } from "../../core/locale/expr";
import { ET2TP, STP, TP } from "../../core/locale/exprCodes";
import { type ObjectItem, targetOf } from "../filters/ExprNode";
import { ConditionList } from "./ConditionList";
import type { ConditionModel } from "./ConditionModel";
import { updateList, walkOf } from "./walkLists";

/** Expression types that are allowed, by their code. */
export type AllowedTypes = Readonly<Record<number, boolean>>;

const PROMPTS: readonly number[] = [
  STP.PROMPT,
  STP.PROMPT_OBJECTS,
  STP.PROMPT_ELEMENTS,
  STP.PROMPT_EXPRESSION,
  STP.PROMPT_EXPRESSION_DRAFT,
];

/** The types and subtypes of the objects that such conditions can be based on; nothing when all are allowed. */
export function allowedTargetTypes(ets?: AllowedTypes | null): Set<number> | undefined {
  const types = Object.keys(ets ?? {}).filter((type) => ets![Number(type)]);
  if (!types.length) return undefined;
  return new Set([...PROMPTS, ...types.flatMap((type) => ET2TP[type] ?? [])]);
}

/** The objects that the condition may be based on. */
@scriptClass("zorvquib.rw.TargetList")
export class TargetList extends ConditionList {
  lastModel?: ConditionModel;
  targetsLastMod?: number | null;

  override init(props?: Props): void {
    super.init(props);
    walkOf(this).attachEventListener("updateTargets", this.id, "update");
  }

  /** The chosen object comes from the browser. A condition on these is complete. */
  tookBrowsed({ t }: ObjectItem): void {
    if (t === TP.FILTER || t === TP.REPORT || t === TP.PROMPT) walkOf(this).onOK?.();
  }

  update(): void {
    const { model, targets, targetsLastMod, ets } = walkOf(this);
    const chosen = targetOf(model);
    const isNew = model !== this.lastModel || targetsLastMod !== this.targetsLastMod;
    this.lastModel = model;
    this.targetsLastMod = targetsLastMod;
    if (!isNew) {
      updateList(this, undefined, chosen);
      return;
    }
    const allowed = allowedTargetTypes(ets);
    const shown = (targets ?? []).filter(({ t, st }) => !allowed || allowed.has(Number(t)) || allowed.has(Number(st)));
    // A condition may be on something that no new one is offered.
    if (chosen && !shown.some(({ did }) => did === chosen.did)) shown.push(chosen);
    updateList(this, expr.getSortedObjectsByTypeGroup(shown), chosen);
  }
}
