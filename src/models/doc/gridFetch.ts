/** A grid asks for the rows or columns that it doesn't hold yet. */
import { all } from "../../core/registry";
import type { RequestCallbacks, ServerError } from "../../host/request";
import { type DocumentAnswer, EnumRWUnitType, type GridFetch, type UnitNode } from "../document";
import { DataInterface } from "../grid/DataInterface";
import type { GridData } from "../gridData";
import type { DocSlices } from "./DocSlices";
import { type AnyNode, typeOf } from "./tree";

/** The first unit node below the given one, depth first. */
function findUnit(model: DocSlices, parent: AnyNode, isMeant: (node: UnitNode) => boolean): UnitNode | undefined {
  for (const node of model.getChildren(parent, true)) {
    const found = isMeant(node) ? node : findUnit(model, node, isMeant);
    if (found) return found;
  }
  return undefined;
}

/** Hands the grid what has arrived, or the failure: a grid that hears nothing waits for ever. */
export function gridFetchCallbacks(model: DocSlices, { xtabId, nodeKey, memo }: GridFetch): RequestCallbacks {
  const grid = () => all[xtabId];
  const { choices } = model;
  // Another version of the document may have come, with a grid of its own.
  const fail = (error: ServerError) => {
    if (model.choices === choices) grid()?.dataDownloadErr?.(error, memo);
  };
  const choice = model.choiceFor(nodeKey);
  const sorts = choices.sorts.get(nodeKey);
  const isGridGraph = (node: UnitNode) => typeOf(node.defn) === EnumRWUnitType.GRIDGRAPH;

  function success(answer: DocumentAnswer): void {
    if (!model.checkStatus(answer)) {
      fail(answer as ServerError);
      return;
    }
    // These rows are no longer those of the grid, or in its order.
    if (model.choiceFor(nodeKey) !== choice || choices.sorts.get(nodeKey) !== sorts) {
      fail({ noErrorMessage: true });
      return;
    }
    const { data, pukeys } = answer;
    // A page that shows the grid alone has no current layout, and its grid has an id of its own.
    const layoutKey = model.currlaykey || answer.currlaykey;
    const layout = data?.layouts?.find(({ k, loaded }) => (layoutKey ? k === layoutKey : loaded));
    const find = (isMeant: (node: UnitNode) => boolean) => layout && findUnit(model, layout, isMeant);
    const id = model.idInAnswer(xtabId);
    const node = find((one) => one.id === id) ?? find((one) => one.k === nodeKey && !isGridGraph(one));
    if (node) {
      DataInterface.inflateGridData(node.data as GridData);
      node.data.choice = choice;
      grid()?.dataDownloaded(node, memo);
    } else if (grid()?.hasRendered === false) {
      // People have gone on to another layout, and the server with them.
      fail({ noErrorMessage: true });
    } else fail({ message: `The answer holds no data for the grid ${nodeKey}.` });
    if (layout?.xtabStyles) model.tellStyles(layout);
    // The grid may have found out only now that everything has changed.
    if (memo?.recalculating) updateGraph(find);
    const others = Object.entries(model.getTargetDefn(pukeys) ?? {}).filter(([key]) => key !== nodeKey);
    if (others.length) model.partialUpdate(data, Object.fromEntries(others));
  }

  /** The graph that shows the same data follows. */
  function updateGraph(find: (isMeant: (node: UnitNode) => boolean) => UnitNode | undefined): void {
    if (typeOf(model.getLayoutUnitDefn(nodeKey)) !== EnumRWUnitType.GRIDGRAPH) return;
    const unit = grid()?.parent;
    const graph = unit?.getGraphWidget?.();
    const node = graph && find(({ id }) => id === graph.id);
    if (node) unit.updateGraph?.(node);
  }

  return { success, failure: fail, canceled: () => fail({ noErrorMessage: true }) };
}
