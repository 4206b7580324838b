/** What a right click on an area of a document's graph offers: links, drills, sorting, the filter. */
import { plainPixel } from "../../core/density";
import { resolveFeature } from "../../core/loader";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import { SimpleXHR } from "../../host/web/SimpleXHR";
import { MenuConfig } from "../../ui/menus/MenuConfig";
import { dom, type Point } from "../../widgets/dom";
import type { GraphArea } from "./areas";
import type { DocXtabGraph } from "./DocXtabGraph";

/** Bit of the graph's actions. */
const SORT = 8;
const GRAPH_VIEW = 2;
/** Pixels that a long menu leaves free, and the most that one of the server's takes. */
const FREE = 50 * plainPixel();
const MOST = 350 * plainPixel();

/** An entry of the drills that the server finds for the unit when they are asked for. */
interface DemandItem {
  n: string;
  k?: string;
  within?: boolean;
  subMenuIndices?: string;
  idx?: number;
}

const submenu = (props: object): MenuConfig =>
  new MenuConfig({ isHostedWithin: false, menuCssClass: "drill", ...props });

function post(params: object, success: (answer: any) => void, isAsync = true): void {
  // What can't be fetched is left out of the menu.
  const callbacks = { success, failure: () => {} };
  new SimpleXHR({ async: isAsync }).request("POST", page.zorvConfig?.["taskURL"], callbacks, params);
}

/** The server's drills for the unit. The menu waits for them. */
function findDemandItems(graph: DocXtabGraph): { n: string; items: DemandItem[] }[] {
  const unit = graph.model?.xtab;
  if (!unit) return [];
  if (!unit.onDemandDrillItems) {
    const state = page.zorvApp.docModel?.bs ?? graph.docModel.bs;
    const params = {
      taskId: "RWOnDemandDrill",
      styleName: "OndemandDrillContextMenusStyle",
      viewMode: 2,
      docGridKey: unit.k,
      rwb: state,
    };
    post(
      params,
      ({ menuItems = [], dynamicMenus = [] }) => {
        unit.onDemandDrillItems = menuItems;
        unit.onDemandDrillDynamicItems = dynamicMenus[0]?.items ?? [];
      },
      false,
    );
  }
  const items: DemandItem[] = unit.onDemandDrillItems ?? [];
  return (unit.onDemandDrillDynamicItems ?? []).map((entry: DemandItem) => {
    const { n, subMenuIndices } = items[entry.idx!] ?? entry;
    const indices: number[] = subMenuIndices ? JSON.parse(subMenuIndices) : [];
    return { n, items: indices.flatMap((index) => items[index] ?? []) };
  });
}

/** Circles are drilled at their middle. */
function drillPoint({ shape, coords }: GraphArea, point: Point, event: MouseEvent): Point {
  if (shape === "circle") {
    const [x, y] = coords.split(",").map(Math.trunc as (value: any) => number);
    return { x: x!, y: y! };
  }
  return shape === "rect" || shape === "poly" ? point : { x: event.offsetX, y: event.offsetY };
}

function addLinks(menu: MenuConfig, graph: DocXtabGraph, area: GraphArea, { x, y }: Point): void {
  const follow = (map: number, index: number) => {
    const { docModel, k: nodeKey, sliceId: sliceID } = graph;
    const params = { taskId: "getElementFromGraph", msgID: docModel.mid, nodeKey, sliceID, x, y };
    post(params, ({ els }) => {
      const action = graph.model.getLinkActionImpl({ els, mix: map }, area, index);
      if (action) graph.controller.onLink(graph, action);
    });
  };
  menu.addPopupMenuItem(desc(5752, "Links"), graph.id, () => {
    const links = submenu({ menuCssClass: "" });
    area.lm!.forEach((map, at) => {
      map.links?.forEach(({ n, url, target }, index) => {
        links.addMenuItem(n || url || target?.n || target?.did, "", () => follow(at, index));
      });
    });
    return links;
  });
}

function addDrills(menu: MenuConfig, graph: DocXtabGraph, area: GraphArea, { x, y }: Point): void {
  const onDemand = findDemandItems(graph);
  const paths = area.dp ?? [];
  if (!paths.length && !onDemand.length) return;
  const drill = (n: string, drillPathKey: string | undefined, isWithin: boolean | undefined) => {
    const { height, width } = graph.getFormats() ?? {};
    const [graphHeight, graphWidth] = [height, width].map((size) => Number.parseInt(size, 10));
    const request = { displayType: GRAPH_VIEW, drillPathKey, x, y, graphHeight, graphWidth, n, isWithin };
    graph.controller.onDrillGraph(graph, request, {});
  };
  menu.addPopupMenuItem(desc(145, "Drill"), graph.id, () => {
    const drills = submenu({ supportsScroll: true, maxHeight: dom.windowDim().h - FREE });
    for (const { n, key, dwi } of paths) drills.addMenuItem(n, "", () => drill(n, key, dwi));
    for (const { n, items } of onDemand) {
      drills.addPopupMenuItem(n, graph.id, () => {
        const further = submenu({ supportsScroll: true, maxHeight: MOST });
        for (const item of items) {
          further.addMenuItem(item.n, "", () => {
            drill(item.n, item.k, item.within);
            // The next menu asks anew: the drill has changed what there is.
            graph.model.xtab.onDemandDrillItems = graph.model.xtab.onDemandDrillDynamicItems = undefined;
          });
        }
        return further;
      });
    }
    return drills;
  });
}

/** `point` is the pointer's place on the graph. */
export function graphMenu(graph: DocXtabGraph, area: GraphArea, event: MouseEvent, point: Point): MenuConfig {
  const { controller } = graph;
  const position = { x: event.pageX, y: event.pageY };
  const menu = new MenuConfig({ isHostedWithin: false, hostId: graph.id, position });
  if (area.lm?.length) addLinks(menu, graph, area, point);
  addDrills(menu, graph, area, drillPoint(area, point, event));
  if (Number(graph.node?.data?.actions) & SORT) {
    menu.addMenuItem(desc(6089, "Sort graph"), "", () => controller.onGetAdvSortData(graph, 1, -1));
  }
  if (resolveFeature("use-view-filter-editor")) {
    menu.addMenuItem(desc(3938, "edit view filter..."), "", () => controller.onShowFilterEditor(graph));
  }
  return menu;
}
