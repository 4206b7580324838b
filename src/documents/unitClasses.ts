/**
 * What each unit type of a document becomes. A unit's class gets into the table by its published name (`@scriptClass`): it
 * is looked up when the first unit of its type is built, so a bundle has only to import the class.
 */
import type { Class } from "../core/classes";
import { walk } from "../core/root";
import { EnumRWUnitType as T } from "../models/document";

export interface ClassMapEntry {
  /** The builder's member "new" + this name makes the widget, when there is one. */
  n?: string;
  /** Otherwise its class: the published name, or the class itself. */
  scriptClass?: string;
  cls?: Class;
}
/** Unit type → what its units become. */
export type ClassMap = Record<string, ClassMapEntry>;

/** The key of text fields that are shown as buttons. */
export const BUTTON = `${T.TEXTFIELD}B`;

/** Units with data of their own. */
export const DATA_UNITS: ClassMap = {
  [T.HTMLCONTAINER]: { n: "HTMLContainer" },
  [T.SELECTOR]: { n: "Selector" },
  [T.QUIBVISUALIZATION]: { n: "QuibVisualization" },
  [T.GRID]: { n: "Xtab" },
};

export const DOCUMENT_UNITS: ClassMap = {
  [T.LAYOUT]: { n: "Layout" },
  [T.HEADER]: { n: "Section" },
  [T.FOOTER]: { n: "Section" },
  [T.DETAILS]: { n: "Section" },
  [T.PAGEHEADER]: { n: "Section" },
  [T.PAGEFOOTER]: { n: "Section" },
  [T.SUBSECTION]: { scriptClass: "zorvquib.DocSubsection" },
  [T.PANELSTACK]: { n: "PanelStack", scriptClass: "zorvquib.DocPanelStack" },
  [T.PANEL]: { n: "Panel", scriptClass: "zorvquib.DocPanel" },
  [T.RECTANGLE]: { n: "Rectangle", scriptClass: "zorvquib.DocRectangle" },
  [T.IMAGE]: { n: "Image", scriptClass: "zorvquib.DocImage" },
  [T.LINE]: { n: "Line", scriptClass: "zorvquib.DocLine" },
  [T.TEXTFIELD]: { n: "Textfield", scriptClass: "zorvquib.DocTextfield" },
  [T.ROUNDEDRECTANGLE]: { n: "RoundedRectangle", scriptClass: "zorvquib.DocRoundRectangle" },
  [T.VISUALIZATION]: { n: "Visualization", scriptClass: "zorvquib.DocVisualization" },
  [T.GRAPH]: { n: "XtabGraph", scriptClass: "zorvquib.DocXtabGraph" },
  [T.GRIDGRAPH]: { n: "GridGraph", scriptClass: "zorvquib.DocGridGraph" },
};

/** The units that a finger uses in another way. */
export const MOBILE_UNITS: ClassMap = {
  [T.PANELSTACK]: { n: "PanelStack", scriptClass: "zorvquib.android.DocPanelStack" },
  [T.PANEL]: { n: "Panel", scriptClass: "zorvquib.android.AndroidDocPanel" },
  [T.IMAGE]: { n: "MobileDocImage", scriptClass: "zorvquib.MobileDocImage" },
  [T.TEXTFIELD]: { n: "Textfield", scriptClass: "zorvquib.android.DocTextfield" },
  [BUTTON]: { n: "Button", scriptClass: "zorvquib.android.ui.DocButton" },
  [T.GRAPH]: { n: "MobileDocXtabGraph", scriptClass: "zorvquib.MobileDocXtabGraph" },
};
/** Where the phone app takes binary data, it draws graphs from a display list. */
export const CANVAS_GRAPH: ClassMapEntry = {
  n: "graph.MobileDocXtabCanvasGraph",
  scriptClass: "zorvquib.graph.MobileDocXtabCanvasGraph",
};

export const findUnitClass = ({ cls, scriptClass }: ClassMapEntry): any => cls ?? (scriptClass && walk(scriptClass));
