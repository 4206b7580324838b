/** The part of the document builder that puts layouts, sections and units together. */
import { type Class, DynamicClassFactory, defineMixin, type Props } from "../core/classes";
import { walk } from "../core/root";
import type { LayoutDefinition, UnitNode } from "../models/document";
import type { AnyDocModel } from "../models/ViewerDocModel";
import { ViewerDocXtabModel } from "../models/xtab/ViewerDocXtabModel";
import { dom } from "../widgets/dom";
import type { DocBuilder } from "./DocBuilder";
import { DocLayout } from "./layouts/DocLayout";
import { DocLayoutHoriz } from "./layouts/DocLayoutHoriz";
import type { DocLayoutViewer } from "./layouts/DocLayoutViewer";
import { DocSection, DocSectionHoriz } from "./layouts/DocSection";
import "./layouts/DocSubsection";
import { _MakesPortlets } from "./panels/_MakesPortlets";
import { type ClassMap, type ClassMapEntry, DOCUMENT_UNITS, findUnitClass } from "./unitClasses";
import { _HasDocLink } from "./units/links/_HasDocLink";

const hasLinks = (unit?: Props) => !!unit?.["dl"]?.items?.length;

/** The style texts that widgets have put into a definition. */
const isStyleCache = (name: string) => name.startsWith("css_cache");

/** The viewer around a layout has the same formats, and must not take over the texts that were made of them for the layout. */
function definitionForViewer(defn: LayoutDefinition): Props {
  const members = Object.entries(defn).filter(([name]) => !isStyleCache(name));
  return { ...Object.fromEntries(members), fmts: { ...defn["fmts"] } };
}

export const _IsCorvantDocBuilder = defineMixin(
  "zorvquib.rw._IsCorvantDocBuilder",
  <S extends Class<DocBuilder>>(Super: S) =>
    class extends _MakesPortlets(Super) {
      getLayoutViewerClass(_node: UnitNode): Class<DocLayoutViewer> {
        this.throwAbstractMethodError("getLayoutViewerClass");
      }
      /** What turns a unit into a link. */
      getLinkDrillMixins(): any[] {
        this.throwAbstractMethodError("getLinkDrillMixins");
      }

      override createClassMap(): ClassMap {
        return { ...super.createClassMap(), ...DOCUMENT_UNITS };
      }

      override newXtabModel(props: Props): any {
        return new ViewerDocXtabModel(props);
      }

      /** The layout inside its viewer, with the headers and footers that don't scroll. */
      newLayout(model: AnyDocModel, node: UnitNode): any {
        const { data, id, k } = node;
        const defn = node.defn as LayoutDefinition;
        const controller = this.parent?.controller;
        const Viewer = this.getLayoutViewerClass(node);
        const viewer = new Viewer({
          n: defn["title"] ?? defn["n"],
          model,
          node,
          controller,
          defn: definitionForViewer(defn),
          tbc: defn["tbc"],
          slot: "containerNode",
          visible: false,
          ifs: data["ifs"],
          gb: data["gbys"],
        });
        const Layout = defn["horiz"] ? DocLayoutHoriz : DocLayout;
        const layout = new Layout({
          slot: "layout",
          id,
          k,
          minHeight: data["mh"],
          formatResolver: model.formatResolver,
          rules: defn["rules"],
          builder: this,
          node,
          defn,
          model,
          controller,
        });
        const fixed = (nodes: UnitNode[], slot: string) =>
          nodes.flatMap((one) => this.build([one], model).map((section) => Object.assign(section, { slot })));
        viewer.addChildren([
          ...fixed(model.getFixedHeaders(node), "fixedHeaderNode"),
          layout,
          ...fixed(model.getFixedFooters(node), "fixedFooterNode"),
        ]);
        return viewer;
      }

      override newSection(model: AnyDocModel, node: UnitNode): any {
        const isHorizontal = node.defn?.["horiz"] && (node.data.subsections?.length ?? 0) > 1;
        return this.newRWUnitInstance(model, node, isHorizontal ? DocSectionHoriz : DocSection);
      }

      newPanelStack(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry): any {
        return this.newRWUnitInstance(model, node, findUnitClass(entry));
      }

      newTextfield(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry): any {
        return this.newLinkAware(model, node, entry);
      }

      newImage(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry): any {
        return this.newLinkAware(model, node, entry);
      }

      newButton(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry): any {
        return this.newLinkAware(model, node, entry);
      }

      newRoundedRectangle(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry): any {
        const isRound = dom.supports(dom.cssFeatures.ROUND_CORNERS);
        const Unit = isRound ? walk("zorvquib.DocRectangle") : findUnitClass(entry);
        return Unit && this.newRWUnitInstance(model, node, Unit);
      }

      /** A unit that may be a link, or that the user may edit. */
      private newLinkAware(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry): any {
        const { defn = {}, data } = node;
        const Unit = findUnitClass(entry);
        if (!Unit) return undefined;
        const isText = entry.n === "Textfield";
        let mixins: any[] = [];
        if (hasLinks(data) || hasLinks(defn) || data["url"] || defn["url"] || defn.ifw) {
          mixins = [_HasDocLink, ...this.getLinkDrillMixins()];
        } else if (isText && defn.txi) {
          mixins = ["zorvquib._CanSupportTransaction", "zorvquib._IsEditableTextfield"].map((name) => walk(name));
        } else if (isText && defn["iifs"]) {
          return this.newRWUnitInstance(model, node, walk("zorvquib.DocSummaryTextfield") ?? Unit);
        }
        mixins = mixins.filter(Boolean);
        return this.newRWUnitInstance(
          model,
          node,
          mixins.length ? DynamicClassFactory.newComponent(Unit, mixins) : Unit,
        );
      }
    },
);
