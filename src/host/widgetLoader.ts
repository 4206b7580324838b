/** The entry points through which the host has the page's one widget rendered. */
import { mobileApp, mobileTransport } from "../core/bridges";
import { publish, walk, zorvquib } from "../core/root";
import { page, type WidgetConfiguration } from "./page";

/** The widget's class below the framework's root; empty when the page can't render the style. */
function getClassName({ model, isReport }: WidgetConfiguration): string {
  const style = page.VIS_LIST[model.visName ?? ""];
  if (!style) return "";
  return `Native${(String(isReport) !== "true" && style.dc) || style.c}`;
}

function showErrorMessage(text: string): void {
  const message = document.getElementById("errorMessage")!;
  const { clientWidth, clientHeight } = document.body;
  message.textContent = text;
  Object.assign(message.style, { width: `${clientWidth}px`, height: `${clientHeight}px` });
}

export const widgetLoader = publish("zorvquib.widgetLoader", {
  loadModel(): void {
    page.widgetConfiguration = JSON.parse(mobileApp()!.getWidgetConfiguration());
    mobileTransport()?.loadModelComplete();
  },

  renderWidget(): void {
    const configuration = page.widgetConfiguration;
    page.widgetConfiguration = undefined;
    if (!configuration) {
      console.log("cannot get visualization configure, abort.");
      return;
    }
    const name = getClassName(configuration);
    console.log(`class name: ${name}`);
    if (!walk(name, zorvquib)) showErrorMessage(`This report can't be shown yet: there is no ${name}.`);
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
