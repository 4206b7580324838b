/*
 * Builds the action records that describe changes to a document: selections, moves of units and
 * controls, datasets, properties and templates. Beside its data, an action may say what the answer
 * should bring: selectors to refresh under `partialUpdate`, nodes to fetch under
 * `partialRetrieval`, or `usePartialUpdate` "0". The `get` methods only return a record, while the
 * `add` methods put it into the caller's Update. The shared state is the pair of undo section
 * keys, made on the first move to UNDO_KEY and reused by later ones until that request fails or is
 * canceled.
 */
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import type { ManipulationAction } from "../doc/service";
import { nodeKeyOf, typeOf } from "../doc/tree";
import { EnumRWUnitType, type SelectionEvent } from "../document";
import { type AnyUnit, DocRequests } from "./DocRequests";
import { RetrievalKeysConfig, type UnitFilter } from "./RetrievalKeysConfig";
import type { Update } from "./Update";

/** Joins the selector keys that one control key or one graph names. */
const CONTROL_SEPARATOR = "\u001F";
/**
 * Divides the parts of a key context, and also the selector keys handed to
 * getGraphSelectionAction.
 */
const SEPARATOR = "\u001E";
/** The target of a selector that is moved out of the document and can be brought back. */
export const UNDO_KEY = "undo";

/**
 * The casts to `string[]` at the ensureArray calls only satisfy the type checker; a single string
 * or null still reaches it at run time.
 */
type Keys = string | readonly string[] | null;
/** Where a copy of a unit, or the unit itself, goes. */
export interface Destination {
  /**
   * Wins over `parentKey` when both are set; an empty string counts as not set.
   */
  layoutKey?: string;
  /**
   * Sent only together with `layoutKey`.
   */
  analysisSectionType?: unknown;
  parentKey?: string;
}

/** Whether it is set; an absent one stays absent. */
const flag = (value: unknown): boolean | undefined => (value === undefined ? undefined : !!value);
/**
 * The control key is the third part, so a context of "a", "b" and "c" gives "c". A missing or
 * shorter context gives undefined, which `refreshing` drops.
 */
const controlKeyOf = (keyContext: unknown): string | undefined => String(keyContext ?? "").split(SEPARATOR)[2];

// What an action says about the answer
const WITHOUT_PARTIAL_UPDATE = { usePartialUpdate: "0" };
/**
 * Blank keys are dropped, which matters because splitting an empty string yields one empty key.
 * With no key left the hint is still present, with an empty list.
 */
const refreshing = (...selectors: (string | undefined)[]) => ({
  partialUpdate: { selectors: selectors.filter(Boolean) },
});
/**
 * Shares the property `partialRetrieval` with `retrievingAll`, so spreading both into one action
 * would keep only the later one. It can be combined with `refreshing`, which fills another
 * property.
 */
export const retrieving = (node: string | undefined, filter?: Partial<UnitFilter> | null) => ({
  partialRetrieval: new RetrievalKeysConfig().addNode(node, filter),
});
/**
 * Takes several nodes but no filter. Blank keys are dropped and duplicates stay.
 */
const retrievingAll = (nodes?: Keys, ...more: (string | undefined)[]) => ({
  partialRetrieval: { nodes: [...array.ensureArray(nodes as string[]), ...more].filter(Boolean) },
});

/** The part of the document's data service that describes changes: each operation answers one action. */
export abstract class DocActions extends DocRequests {
  /** Keys of the section that holds the selectors moved away; it is made when the first one is. */
  undoSectionKey?: string;
  /**
   * Set in the same step as `undoSectionKey`, from the next key the model gives.
   */
  undoFGKey?: string;

  getNodeKeyFromKeyContext(keyContext: unknown): string | undefined {
    return nodeKeyOf(keyContext);
  }

  // Selections

