import { mobileApp } from "../../core/bridges";
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { button, header, PAGES, type PageBuilder, STYLES, textArea, viewButton } from "./records";

const RELEASE = "1.0";

export const getAboutView: PageBuilder = (controller) => {
  const title = page.zorvApp.isTablet() ? desc(1142, "About") : desc(9457, "About #").replace("#", "Calvorn");
  const build = desc(8366, "Build Number #").replace("#", () => mobileApp()?.getAppVersion() ?? "");
  const feedback = desc(9459, "Send us an email with your feedback, suggestions and appreciation!");
  return {
    title,
    items: [
      { nm: "", style: STYLES.IMAGE, cls: "zorv-logo", noclick: true },
      button(`Calvorn Mobile ${RELEASE}`, build, undefined, { cls: "build-info", noclick: true }),
      header(desc(9456, "More Information"), { cls: "more-info" }),
      viewButton(controller, desc(8365, "Legal"), getLegalView, { v: desc(9460, "Copyright disclosure") }),
      button(desc(9458, "Get in touch"), feedback, writeToUs),
    ],
    cfg: { type: PAGES.ABOUT },
  };
};

function writeToUs(): void {
  const body = [
    desc(9465, "I was looking through the Calvorn Mobile Android App. Please contact me with details on how I can:"),
    desc(9466, " - Find out how I can use Calvorn Apps to drive my business."),
    desc(9467, " - Have apps, based on my workflow, specifications and design, in two weeks."),
    desc(9468, " - How I can partner with Calvorn for all my Mobile solutions."),
    desc(9469, " - Attend a free, hands-on, class to teach developers how to build and maintain Mobile Business Apps."),
    "",
    desc(9470, "Thank you."),
  ].join("\r\n");
  const address = page.zorvConfig["contactAddress"] ?? "";
  mobileApp()?.sendEmail(address, desc(9464, "Request information about Calvorn Mobile"), body, "");
}

/** The texts are the phone app's. */
const LEGAL_TEXTS = [8633, 8634, 8635];

export const getLegalView: PageBuilder = () => {
  const title = desc(8365, "Legal");
  const texts = LEGAL_TEXTS.map((id) => zorvquib.descriptors[`zorvWeb.${id}`]).filter(Boolean);
  const markup = texts.map((text) => `<p>${string.toMarkup(text)}</p>`).join("");
  return {
    title,
    items: markup ? [textArea(markup, { isMarkup: true, noclick: true })] : [],
    cfg: { type: PAGES.LEGAL },
  };
};
