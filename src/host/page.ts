/** What the loader page's script and the bundle that it loads share: the globals of the page. */

import type { App } from "./App";

/** A visualization style that the page can render. */
export interface VisStyle {
  /** Data style. */
  s: string;
  /** Widget class of a report; "Native" goes in front. */
  c: string;
  /** Widget class of a document where it differs. */
  dc?: string;
  /** Kind of model; a visualization model when absent. */
  m?: string;
  /** Name of the bundle that holds the widget. */
  bn: string;
}

/** What the host hands over to render; it becomes the widget's set of properties. */
export interface WidgetConfiguration {
  /** The grid data. */
  model: { visName?: string; eg?: string; xtabStyles?: string; k?: string; [member: string]: any };
  /** Definition of the unit within its document. */
  defn: { t?: number; txi?: unknown; fmts?: Record<string, any>; [member: string]: any };
  docDef: any;
  isReport: boolean | string;
  layoutStyles?: string;
  controller?: any;
  [member: string]: any;
}

export interface Page {
  isUsingDebugBundle: boolean;
  isUsingMinifiedBundle: boolean;
  isUsingMockupData: boolean;
  /** Failures write the error's stack to the console once more. */
  isDebugging: boolean;
  zorvConfig: Record<string, any>;
  /** Style name → style. */
  VIS_LIST: Record<string, VisStyle>;
  /** Absent until the page is set up: what may run before asks with "?.". */
  get zorvApp(): App;
  /** Tests put in as much of it as their widgets need. */
  set zorvApp(app: any);
  /** The widget on show. */
  widget?: any;
  /** The parsed configuration, from `loadModel` to the end of the rendering. */
  widgetConfiguration?: WidgetConfiguration;
  /** The host's text for a key; absent without the host. */
  getLocaleString?(key: string, defaultText: string): string;
  /** The bundle's root object. */
  zorvquib?: any;

  // The entry points that the host calls; the first four exist once the page is set up.
  loadModelAndRenderWidget?(): void;
  loadModel?(): void;
  renderWidget?(): void;
  hideChartTooltip?(): void;
  onPageload(): void;
}

export const page = globalThis as unknown as Page;