  getSelectorElementsAction(event: SelectionEvent): ManipulationAction {
    const { ck, ctlKey, eid, isDocVis, include, tks, disablePU, ignoreTargetData } = event;
    // One control key may name several selectors: the action sends it whole, while the refresh
    // hint lists each part.
    const keys = ctlKey?.split(CONTROL_SEPARATOR) ?? [];
    // `include` has three states here: true, false, or undefined when the event doesn't say. For
    // the hint, `disablePU` is tested first, then `ignoreTargetData`, which fetches the whole node
    // in place of refreshing selectors.
    return {
      act: "setSelectorElements",
      keyContext: ck,
      ctlKey,
      elemList: string.decodeHtmlString(eid),
      isVisualization: !!isDocVis,
      include: flag(include),
      ...(tks && { tks }),
      ...(disablePU ? WITHOUT_PARTIAL_UPDATE : ignoreTargetData ? retrieving(nodeKeyOf(ck)) : refreshing(...keys)),
    };
  }

  getSelectorFromGMAction(event: SelectionEvent): ManipulationAction {
    const { ck: keyContext, ctlKey, include } = event;
    const selector = { keyContext, ctlKey, include: flag(include) };
    // `act` must follow the spread, or the action would stay a "keepOnlyGM". The selected objects
    // and the hint for the answer come from that filter action unchanged.
    return { ...this.getGMViewFilterAction(event), act: "setSelectorFromGM", ...selector };
  }

  /**
   * `ctlKey` isn't sent as a field of the action; it only names the selector to refresh, and is
   * taken whole, not split.
   */
  getGMViewFilterAction(event: SelectionEvent): ManipulationAction {
    const { ctlKey, keepOnly, selectorObjects, isDocVis, tks, disablePU } = event;
    return {
      act: "keepOnlyGM",
      selectorObjects,
      isVisualization: !!isDocVis,
      keepOnly,
      ...(tks && { tks }),
      ...(disablePU ? WITHOUT_PARTIAL_UPDATE : refreshing(ctlKey)),
    };
  }

  getSelectorExpressionAction(event: SelectionEvent): ManipulationAction {
    // `ck` goes out as the key context, while `ckey` serves only the refresh hint. Constants are
    // tested against null so that 0 or an empty string is still sent, and the data type goes along
    // only with them.
    const { ck, ckey, type, srcid, srct, f, ft, include, qt, unset, changeQual, cs, dtp, fid, disablePU } = event;
    return {
      act: "setSelectorExpression",
      keyContext: ck,
      ctlType: type,
      objId: srcid,
      objType: srct,
      expFunction: f,
      expFunctionType: ft,
      include: flag(include),
      qt,
      unset: !!unset,
      ...(changeQual && { changeQual }),
      ...(cs != null && { expConstants: cs, dataType: dtp }),
      ...(fid && { fid }),
      ...(disablePU ? WITHOUT_PARTIAL_UPDATE : refreshing(ckey)),
    };
  }

  getSelectorIncludeAction({ ck, ckey, type, include, disablePU }: SelectionEvent): ManipulationAction {
    return {
      act: "setSelectorInclude",
      keyContext: ck,
      ctlKey: ckey,
      ctlType: type,
      include,
      ...(disablePU ? WITHOUT_PARTIAL_UPDATE : refreshing(ckey)),
    };
  }

  getSelectorShowAllAction({ ck, ckey, type, showAll, disablePU }: SelectionEvent): ManipulationAction {
    const selector = { keyContext: ck, ctlKey: ckey, ctlType: type };
    // Fetches the node again where the neighbouring selector actions refresh the selector by its
    // key.
    const hints = disablePU ? WITHOUT_PARTIAL_UPDATE : retrieving(nodeKeyOf(ck));
    return { act: "setSelectorShowAll", ...selector, showAll, ...hints };
  }

  getUnsetSelectorAction({ ck, ckey, type, disablePU, ignoreTargetData }: SelectionEvent): ManipulationAction {
    const selector = { keyContext: ck, ctlKey: ckey, ctlType: type };
    return {
      act: "unsetSelector",
      ...selector,
      ...(disablePU ? WITHOUT_PARTIAL_UPDATE : ignoreTargetData ? retrieving(nodeKeyOf(ck)) : refreshing(ckey)),
    };
  }

