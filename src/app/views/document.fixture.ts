/** Documents for tests, and what shows them. */
import { vi } from "vitest";
import "../../../css/android/all.css";
import { MobileDocBuilder } from "../../documents/MobileDocBuilder";
import { page } from "../../host/page";
import { type DataNode, EnumRWUnitType, type LayoutDefinition, type UnitDefinition } from "../../models/document";
import { ViewerDocModel } from "../../models/ViewerDocModel";
import { DocumentView } from "./DocumentView";

const { DETAILS, SUBSECTION, TEXTFIELD } = EnumRWUnitType;

/** A unit with its definition and its data. */
export interface TestUnit {
  k: string;
  defn: UnitDefinition;
  data?: object;
}
export interface TestSubsection {
  k: string;
  defn?: UnitDefinition;
  height: number;
  width?: number;
  units: TestUnit[];
}
export interface TestSection {
  k: string;
  defn?: UnitDefinition;
  data?: object;
  subsections: TestSubsection[];
}
export interface TestLayout {
  k: string;
  defn?: Partial<LayoutDefinition>;
  sections: TestSection[];
}

export const text = (k: string, top: number, more: object = {}, height = 20): TestUnit => ({
  k,
  defn: { t: TEXTFIELD, fmts: { top: `${top}px`, left: "0px", width: "100px", height: `${height}px`, ...more } },
  data: { v: `text ${k}` },
});

export const subsection = (k: string, height: number, units: TestUnit[] = [], defn = {}): TestSubsection => ({
  k,
  height,
  units,
  defn,
});

/** What the server sends of these layouts. */
export function documentOf(layouts: readonly TestLayout[]) {
  const definitionOf = ({ k, defn, sections }: TestLayout): LayoutDefinition => {
    const units: Record<string, UnitDefinition> = {};
    for (const section of sections) {
      units[section.k] = { t: DETAILS, ...section.defn };
      for (const { k: key, defn: own, height, width = 400, units: inner } of section.subsections) {
        units[key] = { t: SUBSECTION, ...own, fmts: { height: `${height}px`, width: `${width}px`, ...own?.fmts } };
        for (const unit of inner) units[unit.k] = unit.defn;
      }
    }
    return { k, n: `Layout ${k}`, or: 3, loaded: true, fmts: { width: "400px" }, units, ...defn };
  };
  const dataOf = ({ k, sections }: TestLayout): DataNode => ({
    k,
    loaded: true,
    sections: sections.map(({ k: key, data, subsections }) => ({
      k: key,
      ...data,
      subsections: subsections.map((one) => ({
        k: one.k,
        objects: one.units.map((unit) => ({ k: unit.k, wid: 1, ...unit.data })),
      })),
    })),
  });
  return { defn: { layouts: layouts.map(definitionOf) }, data: { layouts: layouts.map(dataOf) } };
}

/** The phone's page around the document: 400 by 600 pixels. */
export function showDocument(layouts: readonly TestLayout[], app: object = {}) {
  page.zorvApp = {
    isTouchApp: () => true,
    isTablet: () => true,
    isMobile: true,
    getContentDimensions: () => ({ w: 400, h: 600 }),
    hasOpenDialog: () => false,
    closeAllDialogs: vi.fn(),
    ...app,
  };
  const service = {
    setCurrentDocLayout: vi.fn(),
    loadDocLayout: vi.fn(),
    checkCachedLinkTargets: vi.fn(),
  };
  const controller = { generateActionToolbar: vi.fn(), getPageByTree: vi.fn(), viewTap: vi.fn() };
  const model = new ViewerDocModel({
    ...documentOf(layouts),
    currlaykey: layouts[0]!.k,
    controller,
    serverOrientation: 1,
  });
  model.getDataService = () => service as any;
  const view = new DocumentView({ model, controller, height: "600px", width: "400px" });
  view.builder = new MobileDocBuilder({ parent: view });
  view.buildChildren();
  const place = document.createElement("div");
  document.body.append(place);
  view.placeholder = place;
  view.render();
  return { view, model, service, controller };
}
