/** Lists the buttons of a home screen that somebody has configured. */
import { mix, scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { mark } from "../../host/profiling";
import { ViewController } from "../controllers/ViewController";
import { _HasFolderView } from "./_HasFolderView";
import { type FolderItem, SHARED_REPORTS } from "./folderItems";

const NAME = "zorvquib.android.controllers.HomeScreenController";

@scriptClass(NAME)
export class PhoneHomeScreenController extends ViewController {
  openItem(item: FolderItem): void {
    mark(true, NAME, "openItem");
    try {
      this.openTarget(item);
    } finally {
      mark(false, NAME, "openItem");
    }
  }

  private openTarget({ type: _kind, pid, _renderIdx, ...target }: FolderItem): void {
    const app = page.zorvApp;
    const configuration = app.getConfiguration();
    let key = this.getViewKey(target.act || target.st!);
    if (key === "Help") {
      app.displayHelp();
      return;
    }
    let project = pid;
    if (key === "Projects" && configuration.getProjectCount() === 1) {
      key = "Folder";
      target.systemFolder = SHARED_REPORTS;
      [project] = Object.keys(configuration.getProjectHash());
    }
    if (project) app.setCurrentProjectId(project);
    this.open(key, { ...target }, target);
  }
}

@scriptClass("zorvquib.android.large.controllers.HomeScreenController")
export class HomeScreenController extends mix(PhoneHomeScreenController, _HasFolderView) {
  override start(params: AnyMap): void {
    super.start(params);
    this.initFolderView();
    this.view!.set("items", page.zorvApp.getConfiguration().getHomeScreen(true)?.["btns"] ?? []);
    this.getRoot().updateFolder(this.view);
    this.updatePropertiesMsg();
  }

  /** Buttons for folders open as the others do. */
  override openFolder(item: FolderItem): void {
    this.openItem(item);
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.view!.clearSelect();
    const root = this.getRoot();
    root.updateFolder(this.view);
    root.restoreNavigation();
    this.updatePropertiesMsg();
  }
}
