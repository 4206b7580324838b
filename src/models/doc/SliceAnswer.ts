import { EnumReadystate } from "../../core/loader";
import { clone } from "../../core/util/clone";
import type { RequestCallbacks } from "../../host/request";
import {
  type DocumentAnswer,
  EnumRWUnitType,
  SELECTOR_STYLES,
  type SelectionEvent,
  type UnitDefinition,
  type UpdateIds,
} from "../document";
import { elementHelper, type SelectorElement } from "../elementIds";
import type { DocSlices } from "./DocSlices";
import { setDirty, setDirtyPanels } from "./dirtyUnits";
import { childrenOf, typeOf } from "./tree";

const { PANELSTACK, PANEL } = EnumRWUnitType;

type Targets = Record<string, UnitDefinition | undefined>;

/** One slice on its way: what the handlers of its request share. */
export class SliceAnswer {
  /** The units that follow, as the answer sees it. */
  targets: Targets | undefined;
  /** The units that the selection meant to change. */
  initialTargets: Targets | undefined;
  /** What the answer changed, once it has been taken over. */
  ids?: UpdateIds;

  constructor(
    private readonly model: DocSlices,
    readonly event: SelectionEvent,
  ) {
    this.targets = this.initialTargets = model.getTargetDefn(event.tks);
  }

  /** The handlers of the request. `apply` takes the answer over. One that brings whole layouts goes to their places itself. */
  callbacks(apply: (answer: DocumentAnswer) => void, isWhole = false): RequestCallbacks {
    const { model } = this;
    const targets = this.initialTargets;
    const setState = (state: number) => {
      const { disablePU } = this.event;
      const waiting = disablePU ? [model.getLayoutUnitDefn(model.currlaykey)] : Object.values(targets ?? {});
      for (const defn of waiting) defn?.set?.("readyState", state);
    };
    return {
      method: "slice",
      state: this,
      submission: () => setState(EnumReadystate.WAITING),
      success: (answer: DocumentAnswer) => {
        if (!model.checkStatus(answer)) return;
        if (this.event.disablePU || isWhole) apply(answer);
        else model.inLayoutOf(answer.data, () => apply(answer));
      },
      complete: () => setState(EnumReadystate.IDLE),
    };
  }

  /** The whole layout again, or the units that have changed. */
  takeOver(answer: DocumentAnswer): void {
    const { model, event } = this;
    if (event.disablePU) {
      model.loadLayout(answer, event.isUConDS, event.restoreIW);
      return;
    }
    if (answer.pukeys) this.targets = model.getTargetDefn(answer.pukeys);
    this.ids = model.updateDataCache(answer.data, this.targets, event.sid, answer.puFilters);
    for (const name of ["bs", "exopt", "dty"] as const) if (name in answer) model[name] = answer[name];
    model.tellPartialUpdate(answer.data, this.ids, event, { unloadCache: event.isUConDS });
  }

  /** Units that should have followed but weren't in the answer are out of date. */
  markStaleTargets(): void {
    const { model, ids, initialTargets } = this;
    for (const key in initialTargets) {
      if (!model.getUnitInstance(key, 1)) model.tellSecondaryData(key);
      if (ids && !ids.def[key]) setDirty(model, key, true);
      else if (typeOf(initialTargets[key]) === PANELSTACK) setDirtyPanels(model, key);
    }
  }

  /** A selector whose own data wasn't in the answer keeps what the user chose. */
  keepChoice(controlKey: string | undefined): void {
    const selector = controlKey && this.model.getUnitInstance(controlKey, 1);
    if (!selector || !this.ids || this.ids.upd[selector.id]) return;
    const list = selector.children?.[0];
    const indices: Record<string, unknown> = list?.selectedIndices ?? {};
    const { data } = selector.node;
    const style = Number(selector.style);
    if (style === SELECTOR_STYLES.TEXT_BOX) {
      data.vs = [...(list?.items ?? [])];
      return;
    }
    const chosen: SelectorElement[] =
      style === SELECTOR_STYLES.SEARCH_BOX
        ? (list?.items ?? []).map((item: SelectorElement) => clone(item))
        : Object.keys(indices).flatMap((index) => data.elms?.[index] ?? []);
    const everything = chosen.find(({ v }) => v === elementHelper.ELEM_ALL_ID);
    data.ces = everything ? [everything] : chosen;
    selector.selIdx = indices;
  }
}

/** The units that an answer has brought are up to date, but for the panels out of sight in them. */
export function markFresh(model: DocSlices, ids?: UpdateIds): void {
  const keys = Object.keys(ids?.def ?? {});
  for (const key of keys) setDirty(model, key, false);
  for (const key of keys) if (typeOf(model.getLayoutUnitDefn(key)) === PANELSTACK) setDirtyPanels(model, key);
}

/** Panels of the stacks that an answer has brought without them are still to be loaded, whatever the layout had of them before. */
export function markEmpty(model: DocSlices, ids?: UpdateIds): void {
  const { units = {} } = model.getCurrentLayoutDef() ?? {};
  const cache = model.getLayoutDataCache(model.currlaykey);
  for (const [key, defn] of Object.entries(units)) {
    const { pnk, l: isLoaded } = defn;
    if (!isLoaded || typeOf(defn) !== PANEL || !ids?.def[pnk]) continue;
    const panels = childrenOf(cache?.[model.getWidgetId({ k: pnk, wid: 1 })]?.data) ?? [];
    if (!childrenOf(panels.find(({ k }) => k === key))?.length) defn["l"] = false;
  }
}
