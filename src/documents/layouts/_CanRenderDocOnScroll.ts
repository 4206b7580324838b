/**
 * Renders a layout as one scrolls: first the boxes of sections and subsections down to the end of the visible area, then
 * the units inside it. Both go on from frame to frame, a slice at a time, so that the page keeps following the finger.
 */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { resolveFeature } from "../../core/loader";
import { all } from "../../core/registry";
import { err } from "../../core/root";
import type { UnitNode } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import type { _HasBuilder } from "../../widgets/_HasBuilder";
import type { Container } from "../../widgets/Container";
import { pixelsOf } from "../_ContainsDocObjects";
import { type Row, rowsOf } from "./rows";

/** Milliseconds of a frame that rendering may take while the page scrolls. */
const SLICE = 3;
/** Names of the pending work. */
const BOXES = "renderBoxes";
const UNITS = "renderUnits";

/** What the scroll box shows of the layout. */
interface Area {
  top: number;
  left: number;
  right: number;
  bottom: number;
}

const EVERYTHING: Area = { top: -Infinity, left: -Infinity, right: Infinity, bottom: Infinity };

/** A place in a layout that other heights don't move: a part, and the share of it that is above. */
export interface PartPlace {
  part: string;
  share: number;
  /** The share of the whole layout that is above. It holds at the top, and where the part has gone. */
  ofAll: number;
}

/** The parts of an owner with a scroll box. */
interface ScrollboxOwner extends Area {
  scrollInterval: number;
  [member: string]: any;
}

function findScrollboxOwner(from: any): ScrollboxOwner | undefined {
  for (let at = from; at; at = at.parent) {
    if (at.scrollboxNode && at.connectScrollbox && (at.scrollboxHeightFixed || at.scrollboxWidthFixed)) return at;
  }
  return undefined;
}

/** The child that is the widget with that id, or the frame around it. */
function childOf(container: any, id: string): any {
  let at = all[id];
  while (at && at.parent !== container) at = at.parent;
  return at;
}

/** Ranges that touch meet. A unit without a size reaches as far as the layout does. */
const meets = (start: number, size: unknown, from: number, to: number): boolean =>
  start <= to && !(start + pixelsOf(size) < from);

function isInArea({ defn }: UnitNode, x: number, y: number, area: Area): boolean {
  const { p_fmts, ...own } = defn?.fmts ?? {};
  const { top, left, height, width } = p_fmts ?? own;
  return (
    meets(y + (pixelsOf(top) || 0), height, area.top, area.bottom) &&
    meets(x + (pixelsOf(left) || 0), width, area.left, area.right)
  );
}

