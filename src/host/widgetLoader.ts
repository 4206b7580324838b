/** The entry points through which the host has the page's one widget rendered. */
import { mobileApp, mobileTransport } from "../core/bridges";
import { DynamicClassFactory } from "../core/classes";
import { now, publish, walk, zorvquib } from "../core/root";
import { isScript } from "../core/util/url";
import { dom } from "../widgets/dom";
import { withLetters } from "./cellStyles";
import { page, type VisStyle, type WidgetConfiguration } from "./page";

/** Unit type of a visualization; a grid of another type can't be edited. */
const VISUALIZATION = 115;

/** What the last rendering made: its widget, then the objects that the widget may not end itself. */
let made: any[] = [];
/** The element that the widget's own takes the place of. */
let placeholder: HTMLElement | undefined;
let rules: HTMLStyleElement | undefined;

const pageSize = () => ({ width: `${document.body.clientWidth}px`, height: `${document.body.clientHeight}px` });

function showErrorText(text: string): void {
  const node = document.getElementById("errorMessage")!;
  const size = text ? pageSize() : { width: "", height: "" };
  node.textContent = text;
  Object.assign(node.style, size);
}

/** Tells the user why there is no widget, and the host by the error, which needs no message of its own. */
function refuse(reason: string, error?: object): never {
  const text = `This report can't be shown: ${reason}.`;
  showErrorText(text);
  throw Object.assign(error ?? new Error(text), { handledError: true });
}

/** A class of the bundle, by its name below the root. */
const findClass = (name: string): any => walk(name, zorvquib) || refuse(`the page has no ${name}`);

/** The unit on show, and the page's size when it was drawn. */
let shown: { k?: string; mid?: string; width: string; view?: { model?: object } } | undefined;

/**
 * Grids leave their place, and what people have begun to enter, to the next rendering of the same unit. What was begun in another
 * one with that key ends here: the phone app would enter it in the one that it shows by now.
 */
function leaveSession({ model: { k, mid } }: WidgetConfiguration): object | undefined {
  const session = shown?.k === k ? page.widget?.leaveSession?.() : undefined;
  return shown?.mid === mid ? session : undefined;
}

/**
 * A report that is drawn again because the phone was turned goes on where it was: the widgets keep their state on the
 * model of their view.
 */
function keepState({ model: { k, mid }, controller }: WidgetConfiguration): void {
  const { width } = pageSize();
  const view = controller?.view;
  const isTurned = shown?.k === k && shown?.mid === mid && shown?.width !== width;
  if (view && isTurned) view.model = { ...view.model, ...shown?.view?.model };
  shown = { k, mid, width, view };
}

/** Who leaves the page has left the field, too. */
const finishInput = (): void => page.widget?.finishInput?.();

/** What is new must show although the old one doesn't end well: only developers hear of that. */
function endQuietly(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.error((error as Error).stack);
  }
}

/** Ends the last rendering, whole or half-built, so that the next one finds an empty page. */
function clearPage(): void {
  const ended = made;
  made = [];
  endQuietly(finishInput);
  page.widget = undefined;
  for (const one of ended) endQuietly(() => one?.destroy?.());
  placeholder?.remove();
  placeholder = undefined;
  showErrorText("");
}

function addRules(text?: string): void {
  if (!text) return;
  if (!rules) {
    rules = document.createElement("style");
    document.head.append(rules);
  }
  rules.textContent = text;
}

/** Rows that come later bring the styles that they need. */
function takeStyles({ updatedStyles }: { updatedStyles: string | Record<string, { css?: string }> }): void {
  const parts = typeof updatedStyles === "string" ? [{ css: updatedStyles }] : Object.values(updatedStyles);
  const held = rules?.textContent ?? "";
  const news = parts.map(({ css = "" }) => css).filter((css) => !held.includes(css));
  // Without any, the browser would style all cells anew.
  if (news.length) addRules([held, ...news.map(withLetters)].join("\n"));
}

/** What the host has for the page to render; it may answer anything. */
function readConfiguration(): WidgetConfiguration {
  let configuration: any;
  try {
    configuration = JSON.parse(mobileApp()!.getWidgetConfiguration());
  } catch (error) {
    console.error((error as Error).stack);
  }
  if (configuration?.model) return configuration;
  // The report on show is not the one that was asked for.
  clearPage();
  return refuse("its data can't be read");
}

/** The widget's class below the root. */
const getClassName = ({ c, dc }: VisStyle, isReport: WidgetConfiguration["isReport"]): string =>
  `Native${(String(isReport) !== "true" && dc) || c}`;

function getWidgetClass(name: string, { txi, t }: WidgetConfiguration["defn"]): any {
  const Found = findClass(name);
  if (!txi || t !== VISUALIZATION) return Found;
  return DynamicClassFactory.newComponent(Found, ["_CanSupportTransaction", "_IsAndroidEditableXtab"].map(findClass));
}

/** The widget fills the page, whatever place and size it has in its document. Formats that are not set stay so. */
function fitToPage(formats: Record<string, any>, { width, height }: ReturnType<typeof pageSize>): void {
  const fitted: Record<string, any> = { width, height, left: 0, top: 0 };
  for (const name in fitted) if (formats[name]) formats[name] = fitted[name];
}

/** Makes a part of the rendering, which ends together with it. */
function make(name: string, properties: object): any {
  const one = new (findClass(name))(properties);
  made.push(one);
  return one;
}

