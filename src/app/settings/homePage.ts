import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import { getAboutView } from "./aboutPages";
import { getGeneralSettingsView } from "./generalPage";
import { PAGES, type PageBuilder, viewButton } from "./records";
import { getMobileServersView } from "./serverPages";

export const getHomeSettingsView: PageBuilder = (controller) => ({
  title: desc(7831, "Settings"),
  items: [
    viewButton(controller, desc(6560, "General Settings"), getGeneralSettingsView),
    viewButton(controller, desc(8375, "Mobile Servers"), getMobileServersView),
    ...(page.zorvApp.isTablet() ? [viewButton(controller, desc(1142, "About"), getAboutView)] : []),
  ],
  cfg: { type: PAGES.HOME, isHome: true },
});