export const _CanRenderDocOnScroll = defineMixin(
  "zorvquib._CanRenderDocOnScroll",
  <S extends Class<Container & Mixed<typeof _HasBuilder>>>(Super: S) =>
    class extends Super {
      declare model: AnyDocModel;
      declare node: UnitNode;
      /** Everything is rendered at once without it. */
      renderMode?: "scroll" = "scroll";
      /** Pixels below the visible area that are rendered ahead once the user has begun to scroll. */
      scrollBuffer = 0;
      useScrollBuffer = false;
      /** The widget around the layout that scrolls it. */
      scrollboxOwner?: ScrollboxOwner;
      /** Boxes or units are being rendered, or are about to be. */
      renderingSubsections = false;
      numChildren = 0;
      numChildrenRendered = 0;
      rows: Row[] = [];
      /** Id of a section → its subsections; id of a subsection → its units that are not rendered yet. */
      declare _nodes: Map<string, UnitNode[]>;
      /** Ids of what could not be rendered. */
      declare _failed: Set<string>;
      /** Counts what has been rendered, or has failed: a slice that is over must have done something. */
      _work = 0;

      /** The nodes of the sections. */
      getSections(): UnitNode[] {
        return this.model.getChildren(this.node, false);
      }

      /** Gives a section its place. */
      placeSection(_section: any, _row: Row): void {}

      override preBuildRendering(): boolean | void {
        this._nodes = new Map();
        this._failed = new Set();
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        this.scrollboxOwner = this.renderMode && findScrollboxOwner(this);
        if (!this.scrollboxOwner) return super.postBuildRendering();
        this.renderChildren();
        return true;
      }

      override childRenderOnAddCheck(children: any[]): void {
        if (!this.scrollboxOwner) super.childRenderOnAddCheck(children);
      }

      override renderChildren(): void {
        const sections = this.getSections();
        this.rows = rowsOf(sections);
        const owner = this.scrollboxOwner;
        if (owner) {
          this.numChildren = sections.length;
          this.numChildrenRendered = 0;
          owner["connectScrollbox"](this);
          this.renderBoxes();
        } else {
          for (const child of this.children ?? []) {
            this.placeSection(child, this.rows.find((row) => row.sections.some(({ id }) => id === child.id))!);
          }
          super.renderChildren();
          this.resizeOrReposition();
        }
      }

      override unrender(keepDom?: boolean): void {
        this.scrollboxOwner?.["disconnectScrollbox"](this);
        this.scrollboxOwner = undefined;
        this.renderingSubsections = false;
        super.unrender(keepDom);
      }

      resizeOrReposition(): void {}

      /** The scroll box shows another part of the layout. What is under way goes on with that part. */
      _onscroll(): void {
        this.useScrollBuffer = true;
        if (!this.renderingSubsections) this.renderBoxes(performance.now());
      }

      /** The height of all rows, or of what is above that place. */
      measureRows(place?: PartPlace): number {
        let total = 0;
        for (const [part, height] of this.measureParts()) {
          if (place?.ofAll && part === place.part) return total + place.share * height;
          total += height;
        }
        return total * (place?.ofAll ?? 1);
      }

      /**
       * The heights of all that stands below each other, by the id of its first subsection. What isn't rendered yet counts
       * with the height of its formats.
       */
      private measureParts(): Map<string, number> {
        const heights = new Map<string, number>();
        for (const { sections, isHorizontal } of this.rows) {
          let part: string | undefined;
          for (const section of sections) {
            for (const { id, defn } of this.nodesOf(section)) {
              const subsection = all[id];
              const own = subsection?.hasRendered ? subsection.getHeight() : pixelsOf(defn?.fmts?.["height"]) || 0;
              part = isHorizontal ? (part ?? id) : id;
              heights.set(part, Math.max(heights.get(part) ?? 0, own));
            }
          }
        }
        return heights;
      }

      /** What stands that far down, and the share of it that is above. */
      findPart(y: number): PartPlace | undefined {
        let found: PartPlace | undefined;
        let top = 0;
        for (const [part, height] of this.measureParts()) {
          if (height && (!found || top <= y)) found = { part, share: (y - top) / height, ofAll: 0 };
          top += height;
        }
        if (found) found.ofAll = y / top;
        return found;
      }

      showRenderStatus(isShown: boolean): void {
        const { numChildren, numChildrenRendered, parent } = this;
        if (!parent?.showStatus) return;
        const text = `*Rendering section ${numChildrenRendered} of ${numChildren}.*`;
        parent.showStatus(isShown, text, Math.floor((100 * numChildrenRendered) / numChildren));
      }

      /** Renders the boxes down to the end of the visible area: at once, or in slices when a scroll has begun at that time. */
      renderBoxes(scrollStart?: number): void {
        const { scrollInterval } = this.scrollboxOwner!;
        const now = performance.now();
        this.renderingSubsections = true;
        if (!this.walk(false, scrollStart === undefined ? Number.POSITIVE_INFINITY : now + SLICE)) {
          // A short wait needs no notice.
          if (now - scrollStart! > scrollInterval) this.showRenderStatus(true);
          this.later(() => this.renderBoxes(scrollStart), { after: "frame", name: BOXES });
          return;
        }
        this.showRenderStatus(false);
        if (scrollStart === undefined) this.renderCtrlsInViewport();
        else this.later(() => this.renderCtrlsInViewport(SLICE), { after: scrollInterval + 1, name: UNITS });
      }

      /** Renders the units of the visible area, in slices of that many milliseconds when they are given. */
      renderCtrlsInViewport(slice = Number.POSITIVE_INFINITY): void {
        if (!this.scrollboxOwner) return;
        if (!this.walk(true, performance.now() + slice)) {
          this.later(() => this.renderCtrlsInViewport(slice), { after: "frame", name: UNITS });
          return;
        }
        this.renderingSubsections = false;
        this.resizeOrReposition();
        this.raiseEvent({ name: "afterScroll" });
      }

      private getArea(): Area {
        if (resolveFeature("ignore-incremental-rendering")) return EVERYTHING;
        const owner = this.scrollboxOwner!;
        const bottom = owner["scrollboxBottom"] + 1 + (this.useScrollBuffer ? this.scrollBuffer : 0);
        return { top: owner["scrollboxTop"], left: owner["scrollboxLeft"], right: owner["scrollboxRight"], bottom };
      }

      /**
       * Goes through the subsections from the top of the layout to the end of the visible area. Renders their boxes, and the
       * units inside them: the layout may have been scrolled on since its boxes were made. False when time has run out before
       * the end.
       */
      private walk(rendersUnits: boolean, deadline: number): boolean {
        const area = this.getArea();
        const windowHeight = area.bottom - area.top;
        const workBefore = this._work;
        let y = 0;
        for (const row of this.rows) {
          if (y > area.bottom) return true;
          const { isHorizontal } = row;
          let x = 0;
          let height = 0;
          for (const sectionNode of row.sections) {
            // Rows that were left behind need their height only, which is that of their first section.
            if (x > area.right || (x > 0 && y + windowHeight < area.top)) break;
            const section = this.obtain(this, sectionNode, row);
            if (!section) continue;
            for (const node of this.nodesOf(sectionNode)) {
              const top = isHorizontal ? y : y + height;
              if (top > area.bottom) return true;
              if (x > area.right) break;
              const subsection = this.obtain(section, node);
              if (!subsection) continue;
              if (rendersUnits) this.renderUnits(subsection, node, x, top, area, deadline);
              const own = subsection.getHeight();
              if (isHorizontal) x += subsection.getWidth();
              height = isHorizontal ? Math.max(height, own) : height + own;
              if (this._work > workBefore && performance.now() >= deadline) return false;
            }
          }
          y += height;
        }
        return true;
      }

      /** The subsections of a section. */
      nodesOf(section: UnitNode): UnitNode[] {
        let nodes = this._nodes.get(section.id);
        if (!nodes) this._nodes.set(section.id, (nodes = this.model.getChildren(section, false) as UnitNode[]));
        return nodes;
      }

      /** Renders the subsection's units that meet the visible area, until time has run out. */
      private renderUnits(subsection: any, { id }: UnitNode, x: number, y: number, area: Area, deadline: number): void {
        let waiting = this._nodes.get(id);
        if (!waiting) this._nodes.set(id, (waiting = subsection.getChildren() as UnitNode[]));
        if (!waiting.length || y + subsection.getHeight() < area.top || x + subsection.getWidth() < area.left) return;
        const rendered: any[] = [];
        const left: UnitNode[] = [];
        let isInTime = true;
        for (const node of waiting) {
          if (!isInTime || !isInArea(node, x, y, area)) {
            left.push(node);
            continue;
          }
          const unit = this.obtain(subsection, node);
          if (unit) rendered.push(unit);
          isInTime = performance.now() < deadline;
        }
        this._nodes.set(id, left);
        if (rendered.length) subsection.performCanGrowCanShrink(rendered, true);
      }

      /** Renders all units of a subsection: people go on from field to field. */
      renderRest(subsection: any): void {
        if (!this._nodes.get(subsection.id)?.length) return;
        this.renderUnits(subsection, subsection, 0, 0, EVERYTHING, Number.POSITIVE_INFINITY);
        this.renderCtrlsInViewport();
      }

      /** The rendered child for a node: it is built and rendered when it isn't there. */
      private obtain(container: any, node: UnitNode, row?: Row): any {
        const held = childOf(container, node.id);
        if (held?.hasRendered) return held;
        if (this._failed.has(node.id)) return undefined;
        this._work++;
        try {
          return this.renderNode(container, node, held, row);
        } catch (error) {
          // The rest of the document shows without it.
          this._failed.add(node.id);
          if (this._failed.size === 1) err(error as Error);
          else console.error((error as Error).stack);
          const broken = childOf(container, node.id);
          if (broken) container.removeAndDestroyChild(broken);
          else all[node.id]?.destroy();
          return undefined;
        }
      }

      private renderNode(container: any, node: UnitNode, held: any, row?: Row): any {
        // An answer of the server may have replaced the node since.
        const current = this.model.getLayoutDataCache(node.defn?._lkz)?.[node.id] ?? node;
        const child = held ?? container.addChildren(container.buildNodes([current]))[0];
        if (!child) return undefined;
        if (container === this) {
          this.placeSection(child, row!);
          this.numChildrenRendered++;
        }
        if (container === this || container.parent === this) child.renderMode = "scroll";
        child.render();
        return child;
      }
    },
);
