/** Tells the phone app where a map stands: it lays its own map over the page. */
import { pixelsOf } from "../../_ContainsDocObjects";
import { DocInfoWindow } from "../../DocInfoWindow";
import { DocSection } from "../../layouts/DocSection";
import { DocSubsection } from "../../layouts/DocSubsection";
import { MobileDocLayoutViewer } from "../../layouts/MobileDocLayoutViewer";

type Formats = Record<string, any>;

const formatsOf = (widget: any): Formats | undefined => widget.getFormats?.() ?? widget.defn?.fmts;

/** Nearest first. */
export function ancestorsOf(widget: any): any[] {
  const found: any[] = [];
  for (let at = widget.parent; at; at = at.parent) found.push(at);
  return found;
}

function describe(ancestor: any): Formats {
  const record: Formats = { ...formatsOf(ancestor), id: ancestor.id };
  if (ancestor instanceof MobileDocLayoutViewer) {
    delete record["width"];
    delete record["height"];
  } else if (ancestor instanceof DocSection && ancestor.domNode?.offsetTop) {
    record["top"] = `${ancestor.domNode.offsetTop}px`;
  } else if (ancestor instanceof DocInfoWindow && ancestor.infoNode) {
    record["top"] = `${ancestor.infoNode.offsetTop}px`;
    record["left"] = `${ancestor.infoNode.offsetLeft}px`;
  }
  if (ancestor._scroller) record["scroller"] = true;
  return record;
}

/** The formats of the map and of all around it, the outermost first. */
export const viewTreeOf = (map: any): Formats[] => [...ancestorsOf(map).map(describe).reverse(), { ...formatsOf(map) }];

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
  z: number;
}

/** Where a unit stands among its neighbours. One with a title fills the lower part of its frame. */
function boxOf(formats: Formats): Box {
  const size = (value: unknown) => pixelsOf(value) || 0;
  const { p_fmts: frame, left, top, width, height, "z-index": z } = formats;
  const own = { width: size(width), height: size(height) };
  if (!frame) return { ...own, left: size(left), top: size(top), z: size(z) };
  return {
    ...own,
    left: size(frame.left),
    top: size(frame.top) + size(frame.height) - own.height,
    z: size(frame["z-index"]),
  };
}

function overlaps(map: Box, other: Box): boolean {
  const meets = (start: "left" | "top", size: "width" | "height") =>
    (other[start] >= map[start] && other[start] < map[start] + map[size]) ||
    (map[start] > other[start] && map[start] < other[start] + other[size]);
  return map.z <= other.z && meets("left", "width") && meets("top", "height");
}

/** Whether another unit of the document lies over the map. */
export function isCovered(map: any): boolean {
  const box = boxOf(formatsOf(map) ?? {});
  for (let at = map; at.parent; at = at.parent) {
    for (const other of at.parent.children ?? []) {
      const formats = other !== at && formatsOf(other);
      if (formats && overlaps(box, boxOf(formats))) return true;
    }
    if (at.parent instanceof DocSubsection || at.parent instanceof DocInfoWindow) return false;
  }
  return false;
}