  /**
   * An absent `include` counts as true here; only an explicit false excludes. The other selection
   * actions leave it undefined.
   */
  getMultiUnitSelectorAction({ ck, ctlKey, include, selections, disablePU }: SelectionEvent): ManipulationAction {
    return {
      act: "multiUnitSelection",
      keyContext: ck,
      include: include !== false,
      sels: selections,
      ...(disablePU ? WITHOUT_PARTIAL_UPDATE : refreshing(ctlKey)),
    };
  }

  /** `x` and `y` are where the graph was touched, in pixels of the page. */
  getGraphSelectionAction(
    nodeKey: string | undefined,
    selectorKeys: string | undefined,
    sliceID: unknown,
    x = 0,
    y = 0,
    noPartialUpdate?: boolean,
  ): ManipulationAction {
    // Page pixels are divided by the zoom to get document coordinates: 150 at a zoom of 1.5
    // becomes 100. A missing, zero or non-numeric factor falls back to 1, which avoids dividing by
    // zero.
    const zoom = Number(this.model.getCurrentLayoutDef?.()?.dzf) || 1;
    const keys = selectorKeys?.split(SEPARATOR) ?? [];
    return {
      act: "graphSelector",
      nodeKey,
      sliceID,
      x: Math.round(x / zoom),
      y: Math.round(y / zoom),
      ...(noPartialUpdate ? WITHOUT_PARTIAL_UPDATE : refreshing(...keys)),
    };
  }

  /** Has the server calculate with the edits that the request takes along. */
  getUpdateTransactionAction({ ctlKey }: SelectionEvent = {}): ManipulationAction {
    // Without a control key the action carries no hint at all, not an empty one.
    return { act: "updateTransaction", ...(ctlKey && refreshing(ctlKey)) };
  }

  // Places of units

  getMoveNodeAction({ k, defn }: AnyUnit, toKey: string, index?: number): ManipulationAction {
    // A negative type is raised to 0 before it is sent, as in describeMacroMove.
    return this.getMoveNodeActionUsingKey(k, Math.max(typeOf(defn), 0), toKey, index);
  }

  getMoveNodeActionUsingKey(unitKey: string, unitType: number, toKey: string, index?: number): ManipulationAction {
    return { act: "moveUnit", toKey, unitType, unitKey, index };
  }

  /**
   * A control is addressed by its key context, not by a unit key. Null or an empty string for
   * `nodeKeys` leaves the retrieval hint out, but an empty array still adds one.
   */
  getMoveControlAction(keyContext: string, toKey: string, nodeKeys?: Keys): ManipulationAction {
    const selector = { unitType: EnumRWUnitType.SELECTOR, keyContext };
    return { act: "moveUnit", toKey, ...selector, ...(nodeKeys && retrievingAll(nodeKeys)) };
  }

  addMoveControlAction(update: Update, keyContext: string, targetKey: string, nodeKeys?: Keys): void {
    // The section has to be added before the move, since the move names its key as the target.
    // addUndoSection sets that key at once, so a second move in the same update finds it and adds
    // no second section.
    if (targetKey === UNDO_KEY && !this.undoSectionKey) this.addUndoSection(update);
    const toKey = targetKey === UNDO_KEY ? this.undoSectionKey! : targetKey;
    update.addActions(this.getMoveControlAction(keyContext, toKey, nodeKeys));
  }

  /**
   * Fetches the node under `newKey`, where the copy will be; a move fetches the unit under the key
   * it already has.
   */
  getMacroCopyNodeAction(node: AnyUnit, destination: Destination, newKey: string): ManipulationAction {
    return { ...this.describeMacroMove(node, destination), act: "macroCopyUnit", newKey, ...retrieving(newKey) };
  }

  getMacroMoveNodeAction(node: AnyUnit, destination: Destination): ManipulationAction {
    return { ...this.describeMacroMove(node, destination), act: "macroMoveUnit", ...retrieving(node.k) };
  }

