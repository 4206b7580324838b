/**
 * Units whose data is older than what people have chosen or stored. An answer brings what shows: the panels around the
 * others remember their keys (`dirtyKeys` of the definition), and ask for them when they show. A unit without a widget that
 * could tell them is found in the document's data: charts know nothing of panels, and what nobody has scrolled to yet has no
 * widget.
 */
import { EnumRWUnitType } from "../document";
import type { DocUnits } from "./DocUnits";
import { childrenOf, pathFrom, typeOf } from "./tree";

export function setDirty(model: DocUnits, key: string, isDirty: boolean): void {
  const widget = model.getUnitInstance(key, 1);
  if (widget?.setDirty) {
    widget.setDirty(isDirty);
    return;
  }
  for (const k of pathFrom(key, model.getLayoutDataNode(model.currlaykey))) {
    const defn = model.getLayoutUnitDefn(k);
    if (typeOf(defn) !== EnumRWUnitType.PANEL) continue;
    const { [key]: _former, ...others } = defn!.dirtyKeys ?? {};
    const keys = isDirty ? { ...others, [key]: true } : others;
    if (Object.keys(keys).length) defn!.dirtyKeys = keys;
    else delete defn!.dirtyKeys;
  }
}

/** The panels of a stack that the answer has left out. */
export function setDirtyPanels(model: DocUnits, key: string): void {
  const widget = model.getUnitInstance(key, 1);
  if (widget?.setDirtyChildren) {
    widget.setDirtyChildren();
    return;
  }
  const stack = model.getLayoutDataCache(model.currlaykey)?.[model.getWidgetId({ k: key, wid: 1 })]?.data;
  for (const { k } of childrenOf(stack) ?? []) if (k !== stack!["selKey"]) setDirty(model, k, true);
}