function makeDocModel(defn?: { zt?: number }): any {
  const name = "nativeandroid.DocModel";
  findClass(name);
  try {
    return make(name, { defn, zt: defn?.zt, data: {} });
  } catch (error) {
    console.error((error as Error).stack);
    return refuse("its document can't be read");
  }
}

/** `node` holds the grid data and the definition of the widget's unit. */
function connectGrid(widget: any, node: any, docDef: any): void {
  const controller = page.zorvApp.controllerFactory.newDocumentController({ view: widget });
  made.push(controller);
  widget.controller = controller;
  widget.node = node;
  const docModel = makeDocModel(docDef);
  docModel.attachEventListener("updateStyles", undefined, takeStyles);
  widget.model = make("nativeandroid.DocXtabModel", { xtab: widget, docModel, controller });
  controller.model = docModel;
  widget.set("gridData", node);
  widget.k = node.data.k;
  widget.formatResolver = docModel.formatResolver;
  widget.defn ??= node.defn;
  widget.update?.(widget.gridData);
}

function connectVisualization(widget: any, node: any, docDef: any): void {
  const docModel = makeDocModel(docDef);
  widget.node = node;
  widget.xtabModel = make("nativeandroid.DocVisModel", { xtab: widget, docModel });
  widget.defn ??= node.defn;
  widget.update?.();
}

function render(configuration: WidgetConfiguration, start: number, session?: object): void {
  const { model: data, defn, docDef, isReport } = configuration;
  if (data.eg && !data.visName) {
    showErrorText(data.eg);
    return;
  }
  const size = pageSize();
  addRules(withLetters(configuration.layoutStyles || data.xtabStyles || ""));
  const style = page.VIS_LIST[data.visName ?? ""];
  if (!style) {
    console.log("Cannot find the scriptClass for the widget, abort...");
    showErrorText("This report can't be shown: the page doesn't know its style.");
    return;
  }
  if (!defn || isReport == null) refuse("a part of its data is missing");
  const name = getClassName(style, isReport);
  console.log(`class name: ${name}`);
  const WidgetClass = getWidgetClass(name, defn);
  if (defn.fmts) fitToPage(defn.fmts, size);
  placeholder = document.createElement("div");
  document.body.append(placeholder);
  // The configuration itself becomes the widget's properties: it may be large and is not copied.
  const node: any = { data };
  const widget = new WidgetClass(Object.assign(configuration, size, { model: node, placeholder, session }));
  page.widget = widget;
  made.push(widget);
  node.defn = defn;
  const connect = style.m === "DocXtabModel" ? connectGrid : connectVisualization;
  connect(widget, node, docDef);
  widget.render();
  console.log(`widget render time: ${now() - start}`);
}

/** What people type in was perhaps drawn in what the phone's keyboard had left of the page, which gets its height back. */
function fillPage(): void {
  const { widget } = page;
  const size = pageSize();
  const isHigher = Number.parseInt(size.height, 10) > Number.parseInt(widget?.height, 10);
  if (!widget?.finishInput || !isHigher || size.width !== shown?.width) return;
  if (widget.defn?.fmts) fitToPage(widget.defn.fmts, size);
  widget.set("height", size.height);
}

/** A link opens as other addresses do: in its own place the page would go, and with it what wasn't submitted. */
function openLink(event: MouseEvent): void {
  const link = (event.target as Element).closest?.<HTMLAnchorElement>(":any-link");
  const written = link?.getAttribute("href")?.trim();
  // An author's script, or a place on this page.
  if (!link || event.defaultPrevented || isScript(link.href) || written?.startsWith("#")) return;
  event.preventDefault();
  // Without an address it would load the page anew.
  if (!written) return;
  const { href: url, target } = link;
  const controller = page.zorvApp.rootController?.getCurrent();
  if (controller) controller.onLink(link, { url, target, src: dom.findWidget(link) });
  else page.zorvApp.openPage?.(url, target);
}

window.addEventListener("resize", fillPage);
window.addEventListener("click", openLink);
document.addEventListener("visibilitychange", () => {
  if (document.hidden) finishInput();
});

const widgetLoader = publish("zorvquib.widgetLoader", {
  loadModel(): void {
    page.widgetConfiguration = readConfiguration();
    mobileTransport()?.loadModelComplete();
  },

  renderWidget(): void {
    const start = now();
    try {
      const { widgetConfiguration: configuration } = page;
      const session = configuration && leaveSession(configuration);
      clearPage();
      if (configuration) {
        keepState(configuration);
        render(configuration, start, session);
      } else console.log("cannot get visualization configure, abort.");
    } catch (error) {
      console.error((error as Error).stack);
      if ((error as any).handledError || page.widget?.hasRendered) throw error;
      // Else the page would stay white under a message for developers.
      clearPage();
      refuse("its data can't be read", error as Error);
    } finally {
      page.widgetConfiguration = undefined;
    }
  },

  loadModelAndRenderWidget(): void {
    try {
      if (!page.isUsingMockupData) widgetLoader.loadModel();
      widgetLoader.renderWidget();
    } catch (error) {
      if (page.isDebugging) console.error((error as Error).stack);
      throw error;
    } finally {
      page.widgetConfiguration = undefined;
    }
  },

  hideChartTooltip(): void {
    page.widget?.hideChartTooltip?.();
  },
});