  // Controls

  getAddCtrlAction(
    parentKey: string,
    nodeKey: string,
    ctlKey: string,
    nodeKeys?: Keys,
    isUnitCondition?: unknown,
    unitType = -1,
    unitId = "",
    targetKeys?: Keys,
    controlType?: unknown,
  ): ManipulationAction {
    // Only a real number is accepted: 0 stays 0, but the string "2" becomes 1.
    const ctlType = typeof controlType === "number" ? controlType : 1;
    // The type goes out twice, as `ctlType` and `gpType`. A unit condition gets no selector
    // refresh, only the retrieval of nodes.
    return {
      act: "addControl",
      parentKey,
      nodeKey,
      ctlKey,
      isUC: !!isUnitCondition,
      unitType,
      unitId,
      targetKeys: array.ensureArray(targetKeys as string[]),
      ctlType,
      gpType: ctlType,
      ...retrievingAll(nodeKeys),
      ...(!isUnitCondition && refreshing(ctlKey)),
    };
  }

  getRemoveCtrlAction(key: string, nodeKeys?: Keys): ManipulationAction {
    return { act: "removeControl", key, ...refreshing(key), ...retrievingAll(nodeKeys) };
  }

  getSetCtrlSourceAction(keyContext: string, unitId: string, unitType: number): ManipulationAction {
    // Both hints are read from the one key context: the node to fetch and the control to refresh.
    const hints = { ...retrieving(nodeKeyOf(keyContext)), ...refreshing(controlKeyOf(keyContext)) };
    return { act: "setControlSource", keyContext, unitId, unitType, ...hints };
  }

  getAddCtrlTargetAction(
    keyContext: string,
    tgtKey: string,
    nodeKeys?: Keys,
    isNoUnitCondition?: unknown,
    noPartialUpdate?: unknown,
    ownNodeOnly?: unknown,
  ): ManipulationAction {
    // With `ownNodeOnly` the caller's nodes are ignored and just the node in the key context is
    // fetched. Note that `isUC` is the reverse of the argument, so leaving it out sends true,
    // whereas getAddCtrlAction sends false by default.
    const hints = this.describeTargetChange(keyContext, ownNodeOnly ? null : nodeKeys, noPartialUpdate);
    return { act: "addControlTarget", keyContext, tgtKey, isUC: !isNoUnitCondition, ...hints };
  }

  getRemoveCtrlTargetAction(
    keyContext: string,
    tgtKey: string,
    nodeKeys?: Keys,
    noPartialUpdate?: unknown,
  ): ManipulationAction {
    const hints = this.describeTargetChange(keyContext, nodeKeys, noPartialUpdate);
    return { act: "removeControlTarget", keyContext, tgtKey, ...hints };
  }

  /**
   * Unlike adding or removing a single target, this asks for no selector refresh and no nodes.
   */
  getClearCtrlTargetAction(keyContext: string): ManipulationAction {
    return { act: "clearControlTarget", keyContext };
  }

  getAddCtrlTargetDatasetAction(keyContext: string, tgtDid: string): ManipulationAction {
    return { act: "addControlTargetDataset", keyContext, tgtDid };
  }

  getRemoveCtrlTargetDatasetAction(keyContext: string, tgtDid: string): ManipulationAction {
    return { act: "removeControlTargetDataset", keyContext, tgtDid };
  }

  getClearCtrlTargetDatasetAction(keyContext: string): ManipulationAction {
    return { act: "clearControlTargetDataset", keyContext };
  }

  getChangeControlElementSource(keyContext: string, ctlElementSrc: unknown): ManipulationAction {
    return { act: "changeControlElementSource", keyContext, ctlElementSrc };
  }

  // Datasets and properties

  getSetAttributesJoinTypeAction(nodeKey: string, value: unknown): ManipulationAction {
    return { act: "setAttributesJoinType", nodeKey, value, ...retrieving(nodeKey) };
  }

  getSetMetricJoinTypeAction(
    nodeKey: string,
    unitId: string,
    dataType: unknown,
    unitType: number,
    value: unknown,
  ): ManipulationAction {
    return { act: "setMetricJoinType", nodeKey, unitId, dataType, unitType, value, ...retrieving(nodeKey) };
  }

  /**
   * `nodeKey` isn't added to the retrieved nodes; a caller that wants it back must list it in
   * `nodeKeys`.
   */
  getChangeFilteringAction(nodeKey: string, filterMode: unknown, isUC: unknown, nodeKeys?: Keys): ManipulationAction {
    return { act: "changeFiltering", nodeKey, filterMode, isUC, ...retrievingAll(nodeKeys) };
  }

  getSaveGraphPropertiesAction(nodeKey: string, properties: unknown): ManipulationAction {
    return { act: "saveGraphProperties", nodeKey, properties };
  }

  getAddDerivedMetricToDatasetAction(metric: Record<string, any>): ManipulationAction {
    // Only these fields are passed on, with `Ids` renamed to `newObjectIds`; anything else in the
    // metric is left out.
    const { dsid, formula, isTokenStream, name, Ids: newObjectIds, afb, sfb } = metric;
    return { act: "addDerivedMetricToDataset", dsid, formula, isTokenStream, name, newObjectIds, afb, sfb };
  }

  getEditDocUnitPropAction(change: Record<string, any>): ManipulationAction {
    const { dsid, formId, unitId, unitType, prop, value } = change;
    return { act: "editDocUnitProp", dsid, formId, unitId, unitType, prop, value };
  }

  /** `actions` on the template of one grid or graph; `filter` tells which parts of it come back. */
  getUpdateTemplateAction(
    nodeKey: string,
    actions: ManipulationAction | readonly ManipulationAction[],
    filter?: Partial<UnitFilter> | null,
  ): ManipulationAction {
    // Selectors are read only when a single action is given. An array has no such property, so a
    // list of actions yields no refresh hint, even if its members name selectors.
    const { selectors } = actions as ManipulationAction;
    return {
      act: "updateTemplate",
      keyContext: nodeKey,
      actions: array.ensureArray(actions),
      ...retrieving(nodeKey, filter),
      ...(selectors && refreshing(...selectors)),
    };
  }

  addUpdateTemplateAction(
    update: Update,
    nodeKey: string,
    actions: ManipulationAction | readonly ManipulationAction[],
  ): void {
    update.addActions(this.getUpdateTemplateAction(nodeKey, actions));
  }

  private describeMacroMove({ k, defn }: AnyUnit, { layoutKey, analysisSectionType, parentKey }: Destination) {
    const unit = { unitType: Math.max(typeOf(defn), 0), unitKey: k };
    return layoutKey ? { ...unit, toKey: layoutKey, analysisSectionType } : { ...unit, toKey: parentKey };
  }

  private describeTargetChange(keyContext: string, nodeKeys?: Keys, noPartialUpdate?: unknown) {
    // The node of the key context is appended after the caller's nodes. `noPartialUpdate` merely
    // omits the refresh hint here; it doesn't send `usePartialUpdate` "0".
    return {
      ...retrievingAll(nodeKeys, nodeKeyOf(keyContext)),
      ...(!noPartialUpdate && refreshing(controlKeyOf(keyContext))),
    };
  }

  private addUndoSection(update: Update): void {
    const [nodeKey, fgKey] = [this.model.getNextKey(), this.model.getNextKey()];
    // Kept before the request is answered, so that moves added meanwhile go to this same section.
    this.undoSectionKey = nodeKey;
    this.undoFGKey = fgKey;
    update.addActions({ act: "addUndoSection", cbKey: this.cbKey, nodeKey, fgKey });
    // The next move makes it again.
    const forget = () => {
      // The comparison protects a newer section: if a late failure arrives for key A after key B
      // was stored, B stays.
      if (this.undoSectionKey === nodeKey) this.undoSectionKey = undefined;
    };
    // Success needs no callback, because the key is already stored.
    update.addCallbacks({ failure: forget, canceled: forget });
  }
}
